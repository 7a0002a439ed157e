/*
 * Opens the rules window for a chosen contest type. The contest is set up first because the window
 * takes its picture from the current contest as it opens.
 */
namespace Gallery;

public sealed class ActivityInfoControllerSample : Sample
{
    public void ShowAppleContest() => Show(ActivityType.AppleContest);

    public void ShowGhostChase() => Show(ActivityType.GhostChase);

    public void Stars() => Show(ActivityType.ShiningLight);

    private static void Show(ActivityType contestType)
    {
        Contest.SetUp(contestType);
        UIManager.Instance.ShowSubPopWindow(UIDef.UIActivityInfo);
    }
}
