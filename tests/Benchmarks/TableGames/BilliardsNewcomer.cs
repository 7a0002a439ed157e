/*
 * Plays whole billiards frames in memory and prints the share won, the durations and the number of
 * shots. In each frame, player 0 is the newcomer, who aims by simple geometry with a random error,
 * and player 1 is the resident's AI. SimulateMatch takes one shot per pass, goes on with the table
 * that the shot leaves behind, and then applies the rules for the black ball, fouls, groups and
 * turns.
 */
using System.Numerics;
using Engine;
using Server;
using BallType = DefProto.Billiards.Types.Ball.Types.Type;

namespace Benchmarks.TableGames;

/// <summary>Simulates billiards matches between a new player and a resident, and prints how often the new player wins.</summary>
internal static class BilliardsNewcomer
{
    /// <summary>Standard deviation of the new player's aim, in radians.</summary>
    private const float AimingError = 0.02f;

    private const double SecondsPerNewcomerShot = 14;
    private const double SecondsPerResidentShot = 4;

    /// <summary>
    /// The count must be at least 1, because the shortest and longest times are read from the
    /// sorted list.
    /// </summary>
    public static void SimulateMatches(int matchCount)
    {
        // Each index seeds its own frame. The parallel query may return frames in any order, which
        // doesn't matter for counts, averages and sorted times.
        var results = Enumerable.Range(0, matchCount).AsParallel().Select(SimulateMatch).ToList();
        var times = results.Select(frame => frame.Seconds).Order().ToList();
        Console.WriteLine(
            $"Billiards: {results.Count(frame => frame.IsWon) / (double)matchCount:0%} of {matchCount} frames won, "
                + $"{times[0]:0} to {times[^1]:0} s, half of them within {times[matchCount / 2]:0} s, "
                + $"{results.Average(frame => frame.Visits):0.0} shots each, "
                + $"{results.Count(frame => frame.IsByBlack)} decided by the black ball too early, "
                + $"{results.Count(frame => frame.Visits == 1)} by the first shot");
    }

    private static (bool IsWon, double Seconds, int Visits, bool IsByBlack) SimulateMatch(int seed)
    {
        var random = new Random(seed);
        var mind = new BilliardsAI(random);
        var table = new BallTable();
        table.RackBalls(random.Next());
        var groups = new BallType[2];
        var (turn, hasBroken, hasBallInHand, seconds) = (random.Next(2), false, false, 0.0);
        for (var shots = 1; ; shots++)
        {
            var own = groups[turn];
            if (hasBallInHand) table.PlaceBall(0, mind.ChooseWhiteBallPosition(table, own, !hasBroken));
            var (way, power) = turn == 0 ? ChooseShot(table, own, hasBroken, random) : mind.ChooseShot(table, own, !hasBroken);
            var steps = 0;
            var shot = new BilliardsShot(table, way, power, _ => steps++);
            // The callback counts the simulated frames, so the time of a shot is the player's
            // fixed time plus the time that the balls roll.
            seconds += (turn == 0 ? SecondsPerNewcomerShot : SecondsPerResidentShot) + steps * BilliardsShot.FrameSteps
                * BilliardsShot.Step;
            table = shot.TableAfter;
            var fault = shot.FindFoul(own);
            if (shot.HasPottedBlack)
            {
                // The black ball ends the frame. It counts as fair only if the player's own balls
                // were gone before this shot. The newcomer wins by a fair pot of their own (true
                // == true) or by an unfair one of the resident (false == false).
                var isFair = fault is null && BilliardsShot.AreAllBallsPotted(shot.TableBefore, own);
                return (isFair == (turn == 0), seconds, shots, !isFair);
            }
            if (!hasBroken && !shot.IsValidBreak) fault = "Invalid Strike";
            var isBreak = !hasBroken;
            hasBroken = true;
            // Groups are given out once, by the first shot without a foul after the break that
            // pots a coloured ball. If both kinds fall, solids take precedence. The variable own
            // keeps its old value until the next shot.
            if (fault is null && own == BallType.Unknown && !isBreak)
            {
                var (solids, stripes) = (shot.HasPotted(BallType.SolidsBall), shot.HasPotted(BallType.StripesBall));
                if (solids || stripes)
                {
                    (groups[turn], groups[1 - turn]) = solids
                        ? (BallType.SolidsBall, BallType.StripesBall)
                        : (BallType.StripesBall, BallType.SolidsBall);
                }
            }
            if (shot.HasPottedWhite) table.PlaceBall(0, table.FindWhiteBallPosition(atCenter: true));
            hasBallInHand = fault is not null;
            // The player stays at the table only after scoring without a foul.
            if (fault is not null || !shot.HasScored(own)) turn = 1 - turn;
        }
    }

    /// <summary>Returns the new player's shot at the ball that looks easiest to pot.</summary>
    private static (Vector2 Way, int Power) ChooseShot(BallTable table, BallType ownBalls, bool hasBroken, Random random)
    {
        var white = table.Balls[0].Position;
        if (!hasBroken) return (AddAimingError(Vector2.Normalize(BallTable.RackPosition - white), random), 30 + random.Next(20));
        // The upward direction remains only if no legal ball can be hit first.
        var best = (Worth: float.MinValue, Way: Vector2.UnitY);
        for (var ball = 1; ball < BallTable.Count; ball++)
        {
            if (!table.Balls[ball].IsOnTable || !BilliardsShot.IsLegalTarget(table, ownBalls, ball)) continue;
            var target = table.Balls[ball].Position;
            // A straight hit is the fallback. A pocket shot with a dot product of 0.9 and a
            // distance of 10 scores 0.9 - 0.5 = 0.4, well above -2.
            Consider(Vector2.Normalize(target - white), -2);
            foreach (var (pocket, _) in BallTable.Pockets)
            {
                var line = Vector2.Normalize(pocket - target);
                // To send the target along the line to the pocket, the white ball's centre must be
                // two radii behind the target at contact.
                var direction = Vector2.Normalize(target - line * BallTable.Radius * 2 - white);
                Consider(direction, Vector2.Dot(direction, line) - Vector2.Distance(target, pocket) * 0.05f);
            }

            void Consider(Vector2 direction, float score)
            {
                table.FindFirstContact(white, direction, out var met);
                // Another ball in the way would be met first, so such a direction is dropped.
                if (met == ball && score > best.Worth) best = (score, direction);
            }
        }
        return (AddAimingError(best.Way, random), 14 + random.Next(16));
    }

    /// <summary>
    /// The sum of three uniform numbers has a standard deviation of 0.5. Doubled and multiplied by
    /// AimingError, it gives 0.02 radians, and the error never exceeds 1.5 * 2 * 0.02 = 0.06.
    /// </summary>
    private static Vector2 AddAimingError(Vector2 direction, Random random) =>
        Vector2.Transform(
            direction, Matrix3x2.CreateRotation(
                (random.NextSingle() + random.NextSingle() + random.NextSingle() - 1.5f) * 2 * AimingError));
}
