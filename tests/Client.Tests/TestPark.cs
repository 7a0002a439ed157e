using Platform;
using Server;

namespace Client.Tests;

/// <summary>
/// A park with its server and any number of players in one process. The test fails if one of them logs an unexpected error.
/// </summary>
public sealed partial class TestPark : IDisposable
{
    private const double LongFrameTime = 0.1;
    private const double MinDeliveryTime = 0.2;
    private const double DefaultDelay = 0.05;
    private const double DefaultJitter = 0.1;

    private readonly List<ParkPlayer> players = [];
    private readonly List<string> failures = [];
    private readonly double frameTime;
    private readonly Journal? journal = Journal.CreateIfRequested();

    /// <param name="residents">The number of residents in the park.</param>
    /// <param name="seed">The seed for everything that happens at random.</param>
    /// <param name="frameRate">The frame rate of all players.</param>
    /// <param name="startTime">The date and time at the beginning of the test.</param>
    public TestPark(int residents = 0, int seed = 1, double frameRate = 60, DateTimeOffset? startTime = null)
    {
        frameTime = 1 / frameRate;
        Clock = new MachineClock(startTime ?? new DateTimeOffset(2026, 6, 1, 8, 0, 0, TimeSpan.Zero));
        var tables = new TableSet();
        tables.LoadAll(kind => File.ReadAllText(Path.Combine(Stage.ContentFolder, kind.AssetPath["Assets/".Length..])));
        Server = new ParkServer(new ParkServerOptions { Time = Clock, RandomSeed = seed, Residents = residents }, tables);
        Server.Failed += failures.Add;
    }

    public MachineClock Clock { get; }

    public ParkServer Server { get; }

    /// <summary>Occurs after each frame of the server and all clients.</summary>
    public event Action? FrameFinished;

    /// <summary>The network address of players who connect from now on. Null means that they play on the park's own computer.</summary>
    public string? PlayerAddress { get; set; }

    /// <summary>Whether new connections to the server fail.</summary>
    public bool IsServerUnreachable { get; set; }

    /// <summary>Lets a player join the park, and closes the windows that welcome new players.</summary>
    /// <param name="delay">How long each message takes, in seconds.</param>
    /// <param name="jitter">The largest additional delay of a message, in seconds.</param>
    /// <param name="configure">Changes the settings of the player's client.</param>
    /// <param name="keepWelcomeWindows">Whether to leave the windows for new players open.</param>
    public ParkPlayer Join(
        string name, double delay = DefaultDelay, double jitter = DefaultJitter,
        Func<ClientSettings, ClientSettings>? configure = null, bool keepWelcomeWindows = false)
    {
        var player = Connect(name, delay, jitter, configure);
        RunUntil(() => player.Self is not null);
        if (keepWelcomeWindows) return player;
        if (player.Window is ChooseAvatarController choice)
        {
            player.Press(choice.OnConfirm);
            RunUntil(() => player.Window is NewUserNoticeController);
        }
        player.Do(() => UIManager.Instance.ClearPopUpWindows());
        return player;
    }

    /// <summary>Lets a player join as the park's owner.</summary>
    public ParkPlayer JoinAsOwner(string name)
    {
        var parkOwner = Server.Get<ParkOwner>();
        Server.Invoke(() => parkOwner.IdentifyOwner(new Login(name, "at home"), new Login($"{name} elsewhere", "there")));
        return Join(name, configure: settings =>
        {
            ((TestHostApp)settings.HostApp).OwnerPassword = parkOwner.OwnerPassword;
            return settings;
        });
    }

    /// <summary>Creates a player who has started to log in, but isn't in the park yet.</summary>
    public ParkPlayer Connect(
        string name, double delay = DefaultDelay, double jitter = DefaultJitter, Func<ClientSettings, ClientSettings>? configure = null)
    {
        StayOnThisThread();
        var connector = new MemoryConnector(transport =>
        {
            if (IsServerUnreachable) throw new IOException("The server is away.");
            _ = Server.Serve(transport, isLocal: PlayerAddress is null, PlayerAddress);
        });
        var slowConnector = delay > 0 ? new SlowConnector(connector, Clock, delay, jitter, seed: players.Count) : null;
        var player = new ParkPlayer(this, name, Clock, slowConnector ?? (IConnector)connector, configure) { Connection = slowConnector };
        players.Add(player);
        player.Do(() =>
        {
            HostAppInfo.Instance.InitAccountInfo();
            TableManager.Instance.LoadTables();
            GameManager.Instance.InitAndConnectServer();
        });
        return player;
    }

    /// <summary>Closes a player's client, and gives the server time to notice.</summary>
    public void CloseClient(ParkPlayer player)
    {
        players.Remove(player);
        player.Dispose();
        failures.AddRange(player.Errors);
        Run();
    }

    /// <summary>Runs the server and all clients for a number of seconds, or for one frame by default.</summary>
    public void Run(double seconds = 0)
    {
        RunFrame(frameTime);
        var left = Math.Round(seconds / frameTime) - 1;
        for (var way = 0; way < 2 && seconds >= MinDeliveryTime; way++)
            for (var i = 2 + players.Select(player => player.Connection?.TimeUntilDelivered ?? 0).DefaultIfEmpty().Max()
                / frameTime; i > 0; i--, left--)
                RunFrame(frameTime);
        for (; left > 0; left--) RunFrame(frameTime);
    }

    /// <summary>Lets a long time pass quickly, by running only ten frames per second.</summary>
    public void Wait(double seconds)
    {
        for (var i = Math.Round(seconds / LongFrameTime); i > 0; i--) RunFrame(LongFrameTime);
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
    private static void StayOnThisThread() => SynchronizationContext.SetSynchronizationContext(null);

    private void RunFrame(double deltaSeconds)
    {
        StayOnThisThread();
        Clock.Advance(TimeSpan.FromSeconds(deltaSeconds));
        Server.RunDueTimers();
        foreach (var player in players) player.World.RunFrame();
        FrameFinished?.Invoke();
        journal?.RecordScreens(Clock.GetUtcNow().ToUnixTimeMilliseconds() / 1000.0, players);
    }

    public void Dispose()
    {
        StayOnThisThread();
        journal?.WriteFile();
        for (var i = players.Count - 1; i >= 0; i--) players[i].Dispose();
        Server.Dispose();
        Faults.AssertNoErrors(failures.Concat(players.SelectMany(player => player.Errors)));
    }
}
