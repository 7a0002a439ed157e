namespace Platform;

/// <summary>Whether the speech recognition can be used.</summary>
public enum AsrState
{
    Ready,

    /// <summary>The speech recognition needs a model, which must be downloaded first.</summary>
    NoModel,

    /// <summary>The speech recognition can't run on this computer.</summary>
    Unusable,
}
