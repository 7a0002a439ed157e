namespace Gallery;

public sealed class AppleContestSendWormControllerSample : Sample
{
    public void Usual()
    {
        Contest.SetUp(ActivityType.AppleContest);
        UIManager.Instance.OpenPopWindow(UIDef.UIAppleContestSendWorm);
    }
}
