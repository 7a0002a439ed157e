using System.Numerics;

namespace Engine.Tests;

public class PhysicsTests
{
    [Fact]
    public void A_falling_pile_comes_to_rest()
    {
        using var test = new TestWorld();
        Box(new Vector3(0, -0.5f, 0), new Vector3(4, 1, 4));
        for (var side = 0; side < 4; side++) Box(Vector3.Transform(new Vector3(0, 2, 2), Angle.Yaw(side * 90)), new Vector3(4, 6, 0.5f), new Vector3(0, side * 90, 0));
        var balls = Enumerable.Range(0, 20).Select(i => Ball(new Vector3(i % 3 * 0.3f, 1 + i * 0.6f, i % 2 * 0.3f))).ToList();

        test.Run(60 * 20);
        Assert.All(balls, ball => Assert.InRange(ball.Transform.Position.Y, 0.2f, 3));
        Assert.All(balls, ball => Assert.True(ball.IsSleeping));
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
    public void Steady_steps_and_queries_allocate_nothing()
    {
        using var test = new TestWorld();
        for (var i = 0; i < 100; i++) Box(new Vector3(i * 2, 0, 0), Vector3.One);
        Ball(new Vector3(0, 2, 0));
        var walker = new SceneObject("walker").Add<CapsuleCharacter>();
        walker.Teleport(new Vector3(4, 2, 0));
        Work(600);
        var before = GC.GetAllocatedBytesForCurrentThread();
        Work(200);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);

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
