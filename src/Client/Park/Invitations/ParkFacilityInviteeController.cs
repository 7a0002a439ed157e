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

    public ScrollView tabScrollView;
    public SceneObject itemTemplate;

    private readonly List<ParkFacilityInviteeItemController> items = [];

    /// <summary>A call doesn't wait until the player has gone on a ride with who asks here.</summary>
    public override bool LetsOthersCall => true;

    protected override void OnOpened(SCFacilityInvitePush? arg)
    {
        itemTemplate.IsActive = false;
        if (arg is { } push) OnInvitee(push);
        foreach (var invitation in Invitations) EventDispatcher.Instance.AddListener<SCFacilityInvitePush>(invitation, OnInvitee);
    }

    /// <summary>Refuses everybody.</summary>
    public override void OnBtnClose()
    {
        foreach (var item in items) item.Reject();
        Clear();
        Close();
    }

    public void OnJoin(ParkFacilityInviteeItemController? joined)
    {
        if (joined is null) return;
        Go(joined.info);
        foreach (var item in items)
            if (item.info.InviterUid != joined.info.InviterUid && item.info.Type != joined.info.Type) item.Reject();
        Clear();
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
            var row = itemTemplate.CopyTo(tabScrollView.Content.Object);
            row.IsActive = true;
            var item = row.Get<ParkFacilityInviteeItemController>()!;
            item.InitData(push);
            items.Add(item);
            return;
        }
        var withdrawn = items.FindAll(item => item.info.InviterUid == push.InviterUid && item.info.Type == push.Type);
        foreach (var item in withdrawn)
        {
            items.Remove(item);
            // An answer that comes in the same moment finds it gone.
            item.Object.DestroyNow();
        }
        // Nobody is refused here: that could meet the next invitation of the same friend.
        if (withdrawn.Count > 0 && items.Count == 0) Close();
        if (push.CancelType == CancelType.CtfacilityIsBusy) Util.ShowFlyText("该设施已被其他玩家使用", 3);
        else if (push.CancelType is CancelType.Ctmanual or CancelType.CtleaveScene) Util.ShowFlyText("对方取消了邀请", 3);
    }

    private void Clear()
    {
        foreach (var item in items) item.Object.Destroy();
        items.Clear();
    }
}
