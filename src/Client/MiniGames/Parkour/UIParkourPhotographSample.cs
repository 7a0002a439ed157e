/*
 * Opens the photo window without race data, which gives the title “通关成功”.
 */
namespace Gallery;

public sealed class UIParkourPhotographSample : Sample
{
    public void ShowPhoto() => UIManager.Instance.OpenPopWindow(UIDef.UIParkourPhotograph);
}
