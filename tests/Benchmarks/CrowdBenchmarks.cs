/*
 * Fills a world with obstacles and 200 animated people, then measures single frames of it. The
 * world's clock is a fake one that moves only when a frame is run, so each frame covers the same
 * 1/60 second however long it takes to compute.
 */
using System.Numerics;
using BenchmarkDotNet.Attributes;
using Engine;
using Microsoft.Extensions.Time.Testing;

namespace Benchmarks;

/// <summary>Measures the engine's time for one frame in a park with 200 walking people and 5,000 objects, without drawing.</summary>
[MemoryDiagnoser]
public class CrowdBenchmarks
{
    private static readonly TimeSpan FrameTime = TimeSpan.FromSeconds(1 / 60.0);

    private readonly FakeTimeProvider clock = new();
    private World world = null!;

    [GlobalSetup]
    public void SetUp()
    {
        world = new World(clock, seed: 1);
        using var entry = world.Enter();
        world.Assets.Add(new FolderSource(Gallery.Stage.ContentFolder));
        ParkGround.CreateObjects();
        for (var i = 0; i < 200; i++)
        {
            // The people take turns with four prefabs, numbered 300001 to 300004.
            var person = world.Assets.Find<Template>($"Assets/Art_Demo/Characters/Prefabs/avatar_{300001 + i % 4}.prefab")!.CreateObject();
            // Rows of 20 people, 2 units apart: number 45 stands at X = 10, Z = 4.
            person.Transform.Position = new Vector3(i % 20 * 2, 0, i / 20 * 2);
            person.Get<Animator>()!.SetFloat("MoveSpeed", 2);
            person.Get<Animator>()!.SetBool("Grounded", true);
        }
        // These frames let ten simulated seconds pass before the check and the measurement.
        for (var i = 0; i < 600; i++) RunFrame();
        // Make sure that the people are walking, because the benchmark is meaningless otherwise.
        var leg = world.FindByName("legL")!.Transform;
        var before = leg.LocalRotation;
        for (var i = 0; i < 7; i++) RunFrame();
        if (leg.LocalRotation == before) throw new InvalidOperationException("Nobody walks.");
    }

    [GlobalCleanup]
    public void CleanUp() => world.Dispose();

    [Benchmark]
    public void RunFrame()
    {
        clock.Advance(FrameTime);
        world.RunFrame();
    }
}
