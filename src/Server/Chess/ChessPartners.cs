using DefProto;
using Color = DefProto.Gobang.Types.Color;
using Operation = DefProto.ChessboardState.Types.Operation;
using PieceType = DefProto.ChessboardState.Types.PieceType;

namespace Server;

/// <summary>
/// Residents who come to a chessboard where somebody waits, and play five in a row with them. Now and then two of them
/// play by themselves.
/// </summary>
public sealed class ChessPartners : Feature
{
    private const int MoveSteps = 6;

    /// <summary>How long a resident waits for somebody to come back, in steps.</summary>
    private const int Patience = 24;

    private static readonly TimeSpan StepTime = TimeSpan.FromSeconds(0.5);
    private static readonly TimeSpan MoveTime = TimeSpan.FromSeconds(0.12);
    private static readonly TimeSpan OwnGames = TimeSpan.FromSeconds(40);

    /// <summary>Whoever stands so near a board wants to play.</summary>
    private const float Near = 4;

    private static readonly string[] Hellos = ["一起下五子棋吧！", "我来陪你下一盘～", "有位子吗？来一局！"];
    private static readonly string[] Wins = ["五子连珠！再来一局？", "承让承让～", "哈哈，这局我赢了！"];
    private static readonly string[] Losses = ["你好厉害！再来一局吧", "棋艺惊人！", "哎呀，没看到这一手…"];
    private static readonly string[] Draws = ["棋盘都下满了，平局！再来一局？"];

    private readonly List<Scene> parks = [];

    public ChessPartners(ParkServer server) : base(server) => server.Clock.Every(OwnGames, () => parks, PlayAmongThemselves);

    public override void OnOpened(Scene scene)
    {
        if (scene.Type == "park") parks.Add(scene);
    }

    public override void OnClosed(Scene scene) => parks.Remove(scene);

    /// <summary>Somebody has sat down: when nobody sits opposite, a resident comes.</summary>
    internal void OnSeated(Scene scene, Chessboard board)
    {
        if (board.State.PlayerId.Count != 1) return;
        var seat = board.State.PlayerId.ContainsKey(Chessboard.White) ? Chessboard.Black : Chessboard.White;
        Server.Get<Residents>().SendCompany(
            scene, board.ExitOf(seat),
            () => board.State.PlayerId.Count == 1 && board.State.PlayerId.TryGetValue(1 - seat, out var lonely) ? scene.Find(lonely) : null,
            resident => SitDown(scene, board, resident, seat));
    }

    private void SitDown(Scene scene, Chessboard board, Resident resident, int seat)
    {
        resident.Occupation = Server.Get<Chessboards>();
        Server.Get<Chessboards>().Seat(scene, board, resident, seat);
        if (HasGuest(scene, board)) Say(resident, Hellos);
        Think(scene, board, resident, 0);
    }

    /// <summary>Whether a player from outside sits at the board.</summary>
    private static bool HasGuest(Scene scene, Chessboard board) => FindPlayers(scene, board).Exists(player => player is not Resident);

    private static List<Player> FindPlayers(Scene scene, Chessboard board) =>
        [.. board.State.PlayerId.Values.Select(scene.Find).OfType<Player>()];

    private void Say(Resident partner, string[] words) =>
        Server.Get<Chat>().Say(partner, words[Server.Random.Next(words.Length)], CSSceneChat.Types.Type.Scene);

    /// <summary>Looks at the board again and again, and moves when it is the resident's turn.</summary>
    private void Think(Scene scene, Chessboard board, Resident partner, int waited)
    {
        if (board.SeatOf(partner.Uid) is not { } seat) return;
        var isAlone = board.State.PlayerId.Count == 1;
        if (isAlone && waited > Patience)
        {
            Server.Get<Chessboards>().Leave(scene, partner);
            return;
        }
        if (isAlone)
        {
            Again(waited + 1);
            return;
        }
        if (FindFriend(scene, board) is { } friend)
        {
            board.Offered.Add(friend);
            Say(partner, [$"{friend.Name}，位子给你留着呢，快来坐！"]);
            Server.Get<Chessboards>().Leave(scene, partner);
            // They may only want to watch.
            OnSeated(scene, board);
            return;
        }
        if (IsOver(board))
        {
            End(scene, board, partner, seat);
            return;
        }
        var other = board.State.PlayerId[1 - seat];
        var isOwnTurn = board.LastMover is { } last ? last != seat : seat == Chessboard.Black;
        if (!isOwnTurn || board.IsHolding(other) || board.IsFull)
        {
            Again(0);
            return;
        }
        var (x, y) = Server.Get<Gobang>().Choose(
            Read(board), seat == Chessboard.White ? Color.Cwhite : Color.Cblack, FindPlayers(scene, board));
        Server.Clock.After(
            TimeSpan.FromSeconds(0.8 + Server.Random.NextDouble() * 1.6),
            () => Begin(scene, board, partner, (x - Chessboard.LastLine, y - Chessboard.LastLine)));

        void Again(int steps) => Server.Clock.After(StepTime, () => Think(scene, board, partner, steps));
    }

    /// <summary>A friend who has come to a board where a player sits opposite a resident.</summary>
    private Player? FindFriend(Scene scene, Chessboard board) => HasGuest(scene, board)
        ? scene.Players.FirstOrDefault(
            player => player is not Resident
                && player.Transform.Speed == 0
                && Vector3.Distance(player.Position, board.Place) < Near
                && !board.Offered.Contains(player)
                && Server.Get<Facilities>().FindRide(scene, player) is null)
        : null;

    private static bool IsOver(Chessboard board) => board.IsFull || Read(board).FindWinner() != Color.Cidle;

    /// <summary>The chessmen, as those see them who think about the next one.</summary>
    private static GobangBoard Read(Chessboard board)
    {
        var read = new GobangBoard(2 * Chessboard.LastLine + 1);
        foreach (var piece in board.State.Pieces.Values)
            read.Put(
                (int)piece.Pos.X + Chessboard.LastLine, (int)piece.Pos.Y + Chessboard.LastLine,
                piece.PieceType == PieceType.PtWhite ? Color.Cwhite : Color.Cblack);
        return read;
    }

    private static PieceType ColorOf(int seat) => seat == Chessboard.White ? PieceType.PtWhite : PieceType.PtBlack;

    private void Begin(Scene scene, Chessboard board, Resident partner, (int X, int Y) point)
    {
        if (board.SeatOf(partner.Uid) is not { } seat) return;
        Do(scene, board, partner, Operation.ONew, board.Heap(seat), ColorOf(seat));
        Carry(scene, board, partner, point, board.State.Pieces.Count, 1);
    }

    /// <summary>Carries a chessman over the board, as a hand would.</summary>
    /// <param name="before">How many chessmen lay there when it was taken.</param>
    private void Carry(Scene scene, Chessboard board, Resident partner, (int X, int Y) point, int before, int step) =>
        Server.Clock.After(MoveTime, () =>
        {
            if (board.SeatOf(partner.Uid) is not { } seat) return;
            if (step > MoveSteps)
            {
                var isOvertaken = board.State.Pieces.Count > before;
                Do(scene, board, partner, Operation.OPutDown, new Vector3(point.X, point.Y, 0));
                // Who did not wait for this move has made theirs already.
                if (isOvertaken) board.LastMover = 1 - seat;
                Think(scene, board, partner, 0);
                return;
            }
            var share = (float)step / MoveSteps;
            var way = Vector3.Lerp(board.Heap(seat), board.Point(point.X, point.Y), share);
            Do(scene, board, partner, Operation.OMove, way + new Vector3(0, 0.3f * MathF.Sin(share * MathF.PI), 0));
            Carry(scene, board, partner, point, before, step + 1);
        });

    private void Do(Scene scene, Chessboard board, Resident partner, Operation operation, Vector3 place, PieceType type = default) =>
        Server.Get<Chessboards>().Do(scene, board, partner, new CSFacilityAction.Types.Chessboard
        {
            Operation = operation,
            PieceType = type,
            Pos = place,
        });

    /// <summary>The game is over: one more with a guest, while two residents go for a walk.</summary>
    private void End(Scene scene, Chessboard board, Resident partner, int seat)
    {
        var withGuest = HasGuest(scene, board);
        var winner = Read(board).FindWinner();
        var hasWon = winner == Color.Cwhite == (seat == Chessboard.White);
        if (withGuest) Say(partner, winner == Color.Cidle ? Draws : hasWon ? Wins : Losses);
        if (winner != Color.Cidle) Server.Get<Gobang>().Strengths.Learn(FindPlayers(scene, board), _ => !hasWon);
        Server.Clock.After(TimeSpan.FromSeconds(6), () =>
        {
            if (board.SeatOf(partner.Uid) is null) return;
            if (!withGuest)
            {
                Server.Get<Chessboards>().Leave(scene, partner);
                return;
            }
            if (IsOver(board)) Do(scene, board, partner, Operation.OReset, default);
            Think(scene, board, partner, 0);
        });
    }

    private void PlayAmongThemselves(Scene scene)
    {
        if (!scene.HasHumanPlayers || Chessboards.Boards(scene).Any(board => !board.IsEmpty)) return;
        // The first is the one to which the map leads friends: it stays free for them.
        var board = Chessboards.Boards(scene)[Server.Random.Next(1, Chessboards.Boards(scene).Count)];
        // Who has just come is about to sit down there.
        if (Server.Get<Facilities>().HasFriend(scene, board.Place)) return;
        var idle = Server.Get<Residents>().FindIdle(scene).ToList();
        // A player alone with few wants them for themselves.
        if (idle.Count < 6 || idle.MinBy(resident => Vector3.Distance(resident.Position, board.Place)) is not { } first) return;
        SitDown(scene, board, first, Chessboard.White);
    }
}
