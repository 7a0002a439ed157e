/*
 * Offers the player a paid ride on the drop tower. Entering the tower's zone runs
 * QueryPlayMegaDrop, which turns away players who can't interact or find no free seat, and asks
 * the others. Agreeing leads to PlayMegaDrop, which sends the start request; declining, being
 * unable to pay or a failed request pushes the player out.
 */
namespace Client;

public sealed partial class SceneParkController
{
    /// <summary>
    /// The price last looked up. It is the fallback for the next lookup, and the cost reported once
    /// the ride starts.
    /// </summary>
    private int megaDropPrice;

    public ParkMegaDrop? MegaDrop => field.IsAlive() ? field : field = World.Current.FindFirst<ParkMegaDrop>();

    public bool IsPlayingMegaDrop => MegaDrop is { IsSelfPlaying: true };

    [Zone("ParkMegaDropCollider")]
    public void QueryPlayMegaDrop(SelfPlayer selfPlayer, Collider zone)
    {
        if (MegaDrop is not { } tower) return;
        if (!selfPlayer.CheckSelfCanInteractable())
        {
            tower.PushPlayerOut(selfPlayer);
            return;
        }
        if (tower.ChairSlotFull())
        {
            TurnAwayFromFullRide(tower, selfPlayer);
            return;
        }
        megaDropPrice = FindPrices(FacilityType.TturboDrop, megaDropPrice).Single;
        AskToRide(
            FacilityType.TturboDrop, "是否找点刺激？", LeaveTower,
            CreatePaidChoice("出发！", "x", megaDropPrice, "MegaDrop", LeaveTower, () => PlayMegaDrop(selfPlayer)));

        void LeaveTower() => tower.PushPlayerOut(selfPlayer);
    }

    public void PlayMegaDrop(SelfPlayer selfPlayer)
    {
        if (MegaDrop is not { } tower) return;
        GameService.Instance.OnSendCSFacilityStart(
            FacilityType.TturboDrop, tower.MachineID, ModelType.Mtidle, 0, tower.GetUnusedSitId(),
            _ => TrackPlay(FacilityType.TturboDrop, megaDropPrice),
            (code, _) =>
            {
                // Seats can fill up while the question is open, so a full ride is handled here
                // again.
                if (code == AllSeatsTakenCode) TurnAwayFromFullRide(tower, selfPlayer);
                else tower.PushPlayerOut(selfPlayer);
            });
    }

    private static void TurnAwayFromFullRide(ParkMegaDrop tower, SelfPlayer selfPlayer)
    {
        tower.PushPlayerOut(selfPlayer);
        Util.ShowFlyText(FacilityTypeToName(FacilityType.TturboDrop) + "当前没有空位");
    }
}
