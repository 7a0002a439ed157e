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
        world.Assets.Add(Bundle.Open(Path.Combine(ContentFolder, "builtin.bdl")));
        world.Scenes.Load(scene);
    }

    /// <summary>The packed content beside the program.</summary>
    internal static string ContentFolder => Path.Combine(AppContext.BaseDirectory, "content");
}
