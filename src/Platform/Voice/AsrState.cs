namespace Platform;

/// <summary>Whether speech can be turned into text.</summary>
public enum AsrState
{
    Ready,

    /// <summary>It could, once its model is there.</summary>
    NoModel,

    /// <summary>Not on this machine.</summary>
    Unusable,
}
