namespace Platform;

/// <summary>Provides the sound for speech recognition.</summary>
public interface IPcmAudioDataSource
{
    /// <summary>Waits for the next block of sound, and returns it. Returns null at the end of the sound.</summary>
    short[]? Read();
}
