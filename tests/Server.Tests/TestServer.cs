using Microsoft.Extensions.Time.Testing;
using Platform;
using Tables;

namespace Server.Tests;

/// <summary>A park and any number of bare clients in one process, on one clock. It fails the test when the server fails.</summary>
public sealed class TestServer : IDisposable
{
    private readonly List<TestPlayer> players = [];

    /// <param name="opens">What the machine's clock shows then.</param>
    public TestServer(string? dataFolder = null, DateTimeOffset? opens = null, int residents = 0)
    {
        Time = new FakeTimeProvider(opens ?? Usual);
        // Both ends answer on this thread; a context of the test runner would put that off.
        SynchronizationContext.SetSynchronizationContext(null);
        var options = new ParkServerOptions { Time = Time, RandomSeed = 1, Residents = residents, DataFolder = dataFolder };
        Park = new ParkServer(options, LoadTables());
        Park.Failed += Failures.Add;
    }

    public static DateTimeOffset Usual { get; } = new(2026, 6, 1, 8, 0, 0, TimeSpan.Zero);

    public FakeTimeProvider Time { get; }

    public ParkServer Park { get; }

    /// <summary>What has failed in the server's own code; a test that provokes it takes it out.</summary>
    public List<string> Failures { get; } = [];

    public static TableSet LoadTables()
    {
        var tables = new TableSet();
        tables.LoadAll(kind => File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "Table", kind.Name + ".json")));
        return tables;
    }

    /// <param name="address">Where a guest comes from.</param>
    public TestPlayer Connect(bool isOwn = true, string? address = null)
    {
        var player = new TestPlayer(new GameLink(new MemoryConnector(line => _ = Park.Serve(line, isOwn, address)), Time));
        players.Add(player);
        player.Link.Deliver();
        return player;
    }

    /// <summary>Lets time pass, in steps as short as the server's own.</summary>
    public void Run(double seconds)
    {
        for (var left = seconds; left > 0; left -= 0.02)
        {
            Time.Advance(TimeSpan.FromSeconds(0.02));
            Park.RunDueTimers();
            foreach (var player in players) player.Link.Deliver();
        }
    }

    public void Dispose()
    {
        foreach (var player in players) player.Link.Dispose();
        Park.Dispose();
        Assert.Empty(Failures);
    }
}
