namespace Server.Tests;

public sealed class ClockTests
{
    [Theory]
    [InlineData(1)]
    [InlineData(-1)]
    public void A_machine_clock_that_is_set_neither_stops_nor_hurries_the_park(int days)
    {
        var time = new SetTime();
        using var park = new ParkServer(new ParkServerOptions { Time = time, Residents = 0 }, TestServer.LoadTables());
        var done = new List<string>();
        park.Clock.After(TimeSpan.FromSeconds(1), () => done.Add("soon"));
        park.Clock.After(TimeSpan.FromHours(1), () => done.Add("later"));

        time.Set = TimeSpan.FromDays(days);
        time.Passed = TimeSpan.FromSeconds(2);
        park.Step();

        Assert.Equal(["soon"], done);
    }

    private sealed class SetTime : TimeProvider
    {
        public TimeSpan Passed { get; set; }

        public TimeSpan Set { get; set; }

        public override long TimestampFrequency => TimeSpan.TicksPerSecond;

        public override long GetTimestamp() => Passed.Ticks;

        public override DateTimeOffset GetUtcNow() => new DateTimeOffset(2026, 6, 1, 8, 0, 0, TimeSpan.Zero) + Passed + Set;
    }
}
