using System.Text;

namespace Engine;

/// <summary>A single file that contains many content files.</summary>
public sealed unsafe class Bundle : IAssetSource
{
    private static readonly byte[] Magic = "PARK1\n"u8.ToArray();

    private readonly ReadOnlyMemory<byte> bytes;
    private readonly Dictionary<string, (int Start, int Length)> entries = new(StringComparer.OrdinalIgnoreCase);

    private Bundle(string name, ReadOnlyMemory<byte> bytes)
    {
        Name = name;
        this.bytes = bytes;
        using var pin = bytes.Pin();
        using var reader = new BinaryReader(new UnmanagedMemoryStream((byte*)pin.Pointer, bytes.Length), Encoding.UTF8);
        if (!reader.ReadBytes(Magic.Length).AsSpan().SequenceEqual(Magic)) throw new InvalidDataException($"\"{name}\" is no bundle.");
        var count = reader.ReadInt32();
        for (var i = 0; i < count; i++)
        {
            var path = reader.ReadString();
            var (start, length) = (reader.ReadInt32(), reader.ReadInt32());
            if (start < 0 || length < 0 || start > bytes.Length - length)
                throw new InvalidDataException($"The bundle \"{name}\" is damaged.");
            entries[path] = (start, length);
        }
    }

    public string Name { get; }

    public IEnumerable<string> Paths => entries.Keys;

    /// <summary>Reads a whole bundle into memory.</summary>
    /// <exception cref="InvalidDataException">Thrown if the file isn't a bundle, or is damaged.</exception>
    public static Bundle Open(string bundlePath) => Open(bundlePath, File.ReadAllBytes(bundlePath));

    /// <summary>Opens a bundle, and loads its parts only when they are needed. The file must not be overwritten while it is open.</summary>
    /// <exception cref="InvalidDataException">Thrown if the file isn't a bundle, or is damaged.</exception>
    public static Bundle Map(string bundlePath) =>
        // On Windows, read the whole file, because a file that is mapped into memory can't be replaced there.
        OperatingSystem.IsWindows() || new FileInfo(bundlePath).Length == 0
            ? Open(bundlePath) : Open(bundlePath, new MappedFile(bundlePath).Memory);

    private static Bundle Open(string bundlePath, ReadOnlyMemory<byte> bytes)
    {
        try
        {
            return new Bundle(Path.GetFileName(bundlePath), bytes);
        }
        catch (Exception failure) when (failure is IOException or FormatException)
        {
            throw new InvalidDataException($"\"{bundlePath}\" is damaged.", failure);
        }
    }

    /// <summary>Writes a bundle. The same content files always produce the same bytes.</summary>
    public static void Write(Stream output, IEnumerable<(string Path, byte[] Bytes)> files)
    {
        var sorted = files.OrderBy(file => file.Path, StringComparer.Ordinal).ToList();
        var offset = Magic.Length + 4 + sorted.Sum(file => GetPrefixedLength(file.Path) + 8);
        using var writer = new BinaryWriter(output, Encoding.UTF8, leaveOpen: true);
        writer.Write(Magic);
        writer.Write(sorted.Count);
        foreach (var (path, data) in sorted)
        {
            writer.Write(path);
            writer.Write(offset);
            writer.Write(data.Length);
            offset += data.Length;
        }
        foreach (var (_, data) in sorted) writer.Write(data);
    }

    public bool TryRead(string path, out ReadOnlyMemory<byte> fileBytes)
    {
        var has = entries.TryGetValue(path, out var entry);
        fileBytes = has ? bytes.Slice(entry.Start, entry.Length) : default;
        return has;
    }

    /// <summary>Returns how many bytes a string takes up in the bundle, including its length prefix.</summary>
    private static int GetPrefixedLength(string text)
    {
        var length = Encoding.UTF8.GetByteCount(text);
        return length + (length < 0x80 ? 1 : length < 0x4000 ? 2 : 3);
    }
}
