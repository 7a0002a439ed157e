namespace Engine;

/// <summary>Keeps track of the world to which the running code belongs.</summary>
public sealed partial class World
{
    // PERF: Reading an AsyncLocal is slow, so each thread keeps a copy of its value.
    [ThreadStatic]
    private static World? mirror;

    private static readonly AsyncLocal<World?> Flowing = new(change => mirror = change.CurrentValue);

    /// <summary>The world to which the running code belongs. Threads and tasks that this code starts belong to the same world.</summary>
    public static World Current => mirror ?? throw new InvalidOperationException("No world is being stepped; enter one first.");

    /// <summary>Makes this world the current one, until the returned value is disposed.</summary>
    public Entry Enter()
    {
        var before = mirror;
        if (before != this) Flowing.Value = this;
        return new Entry(before, before != this);
    }

    public readonly struct Entry : IDisposable
    {
        private readonly World? before;
        private readonly bool changed;

        internal Entry(World? before, bool changed)
        {
            this.before = before;
            this.changed = changed;
        }

        public void Dispose()
        {
            if (changed) Flowing.Value = before;
        }
    }
}
