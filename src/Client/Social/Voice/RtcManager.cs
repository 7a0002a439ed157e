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

    /// <summary>Number of quiet frames that are still sent, so that the ends of words aren't cut off.</summary>
    private const int MaxQuietFrames = 25;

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

    /// <summary>Number of frames since the microphone last recorded something that others could hear.</summary>
    private int quietFrames;

    /// <summary>Whether any data has come from the microphone since it was opened, even if it was only silence.</summary>
    private volatile bool hasSound;

    public string rtcUserSign { get; set; } = "";

    /// <summary>The connection to the main voice room, where players talk to each other. Null until the game world has started.</summary>
    public VoiceRoomConnection? Main { get; private set; }

    public VoiceRoomConnection? Sub { get; private set; }

    public void Init()
    {
        (Main, Sub) = (new VoiceRoomConnection(isSub: false), new VoiceRoomConnection(isSub: true));
        GameService.Instance.VoiceHeard = OnVoiceReceived;
        GameService.Instance.AddListenerOnDisconnected(OnDisconnected);
    }

    /// <summary>Lets the player speak in one voice room, and turns off their microphone in the other.</summary>
    public void SpeakIn(VoiceRoomConnection room)
    {
        StopSpeakingIn(room == Main ? Sub! : Main!);
        room.SetMicrophoneOn(true);
        UpdateMicrophone();
    }

    public void StopSpeakingIn(VoiceRoomConnection room)
    {
        room.SetMicrophoneOn(false);
        UpdateMicrophone();
    }

    /// <summary>Checks after a few seconds whether the microphone delivers any sound, and warns the player if it doesn't.</summary>
    /// <param name="onFailure">Runs if there is no sound, and should turn the microphone off.</param>
    public void VerifyMicrophone(Action onFailure)
    {
        var opened = reader;
        TimerScheduler.Instance.DelayCall(OpeningTime, () =>
        {
            if (opened is null || opened != reader || hasSound) return;
            Util.ShowFlyText("没有找到麦克风", 2);
            onFailure();
        });
    }

    public void SetMicrophoneAllowed(VoiceRoomConnection room, bool isAllowed)
    {
        room.WantsMic = isAllowed;
        UpdateMicrophone();
    }

    public void StepUpdate()
    {
        Main?.Step();
        Sub?.Step();
        DeliverRecording();
    }

    public void OnSpeakerChanged(VoiceSpeaker push) => GetRoom(push.IsSub)?.OnOtherMicrophoneChanged(push);

    public void OnPlayerEnteredRoom(VoiceGuest push) => GetRoom(push.IsSub)?.UserEntered?.Invoke(push.Uid);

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

    private static bool IsSpeakingIn(VoiceRoomConnection? room) => room is { WantsMic: true, IsVoicing: true };

    private VoiceRoomConnection? GetRoom(bool isSubRoom) => isSubRoom ? Sub : Main;

    /// <summary>Turns off the microphone when the connection is lost.</summary>
    private void OnDisconnected(bool canRetry)
    {
        StopSpeakingIn(Main!);
        StopSpeakingIn(Sub!);
    }

    /// <summary>Opens the microphone while the player speaks in a voice room or records a message, and closes it otherwise.</summary>
    private void UpdateMicrophone() => SetMicrophoneOpen(recorder is not null || IsSpeakingIn(Main) || IsSpeakingIn(Sub));

    private void SetMicrophoneOpen(bool isOpen)
    {
        if (device is null || isOpen == reader is not null) return;
        lock (speaking)
        {
            device.SetMicrophone(isOpen);
            hasSound = false;
            reader?.Dispose();
            reader = isOpen ? StartReadingMicrophone(GameService.Instance) : null;
        }
    }

    private ITimer StartReadingMicrophone(GameService service) => time.CreateTimer(_ => SendNewSound(service), null, ReadTime, ReadTime);

    /// <summary>Sends the sound that has come from the microphone since the last call. This runs on a separate thread.</summary>
    private void SendNewSound(GameService service)
    {
        lock (speaking)
        {
            while (device!.TryReadRecordedFrame(frame))
            {
                hasSound = true;
                StoreRecordedFrame();
                if ((IsSpeakingIn(Main) ? Main : IsSpeakingIn(Sub) ? Sub : null) is not { IsIn: true } room) continue;
                room.UpdateOwnHighestVolume(frame);
                room.AudioFrame?.Invoke(frame);
                quietFrames = VoiceCodec.GetVolume(frame) > 0 ? 0 : quietFrames + 1;
                // Leave out pauses. Otherwise, open microphones would use up the upload of the park's host.
                if (quietFrames < MaxQuietFrames) service.SendVoice(room == Sub, mouth.Value.Encode(frame));
            }
        }
    }

    /// <summary>Plays a voice as soon as it arrives. This runs on the connection's thread.</summary>
    private void OnVoiceReceived(VoiceSound push)
    {
        if (GetRoom(push.IsSub) is not { IsIn: true, IsMuted: false } room) return;
        lock (hearing)
        {
            var heard = ears.Value.Decode(push.Uid, push.Sound.Span);
            room.UpdateHighestVolume(push.Uid, VoiceCodec.GetVolume(heard));
            playback?.Play(push.Uid, heard);
        }
    }
}
