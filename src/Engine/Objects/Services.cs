namespace Engine;

/// <summary>
/// One place for each kind of service that a world holds. As quick as an array: it is asked everywhere. Those that can be
/// disposed are, at the world's end: a connection, a thread or a timer of theirs would keep all of the world in memory.
/// </summary>
public sealed class Services
{
    private static int kinds;

    private object?[] held = new object?[64];

    /// <summary>The service of a kind, or none. The kind is the type that asks, so several holders may hold one type.</summary>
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
