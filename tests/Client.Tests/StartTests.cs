using System.Text.RegularExpressions;

namespace Client.Tests;

/// <summary>Tests that the game downloads all files that it needs, both for the park and for each mini-game.</summary>
public sealed partial class StartTests
{
    private const long Park = 0;

    /// <summary>Folders with avatars that the game downloads only when a player first wears them.</summary>
    internal static readonly string[] FoldersDownloadedLater = ["Assets/Art_Demo/Characters/Shop", "Assets/Art_Demo/Characters/Punish"];

    private static readonly FolderSource Content = new(Stage.ContentFolder);

    private static readonly TableSet Tables = ContentTests.LoadTables();

    private static readonly List<TableBundle> Bundles = Tables.Get<TableBundle>()!.Rows;

    /// <summary>Where the game can start: in the park, which has the ID 0, or in any mini-game.</summary>
    private static readonly List<long> Starts = [Park, .. Tables.Get<TableSubGame>()!.Rows.Select(row => row.GameID)];

    [Fact]
    public void Content_refers_only_to_files_that_are_downloaded_with_it()
    {
        ComponentType.Register(typeof(UIRoot).Assembly);
        var types = Content.Paths.Select(path => (Path: path, Type: ContentTests.GetAssetType(Content, path)))
            .Where(file => file.Type is not null)
            .ToList();
        var missing = Starts.ConvertAll(start => (Start: start, Errors: FindMissingReferences(start, types!)));
        // Errors in the park's files don't count for a mini-game, because it uses only some of these files.
        var errors =
            from one in missing
            from error in one.Errors
            where one.Start == Park
                ? !IsLobbyFile(error.File) || missing.TrueForAll(other => other.Errors.Contains(error))
                : !IsDownloaded(error.File, Park)
            select $"{error.Text} ({one.Start})";
        Assert.True(!errors.Any(), string.Join("\n", errors));
    }

    /// <summary>A file's folder shows whether it belongs to the park or to a mini-game.</summary>
    [Fact]
    public void Code_uses_only_files_that_are_downloaded_for_its_part_of_the_game()
    {
        var client = Path.Combine(ContentTests.SourceFolder, "Client");
        var files = Directory.EnumerateFiles(client, "*.cs", SearchOption.AllDirectories)
            .Select(file => (
                Folder: Path.GetRelativePath(client, Path.GetDirectoryName(file)!),
                Text: File.ReadAllText(file),
                Name: Path.GetFileName(file)))
            .ToList();
        var games = files.Where(file => MiniGame().IsMatch(file.Text)).ToDictionary(
            file => file.Folder, file => (long)Enum.Parse<SubGameType>(MiniGame().Match(file.Text).Groups[1].Value));
        games[Path.Combine("MiniGames", "Parkour")] = (long)SubGameType.Parkour;
        var errors =
            from file in files
            let game = games.Keys.FirstOrDefault(
                folder =>
                    (file.Folder + Path.DirectorySeparatorChar).StartsWith(folder + Path.DirectorySeparatorChar, StringComparison.Ordinal))
            let starts = game is not null ? [games[game]]
                : file.Folder.StartsWith("MiniGames", StringComparison.Ordinal) ? Starts.Skip(1)
                : [Park]
            from path in AssetPath().Matches(file.Text)
            from start in starts
            where !IsDownloaded(path.Value, start)
            select $"{file.Name}: {path.Value} in {(start == Park ? "the park" : start)}";
        Assert.True(!errors.Any(), string.Join("\n", errors));
    }

    /// <summary>A table belongs to the park, unless it contains paths from the folder for mini-games.</summary>
    [Fact]
    public void Table_refers_only_to_files_that_are_downloaded_together()
    {
        var errors =
            from table in TableChecker.FindAssetPaths(Tables).GroupBy(asset => asset.Table)
            let paths = table.Select(asset => asset.Path).Where(path => !FoldersDownloadedLater.Any(path.StartsWith)).ToList()
            let starts = paths.Exists(path => path.StartsWith("Assets/Art_MiniGame/Content/")) ? Starts : [Park]
            where !starts.Exists(start => paths.TrueForAll(path => IsDownloaded(path, start)))
            select $"{table.Key}: {string.Join(", ", paths.Where(path => !IsDownloaded(path, Park)))}";
        Assert.True(!errors.Any(), string.Join("\n", errors));
    }

    [GeneratedRegex("Assets/[^\"]*")]
    private static partial Regex AssetPath();

    [GeneratedRegex(@"\[MiniGame\(SubGameType\.(\w+)")]
    private static partial Regex MiniGame();

    /// <summary>Returns whether a file is available in the park or in a mini-game.</summary>
    /// <param name="start">The ID of the mini-game, or 0 for the park.</param>
    private static bool IsDownloaded(string path, long start)
    {
        var folder = path[..Math.Max(path.LastIndexOf('/'), 0)];
        return Bundles.Find(row => folder.StartsWith(row.Dir!, StringComparison.Ordinal)) is not { } bundle
            || (start == Park
                ? bundle.NormalStartupNeedLoad == 1
                : bundle.GameRoomStartupNeedLoadInclude!.Concat(bundle.FormTeamNeedLoad!).Any(game => game == start || game == 0));
    }

    /// <summary>Returns whether a file belongs to the lobbies of mini-games.</summary>
    private static bool IsLobbyFile(string path) => path.StartsWith("Assets/GameRes/Team/", StringComparison.Ordinal);

    /// <summary>
    /// Loads all files that are downloaded for the park or a mini-game. Returns an error for each reference to a missing file.
    /// </summary>
    /// <param name="start">The ID of the mini-game, or 0 for the park.</param>
    private static HashSet<(string File, string Text)> FindMissingReferences(long start, List<(string Path, Type Type)> files)
    {
        using var world = new World();
        using var _ = world.Enter();
        var errors = new HashSet<(string, string)>();
        var (file, includeAllFiles) = ("", true);
        world.Assets.Add(new FilteredSource(Content, path => includeAllFiles || IsDownloaded(path, start)));
        // Pictures and meshes are converted for the bundles, and then need no other files.
        var (converted, others) = (files.FindAll(IsConverted), files.FindAll(one => !IsConverted(one)));
        foreach (var (path, type) in converted.Where(one => IsDownloaded(one.Path, start)))
            world.Assets.FindIfAssetType(path, type, out var _);
        includeAllFiles = false;
        world.Assets.ErrorFound += error => errors.Add((file, error.ToString()));
        foreach (var (path, type) in others.Where(one => IsDownloaded(one.Path, start)))
        {
            file = path;
            world.Assets.FindIfAssetType(path, type, out var _);
        }
        return errors;

        static bool IsConverted((string Path, Type Type) one) => one.Type.IsAssignableTo(typeof(IPackable));
    }
}
