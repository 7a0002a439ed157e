/*
 * Takes the player from a free boat to an invitation. QueryPlayDoubleBoat opens the booking
 * window, whose button leads to AskWhomToInvite. That checks the voice room and the coins, then
 * opens a friend list, and the choice goes to Invite, which sends the request to the server.
 * Refusals end in ShowRefusal, and gamePopView keeps the open window so that these steps can close
 * it. GetClosedReason disables the button outside the opening times.
 */
using TimeSlot = DefProto.FacilityData.Types.TimeSlot;

namespace Client;

/// <summary>Lets the player book a boat trip with a second player.</summary>
public sealed partial class DoubleBoatController
{
    private const float HintTime = 2;
    private const int UsualPrice = 50;
    private const string BoatTakenCode = "OBE-310";

    private UIMatchGame? gamePopView;

    public static int Price => SceneParkController.FindPrices(FacilityType.Tboat, 0, UsualPrice).Pair;

    public void QueryPlayDoubleBoat(Boat boat)
    {
        // Turns the player away early with the same code, and so the same message, that the
        // server's refusal uses. The server can still refuse later if another crew is faster.
        if (boat.IsBoating)
        {
            ShowRefusal(BoatTakenCode);
            return;
        }
        var name = SceneParkController.FacilityTypeToName(FacilityType.Tboat);
        var closed = GetClosedReason(ParkDataManager.Instance.BoatOpenTimes, World.Current.Time.Provider.GetLocalNow().DateTime);
        // Read once, so that the price on the button and the amount checked on the click are the
        // same.
        var price = Price;
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourMatchGame, OnWindowOpened, new UIMatchGame.MatchGameArg
        {
            Title = name,
            ClickBtnInvokeCloseCallback = false,
            BanGameBtn = closed is not null,
            Info = "两名玩家合力驾驶船只收集海面上的物品，使用捡到的武器将他人船只击沉吧～",
            BanTipStr = $"{name} {closed}",
            MatchGameBtnItemDataList =
            [
                new()
                {
                    BtnInfo = "邀请好友",
                    showEnum = MatchGameBtnItem.ShowExpenditureEnum.Gold,
                    ExpenditureTxtInfo = SceneParkController.FormatPrice("X", price),
                    OnClickAction = () => AskWhomToInvite(boat, price),
                },
            ],
            ImageInfos = [.. Enumerable.Range(1, 4).Select(page => $"UI/Boat/BigTextures/img_explain_boat{page}")],
            CloseAction = CloseGamePopView,
        });
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "boat"));
        EventDispatcher.Instance.DispatchEvent(
            EventType.ParkGuideFacilityState, FacilityType.Tboat, DefProto.ParkGuide.Types.FacilityRecordType.FrtOpen);

        void OnWindowOpened(UIPopWindow window)
        {
            gamePopView = (UIMatchGame)window;
            GameManager.Instance.BeginTask(window);
            SceneParkController.CloseWhenInvited(window, FacilityType.Tboat);
        }
    }

    public void CloseGamePopView()
    {
        // The window may already be gone, so it is closed only if alive. The reference is dropped
        // in both cases.
        if (gamePopView.IsAlive()) gamePopView.Close();
        gamePopView = null;
    }

    /// <summary>Returns a message that explains why boat trips are closed at the given time, or null if they are open.</summary>
    internal static string? GetClosedReason(IReadOnlyList<TimeSlot> slots, DateTime time)
    {
        // Also covers an empty list, so the next line can rely on a first slot.
        if (GetAllTime(slots) == TimeSpan.Zero) return "暂未开放";
        return IsTimeInTimeSlot(slots, time) ? null : $"{slots[0].Begin} 之后开放";
    }

    /// <summary>
    /// Adds up absolute lengths, so that a slot past midnight can't cancel out another. 22:00 to
    /// 02:00 counts as 20 hours instead of -20, which is enough because the sum is only compared
    /// with zero.
    /// </summary>
    private static TimeSpan GetAllTime(IEnumerable<TimeSlot> openingTimes) =>
        openingTimes.Aggregate(TimeSpan.Zero, (all, slot) => all + (ParseTime(slot.End) - ParseTime(slot.Begin)).Duration());

    /// <summary>
    /// Returns whether a time falls within one of the slots. A slot whose end is earlier than its start continues past midnight.
    /// </summary>
    private static bool IsTimeInTimeSlot(IEnumerable<TimeSlot> slots, DateTime time) => slots.Any(slot =>
    {
        var (begin, end, now) = (ParseTime(slot.Begin), ParseTime(slot.End), time.TimeOfDay);
        // For 22:00 to 02:00, 23:00 passes the first test, 01:00 the second, and 12:00 neither.
        // Both ends are excluded: at exactly 10:00, a slot from 10:00 to 12:00 isn't open yet.
        return begin > end ? now > begin || now < end : now > begin && now < end;
    });

    /// <summary>
    /// Text that can't be read counts as midnight. A slot with two unreadable times therefore has
    /// no length.
    /// </summary>
    private static TimeSpan ParseTime(string time) => TimeSpan.TryParse(time, out var read) ? read : TimeSpan.Zero;

    private void AskWhomToInvite(Boat boat, int tripPrice)
    {
        // The friend list below is filled from the voice room, so without one there would be
        // nobody to choose.
        if (!VoiceRoomManager.Instance.IsInVoiceMainRoom)
        {
            Util.ShowFlyText("加入语音后才能邀请同伴哦" + RideCompanion.HowToMeetHint, HintTime);
            CloseGamePopView();
            return;
        }
        // A true result ends the attempt here, before the friend list opens, and leaves the
        // booking window open.
        if (RechargeManager.Instance.CheckCoinAndrRecharge(tripPrice, "boating")) return;
        UIManager.Instance.OpenPopWindow(UIDef.UIFriendList, args: new UIFriendListController.UIFriendArg
        {
            PlayerList = ParkDataManager.Instance.GetVoiceRoomPlayersId(),
            SelectPlayersDelegate = chosen => Invite(boat, chosen),
        });
    }

    private void Invite(Boat boat, List<long>? chosenUids)
    {
        // Without an available companion, nothing is sent to the server.
        if (RideCompanion.FindAvailableCompanion(chosenUids) is not { } partner) return;
        // Once the request is accepted, a waiting box opens whose action cancels the booking for
        // the same boat. A refusal brings an error code instead.
        GameService.Instance.OnSendCSFacilityStart(
            FacilityType.Tboat, boat.ID, DefProto.Facility.Types.ModelType.Mtidle, partner.playerData.uid, 0,
            _ => WaittingInviteBox.ShowBox(() => GameService.Instance.OnSendCSFacilityCancel(FacilityType.Tboat, boat.ID)),
            (code, _) =>
            {
                ShowRefusal(code);
                // Another crew has taken the boat. Close its booking window, so that the player can choose another boat.
                if (code == BoatTakenCode) CloseGamePopView();
            });
    }

    private static void ShowRefusal(string errorCode)
    {
        // Two codes have their own text here. The others go to RefusalTexts, together with a
        // general failure message.
        if (errorCode == BoatTakenCode) Util.ShowFlyText("该设施已被其他玩家使用");
        else if (errorCode == "OBE-322") Util.ShowFlyText(SceneParkController.FacilityTypeToName(FacilityType.Tboat) + "活动暂未开放");
        else RefusalTexts.ShowInviteeRefusal(errorCode, "邀请失败，请重试");
    }
}
