/*
 * Opens the team window for each contest type during a running game. The contest is set up first,
 * because the window reads the player's team when it opens.
 */
namespace Gallery;

public sealed class ContestTeamDetailControllerSample : Sample
{
    public void ShowAppleContest() => Show(ActivityType.AppleContest, UIDef.UIAppleContestTeamDetail);

    public void ShowGhostChase() => Show(ActivityType.GhostChase, UIDef.UIGhostChaseTeamDetail);

    public void Stars() => Show(ActivityType.ShiningLight, UIDef.UIShiningLightTeamDetail);

    private static void Show(ActivityType contestType, string windowPath)
    {
        Contest.SetUp(contestType, ActivityState.Gaming);
        UIManager.Instance.OpenPopWindow(windowPath);
    }
}
