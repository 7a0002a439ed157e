/*
 * Names the events that drive the puzzle's scene, where SceneEliminateController listens to the
 * four eliminate names, each with its own argument type.
 */
namespace Client;

/// <summary>Event names for the matching puzzle.</summary>
public static partial class EventType
{
    public const string TpuzzleInvite = "tpuzzle_invite";
    public const string EliminateInfoUpdate = "eliminate_info_update";
    public const string EliminateActionUpdate = "eliminate_action_update";
    public const string EliminateLevelUpdate = "eliminate_level_update";
    public const string EliminatePickUpCompleted = "eliminate_pick_up_completed";
}
