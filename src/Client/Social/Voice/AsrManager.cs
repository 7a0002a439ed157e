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
    /// <param name="resultFinal">Gets all that was said, when listening ends.</param>
    public void StartAsr(Action<string>? resultSlice, Action<string>? resultSegment, Action<string>? resultFinal)
    {
        if (asrInfo is not null) return;
        var info = asrInfo = new AsrInfo(resultSlice, resultSegment, resultFinal);
        UIManager.Instance.OpenTopWindow(UIDef.UISpeech, window => info.Window = window?.Get<UISpeech>());
    }

    public void StopAsr()
    {
        if (asrInfo is not { } info) return;
        asrInfo = null;
        if (info.Window is { IsAlive: true } window)
        {
            info.Said += window.input.Value;
            window.Close();
        }
        info.Final?.Invoke(info.Said);
    }

    public bool AsrRunning() => asrInfo is not null;

    /// <summary>Takes a phrase that the player has typed.</summary>
    internal void Hear(string phrase)
    {
        if (asrInfo is not { } info) return;
        info.Said += phrase;
        info.Slice?.Invoke(info.Said);
        info.Segment?.Invoke(phrase);
    }

    /// <summary>Whoever listened is gone as well.</summary>
    public void OnClear()
    {
        if (asrInfo?.Window is { IsAlive: true } window) window.Close();
    }

    private sealed record AsrInfo(Action<string>? Slice, Action<string>? Segment, Action<string>? Final)
    {
        public UISpeech? Window { get; set; }

        public string Said { get; set; } = "";
    }
}
