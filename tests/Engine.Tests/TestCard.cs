namespace Engine.Tests;

/// <summary>A sound card that plays and hears when the test says so.</summary>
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
