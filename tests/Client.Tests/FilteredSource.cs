namespace Client.Tests;

/// <summary>An asset source that provides only some files of another one, for tests with missing files.</summary>
internal sealed class FilteredSource(IAssetSource source, Predicate<string> isIncluded) : IAssetSource
{
    public IEnumerable<string> Paths => source.Paths.Where(path => isIncluded(path));

    public bool TryRead(string path, out ReadOnlyMemory<byte> bytes)
    {
        bytes = default;
        return isIncluded(path) && source.TryRead(path, out bytes);
    }
}
