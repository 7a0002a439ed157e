namespace Engine.Tests;

public static class Allocations
{
    /// <summary>
    /// What something allocates each time that it is done. The runtime may allocate for itself as it comes to know the
    /// code, so the least of a few rounds counts.
    /// </summary>
    public static long Of(Action action, int rounds = 5)
    {
        var least = long.MaxValue;
        for (var round = 0; round < rounds; round++)
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            action();
            least = Math.Min(least, GC.GetAllocatedBytesForCurrentThread() - before);
        }
        return least;
    }
}
