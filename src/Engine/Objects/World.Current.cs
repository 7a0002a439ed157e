namespace Engine;

/// <summary>The world that the running code belongs to.</summary>
public sealed partial class World
{
    // PERF: the flowing value is slow to read, and this is read everywhere; each thread mirrors it.
    [ThreadStatic]
    private static World? mirror;

    private static readonly AsyncLocal<World?> Flowing = new(change => mirror = change.CurrentValue);

    /// <summary>The world being stepped. It goes along to every thread and task that the world's code starts.</summary>
    public static World Current => mirror ?? throw new InvalidOperationException("No world is being stepped; enter one first.");

    /// <summary>Makes this the current world until the result is disposed.</summary>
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
