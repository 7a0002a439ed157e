/*
 * Finds the jumping course, claims its goblet and tracks how it is played. The goblet disappears
 * here only after the server's consent, and ParkJumpChallenge shows it again on a later state
 * update.
 */
namespace Client;

public sealed partial class SceneParkController
{
    /// <summary>
    /// Searches the world only when the remembered course is no longer alive. The result is null
    /// where there is no course.
    /// </summary>
    public ParkJumpChallenge? JumpChallenge => field.IsAlive() ? field : field = World.Current.FindFirst<ParkJumpChallenge>();

    /// <summary>Claims the goblet when the player reaches the end of the jumping course. The server decides whether they get it.</summary>
    [Zone("ParkChallengeCollider")]
    public void GainChallengeReward(SelfPlayer selfPlayer, Collider goblet)
    {
        if (JumpChallenge is not { } course) return;
        GameService.Instance.OnSendCSFacilityChallengeReward(course.MachineID, _ =>
        {
            // The player or the course may be gone by the time the answer arrives, so each is
            // checked separately.
            if (selfPlayer.IsAlive()) selfPlayer.ShowChallengeCupEffect();
            if (course.IsAlive()) course.SetGobletState(false);
            EventDispatcher.Instance.DispatchEvent(
                EventType.ParkGuideFacilityState, FacilityType.Tmaze, DefProto.ParkGuide.Types.FacilityRecordType.FrtPlayed);
            TrackJumpChallenge("_success");
        });
    }

    /// <summary>
    /// Appends the suffix to the type's name, so "_start" gives "Tmaze_start".
    /// </summary>
    internal static void TrackJumpChallenge(string eventSuffix) => TrackPointManager.TrackPoint(
        TrackPointManager.EVENT_PARK_PLAY, ("game_type", FacilityType.Tmaze + eventSuffix), ("cost", "0"));
}
