using System.Numerics;

namespace Engine.Tests;

public sealed class BallTableTests
{
    [Fact]
    public void A_break_spreads_the_balls_and_comes_to_rest()
    {
        var table = new BallTable();
        table.Rack(7);
        var before = table.Copy();
        table.Balls[0].Strike(new Vector2(0.01f, 1) * BallTable.SpeedOfStep * 50, default);
        var steps = Run(table);
        Assert.InRange(steps, 300, 2500);
        var ways = Enumerable.Range(1, 15).Select(i => Vector2.Distance(table.Balls[i].Position, before.Balls[i].Position)).ToList();
        Assert.True(ways.Count(way => way > 1) >= 9, $"{steps}: {string.Join(" ", ways.Select(way => way.ToString("F1")))}");
    }

    private static int Run(BallTable table)
    {
        var steps = 0;
        for (; table.IsMoving && steps < 5000; steps++) table.Step(0.01f);
        return steps;
    }
}
