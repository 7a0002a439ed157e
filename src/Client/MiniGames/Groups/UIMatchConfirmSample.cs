namespace Gallery;

public sealed class UIMatchConfirmSample : Sample
{
    public void Usual() =>
        UIManager.Instance.OpenPopWindow(UIDef.UIMatchConfrim, args: TimeUtil.GetServerTimeStampToMilliseconds() + 9_400);
}
