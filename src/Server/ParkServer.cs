using System.IO.Pipelines;
using System.Reflection;
using System.Runtime.ExceptionServices;
using DefProto;
using Google.Protobuf;
using Tables;
using Type = System.Type;

namespace Server;

/// <summary>
/// The server of a park, which decides what players can do. Its code runs under the lock <see cref="Gate"/>, and must never wait for
/// anything.
/// </summary>
public sealed class ParkServer : IDisposable
{
    private const int MinReportedSilentChecks = 4;
    private const string ClockSaveKind = "clock";
    private static readonly TimeSpan SilenceCheckInterval = TimeSpan.FromSeconds(5);

    private readonly Dictionary<Type, Feature> features = [];
    private readonly Dictionary<string, RouteHandler> routes = [];
    private readonly HashSet<Connection> connections = [];
    private readonly Dictionary<long, Player> players = [];
    private readonly List<(Connection To, byte[] Frame)> pendingMessages = [];
    private readonly Queue<(Connection To, byte[] Frame)> outgoingMessages = [];
    private bool isInTransaction;
    private bool isDisposed;

    public ParkServer(ParkServerOptions options, TableSet tables)
    {
        // Load the park's map in the background, because the first player will probably need it soon.
        _ = Task.Run(() => SceneMap.Load("ParkScene"));
        Options = options;
        Tables = tables;
        Accounts = new AccountStore(options.DataFolder);
        Clock = new ServerClock(options.Time, Accounts.Load<ClockReadings>(AccountStore.ParkUid, ClockSaveKind));
        TrafficQuota = new TrafficQuota(Clock);
        Load = new ServerLoad(options.Time);
        Random = options.RandomSeed is { } seed ? new Random(seed) : new Random();
        Invoke(() =>
        {
            foreach (var type in Assembly.GetExecutingAssembly().GetTypes())
                if (type.IsSubclassOf(typeof(Feature)) && !type.IsAbstract) Get(type);
        });
        Clock.RunEvery(SilenceCheckInterval, CloseSilentConnections);
        Clock.RunEvery(TimeSpan.FromMinutes(1), SaveClock);
    }

    /// <summary>Raised for each unexpected exception in the server's code. The server is locked while event handlers run.</summary>
    public event Action<string>? Failed;

    /// <summary>
    /// Raised for each refused request, with the player, the route and the reason. The server is locked while event handlers run.
    /// </summary>
    public event Action<Player?, string, Refusal>? Refused;

    public ParkServerOptions Options { get; }

    public TableSet Tables { get; }

    public ServerClock Clock { get; }

    public Random Random { get; }

    public AccountStore Accounts { get; }

    public IReadOnlyCollection<Player> Players => players.Values;

    /// <summary>The port for guests, or null while the park is closed to other computers.</summary>
    public int? OpenPort { get; internal set; }

    public IEnumerable<string> Routes => routes.Keys;

    internal Lock Gate { get; } = new();

    internal SemaphoreSlim QuickQueue { get; } = new(1);

    internal SlowQueue SlowQueue { get; } = new();

    /// <summary>Slow requests of clients who haven't logged in. Otherwise, players would have to wait for all of them.</summary>
    internal SlowQueue LoginQueue { get; } = new();

    internal TrafficQuota TrafficQuota { get; }

    internal ServerLoad Load { get; }

    /// <summary>Number of bytes sent to all clients since the server started.</summary>
    internal long SentBytes { get; set; }

    /// <summary>
    /// Returns with how many other clients a client shares the server's time. Players share it only with each other, because connections
    /// without a player could otherwise slow them down.
    /// </summary>
    internal int CountOtherClients(Connection connection) =>
        Math.Max((connection.Player is null ? connections.Count : players.Count) - 1, 0);

    /// <summary>Returns one of the park's features, such as the shop or the stage.</summary>
    public T Get<T>() where T : Feature => (T)Get(typeof(T));

    public Player? Find(long uid) => players.GetValueOrDefault(uid);

    /// <summary>Handles a client's requests until its connection ends.</summary>
    /// <param name="isLocal">Whether the client runs on the same computer as the park.</param>
    /// <param name="address">The client's network address if it runs on another computer, or null.</param>
    public Task Serve(IDuplexPipe transport, bool isLocal = true, string? address = null)
    {
        var client = AddConnection(transport, isLocal);
        client.Address = address;
        return client.ServeClient();
    }

    /// <summary>Adds a client's connection to the park. The caller still has to start serving it.</summary>
    internal Connection AddConnection(IDuplexPipe transport, bool isLocal = false)
    {
        var connection = new Connection(this, transport, isLocal);
        lock (Gate)
        {
            connections.Add(connection);
            if (isDisposed) connection.Close();
        }
        return connection;
    }

    public void RunDueTimers()
    {
        // Release the lock after each timer, so that clients don't have to wait long.
        var now = Clock.Now;
        while (true)
        {
            lock (Gate)
            {
                if (isDisposed || Clock.TakeDueAction(now) is not { } action) return;
                ReportFailure(RunAtomically(action));
            }
        }
    }

    /// <summary>Runs an action under the server's lock. If it throws, nothing is saved or sent.</summary>
    public void Invoke(Action action)
    {
        lock (Gate)
        {
            if (RunAtomically(action) is { } failure) ExceptionDispatchInfo.Throw(failure);
        }
    }

    /// <summary>Returns the names of all players in the park except one.</summary>
    /// <param name="account">Account name of the player to leave out.</param>
    public IReadOnlyList<string> GetOtherPlayerNames(string account)
    {
        lock (Gate)
            return [.. players.Values.Where(player => player.Account.Name != account).Select(player => player.Name)];
    }

    /// <summary>Disconnects all other players when the owner closes the park, and tells them why.</summary>
    /// <param name="account">Account name of the owner.</param>
    public void DisconnectOthers(string account) => Invoke(() =>
    {
        var ownerName = Accounts.FindAccount(account)?.User.NickName ?? "乐园主人";
        foreach (var connection in connections)
            if (connection.Player?.Account.Name != account) Disconnect(connection, $"{ownerName}关闭了乐园，等TA重新打开，你就会自动回来");
    });

    public void Dispose()
    {
        lock (Gate)
        {
            if (isDisposed) return;
            foreach (var player in players.Values.ToArray()) ReportFailure(RunAtomically(() => LogOut(player)));
            foreach (var connection in connections) connection.Close();
            ReportFailure(RunAtomically(SaveClock));
            Accounts.Dispose();
            isDisposed = true;
        }
    }

    internal RouteHandler? FindRoute(string route) => routes.GetValueOrDefault(route);

    /// <summary>Handles a message from a client, and replies if it's a request.</summary>
    internal void HandleMessage(Connection connection, Frame frame)
    {
        if (frame.Kind is not (Frame.Types.Kind.Request or Frame.Types.Kind.Notify)) return;
        var isRequest = frame.Kind == Frame.Types.Kind.Request;
        if (!routes.TryGetValue(frame.Route, out var handler))
        {
            if (isRequest) connection.QueueFrame(CreateReply(frame, Refusal.UnknownRoute, null));
            return;
        }

        var previousPlayer = connection.Player;
        var failure = RunAtomically(() =>
        {
            var began = Options.Time.GetTimestamp();
            var (reply, refusal) = handler.RequiresDisk && Accounts.IsFull
                ? (null, Refusal.DiskFull) : handler.HandleRequest(connection, frame.Body);
            if (refusal is not null) Refused?.Invoke(connection.Player, frame.Route, refusal);
            if (refusal?.Reason is { } reason) ShowToast(connection, reason);
            // Send the reply before any other messages that the request has caused.
            if (isRequest) pendingMessages.Insert(0, (connection, CreateReply(frame, refusal, reply)));
            if (!handler.LimitsTraffic && (connection.Player ?? previousPlayer) is { SharedLimitKey: not null } player)
                TrafficQuota.CountBytes(player, pendingMessages.Select(message => (message.To.Player?.Uid ?? 0, message.Frame.Length)));
            handler.UpdateUsualTime(Options.Time.GetElapsedTime(began), Accounts.HasChanges);
        });
        if (failure is null) return;
        ReportFailure(failure, frame.Route);
        if (isRequest) connection.QueueFrame(CreateReply(frame, Refusal.Failed, null));
        // Log the player out, because the failed request may have left them in an invalid state.
        ReportFailure(RunAtomically(() =>
        {
            Accounts.StopSaving();
            if (connection.Player is { } player) LogOut(player);
        }));
        if (previousPlayer is not null) Disconnect(connection, "乐园出了点问题");
    }

    /// <summary>Sends the same message to several players.</summary>
    internal void Push(IEnumerable<Player> players, string route, IMessage message)
    {
        var frame = Connection.CreatePushFrame(route, message);
        foreach (var player in players)
            if (player.Connection is { } connection) Send(connection, frame);
    }

    /// <summary>Sends a message to a client as soon as all changes have been saved.</summary>
    internal void Send(Connection connection, byte[] frame)
    {
        if (isInTransaction) pendingMessages.Add((connection, frame));
        else connection.QueueFrame(frame);
    }

    /// <summary>Logs a player in. If someone is already logged in with the same account, they are disconnected.</summary>
    internal void LogIn(Player player)
    {
        if (players.TryGetValue(player.Uid, out var previousPlayer))
        {
            LogOut(previousPlayer);
            if (previousPlayer.Connection is { } old && old != player.Connection) Disconnect(old, "你的账号已在别处登录");
        }
        players[player.Uid] = player;
        player.Connection?.Player = player;
        NotifyFeatures(feature => feature.OnLogin(player));
    }

    internal void LogOut(Player player)
    {
        if (Find(player.Uid) != player) return;
        player.IsLoggedOut = true;
        NotifyFeatures(feature => feature.OnLogout(player));
        players.Remove(player.Uid);
        player.Connection?.Player = null;
    }

    /// <summary>Calls an action for every feature, even if it fails for some of them.</summary>
    internal void NotifyFeatures(Action<Feature> notify)
    {
        foreach (var feature in features.Values)
        {
            try
            {
                notify(feature);
            }
            catch (Exception failure)
            {
                ReportFailure(failure, feature.GetType().Name);
            }
        }
    }

    internal void RemoveConnection(Connection connection)
    {
        lock (Gate)
        {
            connection.Close();
            connections.Remove(connection);
            if (connection.Player is { } player) ReportFailure(RunAtomically(() => LogOut(player)));
        }
    }

    /// <summary>Shows a player why they are being disconnected, and closes the connection.</summary>
    internal static void Disconnect(Connection connection, string reason)
    {
        ShowToast(connection, reason);
        connection.CloseAfterSending();
    }

    private static void ShowToast(Connection connection, string text) =>
        connection.Push("game.msg.push", new SCGameMsgPush { Type = SCGameMsgPush.Types.Type.Toast, Content = text });

    private static byte[] CreateReply(Frame request, Refusal? refusal, IMessage? reply) => FrameCodec.ToBytes(refusal is null
        ? new Frame { Kind = Frame.Types.Kind.Reply, Id = request.Id, Body = reply?.ToByteString() ?? ByteString.Empty }
        : new Frame { Kind = Frame.Types.Kind.Error, Id = request.Id, ErrorCode = refusal.Code, ErrorMessage = refusal.Message });

    /// <summary>
    /// Runs an action, then saves its changes and sends its messages. If the action fails, returns the exception instead.
    /// </summary>
    private Exception? RunAtomically(Action action)
    {
        if (isInTransaction)
        {
            action();
            return null;
        }
        isInTransaction = true;
        try
        {
            Accounts.BeginTransaction();
            action();
            Accounts.Commit();
            return null;
        }
        catch (Exception failure)
        {
            Accounts.Rollback();
            pendingMessages.Clear();
            return failure;
        }
        finally
        {
            isInTransaction = false;
            foreach (var message in pendingMessages) outgoingMessages.Enqueue(message);
            pendingMessages.Clear();
            // Sending can close a connection, which may add more messages to the queue.
            while (outgoingMessages.TryDequeue(out var message)) message.To.QueueFrame(message.Frame);
        }
    }

    private void SaveClock() => Accounts.Save(AccountStore.ParkUid, ClockSaveKind, Clock.CurrentReadings);

    private void ReportFailure(Exception? failure, string where = "")
    {
        if (failure is not null) Failed?.Invoke($"{where} {failure}".TrimStart());
    }

    /// <summary>Closes connections that have been silent for too long. Time during which the computer was asleep doesn't count.</summary>
    private void CloseSilentConnections()
    {
        foreach (var connection in connections)
        {
            if (++connection.SilentChecks > connection.MaxSilentChecks) connection.Close();
            else if (connection is { SilentChecks: >= MinReportedSilentChecks, Player: { } player })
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
