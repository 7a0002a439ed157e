/*
 * Holds the keys under which EventDispatcher connects senders with listeners. Two events with the
 * same text would reach each other's listeners, so each value must stay unique. The key says
 * nothing about the arguments; sender and listener have to agree on them.
 */
namespace Client;

/// <summary>Event names for lobbies, teams and the ranked mode.</summary>
public static partial class EventType
{
    public const string GroupInfoPush = "match_group_info_push";
    public const string GroupDeletePush = "match_group_delete_push";
    /// <summary>
    /// Carries an SCMatchStatePush, which starts or stops the search timer in UIMatchModel.
    /// </summary>
    public const string MatchStateUpdate = "match_state_update";
    public const string MatchModelShowBtnEnum = "match_model_show_btn_enum";
    /// <summary>
    /// Carries an int, the countdown in seconds; 0 stops it.
    /// </summary>
    public const string MatchModelCancelTime = "match_model_cancel_time";
    public const string UIWaitingBoxCommonClose = "ui_waiting_box_common_close";
    public const string CommonTeamUpdate = "common_team_info_update";
    public const string CommonTeamInvite = "common_team_invite";
    public const string CommonTeamInviteReply = "commont_team_invite_reply";
    /// <summary>
    /// Carries no arguments. Listeners read the new state from FormTeamDataManager, which sends
    /// this after updating its fields.
    /// </summary>
    public const string FormTeamDataUpdate = "form_team_data_update";
    public const string FormTeamHeadIconLoad = "form_team_head_icon_load";
    public const string GameHousePlayerRejoinedVoiceRoom = "game_house_player_rejoined_voice_room";
    public const string SubGamePlayerJoinScene = "sub_game_player_join_scene";
    public const string SubGamePlayerExitScene = "sub_game_player_exit_scene";
    public const string SubGameQualifyingGamePush = "subgame_qualifying_game_push";
    public const string SubGameScratchCardsBagPush = "subgame_scratch_cards_bag_push";
    public const string SubGameScratchCardPush = "subgame_scratch_card_push";
    public const string SubGameGameScratchScratchPush = "subgame_scratch_scratch_push";
    public const string SubGameGameScratchClaimPush = "subgame_scratch_claim_push";
}
