using Platform;

namespace Client.Tests.Social;

/// <summary>Understands what the test says to it, at once.</summary>
internal sealed class TestSpeech : IRealtimeAsr
{
    private string said = "";
    private volatile IAsrCallBack? listener;
    private World? world;

    public AsrState State { get; set; }

    public AsrModel Model { get; init; } = new([], 181, "", "");

    public IReadOnlyCollection<string> Phrases { get; set; } = [];

    /// <summary>Never comes to an end with what it has heard.</summary>
    public bool IsStuck { get; set; }

    /// <summary>The last one that was to hear something.</summary>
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

    /// <summary>Waits for the game to listen, which it does on a thread of its own, and says something.</summary>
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
