using DefProto;
using Operation = DefProto.ChessboardState.Types.Operation;
using PieceOnHands = DefProto.ChessboardState.Types.PieceOnHands;

namespace Server;

/// <summary>The park's chessboards. Their rules are up to those who play; the park keeps what lies where.</summary>
public sealed class Chessboards(ParkServer server) : Ride(server, FacilityType.Tchessboard)
{
    private const int Seats = 2;

    private static readonly Refusal NotNow = new("OBE-316", "that can't be done with the chessmen now");

    public override bool Has(int id) => id is > Tables.FirstId and <= Tables.FirstId + Tables.Count;

    public override bool Holds(Scene scene, Player player) => Find(scene, player) is not null;

    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) =>
        riders == 1 && FindSeat(scene, request) is not null ? null : Full;

    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel)
    {
        Seat(scene, BoardOf(scene, request.Id), riders[0], FindSeat(scene, request)!.Value);
        return new SCFacilityStart();
    }

    public override void Leave(Scene scene, Player player)
    {
        if (Find(scene, player) is not { } board) return;
        LetGo(scene, board, player, board.GiveBack(player.Uid));
        var seat = board.SeatOf(player.Uid)!.Value;
        board.State.PlayerId.Remove(seat);
        // Nobody wants to sit down to the end of somebody else's game.
        if (board.IsEmpty) board.Clear();
        Release(player, board.At(seat == Chessboard.White ? 2.3f : -2.3f, 0, 0.5f));
        Push(scene, board);
    }

    public override void Describe(Scene scene, SCFacilityStatePush states)
    {
        foreach (var board in Boards(scene)) states.Chessboards.Add(board.Id, board.State);
    }

    public override Refusal? Act(Scene scene, Player player, CSFacilityAction action)
    {
        if (Find(scene, player) is not { } board || board.Id != action.Id || action.Chessboard is not { } move) return NotNow;
        move.Pos ??= new DefProto.Vector3();
        if (!float.IsFinite(move.Pos.X + move.Pos.Y + move.Pos.Z)) return NotNow;
        return Do(scene, board, player, move) ? null : NotNow;
    }

    internal static IReadOnlyList<Chessboard> Boards(Scene scene) => scene.Get<Tables>().All;

    /// <summary>Where to walk first on the way to a place: nobody walks over the tables.</summary>
    /// <returns>Also whether that is the end of the way.</returns>
    internal static (Vector3 Next, bool IsLast) FindWay(Scene scene, Vector3 from, Vector3 to)
    {
        foreach (var board in Boards(scene))
        {
            to = board.KeepOff(to);
            if (board.FindPassage(from, to) is { } passage) return (passage, false);
        }
        return (to, true);
    }

    internal static void Push(Scene scene, Chessboard board) =>
        Push(scene, new SCFacilityStatePush { Chessboards = { { board.Id, board.State } } });

    internal void Seat(Scene scene, Chessboard board, Player player, int seat)
    {
        board.State.PlayerId[seat] = player.Uid;
        Push(scene, board);
        Server.Get<ChessPartners>().OnSeated(scene, board);
    }

    /// <summary>Does what somebody wants to do with the chessmen; false when that can't be.</summary>
    internal bool Do(Scene scene, Chessboard board, Player player, CSFacilityAction.Types.Chessboard move)
    {
        var uid = player.Uid;
        switch (move.Operation)
        {
            case Operation.ONew or Operation.OPickup:
                if (!board.Take(uid, move)) return false;
                scene.Push("room.chessboard.sync_push", board.Hands());
                if (move.Operation == Operation.OPickup) Push(scene, board);
                return true;
            case Operation.OMove:
                if (!board.Move(uid, move.Pos)) return false;
                scene.Push("room.chessboard.sync_push", board.Hands());
                return true;
            case Operation.OPutDown:
                return LetGo(scene, board, player, board.PutDown(uid, (int)MathF.Round(move.Pos.X), (int)MathF.Round(move.Pos.Y)));
            case Operation.ODel:
                return LetGo(scene, board, player, board.Drop(uid));
            case Operation.OReset:
                board.Clear();
                Push(scene, board);
                return true;
            default:
                return false;
        }
    }

    private static int? FindSeat(Scene scene, CSFacilityStart request) =>
        FindSeat(request, Seats, seat => !BoardOf(scene, request.Id).State.PlayerId.ContainsKey(seat));

    private static Chessboard BoardOf(Scene scene, int id) => Boards(scene)[id - Tables.FirstId - 1];

    private static Chessboard? Find(Scene scene, Player player) =>
        Boards(scene).FirstOrDefault(board => board.SeatOf(player.Uid) is not null);

    private static bool LetGo(Scene scene, Chessboard board, Player player, PieceOnHands? gone)
    {
        if (gone is null) return false;
        scene.Push("room.chessboard.sync_push", board.Hands(player.Uid, gone));
        if (gone.RemoveType != ChessboardState.Types.HandsRemoveType.HrtDel) Push(scene, board);
        return true;
    }

    private sealed class Tables
    {
        public const int FirstId = 13000;
        public const int Count = 3;

        /// <summary>Where the tables stand in the park.</summary>
        public Chessboard[] All { get; } =
        [
            new(FirstId + 1, new(-40, 0, -8), 20),
            new(FirstId + 2, new(-46, 0, -15), 80),
            new(FirstId + 3, new(-36, 0, -17), -30),
        ];
    }
}
