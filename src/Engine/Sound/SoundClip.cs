namespace Engine;

/// <summary>Samples to play, from -1 to 1; the two sides of a stereo sound take turns.</summary>
public sealed partial class SoundClip(float[] samples, int rate, int channels)
{
    public float[] Samples => samples;

    public int Rate => rate;

    public int Channels => channels;

    /// <summary>Seconds that the clip lasts.</summary>
    public float Length => (float)samples.Length / channels / rate;
}
