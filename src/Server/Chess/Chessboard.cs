using DefProto;
using HandsRemoveType = DefProto.ChessboardState.Types.HandsRemoveType;
using Piece = DefProto.ChessboardState.Types.Piece;
using PieceOnHands = DefProto.ChessboardState.Types.PieceOnHands;

namespace Server;

/// <summary>One board of the park: what lies on it, who sits there, and what they hold.</summary>
internal sealed class Chessboard(int id, SceneObject table)
{
    public const int White = 0;
    public const int Black = 1;
    public const int LastLine = 9;

    // As the table in the park is built.
    private const float Surface = 0.75f;
    private const float Grid = 0.084f;

    private readonly Dictionary<long, PieceOnHands> hands = [];
    private long lastPiece;

    public int Id => id;

    public Vector3 Place => table.Transform.Position;

    public ChessboardState State { get; } = new();

    /// <summary>Those to whom a resident has left the seat; nobody is offered it twice.</summary>
    public HashSet<Player> Offered { get; } = [];

    /// <summary>The seat of whoever has put down a chessman last; none on a fresh board.</summary>
    public int? LastMover { get; set; }

    public bool IsEmpty => State.PlayerId.Count == 0;

    /// <summary>There is no point left to move to.</summary>
    public bool IsFull => State.Pieces.Count == (2 * LastLine + 1) * (2 * LastLine + 1);

    public bool IsHolding(long uid) => hands.ContainsKey(uid);

    public int? SeatOf(long uid)
    {
        foreach (var (seat, sitter) in State.PlayerId)
            if (sitter == uid) return seat;
        return null;
    }

    /// <summary>Where whoever gets up from a seat stands.</summary>
    public Vector3 ExitOf(int seat) => table.Find(seat == White ? "WhiteLeavePos" : "BlackLeavePos")!.Transform.Position;

    public Vector3 Point(int x, int y) => table.Transform.ToWorld(new Vector3(x * Grid, Surface, y * Grid));

    /// <summary>Where the chessmen of a colour are taken from.</summary>
    public Vector3 Heap(int seat) =>
        table.Find(seat == White ? "WhiteChessHeap" : "BlackChessHeap")!.Transform.Position + new Vector3(0, 0.1f, 0);

    public Piece? Find(int x, int y) => State.Pieces.Values.FirstOrDefault(piece => (int)piece.Pos.X == x && (int)piece.Pos.Y == y);

    /// <summary>Takes a fresh chessman, or one from the board.</summary>
    public bool Take(long uid, CSFacilityAction.Types.Chessboard action)
    {
        if (hands.ContainsKey(uid)) return false;
        var hand = new PieceOnHands { Piece = new Piece { Id = action.PieceId, PieceType = action.PieceType, Pos = action.Pos } };
        if (action.Operation == ChessboardState.Types.Operation.ONew)
        {
            if (action.PieceType is not (ChessboardState.Types.PieceType.PtWhite or ChessboardState.Types.PieceType.PtBlack)) return false;
            hand.Piece.Id = ++lastPiece;
        }
        else
        {
            if (!State.Pieces.Remove(action.PieceId, out var taken)) return false;
            (hand.Piece.PieceType, hand.FromBoardPos) = (taken.PieceType, taken.Pos);
        }
        hands[uid] = hand;
        return true;
    }

    public bool Move(long uid, DefProto.Vector3 to)
    {
        if (!hands.TryGetValue(uid, out var hand)) return false;
        hand.Piece.Pos = to;
        return true;
    }

    /// <summary>Puts a held chessman on a free point. From any other it goes back to where it was taken.</summary>
    public PieceOnHands? PutDown(long uid, int x, int y)
    {
        if (!hands.TryGetValue(uid, out var hand)) return null;
        if (Math.Abs(x) > LastLine || Math.Abs(y) > LastLine || Find(x, y) is not null) return GiveBack(uid);
        hands.Remove(uid);
        State.Pieces[hand.Piece.Id] = new Piece { Id = hand.Piece.Id, PieceType = hand.Piece.PieceType, Pos = new Vector3(x, y, 0) };
        LastMover = SeatOf(uid);
        hand.RemoveType = HandsRemoveType.HrtPutDown;
        return hand;
    }

    /// <summary>Drops a held chessman into its pot.</summary>
    public PieceOnHands? Drop(long uid)
    {
        if (hands.Remove(uid, out var hand)) hand.RemoveType = HandsRemoveType.HrtDel;
        return hand;
    }

    /// <summary>Puts a held chessman back to where it came from.</summary>
    public PieceOnHands? GiveBack(long uid)
    {
        if (!hands.TryGetValue(uid, out var hand)) return null;
        if (hand.FromBoardPos is not { } from || Find((int)from.X, (int)from.Y) is not null) return Drop(uid);
        hands.Remove(uid);
        State.Pieces[hand.Piece.Id] = new Piece { Id = hand.Piece.Id, PieceType = hand.Piece.PieceType, Pos = from };
        hand.RemoveType = HandsRemoveType.HrtRestore;
        return hand;
    }

    public void Clear()
    {
        State.Pieces.Clear();
        LastMover = null;
        if (IsEmpty) Offered.Clear();
    }

    /// <summary>What everybody holds, and what somebody has just let go.</summary>
    public SCChessboardSyncPush Hands(long uid = 0, PieceOnHands? gone = null)
    {
        var push = new SCChessboardSyncPush { FacilityId = id, OnHandsPieces = { hands } };
        if (gone is not null) push.OnHandsPieces[uid] = gone;
        return push;
    }
}
