/*
 * Names the events that link the server's gobang pushes to the game. GameService dispatches the
 * four Push names when messages arrive, and SubGameGobang dispatches the two Update names after it
 * has changed its state.
 */
namespace Client;

/// <summary>Event names for the gobang mini-game.</summary>
public static partial class EventType
{
    public const string SubGameGobangInfoPush = "subgame_gobang_info_push";
    public const string SubGameGobangPiecePush = "subgame_gobang_piece_push";
    public const string SubGameGobangAgainPush = "subgame_gobang_again_push";
    public const string SubGameGobangInfoUpdate = "subgame_gobang_info_update";
    public const string SubGameGobangPieceUpdate = "subgame_gobang_piece_update";
    public const string SubGameGobangExitPush = "subgame_gobang_exit_push";
    public const string SubGameGobangAnimatorEnd = "subgame_gobang_animator_end";
}
