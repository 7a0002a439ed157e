namespace Gallery;

public sealed class UIParkourBoxIntroduceSample : Sample
{
    public void Usual() => Open();

    public void WithGains()
    {
        HostAppInfo.Instance.client_type = "b";
        Open();
    }

    private static void Open()
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourBox, window => ((UIParkourSendBox)window).OnIntroduceClick());
    }
}
