namespace Client;

/// <summary>
/// Turns speech into text, for one listener at a time. Nothing on this machine can do that, so the player is told, and
/// types what they would have said.
/// </summary>
public sealed class AsrManager : Singleton<AsrManager>, IOnClear
{
    private AsrInfo? asrInfo;

    /// <summary>Takes what a recogniser would log in with; there is none to log in to.</summary>
    public void Init(string id, string key, string token, long expiredTime) { }

    /// <summary>Begins to listen, unless somebody listens already.</summary>
    /// <param name="resultSlice">Gets what was said so far.</param>
    /// <param name="resultSegment">Gets each phrase.</param>
    /// <param name="resultFinal">Gets all that was said.</param>
    public void StartAsr(Action<string>? resultSlice, Action<string>? resultSegment, Action<string>? resultFinal)
    {
        if (asrInfo is not null) return;
        asrInfo = new AsrInfo(resultSlice, resultSegment, resultFinal);
        UIManager.Instance.OpenTopWindow(UIDef.UISpeech, window => asrInfo.Window = window?.Get<UISpeech>());
    }

    public void StopAsr()
    {
        var window = asrInfo?.Window;
        asrInfo = null;
        if (window.IsAlive()) window.Close();
    }

    public bool AsrRunning() => asrInfo is not null;

    /// <summary>Takes a phrase that the player has typed.</summary>
    internal void Hear(string phrase)
    {
        var listener = asrInfo;
        listener?.Slice?.Invoke(phrase);
        listener?.Segment?.Invoke(phrase);
        listener?.Final?.Invoke(phrase);
    }

    public void OnClear() => StopAsr();

    private sealed record AsrInfo(Action<string>? Slice, Action<string>? Segment, Action<string>? Final)
    {
        public UISpeech? Window { get; set; }
    }
}
