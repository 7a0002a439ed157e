/*
 * Checks rigid bodies, collision queries, trigger and contact reports, and that a running
 * simulation allocates no memory. The helpers at the end create objects in the open TestWorld: a
 * box alone stays where it is, and a Body makes an object move. Most behaviour is observed by
 * running frames and then comparing positions, speeds or sleep. Queries are made right after a
 * change instead, because they must see the latest state without a step. ContactLog and TriggerLog
 * note the names of the objects involved.
 */
using System.Numerics;

namespace Engine.Tests;

public class PhysicsTests
{
    [Fact]
    public void Pile_of_balls_comes_to_rest()
    {
        using var test = new TestWorld();
        AddBox(new Vector3(0, -0.5f, 0), new Vector3(4, 1, 4));
        // The walls are one box turned in quarter circles. Their inner faces are at 1.75 and they
        // reach up to y = 5, so the balls, which start up to 12.4 high, fall into a shaft they
        // should not leave.
        for (var side = 0; side < 4; side++)
            AddBox(Vector3.Transform(new Vector3(0, 2, 2), Angle.YawToRotation(side * 90)), new Vector3(4, 6, 0.5f),
                new Vector3(0, side * 90, 0));
        var balls = Enumerable.Range(0, 20).Select(i => AddBall(new Vector3(i % 3 * 0.3f, 1 + i * 0.6f, i % 2 * 0.3f))).ToList();

        test.RunFrames(60 * 60);
        // A ball has a radius of 0.25, so 0.2 allows for slight sinking into the floor but not for
        // falling through it.
        Assert.All(balls, ball => Assert.InRange(ball.Transform.Position.Y, 0.2f, 3));
        Assert.All(balls, ball => Assert.True(ball.IsSleeping));
    }

    [Theory]
    [InlineData("destroyed")]
    [InlineData("switched off")]
    [InlineData("moved away")]
    public void Sleeping_body_falls_when_the_object_under_it_disappears(string whatHappensToTable)
    {
        using var test = new TestWorld();
        var table = AddBox(new Vector3(0, -0.5f, 0), new Vector3(4, 1, 4));
        var ball = AddBall(new Vector3(0, 0.3f, 0));
        test.RunFrames(180);
        // The ball must be asleep before its support goes, or the test would not show that losing
        // the support wakes it.
        Assert.True(ball.IsSleeping);
        if (whatHappensToTable == "destroyed") table.Object.Destroy();
        else if (whatHappensToTable == "switched off") table.Enabled = false;
        else table.Transform.Position = new Vector3(10, 0, 0);
        test.RunFrames(30);
        // The ball rested with its centre at 0.25, so this height can be reached only by falling
        // through the place where the table was.
        Assert.True(ball.Transform.Position.Y < -0.5f);
    }

    [Fact]
    public void Object_stays_in_place_when_its_new_position_is_invalid()
    {
        using var test = new TestWorld();
        AddBox(new Vector3(0, -0.5f, 0), new Vector3(4, 1, 4));
        var (ball, box) = (AddBall(new Vector3(0, 1, 0)), AddBox(new Vector3(1, 0.5f, 0), Vector3.One));
        test.RunFrames();
        // Invalid values must leave the object as it was instead of spreading through the
        // simulation. The last scale is a finite number but far too large, so a check for NaN and
        // infinity alone doesn't cover it.
        box.Transform.Position = new Vector3(float.NaN, 0, 0);
        box.Transform.Angles = new Vector3(0, float.PositiveInfinity, 0);
        box.Transform.LocalScale = new Vector3(float.NegativeInfinity);
        box.Transform.LocalScale = new Vector3(2e9f);
        var door = AddBox(new Vector3(-1, 0.5f, 0), Vector3.One).Object.Add<Body>();
        door.IsKinematic = true;
        test.RunFrames();
        door.MoveTo(new Vector3(float.NaN));
        ball.AddImpulse(new Vector3(float.NaN));
        test.RunFrames(120);
        Assert.Equal(new Vector3(1, 0.5f, 0), box.Transform.Position);
        // The ball lands on the floor between the box and the door. NaN fails a range check, so
        // this also shows that the invalid impulse did not get through.
        Assert.InRange(ball.Transform.Position.Y, 0.1f, 0.9f);
    }

    [Fact]
    public void Physics_queries_use_the_latest_positions_and_ignore_triggers_by_default()
    {
        using var test = new TestWorld();
        var physics = test.World.Physics;
        var wall = AddBox(new Vector3(0, 0, 10), Vector3.One);
        var zone = AddBox(new Vector3(0, 0, 5), Vector3.One);
        zone.IsTrigger = true;

        Assert.True(physics.Raycast(default, Vector3.UnitZ, out var hit));
        // The wall is 1 thick around z = 10, so its near face is at 9.5. The trigger at z = 5 lies
        // in front of it and must be passed over.
        Assert.Equal((wall, 9.5f), (hit.Collider, hit.Distance));
        Assert.True(Maths.AreClose(-Vector3.UnitZ, hit.Normal));
        Assert.True(physics.Raycast(default, Vector3.UnitZ, out hit, includeTriggers: true));
        Assert.Same(zone, hit.Collider);

        wall.Transform.Position = new Vector3(0, 0, 20);
        wall.Transform.LocalScale = new Vector3(3);
        Assert.True(physics.Raycast(default, Vector3.UnitZ, out hit));
        // No frame runs after the move, so the query has to notice the new transform itself. The
        // scale makes the wall 3 thick, which puts its face at 20 - 1.5.
        Assert.Equal(18.5f, hit.Distance, 3);
        // The wall now reaches to x = 1.5, and a ball of radius 0.5 touches it up to x = 2. One
        // cast lies just inside that limit and the next just outside.
        Assert.True(physics.SphereCast(new Vector3(1.8f, 0, 0), 0.5f, Vector3.UnitZ, out hit));
        Assert.False(physics.SphereCast(new Vector3(2.1f, 0, 0), 0.5f, Vector3.UnitZ, out hit));

        var found = new List<Collider>();
        physics.FindInSphere(new Vector3(0, 0, 18), 0.6f, found);
        Assert.Same(wall, Assert.Single(found));
        Assert.True(Maths.AreClose(new Vector3(0, 0, 18.5f), wall.GetClosestPoint(default)));
        wall.Object.Destroy();
        // The object itself lives on until the next frame, but queries must stop finding its
        // collider as soon as it is destroyed.
        Assert.False(physics.Raycast(default, Vector3.UnitZ, out hit));
    }

    [Fact]
    public void Ray_hits_a_rotated_or_scaled_collider_in_the_same_place_as_a_tiny_ball()
    {
        using var test = new TestWorld();
        // The fixed seed gives the same shapes and rays in each run, so a failure can be repeated.
        var random = new Random(7);
        var hits = 0;
        for (var i = 0; i < 600; i++)
        {
            var thing = new SceneObject("solid");
            thing.Transform.Position = GetRandomVector(1);
            thing.Transform.LocalAngles = GetRandomVector(180);
            thing.Transform.LocalScale = new Vector3(1.5f);
            Collider solid = (i % 3) switch
            {
                0 => thing.Add<BoxCollider>(), 1 => thing.Add<SphereCollider>(), _ => thing.Add<CapsuleCollider>()
            };
            solid.Center = GetRandomVector(0.5f);
            // Each ray starts 8 units from the origin, outside any solid, and aims at a random
            // point near the middle, so some rays hit and others miss.
            var from = Maths.Normalize(GetRandomVector(1)) * 8;
            var direction = Maths.Normalize(GetRandomVector(1.5f) - from);
            if (test.World.Physics.Raycast(from, direction, out var hit))
            {
                hits++;
                // Skip rays that only graze the collider, because a ball on the same path would hit it earlier.
                if (Vector3.Dot(hit.Normal, direction) < -0.2f)
                {
                    Assert.True(test.World.Physics.SphereCast(from, 0.001f, direction, out var ballHit));
                    Assert.Equal(ballHit.Distance, hit.Distance, 0.02f);
                    Assert.True(Vector3.Dot(ballHit.Normal, hit.Normal) > 0.99f, $"{solid.GetType().Name}: {ballHit.Normal} {hit.Normal}");
                }
            }
            else
            {
                // The ball is slightly thicker than the ray, so it may touch a solid that the ray
                // misses. It can then only graze it, with a normal almost at right angles to its
                // path.
                Assert.False(
                    test.World.Physics.SphereCast(from, 0.001f, direction, out var ballHit)
                        && MathF.Abs(Vector3.Dot(ballHit.Normal, direction)) > 0.2f);
            }
            // The solid has to go at once. With a delayed removal the next ray could hit it
            // instead of the new one.
            thing.DestroyNow();
        }
        // The bounds make sure that both branches were tried: at least 100 hits and at least 10
        // misses.
        Assert.InRange(hits, 100, 590);

        Vector3 GetRandomVector(float size) =>
            (new Vector3(random.NextSingle(), random.NextSingle(), random.NextSingle()) * 2 - Vector3.One) * size;
    }

    [Fact]
    public void Trigger_reports_each_new_overlap_once()
    {
        using var test = new TestWorld();
        AddBox(new Vector3(0, -0.5f, 0), new Vector3(40, 1, 40));
        var zone = AddBox(new Vector3(5, 0, 0), new Vector3(2));
        zone.IsTrigger = true;
        var log = zone.Object.Add<TriggerLog>();
        var walker = new SceneObject("walker").Add<CapsuleCharacter>();
        walker.Object.Add<TriggerLog>();

        test.RunFrames(5);
        Assert.Empty(log.TakeTriggerEvents());
        walker.Teleport(new Vector3(5, 1, 0));
        test.RunFrames(5);
        Assert.Equal(["enter walker"], log.TakeTriggerEvents());
        // Both sides are told about the overlap. The zone's object is called "box" because AddBox
        // names it so.
        Assert.Equal(["enter box"], walker.Get<TriggerLog>()!.TakeTriggerEvents());
        walker.Teleport(default);
        test.RunFrames(5);
        Assert.Equal(["exit walker"], log.TakeTriggerEvents());

        zone.Object.IsActive = false;
        // The walker enters the zone while it is inactive, which must stay unreported until the
        // zone is switched on and finds the walker inside.
        walker.Teleport(new Vector3(5, 1, 0));
        test.RunFrames(5);
        zone.Object.IsActive = true;
        test.RunFrames(5);
        Assert.Equal(["enter walker"], log.TakeTriggerEvents());
        // Switching the trigger off and on again between two physics steps counts as a new entry.
        zone.Enabled = false;
        zone.Enabled = true;
        test.RunFrames(5);
        Assert.Equal(["enter walker"], log.TakeTriggerEvents());
        walker.Object.Destroy();
        test.RunFrames(5);
        // Destroying the object inside a trigger sends no exit event, so a listener that counts
        // visitors can't rely on one.
        Assert.Empty(log.TakeTriggerEvents());
    }

    [Fact]
    public void Colliders_of_the_same_body_do_not_trigger_each_other()
    {
        using var test = new TestWorld();
        var fish = new SceneObject("fish").Add<Body>();
        fish.IsKinematic = true;
        var log = fish.Object.Add<TriggerLog>();
        var mouth = new SceneObject("mouth");
        mouth.SetParent(fish.Object);
        // The child has no Body of its own, so its collider belongs to the fish. The two triggers
        // overlap at the same point but must not report each other.
        mouth.Add<SphereCollider>().IsTrigger = true;
        fish.Object.Add<SphereCollider>().IsTrigger = true;
        test.RunFrames(5);
        Assert.Empty(log.TakeTriggerEvents());

        AddBall(new Vector3(0, 0.4f, 0)).HasGravity = false;
        test.RunFrames(2);
        // The ball enters both triggers, and each reports it separately. The log is on the fish,
        // so events from the child's collider arrive at the body's object.
        Assert.Equal(["enter ball", "enter ball"], log.TakeTriggerEvents());
    }

    [Fact]
    public void Billiard_balls_spread_after_a_shot_and_come_to_rest()
    {
        using var test = new TestWorld();
        // At speed 6 a ball moves 0.03 per step, well below its radius of 0.1. With steps of 0.02
        // seconds it would move 0.12 and could sink deep into another ball before the contact is
        // noticed.
        test.World.Time.Step = 0.005f;
        var physics = test.World.Physics;
        (physics.BounceThreshold, physics.SleepSpeed, physics.SolverIterations) = (0, 0.01f, 10);
        AddBox(new Vector3(0, -0.5f, 0), new Vector3(6, 1, 4));
        foreach (var side in new[] { -1, 1 })
        {
            // The inner faces of the four cushions are at x = ±3 and z = ±2, exactly at the edges
            // of the table.
            AddBox(new Vector3(side * 3.15f, 0, 0), new Vector3(0.3f, 1, 4.4f)).Bounce = 0.8f;
            AddBox(new Vector3(0, 0, side * 2.1f), new Vector3(6.6f, 1, 0.2f)).Bounce = 0.8f;
        }
        var balls = new List<Body>();
        // The balls are 0.2 wide. Neighbours in a row are 0.202 apart and those in adjoining rows
        // about 0.202 as well, so the 15 balls stand close together without overlapping, which
        // would push them apart before the shot.
        for (var row = 0; row < 5; row++)
            for (var i = 0; i <= row; i++) balls.Add(AddBilliardBall(new Vector3(1 + row * 0.175f, 0.1f, (i - row / 2f) * 0.202f)));
        // The small sideways offset makes the shot hit slightly off centre, so the balls don't
        // scatter in perfect symmetry.
        var cue = AddBilliardBall(new Vector3(-2, 0.1f, 0.01f));
        var log = cue.Object.Add<ContactLog>();
        var hit = balls[0].Object.Add<ContactLog>();
        test.RunFrames(30);
        // The cue ball has touched the table by now. With that entry removed, the first line after
        // the shot must be a ball, which also means that lasting contact with the table isn't
        // reported again.
        log.Lines.Clear();
        cue.AddVelocity(new Vector3(6, 0, 0));

        test.RunFrames(60);
        Assert.Equal("ball", log.Lines[0]);
        Assert.Contains("ball", hit.Lines);
        Assert.True(balls.Count(ball => ball.Velocity.Length() > 0.1f) > 8);
        test.RunFrames(60 * 30);
        balls.Add(cue);
        Assert.All(balls, ball => Assert.True(ball.IsSleeping));
        // Resting on the table puts the centre at the radius, 0.1. Any other height would mean
        // that a ball climbed onto another, left the table or sank in.
        Assert.All(balls, ball => Assert.InRange(ball.Transform.Position.Y, 0.09f, 0.11f));
    }

    [Theory]
    [InlineData(0.5f, 1, false)]
    [InlineData(0.5f, 0, true)]
    [InlineData(0.5f, 0.6f, false)]
    [InlineData(2, 1, true)]
    [InlineData(2, 3, false)]
    public void Ball_does_not_bounce_when_it_is_slower_than_the_threshold(float speed, float threshold, bool bounces)
    {
        using var test = new TestWorld();
        (test.World.Physics.Gravity, test.World.Physics.BounceThreshold) = (default, threshold);
        var wall = AddBox(new Vector3(1, 0, 0), Vector3.One);
        var ball = AddBall(default);
        // Without gravity and damping, and with full bounce on the wall, nothing else changes the
        // speed. It must end either exactly reversed or at zero.
        ball.Damping = default;
        wall.Bounce = 1;
        ball.Velocity = new Vector3(speed, 0, 0);
        // The ball has 0.25 to go before it touches the wall, which takes half a second at the
        // lowest speed.
        test.RunFrames(60);
        Assert.Equal(bounces ? -speed : 0, ball.Velocity.X, 0.01f);
    }

    [Fact]
    public void Moving_body_pushes_a_sleeping_one()
    {
        using var test = new TestWorld();
        AddBox(new Vector3(0, -0.5f, 0), new Vector3(40, 1, 40));
        var ball = AddBall(new Vector3(1, 0.25f, 0));
        var pusher = AddBox(new Vector3(0, 0.5f, 0), Vector3.One).Object.Add<Body>();
        pusher.IsKinematic = true;
        test.RunFrames(120);
        Assert.True(ball.IsSleeping);
        for (var i = 1; i <= 60; i++)
        {
            // The target moves on by a sixtieth of the way in each frame, to x = 1 and a quarter
            // turn in the end. The pusher is kinematic, so the ball can't hold it up.
            pusher.MoveTo(new Vector3(i / 60f, 0.5f, 0), Angle.YawToRotation(i * 1.5f));
            test.RunFrames();
        }
        // The last target is carried out by a physics step, and a step need not fall into the same
        // frame.
        test.RunFrames(2);
        Assert.True(Maths.AreClose(new Vector3(1, 0.5f, 0), pusher.Transform.Position));
        Assert.Equal(90, pusher.Transform.Angles.Y, 1);
        // The pusher's front ends at x = 1.5, and the ball's radius adds 0.25, so a ball that was
        // pushed all the way is at 1.75 or beyond.
        Assert.True(ball.Transform.Position.X > 1.7f);
    }

    [Fact]
    public void Physics_steps_and_queries_allocate_no_memory()
    {
        using var test = new TestWorld();
        for (var i = 0; i < 100; i++) AddBox(new Vector3(i * 2, 0, 0), Vector3.One);
        AddBall(new Vector3(0, 2, 0));
        var walker = new SceneObject("walker").Add<CapsuleCharacter>();
        walker.Teleport(new Vector3(4, 2, 0));
        // The first steps let the ball and the walker settle and internal buffers reach their
        // size. Only what comes after that has to run without allocating.
        RunSteps(600);
        Assert.Equal(0, Allocations.Measure(() => RunSteps(200)));

        void RunSteps(int steps)
        {
            for (var i = 0; i < steps; i++)
            {
                // The step is called directly rather than through a frame, so the measurement
                // covers physics alone.
                test.World.Physics.Step(0.02f);
                test.World.Physics.Raycast(new Vector3(-5, 0, 0), Vector3.UnitX, out _);
                walker.Move(new Vector3(0.01f, -0.02f, 0));
            }
        }
    }

    /// <summary>
    /// Creates a box that stays in place unless the caller adds a Body. The position is the centre,
    /// the size is the full length of each side and the angles are in degrees.
    /// </summary>
    internal static BoxCollider AddBox(Vector3 position, Vector3 size, Vector3 angles = default)
    {
        var thing = new SceneObject("box");
        thing.Transform.Position = position;
        thing.Transform.LocalAngles = angles;
        // The collider is added while the object is inactive and is created only on activation, so
        // it starts out with the right size instead of being changed afterwards.
        thing.IsActive = false;
        var box = thing.Add<BoxCollider>();
        box.Size = size;
        thing.IsActive = true;
        return box;
    }

    /// <summary>
    /// The ball is active from the start, so its radius changes on a live collider. The Body is
    /// added last, when the shape is final.
    /// </summary>
    private static Body AddBall(Vector3 position)
    {
        var thing = new SceneObject("ball");
        thing.Transform.Position = position;
        thing.Add<SphereCollider>().Radius = 0.25f;
        return thing.Add<Body>();
    }

    private static Body AddBilliardBall(Vector3 position)
    {
        var ball = AddBall(position);
        var solid = ball.Get<SphereCollider>()!;
        (solid.Radius, solid.Bounce, solid.Friction) = (0.1f, 0.9f, 0.1f);
        (ball.Damping, ball.MostSpin) = (new Vector2(0.003f, 0.003f), 150);
        return ball;
    }

    private sealed class ContactLog : Component, IContactListener
    {
        public List<string> Lines { get; } = [];

        /// <summary>
        /// Only the name of the other object is kept, so equal names such as those of two balls
        /// can't be told apart.
        /// </summary>
        public void OnContact(Collider other) => Lines.Add(other.Object.Name);
    }

    private sealed class TriggerLog : Component, ITriggerListener
    {
        private readonly List<string> lines = [];

        public List<string> TakeTriggerEvents()
        {
            // The copy is made before the list is cleared, because the caller would otherwise get
            // an empty list. Each call thus returns only what happened since the previous one.
            var taken = lines.ToList();
            lines.Clear();
            return taken;
        }

        public void OnTriggerEnter(Collider other) => lines.Add($"enter {other.Object.Name}");

        public void OnTriggerExit(Collider other) => lines.Add($"exit {other.Object.Name}");
    }
}
