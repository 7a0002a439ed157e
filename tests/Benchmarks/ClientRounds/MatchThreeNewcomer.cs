using Client;
using Client.Tests;
using DefProto;
using GameServer;
using Mellowfig.Scripts.Core;
using Operation = DefProto.MatchThree.Types.Operation;
using State = DefProto.MatchThree.Types.State;

namespace Benchmarks;

/// <summary>A simulated new player in the match-three game, who thinks for some seconds and then makes any valid move.</summary>
internal sealed class MatchThreeNewcomer(ParkPlayer player, int seed) : ClientNewcomer(player, seed)
{
    private const int Size = 8;

    private readonly Dictionary<long, float> moves = [];
    private float left;
    private bool isMine;
    private double emptySince;

    private static SubGameEliminate Game => SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>()!;

    private static SCMatchThreeInfoPush Info => Game.SCMatchThreeInfoData!;

    protected override bool HasBegun => Game.SCMatchThreeInfoData?.State == State.SRunning;

    protected override bool IsOver => Info.State == State.SSettle;

    protected override void Look()
    {
        var strength = Info.Teams.Values.Sum(team => team.Hp);
        if (strength < left) moves[Game.OperationUid] = moves.GetValueOrDefault(Game.OperationUid) + left - strength;
        left = strength;
        if (isMine != Game.IsSelfCurrentPlay()) (isMine, Pause) = (!isMine, Between(1.5, 5));
        if (emptySince == 0 && Info.Teams.Values.Any(team => team.Hp <= 0)) emptySince = Time;
    }

    protected override void Act()
    {
        if (!isMine || LevelManager.Instance is not { field: { } field } board || board.DragBlocked || !board.IsStopFallingActual()) return;
        var colors = new int[Size, Size];
        foreach (var square in field.squaresArray) colors[square.col, square.row] = square.Item?.BoardColor ?? -1;
        var found = Enumerable.Range(0, Size * Size * 2)
            .Select(at => (X: at / 2 % Size, Y: at / 2 / Size, Right: at % 2))
            .Where(swap => IsMatch(colors, swap.X, swap.Y, swap.Right))
            .ToList();
        if (found.Count == 0) return;
        var (x, y, right) = found[Random.Next(found.Count)];
        Pause = Between(2, 7);
        var swap = new MatchThree.Types.MoveItemOp
        {
            SourceX = x, SourceY = y, TargetX = x + right, TargetY = y + 1 - right, Direction = new Vector3()
        };
        GameService.Instance.OnCSMatchThreeOperation(
            Info.RoundId, new Operation { OperationType = MatchThree.Types.OperationType.OtMoveItem, MoveItemOp = swap },
            reply => Game.SetRandSeed(reply.RandSeed));
    }

    protected override RoundResult Sum() => new(Info.WinTeamColor == Info.Players[Player.Uid].Color, Time,
        ("turns", Info.RoundId),
        ("hardest move, in hundredths of a team", 100 * moves.Values.DefaultIfEmpty(0).Max() / Info.Teams.Values.First().MaxHp),
        ("seconds after the last strength was gone", emptySince == 0 ? 0 : Time - emptySince));

    private static bool IsMatch(int[,] colors, int x, int y, int right)
    {
        var (toX, toY) = (x + right, y + 1 - right);
        if (toX >= Size || toY >= Size || colors[x, y] < 0 || colors[toX, toY] < 0) return false;
        if (Math.Max(colors[x, y], colors[toX, toY]) > 10) return true;
        (colors[x, y], colors[toX, toY]) = (colors[toX, toY], colors[x, y]);
        var matches = IsLine(colors, x, y) || IsLine(colors, toX, toY);
        (colors[x, y], colors[toX, toY]) = (colors[toX, toY], colors[x, y]);
        return matches;
    }

    private static bool IsLine(int[,] colors, int x, int y)
    {
        int Run(int dx, int dy)
        {
            var length = 0;
            for (int cx = x + dx, cy = y + dy;
                cx is >= 0 and < Size && cy is >= 0 and < Size && colors[cx, cy] == colors[x, y];
                (cx, cy) = (cx + dx, cy + dy))
                length++;
            return length;
        }
        return Run(-1, 0) + Run(1, 0) >= 2 || Run(0, -1) + Run(0, 1) >= 2;
    }
}
