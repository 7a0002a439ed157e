/*
 * Defines the string keys under which match-three events pass through EventDispatcher. GameService
 * raises the server's pushes under these keys, and OrientationListener uses two of them for the
 * window's shape. The strings follow no uniform pattern, so senders and listeners should share the
 * constant instead of typing the text.
 */
namespace Client;

/// <summary>Events of the match-three game.</summary>
public static partial class EventType
{
    /// <summary>
    /// GameService passes the server's message along as the argument of this event.
    /// </summary>
    public const string OnSCMatchThreeInfoPush = "subgame_match_three_info_push";
    public const string OnSCMatchThreeInfoInit = "subgame_match_three_info_init";
    public const string OnSCMatchThreeInfoUpdate = "subgame_match_three_info_update";
    /// <summary>
    /// The value lacks the "_push" ending that the constant's name suggests.
    /// </summary>
    public const string OnSCMatchThreeOperationPush = "subgame_match_three_operation";
    public const string MatchThreeDestroyPos = "subgame_match_three_destroy_pos";
    public const string OnSCMatchThreeTurnPush = "subgame_match_three_turn_push";
    public const string OnSCMatchThreeTurnUpdate = "subgame_match_three_turn_update";
    public const string OnMatchThreeStepUpdate = "subgame_match_three_step_update";
    public const string OnSCMatchThreeEliminatePush = "subgame_match_three_eliminate_push";
    public const string OnSCMatchThreeOperationEndPush = "subgame_match_three_operation_end_push";
    public const string OnSCMatchThreeAgainPush = "subgame_match_three_again_push";
    public const string MatchThreeModeSwitchChange = "match_three_mode_switch_change";
    public const string SubGameEliminateGiftShowGift = "subgame_eliminate_show_gift";
    /// <summary>
    /// Raised without an argument, after the server has answered a removal that earned an extra
    /// move.
    /// </summary>
    public const string MatchThreeModeAddStep = "match_three_mode_add_step";
    public const string MatchThreeHandTip = "match_three_hand_tip";
    public const string SubGameEliminateGiftClose = "subgame_eliminate_gift_close";
    /// <summary>
    /// Carries the new ScreenOrientation. The capitals are part of the value.
    /// </summary>
    public const string SubGameEliminateOrientationChanged = "subgame_eliminate_Orientation_Changed";
    /// <summary>
    /// Makes OrientationListener announce the orientation again on its next frame.
    /// </summary>
    public const string SubGameEliminateLevelManagerEnterGame = "subgame_eliminate_LevelManager_EnterGame";
    public const string SubGameEliminateLevelManagerLevelLoaded = "subgame_eliminate_LevelManager_LevelLoaded";
    public const string SubGameEliminateLevelManagerLevelTurnEnd = "subgame_eliminate_LevelManager_TurnEnd";
    public const string SubGameEliminateInputHandlerDown = "subgame_eliminate_InputHandler_Down";
    public const string SubGameEliminateInputHandlerMove = "subgame_eliminate_InputHandler_Move";
    public const string SubGameEliminateInputHandlerUp = "subgame_eliminate_InputHandler_Up";
    public const string SubGameEliminateInputHandlerDownRight = "subgame_eliminate_InputHandler_DownRight";
}
