namespace Engine;

/// <summary>The content folder as it is written: "Assets/Theme/theme.xml" lies at "Theme/theme.xml" below it.</summary>
public sealed class FolderSource : IAssetSource
{
    private const string Prefix = "Assets/";

    private readonly Dictionary<string, string> files = new(StringComparer.OrdinalIgnoreCase);

    public FolderSource(string folder)
    {
        foreach (var file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories))
            files[Prefix + Path.GetRelativePath(folder, file).Replace('\\', '/')] = file;
    }

    public IEnumerable<string> Paths => files.Keys;

    public bool TryRead(string path, out ReadOnlyMemory<byte> bytes)
    {
        var found = files.TryGetValue(path, out var file);
        bytes = found ? File.ReadAllBytes(file!) : default;
        return found;
    }

    /// <summary>Where a content file lies on the disk, for tools that watch it.</summary>
    public string? FileOf(string path) => files.GetValueOrDefault(path);
}
