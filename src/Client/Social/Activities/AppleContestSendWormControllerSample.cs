/*
 * Sets up an apple contest before opening the worm window, because the window reads the team list
 * as it opens.
 */
namespace Gallery;

public sealed class AppleContestSendWormControllerSample : Sample
{
    public void ShowWindow()
    {
        Contest.SetUp(ActivityType.AppleContest);
        UIManager.Instance.OpenPopWindow(UIDef.UIAppleContestSendWorm);
    }
}
