/*
 * Runs the park's chessboards as a ride for two. The boards are built from the map's objects on
 * first use and kept with their scene, so each board's state lasts as long as that cache.
 * CheckStart has to pass before StartRide seats a player. After that, PerformAction checks each
 * message and hands it to TryPerformOperation, which changes the board. Clients hear of changes in
 * two ways: a light push with the pieces in players' hands, and a push of the whole board state
 * when seats or lying pieces change.
 */
using DefProto;
using Operation = DefProto.ChessboardState.Types.Operation;
using PieceOnHands = DefProto.ChessboardState.Types.PieceOnHands;

namespace Server;

/// <summary>
/// The park's chessboards. Players may move any piece at any time, because the server doesn't enforce the rules of a game.
/// </summary>
public sealed class Chessboards(ParkServer server) : Ride(server, FacilityType.Tchessboard)
{
    // Gifts that the two players at a board can give each other.
    internal const int AdmirationGiftId = 100018;
    internal const int ConsolationGiftId = 100019;

    private const int Seats = 2;

    private static readonly Refusal NotNow = new("OBE-316", "that can't be done with the chessmen now");

    public override bool Exists(Scene scene, int id) => GetBoards(scene).Any(board => board.Id == id);

    public override bool IsUsedBy(Scene scene, Player player) => FindBoard(scene, player) is not null;

    /// <summary>Players who have blocked each other can't sit at the same board.</summary>
    public override bool CanUse(Scene scene, Player player, CSFacilityStart request) =>
        !Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player).Overlaps(GetBoard(scene, request.Id).State.PlayerId.Values);

    /// <summary>
    /// Null means that the ride can start. Players sit down one at a time, so a group is refused as
    /// if the board were full.
    /// </summary>
    public override Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request) =>
        riderCount == 1 && FindFreeSeat(scene, request) is not null ? null : Full;

    public override SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid)
    {
        // The seat is looked up again here, so nobody may be seated between CheckStart and this
        // call. Otherwise, there may be no value to read.
        SeatPlayer(scene, GetBoard(scene, request.Id), riders[0], FindFreeSeat(scene, request)!.Value);
        return new SCFacilityStart();
    }

    public override void RemovePlayer(Scene scene, Player player)
    {
        if (FindBoard(scene, player) is not { } board) return;
        // The result doesn't matter here: without a piece in hand there is nothing to push, and
        // the player leaves anyway.
        TryPushReleasedPiece(scene, board, player, board.PutBackHeldPiece(player.Uid));
        // Read the seat before it's removed, because the exit position depends on it. It can't be
        // null, as FindBoard only returns a board where the player has a seat.
        var seat = board.FindSeat(player.Uid)!.Value;
        board.State.PlayerId.Remove(seat);
        // Clear the board when both seats are empty, so that the next players don't find an old game there.
        if (board.IsEmpty) board.Clear();
        MoveResidentToExit(player, board.GetExitPosition(seat));
        // Pushed only now, so that one message shows both the free seat and a cleared board.
        PushBoardState(scene, board);
        // A resident who stays alone gets no new opponent, because residents play with each other only now and then.
        if (ChessPartners.FindHumanPlayer(scene, board) is not null)
            Server.Get<ChessPartners>().SendResidentIfOpponentIsMissing(scene, board);
    }

    /// <summary>
    /// The player is among the results too, because their own uid is in a seat. Uids that aren't
    /// found in the scene are left out.
    /// </summary>
    internal override IEnumerable<Player> GetFellowPlayers(Player player) =>
        player.Scene is { } scene ? FindBoard(scene, player)?.State.PlayerId.Values.Select(scene.Find).OfType<Player>() ?? [] : [];

    public override void AddStates(Scene scene, SCFacilityStatePush states)
    {
        foreach (var board in GetBoards(scene)) states.Chessboards.Add(board.Id, board.State);
    }

    public override Refusal? PerformAction(Scene scene, Player player, CSFacilityAction action)
    {
        if (FindBoard(scene, player) is not { } board || board.Id != action.Id || action.Chessboard is not { } move) return NotNow;
        // Operations such as a reset need no position, so a missing one counts as the origin.
        move.Pos ??= new DefProto.Vector3();
        // One check covers all three coordinates, because NaN or infinity in any of them makes the
        // sum non-finite: infinity plus minus infinity is NaN.
        if (!float.IsFinite(move.Pos.X + move.Pos.Y + move.Pos.Z)) return NotNow;
        return TryPerformOperation(scene, board, player, move) ? null : NotNow;
    }

    /// <summary>
    /// Later calls return the same boards, so changes to their state are kept.
    /// </summary>
    internal static IReadOnlyList<Chessboard> GetBoards(Scene scene) => scene.Get<Tables>().All ??=
        [.. scene.Map.FindNumberedObjects("Gobang", "ID").OrderBy(table => table.Key)
            .Select(table => new Chessboard(table.Key, table.Value))];

    internal static void PushBoardState(Scene scene, Chessboard board) =>
        PushState(scene, new SCFacilityStatePush { Chessboards = { { board.Id, board.State } } });

    /// <summary>
    /// The seat must be free, since an entry that is already there would be overwritten.
    /// </summary>
    internal void SeatPlayer(Scene scene, Chessboard board, Player player, int seat)
    {
        board.State.PlayerId[seat] = player.Uid;
        PushBoardState(scene, board);
        Server.Get<ChessPartners>().SendResidentIfOpponentIsMissing(scene, board);
    }

    /// <summary>Takes, moves or puts down a piece for a player, or clears the board. Returns whether this was possible.</summary>
    internal bool TryPerformOperation(Scene scene, Chessboard board, Player player, CSFacilityAction.Types.Chessboard action)
    {
        var uid = player.Uid;
        switch (action.Operation)
        {
            case Operation.ONew or Operation.OPickup:
                if (!board.TryTakePiece(uid, action)) return false;
                scene.Push("room.chessboard.sync_push", board.CreateHeldPiecesPush());
                // Picking up takes a piece off the board, so its state changes too. A new piece is
                // only in the hand so far.
                if (action.Operation == Operation.OPickup) PushBoardState(scene, board);
                return true;
            case Operation.OMove:
                if (!board.TryMoveHeldPiece(uid, action.Pos)) return false;
                scene.Push("room.chessboard.sync_push", board.CreateHeldPiecesPush());
                return true;
            case Operation.OPutDown:
                // Pieces lie on whole points. Halves go to the even neighbour, so 2.5 becomes 2
                // and 3.5 becomes 4. The height is ignored.
                return TryPushReleasedPiece(
                    scene, board, player, board.PutDownHeldPiece(uid, (int)MathF.Round(action.Pos.X), (int)MathF.Round(action.Pos.Y)));
            case Operation.ODel:
                return TryPushReleasedPiece(scene, board, player, board.DiscardHeldPiece(uid));
            case Operation.OReset:
                board.Clear();
                PushBoardState(scene, board);
                return true;
            default:
                return false;
        }
    }

    private static int? FindFreeSeat(Scene scene, CSFacilityStart request) =>
        FindFreeSeat(request, Seats, seat => !GetBoard(scene, request.Id).State.PlayerId.ContainsKey(seat));

    /// <summary>
    /// Throws if no board has this id, so callers must have made sure that it exists.
    /// </summary>
    private static Chessboard GetBoard(Scene scene, int id) => GetBoards(scene).First(board => board.Id == id);

    private static Chessboard? FindBoard(Scene scene, Player player) =>
        GetBoards(scene).FirstOrDefault(board => board.FindSeat(player.Uid) is not null);

    private static bool TryPushReleasedPiece(Scene scene, Chessboard board, Player player, PieceOnHands? releasedPiece)
    {
        if (releasedPiece is null) return false;
        scene.Push("room.chessboard.sync_push", board.CreateHeldPiecesPush(player.Uid, releasedPiece));
        // A deleted piece was only in the hand, so the board state that was pushed before still
        // holds.
        if (releasedPiece.RemoveType != ChessboardState.Types.HandsRemoveType.HrtDel) PushBoardState(scene, board);
        return true;
    }

    private sealed class Tables
    {
        public Chessboard[]? All { get; set; }
    }
}
