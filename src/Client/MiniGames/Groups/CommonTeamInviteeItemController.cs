/*
 * Shows one invitation and sends the player's acceptance to the server. The list learns of it only
 * in the success callback, so a failed request leaves the row in place.
 */
using DefProto;

namespace Client;

/// <summary>A row in the list of invitations to join a team.</summary>
public sealed class CommonTeamInviteeItemController : Component
{
    public Text textMsg;
    public CommonTeamInviteeController mainController;

    [NotASetting]
    public SCGameTeamInvitePush info { get; private set; }

    public void ShowInvitation(SCGameTeamInvitePush invitation)
    {
        info = invitation;
        var inviter = GameManager.Instance.GetPlayer(invitation.InviterId)?.playerData.nick_name;
        textMsg.Value = $"{inviter} 邀请你参与 {SceneParkController.FacilityTypeToName(FacilityType.Tparkour)}";
    }

    public void OnClickJoin() => GameService.Instance.CommonTeamInviteReply(
        info.TeamId, info.InviterId, true,
        _ =>
        {
            // The reply can arrive after the window has closed.
            if (IsAlive) mainController.OnJoin(info);
        },
        (_, _) => Util.ShowFlyText("加入队伍失败", 2));
}
