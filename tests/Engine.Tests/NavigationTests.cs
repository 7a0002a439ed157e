/*
 * Checks path finding over surfaces that come from colliders, an agent that walks along such
 * paths, and the choice of places to stand near other people. Tests that need ground build it with
 * AddGround, AddBridge or PhysicsTests.AddBox and query the world's navigation without running a
 * frame first, so it has to pick up new colliders by itself. FindPath writes its result into the
 * shared corners list, which GetPathLength then measures, so a length belongs to the latest
 * search.
 */
using System.Numerics;

namespace Engine.Tests;

public class NavigationTests
{
    /// <summary>
    /// FindPath replaces the content, so one list serves several searches in a test. The test
    /// framework creates a new instance per test case, so nothing carries over between cases.
    /// </summary>
    private readonly List<Vector3> corners = [];

    [Fact]
    public void Paths_lead_both_over_and_under_a_bridge()
    {
        using var test = new TestWorld();
        AddBridge();
        var navigation = test.World.Navigation;

        Assert.True(navigation.FindPath(new Vector3(0.1f, 0, -10), new Vector3(0.1f, 0, 10), corners));
        // The deck covers z from -1 to 1 with its underside at 2.8, so the straight line on the
        // ground passes below it and needs no corner in between.
        Assert.Equal([new Vector3(0.1f, 0, -10), new Vector3(0.1f, 0, 10)], corners);

        // The way up onto the bridge starts at the foot of a ramp.
        Assert.True(navigation.FindPath(new Vector3(0, 0, 6), new Vector3(0, 3, 0), corners));
        Assert.True(Maths.AreClose(new Vector3(0, 3, 0), corners[^1]));
        Assert.Contains(corners, corner => MathF.Abs(corner.X) > 6 && corner.Y < 1);
        // The shortest way is about 9.4 along the ground to the foot at x = 8, 5.8 up the ramp and
        // 3 along the deck, roughly 18 in total.
        Assert.InRange(GetPathLength(), 17, 21);
    }

    [Fact]
    public void Agent_follows_the_surface_when_walking_over_a_bridge()
    {
        using var test = new TestWorld();
        AddBridge();
        var agent = new SceneObject("agent").Add<NavAgent>();
        agent.Speed = 4;
        agent.BaseOffset = 0.5f;
        // A warp fails when there is no surface near the point. The next one starts 0.2 above the
        // ground and succeeds, so the point need not lie exactly on the surface.
        Assert.False(agent.TryWarp(new Vector3(0, 30, 0)));
        Assert.True(agent.TryWarp(new Vector3(-14, 0.2f, 0)));
        agent.Destination = new Vector3(14, 0, 0);

        var highest = 0f;
        var before = agent.Transform.Position;
        // The route is 6 + 5.83 + 6 + 5.83 + 6 = 29.7 units long, which takes about 7.4 seconds at
        // speed 4. The frames must last longer than that, because the checks after the loop expect
        // an agent at rest.
        for (var i = 0; i < 60 * 8; i++)
        {
            test.RunFrames();
            var at = agent.Transform.Position;
            Assert.True(Vector3.Distance(before, at) < 0.2f, $"The agent jumped from {before} to {at}.");
            Assert.True(agent.IsOnMesh);
            if (i == 60) Assert.Equal(4, agent.Velocity.Length(), 2);
            highest = MathF.Max(highest, at.Y);
            before = at;
        }
        // The deck is 3 units high and BaseOffset adds 0.5. A lower value would mean that the
        // agent went through the bridge instead of over it.
        Assert.Equal(3.5f, highest, 2);
        Assert.True(Vector3.Distance(new Vector3(14, 0.5f, 0), before) < 0.01f);
        Assert.Equal(default, agent.Velocity);
        Assert.True(Vector3.Dot(agent.Transform.Forward, Vector3.UnitX) > 0.99f);

        // A destination set while the agent is stopped must not move it, so the position is
        // compared exactly.
        agent.Destination = default(Vector3);
        agent.IsStopped = true;
        test.RunFrames(10);
        Assert.Equal(before, agent.Transform.Position);
    }

    [Theory]
    [InlineData("a low step", 0.15f, 10, 0, true)]
    [InlineData("a high step", 0.5f, 10, 0, false)]
    [InlineData("a thin fence", 0.6f, 0.05f, 0, false)]
    [InlineData("a beam overhead", 0.2f, 10, 2, true)]
    [InlineData("a beam too low", 0.2f, 10, 1, false)]
    public void Path_is_blocked_only_by_obstacles_that_a_walker_cannot_pass(
        string obstacle, float height, float length, float heightAboveGround, bool isPassable)
    {
        using var test = new TestWorld();
        AddGround();
        // The lower face is at heightAboveGround, so 0 gives a step or fence and larger values a
        // beam. The box is 60 wide on ground of 40, which leaves no way around it: the path has to
        // go over it, under it or end in front of it.
        PhysicsTests.AddBox(new Vector3(0, heightAboveGround + height / 2, 0.03f), new Vector3(60, height, length));
        Assert.True(isPassable == test.World.Navigation.FindPath(new Vector3(1, 0, -12), new Vector3(1, 0, 12), corners), obstacle);
        // If there is no way through, the path ends as close to the obstacle as possible.
        if (!isPassable) Assert.InRange(corners[^1].Z, -length / 2 - 1, -length / 2);
    }

    [Theory]
    [InlineData(40, true)]
    [InlineData(50, false)]
    public void Only_gentle_slopes_can_be_walked_on(float degrees, bool isWalkable)
    {
        using var test = new TestWorld();
        // The plate is tilted around the x axis through the origin, so its upper face stays within
        // the search distance of 1 at either angle. The two cases place the limit between 40 and
        // 50 degrees.
        PhysicsTests.AddBox(default, new Vector3(8, 0.2f, 8), new Vector3(degrees, 0, 0));
        Assert.Equal(isWalkable, test.World.Navigation.FindNearest(default, 1, out _));
    }

    [Fact]
    public void Path_stays_within_the_allowed_areas()
    {
        using var test = new TestWorld();
        // The whole ground counts as sea. The flat strip added below has no area of its own, so it
        // can be crossed in an ordinary search but not in one limited to the sea.
        var sea = AddGround();
        var area = sea.Object.Add<NavArea>();
        (area.Area, area.Index) = ("SeaLevel", 3);
        PhysicsTests.AddBox(new Vector3(0, 0.05f, 0), new Vector3(4, 0.1f, 20));
        // This box stands right on the target at (10, 0, 3). Without IsIgnored it would cover the
        // ground there and the path could not end at that point.
        PhysicsTests.AddBox(new Vector3(10, 1, 3), new Vector3(2, 2, 2)).Object.Add<NavArea>().IsIgnored = true;
        var navigation = test.World.Navigation;
        var (from, to) = (new Vector3(-10, 0, 3), new Vector3(10, 0, 3));

        Assert.True(navigation.FindPath(from, to, corners));
        Assert.Equal(2, corners.Count);
        Assert.True(navigation.FindPath(from, to, corners, navigation.GetAreaMaskFrom("SeaLevel")));
        // The strip ends at x = ±2 and z = ±10. The detour leads from (-10, 3) to (-2, 10), along
        // the end of the strip for 4 units and back down: 2 * 10.63 + 4 = 25.3.
        Assert.Equal(2 * MathF.Sqrt(8 * 8 + 7 * 7) + 4, GetPathLength(), 0.5f);
        Assert.InRange(corners.Count, 4, 5);
        // The origin lies in the middle of the strip, 2 units from the nearest open sea, so a
        // search distance of 1 finds nothing in that area.
        Assert.False(navigation.FindNearest(default, 1, out _, navigation.GetAreaMaskFrom("SeaLevel")));
        Assert.Equal(0u, navigation.GetAreaMaskFrom("Moon"));
    }

    [Fact]
    public void Path_leads_straight_over_a_hill_and_closely_around_a_tree()
    {
        using var test = new TestWorld();
        // The hill has the shape of a roof. Each slope is 10 units wide and 5 units high.
        Vector3[] points = [new(-10, 0, -10), new(-10, 0, 10), new(0, 5, -10), new(0, 5, 10), new(10, 0, -10), new(10, 0, 10)];
        // The object stays inactive until the mesh is set, because a component is created only
        // when its object is first activated.
        var hill = new SceneObject("hill") { IsActive = false };
        hill.Add<MeshCollider>().Mesh = new Mesh(
            [.. points.Select(at => new Vertex { Position = at })], [0, 1, 2, 2, 1, 3, 2, 3, 4, 4, 3, 5]);
        hill.IsActive = true;
        var tree = new SceneObject("tree").Add<CapsuleCollider>();
        tree.Transform.Position = new Vector3(-5, 3.5f, 0);
        var navigation = test.World.Navigation;

        Assert.True(navigation.FindPath(new Vector3(-9, 0.5f, 5), new Vector3(9, 0.5f, 5), corners));
        // Crossing the ridge adds no corner, so the list doesn't describe each change in height
        // along the way.
        Assert.Equal(2, corners.Count);
        Assert.True(navigation.FindNearest(new Vector3(0.5f, 5, 3), 1, out var top));
        // The slope falls by half a unit per unit of x, so the surface at x = 0.5 is at 5 - 0.25 =
        // 4.75.
        Assert.Equal(4.75f, top.Y, 0.1f);

        Assert.True(navigation.FindPath(new Vector3(-9, 0.5f, 0), new Vector3(9, 0.5f, 0), corners));
        Assert.InRange(corners.Count, 3, 5);
        // The trunk stands at x = -5, z = 0. Corners must keep a distance from it, and the next
        // check limits the detour to 1.3 so that the path doesn't swing out needlessly.
        Assert.All(corners, corner => Assert.True(new Vector2(corner.X + 5, corner.Z).Length() > 0.7f));
        Assert.InRange(corners.Max(corner => MathF.Abs(corner.Z)), 0.7f, 1.3f);
    }

    [Theory]
    [InlineData(0.55f, false)]
    [InlineData(0.9f, true)]
    public void Path_leads_between_bushes_only_when_the_gap_is_wide_enough(float gap, bool isPassable)
    {
        using var test = new TestWorld();
        AddGround();
        // The bushes are 0.9 wide, so this step leaves exactly the given gap between neighbours.
        // The row runs past both edges of the ground at ±20, so the gaps are the only way through.
        for (var x = -21f; x < 21; x += 0.9f + gap)
        {
            var bush = new SceneObject("bush").Add<CapsuleCollider>();
            (bush.Radius, bush.Height) = (0.45f, 1.1f);
            bush.Transform.Position = new Vector3(x, 0.15f, 0);
        }
        Assert.Equal(isPassable, test.World.Navigation.FindPath(new Vector3(0, 0, -5), new Vector3(0, 0, 5), corners));
    }

    [Fact]
    public void Player_is_not_sent_to_a_friend_when_no_path_leads_there()
    {
        using var test = new TestWorld();
        AddGround();
        // The friend stands on a block 1 unit high, too high to step onto. Someone on the ground
        // at x = 10 therefore gets no place, while someone already on the block at x = 2 does.
        PhysicsTests.AddBox(new Vector3(0, 0.5f, 0), new Vector3(6, 1, 6));
        var (ground, friend) = (test.World.Navigation.Ground, new StandingPerson(new Vector3(0, 1, 0), Vector3.UnitZ));
        Assert.Null(StandingPlaces.FindPlaceBeside(ground, friend, 1.5f, new Vector3(10, 0, 0), []));
        Assert.NotNull(StandingPlaces.FindPlaceBeside(ground, friend, 1.5f, new Vector3(2, 1, 0), []));
    }

    [Fact]
    public void Player_who_approaches_another_from_behind_is_sent_to_their_side()
    {
        using var test = new TestWorld();
        AddGround();
        var player = new StandingPerson(default, Vector3.UnitZ, HasCamera: true);
        var place = StandingPlaces.FindPlaceBeside(test.World.Navigation.Ground, player, 1.5f, new Vector3(2.2f, 0, -2.2f), []);
        // A place straight behind the player would be at z = -1.5, outside this range.
        Assert.InRange(place!.Value.Z, -1.2f, 1.2f);
    }

    /// <summary>Players see their own character from behind, so the character hides anyone who stands right in front of it.</summary>
    [Theory]
    [InlineData(0, 1.5f, false)]
    [InlineData(0.4f, 3, false)]
    [InlineData(0, -1.5f, false)]
    [InlineData(1.3f, 0.7f, true)]
    [InlineData(1.5f, 0, true)]
    [InlineData(0, -8, true)]
    public void Place_directly_in_front_of_or_behind_a_player_is_rejected(float x, float z, bool isGoodPlace) =>
        Assert.Equal(
            isGoodPlace, StandingPlaces.IsFreeAndVisible(
                new Vector3(x, 0, z), [new StandingPerson(default, Vector3.UnitZ, HasCamera: true)]));

    [Theory]
    [InlineData(2, 5, false)]
    [InlineData(2, 2, true)]
    [InlineData(-2, 3, true)]
    public void Person_is_out_of_view_when_someone_stands_in_front_of_them(float x, float z, bool isInView)
    {
        // Only the first person has a camera, so only their view counts. The second stands at
        // (1.5, 3): the line to (2, 5) passes x = 1.2 at that depth, just 0.3 away, while (2, 2)
        // is nearer to the viewer and (-2, 3) is on the other side.
        StandingPerson[] others = [new(default, Vector3.UnitZ, HasCamera: true), new(new Vector3(1.5f, 0, 3))];
        Assert.Equal(isInView, StandingPlaces.IsVisibleToAll(new Vector3(x, 0, z), others));
    }

    [Fact]
    public void Path_search_allocates_no_memory()
    {
        using var test = new TestWorld();
        AddBridge();
        var navigation = test.World.Navigation;
        // The first search may still allocate, for example when the corners list grows. Only the
        // repeated search has to manage without new memory.
        Search();
        Assert.Equal(0, Allocations.Measure(Search));

        void Search()
        {
            navigation.FindPath(new Vector3(0, 0, 6), new Vector3(0, 3, 0), corners);
            navigation.FindNearest(new Vector3(0, 6, 0), 10, out _);
        }
    }

    private float GetPathLength() => corners.Zip(corners.Skip(1), Vector3.Distance).Sum();

    /// <summary>
    /// The upper face is at y = 0 and reaches from -20 to 20 on both axes. The heights and edges in
    /// the tests are counted from there.
    /// </summary>
    private static BoxCollider AddGround() => PhysicsTests.AddBox(new Vector3(0, -0.5f, 0), new Vector3(40, 1, 40));

    /// <summary>Creates a bridge along the x axis, 3 units above the ground, with a ramp at each end.</summary>
    private static void AddBridge()
    {
        AddGround();
        PhysicsTests.AddBox(new Vector3(0, 2.9f, 0), new Vector3(6, 0.2f, 2));
        var slope = MathF.Atan2(3, 5);
        foreach (var side in new[] { -1, 1 })
        {
            // The ramp's upper face should run from (3, 3) to (8, 0), whose middle is (5.5, 1.5).
            // The box is 0.2 thick, so its centre moves 0.1 inwards along the slope's normal (sin,
            // cos), and the face then meets both the deck and the ground without a step.
            var middle = new Vector3(side * 5.5f, 1.5f, 0) - new Vector3(side * MathF.Sin(slope), MathF.Cos(slope), 0) * 0.1f;
            // The length is that of the slope itself, the root of 5 * 5 + 3 * 3. The sign of the
            // angle makes each ramp fall away from the deck.
            PhysicsTests.AddBox(middle, new Vector3(MathF.Sqrt(34), 0.2f, 2), new Vector3(0, 0, -side * slope * Angle.ToDegrees));
        }
    }
}
