namespace Client.Tests;

/// <summary>Those files of a source that a test wants to be there.</summary>
internal sealed class FilteredSource(IAssetSource all, Predicate<string> isThere) : IAssetSource
{
    public IEnumerable<string> Paths => all.Paths.Where(path => isThere(path));

    public bool TryRead(string path, out ReadOnlyMemory<byte> bytes)
    {
        bytes = default;
        return isThere(path) && all.TryRead(path, out bytes);
    }
}
