using System.IO.Pipelines;
using System.Reflection;
using System.Runtime.ExceptionServices;
using DefProto;
using Google.Protobuf;
using Tables;
using Type = System.Type;

namespace Server;

/// <summary>
/// The park itself: it owns all that players share and decides what they may do. Its work is done piece by piece, under
/// <see cref="Gate"/>: a message is handled at once on the thread that read it, and nothing in here ever waits.
/// </summary>
public sealed class ParkServer : IDisposable
{
    private const int NoticedSilentLooks = 4;
    private const string ClockKept = "clock";
    private static readonly TimeSpan LookTime = TimeSpan.FromSeconds(5);

    private readonly Dictionary<Type, Feature> features = [];
    private readonly Dictionary<string, RouteHandler> routes = [];
    private readonly HashSet<Connection> connections = [];
    private readonly Dictionary<long, Player> players = [];
    private readonly List<(Connection To, byte[] Frame)> held = [];
    private readonly Queue<(Connection To, byte[] Frame)> released = [];
    private bool isWorking;
    private bool isDisposed;

    public ParkServer(ParkServerOptions options, TableSet tables)
    {
        // Most players come to the park first: its map is read beside all else that has to be done until then.
        _ = Task.Run(() => SceneMap.Of("ParkScene"));
        Options = options;
        Tables = tables;
        Accounts = new AccountStore(options.DataFolder);
        Clock = new ServerClock(options.Time, Accounts.Load<ClockHands>(AccountStore.Park, ClockKept));
        Random = options.Seed is { } seed ? new Random(seed) : new Random();
        Invoke(() =>
        {
            foreach (var type in Assembly.GetExecutingAssembly().GetTypes())
                if (type.IsSubclassOf(typeof(Feature)) && !type.IsAbstract) Get(type);
        });
        Clock.Every(LookTime, DropTheSilent);
        Clock.Every(TimeSpan.FromMinutes(1), KeepClock);
    }

    /// <summary>Raised, within the gate, for every failure of the server's own code.</summary>
    public event Action<string>? Failed;

    /// <summary>Raised, within the gate, for every request that is refused: who has asked, and what they are told.</summary>
    public event Action<Player?, string, Refusal>? Refused;

    public ParkServerOptions Options { get; }

    public TableSet Tables { get; }

    public ServerClock Clock { get; }

    public Random Random { get; }

    public AccountStore Accounts { get; }

    public IReadOnlyCollection<Player> Players => players.Values;

    /// <summary>Where players from other machines come in, and get their content; none while the park is closed to them.</summary>
    public (int Port, int ContentPort)? OpenPorts { get; internal set; }

    /// <summary>The routes that are answered.</summary>
    public IEnumerable<string> Routes => routes.Keys;

    internal Lock Gate { get; } = new();

    internal SemaphoreSlim QuickQueue { get; } = new(1);

    /// <summary>For those who ask for something that usually takes long.</summary>
    internal SemaphoreSlim SlowQueue { get; } = new(1);

    /// <summary>How long those have taken since the last pause.</summary>
    internal TimeSpan SlowWork { get; set; }

    /// <summary>How much has gone out to all clients so far.</summary>
    internal long SentBytes { get; set; }

    /// <summary>How many clients there are for each of them.</summary>
    internal int Others => Math.Max(connections.Count - 1, 0);

    /// <summary>Another subject of the park, for those that build on it.</summary>
    public T Get<T>() where T : Feature => (T)Get(typeof(T));

    public Player? Find(long uid) => players.GetValueOrDefault(uid);

    /// <summary>Serves a client until its line ends.</summary>
    /// <param name="isOwn">It runs on the park's own machine.</param>
    /// <param name="address">Where it comes from, if it is a guest's.</param>
    public Task Serve(IDuplexPipe line, bool isOwn = true, string? address = null)
    {
        var client = Take(line, isOwn);
        client.Address = address;
        return client.Serve();
    }

    /// <summary>Lets a client in, who is to be served.</summary>
    internal Connection Take(IDuplexPipe line, bool isOwn)
    {
        var connection = new Connection(this, line, isOwn);
        lock (Gate)
        {
            connections.Add(connection);
            if (isDisposed) connection.Close();
        }
        return connection;
    }

    /// <summary>Does what is due by now.</summary>
    public void Step()
    {
        // One at a time, with the clients in between.
        var now = Clock.Now;
        while (true)
        {
            lock (Gate)
            {
                if (isDisposed || Clock.TakeDue(now) is not { } work) return;
                Report(RunAtomically(work));
            }
        }
    }

    /// <summary>Does a piece of work that comes from outside; whoever runs the park or tests it starts here.</summary>
    public void Invoke(Action work)
    {
        lock (Gate)
        {
            if (RunAtomically(work) is { } failure) ExceptionDispatchInfo.Throw(failure);
        }
    }

    /// <summary>The names of all players who are here, but for one.</summary>
    public IReadOnlyList<string> NamesBeside(string account)
    {
        lock (Gate)
            return [.. players.Values.Where(player => player.Account.Name != account).Select(player => player.Name)];
    }

    /// <summary>Tells all others who closes the park, and lets them go.</summary>
    public void SayGoodbye(string account) => Invoke(() =>
    {
        var host = Accounts.Find(account)?.User.NickName ?? "乐园主人";
        foreach (var connection in connections)
            if (connection.Player?.Account.Name != account) End(connection, $"{host}关闭了乐园，等TA重新打开，你就会自动回来");
    });

    public void Dispose()
    {
        lock (Gate)
        {
            if (isDisposed) return;
            foreach (var player in players.Values.ToArray()) Report(RunAtomically(() => Leave(player)));
            foreach (var connection in connections) connection.Close();
            Report(RunAtomically(KeepClock));
            Accounts.Dispose();
            isDisposed = true;
        }
    }

    internal bool IsQuick(string route) => !routes.TryGetValue(route, out var handler) || handler.IsQuick;

    /// <summary>Answers one message of a client.</summary>
    internal void Handle(Connection connection, Frame frame)
    {
        if (frame.Kind is not (Frame.Types.Kind.Request or Frame.Types.Kind.Notify)) return;
        var isAsking = frame.Kind == Frame.Types.Kind.Request;
        if (!routes.TryGetValue(frame.Route, out var handler))
        {
            if (isAsking) connection.Write(Answer(frame, Refusal.Unanswered, null));
            return;
        }

        var before = connection.Player;
        var failure = RunAtomically(() =>
        {
            var began = Options.Time.GetTimestamp();
            var (reply, refusal) = handler.Keeps && Accounts.IsFull ? (null, Refusal.DiskFull) : handler.Handle(connection, frame.Body);
            if (refusal is not null) Refused?.Invoke(connection.Player, frame.Route, refusal);
            if (refusal?.Reason is { } reason) Tell(connection, reason);
            // Before all pushes: whoever asked knows first.
            if (isAsking) held.Insert(0, (connection, Answer(frame, refusal, reply)));
            handler.Learn(Options.Time.GetElapsedTime(began), Accounts.HasChanges);
        });
        if (failure is null) return;
        Report(failure, frame.Route);
        if (isAsking) connection.Write(Answer(frame, Refusal.Failed, null));
        // Half of it may be done. Whoever asked begins anew, which puts all in order that they had a part in.
        Report(RunAtomically(() =>
        {
            Accounts.KeepNothing();
            if (connection.Player is { } player) Leave(player);
        }));
        if (before is not null) End(connection, "乐园出了点问题");
    }

    /// <summary>Pushes a message to several, written once.</summary>
    internal void Push(IEnumerable<Player> players, string route, IMessage message)
    {
        var frame = Connection.PushBytes(route, message);
        foreach (var player in players)
            if (player.Connection is { } connection) Send(connection, frame);
    }

    /// <summary>Sends a frame, once the present piece of work is done.</summary>
    internal void Send(Connection connection, byte[] frame)
    {
        if (isWorking) held.Add((connection, frame));
        else connection.Write(frame);
    }

    /// <summary>Lets somebody in. Whoever was logged in with the same account before has to go.</summary>
    internal void Enter(Player player)
    {
        if (players.TryGetValue(player.Uid, out var before))
        {
            Leave(before);
            if (before.Connection is { } old && old != player.Connection) End(old, "你的账号已在别处登录");
        }
        players[player.Uid] = player;
        player.Connection?.Player = player;
        NotifyFeatures(feature => feature.OnLogin(player));
    }

    internal void Leave(Player player)
    {
        if (Find(player.Uid) != player) return;
        player.IsCutOff = true;
        NotifyFeatures(feature => feature.OnLogout(player));
        players.Remove(player.Uid);
        player.Connection?.Player = null;
    }

    /// <summary>Tells all subjects some news. One that fails on it does not keep it from the others.</summary>
    internal void NotifyFeatures(Action<Feature> news)
    {
        foreach (var feature in features.Values)
        {
            try
            {
                news(feature);
            }
            catch (Exception failure)
            {
                Report(failure, feature.GetType().Name);
            }
        }
    }

    internal void Forget(Connection connection)
    {
        lock (Gate)
        {
            connection.Close();
            connections.Remove(connection);
            if (connection.Player is { } player) Report(RunAtomically(() => Leave(player)));
        }
    }

    /// <summary>Ends a connection with a word on the reason.</summary>
    internal static void End(Connection connection, string why)
    {
        Tell(connection, why);
        connection.Finish();
    }

    private static void Tell(Connection connection, string text) =>
        connection.Push("game.msg.push", new SCGameMsgPush { Type = SCGameMsgPush.Types.Type.Toast, Content = text });

    private static byte[] Answer(Frame request, Refusal? refusal, IMessage? reply) => FrameCodec.ToBytes(refusal is null
        ? new Frame { Kind = Frame.Types.Kind.Reply, Id = request.Id, Body = reply?.ToByteString() ?? ByteString.Empty }
        : new Frame { Kind = Frame.Types.Kind.Error, Id = request.Id, ErrorCode = refusal.Code, ErrorMessage = refusal.Message });

    /// <summary>
    /// Does one piece of work. What it stores is on the disk before anything that it sends goes out; when it fails,
    /// nothing is stored and nothing is sent.
    /// </summary>
    private Exception? RunAtomically(Action work)
    {
        if (isWorking)
        {
            work();
            return null;
        }
        isWorking = true;
        try
        {
            Accounts.Begin();
            work();
            Accounts.Commit();
            return null;
        }
        catch (Exception failure)
        {
            Accounts.Undo();
            held.Clear();
            return failure;
        }
        finally
        {
            isWorking = false;
            foreach (var message in held) released.Enqueue(message);
            held.Clear();
            // Sending may close a connection, and with it begin the next piece of work.
            while (released.TryDequeue(out var message)) message.To.Write(message.Frame);
        }
    }

    private void KeepClock() => Accounts.Save(AccountStore.Park, ClockKept, Clock.Hands);

    private void Report(Exception? failure, string where = "")
    {
        if (failure is not null) Failed?.Invoke($"{where} {failure}".TrimStart());
    }

    /// <summary>Counts looks, not time: while the park itself stood still, nobody was silent.</summary>
    private void DropTheSilent()
    {
        foreach (var connection in connections)
        {
            if (++connection.SilentLooks > connection.MostSilentLooks) connection.Close();
            else if (connection is { SilentLooks: >= NoticedSilentLooks, Player: { } player })
                NotifyFeatures(feature => feature.OnSilent(player));
        }
    }

    private Feature Get(Type type)
    {
        if (features.TryGetValue(type, out var known)) return known;
        var feature = (Feature)Activator.CreateInstance(type, this)!;
        features[type] = feature;
        foreach (var method in type.GetMethods())
            if (method.GetCustomAttribute<RouteAttribute>() is { } route) routes.Add(route.Path, new RouteHandler(feature, method, route));
        return feature;
    }
}
