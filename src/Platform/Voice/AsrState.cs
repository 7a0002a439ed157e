namespace Platform;

/// <summary>Whether speech recognition can be used.</summary>
public enum AsrState
{
    Ready,

    /// <summary>Speech recognition needs a model, which must be downloaded first.</summary>
    NoModel,

    /// <summary>Speech recognition can't run on this computer.</summary>
    Unusable,
}
