namespace Engine;

/// <summary>A sound to play, recorded or written.</summary>
public sealed partial class SoundClip
{
    private readonly SoundScore? score;

    /// <param name="samples">From -1 to 1; the two sides of a stereo sound take turns.</param>
    public SoundClip(float[] samples, int rate, int channels)
    {
        Samples = samples;
        Rate = rate;
        Channels = channels;
        Length = (float)samples.Length / channels / rate;
    }

    private SoundClip(SoundScore score)
    {
        this.score = score;
        Length = score.Length;
    }

    /// <summary>The path of its file.</summary>
    public string Name { get; private init; } = "";

    /// <summary>Seconds that the clip lasts.</summary>
    public float Length { get; }

    /// <summary>Whether it can be heard at once. A written sound needs a moment, which begins with this question.</summary>
    internal bool IsReady => score?.Gain.IsCompleted ?? true;

    /// <summary>What was recorded; a written sound has none until it is heard.</summary>
    internal float[] Samples { get; } = [];

    internal int Rate { get; }

    internal int Channels { get; } = 1;

    /// <summary>What makes the samples as loud as the clip says.</summary>
    internal float Gain => score?.Gain.Result ?? 1;

    /// <summary>The whole sound as it is heard at a rate, both sides in turns.</summary>
    public float[] Render(int rate)
    {
        var samples = new float[(int)(Length * rate) * 2];
        Open(0, rate).Read(samples);
        var gain = Gain;
        foreach (ref var sample in samples.AsSpan()) sample = SoundLimit.Soften(sample * gain);
        return samples;
    }

    internal SoundStream Open(float from, int rate) =>
        score is null ? new RecordedStream(this, from, rate) : new WrittenStream(score, from, rate);
}
