/*
 * Measures ray casts and physics steps among 5,000 fixed obstacles. The setup prepares all rays in
 * advance, so that creating them isn't part of the measurement, and lets the physics run for a
 * while before the first benchmark.
 */
using System.Numerics;
using BenchmarkDotNet.Attributes;
using Engine;

namespace Benchmarks;

[MemoryDiagnoser]
public class PhysicsBenchmarks
{
    private readonly (Vector3 Origin, Vector3 Direction)[] rays = new (Vector3, Vector3)[500];
    private readonly World world = new(seed: 1);
    private World.Entry entry;

    [GlobalSetup]
    public void SetUp()
    {
        entry = world.Enter();
        ParkGround.CreateObjects();
        var random = new Random(2);
        for (var i = 0; i < rays.Length; i++)
        {
            var origin = new Vector3(random.NextSingle() * 180 - 90, 1 + random.NextSingle() * 5, random.NextSingle() * 180 - 90);
            // Y lies between -0.4 and 0, so the rays run level or downward, from heights of 1 to
            // 6. The directions are not normalized.
            var direction = new Vector3(random.NextSingle() - 0.5f, -random.NextSingle() * 0.4f, random.NextSingle() - 0.5f);
            rays[i] = (origin, direction);
        }
        // Add a movable body. Without one, a physics step has almost nothing to do.
        var ball = new SceneObject("ball");
        ball.Transform.Position = new Vector3(0, 4, 0);
        ball.Add<SphereCollider>();
        ball.Add<Body>();
        // 1,000 steps of 0.02 are 20 simulated seconds, which give the ball time to drop from its
        // height of 4.
        for (var i = 0; i < 1000; i++) RunPhysicsStep();
    }

    [GlobalCleanup]
    public void CleanUp()
    {
        world.Dispose();
        entry.Dispose();
    }

    [Benchmark]
    public int CastRays()
    {
        var hits = 0;
        foreach (var (origin, direction) in rays)
            if (world.Physics.Raycast(origin, direction, out _, 100)) hits++;
        // Returning the count keeps the ray casts from being optimized away as unused work.
        return hits;
    }

    [Benchmark]
    public void RunPhysicsStep() => world.Physics.Step(0.02f);
}
