using System.Text;

namespace Engine;

/// <summary>One content file while it is read: its bytes, what it may refer to, and where its errors go.</summary>
public sealed class AssetFile(string path, ReadOnlyMemory<byte> bytes, Assets assets, Action<ContentError> report)
{
    public string Path => path;

    public ReadOnlyMemory<byte> Bytes => bytes;

    /// <summary>Where the assets lie that this file names.</summary>
    public Assets Assets => assets;

    /// <summary>The bytes as UTF-8 text, without a byte-order mark.</summary>
    public string Text
    {
        get
        {
            var text = Encoding.UTF8.GetString(bytes.Span);
            return text.StartsWith('\uFEFF') ? text[1..] : text;
        }
    }

    public void Error(int line, string text) => report(new ContentError(path, line, text));

    /// <summary>Reports a fault at an element, which may come from another file that this one builds on.</summary>
    public void Error(ContentNode at, string text) => report(new ContentError(at.File, at.Line, text));

    /// <inheritdoc cref="Error(ContentNode, string)"/>
    public void Error(ContentAttribute at, string text) => report(new ContentError(at.File, at.Line, $"{at.Name}=\"{at.Value}\": {text}"));
}
