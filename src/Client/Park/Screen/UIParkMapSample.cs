namespace Gallery;

public sealed class UIParkMapSample : Sample
{
    public void Usual() => UIManager.Instance.OpenPopWindow(UIDef.UIParkMap);
}
