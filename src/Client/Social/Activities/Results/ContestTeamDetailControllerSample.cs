namespace Gallery;

public sealed class ContestTeamDetailControllerSample : Sample
{
    public void Apples() => Show(ActivityType.AppleContest, UIDef.UIAppleContestTeamDetail);

    public void Ghosts() => Show(ActivityType.GhostChase, UIDef.UIGhostChaseTeamDetail);

    public void Stars() => Show(ActivityType.ShiningLight, UIDef.UIShiningLightTeamDetail);

    private static void Show(ActivityType type, string window)
    {
        Contest.SetUp(type, ActivityState.Gaming);
        UIManager.Instance.OpenPopWindow(window);
    }
}
