using Platform;
using Server;

namespace Client.Tests;

/// <summary>
/// A park with its server and any number of players in one process, on one clock, talking in real messages. It fails the
/// test on an error that anybody logs, unless the test expects it.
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

    /// <param name="residents">How many live in the park besides the players of the test.</param>
    /// <param name="seed">Another one makes another day of it.</param>
    /// <param name="frameRate">That of everybody's screen.</param>
    /// <param name="opens">What everybody's clock shows at first.</param>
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

    /// <summary>Everybody has lived for another moment.</summary>
    public event Action? Lived;

    /// <summary>Where whoever connects comes from, as a guest; none for those on the park's own machine.</summary>
    public string? Address { get; set; }

    /// <summary>Nobody new gets through to the server.</summary>
    public bool IsAway { get; set; }

    /// <summary>A player who has come to stand in their first scene, has chosen who to be, and has closed what greets new ones.</summary>
    /// <param name="delay">How many seconds everything takes from and to the server, as on a friend's line.</param>
    /// <param name="jitter">How much longer it may take.</param>
    /// <param name="equip">What this player has besides.</param>
    /// <param name="staysNew">Leaves the player before the choice of who to be, with the windows that greet new ones.</param>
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

    /// <summary>The player whose park it is.</summary>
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

    /// <summary>A player who has just begun to log in.</summary>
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

    /// <summary>A player's game ends, and the server notices.</summary>
    public void Leave(ParkPlayer player)
    {
        players.Remove(player);
        player.Dispose();
        failures.AddRange(player.Errors);
        Run();
    }

    /// <summary>
    /// Lets everybody live for so long, one frame at least. Longer than a moment is long enough for what was just done to arrive at the
    /// server, and for what came of it to arrive at everybody, even when lines stutter.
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

    /// <summary>Lets a long time pass in which nobody looks closely: with fewer frames, it is soon over.</summary>
    public void Wait(double seconds)
    {
        for (var i = Math.Round(seconds / LongFrame); i > 0; i--) Step(LongFrame);
    }

    /// <summary>Lets everybody live until something holds; it has ten seconds.</summary>
    public void RunUntil(Func<bool> condition)
    {
        for (var i = 10 / frameTime; i > 0 && !condition(); i--) Run();
        // Files are read on other threads, which a busy machine keeps waiting while the test's clock runs on.
        for (var i = 0; i < 500 && !condition(); i++)
        {
            Thread.Sleep(i / 2);
            Run();
        }
        Assert.True(
            condition(), $"It has not come to that in ten seconds. {string.Join("\n", players.SelectMany(player => player.Errors))}");
    }

    /// <summary>
    /// Both ends answer on the test's thread: its runner, which sets a context for each test, would have others do that later.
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
