namespace Gallery;

public sealed class UIInteractionSelectSample : Sample
{
    public override double SecondsUntilPicture => 1;

    public void Usual() => UIManager.Instance.OpenPopWindow(UIDef.UIInteractionSelect);

    public void Puzzle() =>
        UIManager.Instance.OpenPopWindow(UIDef.UIInteractionSelect, window => ((UIInteractionSelect)window).OnClickMatchGame());
}
