using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Text.RegularExpressions;
using Engine;
using Tables;

namespace Packing;

/// <summary>
/// Packs the game's content into the bundles that the bundle table lists. Files that belong to none of them go into a built-in bundle.
/// </summary>
internal sealed partial class Packer
{
    public const string Builtin = "builtin.bdl";
    public const string Manifest = "android";
    public const string VersionList = "Version.txt";

    private readonly string output;
    private readonly string content;
    private readonly FolderSource source;
    private readonly Assets assets = new();
    private readonly List<ContentError> errors = [];
    private readonly List<TableBundle> table;
    private readonly long[] games;

    public Packer(string content, string output)
    {
        this.content = content;
        this.output = output;
        source = new FolderSource(content);
        assets.Add(source);
        assets.ErrorFound += errors.Add;
        var tables = new TableSet();
        tables.Load(TableKinds.GetByRowType<TableBundle>(), File.ReadAllText(Path.Combine(content, "GameRes/Table/Bundle.json")));
        table = tables.Get<TableBundle>()?.Rows ?? [];
        tables.Load(TableKinds.GetByRowType<TableSubGame>(), File.ReadAllText(Path.Combine(content, "GameRes/Table/SubGame.json")));
        games = [.. tables.Get<TableSubGame>()?.Rows.Select(row => row.GameID) ?? []];
    }

    public List<ContentError> PackChangedContent(out int bundleCount)
    {
        bundleCount = 0;
        var downloadFolder = Path.Combine(output, "server", "android");
        var stamp = Path.Combine(output, "stamp");
        var inputHash = ComputeInputHash();
        if (File.Exists(stamp)
            && File.Exists(Path.Combine(output, Builtin))
            && Directory.Exists(downloadFolder)
            && File.ReadAllText(stamp) == inputHash)
            return errors;

        var version = JsonDocument.Parse(File.ReadAllText(Path.Combine(content, "Resources/Config/config_release.json")))
            .RootElement.GetProperty("version")
            .GetInt32();
        var folder = Path.Combine(downloadFolder, $"v{version}");
        Directory.CreateDirectory(folder);
        var groups = source.Paths.GroupBy(GetBundleName).ToDictionary(group => group.Key, group => group.ToList());
        var dependencies = new SortedDictionary<string, SortedSet<string>>(StringComparer.Ordinal);
        var entries = new List<BundleEntry>();
        foreach (var row in table.DistinctBy(row => row.Name))
        {
            var paths = groups.GetValueOrDefault(row.Name!) ?? [];
            dependencies[row.Name!] =
                [.. paths.SelectMany(FindReferencedAssets).Select(GetBundleName).Where(name => name != Builtin && name != row.Name)];
            entries.Add(WriteBundle(folder, row.Name!, paths, row));
            bundleCount++;
        }
        var manifest = Encoding.UTF8.GetBytes(JsonSerializer.Serialize(AddIndirectDependencies(dependencies)));
        entries.Insert(0, WriteBundle(Path.Combine(folder, Manifest), [("manifest", manifest)], null));
        WriteBundle(Path.Combine(output, Builtin), groups.GetValueOrDefault(Builtin, []).Select(ReadForBundle), null);
        var list = new { FileInfoList = entries, ContentHash = ComputeContentHash() };
        File.WriteAllText(Path.Combine(folder, VersionList), JsonSerializer.Serialize(list));
        if (errors.Count == 0) File.WriteAllText(stamp, inputHash);
        return errors;
    }

    [GeneratedRegex("Assets/[^\"|<>\\s]+")]
    private static partial Regex AssetPath();

    /// <summary>
    /// Returns a hash of everything that affects the bundles: the content files, the packing program, and the installed fonts.
    /// </summary>
    private string ComputeInputHash()
    {
        var files = new DirectoryInfo(content)
            .EnumerateFiles("*", SearchOption.AllDirectories)
            .OrderBy(file => file.FullName, StringComparer.Ordinal);
        var text = string.Concat(files.Select(file => $"{file.FullName} {file.Length} {file.LastWriteTimeUtc.Ticks}\n"));
        text += Fonts.Names;
        foreach (var type in new[] { typeof(Packer), typeof(Bundle), typeof(TableBundle) })
            text += type.Assembly.ManifestModule.ModuleVersionId;
        return Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(text)));
    }

    /// <summary>
    /// Returns a hash of all assets. It is the same on all computers, while the bundles contain pictures drawn with the installed fonts.
    /// </summary>
    private string ComputeContentHash()
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (var path in source.Paths.Order(StringComparer.Ordinal))
        {
            source.TryRead(path, out var bytes);
            hash.AppendData(Encoding.UTF8.GetBytes($"{path} {bytes.Length}\n"));
            hash.AppendData(bytes.Span);
        }
        return Convert.ToHexStringLower(hash.GetHashAndReset());
    }

    /// <summary>Returns the name of the first bundle in the table whose folder matches the beginning of the asset's path.</summary>
    private string GetBundleName(string path)
    {
        var folder = path[..Math.Max(path.LastIndexOf('/'), 0)];
        return table.Find(row => folder.StartsWith(row.Dir ?? "\0", StringComparison.Ordinal))?.Name ?? Builtin;
    }

    private BundleEntry WriteBundle(string folder, string name, List<string> paths, TableBundle row) =>
        WriteBundle(Path.Combine(folder, name), paths.Select(ReadForBundle), row);

    private BundleEntry WriteBundle(string file, IEnumerable<(string, byte[])> files, TableBundle? row)
    {
        using var stream = new MemoryStream();
        Bundle.Write(stream, files);
        var bytes = stream.ToArray();
        File.WriteAllBytes(file, bytes);
        return new BundleEntry(
            Path.GetFileName(file), Convert.ToHexStringLower(MD5.HashData(bytes)), bytes.Length, row?.Preload ?? 0,
            (row?.NormalStartupNeedLoad ?? 1) == 1, ExpandGameIds(row?.GameRoomStartupNeedLoadInclude),
            ExpandGameIds(row?.FormTeamNeedLoad));
    }

    /// <summary>Returns the mini-games for a list of IDs from the bundle table, in which a 0 stands for all mini-games.</summary>
    private long[] ExpandGameIds(long[]? ids) => ids?.Contains(0) == true ? games : ids ?? [];

    /// <summary>
    /// Reads an asset for its bundle. Pictures and meshes are stored in their final form, so that the game can load them quickly.
    /// </summary>
    private (string, byte[]) ReadForBundle(string path)
    {
        source.TryRead(path, out var bytes);
        if (!bytes.Span.TrimStart(" \t\r\n\uFEFF"u8).StartsWith("<"u8)) return (path, bytes.ToArray());
        var root = FirstElement().Match(Encoding.UTF8.GetString(bytes.Span)).Groups[1].Value;
        IPackable? made = root switch
        {
            "sprite" or "icon" => assets.Find<Sprite>(path),
            "mesh" => assets.Find<Mesh>(path),
            _ => null,
        };
        return (path, made?.Pack() ?? bytes.ToArray());
    }

    [GeneratedRegex("<(\\w+)[\\s/>]")]
    private static partial Regex FirstElement();

    /// <summary>Returns the assets whose paths appear in a text file.</summary>
    private IEnumerable<string> FindReferencedAssets(string path)
    {
        if (!source.TryRead(path, out var bytes) || bytes.Span.IndexOf((byte)0) >= 0) return [];
        return AssetPath().Matches(Encoding.UTF8.GetString(bytes.Span)).Select(match => match.Value).Where(assets.HasAsset);
    }

    /// <summary>Adds indirect dependencies, so that each bundle lists all bundles that it needs.</summary>
    private static SortedDictionary<string,
    SortedSet<string>> AddIndirectDependencies(SortedDictionary<string, SortedSet<string>> dependencies)
    {
        foreach (var (name, own) in dependencies)
        {
            var open = new Queue<string>(own);
            while (open.TryDequeue(out var next))
                foreach (var further in dependencies.GetValueOrDefault(next) ?? [])
                    if (further != name && own.Add(further)) open.Enqueue(further);
        }
        return dependencies;
    }
}
