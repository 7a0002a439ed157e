using Client;
using Engine;

namespace App;

/// <summary>The content that lies packed beside the program.</summary>
internal static class PackedContent
{
    private static readonly string Folder = Path.Combine(AppContext.BaseDirectory, "content");

    /// <summary>What the player's own park gives to all who come in.</summary>
    public static string OfPark { get; } = Path.Combine(Folder, "server");

    /// <summary>Shows a scene that is there before any content is loaded.</summary>
    public static void Show(World world, string scene)
    {
        ComponentType.Register(typeof(GameLoader).Assembly);
        world.Assets.Add(Bundle.Open(Path.Combine(Folder, "builtin.bdl")));
        world.Scenes.Load(scene);
    }
}
