using System.Text.Json;

namespace Client;

/// <summary>The bundles of a version, as their list is written.</summary>
public sealed class BundleVersionConfig
{
    private const int LongestName = 100;

    public List<BundleFileInfo> FileInfoList = [];

    /// <exception cref="JsonException">The text is no such list, or names what no park has.</exception>
    public static BundleVersionConfig Parse(ReadOnlySpan<byte> text)
    {
        if (JsonSerializer.Deserialize<BundleVersionConfig>(text, JsonFields.Options) is not { FileInfoList: { } files } config
            || !files.TrueForAll(info => info is { File: not null, MD5: not null }))
            throw new JsonException("There is no list.");
        // Whoever has sent it, its names become paths here, and its sizes say how much may come.
        if (files.Find(info => !IsName(info.File) || info.Size is < 0 or > ParkFolder.LargestFile) is { } odd)
            throw new JsonException($"There can't be a file \"{odd.File}\" of {odd.Size} bytes.");
        if (files.Count > ParkFolder.MostFiles || files.Sum(info => info.Size) > ParkFolder.LargestSum)
            throw new JsonException("There are too many files, or too large ones.");
        return config;
    }

    /// <summary>Whether a file can be called so on any system, within the folder of its list and beside it.</summary>
    private static bool IsName(string name) =>
        name.Length <= LongestName
            && name != ResourceManager.VersionFile
            && Array.TrueForAll(
                name.Split('/'),
                part => part.Length > 0
                    && part.Trim('.', ' ') == part
                    && !part.AsSpan().ContainsAny("\\:*?\"<>|")
                    && !part.Any(char.IsControl));
}
