/*
 * Sends two invitation events to show the card with more than one row: player 1 invites to team 1,
 * player 4 to team 3.
 */
namespace Gallery;

public sealed class AppleContestInviteeControllerSample : Sample
{
    public void ShowInvitations()
    {
        Contest.SetUp(ActivityType.AppleContest);
        EventDispatcher.Instance.DispatchEvent(EventType.ActivityInviteeTeam, 1, 1L);
        EventDispatcher.Instance.DispatchEvent(EventType.ActivityInviteeTeam, 3, 4L);
    }
}
