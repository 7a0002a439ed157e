namespace Gallery;

public sealed class ContestDetailControllerSample : Sample
{
    public void Apples() => Show(ActivityType.AppleContest, UIDef.UIAppleContestDetail);

    public void Ghosts() => Show(ActivityType.GhostChase, UIDef.UIGhostChaseDetail);

    public void Stars() => Show(ActivityType.ShiningLight, UIDef.UIShiningLightDetail);

    public void Result()
    {
        Contest.SetUp(ActivityType.AppleContest, ActivityState.Result);
        UIManager.Instance.OpenPopWindow(UIDef.UIAppleContestDetail);
    }

    private static void Show(ActivityType type, string window)
    {
        Contest.SetUp(type, ActivityState.Gaming);
        UIManager.Instance.OpenPopWindow(window);
    }
}
