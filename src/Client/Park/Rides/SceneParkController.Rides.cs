using DefProto;
using Choice = Client.UIMsgSecondaryBtnItem.SecondaryItemData;

namespace Client;

/// <summary>What all rides have in common: their names and prices, and how the player is asked before they get on.</summary>
public sealed partial class SceneParkController
{
    /// <summary>So the server says that somebody else was quicker.</summary>
    private const string AllTaken = "OBE-310";

    public static string FacilityTypeToName(FacilityType type) => TableManager.Instance.GetFacilityByID((int)type)?.Fname ?? "";

    /// <summary>What a ride costs alone and for two: as the server says, else by the table, else as before.</summary>
    internal static (int Single, int Pair) FindPrices(FacilityType type, int single, int pair = 0)
    {
        if (ParkDataManager.Instance.GetFacilityPrice(type) is { } known) return (known.SinglePrice, known.CouplePrice);
        return TableManager.Instance.GetFacilityByID((int)type) is { } row ? (row.SinglePrice, row.DoublePrice) : (single, pair);
    }

    /// <summary>Asks whether the player wants to ride; the question holds them until it is answered.</summary>
    /// <param name="undo">Runs when they decide for nothing.</param>
    internal static void AskToRide(FacilityType type, string question, Action? undo, params List<Choice> choices)
    {
        var dialog = UIManager.Instance.ShowSecondaryConfirm(
            "", question, choices, choices.Count > 1 ? UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue : UIMsgSecondaryConfirm.ShowBtnEnum.Blue,
            undo);
        if (dialog is not null)
        {
            GameManager.Instance.BeginTask(dialog);
            EndWhenInvited(dialog, type);
        }
        // The kinds' names, as reports have them, have a capital after the first letter.
        var name = type.ToString();
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", $"park_T{char.ToUpperInvariant(name[1])}{name[2..]}"));
        EventDispatcher.Instance.DispatchEvent(EventType.ParkGuideFacilityState, type, ParkGuide.Types.FacilityRecordType.FrtOpen);
    }

    /// <summary>
    /// Who is still making up their mind gives way to a friend who asks them along on the same: two who walk up together are both asked,
    /// and one of them is quicker.
    /// </summary>
    internal static void EndWhenInvited(UIPopWindow choice, params FacilityType[] types) =>
        AutoClose.When(choice, () => types.Any(IsInvited));

    private static bool IsInvited(FacilityType type) => type == FacilityType.Tparkour
        ? GameManager.Instance.Waits<SCGameTeamInvitePush>(_ => true)
        : GameManager.Instance.Waits<SCFacilityInvitePush>(push => push.Type == type && !push.IsCasual);

    /// <summary>A button that costs something. Who can't pay is offered coins, and <paramref name="undo"/> runs.</summary>
    /// <param name="times">What stands before the price: "X" or "x".</param>
    internal static Choice Offer(string text, string times, int price, string source, Action? undo, Action go) => new()
    {
        BtnTxtInfo = text,
        showEnum = UIMsgSecondaryBtnItem.ShowExpenditureEnum.Gold,
        ExpenditureTxtInfo = PriceText(times, price),
        OnBtnClickAction = () =>
        {
            if (RechargeManager.Instance.CheckCoinAndrRecharge(price, source)) undo?.Invoke();
            else go();
        },
    };

    internal static string PriceText(string times, int price) => price < 1 ? "免费" : times + price.ToString();

    internal static void TrackPlay(FacilityType type, int price, params ReadOnlySpan<(string Key, string Value)> more)
    {
        var report = new Dictionary<string, string> { ["game_type"] = type.ToString(), ["cost"] = price.ToString() };
        foreach (var (key, value) in more) report[key] = value;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_PARK_PLAY, report);
    }
}
