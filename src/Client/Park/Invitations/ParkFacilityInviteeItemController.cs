using DefProto;

namespace Client;

/// <summary>A row in the list of invitations to rides.</summary>
public sealed class ParkFacilityInviteeItemController : Component
{
    public Text textMsg;
    public Image head;

    /// <summary>An extra text for proposals, which would otherwise look like invitations to a ride.</summary>
    public SceneObject proposal;
    public ParkFacilityInviteeController mainController;

    [NotASetting]
    public SCFacilityInvitePush info { get; private set; }

    public void InitData(SCFacilityInvitePush push)
    {
        info = push;
        var inviter = GameManager.Instance.GetPlayer(push.InviterUid)?.playerData;
        if (inviter is not null) Util.ShowHeadPic(head, inviter.avatar);
        proposal.IsActive = push.Type == FacilityType.TbecomeCouple;
        textMsg.Value = DescribeInvitation(push);
    }

    internal static string DescribeInvitation(SCFacilityInvitePush invitation)
    {
        var inviter = GameManager.Instance.GetPlayer(invitation.InviterUid)?.playerData;
        var level = invitation.Type == FacilityType.Tpuzzle ? $"(关卡{inviter?.eliminateLevel})" : "";
        return $"{inviter?.nick_name}{level} 邀请你参与 {SceneParkController.FacilityTypeToName(invitation.Type)}";
    }

    public void OnClickJoin() => GameService.Instance.OnSendCSFacilityReply(
        info.Type, info.Id, info.InviterUid, true,
        () =>
        {
            if (IsAlive) mainController.OnJoin(info);
        },
        (code, _) =>
        {
            // Withdrawn invitations and full rides already show their own messages.
            if (IsAlive && mainController.IsInvitationOpen(info) && code != "OBE-310") Util.ShowFlyText("对方已取消邀请", 2);
        });
}
