namespace Engine;

/// <summary>A sound on its way to the device, at the device's own rate.</summary>
internal abstract class SoundStream
{
    public bool Loops { get; set; }

    /// <summary>Fills in the next samples, left and right in turns, and answers how many; fewer when the sound is over.</summary>
    public abstract int Read(Span<float> into);
}
