/*
 * Reports each entry into the start trigger to the park guide and to tracking.
 */
namespace Client;

/// <summary>Notices when the player starts the park's jumping course.</summary>
public sealed class ParkJumpChallengeEnterCheck : Component, ITriggerListener
{
    public void OnTriggerEnter(Collider other)
    {
        // Other objects can touch the trigger too, and they must not count as a start.
        if (other.Object.GetBelow<SelfPlayer>() is null) return;
        EventDispatcher.Instance.DispatchEvent(
            EventType.ParkGuideFacilityState, FacilityType.Tmaze, DefProto.ParkGuide.Types.FacilityRecordType.FrtOpen);
        SceneParkController.TrackJumpChallenge("_start");
    }
}
