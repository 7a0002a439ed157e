using DefProto;
using Operation = DefProto.ChessboardState.Types.Operation;
using PieceOnHands = DefProto.ChessboardState.Types.PieceOnHands;

namespace Server;

/// <summary>The park's chessboards. Their rules are up to those who play; the park keeps what lies where.</summary>
public sealed class Chessboards(ParkServer server) : Ride(server, FacilityType.Tchessboard)
{
    private const int Seats = 2;

    private static readonly Refusal NotNow = new("OBE-316", "that can't be done with the chessmen now");

    public override bool Has(Scene scene, int id) => Boards(scene).Any(board => board.Id == id);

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
        LetOff(player, board.ExitOf(seat));
        Push(scene, board);
    }

    internal override IEnumerable<Player> MatesOf(Player player) =>
        player.Scene is { } scene ? Find(scene, player)?.State.PlayerId.Values.Select(scene.Find).OfType<Player>() ?? [] : [];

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

    internal static IReadOnlyList<Chessboard> Boards(Scene scene) => scene.Get<Tables>().All ??=
        [.. scene.Map.FindAll("Gobang", "ID").OrderBy(table => table.Key).Select(table => new Chessboard(table.Key, table.Value))];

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

    private static Chessboard BoardOf(Scene scene, int id) => Boards(scene).First(board => board.Id == id);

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
        public Chessboard[]? All { get; set; }
    }
}
