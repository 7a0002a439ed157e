using Client;
using Engine;

namespace App;

/// <summary>What the program begins with.</summary>
internal static class Start
{
    public static void Game(World world, DesktopHost host)
    {
        ComponentType.Register(typeof(GameLoader).Assembly);
        world.Assets.Add(Bundle.Open(Path.Combine(ContentFolder, "builtin.bdl")));
        host.Settings.Install(world);
        world.Scenes.Load("Scene_Start");
    }

    /// <summary>The packed content beside the program.</summary>
    internal static string ContentFolder => Path.Combine(AppContext.BaseDirectory, "content");
}
