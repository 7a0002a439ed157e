using System.Text.Json;
using Client;
using Engine;

namespace App;

/// <summary>The game content that is installed together with the program.</summary>
internal static class PackedContent
{
    private static readonly string Folder = Path.Combine(AppContext.BaseDirectory, "content");

    private static readonly Lazy<string> CheckedVersionFile = new(() => ReadFile(ResourceManager.VersionFile, list =>
    {
        var folder = Path.GetDirectoryName(list)!;
        var bundles = BundleVersionConfig.Parse(File.ReadAllBytes(list)).FileInfoList;
        return bundles.Find(info =>
            new FileInfo(Path.Combine(folder, info.File)) is not { Exists: true } file || file.Length != info.Size) is { } lost
            ? throw CreateMissingFileError(lost.File)
            : list;
    }));

    /// <summary>The folder from which friends with an earlier version of the game download the game content.</summary>
    public static string DownloadFolder { get; } = Path.Combine(Folder, "server");

    /// <summary>Shows a scene that needs no other game content, such as the start screen.</summary>
    public static void ShowBuiltInScene(World world, string scene)
    {
        ComponentType.Register(typeof(GameLoader).Assembly);
        world.Assets.Add(OpenBundle("builtin.bdl"));
        world.Scenes.TryLoad(scene);
    }

    /// <summary>Opens a content file that the game can't run without.</summary>
    /// <exception cref="InvalidOperationException">Thrown if the file is missing or damaged. The message can be shown to the
    /// player.</exception>
    public static Bundle OpenBundle(string name) => ReadFile(name, Bundle.Open);

    /// <summary>The path of the list of all installed content files.</summary>
    /// <exception cref="InvalidOperationException">Thrown if a file is missing or incomplete. The message can be shown to the
    /// player.</exception>
    public static string VersionFile => CheckedVersionFile.Value;

    private static T ReadFile<T>(string name, Func<string, T> read)
    {
        try
        {
            return read(
                Directory.EnumerateFiles(Folder, name, SearchOption.AllDirectories).FirstOrDefault() ?? throw new FileNotFoundException());
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException or InvalidDataException or JsonException)
        {
            throw CreateMissingFileError(name, problem);
        }
    }

    private static InvalidOperationException CreateMissingFileError(string name, Exception? problem = null) =>
        new($"游戏文件 {name} 缺失或损坏了，请重新下载游戏。自己编译的话，先删除 artifacts 文件夹再试。", problem);
}
