using Platform;
using Server;

namespace Client.Tests;

/// <summary>
/// A park with its server and any number of players in one process. They share a clock, and exchange real messages. The test fails if one
/// of them logs an unexpected error.
/// </summary>
public sealed partial class TestPark : IDisposable
{
    private const double LongFrame = 0.1;
    private const double Moment = 0.2;
    private const double Delay = 0.05;
    private const double Jitter = 0.1;

    private readonly List<ParkPlayer> players = [];
    private readonly List<string> failures = [];
    private readonly double frameTime;
    private readonly Journal? journal = Journal.Begin();

    /// <param name="residents">The number of residents in the park.</param>
    /// <param name="seed">The seed for everything that happens at random.</param>
    /// <param name="frameRate">The frame rate of all players.</param>
    /// <param name="opens">The date and time at the beginning of the test.</param>
    public TestPark(int residents = 0, int seed = 1, double frameRate = 60, DateTimeOffset? opens = null)
    {
        frameTime = 1 / frameRate;
        Clock = new MachineClock(opens ?? new DateTimeOffset(2026, 6, 1, 8, 0, 0, TimeSpan.Zero));
        var tables = new TableSet();
        tables.LoadAll(kind => File.ReadAllText(Path.Combine(Stage.ContentFolder, kind.AssetPath["Assets/".Length..])));
        Server = new ParkServer(new ParkServerOptions { Time = Clock, RandomSeed = seed, Residents = residents }, tables);
        Server.Failed += failures.Add;
    }

    public MachineClock Clock { get; }

    public ParkServer Server { get; }

    /// <summary>Occurs after each frame of the server and all clients.</summary>
    public event Action? Lived;

    /// <summary>The network address of players who connect from now on. Null means that they play on the park's own computer.</summary>
    public string? Address { get; set; }

    /// <summary>Whether new connections to the server fail.</summary>
    public bool IsAway { get; set; }

    /// <summary>Lets a player join the park, and closes the windows that welcome new players.</summary>
    /// <param name="delay">How long each message takes, in seconds.</param>
    /// <param name="jitter">The largest additional delay of a message, in seconds.</param>
    /// <param name="equip">Changes the settings of the player's client.</param>
    /// <param name="staysNew">Whether to leave the windows for new players open.</param>
    public ParkPlayer Join(
        string name, double delay = Delay, double jitter = Jitter,
        Func<ClientSettings, ClientSettings>? equip = null, bool staysNew = false)
    {
        var player = Connect(name, delay, jitter, equip);
        RunUntil(() => player.Self is not null);
        if (staysNew) return player;
        if (player.Window is ChooseAvatarController choice)
        {
            player.Press(choice.OnConfirm);
            RunUntil(() => player.Window is NewUserNoticeController);
        }
        player.Do(() => UIManager.Instance.ClearPopUpWindows());
        return player;
    }

    /// <summary>Lets a player join as the park's owner.</summary>
    public ParkPlayer JoinAtHome(string name)
    {
        var hosts = Server.Get<ParkOwner>();
        Server.Invoke(() => hosts.IdentifyOwner(new Login(name, "at home"), new Login($"{name} elsewhere", "there")));
        return Join(name, equip: settings =>
        {
            ((QuietHost)settings.HostApp).Pass = hosts.OwnerPassword;
            return settings;
        });
    }

    /// <summary>Creates a player who is only beginning to log in.</summary>
    public ParkPlayer Connect(string name, double delay = Delay, double jitter = Jitter, Func<ClientSettings, ClientSettings>? equip = null)
    {
        StayHere();
        var lines = new MemoryConnector(line =>
        {
            if (IsAway) throw new IOException("The server is away.");
            _ = Server.Serve(line, isOwn: Address is null, Address);
        });
        var road = delay > 0 ? new SlowConnector(lines, Clock, delay, jitter, seed: players.Count) : null;
        var player = new ParkPlayer(this, name, Clock, road ?? (IConnector)lines, equip) { Road = road };
        players.Add(player);
        player.Do(() =>
        {
            HostAppInfo.Instance.InitAccountInfo();
            TableManager.Instance.LoadTables();
            GameManager.Instance.InitAndConnectServer();
        });
        return player;
    }

    /// <summary>Closes a player's client, and lets the server notice.</summary>
    public void Leave(ParkPlayer player)
    {
        players.Remove(player);
        player.Dispose();
        failures.AddRange(player.Errors);
        Run();
    }

    /// <summary>
    /// Runs the server and all clients for a number of seconds, or for at least one frame. From 0.2 seconds on, all messages and their
    /// answers arrive within this call, even on a bad connection.
    /// </summary>
    public void Run(double seconds = 0)
    {
        Step(frameTime);
        var left = Math.Round(seconds / frameTime) - 1;
        for (var way = 0; way < 2 && seconds >= Moment; way++)
            for (var i = 2 + players.Select(player => player.Road?.Rest ?? 0).DefaultIfEmpty().Max() / frameTime; i > 0; i--, left--)
                Step(frameTime);
        for (; left > 0; left--) Step(frameTime);
    }

    /// <summary>Lets a long time pass quickly, with only ten frames per second.</summary>
    public void Wait(double seconds)
    {
        for (var i = Math.Round(seconds / LongFrame); i > 0; i--) Step(LongFrame);
    }

    /// <summary>Runs the server and all clients until a condition is true. The test fails if this takes more than ten seconds.</summary>
    public void RunUntil(Func<bool> condition)
    {
        for (var i = 10 / frameTime; i > 0 && !condition(); i--) Run();
        // Give other threads more time, because reading files can take long on a busy machine.
        for (var i = 0; i < 500 && !condition(); i++)
        {
            Thread.Sleep(i / 2);
            Run();
        }
        Assert.True(
            condition(), $"It has not come to that in ten seconds. {string.Join("\n", players.SelectMany(player => player.Errors))}");
    }

    /// <summary>
    /// Makes the server and all clients run on the test's own thread. Otherwise, the test runner would postpone some of their work.
    /// </summary>
    private static void StayHere() => SynchronizationContext.SetSynchronizationContext(null);

    private void Step(double time)
    {
        StayHere();
        Clock.Advance(TimeSpan.FromSeconds(time));
        Server.RunDueTimers();
        foreach (var player in players) player.World.RunFrame();
        Lived?.Invoke();
        journal?.Look(Clock.GetUtcNow().ToUnixTimeMilliseconds() / 1000.0, players);
    }

    public void Dispose()
    {
        StayHere();
        journal?.Write();
        for (var i = players.Count - 1; i >= 0; i--) players[i].Dispose();
        Server.Dispose();
        Faults.AssertNone(failures.Concat(players.SelectMany(player => player.Errors)));
    }
}
