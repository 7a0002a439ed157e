using Platform;

namespace Client;

/// <summary>Turns what the player says into text. In a voice room, it listens only while the player's microphone is on.</summary>
public sealed partial class AsrManager : Singleton<AsrManager>, IOnClear, IDisposable
{
    private readonly IRealtimeAsr? realtimeAsr = ClientSettings.Current.Speech;
    private bool rtcAudioAvailable;
    private bool rtcSubAudioAvailable;
    private bool inMainRtc;
    private bool inSubRtc;
    private bool hasInit;
    private AsrInfo? asrInfo;
    private MainThreadWorker mainThreadWorker = new();
    private IAsrBridge? asrBridge;

    private static VoiceRoomManager Rooms => VoiceRoomManager.Instance;

    /// <summary>
    /// Prepares the speech recognition after the player has logged in. The parameters come from the server's reply to the login.
    /// </summary>
    public void Init(string secretId, string secretKey, string token, long expiredTime)
    {
        // Clean up first, because this may not be the player's first login.
        OnClear();
        mainThreadWorker = new MainThreadWorker();
        mainThreadWorker.Start();
        if (realtimeAsr is not null)
        {
            asrBridge = new AsrToAndroid(realtimeAsr);
            asrBridge.Init(secretId, secretKey, token, expiredTime);
        }
        Rooms.AddUserAudioAvailableEvent(OnMainRoomMicrophoneChanged);
        Rooms.AddUserSubAudioAvailableEvent(OnSubRoomMicrophoneChanged);
        var events = EventDispatcher.Instance;
        events.AddListener<string>(EventType.JoinRtcRoom, OnMainRoomJoined);
        events.AddListener<string>(EventType.JoinRtcSubRoom, OnSubRoomJoined);
        events.AddListener<int>(EventType.ExitRtcRoom, OnMainRoomLeft);
        events.AddListener<int>(EventType.ExitRtcSubRoom, OnSubRoomLeft);
        hasInit = true;
    }

    /// <summary>
    /// Starts to listen to the player, unless the recognition is already in use. In a voice room, it waits until the player's microphone is
    /// on.
    /// </summary>
    /// <param name="resultSlice">Receives the text of an unfinished phrase.</param>
    /// <param name="resultSegment">Receives the text of each finished phrase.</param>
    /// <param name="resultFinal">Receives the whole text after the recognition has been stopped.</param>
    /// <param name="callBackInMain">Whether the listeners run on the main thread.</param>
    /// <param name="isMain">True for the main voice room, false for the sub room, which is for broadcasts.</param>
    /// <param name="isLocalMic">Whether to listen to the microphone directly, without any voice room.</param>
    public void StartAsr(
        Action<string>? resultSlice, Action<string>? resultSegment, Action<string>? resultFinal, bool callBackInMain, bool isMain,
        bool isLocalMic)
    {
        if (asrInfo is not null) return;
        asrInfo = new AsrInfo(Deliver(resultSlice), Deliver(resultSegment), Deliver(resultFinal), isMain, isLocalMic);
        if (isLocalMic || (isMain ? inMainRtc && rtcAudioAvailable : inSubRtc && rtcSubAudioAvailable)) Begin(asrInfo);

        Action<string>? Deliver(Action<string>? listener)
        {
            var worker = mainThreadWorker;
            return callBackInMain && listener is not null ? text => worker.RunOnMainThread(() => listener(text)) : listener;
        }
    }

    public void StopAsr()
    {
        if (asrInfo is not null) End(asrInfo);
        asrInfo = null;
    }

    /// <summary>Returns whether the speech recognition is in use.</summary>
    /// <param name="isRtc">Whether the recognition listens to a voice room.</param>
    public bool AsrRunning(out bool isRtc)
    {
        isRtc = asrInfo is { LocalMic: false };
        return asrInfo is not null;
    }

    public void Update()
    {
        if (hasInit) mainThreadWorker.Update();
    }

    public void Dispose() => OnClear();

    public void OnClear()
    {
        if (!hasInit) return;
        hasInit = false;
        if (!VoiceRoomManager.CheckNull())
        {
            Rooms.RemoveUserAudioAvailableEvent(OnMainRoomMicrophoneChanged);
            Rooms.RemoveUserSubAudioAvailableEvent(OnSubRoomMicrophoneChanged);
        }
        EventDispatcher.RemoveListenersOf(this);
        // Wake the thread that is waiting for sound. Otherwise, it would wait forever.
        asrInfo?.DatBuf?.Quit();
        asrInfo = null;
        asrBridge?.Clear();
        asrBridge = null;
        rtcAudioAvailable = rtcSubAudioAvailable = inMainRtc = inSubRtc = false;
    }

    private static VoiceRoomConnection? GetRoom(AsrInfo info) => info.IsMainVoice ? RtcManager.Instance.Main : RtcManager.Instance.Sub;

    private void Begin(AsrInfo info)
    {
        if (info.HasStart) return;
        if (!info.LocalMic)
        {
            info.DatBuf = new PcmDataBuffer();
            GetRoom(info)?.AudioFrame = new RTCAudioFrameCallback(info.DatBuf).onCapturedRawAudioFrame;
        }
        asrBridge?.RequestStart(info.ResultSlice, info.ResultSegment, info.ResultFinal, info.DatBuf, info.LocalMic, false);
        info.HasStart = true;
    }

    private void End(AsrInfo info)
    {
        if (!info.HasStart) return;
        if (!info.LocalMic)
        {
            GetRoom(info)?.AudioFrame = null;
            info.DatBuf?.Quit();
        }
        asrBridge?.RequestStop(false);
        info.HasStart = false;
    }

    private void OnMainRoomMicrophoneChanged(long uid, bool isOn) =>
        OnMicrophoneChanged(uid, isOn, isMainRoom: true, ref rtcAudioAvailable);

    private void OnSubRoomMicrophoneChanged(long uid, bool isOn) =>
        OnMicrophoneChanged(uid, isOn, isMainRoom: false, ref rtcSubAudioAvailable);

    private void OnMicrophoneChanged(long uid, bool isOn, bool isMainRoom, ref bool wasOn)
    {
        if (uid != DataManager.Instance.uid) return;
        if (wasOn != isOn && asrInfo is { LocalMic: false } info && info.IsMainVoice == isMainRoom)
        {
            if (isOn) Begin(info);
            else End(info);
        }
        wasOn = isOn;
    }

    /// <summary>Starts listening if the microphone was already on when the player joined the voice room.</summary>
    private void ListenIfMicrophoneIsOn(bool isMainRoom, bool isMicrophoneOn)
    {
        if (isMicrophoneOn && asrInfo is { LocalMic: false } info && info.IsMainVoice == isMainRoom) Begin(info);
    }

    private void OnMainRoomJoined(string channel)
    {
        inMainRtc = true;
        ListenIfMicrophoneIsOn(isMainRoom: true, rtcAudioAvailable);
        RestartDebugTest(MainRoom);
    }

    private void OnSubRoomJoined(string channel)
    {
        inSubRtc = true;
        ListenIfMicrophoneIsOn(isMainRoom: false, rtcSubAudioAvailable);
        RestartDebugTest(SubRoom);
    }

    private void OnMainRoomLeft(int reason)
    {
        inMainRtc = false;
        OnMainRoomMicrophoneChanged(DataManager.Instance.uid, false);
        RestartDebugTest(Mic);
    }

    private void OnSubRoomLeft(int reason)
    {
        inSubRtc = false;
        OnSubRoomMicrophoneChanged(DataManager.Instance.uid, false);
        RestartDebugTest(Mic);
    }
}
