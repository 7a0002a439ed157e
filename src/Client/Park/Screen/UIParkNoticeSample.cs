namespace Gallery;

public sealed class UIParkNoticeSample : Sample
{
    public void Usual() => UIManager.Instance.OpenPopWindow(UIDef.UIParkNotice);
}
