/*
 * Links park events, the server and the stamp tip. Init must run first, because it registers both
 * handlers. One handler reports a visit through GameService, and the other opens the tip when
 * ParkDataManager finds a changed clause state in the server's data.
 */
using DefProto;
using Stamp = DefProto.ParkGuide.Types.FacilityRecordType;

namespace Client;

/// <summary>Tells the server which rides the player has visited or used, and shows the stamps that they earn.</summary>
public sealed class ParkGuideController : Singleton<ParkGuideController>, IOnClear
{
    private const int TipTime = 3000;

    public void Init()
    {
        // Lets Init run again without handling each event twice.
        EventDispatcher.RemoveListenersOf(this);
        EventDispatcher.Instance.AddListener<FacilityType, Stamp>(EventType.ParkGuideFacilityState, UpdateParkGuideFacilityState);
        EventDispatcher.Instance.AddListener<ParkGuideClause, ParkGuideClause>(EventType.ParkGuideChangeState, OnParkGuideChangeState);
    }

    public void UpdateParkGuideFacilityState(FacilityType facilityType, Stamp recordType)
    {
        // Only a record higher than the known one is sent, so repeating a visit causes no request.
        if (ParkDataManager.Instance.GetParkGuideFacilityState(facilityType) < recordType)
            GameService.Instance.ParkGuideFacility(facilityType, recordType);
    }

    public void OnParkGuideChangeState(ParkGuideClause oldClause, ParkGuideClause newClause)
    {
        if (newClause.State is not (Stamp.FrtOpen or Stamp.FrtPlayed)) return;
        var isPlayed = newClause.State == Stamp.FrtPlayed;
        // A change from FrtIdle straight to FrtPlayed sets both stamps. From FrtOpen to FrtPlayed
        // only the golden one is set, and on reaching FrtOpen only the silver one.
        UIParkGuideConcludeTip.OnOpenParkGuideTip(new UIParkGuideConcludeTip.UIParkGuideTipData
        {
            Titile = newClause.Title,
            IsSilverStamp = !isPlayed || oldClause.State == Stamp.FrtIdle,
            IsGoldenStamp = isPlayed,
        }, TipTime);
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_PARK_GUIDE_GET, ("guide_id", newClause.GuideId), ("get_type", isPlayed ? "2" : "1"));
    }
}
