using DefProto;
using Color = DefProto.Gobang.Types.Color;
using Operation = DefProto.ChessboardState.Types.Operation;
using PieceType = DefProto.ChessboardState.Types.PieceType;

namespace Server;

/// <summary>Lets residents play five in a row at the park's chessboards, with players or with each other.</summary>
public sealed class ChessPartners : Feature
{
    private const int CarrySteps = 6;

    /// <summary>How long a resident waits alone at a chessboard before leaving, in steps of half a second.</summary>
    private const int MaxStepsAlone = 24;

    private static readonly TimeSpan StepTime = TimeSpan.FromSeconds(0.5);
    private static readonly TimeSpan CarryStepTime = TimeSpan.FromSeconds(0.12);
    private static readonly TimeSpan ResidentGameInterval = TimeSpan.FromSeconds(40);

    /// <summary>Players who stand still within this distance of a chessboard, in units, are assumed to want to play.</summary>
    private const float JoinDistance = 4;

    private static readonly string[] Hellos = ["一起下五子棋吧！", "我来陪你下一盘～", "有位子吗？来一局！"];
    private static readonly string[] Wins = ["五子连珠！再来一局？", "承让承让～", "哈哈，这局我赢了！"];
    private static readonly string[] Losses = ["你好厉害！再来一局吧", "棋艺惊人！", "哎呀，没看到这一手…"];
    private static readonly string[] Draws = ["棋盘都下满了，平局！再来一局？"];

    private readonly List<Scene> parks = [];

    /// <summary>What each resident does next. Otherwise, residents who get up and sit down again would play several games at once.</summary>
    private readonly Dictionary<Resident, ServerClock.Timer> nextSteps = [];

    public ChessPartners(ParkServer server) : base(server) =>
        server.Clock.RunEvery(ResidentGameInterval, () => parks, StartGameBetweenResidents);

    public override void OnOpened(Scene scene)
    {
        if (scene.Type == "park") parks.Add(scene);
    }

    public override void OnClosed(Scene scene) => parks.Remove(scene);

    /// <summary>Sends a resident to a chessboard if only one of its two seats is taken.</summary>
    internal void SendResidentIfOpponentIsMissing(Scene scene, Chessboard board)
    {
        if (board.State.PlayerId.Count != 1) return;
        var seat = board.State.PlayerId.ContainsKey(Chessboard.White) ? Chessboard.Black : Chessboard.White;
        Server.Get<Residents>().SendResidentToLonelyPlayer(
            scene, board.GetExitPosition(seat),
            () => board.State.PlayerId.Count == 1 && board.State.PlayerId.TryGetValue(1 - seat, out var uid) ? scene.Find(uid) : null,
            resident => SeatResident(scene, board, resident, seat));
    }

    private void SeatResident(Scene scene, Chessboard board, Resident resident, int seat)
    {
        resident.Occupation = Server.Get<Chessboards>();
        Server.Get<Chessboards>().SeatPlayer(scene, board, resident, seat);
        if (FindHumanPlayer(scene, board) is { } opponent) SayRandomPhrase(resident, opponent, Hellos);
        ContinueGame(scene, board, resident, 0);
    }

    internal static Player? FindHumanPlayer(Scene scene, Chessboard board) =>
        FindSeatedPlayers(scene, board).Find(player => player is not Resident);

    private static List<Player> FindSeatedPlayers(Scene scene, Chessboard board) =>
        [.. board.State.PlayerId.Values.Select(scene.Find).OfType<Player>()];

    private void SayRandomPhrase(Resident resident, Player addressee, string[] phrases) =>
        Server.Get<Chat>().Say(
            resident, phrases[Server.Random.Next(phrases.Length)], CSSceneChat.Types.Type.Scene, addressee: addressee);

    /// <summary>Makes the resident's next move. If it isn't the resident's turn, this method runs again after half a second.</summary>
    private void ContinueGame(Scene scene, Chessboard board, Resident resident, int stepsAlone)
    {
        if (board.FindSeat(resident.Uid) is not { } seat) return;
        var isAlone = board.State.PlayerId.Count == 1;
        if (isAlone && stepsAlone > MaxStepsAlone)
        {
            Server.Get<Chessboards>().RemovePlayer(scene, resident);
            return;
        }
        if (isAlone)
        {
            CheckAgain(stepsAlone + 1);
            return;
        }
        if (FindPlayerToOfferSeat(scene, board) is { } friend)
        {
            board.PlayersOfferedSeat.Add(friend.Uid);
            SayRandomPhrase(resident, friend, [$"{friend.Name}，位子给你留着呢，快来坐！"]);
            Server.Get<Chessboards>().RemovePlayer(scene, resident);
            return;
        }
        if (IsGameOver(board))
        {
            FinishGame(scene, board, resident, seat);
            return;
        }
        var opponentUid = board.State.PlayerId[1 - seat];
        var isOwnTurn = board.LastMoverSeat is { } last ? last != seat : seat == Chessboard.Black;
        if (!isOwnTurn || board.IsHoldingPiece(opponentUid) || board.IsFull)
        {
            CheckAgain(0);
            return;
        }
        var (x, y) = Server.Get<Gobang>().ChooseResidentMove(
            ToGobangBoard(board), seat == Chessboard.White ? Color.Cwhite : Color.Cblack, FindSeatedPlayers(scene, board));
        RunNext(
            resident, TimeSpan.FromSeconds(0.8 + Server.Random.NextDouble() * 1.6),
            () => StartPlacingPiece(scene, board, resident, (x - Chessboard.LastLine, y - Chessboard.LastLine)));

        void CheckAgain(int steps) => RunNext(resident, StepTime, () => ContinueGame(scene, board, resident, steps));
    }

    /// <summary>Runs a resident's next step after a pause, in place of the step that was planned before.</summary>
    private void RunNext(Resident resident, TimeSpan delay, Action step)
    {
        nextSteps.GetValueOrDefault(resident)?.Stop();
        nextSteps[resident] = Server.Clock.RunAfter(delay, step);
    }

    /// <summary>Returns a player near the chessboard who could take over a resident's seat, or null.</summary>
    private Player? FindPlayerToOfferSeat(Scene scene, Chessboard board) => FindHumanPlayer(scene, board) is not null
        ? scene.Players.FirstOrDefault(
            player => player is not Resident
                && player.Transform.Speed == 0
                && Vector3.Distance(player.Position, board.Position) < JoinDistance
                && !board.PlayersOfferedSeat.Contains(player.Uid)
                && Server.Get<Facilities>().FindRide(scene, player) is null
                && Server.Get<Chessboards>().CanUse(scene, player, new CSFacilityStart { Id = board.Id }))
        : null;

    private static bool IsGameOver(Chessboard board) => board.IsFull || ToGobangBoard(board).FindWinner() != Color.Cidle;

    /// <summary>Converts a chessboard to the format in which the AI calculates moves.</summary>
    private static GobangBoard ToGobangBoard(Chessboard board)
    {
        var copy = new GobangBoard(2 * Chessboard.LastLine + 1);
        foreach (var piece in board.State.Pieces.Values)
            copy.PlaceStone(
                (int)piece.Pos.X + Chessboard.LastLine, (int)piece.Pos.Y + Chessboard.LastLine,
                piece.PieceType == PieceType.PtWhite ? Color.Cwhite : Color.Cblack);
        return copy;
    }

    private static PieceType GetPieceType(int seat) => seat == Chessboard.White ? PieceType.PtWhite : PieceType.PtBlack;

    private void StartPlacingPiece(Scene scene, Chessboard board, Resident resident, (int X, int Y) point)
    {
        if (board.FindSeat(resident.Uid) is not { } seat) return;
        PerformOperation(scene, board, resident, Operation.ONew, board.GetNewPiecePosition(seat), GetPieceType(seat));
        CarryPiece(scene, board, resident, point, board.State.Pieces.Count, 1);
    }

    /// <summary>Moves a resident's piece smoothly to a point on the board.</summary>
    /// <param name="pieceCount">The number of pieces on the board when the resident picked this one up.</param>
    private void CarryPiece(Scene scene, Chessboard board, Resident resident, (int X, int Y) point, int pieceCount, int step) =>
        RunNext(resident, CarryStepTime, () =>
        {
            if (board.FindSeat(resident.Uid) is not { } seat) return;
            if (step > CarrySteps)
            {
                var isOvertaken = board.State.Pieces.Count > pieceCount;
                PerformOperation(scene, board, resident, Operation.OPutDown, new Vector3(point.X, point.Y, 0));
                // The opponent has moved while the resident was still carrying the piece, so it's the resident's turn again.
                if (isOvertaken) board.LastMoverSeat = 1 - seat;
                ContinueGame(scene, board, resident, 0);
                return;
            }
            var progress = (float)step / CarrySteps;
            var position = Vector3.Lerp(board.GetNewPiecePosition(seat), board.GetPointPosition(point.X, point.Y), progress);
            PerformOperation(scene, board, resident, Operation.OMove, position + new Vector3(0, 0.3f * MathF.Sin(progress * MathF.PI), 0));
            CarryPiece(scene, board, resident, point, pieceCount, step + 1);
        });

    private void PerformOperation(
        Scene scene, Chessboard board, Resident resident, Operation operation, Vector3 position, PieceType type = default) =>
        Server.Get<Chessboards>().TryPerformOperation(scene, board, resident, new CSFacilityAction.Types.Chessboard
        {
            Operation = operation,
            PieceType = type,
            Pos = position,
        });

    /// <summary>Ends a game. Residents then start another one with a human player, but not with each other.</summary>
    private void FinishGame(Scene scene, Chessboard board, Resident resident, int seat)
    {
        var opponent = FindHumanPlayer(scene, board);
        var winner = ToGobangBoard(board).FindWinner();
        var hasWon = winner == Color.Cwhite == (seat == Chessboard.White);
        if (opponent is not null) SayRandomPhrase(resident, opponent, winner == Color.Cidle ? Draws : hasWon ? Wins : Losses);
        if (winner != Color.Cidle) Server.Get<Gobang>().Strengths.UpdateRatings(FindSeatedPlayers(scene, board), _ => !hasWon);
        RunNext(resident, TimeSpan.FromSeconds(6), () =>
        {
            if (board.FindSeat(resident.Uid) is null) return;
            if (opponent is null)
            {
                Server.Get<Chessboards>().RemovePlayer(scene, resident);
                return;
            }
            if (IsGameOver(board)) PerformOperation(scene, board, resident, Operation.OReset, default);
            ContinueGame(scene, board, resident, 0);
        });
    }

    private void StartGameBetweenResidents(Scene scene)
    {
        if (!scene.HasHumanPlayers || Chessboards.GetBoards(scene).Any(board => !board.IsEmpty)) return;
        // Keep the first chessboard free for players, because the guide book leads them there.
        var board = Chessboards.GetBoards(scene)[Server.Random.Next(1, Chessboards.GetBoards(scene).Count)];
        // A player who stands near the chessboard may be about to sit down there.
        if (Server.Get<Facilities>().HasIdlePlayerNear(scene, board.Position)) return;
        var idle = Server.Get<Residents>().FindIdleResidents(scene).ToList();
        // If only a few residents are idle, keep them available for players.
        if (idle.Count < 6 || idle.MinBy(resident => Vector3.Distance(resident.Position, board.Position)) is not { } first) return;
        SeatResident(scene, board, first, Chessboard.White);
    }
}
