namespace Engine;

/// <summary>Delivers the samples of a playing sound, at the sound card's sample rate.</summary>
internal abstract class SoundStream
{
    public bool Loops { get; set; }

    /// <summary>Fills a buffer with the next samples. Left and right samples alternate.</summary>
    /// <returns>The number of samples. It is smaller than the buffer if the sound has ended.</returns>
    public abstract int Read(Span<float> buffer);
}
