namespace Engine;

/// <summary>A place that holds content files: a loaded bundle, or the content folder itself.</summary>
public interface IAssetSource
{
    /// <summary>The bytes at an asset path, whatever its letters' case; false when the source has none.</summary>
    bool TryRead(string path, out ReadOnlyMemory<byte> bytes);

    /// <summary>All asset paths of the source.</summary>
    IEnumerable<string> Paths { get; }
}
