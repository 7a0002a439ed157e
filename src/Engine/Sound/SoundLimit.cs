namespace Engine;

/// <summary>Keeps samples between -1 and 1. It reduces high values gradually, because simply cutting them off would crackle.</summary>
public static class SoundLimit
{
    private const float Knee = 0.7f;

    public static void SoftenPeaks(Span<float> samples)
    {
        foreach (ref var sample in samples) sample = SoftenPeaks(sample);
    }

    internal static float SoftenPeaks(float sample) =>
        MathF.Abs(sample) <= Knee
            ? sample
            : MathF.CopySign(Knee + (1 - Knee) * MathF.Tanh((MathF.Abs(sample) - Knee) / (1 - Knee)), sample);
}
