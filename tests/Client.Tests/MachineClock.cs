using Microsoft.Extensions.Time.Testing;

namespace Client.Tests;

/// <summary>The clock that the server and all clients of a test use.</summary>
public sealed class MachineClock(DateTimeOffset begin) : FakeTimeProvider(begin)
{
    // PERF: The time is read many times per frame, and the base class would take a lock each time.
    private long now = begin.UtcTicks;

    /// <summary>How far the player has set their computer's clock forward, or back if negative.</summary>
    public TimeSpan Offset { get; set; }

    public override DateTimeOffset GetUtcNow() => new(Volatile.Read(ref now) + Offset.Ticks, TimeSpan.Zero);

    /// <summary>Subtracts the offset, because timestamps must not jump when the clock is set forward or back.</summary>
    public override long GetTimestamp() => base.GetTimestamp() - Offset.Ticks;

    public new void Advance(TimeSpan duration)
    {
        Volatile.Write(ref now, now + duration.Ticks);
        base.Advance(duration);
    }
}
