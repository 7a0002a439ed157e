using Platform;

namespace Client.Tests.Social;

/// <summary>A simulated speech recognition, which understands at once what a test says to it.</summary>
internal sealed class TestSpeech : IRealtimeAsr
{
    private string said = "";
    private volatile IAsrCallBack? listener;
    private World? world;

    public AsrState State { get; set; }

    public AsrModel Model { get; init; } = new([], 181, "", "");

    public IReadOnlyCollection<string> Phrases { get; set; } = [];

    /// <summary>Whether speech recognition never reports a final result.</summary>
    public bool IsStuck { get; set; }

    /// <summary>The object that last listened to the player.</summary>
    public IAsrCallBack? LastListener { get; private set; }

    public void InitAsr(string secretId, string secretKey, string token) { }

    public int StartAudioRecognize(IAsrCallBack listener, IPcmAudioDataSource? source)
    {
        said = "";
        world = World.Current;
        this.listener = LastListener = listener;
        return 1;
    }

    public void StopAudioRecognize()
    {
        if (!IsStuck) listener?.OnSuccess(said);
        listener = null;
    }

    public void CancelAudioRecognize() => listener = null;

    public void DestroyAsr() => listener = null;

    /// <summary>Waits until the game listens, and then says something to it. The game listens on another thread.</summary>
    public void Hear(string text)
    {
        Patience.Until(() => listener is not null, "Nobody listens.");
        said += text;
        using var _ = world!.Enter();
        listener!.OnSegmentSuccess(text);
    }

    /// <summary>Waits until the game no longer listens.</summary>
    public void Finish() => Patience.Until(() => listener is null, "It still listens.");
}
