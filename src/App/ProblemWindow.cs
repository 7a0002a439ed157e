using Client;
using Drawing;
using Engine;

namespace App;

/// <summary>A window that tells the player why the game can't start or continue.</summary>
internal static class ProblemWindow
{
    private const string Title = "星屿游苑";

    /// <param name="way">The label of the button for an alternative, such as returning to their own park. Null if there is none.</param>
    /// <returns>Whether the player has chosen the alternative.</returns>
    public static bool Show(string text, string? way)
    {
        try
        {
            return Ask(text, way);
        }
        catch (Exception)
        {
            // If the window can't be opened, let the operating system show the message.
            SystemMessage.Show(Title, text);
            return false;
        }
    }

    private static bool Ask(string text, string? way)
    {
        using var world = new World(TimeProvider.System);
        using var window = new GameWindow(world, new WindowSettings { Title = Title, Icon = Program.Icon, Quality = 0 });
        using var _ = world.Enter();
        PackedContent.Show(world, "Scene_Problem");
        ProblemPage? page = null;
        while (window.RunFrame() && page is not { IsDone: true })
        {
            if (page is null && (page = world.FindFirst<ProblemPage>()) is not null) page.Show(text, way);
        }
        return page is { GoesOn: true };
    }
}
