/*
 * Sends the guide book's requests and receives its updates. The requests go through Ask, which
 * gets a callback for the reply, while pushed contents go to ParkDataManager to be merged.
 */
using DefProto;

namespace GameServer;

/// <summary>Loads the guide book from the server, reports visited rides and claims prizes.</summary>
public sealed partial class GameService
{
    /// <summary>
    /// Passes on null if the reply has no Info, so the callback has to check for it.
    /// </summary>
    public void FetchParkGuide(Action<ParkGuide.Types.Info?> succ) =>
        Ask<SCParkGuideInfo>("game.parkguide.info", new CSParkGuideInfo(), reply => succ(reply.Info));

    public void ParkGuideFacility(FacilityType facilityType, ParkGuide.Types.FacilityRecordType typ, Action? succ = null) =>
        Ask<SCParkGuideFacility>(
            "game.parkguide.facility", new CSParkGuideFacility { FacilityType = facilityType, Typ = typ }, _ => succ?.Invoke());

    public void ParkGuideFacilityTaskClaim(int taskId, int avatarId, Action? succ = null) =>
        Ask<SCParkGuideTaskClaim>(
            "game.parkguide.taskClaim", new CSParkGuideTaskClaim { TaskId = taskId, RewardSkinId = avatarId }, _ => succ?.Invoke());

    [Push("game.parkguide.info_push")]
    private void OnParkGuidePush(SCParkGuideInfoPush push)
    {
        // UpdateParkGuideData ignores this until PrepareParkGuide has been called.
        if (push.Info is { } info) ParkDataManager.Instance.UpdateParkGuideData(info);
    }
}
