/*
 * Opens the invitation window in the gallery, after setting up the contest whose team it reads.
 */
namespace Gallery;

public sealed class AppleContestInvitedPlayerControllerSample : Sample
{
    public void ShowWindow()
    {
        Contest.SetUp(ActivityType.AppleContest);
        UIManager.Instance.ShowSubPopWindow(UIDef.UIAppleContestInvited);
    }
}
