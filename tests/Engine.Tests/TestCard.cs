namespace Engine.Tests;

/// <summary>A sound card for tests, which plays and records only when the test tells it to.</summary>
public sealed class TestCard : ISoundCard
{
    public event Action<Span<float>>? Playing;

    public event Action<ReadOnlySpan<short>>? Heard;

    public bool IsOpen => true;

    public bool HasOpenMicrophone => Heard is not null;

    public float[] Play(int count)
    {
        var samples = new float[count];
        Playing?.Invoke(samples);
        return samples;
    }

    public void Hear(params short[] samples) => Heard?.Invoke(samples);
}
