/*
 * Takes the player from the wheel's entrance to a ride request. Entering the zone refreshes the
 * prices and opens a prompt with two choices. Riding alone sends the request at once, while
 * inviting goes through a check for companions, a check of the coins and a friend list before the
 * request is sent. After an accepted invitation, FerrisWheelControl takes over and sets the
 * waiting state.
 */
namespace Client;

/// <summary>Lets the player ride on the Ferris wheel, alone or with someone from their voice channel.</summary>
public sealed partial class SceneParkController
{
    /// <summary>
    /// Equals the default m_BuildingID of FerrisWheelControl. Requests must name the building whose
    /// state the wheel shows.
    /// </summary>
    private const int FerrisWheelId = 2001;
    private const string RideFailed = "乘坐失败，请重试";

    private int ferrisWheelSinglePrice;
    private int ferrisWheelInvitePrice;

    public int FerrisWheelSinglePrice => ferrisWheelSinglePrice;

    public int FerrisWheelInvitePrice => ferrisWheelInvitePrice;

    /// <summary>
    /// Passes the present prices in and replaces both together. It runs before each prompt, so the
    /// choices show the prices that were just looked up.
    /// </summary>
    public void InitPrice() =>
        (ferrisWheelSinglePrice, ferrisWheelInvitePrice) = FindPrices(
            FacilityType.TferrisWheel, ferrisWheelSinglePrice, ferrisWheelInvitePrice);

    [Zone("FerrisShweelCollider")]
    public void QueryPlayFerrisWheel(SelfPlayer selfPlayer, Collider zone)
    {
        // These two calls come before the check, so they also take effect when no prompt follows.
        selfPlayer.BackForward(1);
        selfPlayer.ClearTarget();
        if (!selfPlayer.CheckSelfCanInteractable()) return;
        InitPrice();
        AskToRide(
            FacilityType.TferrisWheel, $"您是否想要乘坐{FacilityTypeToName(FacilityType.TferrisWheel)}？", null,
            CreatePaidChoice("单人出发", "X", ferrisWheelSinglePrice, "ferrisWheelSingle", null, RideFerrisWheelAlone),
            new UIMsgSecondaryBtnItem.SecondaryItemData
            {
                BtnTxtInfo = "邀请好友",
                showEnum = UIMsgSecondaryBtnItem.ShowExpenditureEnum.Gold,
                ExpenditureTxtInfo = FormatPrice("X", ferrisWheelInvitePrice),
                OnBtnClickAction = AskWhomToInviteToFerrisWheel,
            });
    }

    /// <summary>
    /// The first 0 after the model type is the place of the companion's uid, which
    /// InviteToFerrisWheel fills in. Waiting and tracking start in the success callback, so a
    /// refused request leaves no trace of a ride.
    /// </summary>
    private void RideFerrisWheelAlone() => GameService.Instance.OnSendCSFacilityStart(
        FacilityType.TferrisWheel, FerrisWheelId, ModelType.Mtidle, 0, 0,
        _ =>
        {
            ParkDataManager.Instance.SetFacilityWaitingState(ParkDataManager.FacilityWaitingEnum.FerrisWheelWaiting);
            TrackPlay(
                FacilityType.TferrisWheel, ferrisWheelSinglePrice,
                ("together_uid", ""), ("start_uid", DataManager.Instance.uid.ToString()));
        },
        (code, _) => RefusalTexts.ShowInviteeRefusal(code, RideFailed));

    private void AskWhomToInviteToFerrisWheel()
    {
        var companions = ParkDataManager.Instance.GetVoiceRoomPlayersId();
        if (companions.Count == 0)
        {
            Util.ShowFlyText("当前没有可邀请的好友" + RideCompanion.HowToMeetHint, HintTime);
            return;
        }
        // A result of true ends the invitation here, before the friend list opens.
        if (RechargeManager.Instance.CheckCoinAndrRecharge(ferrisWheelInvitePrice, "ferrisWheelInvite")) return;
        UIManager.Instance.OpenPopWindow(UIDef.UIFriendList, args: new UIFriendListController.UIFriendArg
        {
            PlayerList = companions,
            SelectPlayersDelegate = InviteToFerrisWheel,
        });
    }

    private static void InviteToFerrisWheel(List<long>? chosenUids)
    {
        // Without an available companion, nothing is sent.
        if (RideCompanion.FindAvailableCompanion(chosenUids) is not { } companion) return;
        GameService.Instance.OnSendCSFacilityStart(
            FacilityType.TferrisWheel, FerrisWheelId, ModelType.Mtidle, companion.playerData.uid, 0,
            _ => WaittingInviteBox.ShowBox(() => GameService.Instance.OnSendCSFacilityCancel(FacilityType.TferrisWheel, FerrisWheelId)),
            (code, _) => RefusalTexts.ShowInviteeRefusal(code, RideFailed));
    }
}
