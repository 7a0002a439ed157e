using Platform;

namespace Client.Tests.Social;

/// <summary>Understands what the test says to it, at once.</summary>
internal sealed class TestSpeech : IRealtimeAsr
{
    private const int Patience = 10_000;

    private string said = "";
    private volatile IAsrCallBack? listener;

    public AsrState State { get; set; }

    public AsrModel Model { get; init; } = new("", 181, "", "");

    public IReadOnlyCollection<string> Phrases { get; set; } = [];

    /// <summary>Never comes to an end with what it has heard.</summary>
    public bool IsStuck { get; set; }

    /// <summary>The last one that was to hear something.</summary>
    public IAsrCallBack? LastListener { get; private set; }

    public void InitAsr(string secretId, string secretKey, string token) { }

    public int StartAudioRecognize(IAsrCallBack listener, IPcmAudioDataSource? source)
    {
        said = "";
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
        Assert.True(SpinWait.SpinUntil(() => listener is not null, Patience), "Nobody listens.");
        said += text;
        listener!.OnSegmentSuccess(text);
    }

    /// <summary>Waits until the game no longer listens.</summary>
    public void Finish() => Assert.True(SpinWait.SpinUntil(() => listener is null, Patience), "It still listens.");
}
