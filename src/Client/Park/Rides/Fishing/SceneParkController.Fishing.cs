/*
 * Asks the player to pay for fishing and, from the dialog's choice, requests the rod from the
 * server. QueryPlayFishing stores the price in fishingPrice, which the dialog shows and
 * RequestFishing reports to tracking once the server has accepted.
 */
namespace Client;

public sealed partial class SceneParkController
{
    private const string RodTakenText = "钓竿正在使用中...";

    private int fishingPrice;

    public static string fishingName => FacilityTypeToName(FacilityType.Tfishing);

    /// <summary>The price for fishing that the player was last asked to pay, in coins.</summary>
    public int FishingPrice => fishingPrice;

    public void QueryPlayFishing(SelfPlayer selfPlayer, ParkFishing pier)
    {
        // A rod in use leads to no dialog. The player sees a text, and the server learns that they
        // are waiting.
        if (!pier.IsIdle)
        {
            Util.ShowFlyText(RodTakenText);
            GameService.Instance.WaitForRide(FacilityType.Tfishing, pier.MachineID);
            return;
        }
        fishingPrice = FindPrices(FacilityType.Tfishing, fishingPrice).Single;
        AskToRide(
            FacilityType.Tfishing, $"您是否想要来次{fishingName}？", null,
            CreatePaidChoice("看我的！", "X", fishingPrice, "fishing", null, () => RequestFishing(pier)));
    }

    private void RequestFishing(ParkFishing pier) => GameService.Instance.OnSendCSFacilityStart(
        FacilityType.Tfishing, pier.MachineID, ModelType.Mtidle, 0, 0,
        _ => TrackPlay(FacilityType.Tfishing, fishingPrice),
        (code, _) =>
        {
            // Someone else can take the rod while the dialog is open, so the server's refusal
            // needs the same text as the check before it.
            if (code == "OBE-322") Util.ShowFlyText(fishingName + "活动暂未开放");
            else if (code == AllSeatsTakenCode) Util.ShowFlyText(RodTakenText);
        });
}
