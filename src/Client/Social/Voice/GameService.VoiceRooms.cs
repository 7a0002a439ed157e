using DefProto;
using Google.Protobuf;

namespace GameServer;

/// <summary>Sends the player's voice to a voice room, and receives the voices of others.</summary>
public sealed partial class GameService
{
    /// <summary>Receives the voices of others. Runs on the connection's thread, because sound can't wait for the next frame.</summary>
    internal Action<VoiceSound>? VoiceHeard { get; set; }

    public void EnterVoice(string room, bool isSubRoom, string userSignature, Action<bool> done) =>
        Ask<VoiceDone>(
            "voice.room.enter", new VoiceEnter { Room = room, IsSub = isSubRoom, Sign = userSignature }, _ => done(true), (_, _) =>
                done(false));

    public void LeaveVoiceRoom(bool isSubRoom, Action? done) =>
        Ask<VoiceDone>("voice.room.leave", new VoiceLeave { IsSub = isSubRoom }, _ => done?.Invoke(), (_, _) => done?.Invoke());

    public void ReportSpeaking(bool isSubRoom, bool isSpeaking) =>
        Notify("voice.room.speaker", new VoiceSpeaker { IsSub = isSubRoom, Speaks = isSpeaking });

    public void SendVoice(bool isSubRoom, ReadOnlySpan<byte> sound) =>
        Notify("voice.room.sound", new VoiceSound { IsSub = isSubRoom, Sound = ByteString.CopyFrom(sound) }, isMomentary: true);

    [Push("voice.room.speaker")]
    private void OnVoiceSpeakerChanged(VoiceSpeaker push) => RtcManager.Instance.OnSpeakerChanged(push);

    [Push("voice.room.guest")]
    private void OnVoicePlayerEntered(VoiceGuest push) => RtcManager.Instance.OnPlayerEnteredRoom(push);

    [Push("voice.room.sound", IsUrgent = true)]
    private void OnVoiceReceived(VoiceSound push) => VoiceHeard?.Invoke(push);
}
