namespace Engine;

/// <summary>
/// Holds the services of a world, one for each type that is used as a key. All services are disposed with the world, because open
/// connections, threads and timers would keep it in memory.
/// </summary>
public sealed class Services
{
    private static int kinds;

    private object?[] held = new object?[64];

    /// <summary>
    /// Returns the service that is stored under a type, or null. The type is only a key, so it can differ from the service's own type.
    /// </summary>
    public object? Get<TKind>()
    {
        var index = Index<TKind>.Value;
        return index < held.Length ? held[index] : null;
    }

    public void Set<TKind>(object? service)
    {
        var index = Index<TKind>.Value;
        if (index >= held.Length) Array.Resize(ref held, Math.Max(index + 1, held.Length * 2));
        held[index] = service;
    }

    internal void Dispose()
    {
        foreach (var service in held) (service as IDisposable)?.Dispose();
    }

    private static class Index<TKind>
    {
        public static readonly int Value = Interlocked.Increment(ref kinds) - 1;
    }
}
