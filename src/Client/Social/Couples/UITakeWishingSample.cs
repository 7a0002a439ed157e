/*
 * Opens the UITakeWishing window on its own, without an argument.
 */
namespace Gallery;

public sealed class UITakeWishingSample : Sample
{
    public void ShowWindow() => UIManager.Instance.OpenPopWindow(UIDef.UITakeWishing);
}
