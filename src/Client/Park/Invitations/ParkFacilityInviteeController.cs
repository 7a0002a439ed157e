using DefProto;
using CancelType = DefProto.Facility.Types.CancelType;

namespace Client;

/// <summary>The window that lists open invitations to rides. It closes when the player accepts one of them.</summary>
public sealed class ParkFacilityInviteeController : InvitationList<SCFacilityInvitePush>
{
    internal static readonly string[] Invitations =
    [
        EventType.ParkTrainStationInvite, EventType.ParkFerrisWheelInvite, EventType.ParkPopUpBucketInvite,
        EventType.ParkBoatingInvite, EventType.ParkBecomeCoupleInvite, EventType.TpuzzleInvite,
    ];

    /// <summary>Invitations to other scenes appear above this window, so that the player can choose between them and a ride.</summary>
    public override bool AllowsSceneInvitations => true;

    private protected override bool IsPlayerBusy => GameManager.Instance.selfPlayer?.IsInFacility() == true;

    protected override void OnOpened(SCFacilityInvitePush? arg)
    {
        if (arg is { } push) OnInvitee(push);
        foreach (var invitation in Invitations) EventDispatcher.Instance.AddListener<SCFacilityInvitePush>(invitation, OnInvitee);
    }

    public void OnJoin(SCFacilityInvitePush acceptedInvitation)
    {
        if (!IsInvitationOpen(acceptedInvitation)) return;
        Go(acceptedInvitation);
        End(other => other.InviterUid != acceptedInvitation.InviterUid && other.Type != acceptedInvitation.Type);
    }

    /// <summary>Takes the player to a ride after they have accepted an invitation to it.</summary>
    internal static void Go(SCFacilityInvitePush acceptedInvitation)
    {
        UIManager.StopWaitingForReplies();
        Track(acceptedInvitation);
        EventDispatcher.Instance.DispatchEvent(EventType.ParkTrainStationInviteAgree, acceptedInvitation);
    }

    private static void Track(SCFacilityInvitePush acceptedInvitation)
    {
        if (acceptedInvitation.Type is not (FacilityType.TtrainStation or FacilityType.TferrisWheel or FacilityType.Tboat)) return;
        var inviter = acceptedInvitation.InviterUid.ToString();
        SceneParkController.TrackPlay(
            acceptedInvitation.Type, SceneParkController.FindPrices(acceptedInvitation.Type, 0).Pair, ("together_uid", inviter),
            ("start_uid", inviter),
            ("room_id", acceptedInvitation.ChannelUid));
    }

    private void OnInvitee(SCFacilityInvitePush push)
    {
        if (!push.Cancel)
        {
            invitations.Add(push);
            ShowInvitations();
            return;
        }
        // Spontaneous invitations from residents have a window of their own, so there may be nothing to remove here.
        if (!RemoveInvitations(other => other.InviterUid == push.InviterUid && other.Type == push.Type)) return;
        if (push.CancelType == CancelType.CtfacilityIsBusy) Util.ShowFlyText("该设施已被其他玩家使用", 3);
        else if (push.CancelType == CancelType.Ctidle) Util.ShowFlyText("邀请超时取消", 3);
        else if (push.CancelType is CancelType.Ctmanual or CancelType.CtleaveScene) Util.ShowFlyText("对方取消了邀请", 3);
    }

    private protected override void ShowInvitations() =>
        list.Show(invitations, (row, push) => row.Get<ParkFacilityInviteeItemController>()!.InitData(push));

    private protected override void Reject(SCFacilityInvitePush push) =>
        GameService.Instance.OnSendCSFacilityReply(push.Type, push.Id, push.InviterUid, false);
}
