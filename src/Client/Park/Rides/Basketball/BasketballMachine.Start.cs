using DefProto;

namespace Client;

/// <summary>How a game begins.</summary>
public sealed partial class BasketballMachine
{
    private const string IsTaken = "当前投篮机有玩家在玩";
    private const float HintTime = 2;

    /// <summary>What the last question asked for.</summary>
    [NotASetting]
    public int Price { get; private set; }

    private static string Uname => SceneParkController.FacilityTypeToName(FacilityType.TbasketballMachine);

    public void OnClick()
    {
        // The next machine lies behind the button to throw.
        if (ParkDataManager.Instance.CurrentFacilityState == FacilityType.TbasketballMachine) return;
        if (ParkDataManager.Instance.GetBasketballMachineUid(localId) != 0)
        {
            Util.ShowFlyText(IsTaken, HintTime);
            return;
        }
        Price = SceneParkController.FindPrices(FacilityType.TbasketballMachine, Price).Single;
        var question = Price == 0 ? "是否玩一次" + Uname : $"是否花费{Price.ToString()}金币玩一次{Uname}";
        UIManager.Instance.ShowSecondaryConfirm(
            "", question, [SceneParkController.Offer("我要玩", "X", Price, "basketball_machine", () => { }, StartGame)],
            UIMsgSecondaryConfirm.ShowBtnEnum.Blue);
        EventDispatcher.Instance.DispatchEvent(
            EventType.ParkGuideFacilityState, FacilityType.TbasketballMachine, ParkGuide.Types.FacilityRecordType.FrtOpen);
    }

    private void StartGame() => GameService.Instance.OnSendCSFacilityStart(
        FacilityType.TbasketballMachine, ServerId, ModelType.Mtidle, 0, 0,
        reply =>
        {
            SpeedUp = reply.BasketballSpeedUp;
            SceneParkController.TrackPlay(FacilityType.TbasketballMachine, Price);
        },
        (_, _) => Util.ShowFlyText(IsTaken, HintTime));
}
