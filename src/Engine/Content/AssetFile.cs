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

    public void Error(int line, string text) => report(new ContentError(path, line, text));

    /// <summary>Reports an error in an element, with the element's file and line.</summary>
    public void Error(ContentNode at, string text) => report(new ContentError(at.File, at.Line, text));

    /// <inheritdoc cref="Error(ContentNode, string)"/>
    public void Error(ContentAttribute at, string text) => report(new ContentError(at.File, at.Line, $"{at.Name}=\"{at.Value}\": {text}"));
}
