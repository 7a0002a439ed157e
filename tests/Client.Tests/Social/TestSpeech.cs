using Platform;

namespace Client.Tests.Social;

/// <summary>Simulates speech recognition that understands everything immediately.</summary>
internal sealed class TestSpeech : IRealtimeAsr
{
    private string recognisedText = "";
    private volatile IAsrCallBack? listener;
    private World? world;

    public AsrState State { get; set; }

    public AsrModel Model { get; init; } = new([], 181, "", "");

    public IReadOnlyCollection<string> Phrases { get; set; } = [];

    /// <summary>Whether speech recognition never reports a final result.</summary>
    public bool IsStuck { get; set; }

    /// <summary>The listener of the latest recording.</summary>
    public IAsrCallBack? LastListener { get; private set; }

    public void InitAsr(string secretId, string secretKey, string token) { }

    public int StartAudioRecognize(IAsrCallBack listener, IPcmAudioDataSource? source)
    {
        recognisedText = "";
        world = World.Current;
        this.listener = LastListener = listener;
        return 1;
    }

    public void StopAudioRecognize()
    {
        if (!IsStuck) listener?.OnSuccess(recognisedText);
        listener = null;
    }

    public void CancelAudioRecognize() => listener = null;

    public void DestroyAsr() => listener = null;

    /// <summary>Says something to the game as soon as the game is listening.</summary>
    public void Say(string text)
    {
        Patience.WaitUntil(() => listener is not null, "Nobody listens.");
        recognisedText += text;
        using var _ = world!.Enter();
        listener!.OnSegmentSuccess(text);
    }

    /// <summary>Waits until the game has stopped listening.</summary>
    public void WaitUntilGameStopsListening() => Patience.WaitUntil(() => listener is null, "It still listens.");
}
