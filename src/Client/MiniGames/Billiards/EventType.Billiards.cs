/*
 * Holds the keys under which billiards code sends and receives events through EventDispatcher.
 * GameService dispatches several of them when a server message arrives, and components such as
 * GameControllerTarnby listen for them. A key doesn't say what its event carries, so a sender and
 * its listeners have to agree on the payload type.
 */
namespace Client;

/// <summary>Names of the events in billiards.</summary>
public static partial class EventType
{
    public const string CueShotPowerUpdate = "cue_shot_power_update";
    public const string BilliardGameDataPush = "billiard_game_data_push";
    public const string BilliardGameEnd = "billiard_game_end";
    public const string BilliardCustomBroadcast = "billiard_custom_broadcast";
    public const string BilliardBallsUpdatePush = "billiard_balls_update_push";
    public const string BilliardBallsUpdate = "billiard_balls_update";
    public const string BilliardRoundUpdate = "billiard_round_update";
    public const string BilliardRoundStart = "billiard_round_start";
    public const string BilliardRoundShot = "billiard_round_shot";
    public const string BilliardRoundEnd = "billiard_round_end";
    public const string BilliardTeamCueShopCurrentView = "billiard_team_cue_shop_current_view";
    public const string BilliardTeamCurrentUsingCue = "billiard_team_current_using_cue";
    public const string BilliardTeamUpdateOwnCues = "billiard_team_update_own_cues";
    public const string BilliardTeamRecvCue = "billiard_team_recv_cue";
    /// <summary>
    /// Carries the whole SCBilliardsGiftInfoPush, because GameControllerTarnby needs the player,
    /// the gift type and the remaining uses.
    /// </summary>
    public const string BilliardGiftInfoPush = "billiard_gift_info_push";
    public const string BilliardCanLeavePush = "billiard_can_leave_push";
    public const string BilliardOperatorChange = "billiard_operator_change";
    /// <summary>
    /// Carries just the player's uid, not the server message.
    /// </summary>
    public const string BilliardPlayerOnlinePush = "billiard_player_online_push";
    /// <summary>
    /// GameControllerTarnby expects a long uid and looks for the portrait with that uid.
    /// </summary>
    public const string BilliardPlayerJoinGame = "billiard_player_join_game";
    public const string BilliardPlayerLeaveGame = "billiard_player_leave_game";
    public const string BilliardMatchModeSwitchChange = "billiard_match_mode_switch_change";
    public const string BilliardLeaderChangePush = "billiard_leader_change_push";
}
