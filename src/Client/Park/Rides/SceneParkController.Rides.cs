using DefProto;
using Choice = Client.UIMsgSecondaryBtnItem.SecondaryItemData;

namespace Client;

/// <summary>Methods that all rides use, for example to look up their prices, or to ask whether the player wants to ride.</summary>
public sealed partial class SceneParkController
{
    /// <summary>The server's error code when all seats of a ride are taken.</summary>
    private const string AllSeatsTakenCode = "OBE-310";

    public static string FacilityTypeToName(FacilityType type) => TableManager.Instance.GetFacilityByID((int)type)?.Fname ?? "";

    /// <summary>Returns a ride's prices for one and for two players. The defaults are used if the prices are unknown.</summary>
    internal static (int Single, int Pair) FindPrices(FacilityType type, int defaultSingle, int defaultPair = 0)
    {
        if (ParkDataManager.Instance.GetFacilityPrice(type) is { } known) return (known.SinglePrice, known.CouplePrice);
        return TableManager.Instance.GetFacilityByID((int)type) is { } row
            ? (row.SinglePrice, row.DoublePrice) : (defaultSingle, defaultPair);
    }

    /// <summary>Asks whether the player wants to ride. The player can't move until they answer.</summary>
    /// <param name="onDeclined">Runs if the player doesn't choose anything.</param>
    internal static void AskToRide(FacilityType type, string question, Action? onDeclined, params List<Choice> choices)
    {
        var dialog = UIManager.Instance.ShowSecondaryConfirm(
            "", question, choices, choices.Count > 1 ? UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue : UIMsgSecondaryConfirm.ShowBtnEnum.Blue,
            onDeclined);
        if (dialog is not null)
        {
            GameManager.Instance.BeginTask(dialog);
            CloseWhenInvited(dialog, type);
        }
        // In usage reports, the second letter is a capital, too, as in "TFerrisWheel".
        var name = type.ToString();
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", $"park_T{char.ToUpperInvariant(name[1])}{name[2..]}"));
        EventDispatcher.Instance.DispatchEvent(EventType.ParkGuideFacilityState, type, ParkGuide.Types.FacilityRecordType.FrtOpen);
    }

    /// <summary>Closes a question about a ride when the player is invited to the same ride.</summary>
    internal static void CloseWhenInvited(UIPopWindow question, params FacilityType[] types) =>
        AutoClose.When(question, () => types.Any(HasInvitationTo));

    private static bool HasInvitationTo(FacilityType type) => type == FacilityType.Tparkour
        ? GameManager.Instance.IsQuestionWaiting<SCGameTeamInvitePush>(_ => true)
        : GameManager.Instance.IsQuestionWaiting<SCFacilityInvitePush>(push => push.Type == type && !push.IsCasual);

    /// <summary>Creates a button that shows a price. Players who can't pay are offered coins instead.</summary>
    /// <param name="sign">The multiplication sign in front of the price: "X" or "x".</param>
    internal static Choice CreatePaidChoice(string text, string sign, int price, string source, Action? onCannotPay, Action onChosen) =>
        new()
    {
        BtnTxtInfo = text,
        showEnum = UIMsgSecondaryBtnItem.ShowExpenditureEnum.Gold,
        ExpenditureTxtInfo = FormatPrice(sign, price),
        OnBtnClickAction = () =>
        {
            if (RechargeManager.Instance.CheckCoinAndrRecharge(price, source)) onCannotPay?.Invoke();
            else onChosen();
        },
    };

    internal static string FormatPrice(string sign, int price) => price < 1 ? "免费" : sign + price.ToString();

    internal static void TrackPlay(FacilityType type, int price, params ReadOnlySpan<(string Key, string Value)> extraValues)
    {
        var report = new Dictionary<string, string> { ["game_type"] = type.ToString(), ["cost"] = price.ToString() };
        foreach (var (key, value) in extraValues) report[key] = value;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_PARK_PLAY, report);
    }
}
