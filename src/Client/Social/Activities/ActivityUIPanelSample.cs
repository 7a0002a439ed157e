namespace Gallery;

public sealed class ActivityUIPanelSample : Sample
{
    public void Usual() => UIManager.Instance.OpenPopWindow(UIDef.UIActiviyPrefab);
}
