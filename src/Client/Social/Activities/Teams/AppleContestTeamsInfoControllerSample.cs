/*
 * Opens the teams window in the gallery as a player, as the host, and without an activity. The
 * contest must be set up before the window opens, because OnOpened reads the role and the teams.
 * The singing contest sample leaves out that step to show the window with no teams.
 */
namespace Gallery;

public sealed class AppleContestTeamsInfoControllerSample : Sample
{
    public void Player() => Show(ActivityRole.Player);

    public void ShowForHost() => Show(ActivityRole.Host);

    public void ShowDuringSingingContest() => UIManager.Instance.OpenPopWindow(UIDef.UIAppleContestTeamsInfo);

    private static void Show(ActivityRole role)
    {
        Contest.SetUp(ActivityType.AppleContest, role: role);
        UIManager.Instance.OpenPopWindow(UIDef.UIAppleContestTeamsInfo);
    }
}
