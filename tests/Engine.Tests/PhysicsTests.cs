using System.Numerics;

namespace Engine.Tests;

public class PhysicsTests
{
    [Fact]
    public void A_falling_pile_comes_to_rest()
    {
        using var test = new TestWorld();
        Box(new Vector3(0, -0.5f, 0), new Vector3(4, 1, 4));
        for (var side = 0; side < 4; side++)
            Box(Vector3.Transform(new Vector3(0, 2, 2), Angle.Yaw(side * 90)), new Vector3(4, 6, 0.5f), new Vector3(0, side * 90, 0));
        var balls = Enumerable.Range(0, 20).Select(i => Ball(new Vector3(i % 3 * 0.3f, 1 + i * 0.6f, i % 2 * 0.3f))).ToList();

        test.Run(60 * 60);
        Assert.All(balls, ball => Assert.InRange(ball.Transform.Position.Y, 0.2f, 3));
        Assert.All(balls, ball => Assert.True(ball.IsSleeping));
    }

    [Theory]
    [InlineData("destroyed")]
    [InlineData("switched off")]
    [InlineData("moved away")]
    public void A_sleeping_body_falls_when_what_carries_it_goes(string how)
    {
        using var test = new TestWorld();
        var table = Box(new Vector3(0, -0.5f, 0), new Vector3(4, 1, 4));
        var ball = Ball(new Vector3(0, 0.3f, 0));
        test.Run(180);
        Assert.True(ball.IsSleeping);
        if (how == "destroyed") table.Object.Destroy();
        else if (how == "switched off") table.Enabled = false;
        else table.Transform.Position = new Vector3(10, 0, 0);
        test.Run(30);
        Assert.True(ball.Transform.Position.Y < -0.5f);
    }

    [Fact]
    public void Whoever_is_sent_to_a_place_that_is_none_stays_and_all_goes_on()
    {
        using var test = new TestWorld();
        Box(new Vector3(0, -0.5f, 0), new Vector3(4, 1, 4));
        var (ball, box) = (Ball(new Vector3(0, 1, 0)), Box(new Vector3(1, 0.5f, 0), Vector3.One));
        test.Run();
        box.Transform.Position = new Vector3(float.NaN, 0, 0);
        box.Transform.Angles = new Vector3(0, float.PositiveInfinity, 0);
        box.Transform.LocalScale = new Vector3(float.NegativeInfinity);
        box.Transform.LocalScale = new Vector3(2e9f);
        var door = Box(new Vector3(-1, 0.5f, 0), Vector3.One).Object.Add<Body>();
        door.IsKinematic = true;
        test.Run();
        door.MoveTo(new Vector3(float.NaN));
        ball.AddImpulse(new Vector3(float.NaN));
        test.Run(120);
        Assert.Equal(new Vector3(1, 0.5f, 0), box.Transform.Position);
        Assert.InRange(ball.Transform.Position.Y, 0.1f, 0.9f);
    }

    [Fact]
    public void Queries_see_a_move_made_just_before_and_triggers_only_on_request()
    {
        using var test = new TestWorld();
        var physics = test.World.Physics;
        var wall = Box(new Vector3(0, 0, 10), Vector3.One);
        var zone = Box(new Vector3(0, 0, 5), Vector3.One);
        zone.IsTrigger = true;

        Assert.True(physics.Raycast(default, Vector3.UnitZ, out var hit));
        Assert.Equal((wall, 9.5f), (hit.Collider, hit.Distance));
        Assert.True(Maths.Near(-Vector3.UnitZ, hit.Normal));
        Assert.True(physics.Raycast(default, Vector3.UnitZ, out hit, triggers: true));
        Assert.Same(zone, hit.Collider);

        wall.Transform.Position = new Vector3(0, 0, 20);
        wall.Transform.LocalScale = new Vector3(3);
        Assert.True(physics.Raycast(default, Vector3.UnitZ, out hit));
        Assert.Equal(18.5f, hit.Distance, 3);
        Assert.True(physics.SphereCast(new Vector3(1.8f, 0, 0), 0.5f, Vector3.UnitZ, out hit));
        Assert.False(physics.SphereCast(new Vector3(2.1f, 0, 0), 0.5f, Vector3.UnitZ, out hit));

        var found = new List<Collider>();
        physics.OverlapSphere(new Vector3(0, 0, 18), 0.6f, found);
        Assert.Same(wall, Assert.Single(found));
        Assert.True(Maths.Near(new Vector3(0, 0, 18.5f), wall.ClosestPoint(default)));
        wall.Object.Destroy();
        Assert.False(physics.Raycast(default, Vector3.UnitZ, out hit));
    }

    [Fact]
    public void Rays_meet_turned_and_scaled_solids_where_a_tiny_ball_does()
    {
        using var test = new TestWorld();
        var random = new Random(7);
        var hits = 0;
        for (var i = 0; i < 600; i++)
        {
            var thing = new SceneObject("solid");
            thing.Transform.Position = Anywhere(1);
            thing.Transform.LocalAngles = Anywhere(180);
            thing.Transform.LocalScale = new Vector3(1.5f);
            Collider solid = (i % 3) switch
            {
                0 => thing.Add<BoxCollider>(), 1 => thing.Add<SphereCollider>(), _ => thing.Add<CapsuleCollider>()
            };
            solid.Center = Anywhere(0.5f);
            var from = Maths.Normalize(Anywhere(1)) * 8;
            var way = Maths.Normalize(Anywhere(1.5f) - from);
            if (test.World.Physics.Raycast(from, way, out var hit))
            {
                hits++;
                // Skip rays that only graze the collider, because the ball touches it earlier than the ray does.
                if (Vector3.Dot(hit.Normal, way) < -0.2f)
                {
                    Assert.True(test.World.Physics.SphereCast(from, 0.001f, way, out var met));
                    Assert.Equal(met.Distance, hit.Distance, 0.02f);
                    Assert.True(Vector3.Dot(met.Normal, hit.Normal) > 0.99f, $"{solid.GetType().Name}: {met.Normal} {hit.Normal}");
                }
            }
            else
            {
                Assert.False(
                    test.World.Physics.SphereCast(from, 0.001f, way, out var met) && MathF.Abs(Vector3.Dot(met.Normal, way)) > 0.2f);
            }
            thing.DestroyNow();
        }
        Assert.InRange(hits, 100, 590);

        Vector3 Anywhere(float size) =>
            (new Vector3(random.NextSingle(), random.NextSingle(), random.NextSingle()) * 2 - Vector3.One) * size;
    }

    [Fact]
    public void A_trigger_tells_each_new_overlap_once_however_it_came()
    {
        using var test = new TestWorld();
        Box(new Vector3(0, -0.5f, 0), new Vector3(40, 1, 40));
        var zone = Box(new Vector3(5, 0, 0), new Vector3(2));
        zone.IsTrigger = true;
        var log = zone.Object.Add<TriggerLog>();
        var walker = new SceneObject("walker").Add<CapsuleCharacter>();
        walker.Object.Add<TriggerLog>();

        test.Run(5);
        Assert.Empty(log.Take());
        walker.Teleport(new Vector3(5, 1, 0));
        test.Run(5);
        Assert.Equal(["enter walker"], log.Take());
        Assert.Equal(["enter box"], walker.Get<TriggerLog>()!.Take());
        walker.Teleport(default);
        test.Run(5);
        Assert.Equal(["exit walker"], log.Take());

        zone.Object.IsActive = false;
        walker.Teleport(new Vector3(5, 1, 0));
        test.Run(5);
        zone.Object.IsActive = true;
        test.Run(5);
        Assert.Equal(["enter walker"], log.Take());
        // Switching the trigger off and on again between two physics steps counts as a new entry.
        zone.Enabled = false;
        zone.Enabled = true;
        test.Run(5);
        Assert.Equal(["enter walker"], log.Take());
        walker.Object.Destroy();
        test.Run(5);
        Assert.Empty(log.Take());
    }

    [Fact]
    public void Colliders_of_one_body_never_meet()
    {
        using var test = new TestWorld();
        var fish = new SceneObject("fish").Add<Body>();
        fish.IsKinematic = true;
        var log = fish.Object.Add<TriggerLog>();
        var mouth = new SceneObject("mouth");
        mouth.SetParent(fish.Object);
        mouth.Add<SphereCollider>().IsTrigger = true;
        fish.Object.Add<SphereCollider>().IsTrigger = true;
        test.Run(5);
        Assert.Empty(log.Take());

        Ball(new Vector3(0, 0.4f, 0)).HasGravity = false;
        test.Run(2);
        Assert.Equal(["enter ball", "enter ball"], log.Take());
    }

    [Fact]
    public void Sixteen_balls_roll_on_a_table_and_come_to_rest()
    {
        using var test = new TestWorld();
        test.World.Time.Step = 0.005f;
        var physics = test.World.Physics;
        (physics.BounceThreshold, physics.SleepSpeed, physics.SolverIterations) = (0, 0.01f, 10);
        Box(new Vector3(0, -0.5f, 0), new Vector3(6, 1, 4));
        foreach (var side in new[] { -1, 1 })
        {
            Box(new Vector3(side * 3.15f, 0, 0), new Vector3(0.3f, 1, 4.4f)).Bounce = 0.8f;
            Box(new Vector3(0, 0, side * 2.1f), new Vector3(6.6f, 1, 0.2f)).Bounce = 0.8f;
        }
        var balls = new List<Body>();
        for (var row = 0; row < 5; row++)
            for (var i = 0; i <= row; i++) balls.Add(Billiard(new Vector3(1 + row * 0.175f, 0.1f, (i - row / 2f) * 0.202f)));
        var cue = Billiard(new Vector3(-2, 0.1f, 0.01f));
        var log = cue.Object.Add<ContactLog>();
        var hit = balls[0].Object.Add<ContactLog>();
        test.Run(30);
        log.Lines.Clear();
        cue.AddVelocity(new Vector3(6, 0, 0));

        test.Run(60);
        Assert.Equal("ball", log.Lines[0]);
        Assert.Contains("ball", hit.Lines);
        Assert.True(balls.Count(ball => ball.Velocity.Length() > 0.1f) > 8);
        test.Run(60 * 30);
        balls.Add(cue);
        Assert.All(balls, ball => Assert.True(ball.IsSleeping));
        Assert.All(balls, ball => Assert.InRange(ball.Transform.Position.Y, 0.09f, 0.11f));
    }

    [Theory]
    [InlineData(0.5f, 1, false)]
    [InlineData(0.5f, 0, true)]
    [InlineData(0.5f, 0.6f, false)]
    [InlineData(2, 1, true)]
    [InlineData(2, 3, false)]
    public void What_meets_slower_than_the_threshold_does_not_bounce(float speed, float threshold, bool bounces)
    {
        using var test = new TestWorld();
        (test.World.Physics.Gravity, test.World.Physics.BounceThreshold) = (default, threshold);
        var wall = Box(new Vector3(1, 0, 0), Vector3.One);
        var ball = Ball(default);
        ball.Damping = default;
        wall.Bounce = 1;
        ball.Velocity = new Vector3(speed, 0, 0);
        test.Run(60);
        Assert.Equal(bounces ? -speed : 0, ball.Velocity.X, 0.01f);
    }

    [Fact]
    public void A_body_that_moves_to_a_pose_pushes_a_sleeping_one()
    {
        using var test = new TestWorld();
        Box(new Vector3(0, -0.5f, 0), new Vector3(40, 1, 40));
        var ball = Ball(new Vector3(1, 0.25f, 0));
        var pusher = Box(new Vector3(0, 0.5f, 0), Vector3.One).Object.Add<Body>();
        pusher.IsKinematic = true;
        test.Run(120);
        Assert.True(ball.IsSleeping);
        for (var i = 1; i <= 60; i++)
        {
            pusher.MoveTo(new Vector3(i / 60f, 0.5f, 0), Angle.Yaw(i * 1.5f));
            test.Run();
        }
        test.Run(2);
        Assert.True(Maths.Near(new Vector3(1, 0.5f, 0), pusher.Transform.Position));
        Assert.Equal(90, pusher.Transform.Angles.Y, 1);
        Assert.True(ball.Transform.Position.X > 1.7f);
    }

    [Fact]
    public void Steady_steps_and_queries_allocate_nothing()
    {
        using var test = new TestWorld();
        for (var i = 0; i < 100; i++) Box(new Vector3(i * 2, 0, 0), Vector3.One);
        Ball(new Vector3(0, 2, 0));
        var walker = new SceneObject("walker").Add<CapsuleCharacter>();
        walker.Teleport(new Vector3(4, 2, 0));
        Work(600);
        Assert.Equal(0, Allocations.Of(() => Work(200)));

        void Work(int steps)
        {
            for (var i = 0; i < steps; i++)
            {
                test.World.Physics.Step(0.02f);
                test.World.Physics.Raycast(new Vector3(-5, 0, 0), Vector3.UnitX, out _);
                walker.Move(new Vector3(0.01f, -0.02f, 0));
            }
        }
    }

    internal static BoxCollider Box(Vector3 at, Vector3 size, Vector3 angles = default)
    {
        var thing = new SceneObject("box");
        thing.Transform.Position = at;
        thing.Transform.LocalAngles = angles;
        thing.IsActive = false;
        var box = thing.Add<BoxCollider>();
        box.Size = size;
        thing.IsActive = true;
        return box;
    }

    private static Body Ball(Vector3 at)
    {
        var thing = new SceneObject("ball");
        thing.Transform.Position = at;
        thing.Add<SphereCollider>().Radius = 0.25f;
        return thing.Add<Body>();
    }

    private static Body Billiard(Vector3 at)
    {
        var ball = Ball(at);
        var solid = ball.Get<SphereCollider>()!;
        (solid.Radius, solid.Bounce, solid.Friction) = (0.1f, 0.9f, 0.1f);
        (ball.Damping, ball.MostSpin) = (new Vector2(0.003f, 0.003f), 150);
        return ball;
    }

    private sealed class ContactLog : Component, IContactListener
    {
        public List<string> Lines { get; } = [];

        public void OnContact(Collider other) => Lines.Add(other.Object.Name);
    }

    private sealed class TriggerLog : Component, ITriggerListener
    {
        private readonly List<string> lines = [];

        public List<string> Take()
        {
            var taken = lines.ToList();
            lines.Clear();
            return taken;
        }

        public void OnTriggerEnter(Collider other) => lines.Add($"enter {other.Object.Name}");

        public void OnTriggerExit(Collider other) => lines.Add($"exit {other.Object.Name}");
    }
}
