/*
 * Plays shots on a simulated billiard table and checks where the balls go and which callbacks
 * fire. Tests start from RackBalls, or from CreateEmptyTable with balls put down by PlaceBall,
 * then set a ball going with Strike or a velocity. Nothing moves until Step is called;
 * RunUntilBallsStop does so in steps of 0.01, while some tests step by themselves to catch the
 * moment of the first hit.
 */
using System.Numerics;

namespace Engine.Tests;

public sealed class BallTableTests
{
    [Theory]
    [InlineData(7)]
    [InlineData(int.MinValue)]
    public void Balls_spread_and_come_to_rest_after_a_break_shot(int seed)
    {
        var (table, before) = (new BallTable(), new BallTable());
        table.RackBalls(seed);
        before.RackBalls(seed);
        Assert.Equal(before.Balls.Select(ball => ball.Position), table.Balls.Select(ball => ball.Position));
        // The black ball lies in the middle of the rack, and balls 1 and 15 lie in its far corners.
        Assert.Equal(BallTable.RackPosition.X, table.Balls[8].Position.X, 0.05f);
        Assert.Equal(table.Balls[1].Position.Y, table.Balls[15].Position.Y, 0.05f);

        table.Balls[0].Strike(new Vector2(0.005f, 1) * BallTable.SpeedPerPowerStep * 48, default);
        var steps = RunUntilBallsStop(table);
        // This also catches a table that never comes to rest, since RunUntilBallsStop then gives
        // up and returns 5000.
        Assert.InRange(steps, 300, 1500);
        Assert.True(Enumerable.Range(1, 15).Count(i => Vector2.Distance(table.Balls[i].Position, before.Balls[i].Position) > 1) >= 8);
        Assert.All(
            table.Balls.Where(ball => ball.IsOnTable),
            ball =>
                Assert.True(
                    Vector2.Abs(ball.Position - BallTable.Center) is var away
                        && away.X < BallTable.HalfSize.X + 0.3f
                        && away.Y < BallTable.HalfSize.Y + 0.3f));
    }

    /// <summary>A break shot counts if a ball is potted or four balls touch a cushion.</summary>
    [Fact]
    public void Straight_break_shot_is_valid()
    {
        for (var seed = 0; seed < 40; seed++)
        {
            var (table, bounced, fallen) = (new BallTable(), new HashSet<int>(), 0);
            table.RackBalls(seed);
            // The set counts a ball once however often it bounces. The white ball is left out of
            // both counts, here by the Remove(0) below and in the next line by ball > 0.
            table.CushionHit = (ball, _) => bounced.Add(ball);
            table.BallPotted = (ball, _) => fallen += ball > 0 ? 1 : 0;
            table.Balls[0].Strike(Vector2.UnitY * BallTable.SpeedPerPowerStep * 50, default);
            RunUntilBallsStop(table);
            bounced.Remove(0);
            Assert.True(fallen > 0 || bounced.Count > 3, $"Seed {seed}");
        }
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.15f)]
    [InlineData(-0.3f)]
    public void Ball_moves_in_the_predicted_direction_when_it_is_hit(float aside)
    {
        var table = CreateEmptyTable();
        table.PlaceBall(0, new Vector2(0, -3));
        table.PlaceBall(5, new Vector2(aside, 0));
        var way = Vector2.UnitY;
        // FindFirstContact gives the distance that the white ball's centre travels until it
        // touches another ball. From that point, the struck ball must leave along the line between
        // the two centres, which for an offset of 0 is straight ahead.
        var touch = table.Balls[0].Position + way * table.FindFirstContact(table.Balls[0].Position, way, out var met);
        Assert.Equal(5, met);
        var line = Vector2.Normalize(table.Balls[5].Position - touch);
        table.Balls[0].Strike(way * 9, default);
        while (table.Balls[5].IsAtRest) table.Step(0.01f);
        Assert.Equal(line.X, Vector2.Normalize(table.Balls[5].Velocity).X, 0.005f);
    }

    [Fact]
    public void Aiming_line_ends_at_a_pocket()
    {
        // The distance must not exceed the way to the pocket, so a line that runs on past it
        // fails.
        foreach (var (place, _) in BallTable.Pockets)
            Assert.InRange(CreateEmptyTable().FindFirstContact(Vector2.Zero, Vector2.Normalize(place), out _), 0, place.Length());
    }

    [Fact]
    public void Nearer_ball_is_hit_first_when_two_balls_are_close_together()
    {
        // Try several starting points. From some of them, the white ball reaches both balls within one physics step.
        for (var start = -3f; start < -2.9f; start += 0.01f)
        {
            var (table, met) = (CreateEmptyTable(), new List<int>());
            table.PlaceBall(0, new Vector2(0, start));
            // Ball 7 is 0.02 nearer, but a step covers up to 9 * 0.01 = 0.09, so both can be
            // touched in one step. Ball 3 has the lower number, so taking the balls in order of
            // number would report the wrong one.
            table.PlaceBall(3, new Vector2(-0.2f, 0.02f));
            table.PlaceBall(7, new Vector2(0.2f, 0));
            table.BallsCollided = (_, other, _) => met.Add(other);
            table.Balls[0].Strike(new Vector2(0, 9), default);
            while (met.Count == 0) table.Step(0.01f);
            Assert.Equal(7, met[0]);
        }
    }

    [Theory]
    [InlineData(0.4f, true)]
    [InlineData(-0.4f, false)]
    public void White_ball_rolls_on_or_back_depending_on_its_spin(float height, bool goesOn)
    {
        var table = CreateEmptyTable();
        table.PlaceBall(0, new Vector2(0, -3));
        table.PlaceBall(5, new Vector2(0, -1.5f));
        table.Balls[0].Strike(new Vector2(0, 5), new Vector2(0, height));
        while (table.Balls[5].IsAtRest) table.Step(0.01f);
        var hit = table.Balls[0].Position.Y;
        for (var i = 0; i < 100; i++) table.Step(0.01f);
        // One of the two checks expects true in each case: the ball must end more than 0.2 past
        // the place of the hit or more than 0.2 behind it, so a ball that stops dead fails.
        Assert.Equal(goesOn, table.Balls[0].Position.Y > hit + 0.2f);
        Assert.Equal(!goesOn, table.Balls[0].Position.Y < hit - 0.2f);
    }

    [Fact]
    public void Balls_fall_into_every_pocket_and_the_white_ball_returns_to_a_free_spot()
    {
        var table = CreateEmptyTable();
        var fallen = new List<(int, int)>();
        table.BallPotted = (ball, pocket) => fallen.Add((ball, pocket));
        for (var pocket = 0; pocket < 6; pocket++)
        {
            // The same ball is used for each pocket, so PlaceBall must bring a potted ball back
            // into play.
            table.PlaceBall(3, BallTable.Center);
            table.Balls[3].Velocity = Vector2.Normalize(BallTable.Pockets[pocket].Place - BallTable.Center) * 6;
            RunUntilBallsStop(table);
        }
        Assert.Equal(Enumerable.Range(0, 6).Select(pocket => (3, pocket)), fallen);

        table.PlaceBall(4, BallTable.Center);
        // Ball 4 blocks the centre, so the white ball must go beside it at the same Y.
        var spot = table.FindWhiteBallPosition(atCenter: true);
        Assert.Equal(BallTable.Center.Y, spot.Y);
        Assert.InRange(spot.X, -0.41f, -0.38f);
    }

    private static BallTable CreateEmptyTable()
    {
        var table = new BallTable();
        foreach (var ball in table.Balls) ball.IsOnTable = false;
        return table;
    }

    private static int RunUntilBallsStop(BallTable table)
    {
        var steps = 0;
        for (; table.IsMoving && steps < 5000; steps++) table.Step(0.01f);
        return steps;
    }
}
