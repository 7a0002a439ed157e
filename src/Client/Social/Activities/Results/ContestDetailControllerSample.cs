/*
 * Opens the contest window for each contest type with sample data. Contest.SetUp must come first,
 * because the window reads the contest from DataManager as it opens.
 */
namespace Gallery;

public sealed class ContestDetailControllerSample : Sample
{
    public void ShowAppleContest() => Show(ActivityType.AppleContest, UIDef.UIAppleContestDetail);

    public void ShowGhostChase() => Show(ActivityType.GhostChase, UIDef.UIGhostChaseDetail);

    public void Stars() => Show(ActivityType.ShiningLight, UIDef.UIShiningLightDetail);

    public void ShowResult()
    {
        // The window shows its winner section only in the Result state.
        Contest.SetUp(ActivityType.AppleContest, ActivityState.Result);
        UIManager.Instance.OpenPopWindow(UIDef.UIAppleContestDetail);
    }

    private static void Show(ActivityType contestType, string windowPath)
    {
        Contest.SetUp(contestType, ActivityState.Gaming);
        UIManager.Instance.OpenPopWindow(windowPath);
    }
}
