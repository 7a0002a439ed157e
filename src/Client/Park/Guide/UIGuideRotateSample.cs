namespace Gallery;

public sealed class UIGuideRotateSample : Sample
{
    public void Usual() => UIManager.Instance.OpenLevelWindow(UIDef.UIGuideRotate);
}
