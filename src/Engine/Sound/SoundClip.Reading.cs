/*
 * Picks a reader by the first bytes of the file: RIFF means WAV, an ID3 tag or MPEG sync bits mean
 * MP3, and everything else is parsed as notes. Recorded formats become float samples with a rate
 * and a channel count, while notes become a score. The WAV and MP3 readers report an error and
 * return null when they fail.
 */
using System.Buffers.Binary;
using NLayer;

namespace Engine;

/// <summary>
/// Reads sounds from WAV and MP3 files, or from XML that describes notes. <see cref="SoundTone"/> and <see cref="SoundTune"/> explain the
/// XML.
/// </summary>
public sealed partial class SoundClip : IAsset<SoundClip>
{
    public static SoundClip? Read(AssetFile file)
    {
        if (file.Bytes.Span.StartsWith("RIFF"u8)) return ReadWave(file);
        if (file.Bytes.Span is [(byte)'I', (byte)'D', (byte)'3', ..] or [0xFF, >= 0xE0, ..]) return ReadMp3(file);
        return ContentNode.Parse(file) is { } root ? new SoundClip(SoundScore.Read(root, file)) { Name = file.Path } : null;
    }

    private static SoundClip? ReadWave(AssetFile file)
    {
        var bytes = file.Bytes.Span;
        int channels = 1, rate = 44100, bits = 16;
        // Chunks start after the 12-byte header, each with a 4-byte name and a 4-byte length. A
        // data chunk that comes before fmt is read with the defaults above.
        for (var at = 12; at + 8 <= bytes.Length;)
        {
            var length = BinaryPrimitives.ReadInt32LittleEndian(bytes[(at + 4)..]);
            // Clamp the length, so that a negative or too large value can't reach outside the
            // file.
            var body = bytes.Slice(at + 8, Math.Clamp(length, 0, bytes.Length - at - 8));
            if (bytes.Slice(at, 4).SequenceEqual("fmt "u8) && body.Length >= 16)
            {
                channels = Math.Max((int)BinaryPrimitives.ReadInt16LittleEndian(body[2..]), 1);
                rate = BinaryPrimitives.ReadInt32LittleEndian(body[4..]);
                bits = BinaryPrimitives.ReadInt16LittleEndian(body[14..]);
            }
            else if (bytes.Slice(at, 4).SequenceEqual("data"u8) && bits == 16 && rate > 0)
            {
                var samples = new float[body.Length / 2];
                for (var i = 0; i < samples.Length; i++) samples[i] = BinaryPrimitives.ReadInt16LittleEndian(body[(i * 2)..]) / 32768f;
                return new SoundClip(samples, rate, channels);
            }
            // Chunks are padded to an even size: a body of 5 bytes moves on by 14.
            at += 8 + body.Length + (body.Length & 1);
        }
        file.ReportError(1, "expected a WAV file with samples of 16 bits.");
        return null;
    }

    private static SoundClip? ReadMp3(AssetFile file)
    {
        try
        {
            using var mp3 = new MpegFile(new MemoryStream(file.Bytes.ToArray()));
            var samples = new List<float>();
            var part = new float[8192];
            while (mp3.ReadSamples(part, 0, part.Length) is > 0 and var count) samples.AddRange(part.AsSpan(0, count));
            // A file that decodes to no samples falls through to the error below.
            if (samples.Count > 0) return new SoundClip([.. samples], mp3.SampleRate, mp3.Channels);
        }
        catch (Exception failure) when (failure is IOException or InvalidDataException
            or ArgumentException or InvalidOperationException or IndexOutOfRangeException)
        {
            // The file isn't a valid MP3 file. The error is reported below.
        }
        file.ReportError(1, "expected an MP3 file.");
        return null;
    }
}
