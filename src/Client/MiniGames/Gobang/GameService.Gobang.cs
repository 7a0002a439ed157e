/*
 * Sends the player's gobang moves and answers about another round to the server, and passes the
 * server's gobang pushes on as events. SubGameGobang listens to these events and keeps the state
 * of the round.
 */
using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    /// <summary>
    /// The reply goes only to the callbacks. SubGameGobang adds the piece to its state when a piece
    /// push or an info push arrives.
    /// </summary>
    public void CSGobangPutPiece(int gridX, int gridY, Action<SCGobangPutPiece>? succ = null, Action<string, string>? err = null) =>
        Ask("room.gobang.putPiece", new CSGobangPutPiece { Position = new Vector2Int32 { X = gridX, Y = gridY } }, succ, err);

    public void CSGobangAgain(bool isAgree, Action<SCGobangAgain>? succ = null, Action<string, string>? err = null) =>
        Ask("room.gobang.again", new CSGobangAgain { IsAgree = isAgree }, succ, err);

    [Push("room.gobang.info_push")]
    private void OnSCGobangInfoPush(SCGobangInfoPush push) => EventDispatcher.Instance.DispatchEvent(EventType.SubGameGobangInfoPush, push);

    [Push("room.gobang.piece_push")]
    private void OnSCGobangPiecePush(SCGobangPiecePush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameGobangPiecePush, push);

    [Push("room.gobang.again_push")]
    private void OnSCGobangAgainPush(SCGobangAgainPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameGobangAgainPush, push);

    /// <summary>
    /// This event goes out without its message, to match the listener without an argument in
    /// SubGameGobang.
    /// </summary>
    [Push("room.gobang.exit_push")]
    private void OnSCGobangExitPush(SCGobangExitPush push) => EventDispatcher.Instance.DispatchEvent(EventType.SubGameGobangExitPush);
}
