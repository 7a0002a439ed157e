using DefProto;
using Google.Protobuf;
using Color = DefProto.Gobang.Types.Color;
using Phase = DefProto.Gobang.Types.Phase;
using Result = DefProto.Gobang.Types.Player.Types.Result;

namespace Server;

/// <summary>One party at gobang: rounds at one table, until somebody has had enough.</summary>
public sealed class GobangRoom : RematchRoom
{
    private const int PlainGift = 100002;
    private const int SpecialGift = 100005;

    private static readonly TimeSpan SetupTime = TimeSpan.FromSeconds(4);
    private static readonly TimeSpan TurnTime = TimeSpan.FromSeconds(60);

    private GobangBoard board = new();
    private SCGobangInfoPush info = new();
    private ServerClock.Timer? turn;
    private long lastPiece;

    /// <summary>Who is left alone is told so, and goes when they like.</summary>
    protected override (string, IMessage)? Farewell => info.Phase == Phase.End
        ? ("room.gobang.exit_push", new SCGobangExitPush())
        : ("room.gobang.again_push", new SCGobangAgainPush { Canceled = true });

    /// <returns>False when it is not the player's turn, or the place is not free.</returns>
    internal bool Put(Player player, int x, int y)
    {
        if (info.Phase != Phase.Running || info.CurrentTurnUid != player.Uid || !board.IsFree(x, y)) return false;
        var piece = new DefProto.Gobang.Types.Piece
        {
            Id = ++lastPiece, Color = info.Players[player.Uid].Color, Position = new Vector2Int32 { X = x, Y = y }
        };
        board.Put(x, y, piece.Color);
        info.Pieces.Add(piece.Id, piece);
        info.LastPieceId = piece.Id;
        var line = board.FindLine(x, y);
        var isOver = line.Count > 0 || board.IsFull;
        if (isOver) turn?.Stop();
        else PassTurn();
        Push("room.gobang.piece_push", new SCGobangPiecePush
        {
            Piece = piece,
            CurrentTurnUid = info.CurrentTurnUid,
            TurnBeginTime = info.TurnBeginTime,
            TurnCountdown = info.TurnCountdown,
        });
        if (isOver) Decide(line.Count > 0 ? player.Uid : 0, line);
        return true;
    }

    protected override void Begin() => BeginRound();

    protected override void TellAgreed(IEnumerable<long> players) =>
        Push("room.gobang.again_push", new SCGobangAgainPush { SelectedUids = { players } });

    protected override void OnCame(Player player) => player.Push("room.gobang.info_push", info);

    /// <summary>Nobody plays alone. Who goes in the middle of a round has lost it.</summary>
    protected override void OnLeft(Player player)
    {
        turn?.Stop();
        var isDecided = info.Phase == Phase.Settle;
        info.Phase = Phase.End;
        if (!isDecided)
        {
            if (info.Pieces.Count > 0)
                foreach (var one in info.Players.Values) one.Result = one.Uid == player.Uid ? Result.Rlost : Result.Rwin;
            Push("room.gobang.info_push", info);
            Settle(Players.Select(left => new GameResult(left.Uid, Rank: 1)));
        }
        End();
    }

    /// <summary>Lays out an empty board. Who had white begins this time.</summary>
    protected override void BeginRound()
    {
        var black = info.Players.Values.FirstOrDefault(player => player.Color == Color.Cwhite)?.Uid
            ?? Players[Random.Next(Players.Count)].Uid;
        board = new GobangBoard();
        info = new SCGobangInfoPush { Phase = Phase.Init, StartTime = Clock.Milliseconds };
        foreach (var player in Players)
        {
            var record = player.Describe();
            info.Players.Add(player.Uid, new DefProto.Gobang.Types.Player
            {
                Uid = player.Uid,
                Nickname = record.NickName,
                PhotoUrl = $"avatar:{record.Avatar}",
                Color = player.Uid == black ? Color.Cblack : Color.Cwhite,
                NormalGift = OfferThanks(player.Uid, PlainGift),
                SpecialGift = OfferThanks(player.Uid, SpecialGift, isSpecial: true),
            });
        }
        Push("room.gobang.info_push", info);
        After(SetupTime, () =>
        {
            info.Phase = Phase.Running;
            info.CurrentTurnUid = black;
            BeginTurn();
            Push("room.gobang.info_push", info);
        });
    }

    private void PassTurn()
    {
        info.CurrentTurnUid = Players.First(player => player.Uid != info.CurrentTurnUid).Uid;
        BeginTurn();
    }

    private void BeginTurn()
    {
        info.TurnBeginTime = Clock.Milliseconds;
        info.TurnCountdown = (long)TurnTime.TotalMilliseconds;
        turn?.Stop();
        var mover = Players.First(player => player.Uid == info.CurrentTurnUid);
        if (mover is Resident)
        {
            turn = After(TimeSpan.FromSeconds(0.8 + Random.NextDouble() * 2), () =>
            {
                var (x, y) = Server.Get<Gobang>().Choose(board, info.Players[mover.Uid].Color, Players);
                Put(mover, x, y);
            });
            return;
        }
        // Who lets their time run out leaves the turn to the other.
        turn = After(TurnTime, () =>
        {
            PassTurn();
            Push("room.gobang.info_push", info);
        });
    }

    /// <param name="winner">0 when the board is full.</param>
    private void Decide(long winner, List<(int X, int Y)> line)
    {
        info.Phase = Phase.Settle;
        foreach (var player in info.Players.Values)
            player.Result = winner == 0 ? Result.Rdraw : player.Uid == winner ? Result.Rwin : Result.Rlost;
        if (winner != 0) Server.Get<Gobang>().Strengths.Learn(Players, player => player.Uid == winner);
        info.WinPieceId.Add(line.Select(place => info.Pieces.Values.First(piece => (piece.Position.X, piece.Position.Y) == place).Id));
        Push("room.gobang.info_push", info);
        Settle(info.Players.Values.Select(player => new GameResult(player.Uid, Rank: player.Result == Result.Rlost ? 2 : 1)));
    }
}
