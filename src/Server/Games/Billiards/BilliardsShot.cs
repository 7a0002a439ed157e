using System.Numerics;
using Engine;
using BallType = DefProto.Billiards.Types.Ball.Types.Type;

namespace Server;

/// <summary>Simulates a billiards shot and checks it against the rules.</summary>
public sealed class BilliardsShot
{
    public const float Step = 0.01f;
    public const int MaxPower = 50;

    /// <summary>Number of simulation steps between two frames that are sent to the clients.</summary>
    public const int FrameSteps = 16;

    private const int Black = 8;
    private const int LongestShot = 3000;

    private readonly HashSet<int> cushioned = [];
    private readonly List<int> potted = [];
    private int touches;

    /// <summary>Strikes the white ball, and simulates the shot.</summary>
    /// <param name="power">From 1 to <see cref="MaxPower"/>.</param>
    public BilliardsShot(BallTable table, Vector2 direction, int power, Action<BallTable>? onFrame = null)
        : this(StrikeWhiteBall(table, direction, power), onFrame)
    {
    }

    /// <summary>Simulates a shot that has already been struck.</summary>
    /// <param name="struckTable">A table on which only the white ball is moving.</param>
    public BilliardsShot(BallTable struckTable, Action<BallTable>? onFrame = null)
    {
        TableBefore = struckTable;
        TableAfter = struckTable.Copy();
        TableAfter.BallsCollided = (a, b, _) =>
        {
            if (a == 0 && FirstHitBall == 0) FirstHitBall = b;
        };
        TableAfter.CushionHit = (ball, _) =>
        {
            if (FirstHitBall != 0) touches++;
            if (ball != 0) cushioned.Add(ball);
        };
        TableAfter.BallPotted = (ball, _) =>
        {
            potted.Add(ball);
            touches++;
        };
        for (var step = 0; step < LongestShot && TableAfter.IsMoving; step++)
        {
            if (step % FrameSteps == 0) onFrame?.Invoke(TableAfter);
            TableAfter.Step(Step);
        }
        onFrame?.Invoke(TableAfter);
    }

    public BallTable TableBefore { get; }

    public BallTable TableAfter { get; }

    /// <summary>Number of the first ball that the white ball has hit, or 0 if it hasn't hit any.</summary>
    public int FirstHitBall { get; private set; }

    public bool HasPotted(BallType ballType) => potted.Exists(ball => GetBallType(ball) == ballType);

    public bool HasPottedWhite => potted.Contains(0);

    public bool HasPottedBlack => potted.Contains(Black);

    /// <summary>Returns whether the shot has potted the black ball after all of the team's own balls.</summary>
    public bool HasClearedTable(BallType ownBalls)
    {
        var table = TableBefore.Copy();
        foreach (var ball in potted.TakeWhile(ball => ball != Black)) table.Balls[ball].IsOnTable = false;
        return HasPottedBlack && AreAllBallsPotted(table, ownBalls);
    }

    /// <summary>Whether the break was valid. At least four balls must reach a cushion, or one must be potted.</summary>
    public bool IsValidBreak => cushioned.Count > 3 || potted.Exists(ball => ball is not 0 and not Black);

    public static BallTable StrikeWhiteBall(BallTable table, Vector2 direction, int power)
    {
        var struck = table.Copy();
        struck.Balls[0].Strike(direction * GetBallSpeed(power), default);
        return struck;
    }

    public static float GetBallSpeed(int power) => BallTable.SpeedPerPowerStep * power;

    public static BallType GetBallType(int ballNumber) => ballNumber switch
    {
        0 => BallType.CueBall,
        < Black => BallType.SolidsBall,
        Black => BallType.BlackBall,
        _ => BallType.StripesBall,
    };

    /// <summary>
    /// Returns whether a team may aim at a ball now. The black ball is only allowed once all of the team's own balls are potted.
    /// </summary>
    public static bool IsLegalTarget(BallTable table, BallType ownBalls, int ballNumber) => ownBalls == BallType.Unknown
        ? ballNumber != Black
        : GetBallType(ballNumber) == (AreAllBallsPotted(table, ownBalls) ? BallType.BlackBall : ownBalls);

    public static bool AreAllBallsPotted(BallTable table, BallType ownBalls) => ownBalls != BallType.Unknown
        && !Enumerable.Range(1, BallTable.Count - 1).Any(ball => GetBallType(ball) == ownBalls && table.Balls[ball].IsOnTable);

    /// <summary>Returns the foul that was committed, as a text that clients recognise, or null if the shot was fair.</summary>
    public string? FindFoul(BallType ownBalls)
    {
        if (HasPottedWhite) return "You poted cue ball";
        if (FirstHitBall == 0) return "Cue ball didn't strike another ball";
        if (ownBalls != BallType.Unknown && !IsLegalTarget(TableBefore, ownBalls, FirstHitBall))
            return AreAllBallsPotted(TableBefore, ownBalls) ? "You failed to hit 8 ball"
                : ownBalls == BallType.SolidsBall ? "You failed to hit solid ball"
                : "You failed to hit striped ball";
        return touches == 0 ? "No balls hit the ray after first contact" : null;
    }

    /// <summary>
    /// Returns whether the shot has potted one of the team's balls. Until solids and stripes are assigned, any ball but the black one
    /// counts.
    /// </summary>
    public bool HasScored(BallType ownBalls) =>
        ownBalls == BallType.Unknown ? potted.Exists(ball => ball is not 0 and not Black) : HasPotted(ownBalls);
}
