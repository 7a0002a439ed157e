namespace Gallery;

public sealed class AppleContestInvitedPlayerControllerSample : Sample
{
    public void Usual()
    {
        Contest.SetUp(ActivityType.AppleContest);
        UIManager.Instance.ShowSubPopWindow(UIDef.UIAppleContestInvited);
    }
}
