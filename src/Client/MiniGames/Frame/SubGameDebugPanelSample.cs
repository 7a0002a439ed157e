/*
 * Shows the debug panel either open or collapsed to its floating button.
 */
namespace Gallery;

public sealed class SubGameDebugPanelSample : Sample
{
    public void Open()
    {
        new SubGameGobang().InitDebugPanel();
        // The panel's OnStart hides it, so that must run before ShowLogWindow.
        World.Current.RunFrame();
        World.Current.FindAll<SubGameDebugPanel>()[0].ShowLogWindow();
    }

    public void ShowFloatingButton() => new SubGameGobang().InitDebugPanel();
}
