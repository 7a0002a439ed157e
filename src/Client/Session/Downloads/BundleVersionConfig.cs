using System.Text.Json;
using System.Text.Json.Serialization;

namespace Client;

/// <summary>The list of all content bundles in a version of the game, as saved in Version.txt.</summary>
public sealed class BundleVersionConfig
{
    public List<BundleFileInfo> FileInfoList = [];

    /// <summary>A hash of the files from which the bundles were made, or null in lists from earlier versions of the game.</summary>
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)]
    public string? ContentHash;

    /// <exception cref="JsonException">Thrown if the text isn't a valid list of bundles.</exception>
    public static BundleVersionConfig Parse(ReadOnlySpan<byte> text) =>
        JsonSerializer.Deserialize<BundleVersionConfig>(text, JsonFields.Options) is { FileInfoList: { } files } config
            && files.TrueForAll(info => info is { File: not null, MD5: not null })
            ? config
            : throw new JsonException("There is no list.");
}
