/*
 * Plays random valid swaps on the live board and measures how much strength each operation costs
 * the teams. Recording progress notices when the turn changes and then sets a thinking pause. When
 * that is over, the board is copied into a grid of colors, all swaps that would create a match are
 * listed, and one of them is sent through the game service. Damage and the time of the first
 * defeat are collected during the round for the result.
 */
using Client;
using Client.Tests;
using DefProto;
using GameServer;
using Mellowfig.Scripts.Core;
using Operation = DefProto.MatchThree.Types.Operation;
using State = DefProto.MatchThree.Types.State;

namespace Benchmarks;

/// <summary>A simulated new player in the match-three game, who thinks for a few seconds and then makes any valid move.</summary>
internal sealed class MatchThreeNewcomer(ParkPlayer player, int seed) : ClientNewcomer(player, seed)
{
    private const int Size = 8;

    private readonly Dictionary<long, float> damageByMove = [];
    private float lastTotalHp;
    private bool isOwnTurn;
    private double firstTeamDefeatedAt;

    private static SubGameEliminate Game => SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>()!;

    private static SCMatchThreeInfoPush Info => Game.SCMatchThreeInfoData!;

    protected override bool HasRoundStarted => Game.SCMatchThreeInfoData?.State == State.SRunning;

    protected override bool IsRoundOver => Info.State == State.SSettle;

    protected override void RecordProgress()
    {
        var totalHp = Info.Teams.Values.Sum(team => team.Hp);
        // Only a drop counts, so the first update, which compares with 0, records no damage. Drops
        // seen in several updates during the same operation are added up under its number.
        if (totalHp < lastTotalHp)
            damageByMove[Game.OperationUid] = damageByMove.GetValueOrDefault(Game.OperationUid) + lastTotalHp - totalHp;
        lastTotalHp = totalHp;
        // The new pause is set before the base class checks the waiting time in the same update,
        // so the player doesn't move the moment the turn begins.
        if (isOwnTurn != Game.IsSelfCurrentPlay()) (isOwnTurn, SecondsUntilAction) = (!isOwnTurn, GetRandomNumber(1.5, 5));
        if (firstTeamDefeatedAt == 0 && Info.Teams.Values.Any(team => team.Hp <= 0)) firstTeamDefeatedAt = Time;
    }

    protected override void TakeNextAction()
    {
        // These returns leave the waiting time as it is, so the player tries again at the next
        // update, until the board is still.
        if (!isOwnTurn || LevelManager.Instance is not { field: { } field } board || board.DragBlocked || !board.IsStopFallingActual())
            return;
        var colors = new int[Size, Size];
        foreach (var square in field.squaresArray) colors[square.col, square.row] = square.Item?.BoardColor ?? -1;
        // Each number stands for a square and one of two directions, which covers each pair of
        // neighbors once. For example, 19 gives X = 9 % 8 = 1, Y = 9 / 8 = 1 and Right = 1: swap
        // (1, 1) with (2, 1). With Right = 0, the partner is in the next row.
        var found = Enumerable.Range(0, Size * Size * 2)
            .Select(at => (X: at / 2 % Size, Y: at / 2 / Size, Right: at % 2))
            .Where(swap => DoesSwapCreateMatch(colors, swap.X, swap.Y, swap.Right))
            .ToList();
        if (found.Count == 0) return;
        var (x, y, right) = found[Random.Next(found.Count)];
        SecondsUntilAction = GetRandomNumber(2, 7);
        var swap = new MatchThree.Types.MoveItemOp
        {
            SourceX = x, SourceY = y, TargetX = x + right, TargetY = y + 1 - right, Direction = new Vector3()
        };
        GameService.Instance.OnCSMatchThreeOperation(
            Info.RoundId, new Operation { OperationType = MatchThree.Types.OperationType.OtMoveItem, MoveItemOp = swap },
            reply => Game.SetRandSeed(reply.RandSeed));
    }

    /// <summary>
    /// The default of 0 keeps Max from throwing when no strength was lost. The last fact is 0 if no
    /// team was defeated before the round ended.
    /// </summary>
    protected override RoundResult CreateResult() => new(Info.WinTeamColor == Info.Players[Player.Uid].Color, Time,
        ("turns", Info.RoundId),
        ("hardest move, in hundredths of a team", 100 * damageByMove.Values.DefaultIfEmpty(0).Max() / Info.Teams.Values.First().MaxHp),
        ("seconds after the last strength was gone", firstTeamDefeatedAt == 0 ? 0 : Time - firstTeamDefeatedAt));

    /// <summary>
    /// Makes the swap in the grid, looks for a line at both squares, and swaps back, so the next
    /// candidate sees the same board. Squares without a color (-1) and partners beyond the edge are
    /// rejected first.
    /// </summary>
    private static bool DoesSwapCreateMatch(int[,] colors, int x, int y, int stepRight)
    {
        var (toX, toY) = (x + stepRight, y + 1 - stepRight);
        if (toX >= Size || toY >= Size || colors[x, y] < 0 || colors[toX, toY] < 0) return false;
        // A color value above 10 on either square makes the swap valid without any line.
        if (Math.Max(colors[x, y], colors[toX, toY]) > 10) return true;
        (colors[x, y], colors[toX, toY]) = (colors[toX, toY], colors[x, y]);
        var matches = IsInLineOfThree(colors, x, y) || IsInLineOfThree(colors, toX, toY);
        (colors[x, y], colors[toX, toY]) = (colors[toX, toY], colors[x, y]);
        return matches;
    }

    private static bool IsInLineOfThree(int[,] colors, int x, int y)
    {
        // Counting starts at the neighbor, so the square itself isn't included and two equal
        // neighbors on one axis make three. One on the left and one on the right are enough, but
        // one on the left and one above are not.
        int CountSameColor(int dx, int dy)
        {
            var length = 0;
            for (int cx = x + dx, cy = y + dy;
                cx is >= 0 and < Size && cy is >= 0 and < Size && colors[cx, cy] == colors[x, y];
                (cx, cy) = (cx + dx, cy + dy))
                length++;
            return length;
        }
        return CountSameColor(-1, 0) + CountSameColor(1, 0) >= 2 || CountSameColor(0, -1) + CountSameColor(0, 1) >= 2;
    }
}
