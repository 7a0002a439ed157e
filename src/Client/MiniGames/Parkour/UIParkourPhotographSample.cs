namespace Gallery;

public sealed class UIParkourPhotographSample : Sample
{
    public void Usual() => UIManager.Instance.OpenPopWindow(UIDef.UIParkourPhotograph);
}
