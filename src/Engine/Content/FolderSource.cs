using System.Text;

namespace Engine;

/// <summary>The content folder as it is written: "Assets/Theme/theme.xml" lies at "Theme/theme.xml" below it.</summary>
public sealed class FolderSource : IAssetSource
{
    private const string Prefix = "Assets/";

    private readonly Dictionary<string, string> files = new(StringComparer.OrdinalIgnoreCase);
    private readonly Dictionary<string, string> icons = new(StringComparer.OrdinalIgnoreCase);

    public FolderSource(string folder)
    {
        foreach (var file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories))
        {
            if (Path.GetFileName(file) == IconSheet.FileName)
                foreach (var (path, text) in IconSheet.Read(file)) icons[path] = text;
            else files[Prefix + Path.GetRelativePath(folder, file).Replace('\\', '/')] = file;
        }
    }

    public IEnumerable<string> Paths => files.Keys.Concat(icons.Keys.Where(path => !files.ContainsKey(path)));

    public bool TryRead(string path, out ReadOnlyMemory<byte> bytes)
    {
        if (files.TryGetValue(path, out var file)) bytes = File.ReadAllBytes(file);
        else if (icons.TryGetValue(path, out var text)) bytes = Encoding.UTF8.GetBytes(text);
        else bytes = default;
        return !bytes.IsEmpty;
    }

    /// <summary>Where a content file lies on the disk, for tools that watch it.</summary>
    public string? FileOf(string path) => files.GetValueOrDefault(path);
}
