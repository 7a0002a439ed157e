/*
 * Shows who invites the player to which team, and carries out the answer. ShowInvitation must run
 * before the buttons are used, because they need the window and the invitation it stores. Joining
 * sends a request and closes the whole card, while refusing removes just this invitation.
 */
namespace Client;

/// <summary>An invitation to join a team.</summary>
public sealed class AppleContestInviteeItemController : Component
{
    public Text textMsg;

    private AppleContestInviteeController mainController;
    private AppleContestInviteeController.Arg invitation;

    public void ShowInvitation(AppleContestInviteeController window, AppleContestInviteeController.Arg shownInvitation)
    {
        (mainController, invitation) = (window, shownInvitation);
        var name = GameManager.Instance.GetPlayer(invitation.uid)?.playerData.nick_name;
        textMsg.Value = $"{name} 邀请你加入队伍 \n{DataManager.Instance.GetTeamData(invitation.teamId)?.Name}";
    }

    public void OnClickJoin()
    {
        // If the team is full, the card stays open, so that the player can still answer other
        // invitations. A team without data doesn't match this pattern, so the request is sent.
        if (DataManager.Instance.GetTeamData(invitation.teamId) is { Players.Count: >= Global.TEAM_MEMBER_MAX_COUNT })
        {
            Util.ShowFlyText("队伍已满");
            return;
        }
        GameService.Instance.TeamJoin(invitation.teamId);
        mainController.Close();
    }

    public void OnClickRefuse() => mainController.RemoveInvitation(invitation);
}
