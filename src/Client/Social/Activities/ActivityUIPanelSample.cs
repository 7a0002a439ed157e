/*
 * Opens the window where the host chooses a contest, without setting up a contest first.
 */
namespace Gallery;

public sealed class ActivityUIPanelSample : Sample
{
    public void ShowWindow() => UIManager.Instance.OpenPopWindow(UIDef.UIActiviyPrefab);
}
