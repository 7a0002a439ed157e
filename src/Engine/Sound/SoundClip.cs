namespace Engine;

/// <summary>A sound that can be played. It is either recorded, or synthesised from notes in a content file.</summary>
public sealed partial class SoundClip
{
    private readonly SoundScore? score;

    /// <param name="samples">Values from -1 to 1. In a stereo sound, left and right samples alternate.</param>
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

    /// <summary>The path of the sound's file.</summary>
    public string Name { get; private init; } = "";

    /// <summary>The length of the sound in seconds.</summary>
    public float Length { get; }

    /// <summary>
    /// Whether the sound can be played immediately. A synthesised sound first needs a short calculation, which this property starts.
    /// </summary>
    internal bool IsReady => score?.Gain.IsCompleted ?? true;

    /// <summary>The samples of a recorded sound, or an empty array for a synthesised one.</summary>
    internal float[] Samples { get; } = [];

    internal int Rate { get; }

    internal int Channels { get; } = 1;

    /// <summary>The factor by which the samples are multiplied to reach the intended loudness.</summary>
    internal float Gain => score?.Gain.Result ?? 1;

    /// <summary>Returns all samples of the sound at a certain sample rate. Left and right samples alternate.</summary>
    public float[] RenderSamples(int sampleRate)
    {
        var samples = new float[(int)(Length * sampleRate) * 2];
        Open(0, sampleRate).Read(samples);
        var gain = Gain;
        foreach (ref var sample in samples.AsSpan()) sample = SoundLimit.SoftenPeaks(sample * gain);
        return samples;
    }

    internal SoundStream Open(float startTime, int sampleRate) =>
        score is null ? new RecordedStream(this, startTime, sampleRate) : new SynthesizedStream(score, startTime, sampleRate);
}
