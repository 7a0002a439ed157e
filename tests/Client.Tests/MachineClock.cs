using Microsoft.Extensions.Time.Testing;

namespace Client.Tests;

/// <summary>The clock of everybody's machine.</summary>
public sealed class MachineClock(DateTimeOffset begin) : FakeTimeProvider(begin)
{
    // PERF: everybody asks for the time many times a frame, and the base takes a lock for each answer.
    private long now = begin.UtcTicks;

    /// <summary>By how much it was set to another time since.</summary>
    public TimeSpan Set { get; set; }

    public override DateTimeOffset GetUtcNow() => new(Volatile.Read(ref now) + Set.Ticks, TimeSpan.Zero);

    /// <summary>The base takes it from the time that is shown.</summary>
    public override long GetTimestamp() => base.GetTimestamp() - Set.Ticks;

    public new void Advance(TimeSpan time)
    {
        Volatile.Write(ref now, now + time.Ticks);
        base.Advance(time);
    }
}
