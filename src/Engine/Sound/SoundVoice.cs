namespace Engine;

/// <summary>What a written tone sounds like.</summary>
internal sealed class SoundVoice
{
    /// <summary>"sine", "triangle", "square", "saw", "bell" or "noise".</summary>
    public required string Wave { get; init; }

    public float Volume { get; init; }

    /// <summary>Seconds in which it comes up.</summary>
    public float Attack { get; init; }

    /// <summary>Seconds in which it fades at its end.</summary>
    public float Release { get; init; }

    /// <summary>How far the pitch trembles, in Hz.</summary>
    public float Vibrato { get; init; }

    /// <summary>The pitch above which it is dull; 0 for none. It glides to <see cref="CutTo"/>.</summary>
    public float Cut { get; init; }

    public float CutTo { get; init; }

    /// <summary>Adds a tone to what sounds already.</summary>
    public void Play(float[] samples, int rate, float at, float length, float from, float to)
    {
        var first = (int)(at * rate);
        var count = Math.Min((int)(length * rate), samples.Length - first);
        var phase = 0f;
        var noise = 12345u;
        float low = 0, lower = 0;
        for (var i = 0; i < count; i++)
        {
            var time = (float)i / rate;
            var pitch = from + (to - from) * time / length + Vibrato * MathF.Sin(time * 35);
            phase = (phase + pitch / rate) % 1;
            noise = noise * 1664525 + 1013904223;
            var value = Wave switch
            {
                "square" => phase < 0.5f ? 0.6f : -0.6f,
                "saw" => phase * 1.4f - 0.7f,
                "triangle" => MathF.Abs(phase * 4 - 2) - 1,
                "bell" => MathF.Sin(phase * MathF.Tau) * 0.7f + MathF.Sin(phase * MathF.Tau * 3) * 0.3f * MathF.Exp(-time * 9),
                "noise" => noise / (float)uint.MaxValue * 2 - 1,
                _ => MathF.Sin(phase * MathF.Tau),
            };
            if (Cut > 0)
            {
                var share = 1 - MathF.Exp(-MathF.Tau * (Cut + (CutTo - Cut) * time / length) / rate);
                low += (value - low) * share;
                lower += (low - lower) * share;
                value = lower;
            }
            var shape = MathF.Min(MathF.Min(time / MathF.Max(Attack, 0.001f), 1), MathF.Min((length - time) / MathF.Max(Release, 0.001f), 1));
            samples[first + i] += value * Volume * shape;
        }
    }
}
