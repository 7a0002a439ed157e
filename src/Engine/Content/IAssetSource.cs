namespace Engine;

/// <summary>A collection of content files, such as a bundle or the content folder.</summary>
public interface IAssetSource
{
    /// <summary>Reads the file at an asset path, ignoring case. Returns false if the source doesn't contain the file.</summary>
    bool TryRead(string path, out ReadOnlyMemory<byte> bytes);

    IEnumerable<string> Paths { get; }
}
