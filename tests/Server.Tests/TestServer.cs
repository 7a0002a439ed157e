using Microsoft.Extensions.Time.Testing;
using Platform;
using Tables;

namespace Server.Tests;

/// <summary>
/// A park server for tests, with any number of test clients. Time passes only when the test lets it, and server errors make the test fail.
/// </summary>
public sealed class TestServer : IDisposable
{
    private readonly List<TestPlayer> players = [];

    /// <param name="openingTime">The time on the machine's clock when the park opens.</param>
    public TestServer(string? dataFolder = null, DateTimeOffset? openingTime = null, int residents = 0)
    {
        Time = new FakeTimeProvider(openingTime ?? DefaultTime);
        // Handle messages at once on this thread, because the test runner's context would delay them.
        SynchronizationContext.SetSynchronizationContext(null);
        var options = new ParkServerOptions { Time = Time, RandomSeed = 1, Residents = residents, DataFolder = dataFolder };
        Park = new ParkServer(options, LoadTables());
        Park.Failed += Failures.Add;
    }

    public static DateTimeOffset DefaultTime { get; } = new(2026, 6, 1, 8, 0, 0, TimeSpan.Zero);

    public FakeTimeProvider Time { get; }

    public ParkServer Park { get; }

    /// <summary>Errors in the server's own code. Tests that cause an error on purpose have to remove it from this list.</summary>
    public List<string> Failures { get; } = [];

    public static TableSet LoadTables()
    {
        var tables = new TableSet();
        tables.LoadAll(kind => File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "Table", kind.Name + ".json")));
        return tables;
    }

    /// <summary>Connects a new test client.</summary>
    /// <param name="isOwn">Whether the client runs on the park's own machine.</param>
    /// <param name="address">The network address of a guest.</param>
    public TestPlayer Connect(bool isOwn = true, string? address = null)
    {
        // Leave time for the pauses that the server makes when many clients log in.
        Time.Advance(TimeSpan.FromSeconds(0.2));
        var player = new TestPlayer(new GameLink(new MemoryConnector(line => _ = Park.Serve(line, isOwn, address)), Time));
        players.Add(player);
        player.Link.DeliverMessages();
        return player;
    }

    /// <summary>Lets time pass for the server and its clients, in steps of 0.02 seconds.</summary>
    public void Run(double seconds)
    {
        for (var left = seconds; left > 0; left -= 0.02)
        {
            Time.Advance(TimeSpan.FromSeconds(0.02));
            Park.RunDueTimers();
            foreach (var player in players) player.Link.DeliverMessages();
        }
    }

    public void Dispose()
    {
        foreach (var player in players) player.Link.Dispose();
        Park.Dispose();
        Assert.Empty(Failures);
    }
}
