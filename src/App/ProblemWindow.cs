using Client;
using Drawing;
using Engine;

namespace App;

/// <summary>Tells players who have not started the game in a terminal why it can't begin.</summary>
internal static class ProblemWindow
{
    private const string Title = "星屿游苑";

    /// <returns>Whether the player opens another window instead.</returns>
    public static bool Show(string text, bool canOpenAnother)
    {
        try
        {
            return Ask(text, canOpenAnother);
        }
        catch (Exception)
        {
            // No window can open, which may be what the text says.
            SystemMessage.Show(Title, text);
            return false;
        }
    }

    private static bool Ask(string text, bool canOpenAnother)
    {
        using var world = new World(TimeProvider.System);
        using var window = new GameWindow(world, new WindowSettings { Title = Title, Icon = Program.Icon, Quality = 0 });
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
