namespace Client.Tests;

/// <summary>An asset source that provides only some files of another one, for tests with missing files.</summary>
internal sealed class FilteredSource(IAssetSource all, Predicate<string> isThere) : IAssetSource
{
    public IEnumerable<string> Paths => all.Paths.Where(path => isThere(path));

    public bool TryRead(string path, out ReadOnlyMemory<byte> bytes)
    {
        bytes = default;
        return isThere(path) && all.TryRead(path, out bytes);
    }
}
