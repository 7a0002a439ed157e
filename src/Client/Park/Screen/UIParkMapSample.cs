/*
 * Shows the map window in the gallery, without passing a controller.
 */
namespace Gallery;

public sealed class UIParkMapSample : Sample
{
    public void ShowWindow() => UIManager.Instance.OpenPopWindow(UIDef.UIParkMap);
}
