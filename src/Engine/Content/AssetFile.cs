using System.Text;

namespace Engine;

/// <summary>The content file from which an asset is being read.</summary>
public sealed class AssetFile(string path, ReadOnlyMemory<byte> bytes, Assets assets, Action<ContentError> report)
{
    public string Path => path;

    public ReadOnlyMemory<byte> Bytes => bytes;

    /// <summary>Loads the other assets that the file refers to.</summary>
    public Assets Assets => assets;

    /// <summary>The file's content as text, without a byte-order mark.</summary>
    public string Text
    {
        get
        {
            var text = Encoding.UTF8.GetString(bytes.Span);
            return text.StartsWith('\uFEFF') ? text[1..] : text;
        }
    }

    public void ReportError(int line, string message) => report(new ContentError(path, line, message));

    /// <summary>Reports an error in an element, with the element's file and line.</summary>
    public void ReportError(ContentNode location, string message) => report(new ContentError(location.File, location.Line, message));

    /// <summary>Reports an error in an attribute, with the attribute's file and line.</summary>
    public void ReportError(ContentAttribute location, string message) =>
        report(new ContentError(location.File, location.Line, $"{location.Name}=\"{location.Value}\": {message}"));
}
