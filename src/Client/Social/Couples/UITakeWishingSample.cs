namespace Gallery;

public sealed class UITakeWishingSample : Sample
{
    public void Usual() => UIManager.Instance.OpenPopWindow(UIDef.UITakeWishing);
}
