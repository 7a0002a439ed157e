/*
 * Opens the success window first and then the couple photo as a sub-window on top of it.
 */
namespace Gallery;

public sealed class UICpPhotoSample : Sample
{
    public void ShowWindow()
    {
        new UICpSuccessSample().ShowWindow();
        UIManager.Instance.ShowSubPopWindow(UIDef.UICpPhoto);
    }
}
