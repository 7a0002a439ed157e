/*
 * Checks how RemoteMotion turns sparse position updates into the motion shown for another player.
 * Each test calls Begin first, feeds updates through ApplyUpdate, then reads the result frame by
 * frame from GetNextPosition or by letting Walk move a character. The assertions bound the shown
 * position or speed instead of fixing exact paths.
 */
using Microsoft.Extensions.Time.Testing;
using Quaternion = System.Numerics.Quaternion;

namespace Client.Tests.Foundation;

public sealed class RemoteMotionTests
{
    private const float Frame = 1 / 60f;
    /// <summary>
    /// Frames between two updates: 6 frames at 60 per second is one update every 0.1 seconds.
    /// </summary>
    private const int Interval = 6;

    private readonly RemoteMotion motion = new();
    private Vector3 shownPosition;

    /// <param name="yaw">The direction in which the player runs, in degrees. 0 is straight into the wall.</param>
    [Theory]
    [InlineData(30)]
    [InlineData(60)]
    public void Remote_player_is_not_shown_inside_a_wall_when_sliding_along_it(float yaw)
    {
        motion.Begin(default);
        // Only the sideways part of the speed moves the player, as the wall stops the rest: at 30
        // degrees that is 4 * 0.5 = 2 units per second.
        var pace = 4 * MathF.Sin(yaw * MathF.PI / 180);
        for (var frame = 0; frame < 120; frame++)
        {
            if (frame % Interval == 0) motion.ApplyUpdate(new Vector3(pace * frame * Frame, 0, 0), yaw, speed: 4, verticalSpeed: 0);
            shownPosition = motion.GetNextPosition(shownPosition, Frame);
            // The first second is left for settling in. After it, running on along the yaw of 30
            // degrees for 0.1 seconds would already reach Z = 0.35 and fail.
            if (frame > 60) Assert.InRange(shownPosition.Z, -0.1f, 0.1f);
        }
    }

    [Theory]
    [InlineData(1, 60)]
    [InlineData(-1, 60)]
    [InlineData(-1, 5)]
    public void Remote_player_on_a_short_slope_is_neither_shown_in_the_air_nor_under_the_ground(int direction, int framesPerSecond)
    {
        using var world = new World(new FakeTimeProvider(), seed: 1);
        using var entry = world.Enter();
        var character = new SceneObject("player").Add<CapsuleCharacter>();
        motion.Begin(default);
        motion.ApplyUpdate(new Vector3(0, 0.07f * direction, 0.06f), yaw: 0, speed: 8, verticalSpeed: 0);
        // The steps add up to one second at either frame rate, so 5 long steps must stay within
        // the same height as 60 short ones.
        for (var frame = 0; frame < framesPerSecond; frame++) motion.Walk(character, verticalSpeed: 0, 1f / framesPerSecond);
        Assert.InRange(character.Transform.Position.Y, -0.35f, 0.35f);
    }

    [Fact]
    public void Remote_player_does_not_jump_ahead_after_slowing_down()
    {
        motion.Begin(default);
        motion.ApplyUpdate(default, Quaternion.Identity, new Vector3(0, 0, 12));
        motion.ApplyUpdate(default, Quaternion.Identity, new Vector3(0, 0, 4));
        motion.ApplyUpdate(new Vector3(2, 0, 0), Quaternion.Identity, new Vector3(4, 0, 0));
        // Dividing the step by the frame time gives the shown speed. Jumping straight to the
        // update 2 units away would be 120 units per second.
        Assert.InRange(motion.GetNextPosition(default, Frame).Length() / Frame, 4, 8.1f);
    }
}
