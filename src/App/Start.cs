using Client;
using Engine;

namespace App;

/// <summary>What the program begins with.</summary>
internal static class Start
{
    public static void Game(World world, DesktopHost host)
    {
        host.Settings.Install(world);
        Load(world, "Scene_Start");
    }

    /// <summary>Shows a scene that is there before any content is loaded.</summary>
    public static void Load(World world, string scene)
    {
        ComponentType.Register(typeof(GameLoader).Assembly);
        world.Assets.Add(OpenBundle("builtin.bdl"));
        world.Scenes.Load(scene);
    }

    /// <summary>The packed content beside the program.</summary>
    internal static string ContentFolder => Path.Combine(AppContext.BaseDirectory, "content");

    /// <summary>Opens a bundle that the program can't do without, wherever in its content it lies.</summary>
    /// <exception cref="InvalidOperationException">It is missing or damaged; the message is for the player.</exception>
    internal static Bundle OpenBundle(string name)
    {
        try
        {
            return Bundle.Open(Directory.EnumerateFiles(ContentFolder, name, SearchOption.AllDirectories).FirstOrDefault() ?? throw new FileNotFoundException());
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException or InvalidDataException)
        {
            throw new InvalidOperationException($"游戏文件 {name} 缺失或损坏了，请重新下载游戏。用 ./play 启动的话，先删除 artifacts 文件夹再试。", problem);
        }
    }
}
