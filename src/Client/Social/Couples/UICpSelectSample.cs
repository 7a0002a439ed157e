namespace Gallery;

public sealed class UICpSelectSample : Sample
{
    public void Usual() => UIManager.Instance.OpenPopWindow(UIDef.UICpSelect);
}
