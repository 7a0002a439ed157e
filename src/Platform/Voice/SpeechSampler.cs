using Concentus;

namespace Platform;

/// <summary>Makes the frames of a microphone into the sound that recognisers take. High tones would pass for low ones otherwise.</summary>
public sealed class SpeechSampler
{
    private const int Quality = 5;

    private readonly IResampler resampler = ResamplerFactory.CreateResampler(1, IVoiceDevice.Rate, IRealtimeAsr.Rate, Quality);
    private readonly short[] samples = new short[IVoiceDevice.FrameLength * IRealtimeAsr.Rate / IVoiceDevice.Rate];

    /// <returns>The samples; they hold until the next call.</returns>
    public ReadOnlySpan<short> Take(short[] frame)
    {
        var (read, made) = (frame.Length, samples.Length);
        resampler.Process(0, frame, ref read, samples, ref made);
        return samples.AsSpan(0, made);
    }
}
