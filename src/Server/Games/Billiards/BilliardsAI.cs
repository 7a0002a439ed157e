using System.Numerics;
using Engine;
using BallType = DefProto.Billiards.Types.Ball.Types.Type;

namespace Server;

/// <summary>Chooses a resident's shots at billiards. It simulates several shots, takes the best one, and adds an aiming error.</summary>
/// <param name="errorFactor">Factor for the aiming error. The higher it is, the easier the resident is to beat.</param>
public sealed class BilliardsAI(Random random, float errorFactor = 1)
{
    private const int MaxTries = 24;

    /// <summary>Standard deviation of a resident's aiming error, in radians.</summary>
    private const float AimingError = 0.05f;

    private static readonly int[] Powers = [11, 17, 26];

    public (Vector2 Way, int Power) ChooseShot(BallTable table, BallType ownBalls, bool isBreak)
    {
        var white = table.Balls[0].Position;
        if (isBreak) return AddAimingError(table, ownBalls, Vector2.Normalize(BallTable.RackPosition - white), 42 + random.Next(8));
        var best = (Way: Vector2.UnitY, Power: 15);
        var bestScore = float.MinValue;
        foreach (var direction in FindShotDirections(table, ownBalls).Take(MaxTries / Powers.Length))
            foreach (var power in Powers)
            {
                var score = RateShot(new BilliardsShot(table, direction, power), ownBalls) - power * 0.01f;
                if (score <= bestScore) continue;
                bestScore = score;
                best = (direction, power);
            }
        return AddAimingError(table, ownBalls, best.Way, best.Power);
    }

    /// <summary>
    /// Adds a random aiming error to a shot. Errors that would pot the black ball too early are avoided, because they would lose the match.
    /// </summary>
    private (Vector2 Way, int Power) AddAimingError(BallTable table, BallType ownBalls, Vector2 intendedDirection, int power)
    {
        for (var tries = 0; ; tries++)
        {
            var direction = RotateSlightly(intendedDirection);
            if (tries == MaxTries || BilliardsShot.AreAllBallsPotted(table, ownBalls)
                || !new BilliardsShot(table, direction, power).HasPottedBlack)
                return (direction, power);
        }
    }

    /// <summary>
    /// Returns where a resident puts the white ball after a foul. If possible, the white ball lines up with another ball and a pocket.
    /// </summary>
    public Vector2 ChooseWhiteBallPosition(BallTable table, BallType ownBalls, bool isBreak)
    {
        if (isBreak) return table.FindWhiteBallPosition(atCenter: false);
        foreach (var (ball, pocket) in FindPottableBalls(table, ownBalls))
        {
            var target = table.Balls[ball].Position;
            var back = Vector2.Normalize(target - pocket);
            for (var distance = 1.6f; distance > 0.5f; distance -= 0.3f)
            {
                var place = target + back * distance;
                var inside = Vector2.Abs(place - BallTable.Center) - BallTable.HalfSize + new Vector2(0.4f);
                if (inside is { X: < 0, Y: < 0 } && table.IsFreeForWhiteBall(place)) return place;
            }
        }
        return table.FindWhiteBallPosition(atCenter: true);
    }

    private static float RateShot(BilliardsShot shot, BallType ownBalls)
    {
        var isFair = shot.FindFoul(ownBalls) is null;
        if (shot.HasPottedBlack) return isFair && shot.HasClearedTable(ownBalls) ? 100 : -100;
        if (!isFair) return shot.HasPottedWhite ? -20 : -10;
        return shot.HasScored(ownBalls) ? 10 : 0;
    }

    /// <summary>Returns directions in which to strike the white ball. Shots that may pot a ball come first.</summary>
    private static IEnumerable<Vector2> FindShotDirections(BallTable table, BallType ownBalls)
    {
        var white = table.Balls[0].Position;
        foreach (var (ball, pocket) in FindPottableBalls(table, ownBalls)
            .OrderByDescending(line => RateStraightness(table, white, line.Ball, line.Pocket)))
        {
            var target = table.Balls[ball].Position;
            var direction = Vector2.Normalize(target + Vector2.Normalize(target - pocket) * BallTable.Radius * 2 - white);
            table.FindFirstContact(white, direction, out var met);
            if (met == ball) yield return direction;
        }
        foreach (var ball in FindTargetBalls(table, ownBalls)) yield return Vector2.Normalize(table.Balls[ball].Position - white);
    }

    private static float RateStraightness(BallTable table, Vector2 whiteBallPosition, int ball, Vector2 pocket)
    {
        var target = table.Balls[ball].Position;
        return Vector2.Dot(Vector2.Normalize(target - whiteBallPosition), Vector2.Normalize(pocket - target))
            - Vector2.Distance(target, pocket)
            * 0.04f;
    }

    private static IEnumerable<int> FindTargetBalls(BallTable table, BallType ownBalls) =>
        Enumerable.Range(1, BallTable.Count - 1)
            .Where(ball => table.Balls[ball].IsOnTable && BilliardsShot.IsLegalTarget(table, ownBalls, ball));

    /// <summary>Returns the balls that can be potted now, each with a pocket that it can reach.</summary>
    private static IEnumerable<(int Ball, Vector2 Pocket)> FindPottableBalls(BallTable table, BallType ownBalls)
    {
        foreach (var ball in FindTargetBalls(table, ownBalls))
            foreach (var (pocket, _) in BallTable.Pockets)
            {
                var from = table.Balls[ball].Position;
                table.FindFirstContact(from, Vector2.Normalize(pocket - from), out var met, ball);
                if (met <= 0) yield return (ball, pocket);
            }
    }

    private Vector2 RotateSlightly(Vector2 direction)
    {
        // Add up three random numbers, so that small errors are more likely than large ones.
        var angle = (random.NextSingle() + random.NextSingle() + random.NextSingle() - 1.5f) * 2 * AimingError * errorFactor;
        return Vector2.Transform(direction, Matrix3x2.CreateRotation(angle));
    }
}
