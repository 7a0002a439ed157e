namespace Engine;

/// <summary>Holds a world's singletons, such as the client's settings. They are disposed together with the world.</summary>
public sealed class Services
{
    private static int kinds;

    private object?[] held = new object?[64];

    /// <summary>Returns the object that is stored under a type, or null. The object itself can have a different type.</summary>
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
