/*
 * Plays one shot on a table with just the white ball, one solid and the black, and checks that
 * clearing the table depends on which ball falls first.
 */
using System.Numerics;
using Engine;
using BallType = DefProto.Billiards.Types.Ball.Types.Type;

namespace Server.Tests;

public class BilliardsShotTests
{
    [Theory]
    [InlineData(0.82f, -1.7f, 2.2f, -0.7f, 2.1f, 3.75f, true)]
    // In this shot, the black ball falls before the player's last ball.
    [InlineData(1.2f, -0.7f, 1.7f, -0.7f, 2.2f, -0.7f, false)]
    public void Player_wins_with_the_black_ball_only_when_their_last_ball_falls_before_it(
        float whiteX, float whiteY, float lastX, float lastY, float blackX, float blackY, bool wins)
    {
        var table = new BallTable();
        foreach (var ball in table.Balls) ball.IsOnTable = false;
        table.PlaceBall(0, new Vector2(whiteX, whiteY));
        table.PlaceBall(1, new Vector2(lastX, lastY));
        table.PlaceBall(8, new Vector2(blackX, blackY));

        // With 1 as the x part, the first case gives about (1, 1), a diagonal shot, and the second
        // (1, 0), straight through the last ball's centre towards the black.
        var shot = new BilliardsShot(table, Vector2.Normalize(new Vector2(1, lastY - whiteY)), power: 12);

        Assert.True(shot.HasPottedBlack);
        Assert.Null(shot.FindFoul(BallType.SolidsBall));
        Assert.Equal(wins, shot.HasClearedTable(BallType.SolidsBall));
    }
}
