namespace Gallery;

public sealed class UISubGameSelectSample : Sample
{
    public void Usual() => UIManager.Instance.OpenPopWindow(UIDef.UISubGameSelect);
}
