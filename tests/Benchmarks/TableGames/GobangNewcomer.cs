/*
 * Keeps a copy of the gobang board from the server's pushes and picks squares for a simulated
 * player. On each turn, every free square is rated for both colours, and the best one is sent to
 * the server. Chance enters twice, as a small random bonus per square and as rows that go
 * unnoticed.
 */
using Client;
using DefProto;
using Color = DefProto.Gobang.Types.Color;
using Phase = DefProto.Gobang.Types.Phase;
using Result_ = DefProto.Gobang.Types.Player.Types.Result;

namespace Benchmarks.TableGames;

/// <summary>A simulated new player of gobang (five in a row), who overlooks some of the rows on the board.</summary>
internal sealed class GobangNewcomer : Newcomer
{
    private const int Size = 15;

    private SCGobangInfoPush info = new();
    private readonly Color[,] board = new Color[Size, Size];

    public GobangNewcomer() : base(SubGameType.Gobang)
    {
        AddPushHandler<SCGobangInfoPush>("room.gobang.info_push", push =>
        {
            info = push;
            // The full push describes the whole board, so stones from before must go first.
            Array.Clear(board);
            foreach (var piece in push.Pieces.Values) PlaceStone(piece);
        });
        AddPushHandler<SCGobangPiecePush>("room.gobang.piece_push", push =>
        {
            PlaceStone(push.Piece);
            // This push carries only one stone and the next turn, so the turn is written into the
            // stored state, from which CanAct reads it.
            info.CurrentTurnUid = push.CurrentTurnUid;
        });
    }

    protected override bool IsRunning => info.Phase == Phase.Running;

    protected override bool CanAct => info.CurrentTurnUid == Uid;

    protected override double ThinkingTime => 2 + Random.NextDouble() * 8;

    protected override double Result => info.Players[Uid].Result switch { Result_.Rwin => 1, Result_.Rdraw => 0.5, _ => 0 };

    protected override void TakeNextAction()
    {
        var ownColor = info.Players[Uid].Color;
        var opponentColor = ownColor == Color.Cblack ? Color.Cwhite : Color.Cblack;
        // Scores are never negative, so any free square beats -1. The middle of the board is the
        // starting value.
        var best = (Worth: -1.0, X: 7, Y: 7);
        for (var x = 0; x < Size; x++)
            for (var y = 0; y < Size; y++)
            {
                if (board[x, y] != Color.Cidle) continue;
                // Players notice rows and columns more easily than diagonals, and their own stones more easily than the opponent's.
                var score = Random.NextDouble() + RateSquare(x, y, ownColor, [0, 1, 4, 14, 100], 0.95)
                    + RateSquare(x, y, opponentColor, [0, 0.5, 3, 12, 60], 0.85);
                // With all rows noticed, completing five (100) comes before blocking the
                // opponent's five (60), and that before extending a single own row of three (14).
                // The strict comparison keeps the earlier square on a tie.
                if (score > best.Worth) best = (score, x, y);
            }
        SendRequest<SCGobangPutPiece>(
            "room.gobang.putPiece", new CSGobangPutPiece { Position = new Vector2Int32 { X = best.X, Y = best.Y } });
    }

    protected override void RequestNextRound() => SendRequest<SCGobangAgain>("room.gobang.again", new CSGobangAgain { IsAgree = true });

    private void PlaceStone(DefProto.Gobang.Types.Piece piece) => board[piece.Position.X, piece.Position.Y] = piece.Color;

    /// <summary>Rates a square for one colour. The new player sometimes overlooks a row, which then doesn't count.</summary>
    private double RateSquare(int x, int y, Color color, double[] scoresByLength, double attention)
    {
        var sum = 0.0;
        // Four axes are enough, because each is followed both ways.
        foreach (var (dx, dy) in new[] { (1, 0), (0, 1), (1, 1), (1, -1) })
        {
            var (ahead, openAhead) = CountStonesInDirection(x, y, dx, dy, color);
            var (behind, openBehind) = CountStonesInDirection(x, y, -dx, -dy, color);
            var length = ahead + behind;
            // With fewer than four stones and both ends closed, a stone here can't lead to five in
            // a row. With four, it completes the five, so the ends don't matter.
            if (length < 4 && !openAhead && !openBehind) continue;
            // The length leaves out the square itself. Three own stones with one closed end score
            // 14 * 0.5 = 7.
            var score = scoresByLength[Math.Min(length, 4)] * (length >= 4 || openAhead && openBehind ? 1 : 0.5);
            // For two own stones on a diagonal, the chance is 0.95 - 0.1 - 0.25 = 0.6.
            var chanceToNotice = attention - (dx != 0 && dy != 0 ? 0.1 : 0) - (length < 3 ? 0.25 : 0);
            if (Random.NextDouble() < chanceToNotice) sum += score;
        }
        return sum;
    }

    private (int Stones, bool IsOpen) CountStonesInDirection(int x, int y, int dx, int dy, Color color)
    {
        for (var i = 1; ; i++)
        {
            var (px, py) = (x + i * dx, y + i * dy);
            // The edge of the board closes a row just as an opponent's stone does.
            if (px is < 0 or >= Size || py is < 0 or >= Size) return (i - 1, false);
            if (board[px, py] != color) return (i - 1, board[px, py] == Color.Cidle);
        }
    }
}
