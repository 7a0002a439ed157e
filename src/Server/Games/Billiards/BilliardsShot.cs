using System.Numerics;
using Engine;
using BallType = DefProto.Billiards.Types.Ball.Types.Type;

namespace Server;

/// <summary>A shot that is tried or played on a table: how the balls run, and what the rules make of it.</summary>
public sealed class BilliardsShot
{
    public const float Step = 0.01f;
    public const int MostPower = 50;

    /// <summary>Steps from one picture of the table to the next, as clients tell each other.</summary>
    public const int FrameSteps = 16;

    private const int Black = 8;
    private const int LongestShot = 3000;

    private readonly HashSet<int> cushioned = [];
    private readonly List<int> potted = [];
    private int touches;

    /// <param name="power">1 to <see cref="MostPower"/>.</param>
    public BilliardsShot(BallTable before, Vector2 way, int power, Action<BallTable>? frame = null)
        : this(Strike(before, way, power), frame)
    {
    }

    /// <param name="struck">The white ball has its speed, and no other ball has moved yet.</param>
    public BilliardsShot(BallTable struck, Action<BallTable>? frame = null)
    {
        Before = struck;
        Table = struck.Copy();
        Table.Met = (a, b, _) =>
        {
            if (a == 0 && First == 0) First = b;
        };
        Table.Bounced = (ball, _) =>
        {
            if (First != 0) touches++;
            if (ball != 0) cushioned.Add(ball);
        };
        Table.Fell = (ball, _) =>
        {
            potted.Add(ball);
            touches++;
        };
        for (var step = 0; step < LongestShot && Table.IsMoving; step++)
        {
            if (step % FrameSteps == 0) frame?.Invoke(Table);
            Table.Step(Step);
        }
        frame?.Invoke(Table);
    }

    public BallTable Before { get; }

    public BallTable Table { get; }

    /// <summary>The first ball that was met; 0 for none.</summary>
    public int First { get; private set; }

    public bool HasPotted(BallType group) => potted.Exists(ball => GroupOf(ball) == group);

    public bool HasPottedWhite => potted.Contains(0);

    public bool HasPottedBlack => potted.Contains(Black);

    /// <summary>The black ball has fallen, and the side had no other left by then.</summary>
    public bool HasClearedTable(BallType own)
    {
        var then = Before.Copy();
        foreach (var ball in potted.TakeWhile(ball => ball != Black)) then.Balls[ball].IsOnTable = false;
        return HasPottedBlack && IsCleared(then, own);
    }

    /// <summary>At least four balls have reached a cushion, or one a pocket.</summary>
    public bool IsRealBreak => cushioned.Count > 3 || potted.Exists(ball => ball is not 0 and not Black);

    public static BallTable Strike(BallTable before, Vector2 way, int power)
    {
        var struck = before.Copy();
        struck.Balls[0].Strike(way * SpeedOf(power), default);
        return struck;
    }

    public static float SpeedOf(int power) => BallTable.SpeedOfStep * power;

    public static BallType GroupOf(int ball) => ball switch
    {
        0 => BallType.CueBall,
        < Black => BallType.SolidsBall,
        Black => BallType.BlackBall,
        _ => BallType.StripesBall,
    };

    /// <summary>Whether a side with these balls may play at a ball now.</summary>
    public static bool IsTarget(BallTable table, BallType own, int ball) => own == BallType.Unknown
        ? ball != Black
        : GroupOf(ball) == (IsCleared(table, own) ? BallType.BlackBall : own);

    public static bool IsCleared(BallTable table, BallType own) => own != BallType.Unknown
        && !Enumerable.Range(1, BallTable.Count - 1).Any(ball => GroupOf(ball) == own && table.Balls[ball].IsOnTable);

    /// <summary>What the side has done wrong, in the words that clients know; none for a fair shot.</summary>
    public string? FindFault(BallType own)
    {
        if (HasPottedWhite) return "You poted cue ball";
        if (First == 0) return "Cue ball didn't strike another ball";
        if (own != BallType.Unknown && !IsTarget(Before, own, First))
            return IsCleared(Before, own) ? "You failed to hit 8 ball"
                : own == BallType.SolidsBall ? "You failed to hit solid ball"
                : "You failed to hit striped ball";
        return touches == 0 ? "No balls hit the ray after first contact" : null;
    }

    /// <summary>Whether the side has potted what it should.</summary>
    public bool HasScored(BallType own) => own == BallType.Unknown ? potted.Exists(ball => ball is not 0 and not Black) : HasPotted(own);
}
