namespace Engine.Tests;

public static class Allocations
{
    /// <summary>
    /// Returns how many bytes an action allocates. Uses the lowest of several results, because the runtime sometimes allocates memory
    /// itself.
    /// </summary>
    public static long Measure(Action action, int rounds = 5)
    {
        var lowest = long.MaxValue;
        for (var round = 0; round < rounds; round++)
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            action();
            lowest = Math.Min(lowest, GC.GetAllocatedBytesForCurrentThread() - before);
        }
        return lowest;
    }
}
