using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Text.RegularExpressions;
using Engine;
using Tables;

namespace Packing;

/// <summary>
/// Packs the game's content into the bundles that the bundle table lists. All other files go into one bundle that is installed with the
/// program.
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
        assets.Faulty += errors.Add;
        var tables = new TableSet();
        tables.Load(TableKinds.Of<TableBundle>(), File.ReadAllText(Path.Combine(content, "GameRes/Table/Bundle.json")));
        table = tables.Get<TableBundle>()?.Rows ?? [];
        tables.Load(TableKinds.Of<TableSubGame>(), File.ReadAllText(Path.Combine(content, "GameRes/Table/SubGame.json")));
        games = [.. tables.Get<TableSubGame>()?.Rows.Select(row => row.GameID) ?? []];
    }

    public List<ContentError> Run(out int packed)
    {
        packed = 0;
        var served = Path.Combine(output, "server", "android");
        var stamp = Path.Combine(output, "stamp");
        var state = State();
        if (File.Exists(stamp)
            && File.Exists(Path.Combine(output, Builtin))
            && Directory.Exists(served)
            && File.ReadAllText(stamp) == state)
            return errors;

        var version = JsonDocument.Parse(File.ReadAllText(Path.Combine(content, "Resources/Config/config_release.json")))
            .RootElement.GetProperty("version")
            .GetInt32();
        var folder = Path.Combine(served, $"v{version}");
        Directory.CreateDirectory(folder);
        var groups = source.Paths.GroupBy(BundleOf).ToDictionary(group => group.Key, group => group.ToList());
        var needs = new SortedDictionary<string, SortedSet<string>>(StringComparer.Ordinal);
        var entries = new List<BundleEntry>();
        foreach (var row in table.DistinctBy(row => row.Name))
        {
            var paths = groups.GetValueOrDefault(row.Name!) ?? [];
            needs[row.Name!] = [.. paths.SelectMany(Named).Select(BundleOf).Where(name => name != Builtin && name != row.Name)];
            entries.Add(Write(folder, row.Name!, paths, row));
            packed++;
        }
        var manifest = Encoding.UTF8.GetBytes(JsonSerializer.Serialize(Closed(needs)));
        entries.Insert(0, Write(Path.Combine(folder, Manifest), [("manifest", manifest)], null));
        Write(Path.Combine(output, Builtin), groups.GetValueOrDefault(Builtin, []).Select(Pack), null);
        File.WriteAllText(Path.Combine(folder, VersionList), JsonSerializer.Serialize(new { FileInfoList = entries }));
        if (errors.Count == 0) File.WriteAllText(stamp, state);
        return errors;
    }

    [GeneratedRegex("Assets/[^\"|<>\\s]+")]
    private static partial Regex AssetPath();

    /// <summary>
    /// Returns a hash of everything that affects the bundles: the content files, the packing program, and the installed fonts.
    /// </summary>
    private string State()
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
    /// Returns the name of the bundle that an asset belongs to. It is the first in the table whose folder matches the start of the asset's
    /// folder.
    /// </summary>
    private string BundleOf(string path)
    {
        var folder = path[..Math.Max(path.LastIndexOf('/'), 0)];
        return table.Find(row => folder.StartsWith(row.Dir ?? "\0", StringComparison.Ordinal))?.Name ?? Builtin;
    }

    private BundleEntry Write(string folder, string name, List<string> paths, TableBundle row) =>
        Write(Path.Combine(folder, name), paths.Select(Pack), row);

    private BundleEntry Write(string file, IEnumerable<(string, byte[])> files, TableBundle? row)
    {
        using var stream = new MemoryStream();
        Bundle.Write(stream, files);
        var bytes = stream.ToArray();
        File.WriteAllBytes(file, bytes);
        return new BundleEntry(
            Path.GetFileName(file), Convert.ToHexStringLower(MD5.HashData(bytes)), bytes.Length, row?.Preload ?? 0,
            (row?.NormalStartupNeedLoad ?? 1) == 1, GamesOf(row?.GameRoomStartupNeedLoadInclude), GamesOf(row?.FormTeamNeedLoad));
    }

    /// <summary>Returns the mini-games for a list of IDs from the bundle table, in which a 0 stands for all mini-games.</summary>
    private long[] GamesOf(long[]? listed) => listed?.Contains(0) == true ? games : listed ?? [];

    /// <summary>
    /// Reads an asset for its bundle. Pictures and meshes are stored in their final form, so that the game can load them quickly.
    /// </summary>
    private (string, byte[]) Pack(string path)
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
    private IEnumerable<string> Named(string path)
    {
        if (!source.TryRead(path, out var bytes) || bytes.Span.IndexOf((byte)0) >= 0) return [];
        return AssetPath().Matches(Encoding.UTF8.GetString(bytes.Span)).Select(match => match.Value).Where(assets.Has);
    }

    /// <summary>Adds indirect dependencies: if a bundle needs another one, it also needs what the other one needs.</summary>
    private static SortedDictionary<string, SortedSet<string>> Closed(SortedDictionary<string, SortedSet<string>> needs)
    {
        foreach (var (name, own) in needs)
        {
            var open = new Queue<string>(own);
            while (open.TryDequeue(out var next))
                foreach (var further in needs.GetValueOrDefault(next) ?? [])
                    if (further != name && own.Add(further)) open.Enqueue(further);
        }
        return needs;
    }
}
