namespace Gallery;

public sealed class AppleContestSendWormControllerSample : Sample
{
    public void Usual()
    {
        Contest.Open(ActivityType.AppleContest);
        UIManager.Instance.OpenPopWindow(UIDef.UIAppleContestSendWorm);
    }
}
