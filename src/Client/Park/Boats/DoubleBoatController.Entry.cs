using TimeSlot = DefProto.FacilityData.Types.TimeSlot;

namespace Client;

/// <summary>Asking for a boat: when it sails, what it costs, and with whom.</summary>
public sealed partial class DoubleBoatController
{
    private const float HintTime = 2;
    private const int UsualPrice = 50;
    private const string Taken = "OBE-310";

    private UIMatchGame? gamePopView;

    public static int Price => SceneParkController.FindPrices(FacilityType.Tboat, 0, UsualPrice).Pair;

    public void QueryPlayDoubleBoat(Boat boat)
    {
        if (boat.IsBoating)
        {
            TellRefusal(Taken);
            return;
        }
        var name = SceneParkController.FacilityTypeToName(FacilityType.Tboat);
        var closed = WhyClosed(ParkDataManager.Instance.BoatOpenTimes, World.Current.Time.Provider.GetLocalNow().DateTime);
        var price = Price;
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourMatchGame, Hold, new UIMatchGame.MatchGameArg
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
                    ExpenditureTxtInfo = SceneParkController.PriceText("X", price),
                    OnClickAction = () => ChoosePartner(boat, price),
                },
            ],
            ImageInfos = [.. Enumerable.Range(1, 4).Select(page => $"UI/Boat/BigTextures/img_explain_boat{page}")],
            CloseAction = CloseGamePopView,
        });
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "boat"));
        EventDispatcher.Instance.DispatchEvent(
            EventType.ParkGuideFacilityState, FacilityType.Tboat, DefProto.ParkGuide.Types.FacilityRecordType.FrtOpen);

        void Hold(UIPopWindow window)
        {
            gamePopView = (UIMatchGame)window;
            GameManager.Instance.BeginTask(window);
            SceneParkController.EndWhenInvited(window, FacilityType.Tboat);
        }
    }

    public void CloseGamePopView()
    {
        if (gamePopView.IsAlive()) gamePopView.Close();
        gamePopView = null;
    }

    /// <summary>Why no boat sails at a time of the day; none when one does.</summary>
    internal static string? WhyClosed(IReadOnlyList<TimeSlot> slots, DateTime time)
    {
        if (GetAllTime(slots) == TimeSpan.Zero) return "暂未开放";
        return IsTimeInTimeSlot(slots, time) ? null : $"{slots[0].Begin} 之后开放";
    }

    private static TimeSpan GetAllTime(IEnumerable<TimeSlot> slots) =>
        slots.Aggregate(TimeSpan.Zero, (all, slot) => all + (Read(slot.End) - Read(slot.Begin)).Duration());

    /// <summary>A slot that ends before it begins runs past midnight.</summary>
    private static bool IsTimeInTimeSlot(IEnumerable<TimeSlot> slots, DateTime time) => slots.Any(slot =>
    {
        var (begin, end, now) = (Read(slot.Begin), Read(slot.End), time.TimeOfDay);
        return begin > end ? now > begin || now < end : now > begin && now < end;
    });

    private static TimeSpan Read(string time) => TimeSpan.TryParse(time, out var read) ? read : TimeSpan.Zero;

    private void ChoosePartner(Boat boat, int price)
    {
        if (!VoiceRoomManager.Instance.IsInVoiceMainRoom)
        {
            Util.ShowFlyText("加入语音后才能邀请同伴哦" + RidePartner.HowToMeet, HintTime);
            CloseGamePopView();
            return;
        }
        if (RechargeManager.Instance.CheckCoinAndrRecharge(price, "boating")) return;
        UIManager.Instance.OpenPopWindow(UIDef.UIFriendList, args: new UIFriendListController.UIFriendArg
        {
            PlayerList = ParkDataManager.Instance.GetVoiceRoomPlayersId(),
            SelectPlayersDelegate = chosen => Invite(boat, chosen),
        });
    }

    private void Invite(Boat boat, List<long>? chosen)
    {
        if (RidePartner.Find(chosen) is not { } partner) return;
        GameService.Instance.OnSendCSFacilityStart(
            FacilityType.Tboat, boat.ID, DefProto.Facility.Types.ModelType.Mtidle, partner.playerData.uid, 0,
            _ => WaittingInviteBox.ShowBox(() => GameService.Instance.OnSendCSFacilityCancel(FacilityType.Tboat, boat.ID)),
            (code, _) =>
            {
                TellRefusal(code);
                // That boat is at sea; others lie at the pier.
                if (code == Taken) CloseGamePopView();
            });
    }

    private static void TellRefusal(string code)
    {
        if (code == Taken) Util.ShowFlyText("该设施已被其他玩家使用");
        else if (code == "OBE-322") Util.ShowFlyText(SceneParkController.FacilityTypeToName(FacilityType.Tboat) + "活动暂未开放");
        else RefusalTexts.TellOfGuest(code, "邀请失败，请重试");
    }
}
