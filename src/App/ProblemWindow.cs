using Client;
using Drawing;
using Engine;

namespace App;

/// <summary>Tells players who have not started the game in a terminal why it can't begin.</summary>
internal static class ProblemWindow
{
    private const string Title = "星屿游苑";

    /// <param name="way">Where else the player could go on, if anywhere.</param>
    /// <returns>Whether they do.</returns>
    public static bool Show(string text, string? way)
    {
        try
        {
            return Ask(text, way);
        }
        catch (Exception)
        {
            // No window can open, which may be what the text says.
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
