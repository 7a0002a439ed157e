namespace Gallery;

public sealed class AppleContestInvitedPlayerControllerSample : Sample
{
    public void Usual()
    {
        Contest.Open(ActivityType.AppleContest);
        UIManager.Instance.ShowSubPopWindow(UIDef.UIAppleContestInvited);
    }
}
