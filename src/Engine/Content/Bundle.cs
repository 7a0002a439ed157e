using System.Text;

namespace Engine;

/// <summary>
/// Many content files in one: the list of their paths, then their bytes. A bundle is read whole when it is opened, so
/// that nothing waits for the disk later.
/// </summary>
public sealed class Bundle : IAssetSource
{
    private static readonly byte[] Magic = "PARK1\n"u8.ToArray();

    private readonly byte[] bytes;
    private readonly Dictionary<string, (int Start, int Length)> entries = new(StringComparer.OrdinalIgnoreCase);

    private Bundle(string name, byte[] bytes)
    {
        Name = name;
        this.bytes = bytes;
        using var reader = new BinaryReader(new MemoryStream(bytes, Magic.Length, bytes.Length - Magic.Length), Encoding.UTF8);
        var count = reader.ReadInt32();
        for (var i = 0; i < count; i++)
        {
            var path = reader.ReadString();
            var (start, length) = (reader.ReadInt32(), reader.ReadInt32());
            if (start < 0 || length < 0 || start > bytes.Length - length) throw new InvalidDataException($"The bundle \"{name}\" is damaged.");
            entries[path] = (start, length);
        }
    }

    public string Name { get; }

    public IEnumerable<string> Paths => entries.Keys;

    /// <exception cref="InvalidDataException">The file is no bundle, or a damaged one.</exception>
    public static Bundle Open(string file)
    {
        var bytes = File.ReadAllBytes(file);
        if (!bytes.AsSpan().StartsWith(Magic)) throw new InvalidDataException($"\"{file}\" is no bundle.");
        try
        {
            return new Bundle(Path.GetFileName(file), bytes);
        }
        catch (Exception failure) when (failure is IOException or FormatException)
        {
            throw new InvalidDataException($"\"{file}\" is damaged.", failure);
        }
    }

    /// <summary>Writes a bundle. The same files always give the same bytes.</summary>
    public static void Write(Stream to, IEnumerable<(string Path, byte[] Bytes)> files)
    {
        var sorted = files.OrderBy(file => file.Path, StringComparer.Ordinal).ToList();
        var head = Magic.Length + 4 + sorted.Sum(file => Prefixed(file.Path) + 8);
        using var writer = new BinaryWriter(to, Encoding.UTF8, leaveOpen: true);
        writer.Write(Magic);
        writer.Write(sorted.Count);
        foreach (var (path, data) in sorted)
        {
            writer.Write(path);
            writer.Write(head);
            writer.Write(data.Length);
            head += data.Length;
        }
        foreach (var (_, data) in sorted) writer.Write(data);
    }

    public bool TryRead(string path, out ReadOnlyMemory<byte> found)
    {
        var has = entries.TryGetValue(path, out var entry);
        found = has ? bytes.AsMemory(entry.Start, entry.Length) : default;
        return has;
    }

    /// <summary>The bytes that a text takes with its length before it.</summary>
    private static int Prefixed(string text)
    {
        var length = Encoding.UTF8.GetByteCount(text);
        return length + (length < 0x80 ? 1 : length < 0x4000 ? 2 : 3);
    }
}
