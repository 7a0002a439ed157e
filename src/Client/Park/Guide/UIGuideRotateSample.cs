/*
 * Opens the camera hint by itself, as a level window.
 */
namespace Gallery;

public sealed class UIGuideRotateSample : Sample
{
    public void ShowWindow() => UIManager.Instance.OpenLevelWindow(UIDef.UIGuideRotate);
}
