using System.Buffers.Binary;
using NLayer;

namespace Engine;

/// <summary>
/// Sounds are WAV or MP3 files, or written: a "tone" glides "from" one pitch "to" another, "count" times "every" so many
/// seconds; a "tune" plays notes such as "C4 E4 G4:2 -". Both take what a <see cref="SoundVoice"/> has. With "loud" on
/// the sound itself, say 0.2, it is as loud as others, however its tones add up.
/// </summary>
public sealed partial class SoundClip : IAsset<SoundClip>, IPackable
{
    private const int OwnRate = 32000;

    public static SoundClip? Read(AssetFile file)
    {
        if (file.Bytes.Span.StartsWith("RIFF"u8)) return ReadWave(file);
        if (file.Bytes.Span is [(byte)'I', (byte)'D', (byte)'3', ..] or [0xFF, >= 0xE0, ..]) return ReadMp3(file);
        if (ContentNode.Parse(file) is not { } root) return null;
        var length = root.Read(file, "length", 0f);
        foreach (var node in root.Children) length = MathF.Max(length, EndOf(node, file));
        var samples = new float[Math.Max((int)(length * OwnRate), 1)];
        foreach (var node in root.Children) Add(node, samples, file);
        var gain = root.Read(file, "loud", 0f) is > 0 and var loud ? loud / MathF.Max(Loudest(samples), 0.001f) : 1;
        for (var i = 0; i < samples.Length; i++) samples[i] = MathF.Tanh(samples[i] * gain);
        return new SoundClip(samples, OwnRate, 1);
    }

    /// <summary>The sound as a WAV file.</summary>
    public byte[] Pack()
    {
        using var stream = new MemoryStream();
        using var writer = new BinaryWriter(stream);
        var size = Samples.Length * 2;
        writer.Write("RIFF"u8);
        writer.Write(36 + size);
        writer.Write("WAVEfmt "u8);
        writer.Write(16);
        writer.Write((short)1);
        writer.Write((short)Channels);
        writer.Write(Rate);
        writer.Write(Rate * Channels * 2);
        writer.Write((short)(Channels * 2));
        writer.Write((short)16);
        writer.Write("data"u8);
        writer.Write(size);
        foreach (var sample in Samples) writer.Write((short)(Math.Clamp(sample, -1, 1) * 32767));
        return stream.ToArray();
    }

    /// <summary>The force of the loudest tenth of a second, which is what an ear goes by.</summary>
    private static float Loudest(float[] samples)
    {
        const int Window = OwnRate / 10;
        float sum = 0, loudest = 0;
        for (var i = 0; i < samples.Length; i++)
        {
            sum += samples[i] * samples[i];
            if (i >= Window) sum -= samples[i - Window] * samples[i - Window];
            loudest = MathF.Max(loudest, sum);
        }
        return MathF.Sqrt(loudest / Window);
    }

    private static float EndOf(ContentNode node, AssetFile file) =>
        node.Name == "tune"
        ? TuneLength(node, file)
        : node.Read(file, "at", 0f) + node.Read(file, "length", 0.2f) + (node.Read(file, "count", 1) - 1) * node.Read(file, "every", 0.2f);

    private static float TuneLength(ContentNode node, AssetFile file)
    {
        var beats = 0f;
        foreach (var (_, length) in Notes(node)) beats += length;
        return node.Read(file, "at", 0f) + beats * 60 / node.Read(file, "tempo", 110f);
    }

    private static void Add(ContentNode node, float[] samples, AssetFile file)
    {
        var cut = node.Read(file, "cut", 0f);
        var voice = new SoundVoice
        {
            Wave = node["wave"] ?? "sine",
            Volume = node.Read(file, "volume", 0.4f),
            Attack = node.Read(file, "attack", 0.005f),
            Release = node.Read(file, "release", 0.08f),
            Vibrato = node.Read(file, "vibrato", 0f),
            Cut = cut,
            CutTo = node.Read(file, "cutTo", cut),
        };
        var at = node.Read(file, "at", 0f);
        if (node.Name == "tone")
        {
            var from = node.Read(file, "from", 440f);
            for (var left = node.Read(file, "count", 1); left > 0; left--)
            {
                voice.Play(samples, OwnRate, at, node.Read(file, "length", 0.2f), from, node.Read(file, "to", from));
                at += node.Read(file, "every", 0.2f);
            }
        }
        else if (node.Name == "tune")
        {
            var beat = 60 / node.Read(file, "tempo", 110f);
            foreach (var (pitch, length) in Notes(node))
            {
                if (pitch > 0) voice.Play(samples, OwnRate, at, length * beat, pitch, pitch);
                at += length * beat;
            }
        }
        else
        {
            file.Error(node, "expected a tone or a tune.");
        }
    }

    /// <summary>The notes of a tune: pitches with their lengths in beats; 0 for a rest.</summary>
    private static IEnumerable<(float Pitch, float Length)> Notes(ContentNode node)
    {
        foreach (var word in (node["notes"] ?? "").Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            var parts = word.Split(':');
            var length = parts.Length > 1 && float.TryParse(parts[1], out var beats) ? beats : 1;
            if (parts[0].Length < 2)
            {
                yield return (0, length);
                continue;
            }
            var step = "C D EF G A B".IndexOf(parts[0][0]) + (parts[0][1] == '#' ? 1 : 0);
            yield return (440 * MathF.Pow(2, (step - 9 + (parts[0][^1] - '4') * 12) / 12f), length);
        }
    }

    private static SoundClip? ReadWave(AssetFile file)
    {
        var bytes = file.Bytes.Span;
        int channels = 1, rate = OwnRate, bits = 16;
        for (var at = 12; at + 8 <= bytes.Length;)
        {
            var length = BinaryPrimitives.ReadInt32LittleEndian(bytes[(at + 4)..]);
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
            at += 8 + body.Length + (body.Length & 1);
        }
        file.Error(1, "expected a WAV file with samples of 16 bits.");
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
            if (samples.Count > 0) return new SoundClip([.. samples], mp3.SampleRate, mp3.Channels);
        }
        catch (Exception failure) when (failure is IOException or InvalidDataException or ArgumentException or InvalidOperationException or IndexOutOfRangeException)
        {
            // Told below: whatever the decoder trips over, the file is no music.
        }
        file.Error(1, "expected an MP3 file.");
        return null;
    }
}
