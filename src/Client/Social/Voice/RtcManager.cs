using DefProto;
using Platform;

namespace Client;

/// <summary>
/// Sends the player's voice to a voice room, and plays the voices of others. This happens on separate threads, because sound can't wait for
/// the next frame.
/// </summary>
public sealed partial class RtcManager : Singleton<RtcManager>, IOnClear, IDisposable
{
    /// <summary>Milliseconds to wait for the first sound from the microphone. Wireless headsets need a few seconds to start.</summary>
    private const int OpeningTime = 4000;

    /// <summary>How often new sound is read from the microphone.</summary>
    private static readonly TimeSpan ReadTime = TimeSpan.FromMilliseconds(5);

    private readonly IVoiceDevice? device = ClientSettings.Current.Voice;
    private readonly VoicePlayback? playback = ClientSettings.Current.Voice is { } loudspeaker ? new VoicePlayback(loudspeaker) : null;
    private readonly TimeProvider time = World.Current.Time.Provider;
    private readonly short[] frame = new short[IVoiceDevice.FrameLength];
    private readonly Lazy<VoiceCodec> mouth = new(() => new VoiceCodec());
    private readonly Lazy<VoiceCodec> ears = new(() => new VoiceCodec());
    private readonly Lock speaking = new();
    private readonly Lock hearing = new();
    private ITimer? reader;

    /// <summary>Whether any data has come from the microphone since it was opened, even if it was only silence.</summary>
    private volatile bool hasSound;

    public string rtcUserSign { get; set; } = "";

    /// <summary>
    /// The player's main voice room. They can be in the sub room at the same time. Null before the game world has started.
    /// </summary>
    public RtcRoomSide? Main { get; private set; }

    public RtcRoomSide? Sub { get; private set; }

    public void Init()
    {
        (Main, Sub) = (new RtcRoomSide(isSub: false), new RtcRoomSide(isSub: true));
        GameService.Instance.VoiceHeard = OnSound;
        GameService.Instance.AddListenerOnDisconnected(OnDisconnected);
    }

    /// <summary>Lets the player speak in one voice room, and turns off their microphone in the other.</summary>
    public void SpeakIn(RtcRoomSide side)
    {
        StopSpeakingIn(side == Main ? Sub! : Main!);
        side.SetVoicing(true);
        UpdateMicrophone();
    }

    public void StopSpeakingIn(RtcRoomSide side)
    {
        side.SetVoicing(false);
        UpdateMicrophone();
    }

    /// <summary>
    /// Tells players if the microphone that they have just turned on doesn't work. Otherwise, they would talk without being heard.
    /// </summary>
    /// <param name="switchOff">Makes the microphone button show that it is off again.</param>
    public void TryMicrophone(Action switchOff)
    {
        var opened = reader;
        TimerScheduler.Instance.DelayCall(OpeningTime, () =>
        {
            if (opened is null || opened != reader || hasSound) return;
            Util.ShowFlyText("没有找到麦克风", 2);
            switchOff();
        });
    }

    public void EnableMicDev(RtcRoomSide side, bool on)
    {
        side.WantsMic = on;
        UpdateMicrophone();
    }

    public void StepUpdate()
    {
        Main?.Step();
        Sub?.Step();
        DeliverRecording();
    }

    public void OnSpeaker(VoiceSpeaker push) => GetRoomSide(push.IsSub)?.OnSpeaker(push);

    public void OnGuest(VoiceGuest push) => GetRoomSide(push.IsSub)?.UserEntered?.Invoke(push.Uid);

    public void OnClear()
    {
        if (!GameService.CheckNull())
        {
            GameService.Instance.VoiceHeard = null;
            GameService.Instance.RemoveListenerOnDisconnected(OnDisconnected);
        }
        SetMicrophoneOpen(false);
        Main?.Clear();
        Sub?.Clear();
    }

    public void Dispose() => SetMicrophoneOpen(false);

    private static bool IsSpeakingIn(RtcRoomSide? side) => side is { WantsMic: true, IsVoicing: true };

    private RtcRoomSide? GetRoomSide(bool isSub) => isSub ? Sub : Main;

    /// <summary>Turns off the microphone when the connection is lost.</summary>
    private void OnDisconnected(bool canRetry)
    {
        StopSpeakingIn(Main!);
        StopSpeakingIn(Sub!);
    }

    /// <summary>
    /// Opens the microphone while someone can hear the player, or while a voice message is recorded. Closes it at all other times.
    /// </summary>
    private void UpdateMicrophone() => SetMicrophoneOpen(recorder is not null || IsSpeakingIn(Main) || IsSpeakingIn(Sub));

    private void SetMicrophoneOpen(bool isOpen)
    {
        if (device is null || isOpen == reader is not null) return;
        lock (speaking)
        {
            device.SetMicrophone(isOpen);
            hasSound = false;
            reader?.Dispose();
            reader = isOpen ? StartReading(GameService.Instance) : null;
        }
    }

    private ITimer StartReading(GameService service) => time.CreateTimer(_ => SendNewSound(service), null, ReadTime, ReadTime);

    /// <summary>Sends the sound that has come from the microphone since the last call. This runs on a separate thread.</summary>
    private void SendNewSound(GameService service)
    {
        lock (speaking)
        {
            while (device!.TryRead(frame))
            {
                hasSound = true;
                Record();
                if ((IsSpeakingIn(Main) ? Main : IsSpeakingIn(Sub) ? Sub : null) is not { IsIn: true } side) continue;
                side.AddOwnVolume(frame);
                side.AudioFrame?.Invoke(frame);
                service.SendVoice(side == Sub, mouth.Value.Encode(frame));
            }
        }
    }

    /// <summary>Plays a voice as soon as it arrives. This runs on the connection's thread.</summary>
    private void OnSound(VoiceSound push)
    {
        if (GetRoomSide(push.IsSub) is not { IsIn: true, IsMuted: false } side) return;
        lock (hearing)
        {
            var heard = ears.Value.Decode(push.Uid, push.Sound.Span);
            side.AddVolume(push.Uid, VoiceCodec.GetVolume(heard));
            playback?.Play(push.Uid, heard);
        }
    }
}
