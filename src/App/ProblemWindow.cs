using Client;
using Drawing;
using Engine;

namespace App;

/// <summary>A window that tells the player why the game can't start or continue.</summary>
internal static class ProblemWindow
{
    private const string Title = "星屿游苑";

    /// <summary>Shows the window until the player closes it. Returns whether they clicked the second button.</summary>
    /// <param name="secondButtonLabel">The label of a second button, such as one for returning to the player's own park. Null hides the
    /// button.</param>
    public static bool ShowAndWait(string text, string? secondButtonLabel)
    {
        try
        {
            return ShowPage(text, secondButtonLabel);
        }
        catch (Exception)
        {
            // If the window can't be opened, let the operating system show the message.
            SystemMessage.Show(Title, text);
            return false;
        }
    }

    private static bool ShowPage(string text, string? secondButtonLabel)
    {
        using var world = new World(TimeProvider.System);
        using var window = new GameWindow(world, new WindowSettings { Title = Title, Icon = Program.Icon, Quality = 0 });
        using var _ = world.Enter();
        PackedContent.ShowBuiltInScene(world, "Scene_Problem");
        ProblemPage? page = null;
        while (window.TryRunFrame() && page is not { IsDone: true })
        {
            if (page is null && (page = world.FindFirst<ProblemPage>()) is not null) page.Show(text, secondButtonLabel);
        }
        return page is { HasChosenAlternative: true };
    }
}
