using System.Text;

namespace Engine;

/// <summary>Reads assets directly from the content folder. For example, the file "a.png.xml" describes the picture "a.png".</summary>
public sealed class FolderSource : IAssetSource
{
    private const string Prefix = "Assets/";
    private const string Text = ".xml";

    private readonly Dictionary<string, string> files = new(StringComparer.OrdinalIgnoreCase);
    private readonly Dictionary<string, string> icons = new(StringComparer.OrdinalIgnoreCase);

    public FolderSource(string folder)
    {
        // By default, the enumeration leaves out hidden files, such as .DS_Store, which operating systems add.
        foreach (var file in Directory.EnumerateFiles(folder, "*", new EnumerationOptions { RecurseSubdirectories = true }))
        {
            if (Path.GetFileName(file) == IconSheet.FileName)
                foreach (var (path, text) in IconSheet.Read(file)) icons[path] = text;
            else files[GetAssetPath(Path.GetRelativePath(folder, file))] = file;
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

    private static string GetAssetPath(string relativePath) =>
        Prefix + (relativePath.EndsWith(Text, StringComparison.Ordinal) ? relativePath[..^Text.Length] : relativePath).Replace('\\', '/');
}
