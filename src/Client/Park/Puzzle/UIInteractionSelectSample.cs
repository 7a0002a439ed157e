/*
 * Shows the game selection, and also the puzzle description, which it reaches by calling the click
 * handler in the window's callback.
 */
namespace Gallery;

public sealed class UIInteractionSelectSample : Sample
{
    public override double SecondsUntilPicture => 1;

    public void ShowWindow() => UIManager.Instance.OpenPopWindow(UIDef.UIInteractionSelect);

    public void ShowPuzzleDescription() =>
        UIManager.Instance.OpenPopWindow(UIDef.UIInteractionSelect, window => ((UIInteractionSelect)window).OnClickMatchGame());
}
