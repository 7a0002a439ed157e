/*
 * Opens the busy symbol and waits 1.5 seconds, because it stays hidden for the first second.
 */
namespace Gallery;

public sealed class ProgressIndicatorControllerSample : Sample
{
    public override double SecondsUntilPicture => 1.5;

    public void ShowIndicator() => UIManager.Instance.ShowIndicator();
}
