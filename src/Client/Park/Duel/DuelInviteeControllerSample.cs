/*
 * Hands DuelDataManager an invitation from player 3, as the server's push would.
 */
namespace Gallery;

public sealed class DuelInviteeControllerSample : Sample
{
    public void ShowWindow()
    {
        Crowd.AddPlayers();
        // The extra 900 ms let the rounded-down countdown start at 15.
        DuelDataManager.Instance.OnSCDuelInvitePush(
            new() { Id = 1, InviterUid = 3, TimeOut = TimeUtil.GetServerTimeStampToMilliseconds() + 15_900 });
    }
}
