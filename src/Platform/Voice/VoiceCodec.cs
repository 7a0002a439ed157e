using Concentus;
using Concentus.Enums;

namespace Platform;

/// <summary>Makes a voice small enough to send, and large again for each speaker.</summary>
public sealed class VoiceCodec
{
    private const int MostBytes = 1275;

    /// <summary>Nobody hears so many at once. Each takes 20 KB, and a park may have as many as it likes.</summary>
    private const int MostSpeakers = 200;

    private readonly IOpusEncoder encoder = OpusCodecFactory.CreateEncoder(IVoiceDevice.Rate, 1, OpusApplication.OPUS_APPLICATION_VOIP);
    private readonly Dictionary<long, IOpusDecoder> decoders = [];
    private readonly byte[] packet = new byte[MostBytes];
    private readonly short[] samples = new short[IVoiceDevice.FrameLength];

    public VoiceCodec() => encoder.Bitrate = 24000;

    public ReadOnlySpan<byte> Encode(short[] frame) => packet.AsSpan(0, encoder.Encode(frame, frame.Length, packet, packet.Length));

    /// <summary>The samples of a packet; none when it is damaged. They hold until the next call.</summary>
    public ReadOnlySpan<short> Decode(long speaker, ReadOnlySpan<byte> packet)
    {
        if (!decoders.TryGetValue(speaker, out var decoder))
        {
            if (decoders.Count == MostSpeakers) decoders.Clear();
            decoders[speaker] = decoder = OpusCodecFactory.CreateDecoder(IVoiceDevice.Rate, 1);
        }
        try
        {
            return samples.AsSpan(0, decoder.Decode(packet, samples, samples.Length));
        }
        catch (OpusException)
        {
            return [];
        }
    }

    /// <summary>How loud a frame is, from 0 to 100; speech is above 30.</summary>
    public static uint Loudness(ReadOnlySpan<short> frame)
    {
        var sum = 0.0;
        foreach (var sample in frame) sum += (double)sample * sample;
        if (sum == 0) return 0;
        var decibels = 10 * Math.Log10(sum / frame.Length / ((double)short.MaxValue * short.MaxValue));
        return (uint)Math.Clamp(100 + decibels * 5 / 3, 0, 100);
    }
}
