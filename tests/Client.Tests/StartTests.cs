using System.Text.RegularExpressions;

namespace Client.Tests;

/// <summary>
/// Tests that every start of the game downloads all files that it needs. Players get the game's files in bundles, and each start downloads
/// only some of these.
/// </summary>
public sealed partial class StartTests
{
    private const long Park = 0;

    /// <summary>
    /// Folders that aren't downloaded when the game starts. <see cref="AvatarDownloadController"/> downloads an avatar from them when a
    /// player first wears it.
    /// </summary>
    internal static readonly string[] FetchedWhenNeeded = ["Assets/Art_Demo/Characters/Shop", "Assets/Art_Demo/Characters/Punish"];

    private static readonly FolderSource Content = new(Stage.ContentFolder);

    private static readonly TableSet Tables = ContentTests.LoadTables();

    private static readonly List<TableBundle> Bundles = Tables.Get<TableBundle>()!.Rows;

    /// <summary>The ways to start the game: 0 for the park, and the ID of each mini-game.</summary>
    private static readonly List<long> Starts = [Park, .. Tables.Get<TableSubGame>()!.Rows.Select(row => row.GameID)];

    [Fact]
    public void What_content_names_comes_with_it()
    {
        ComponentType.Register(typeof(UIRoot).Assembly);
        var types = Content.Paths.Select(path => (Path: path, Type: ContentTests.TypeOf(Content, path)))
            .Where(file => file.Type is not null)
            .ToList();
        var missing = Starts.ConvertAll(start => (Start: start, Errors: Read(start, types!)));
        // Mini-games also download files of the park, but don't use everything in them. So errors in those files only count for the park.
        var wrong =
            from one in missing
            from error in one.Errors
            where one.Start == Park
                ? !IsOfLobby(error.File) || missing.TrueForAll(other => other.Errors.Contains(error))
                : !Comes(error.File, Park)
            select $"{error.Text} ({one.Start})";
        Assert.True(!wrong.Any(), string.Join("\n", wrong));
    }

    /// <summary>
    /// Each mini-game's code has its own folder, and so does the code that mini-games share. All other code runs in the park.
    /// </summary>
    [Fact]
    public void What_code_names_comes_with_its_start()
    {
        var client = Path.Combine(ContentTests.Sources, "Client");
        var files = Directory.EnumerateFiles(client, "*.cs", SearchOption.AllDirectories)
            .Select(file => (
                Folder: Path.GetRelativePath(client, Path.GetDirectoryName(file)!),
                Text: File.ReadAllText(file),
                Name: Path.GetFileName(file)))
            .ToList();
        var games = files.Where(file => MiniGame().IsMatch(file.Text)).ToDictionary(
            file => file.Folder, file => (long)Enum.Parse<SubGameType>(MiniGame().Match(file.Text).Groups[1].Value));
        games[Path.Combine("MiniGames", "Parkour")] = (long)SubGameType.Parkour;
        var wrong =
            from file in files
            let game = games.Keys.FirstOrDefault(
                folder =>
                    (file.Folder + Path.DirectorySeparatorChar).StartsWith(folder + Path.DirectorySeparatorChar, StringComparison.Ordinal))
            let starts = game is not null ? [games[game]]
                : file.Folder.StartsWith("MiniGames", StringComparison.Ordinal) ? Starts.Skip(1)
                : [Park]
            from path in AssetPath().Matches(file.Text)
            from start in starts
            where !Comes(path.Value, start)
            select $"{file.Name}: {path.Value} in {(start == Park ? "the park" : start)}";
        Assert.True(!wrong.Any(), string.Join("\n", wrong));
    }

    /// <summary>Only the tables of a mini-game refer to files in the folder for mini-games.</summary>
    [Fact]
    public void What_a_table_names_comes_with_one_start()
    {
        var wrong =
            from table in TableChecker.Assets(Tables).GroupBy(asset => asset.Table)
            let paths = table.Select(asset => asset.Path).Where(path => !FetchedWhenNeeded.Any(path.StartsWith)).ToList()
            let starts = paths.Exists(path => path.StartsWith("Assets/Art_MiniGame/Content/")) ? Starts : [Park]
            where !starts.Exists(start => paths.TrueForAll(path => Comes(path, start)))
            select $"{table.Key}: {string.Join(", ", paths.Where(path => !Comes(path, Park)))}";
        Assert.True(!wrong.Any(), string.Join("\n", wrong));
    }

    [GeneratedRegex("Assets/[^\"]*")]
    private static partial Regex AssetPath();

    [GeneratedRegex(@"\[MiniGame\(SubGameType\.(\w+)")]
    private static partial Regex MiniGame();

    /// <summary>
    /// Returns whether an asset is available after the given start. Assets that aren't in a bundle are part of the program.
    /// </summary>
    private static bool Comes(string path, long start)
    {
        var folder = path[..Math.Max(path.LastIndexOf('/'), 0)];
        return Bundles.Find(row => folder.StartsWith(row.Dir!, StringComparison.Ordinal)) is not { } bundle
            || (start == Park
                ? bundle.NormalStartupNeedLoad == 1
                : bundle.GameRoomStartupNeedLoadInclude!.Concat(bundle.FormTeamNeedLoad!).Any(game => game == start || game == 0));
    }

    /// <summary>Returns whether a file belongs to the lobbies. Lobbies are only shown after a mini-game's own start.</summary>
    private static bool IsOfLobby(string path) => path.StartsWith("Assets/GameRes/Team/", StringComparison.Ordinal);

    /// <summary>Loads all files that a start downloads.</summary>
    /// <returns>The errors for references to files that are missing.</returns>
    private static HashSet<(string File, string Text)> Read(long start, List<(string Path, Type Type)> all)
    {
        using var world = new World();
        using var _ = world.Enter();
        var errors = new HashSet<(string, string)>();
        var (file, isWhole) = ("", true);
        world.Assets.Add(new FilteredSource(Content, path => isWhole || Comes(path, start)));
        // In the bundles, pictures and meshes are already converted, so they don't refer to other files any more.
        var (made, others) = (all.FindAll(IsMade), all.FindAll(one => !IsMade(one)));
        foreach (var (path, type) in made.Where(one => Comes(one.Path, start))) world.Assets.TryFind(path, type, out var _);
        isWhole = false;
        world.Assets.Faulty += error => errors.Add((file, error.ToString()));
        foreach (var (path, type) in others.Where(one => Comes(one.Path, start)))
        {
            file = path;
            world.Assets.TryFind(path, type, out var _);
        }
        return errors;

        static bool IsMade((string Path, Type Type) one) => one.Type.IsAssignableTo(typeof(IPackable));
    }
}
