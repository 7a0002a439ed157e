namespace Platform;

/// <summary>Where a recogniser gets its sound from.</summary>
public interface IPcmAudioDataSource
{
    /// <summary>The next block; waits for it. None when there will be no more.</summary>
    short[]? Read();
}
