using Microsoft.Extensions.Time.Testing;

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
        time.Advance(TimeSpan.FromSeconds(2));
        park.Step();

        Assert.Equal(["soon"], done);
    }

    private sealed class SetTime : FakeTimeProvider
    {
        public TimeSpan Set { get; set; }

        public override DateTimeOffset GetUtcNow() => base.GetUtcNow() + Set;
    }
}
