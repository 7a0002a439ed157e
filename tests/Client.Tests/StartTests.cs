using System.Text.RegularExpressions;

namespace Client.Tests;

/// <summary>
/// Players have no folder of content but bundles, and each start fetches only some of them. Whatever is named must lie in one
/// that is there then.
/// </summary>
public sealed partial class StartTests
{
    private const long Park = 0;

    /// <summary>What no start brings: <see cref="AvatarDownloadController"/> fetches it when somebody is to look like that.</summary>
    internal static readonly string[] FetchedWhenNeeded = ["Assets/Art_Demo/Characters/Shop", "Assets/Art_Demo/Characters/Punish"];

    private static readonly FolderSource Content = new(Stage.ContentFolder);

    private static readonly TableSet Tables = ContentTests.LoadTables();

    private static readonly List<TableBundle> Bundles = Tables.Get<TableBundle>()!.Rows;

    /// <summary>The park, and each game by its number.</summary>
    private static readonly List<long> Starts = [Park, .. Tables.Get<TableSubGame>()!.Rows.Select(row => row.GameID)];

    [Fact]
    public void What_content_names_comes_with_it()
    {
        ComponentType.Register(typeof(UIRoot).Assembly);
        var types = Content.Paths.Select(path => (Path: path, Type: ContentTests.TypeOf(Content, path)))
            .Where(file => file.Type is not null)
            .ToList();
        var missing = Starts.ConvertAll(start => (Start: start, Errors: Read(start, types!)));
        // Games share some files with the park, and need no more of them than they show.
        var wrong =
            from one in missing
            from error in one.Errors
            where one.Start == Park
                ? !IsOfLobby(error.File) || missing.TrueForAll(other => other.Errors.Contains(error))
                : !Comes(error.File, Park)
            select $"{error.Text} ({one.Start})";
        Assert.True(!wrong.Any(), string.Join("\n", wrong));
    }

    /// <summary>A game's code lies in a folder of its own, and so does what all games share; all other code runs in the park.</summary>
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

    /// <summary>Only a game's own tables name what lies in its folder.</summary>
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

    /// <summary>Whether a start brings an asset. What lies in no bundle comes with the program.</summary>
    private static bool Comes(string path, long start)
    {
        var folder = path[..Math.Max(path.LastIndexOf('/'), 0)];
        return Bundles.Find(row => folder.StartsWith(row.Dir!, StringComparison.Ordinal)) is not { } bundle
            || (start == Park
                ? bundle.NormalStartupNeedLoad == 1
                : bundle.GameRoomStartupNeedLoadInclude!.Concat(bundle.FormTeamNeedLoad!).Any(game => game == start || game == 0));
    }

    /// <summary>Only a game's lobby shows it, when the game's own start has been made.</summary>
    private static bool IsOfLobby(string path) => path.StartsWith("Assets/GameRes/Team/", StringComparison.Ordinal);

    /// <summary>Reads all that a start brings, and tells what it names in vain.</summary>
    private static HashSet<(string File, string Text)> Read(long start, List<(string Path, Type Type)> all)
    {
        using var world = new World();
        using var _ = world.Enter();
        var errors = new HashSet<(string, string)>();
        var (file, isWhole) = ("", true);
        world.Assets.Add(new FilteredSource(Content, path => isWhole || Comes(path, start)));
        // Pictures and meshes are packed ready-made, so they name nothing any more.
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
