/*
 * Holds the keys that connect senders and listeners of park events through EventDispatcher. A
 * listener registers under a key with the payload types it expects, so a change of payload has to
 * be made on both sides. The values are compile-time constants because attributes such as Rides
 * take them as arguments.
 */
namespace Client;

/// <summary>Event names for the rides and games in the park.</summary>
public static partial class EventType
{
    /// <summary>
    /// Carries two FacilityType values, the current ride first and the previous one second. They
    /// have the same type, so the compiler won't notice if they are swapped.
    /// </summary>
    public const string ParkFacilityUpdate = "park_facility_update";
    public const string ParkTrainStationStateUpdate = "park_trains_station_state_update";
    public const string BasketballMachineShot = "park_basketballmachine_shot";
    public const string BasketballMachinePlayed = "park_basketballmachine_played";
    public const string BasketballMachineBestChange = "park_basketballmachine_best_change";
    public const string AirDropNewPlane = "park_airdrop_new_plane";
    public const string AirDropOpenBox = "park_airdrop_open_box";
    /// <summary>
    /// Carries a dictionary of FerrisWheelState by building ID.
    /// </summary>
    public const string ParkFerrisWheelStateUpdate = "park_ferris_wheel_state_update";
    /// <summary>
    /// Carries a dictionary of FishingState by machine ID, in which a pier looks up its own entry.
    /// </summary>
    public const string ParkFishingsStateUpdate = "park_fishings_state_update";
    public const string ParkCarouselsStateUpdate = "park_carousels_state_update";
    public const string ParkTurboDropStateUpdate = "park_turbo_drop_state_update";
    public const string ParkPopUpBucketStateUpdate = "park_pop_up_bucket_state_update";
    public const string ParkPopUpBucketSelfStateUpdate = "park_pop_up_bucket_self_state_update";
    public const string ParkPopUpBucketAnimationCompleted = "park_pop_up_bucket_animation_completed";
    public const string ParkBenchesStateUpdate = "park_benches_state_update";
    public const string ParkMazeStateUpdate = "park_maze_state_update";
    public const string ParkTrainStationInvite = "park_train_station_invite";
    public const string ParkTrainStationInviteAgree = "park_train_station_invite_agree";
    public const string ParkFerrisWheelInvite = "park_ferris_wheel_invite";
    public const string ParkPopUpBucketInvite = "park_pop_up_bucket_invite";
    public const string ParkTrainStationInviteReply = "park_train_station_invite_reply";
    /// <summary>
    /// Carries the SCFacilityReplyPush with the invitee's answer, whether they agreed or not.
    /// </summary>
    public const string ParkFerrisWheelInviteReply = "park_ferris_wheel_invite_reply";
    /// <summary>
    /// The capital R is part of the key, so use the constant instead of typing the text.
    /// </summary>
    public const string ParkPopUpBucketInviteReply = "park_pop_up_bucket_invite_Reply";
    public const string ParkPopUpBucketItemClick = "park_pop_up_bucket_item_click";
    public const string ParkGobangStateUpdate = "park_gobang_state_update";
    public const string ParkGobangChessmanUpdate = "park_gobang_chessman_update";
    public const string ParkCannonStateUpdate = "park_cannon_state_update";
    public const string ParkCannonFire = "park_cannon_fire";
}
