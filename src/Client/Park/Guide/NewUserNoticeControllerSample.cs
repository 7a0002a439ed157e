namespace Gallery;

public sealed class NewUserNoticeControllerSample : Sample
{
    public void FirstPage() => Open(0);

    public void LastPage() => Open(1);

    private static void Open(int page) => UIManager.Instance.OpenPopWindow(UIDef.UINewUserNotice, window =>
    {
        for (var i = 0; i < page; i++) ((NewUserNoticeController)window).OnClickBtn();
    });
}
