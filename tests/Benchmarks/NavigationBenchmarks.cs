/*
 * Measures the calculation of the walkable ground and searches on it, in a world with 5,000
 * obstacles. The setup calculates the ground once, so the path benchmarks don't depend on the
 * benchmark that recalculates it.
 */
using System.Numerics;
using BenchmarkDotNet.Attributes;
using Engine;

namespace Benchmarks;

[MemoryDiagnoser]
public class NavigationBenchmarks
{
    private readonly List<Vector3> corners = [];
    private readonly World world = new(seed: 1);
    private World.Entry entry;

    [GlobalSetup]
    public void SetUp()
    {
        // The world stays entered until the cleanup, since the benchmarks run after this method
        // has returned.
        entry = world.Enter();
        ParkGround.CreateObjects();
        world.Navigation.RecalculateGround();
    }

    [GlobalCleanup]
    public void CleanUp()
    {
        world.Dispose();
        entry.Dispose();
    }

    [Benchmark]
    public void RecalculateGround() => world.Navigation.RecalculateGround();

    /// <summary>
    /// Runs diagonally across nearly the whole ground, about 269 units as the crow flies, against
    /// about 22 for the short path.
    /// </summary>
    [Benchmark]
    public bool FindLongPath() => world.Navigation.FindPath(new Vector3(-95, 0, -95), new Vector3(95, 0, 95), corners);

    [Benchmark]
    public bool FindShortPath() => world.Navigation.FindPath(new Vector3(-10, 0, -5), new Vector3(10, 0, 5), corners);

    [Benchmark]
    public bool FindNearestPoint() => world.Navigation.FindNearest(new Vector3(12, 3, 30), 10, out _);
}
