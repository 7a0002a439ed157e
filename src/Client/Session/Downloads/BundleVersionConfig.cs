using System.Text.Json;

namespace Client;

/// <summary>The bundles of a version, as their list is written.</summary>
public sealed class BundleVersionConfig
{
    public List<BundleFileInfo> FileInfoList = [];

    /// <exception cref="JsonException">The text is no such list.</exception>
    public static BundleVersionConfig Parse(ReadOnlySpan<byte> text) =>
        JsonSerializer.Deserialize<BundleVersionConfig>(text, JsonFields.Options) is { FileInfoList: { } files } config
            && files.TrueForAll(info => info is { File: not null, MD5: not null })
            ? config
            : throw new JsonException("There is no list.");
}
