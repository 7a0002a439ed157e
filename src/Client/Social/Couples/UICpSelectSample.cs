/*
 * Opens the partner selection window in the gallery, without any players or voice channel set up.
 */
namespace Gallery;

public sealed class UICpSelectSample : Sample
{
    public void ShowWindow() => UIManager.Instance.OpenPopWindow(UIDef.UICpSelect);
}
