using System.Text.Json;

namespace Client;

/// <summary>The bundles of a version, as their list is written.</summary>
public sealed class BundleVersionConfig
{
    public List<BundleFileInfo> FileInfoList = [];

    /// <exception cref="JsonException">The text is no such list.</exception>
    public static BundleVersionConfig Parse(ReadOnlySpan<byte> text) =>
        JsonSerializer.Deserialize<BundleVersionConfig>(text, JsonFields.Options) is { FileInfoList: not null } config ? config : throw new JsonException("There is no list.");
}
