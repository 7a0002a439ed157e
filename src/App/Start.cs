using Client;
using Engine;
using Workbench;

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

    /// <summary>A place to look at and to try out what the engine can do.</summary>
    public static void Workbench(World world)
    {
        world.Assets.Add(Bundle.Open(Path.Combine(ContentFolder, "builtin.bdl")));
        WorkbenchScene.Build();
        WorkbenchScene.AddWindows();
    }

    /// <summary>The packed content beside the program.</summary>
    internal static string ContentFolder => Path.Combine(AppContext.BaseDirectory, "content");
}
