using System.Text;

namespace Engine.Tests;

/// <summary>Provides a single content file whose text is written in the test.</summary>
public sealed class TextSource(string path, string text) : IAssetSource
{
    public IEnumerable<string> Paths => [path];

    public bool TryRead(string requestedPath, out ReadOnlyMemory<byte> bytes)
    {
        var found = string.Equals(requestedPath, path, StringComparison.OrdinalIgnoreCase);
        bytes = found ? Encoding.UTF8.GetBytes(text) : default;
        return found;
    }
}
