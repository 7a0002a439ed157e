using System.Collections.Concurrent;
using Platform;

namespace Client;

/// <summary>Starts and stops the speech recognition on a separate thread, because both can take a while.</summary>
public sealed class AsrToAndroid(IRealtimeAsr realtimeAsr) : IAsrBridge
{
    private readonly ConcurrentQueue<NewAciton> _actions = [];
    private readonly SemaphoreSlim queueSemaphore = new(0);
    private volatile bool quit;
    private bool hasInited;

    public void Init(string secretId, string secretKey, string token, long expiredTime)
    {
        if (hasInited) return;
        hasInited = true;
        CallSafely(() => realtimeAsr.InitAsr(secretId, secretKey, token));
        new Thread(ProcessRequests) { Name = "speech requests", IsBackground = true }.Start();
    }

    public void RequestStart(
        Action<string>? resultSlice, Action<string>? resultSegment, Action<string>? resultFinal, PcmDataBuffer? audioDataBuf,
        bool isLocalAsr, bool dropsWaitingRequests) =>
        AddRequest(
            new NewAciton(
                new AsrCallBack(resultSlice, resultSegment, resultFinal),
                isLocalAsr || audioDataBuf is null ? null : new RtcPcmAudioDataSource(audioDataBuf)),
            dropsWaitingRequests);

    public void RequestStop(bool dropsWaitingRequests) => AddRequest(new NewAciton(null, null), dropsWaitingRequests);

    public void Clear()
    {
        quit = true;
        queueSemaphore.Release();
        CallSafely(realtimeAsr.DestroyAsr);
    }

    /// <summary>Calls the speech recognition and logs any error, because the game also works without it.</summary>
    private static void CallSafely(Action call)
    {
        try
        {
            call();
        }
        catch (Exception failure)
        {
            LogUtil.LogDebug($"The recogniser of speech has failed: {failure.Message}");
        }
    }

    private void AddRequest(NewAciton action, bool dropsWaitingRequests)
    {
        if (dropsWaitingRequests) _actions.Clear();
        _actions.Enqueue(action);
        queueSemaphore.Release();
    }

    private void ProcessRequests()
    {
        var isStarted = false;
        while (true)
        {
            queueSemaphore.Wait();
            if (quit) return;
            // Ignore requests to start the recognition if it is already running, or to stop it if it isn't.
            if (!_actions.TryDequeue(out var next) || isStarted == next.IsStart) continue;
            if (next.Listener is { } listener) CallSafely(() => realtimeAsr.StartAudioRecognize(listener, next.Source));
            else CallSafely(realtimeAsr.StopAudioRecognize);
            isStarted = next.IsStart;
        }
    }

    /// <param name="Listener">Receives the recognised text, or is null to stop the recognition.</param>
    private sealed record NewAciton(AsrCallBack? Listener, RtcPcmAudioDataSource? Source)
    {
        public bool IsStart => Listener is not null;
    }
}
