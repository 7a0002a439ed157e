using Concentus;
using Concentus.Enums;

namespace Platform;

/// <summary>Compresses the player's voice before it is sent, and decompresses the voices of others.</summary>
public sealed class VoiceCodec
{
    private const int MaxPacketSize = 1275;

    /// <summary>The maximum number of players for whom a decoder is kept. Each decoder needs 20 KB of memory.</summary>
    private const int MaxDecoders = 200;

    private readonly IOpusEncoder encoder = OpusCodecFactory.CreateEncoder(IVoiceDevice.Rate, 1, OpusApplication.OPUS_APPLICATION_VOIP);
    private readonly Dictionary<long, IOpusDecoder> decoders = [];
    private readonly byte[] packet = new byte[MaxPacketSize];
    private readonly short[] samples = new short[IVoiceDevice.FrameLength];

    public VoiceCodec() => encoder.Bitrate = 24000;

    public ReadOnlySpan<byte> Encode(short[] frame) => packet.AsSpan(0, encoder.Encode(frame, frame.Length, packet, packet.Length));

    /// <summary>
    /// Decompresses part of a player's voice. Returns no samples if the data is damaged. The next call overwrites the samples.
    /// </summary>
    public ReadOnlySpan<short> Decode(long speakerId, ReadOnlySpan<byte> packet)
    {
        if (!decoders.TryGetValue(speakerId, out var decoder))
        {
            if (decoders.Count == MaxDecoders) decoders.Clear();
            decoders[speakerId] = decoder = OpusCodecFactory.CreateDecoder(IVoiceDevice.Rate, 1);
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

    /// <summary>Returns the volume of a frame, from 0 to 100. Speech is above 30.</summary>
    public static uint GetVolume(ReadOnlySpan<short> frame)
    {
        var sum = 0.0;
        foreach (var sample in frame) sum += (double)sample * sample;
        if (sum == 0) return 0;
        var decibels = 10 * Math.Log10(sum / frame.Length / ((double)short.MaxValue * short.MaxValue));
        return (uint)Math.Clamp(100 + decibels * 5 / 3, 0, 100);
    }
}
