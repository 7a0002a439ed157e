/*
 * Moves a capsule character around boxes and checks where it ends up. Each test creates a
 * TestWorld first, because AddBox and CreateWalker aren't told which world to use, then adds boxes
 * and calls Move repeatedly. Tests with a floor add a downward part to the moves to hold the
 * walker on the ground. Where the floor itself moves, RunFrames comes between its change and the
 * next Move.
 */
using System.Numerics;

namespace Engine.Tests;

public class CharacterTests
{
    [Theory]
    [InlineData(0.12f, true)]
    [InlineData(0.5f, false)]
    public void Character_climbs_only_low_steps(float height, bool climbed)
    {
        using var test = new TestWorld();
        PhysicsTests.AddBox(new Vector3(0, -0.5f, 0), new Vector3(40, 1, 40));
        PhysicsTests.AddBox(new Vector3(0, height - 0.5f, 5), new Vector3(40, 1, 4));
        var walker = CreateWalker();
        Walk(walker, new Vector3(0, 0, 4));
        Assert.Equal(climbed, walker.Transform.Position.Z > 3.9f);
        // The 1 is a number of decimals here and not a tolerance: 0.12 counts as 0.1.
        Assert.Equal(climbed ? height : 0, walker.Transform.Position.Y, 1);
        Assert.True(walker.IsGrounded);
    }

    [Theory]
    [InlineData(30, true)]
    [InlineData(50, false)]
    public void Character_climbs_only_gentle_slopes(float degrees, bool climbed)
    {
        using var test = new TestWorld();
        PhysicsTests.AddBox(new Vector3(0, -0.5f, 0), new Vector3(40, 1, 40));
        // The lower end lies below the floor's top, at about 1 - 4 * sin(30°) = -1 for the gentle
        // slope, so the walker meets a slope and no step.
        PhysicsTests.AddBox(new Vector3(0, 1, 5), new Vector3(10, 0.2f, 8), new Vector3(-degrees, 0, 0));
        var walker = CreateWalker();
        Walk(walker, new Vector3(0, 0, 6));
        Assert.Equal(climbed, walker.Transform.Position.Y > 1);
    }

    [Fact]
    public void Character_moves_along_with_the_object_that_they_stand_on()
    {
        using var test = new TestWorld();
        var raft = PhysicsTests.AddBox(new Vector3(0, -0.5f, 0), new Vector3(4, 1, 4));
        var walker = CreateWalker();
        Walk(walker, new Vector3(1, 0, 0));
        for (var i = 0; i < 60; i++)
        {
            // Sixty rounds of these add up to 6 along X, 1.2 up and 90 degrees. The walker starts
            // at an offset of (1, 0, 0), which a quarter turn brings to (0, 0, -1).
            raft.Transform.Position += new Vector3(0.1f, 0.02f, 0);
            raft.Transform.LocalAngles += new Vector3(0, 1.5f, 0);
            test.RunFrames();
            walker.Move(new Vector3(0, -0.05f, 0));
        }
        // The raft has moved 6 units and made a quarter turn, and has taken the walker along.
        Assert.Equal(6, walker.Transform.Position.X, 0.2f);
        Assert.Equal(1.2f, walker.Transform.Position.Y, 0.1f);
        Assert.Equal(-1, walker.Transform.Position.Z, 0.2f);
        Assert.True(walker.IsGrounded);
    }

    [Fact]
    public void Character_who_stops_just_beyond_an_edge_steps_back_onto_the_ground()
    {
        using var test = new TestWorld();
        PhysicsTests.AddBox(new Vector3(0, -0.5f, 0), new Vector3(4, 1, 4));
        var walker = CreateWalker();
        Walk(walker, new Vector3(2.25f, 0, 0));
        // The walker stands 0.25 beyond the edge at 2, and these moves just push down, so the way
        // back must come from the character itself.
        for (var i = 0; i < 30; i++)
        {
            test.RunFrames();
            walker.Move(new Vector3(0, -0.05f, 0));
        }
        Assert.InRange(walker.Transform.Position.X, 1.8f, 1.9f);
        Assert.Equal(0, walker.Transform.Position.Y, 0.1f);
    }

    [Fact]
    public void Character_falls_straight_down_when_they_pick_up_the_object_they_stand_on()
    {
        using var test = new TestWorld();
        PhysicsTests.AddBox(new Vector3(0, -0.5f, 0), new Vector3(40, 1, 40));
        var thing = PhysicsTests.AddBox(new Vector3(0.4f, 0.15f, 0), new Vector3(1, 0.3f, 1));
        var walker = CreateWalker();
        walker.Teleport(new Vector3(0, 1, 0));
        Walk(walker, default);
        Assert.Equal(0.3f, walker.Transform.Position.Y, 0.1f);
        // The thing now moves with the walker. If the walker still followed it as their ground,
        // each would drag the other along, and the walker wouldn't land at the origin.
        thing.Object.SetParent(walker.Object);
        thing.Transform.LocalPosition = new Vector3(0, 1, 0.5f);
        thing.Transform.LocalAngles = new Vector3(180, 0, 0);
        thing.Enabled = false;
        for (var i = 0; i < 30; i++)
        {
            test.RunFrames();
            walker.Move(new Vector3(0, -0.05f, 0));
        }
        Assert.Equal(0, Vector3.Distance(default, walker.Transform.Position), 0.1f);
    }

    [Fact]
    public void Character_slides_along_walls_and_is_pushed_by_moving_ones()
    {
        using var test = new TestWorld();
        PhysicsTests.AddBox(new Vector3(0, -0.5f, 0), new Vector3(40, 1, 40));
        var wall = PhysicsTests.AddBox(new Vector3(0, 1, 3), new Vector3(40, 4, 1));
        var walker = CreateWalker();
        Walk(walker, new Vector3(3, 0, 4));
        Assert.Equal(3, walker.Transform.Position.X, 1);
        Assert.InRange(walker.Transform.Position.Z, 1.9f, 2.2f);

        // This brings the wall's face from 2.5 to 2.1. The next move has no sideways part, so the
        // change in Z is the push.
        wall.Transform.Position = new Vector3(0, 1, 2.6f);
        walker.Move(new Vector3(0, -0.01f, 0));
        Assert.InRange(walker.Transform.Position.Z, 1.7f, 1.81f);
    }

    [Fact]
    public void Character_in_a_2D_game_slides_along_walls()
    {
        using var test = new TestWorld();
        var wall = PhysicsTests.AddBox(new Vector3(3, 0, 0), new Vector3(1, 10, 1));
        var tank = new SceneObject("tank").Add<CapsuleCharacter>();
        (tank.IsFlat, tank.Radius, tank.Height) = (true, 0.49f, 0);
        var touched = new HashSet<Collider>();
        tank.Touched += (other, _) => touched.Add(other);
        // Without the wall, these steps add up to (4, 2, 1). The wall's face at 2.5 stops X, Y
        // goes on to 2, and Z stays 0 because the character is flat.
        for (var i = 0; i < 100; i++) tank.Move(new Vector3(0.04f, 0.02f, 0.01f));
        Assert.True(Vector3.Distance(new Vector3(1.93f, 2, 0), tank.Transform.Position) < 0.02f, $"{tank.Transform.Position}");
        Assert.Same(wall, Assert.Single(touched));
        Assert.True(test.World.Physics.Raycast(tank.Transform.Position - new Vector3(0, 0, 5), Vector3.UnitZ, out var hit));
        Assert.Same(tank, hit.Collider);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.1f)]
    public void Character_does_not_pass_through_a_wall_when_they_take_a_long_step(float depth)
    {
        using var test = new TestWorld();
        PhysicsTests.AddBox(new Vector3(0, 1, 2), new Vector3(10, 2, 0.2f));
        var walker = CreateWalker();
        walker.Teleport(new Vector3(0, 0.1f, 1.6f + depth));
        // Each step is five times the wall's thickness. With a depth of 0.1 the walker starts at
        // 1.7, so they must also be moved back out to end below 1.6.
        for (var i = 0; i < 5; i++) walker.Move(new Vector3(0, 0, 1));
        Assert.InRange(walker.Transform.Position.Z, 1.5f, 1.6f);
    }

    private static CapsuleCharacter CreateWalker()
    {
        var walker = new SceneObject("walker").Add<CapsuleCharacter>();
        // The capsule's centre is 0.65 above the object's position, which thus marks the feet.
        walker.Center = new Vector3(0, 0.65f, 0);
        walker.Teleport(new Vector3(0, 0.1f, 0));
        return walker;
    }

    private static void Walk(CapsuleCharacter walker, Vector3 movement)
    {
        for (var i = 0; i < 100; i++) walker.Move(movement / 100 + new Vector3(0, -0.1f, 0));
    }
}
