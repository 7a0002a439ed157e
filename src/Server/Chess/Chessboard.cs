using DefProto;
using HandsRemoveType = DefProto.ChessboardState.Types.HandsRemoveType;
using Piece = DefProto.ChessboardState.Types.Piece;
using PieceOnHands = DefProto.ChessboardState.Types.PieceOnHands;

namespace Server;

/// <summary>A chessboard in the park, with its players and pieces.</summary>
internal sealed class Chessboard(int id, SceneObject table)
{
    public const int White = 0;
    public const int Black = 1;
    public const int LastLine = 9;

    // Height of the board's surface and distance between its lines, in units.
    private const float SurfaceHeight = 0.75f;
    private const float GridSize = 0.084f;

    private readonly Dictionary<long, PieceOnHands> heldPieces = [];
    private long lastPieceId;

    public int Id => id;

    public Vector3 Position => table.Transform.Position;

    public ChessboardState State { get; } = new();

    /// <summary>Uids of players to whom a resident has offered their seat. Each player gets only one offer.</summary>
    public HashSet<long> PlayersOfferedSeat { get; } = [];

    /// <summary>The seat of the player who made the last move, or null if the board is empty.</summary>
    public int? LastMoverSeat { get; set; }

    public bool IsEmpty => State.PlayerId.Count == 0;

    /// <summary>Whether there is a piece on every point of the board.</summary>
    public bool IsFull => State.Pieces.Count == (2 * LastLine + 1) * (2 * LastLine + 1);

    public bool IsHoldingPiece(long playerUid) => heldPieces.ContainsKey(playerUid);

    public int? FindSeat(long playerUid)
    {
        foreach (var (seat, seatedUid) in State.PlayerId)
            if (seatedUid == playerUid) return seat;
        return null;
    }

    /// <summary>Returns where a player stands after getting up from a seat.</summary>
    public Vector3 GetExitPosition(int seat) => table.Find(seat == White ? "WhiteLeavePos" : "BlackLeavePos")!.Transform.Position;

    public Vector3 GetPointPosition(int x, int y) => table.Transform.ToWorld(new Vector3(x * GridSize, SurfaceHeight, y * GridSize));

    /// <summary>Returns the position of the pile of new pieces for a seat.</summary>
    public Vector3 GetNewPiecePosition(int seat) =>
        table.Find(seat == White ? "WhiteChessHeap" : "BlackChessHeap")!.Transform.Position + new Vector3(0, 0.1f, 0);

    public Piece? FindPiece(int x, int y) => State.Pieces.Values.FirstOrDefault(piece => (int)piece.Pos.X == x && (int)piece.Pos.Y == y);

    /// <summary>Puts a new piece, or one from the board, into a player's hand. Returns whether this was possible.</summary>
    public bool TryTakePiece(long playerUid, CSFacilityAction.Types.Chessboard action)
    {
        if (heldPieces.ContainsKey(playerUid)) return false;
        var held = new PieceOnHands { Piece = new Piece { Id = action.PieceId, PieceType = action.PieceType, Pos = action.Pos } };
        if (action.Operation == ChessboardState.Types.Operation.ONew)
        {
            if (action.PieceType is not (ChessboardState.Types.PieceType.PtWhite or ChessboardState.Types.PieceType.PtBlack)) return false;
            held.Piece.Id = ++lastPieceId;
        }
        else
        {
            if (!State.Pieces.Remove(action.PieceId, out var taken)) return false;
            (held.Piece.PieceType, held.FromBoardPos) = (taken.PieceType, taken.Pos);
        }
        heldPieces[playerUid] = held;
        return true;
    }

    public bool TryMoveHeldPiece(long playerUid, DefProto.Vector3 position)
    {
        if (!heldPieces.TryGetValue(playerUid, out var held)) return false;
        held.Piece.Pos = position;
        return true;
    }

    /// <summary>Puts a player's held piece on a point of the board, or back where it came from if the point isn't free.</summary>
    public PieceOnHands? PutDownHeldPiece(long playerUid, int x, int y)
    {
        if (!heldPieces.TryGetValue(playerUid, out var held)) return null;
        if (Math.Abs(x) > LastLine || Math.Abs(y) > LastLine || FindPiece(x, y) is not null) return PutBackHeldPiece(playerUid);
        heldPieces.Remove(playerUid);
        State.Pieces[held.Piece.Id] = new Piece { Id = held.Piece.Id, PieceType = held.Piece.PieceType, Pos = new Vector3(x, y, 0) };
        LastMoverSeat = FindSeat(playerUid);
        held.RemoveType = HandsRemoveType.HrtPutDown;
        return held;
    }

    /// <summary>Removes a player's held piece from the game.</summary>
    public PieceOnHands? DiscardHeldPiece(long playerUid)
    {
        if (heldPieces.Remove(playerUid, out var held)) held.RemoveType = HandsRemoveType.HrtDel;
        return held;
    }

    /// <summary>Puts a player's held piece back where it came from, or removes it from the game if that isn't possible.</summary>
    public PieceOnHands? PutBackHeldPiece(long playerUid)
    {
        if (!heldPieces.TryGetValue(playerUid, out var held)) return null;
        if (held.FromBoardPos is not { } from || FindPiece((int)from.X, (int)from.Y) is not null) return DiscardHeldPiece(playerUid);
        heldPieces.Remove(playerUid);
        State.Pieces[held.Piece.Id] = new Piece { Id = held.Piece.Id, PieceType = held.Piece.PieceType, Pos = from };
        held.RemoveType = HandsRemoveType.HrtRestore;
        return held;
    }

    public void Clear()
    {
        State.Pieces.Clear();
        LastMoverSeat = null;
        if (IsEmpty) PlayersOfferedSeat.Clear();
    }

    /// <summary>Creates a message with the pieces that players hold in their hands.</summary>
    /// <param name="releaserUid">Uid of the player who has just let go of a piece, or 0.</param>
    /// <param name="releasedPiece">The piece that this player has let go of, or null.</param>
    public SCChessboardSyncPush CreateHeldPiecesPush(long releaserUid = 0, PieceOnHands? releasedPiece = null)
    {
        var push = new SCChessboardSyncPush { FacilityId = id, OnHandsPieces = { heldPieces } };
        if (releasedPiece is not null) push.OnHandsPieces[releaserUid] = releasedPiece;
        return push;
    }
}
