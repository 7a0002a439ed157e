using System.Numerics;
using Engine;
using BallType = DefProto.Billiards.Types.Ball.Types.Type;

namespace Server;

/// <summary>
/// How a resident plays: it looks for balls that can fall, tries a few shots in its head, and strikes not quite where it
/// wanted to.
/// </summary>
/// <param name="ease">How much farther than usual its strikes go astray.</param>
public sealed class BilliardsAI(Random random, float ease = 1)
{
    private const int MostTries = 24;

    /// <summary>How far a strike goes astray, in radians.</summary>
    private const float Unsteadiness = 0.05f;

    private static readonly int[] Powers = [11, 17, 26];

    public (Vector2 Way, int Power) Choose(BallTable table, BallType own, bool isBreak)
    {
        var white = table.Balls[0].Position;
        if (isBreak) return Strike(table, own, Vector2.Normalize(BallTable.RackPlace - white), 42 + random.Next(8));
        var best = (Way: Vector2.UnitY, Power: 15);
        var most = float.MinValue;
        foreach (var way in FindWays(table, own).Take(MostTries / Powers.Length))
            foreach (var power in Powers)
            {
                var worth = Judge(new BilliardsShot(table, way, power), own) - power * 0.01f;
                if (worth <= most) continue;
                most = worth;
                best = (way, power);
            }
        return Strike(table, own, best.Way, best.Power);
    }

    /// <summary>Strikes not quite where it wanted to, but never so that the black ball decides the match by accident.</summary>
    private (Vector2 Way, int Power) Strike(BallTable table, BallType own, Vector2 wanted, int power)
    {
        for (var tries = 0; ; tries++)
        {
            var way = Stray(wanted);
            if (tries == MostTries || BilliardsShot.IsCleared(table, own) || !new BilliardsShot(table, way, power).HasPottedBlack)
                return (way, power);
        }
    }

    /// <summary>Where to put the white ball: in a line with a ball and a pocket.</summary>
    public Vector2 Place(BallTable table, BallType own, bool isBreak)
    {
        if (isBreak) return table.FindSpot(center: false);
        foreach (var (ball, pocket) in Lines(table, own))
        {
            var target = table.Balls[ball].Position;
            var back = Vector2.Normalize(target - pocket);
            for (var far = 1.6f; far > 0.5f; far -= 0.3f)
            {
                var place = target + back * far;
                var inside = Vector2.Abs(place - BallTable.Center) - BallTable.Reach + new Vector2(0.4f);
                if (inside is { X: < 0, Y: < 0 } && table.IsFree(place)) return place;
            }
        }
        return table.FindSpot(center: true);
    }

    private static float Judge(BilliardsShot shot, BallType own)
    {
        var isFair = shot.FindFault(own) is null;
        if (shot.HasPottedBlack) return isFair && shot.HasClearedTable(own) ? 100 : -100;
        if (!isFair) return shot.HasPottedWhite ? -20 : -10;
        return shot.HasScored(own) ? 10 : 0;
    }

    /// <summary>
    /// Directions that may send a ball of the own group to a pocket, the straightest first; else those that at least meet
    /// one.
    /// </summary>
    private static IEnumerable<Vector2> FindWays(BallTable table, BallType own)
    {
        var white = table.Balls[0].Position;
        foreach (var (ball, pocket) in Lines(table, own).OrderByDescending(line => Straightness(table, white, line.Ball, line.Pocket)))
        {
            var target = table.Balls[ball].Position;
            var way = Vector2.Normalize(target + Vector2.Normalize(target - pocket) * BallTable.Radius * 2 - white);
            table.Aim(white, way, out var met);
            if (met == ball) yield return way;
        }
        foreach (var ball in Targets(table, own)) yield return Vector2.Normalize(table.Balls[ball].Position - white);
    }

    private static float Straightness(BallTable table, Vector2 white, int ball, Vector2 pocket)
    {
        var target = table.Balls[ball].Position;
        return Vector2.Dot(Vector2.Normalize(target - white), Vector2.Normalize(pocket - target)) - Vector2.Distance(target, pocket)
            * 0.04f;
    }

    private static IEnumerable<int> Targets(BallTable table, BallType own) =>
        Enumerable.Range(1, BallTable.Count - 1).Where(ball => table.Balls[ball].IsOnTable && BilliardsShot.IsTarget(table, own, ball));

    /// <summary>Balls that have a free way to a pocket.</summary>
    private static IEnumerable<(int Ball, Vector2 Pocket)> Lines(BallTable table, BallType own)
    {
        foreach (var ball in Targets(table, own))
            foreach (var (pocket, _) in BallTable.Pockets)
            {
                var from = table.Balls[ball].Position;
                table.Aim(from, Vector2.Normalize(pocket - from), out var met, ball);
                if (met <= 0) yield return (ball, pocket);
            }
    }

    private Vector2 Stray(Vector2 way)
    {
        // Mostly a little, seldom much.
        var angle = (random.NextSingle() + random.NextSingle() + random.NextSingle() - 1.5f) * 2 * Unsteadiness * ease;
        return Vector2.Transform(way, Matrix3x2.CreateRotation(angle));
    }
}
