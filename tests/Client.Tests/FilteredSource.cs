namespace Client.Tests;

/// <summary>Hides some files of another asset source, to test what happens when they are missing.</summary>
internal sealed class FilteredSource(IAssetSource source, Predicate<string> isIncluded) : IAssetSource
{
    public IEnumerable<string> Paths => source.Paths.Where(path => isIncluded(path));

    public bool TryRead(string path, out ReadOnlyMemory<byte> bytes)
    {
        bytes = default;
        return isIncluded(path) && source.TryRead(path, out bytes);
    }
}
