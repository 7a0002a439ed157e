using DefProto;

namespace Client;

/// <summary>Asks the player whether they want to play at a basketball machine, and starts the game.</summary>
public sealed partial class BasketballMachine
{
    private const string MachineTakenText = "当前投篮机有玩家在玩";
    private const float HintTime = 2;

    /// <summary>The price that the player was last asked to pay, in coins.</summary>
    [NotASetting]
    public int Price { get; private set; }

    private static string Uname => SceneParkController.FacilityTypeToName(FacilityType.TbasketballMachine);

    public void OnClick()
    {
        // Ignore clicks during a game, because a click beside the throw button can hit the next machine.
        if (ParkDataManager.Instance.CurrentFacilityState == FacilityType.TbasketballMachine) return;
        if (ParkDataManager.Instance.GetBasketballMachineUid(localId) != 0)
        {
            Util.ShowFlyText(MachineTakenText, HintTime);
            GameService.Instance.WaitForRide(FacilityType.TbasketballMachine, ServerId);
            return;
        }
        Price = SceneParkController.FindPrices(FacilityType.TbasketballMachine, Price).Single;
        var question = Price == 0 ? "是否玩一次" + Uname : $"是否花费{Price.ToString()}金币玩一次{Uname}";
        UIManager.Instance.ShowSecondaryConfirm(
            "", question, [SceneParkController.CreatePaidChoice("我要玩", "X", Price, "basketball_machine", () => { }, StartGame)],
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
        (_, _) => Util.ShowFlyText(MachineTakenText, HintTime));
}
