using Client;
using Drawing;
using Engine;

namespace App;

/// <summary>Tells players who have not started the game in a terminal why it can't begin.</summary>
internal static class ProblemWindow
{
    /// <returns>Whether the player opens another window instead.</returns>
    public static bool Show(string text, bool canOpenAnother)
    {
        try
        {
            return Ask(text, canOpenAnother);
        }
        catch (Exception problem) when (problem is InvalidOperationException or IOException)
        {
            // No window can open, which may be what the text says. The terminal has it as well.
            return false;
        }
    }

    private static bool Ask(string text, bool canOpenAnother)
    {
        using var world = new World(TimeProvider.System);
        using var window = new GameWindow(world, new WindowSettings { Title = "星屿游苑", Width = 1280, Height = 720, Quality = 0 });
        using var _ = world.Enter();
        PackedContent.Show(world, "Scene_Problem");
        ProblemPage? page = null;
        while (window.RunFrame() && page is not { IsDone: true })
        {
            if (page is null && (page = world.FindFirst<ProblemPage>()) is not null) page.Show(text, canOpenAnother);
        }
        return page is { WantsAnother: true };
    }
}
