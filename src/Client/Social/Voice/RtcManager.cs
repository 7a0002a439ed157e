using DefProto;
using Platform;

namespace Client;

/// <summary>Sends the user's voice and plays those of the others, in two rooms at once. Without a sound card the rooms are silent.</summary>
public sealed partial class RtcManager : Singleton<RtcManager>, IOnClear
{
    private readonly IVoiceDevice? device = ClientSettings.Current.Voice;
    private readonly short[] frame = new short[IVoiceDevice.FrameLength];
    private VoiceCodec? codec;

    public string rtcUserSign { get; set; } = "";

    /// <summary>The two places; none before the world begins.</summary>
    public RtcRoomSide? Main { get; private set; }

    public RtcRoomSide? Sub { get; private set; }

    public void Init() => (Main, Sub) = (new RtcRoomSide(isSub: false), new RtcRoomSide(isSub: true));

    /// <summary>Has the user speak in one room, and be silent in the other.</summary>
    public void VoiceIn(RtcRoomSide side)
    {
        Shutup(side == Main ? Sub! : Main!);
        side.SetVoicing(true);
        UseMicrophone();
    }

    public void Shutup(RtcRoomSide side)
    {
        side.SetVoicing(false);
        UseMicrophone();
    }

    public void EnableMicDev(RtcRoomSide side, bool on)
    {
        side.WantsMic = on;
        UseMicrophone();
    }

    public void StepUpdate()
    {
        Main?.Step();
        Sub?.Step();
        while (device?.TryRead(frame) == true)
        {
            recorder?.Invoke(frame);
            Speak();
        }
    }

    public void OnSpeaker(VoiceSpeaker push) => Side(push.IsSub)?.OnSpeaker(push);

    public void OnSound(VoiceSound push)
    {
        if (Side(push.IsSub) is not { IsIn: true, IsMuted: false } side) return;
        var heard = (codec ??= new VoiceCodec()).Decode(push.Uid, push.Sound.Span);
        side.Hear(push.Uid, VoiceCodec.Loudness(heard));
        device?.Play(push.Uid, heard);
    }

    public void OnClear()
    {
        device?.Capture(false);
        Main?.Clear();
        Sub?.Clear();
    }

    private RtcRoomSide? Side(bool isSub) => isSub ? Sub : Main;

    /// <summary>The microphone is open only while somebody can hear it, or a voice is recorded.</summary>
    private void UseMicrophone() => device?.Capture(recorder is not null || Speaks(Main) || Speaks(Sub));

    private static bool Speaks(RtcRoomSide? side) => side is { WantsMic: true, IsVoicing: true };

    private void Speak()
    {
        var side = Speaks(Main) ? Main! : Speaks(Sub) ? Sub! : null;
        if (side is not { IsIn: true }) return;
        side.Hear(DataManager.Instance.uid, VoiceCodec.Loudness(frame));
        GameService.Instance.SendVoice(side == Sub, (codec ??= new VoiceCodec()).Encode(frame));
    }
}
