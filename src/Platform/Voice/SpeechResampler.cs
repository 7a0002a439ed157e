using Concentus;

namespace Platform;

/// <summary>Converts sound from the microphone to the lower sample rate that speech recognition needs.</summary>
public sealed class SpeechResampler
{
    private const int Quality = 5;

    private readonly IResampler resampler = ResamplerFactory.CreateResampler(1, IVoiceDevice.Rate, IRealtimeAsr.Rate, Quality);
    private readonly short[] samples = new short[IVoiceDevice.FrameLength * IRealtimeAsr.Rate / IVoiceDevice.Rate];

    /// <summary>Converts a frame, and returns its new samples. The next call overwrites them.</summary>
    public ReadOnlySpan<short> Resample(short[] frame)
    {
        var (read, made) = (frame.Length, samples.Length);
        resampler.Process(0, frame, ref read, samples, ref made);
        return samples.AsSpan(0, made);
    }
}
