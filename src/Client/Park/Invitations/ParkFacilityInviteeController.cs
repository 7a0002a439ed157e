using DefProto;
using CancelType = DefProto.Facility.Types.CancelType;

namespace Client;

/// <summary>All who have invited the player along on a ride, until one is answered.</summary>
public sealed class ParkFacilityInviteeController : UIPopWindow<SCFacilityInvitePush>
{
    internal static readonly string[] Invitations =
    [
        EventType.ParkTrainStationInvite, EventType.ParkFerrisWheelInvite, EventType.ParkPopUpBucketInvite,
        EventType.ParkBoatingInvite, EventType.ParkBecomeCoupleInvite, EventType.TpuzzleInvite,
    ];

    public RowList list;

    private readonly List<SCFacilityInvitePush> invitations = [];

    /// <summary>A call doesn't wait until the player has gone on a ride with who asks here.</summary>
    public override bool LetsOthersCall => true;

    protected override void OnOpened(SCFacilityInvitePush? arg)
    {
        if (arg is { } push) OnInvitee(push);
        foreach (var invitation in Invitations) EventDispatcher.Instance.AddListener<SCFacilityInvitePush>(invitation, OnInvitee);
    }

    /// <summary>Refuses everybody.</summary>
    public override void OnBtnClose()
    {
        foreach (var other in invitations) Reject(other);
        invitations.Clear();
        Close();
    }

    /// <summary>An answer may come in the same moment in which the invitation is taken back.</summary>
    internal bool IsOpen(SCFacilityInvitePush invitation) => invitations.Contains(invitation);

    public void OnJoin(SCFacilityInvitePush joined)
    {
        if (!IsOpen(joined)) return;
        Go(joined);
        foreach (var other in invitations)
            if (other.InviterUid != joined.InviterUid && other.Type != joined.Type) Reject(other);
        invitations.Clear();
        Close();
    }

    /// <summary>The player comes along on a ride, and waits there for who has asked them.</summary>
    internal static void Go(SCFacilityInvitePush invitation)
    {
        UIManager.StopWaitingForAnswers();
        Track(invitation);
        EventDispatcher.Instance.DispatchEvent(EventType.ParkTrainStationInviteAgree, invitation);
    }

    /// <summary>Whoever has got on a ride meanwhile wants to see it.</summary>
    protected override void OnFrame()
    {
        if (!m_IsClose && GameManager.Instance.selfPlayer?.IsInFacility() == true) OnBtnClose();
    }

    private static void Track(SCFacilityInvitePush invitation)
    {
        if (invitation.Type is not (FacilityType.TtrainStation or FacilityType.TferrisWheel or FacilityType.Tboat)) return;
        var inviter = invitation.InviterUid.ToString();
        SceneParkController.TrackPlay(
            invitation.Type, SceneParkController.FindPrices(invitation.Type, 0).Pair, ("together_uid", inviter), ("start_uid", inviter),
            ("room_id", invitation.ChannelUid));
    }

    private void OnInvitee(SCFacilityInvitePush push)
    {
        if (!push.Cancel)
        {
            invitations.Add(push);
            ShowAll();
            return;
        }
        // Whoever lives here and gives up waiting for the player was never in this list.
        if (invitations.RemoveAll(other => other.InviterUid == push.InviterUid && other.Type == push.Type) == 0) return;
        // Nobody is refused here: that could meet the next invitation of the same friend.
        if (invitations.Count == 0) Close();
        else ShowAll();
        if (push.CancelType == CancelType.CtfacilityIsBusy) Util.ShowFlyText("该设施已被其他玩家使用", 3);
        else if (push.CancelType is CancelType.Ctmanual or CancelType.CtleaveScene) Util.ShowFlyText("对方取消了邀请", 3);
    }

    private void ShowAll() => list.Show(invitations, (row, push) => row.Get<ParkFacilityInviteeItemController>()!.InitData(push));

    private static void Reject(SCFacilityInvitePush push) =>
        GameService.Instance.OnSendCSFacilityReply(push.Type, push.Id, push.InviterUid, false);
}
