using Microsoft.Extensions.Time.Testing;

namespace Benchmarks;

/// <summary>A test clock that can be read without a lock. Locks would take a quarter of the measured time.</summary>
internal sealed class QuickClock : FakeTimeProvider
{
    private long now;

    public override long GetTimestamp() => now;

    public void AdvanceTime(TimeSpan time)
    {
        now += time.Ticks;
        Advance(time);
    }
}
