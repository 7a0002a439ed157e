namespace Engine.Tests;

/// <summary>A sound card for tests, which plays and records only when the test tells it to.</summary>
public sealed class TestCard : ISoundCard
{
    public event Action<Span<float>>? SamplesNeeded;

    public event Action<ReadOnlySpan<short>>? MicrophoneHeard;

    public bool IsOpen => true;

    public bool HasOpenMicrophone => MicrophoneHeard is not null;

    public float[] PlaySamples(int sampleCount)
    {
        var samples = new float[sampleCount];
        SamplesNeeded?.Invoke(samples);
        return samples;
    }

    public void RecordSamples(params short[] samples) => MicrophoneHeard?.Invoke(samples);
}
