using Microsoft.Extensions.Time.Testing;

namespace Benchmarks;

/// <summary>Reading a fake time takes a lock, which would be a quarter of what is measured.</summary>
internal sealed class QuickClock : FakeTimeProvider
{
    private long now;

    public override long GetTimestamp() => now;

    public void Pass(TimeSpan time)
    {
        now += time.Ticks;
        Advance(time);
    }
}
