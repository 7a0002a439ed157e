namespace Engine;

/// <summary>Provides the samples of a sound that is playing, at the sound card's sample rate.</summary>
internal abstract class SoundStream
{
    public bool Loops { get; set; }

    /// <summary>
    /// Fills a buffer with the next samples, and returns their number. Left and right samples alternate. If the sound ends, the buffer
    /// isn't filled completely.
    /// </summary>
    public abstract int Read(Span<float> buffer);
}
