using DefProto;
using Google.Protobuf;

namespace GameServer;

/// <summary>Sends the player's voice to a voice room, and receives the voices of others.</summary>
public sealed partial class GameService
{
    /// <summary>Receives the voices of others. Runs on the connection's thread, because sound can't wait for the next frame.</summary>
    internal Action<VoiceSound>? VoiceHeard { get; set; }

    public void EnterVoice(string room, bool isSub, string sign, Action<bool> done) =>
        Ask<VoiceDone>(
            "voice.room.enter", new VoiceEnter { Room = room, IsSub = isSub, Sign = sign }, _ => done(true), (_, _) => done(false));

    public void LeaveVoice(bool isSub, Action? done) =>
        Ask<VoiceDone>("voice.room.leave", new VoiceLeave { IsSub = isSub }, _ => done?.Invoke(), (_, _) => done?.Invoke());

    public void ReportSpeaking(bool isSub, bool isSpeaking) =>
        Notify("voice.room.speaker", new VoiceSpeaker { IsSub = isSub, Speaks = isSpeaking });

    public void SendVoice(bool isSub, ReadOnlySpan<byte> sound) =>
        Notify("voice.room.sound", new VoiceSound { IsSub = isSub, Sound = ByteString.CopyFrom(sound) }, isMomentary: true);

    [Push("voice.room.speaker")]
    private void OnVoiceSpeakerChanged(VoiceSpeaker push) => RtcManager.Instance.OnSpeakerChanged(push);

    [Push("voice.room.guest")]
    private void OnVoicePlayerEntered(VoiceGuest push) => RtcManager.Instance.OnPlayerEntered(push);

    [Push("voice.room.sound", IsUrgent = true)]
    private void OnVoiceSound(VoiceSound push) => VoiceHeard?.Invoke(push);
}
