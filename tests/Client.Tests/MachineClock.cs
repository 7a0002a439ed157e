using Microsoft.Extensions.Time.Testing;

namespace Client.Tests;

/// <summary>The clock of everybody's machine.</summary>
public sealed class MachineClock(DateTimeOffset begin) : FakeTimeProvider(begin)
{
    /// <summary>By how much it was set to another time since.</summary>
    public TimeSpan Set { get; set; }

    public override DateTimeOffset GetUtcNow() => base.GetUtcNow() + Set;

    /// <summary>The base takes it from the time that is shown.</summary>
    public override long GetTimestamp() => base.GetTimestamp() - Set.Ticks;
}
