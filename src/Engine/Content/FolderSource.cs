using System.Text;

namespace Engine;

/// <summary>
/// The content folder as it is written. Whatever is written as a text that stands for something is called NAME.xml there:
/// "Assets/Theme/theme" lies at "Theme/theme.xml", the picture "Assets/GameRes/a.png" at "GameRes/a.png.xml".
/// </summary>
public sealed class FolderSource : IAssetSource
{
    private const string Prefix = "Assets/";
    private const string Text = ".xml";

    private readonly Dictionary<string, string> files = new(StringComparer.OrdinalIgnoreCase);
    private readonly Dictionary<string, string> icons = new(StringComparer.OrdinalIgnoreCase);

    public FolderSource(string folder)
    {
        foreach (var file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories))
        {
            if (Path.GetFileName(file) == IconSheet.FileName)
                foreach (var (path, text) in IconSheet.Read(file)) icons[path] = text;
            else files[PathOf(Path.GetRelativePath(folder, file))] = file;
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

    private static string PathOf(string file) =>
        Prefix + (file.EndsWith(Text, StringComparison.Ordinal) ? file[..^Text.Length] : file).Replace('\\', '/');
}
