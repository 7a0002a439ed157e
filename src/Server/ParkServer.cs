using System.IO.Pipelines;
using System.Reflection;
using DefProto;
using Google.Protobuf;
using Tables;
using Type = System.Type;

namespace Server;

/// <summary>
/// The park itself: it owns all that players share and decides what they may do. Everything runs one at a time, under
/// <see cref="Gate"/>: a message is handled at once on the thread that read it, and nothing in here ever waits.
/// </summary>
public sealed class ParkServer : IDisposable
{
    private static readonly TimeSpan LongestSilence = TimeSpan.FromSeconds(60);

    private readonly Dictionary<Type, Feature> features = [];
    private readonly RouteTable routes = new();
    private readonly HashSet<Connection> connections = [];
    private readonly Dictionary<long, Player> players = [];

    public ParkServer(ParkServerOptions options, TableSet tables)
    {
        Options = options;
        Tables = tables;
        Clock = new ServerClock(options.Time);
        Random = options.Seed is { } seed ? new Random(seed) : new Random();
        Accounts = new AccountStore(options.DataFolder);
        foreach (var type in Assembly.GetExecutingAssembly().GetTypes())
            if (type.IsSubclassOf(typeof(Feature)) && !type.IsAbstract) Get(type);
        Clock.Every(TimeSpan.FromSeconds(5), DropTheSilent);
    }

    /// <summary>Raised, within the gate, for every failure of the server's own code.</summary>
    public event Action<string>? Failed;

    public ParkServerOptions Options { get; }

    public TableSet Tables { get; }

    public ServerClock Clock { get; }

    public Random Random { get; }

    public AccountStore Accounts { get; }

    public IReadOnlyCollection<Player> Players => players.Values;

    /// <summary>The routes that are answered.</summary>
    public IEnumerable<string> Routes => routes.Paths;

    internal Lock Gate { get; } = new();

    /// <summary>Another subject of the park, for those that build on it.</summary>
    public T Get<T>() where T : Feature => (T)Get(typeof(T));

    public Player? Find(long uid) => players.GetValueOrDefault(uid);

    /// <summary>Serves a client until its line ends.</summary>
    public Task Serve(IDuplexPipe line)
    {
        var connection = new Connection(this, line);
        lock (Gate) connections.Add(connection);
        return connection.Serve();
    }

    /// <summary>Does what is due by now.</summary>
    public void Step()
    {
        lock (Gate) Guard(Clock.RunDue);
    }

    public void Dispose()
    {
        lock (Gate)
        {
            foreach (var connection in connections) connection.Close();
            Accounts.Dispose();
        }
    }

    /// <summary>Lets somebody in. Whoever was logged in with the same account before has to go.</summary>
    internal void Enter(Player player)
    {
        if (players.TryGetValue(player.Uid, out var before)) Leave(before);
        players[player.Uid] = player;
        foreach (var feature in features.Values) feature.OnLogin(player);
    }

    internal void Leave(Player player)
    {
        if (players.GetValueOrDefault(player.Uid) != player) return;
        foreach (var feature in features.Values) Guard(() => feature.OnLogout(player));
        players.Remove(player.Uid);
        player.Close();
    }

    internal void Tell(Action<Feature> news)
    {
        foreach (var feature in features.Values) Guard(() => news(feature));
    }

    internal void Forget(Connection connection)
    {
        connections.Remove(connection);
        if (connection.Player is { } player) Leave(player);
    }

    internal Refusal? Handle(Connection connection, Frame frame, out ByteString? reply)
    {
        reply = null;
        if (routes.Find(frame.Route) is not { } handler) return Refusal.Unanswered;
        try
        {
            return handler(connection, frame.Body, out reply);
        }
        catch (InvalidProtocolBufferException)
        {
            return Refusal.Malformed;
        }
        catch (Exception failure)
        {
            Failed?.Invoke($"{frame.Route}: {failure}");
            return Refusal.Failed;
        }
    }

    private void Guard(Action action)
    {
        try
        {
            action();
        }
        catch (Exception failure)
        {
            Failed?.Invoke(failure.ToString());
        }
    }

    private void DropTheSilent()
    {
        foreach (var connection in connections.ToArray())
            if (Clock.Now - connection.LastHeard > LongestSilence) connection.Close();
    }

    private Feature Get(Type type)
    {
        if (features.TryGetValue(type, out var known)) return known;
        var feature = (Feature)Activator.CreateInstance(type, this)!;
        features[type] = feature;
        routes.Add(feature);
        return feature;
    }
}
