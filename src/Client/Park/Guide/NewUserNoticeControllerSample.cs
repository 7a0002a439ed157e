/*
 * Opens the welcome window and clicks its button pageIndex times, so the first page needs no
 * click.
 */
namespace Gallery;

public sealed class NewUserNoticeControllerSample : Sample
{
    public void ShowFirstPage() => Open(0);

    public void LastPage() => Open(1);

    private static void Open(int pageIndex) => UIManager.Instance.OpenPopWindow(UIDef.UINewUserNotice, window =>
    {
        for (var i = 0; i < pageIndex; i++) ((NewUserNoticeController)window).OnClickBtn();
    });
}
