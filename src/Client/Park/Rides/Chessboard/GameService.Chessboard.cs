/*
 * Turns each thing a player can do with a piece into one request to the server. The public methods
 * fill in only the fields that their operation uses, and SendGobangAction adds the board's ID and
 * sends the message. Nothing here changes the board on screen; Gobang does that when the server's
 * state arrives.
 */
using DefProto;
using Operation = DefProto.ChessboardState.Types.Operation;
using PieceType = DefProto.ChessboardState.Types.PieceType;

namespace GameServer;

/// <summary>Reports the player's moves on the park's chessboards to the server.</summary>
public sealed partial class GameService
{
    public void GobangNewChessman(
        int boardId, bool isWhite, Vector3 place, Action<SCFacilityAction>? succ = null, Action<string, string>? err = null) =>
        SendGobangAction(
            boardId, new CSFacilityAction.Types.Chessboard { Operation = Operation.ONew, PieceType = GetPieceType(isWhite), Pos = place },
            succ,
            err);

    /// <summary>
    /// Unlike a new piece, one that is picked up already has an ID, which tells the server which
    /// piece leaves the board.
    /// </summary>
    public void GobangPickupChessman(
        int boardId, long pieceId, bool isWhite, Vector3 place, Action<SCFacilityAction>? succ = null,
        Action<string, string>? err = null) =>
        SendGobangAction(
            boardId,
            new CSFacilityAction.Types.Chessboard
            {
                Operation = Operation.OPickup, PieceId = pieceId, PieceType = GetPieceType(isWhite), Pos = place
            },
            succ, err);

    /// <summary>
    /// Names no piece, only the board and the new position.
    /// </summary>
    public void GobangMoveChessman(int boardId, Vector3 place, Action<SCFacilityAction>? succ = null, Action<string, string>? err = null) =>
        SendGobangAction(boardId, new CSFacilityAction.Types.Chessboard { Operation = Operation.OMove, Pos = place }, succ, err);

    /// <summary>
    /// Pos carries grid coordinates here, with Z unused. Gobang reads the Pos of a piece on the
    /// board in the same way, but takes that of a held piece as a world position.
    /// </summary>
    public void GobangPutdownChessman(
        int boardId, int x, int y, Action<SCFacilityAction>? succ = null, Action<string, string>? err = null) =>
        SendGobangAction(
            boardId, new CSFacilityAction.Types.Chessboard { Operation = Operation.OPutDown, Pos = new Vector3(x, y, 0) }, succ, err);

    public void GobangDeleteHandleChessman(int boardId, Action<SCFacilityAction>? succ = null, Action<string, string>? err = null) =>
        SendGobangAction(boardId, new CSFacilityAction.Types.Chessboard { Operation = Operation.ODel }, succ, err);

    public void GobangReset(int boardId, Action<SCFacilityAction>? succ = null, Action<string, string>? err = null) =>
        SendGobangAction(boardId, new CSFacilityAction.Types.Chessboard { Operation = Operation.OReset }, succ, err);

    private static PieceType GetPieceType(bool isWhite) => isWhite ? PieceType.PtWhite : PieceType.PtBlack;

    /// <summary>
    /// All operations share one request name, so the Operation field alone tells them apart.
    /// </summary>
    private void SendGobangAction(
        int boardId, CSFacilityAction.Types.Chessboard action, Action<SCFacilityAction>? succ, Action<string, string>? err) =>
        Ask(
            "room.facility.action", new CSFacilityAction { Type = Facility.Types.Type.Tchessboard, Id = boardId, Chessboard = action },
            succ, err);
}
