using Google.Protobuf;
using Platform;

namespace GameServer;

/// <summary>
/// All talk with the game server: the connection, one method for each request, and what the server sends by itself. Each
/// feature has its requests and pushes in a part of this class in its own folder.
/// </summary>
public sealed partial class GameService : Singleton<GameService>, IOnClear, IDisposable
{
    public const int WishingTreeMachineID = 14001;
    public const int BecomeCoupleMachineID = 15001;

    public bool isTryingConnect;
    public bool clientConnected;
    public bool serverConnected;
    public bool netErrorHandled;
    public bool isLogin;

    /// <summary>What the connection went through, one word after the other.</summary>
    public string debugInfo = "";

    /// <summary>For so long after its last word the server may have ended the connection because of it.</summary>
    private const double LastWordTime = 3;

    private static readonly TimeSpan ConnectTime = TimeSpan.FromSeconds(30);
    private static readonly TimeSpan VisitConnectTime = TimeSpan.FromSeconds(8);

    /// <summary>So many seconds without a word from a park. A friend's machine may stand still for a minute.</summary>
    private const int LongestSilence = 45;
    private const int VisitLongestSilence = 80;

    private HintText? cutHint;
    private (string Text, double Time)? lastWord;
    private GameLink? _client;
    private MessagePump? pump;
    private bool clientOnRouted;

    /// <summary>Told once for each try to connect that it failed or ended; true when a retry makes sense.</summary>
    public event Action<bool>? OnDisconnectedHandler;

    public override bool HandleBySelf => true;

    public bool ConnectOk => _client is { IsConnected: true } && clientConnected && serverConnected;

    public bool IsLogin => ConnectOk && isLogin;

    /// <summary>The server has been asked something and has not answered yet.</summary>
    public bool IsAnswerDue => _client is { IsAnyDue: true };

    /// <summary>Why the last try to connect came to nothing.</summary>
    public Exception? Problem => _client?.Problem;

    /// <summary>What the server said when it ended the connection.</summary>
    public string? Farewell => lastWord is var (text, time) && World.Current.Time.RealNow - time < LastWordTime ? text : null;

    /// <summary>Chooses the server and makes a new connection to be opened.</summary>
    public void Setup()
    {
        debugInfo += "setup,";
        ServerInfo.Instance.FetchServerHost();
        _client?.Disconnect();
        // A friend's park has just sent its list: when it is silent now, something stands between.
        var client = _client = new GameLink(ClientSettings.Current.Lines, World.Current.Time.Provider)
        {
            ConnectTime = ParkConnection.IsVisit ? VisitConnectTime : ConnectTime,
            LongestSilence = ParkConnection.IsVisit ? VisitLongestSilence : LongestSilence,
        };
        clientOnRouted = false;
        client.StateChanged += OnNetworkState;
        client.Failed += failure => LogUtil.LogError(failure.ToString());
        pump ??= MessagePump.Make(Deliver);
    }

    public void ConnectServer()
    {
        if (isTryingConnect || clientConnected || _client is not { } client) return;
        if (ParkOwnerQuestion.Ask(ConnectServer)) return;
        netErrorHandled = false;
        isTryingConnect = true;
        debugInfo += "ConnectServer,";
        client.Connect(ServerInfo.Instance.ServerHost, ServerInfo.Instance.ServerPort);
    }

    public void AddListenerOnDisconnected(Action<bool> listener) => OnDisconnectedHandler += listener;

    public void RemoveListenerOnDisconnected(Action<bool> listener) => OnDisconnectedHandler -= listener;

    /// <summary>Ends the connection; nobody is told.</summary>
    public void TearDown()
    {
        if (_client is not { } client) return;
        clientOnRouted = isLogin = isTryingConnect = clientConnected = serverConnected = netErrorHandled = false;
        client.ForgetRoutes();
        client.ForgetRequests();
        OnDisconnectedHandler = null;
        client.Disconnect();
        _client = null;
        pump?.Object.Destroy();
        pump = null;
    }

    public void OnClear() => TearDown();

    public void Dispose() => _client?.Disconnect();

    public void SyncVeldPause(bool isPause)
    {
        if (!clientConnected) return;
        Notify("user.phone.detail", new DefProto.CSPhoneDetail
        {
            Status = isPause ? DefProto.CSPhoneDetail.Types.Status.Pause : DefProto.CSPhoneDetail.Types.Status.Focus,
        });
    }

    public void RegisterOnRoute<T>(string route, Action<T> handler) where T : IMessage<T>, new() => _client?.On(route, handler);

    /// <summary>
    /// Asks the server. Exactly one of the callbacks runs, in a later physics step. The button that has led to it rests until
    /// then, and until all that the answer asks in its turn has come.
    /// </summary>
    /// <param name="error">Gets the code and the message of the failure.</param>
    /// <returns>What was asked, for <see cref="IsDue"/>; nothing without a connection.</returns>
    internal Question? Ask<TReply>(string route, IMessage message, Action<TReply>? succ, Action<string, string>? error = null)
        where TReply : IMessage<TReply>, new()
    {
        if (_client is not { } client)
        {
            error?.Invoke("not-connected", "There is no connection.");
            return null;
        }
        var ui = World.Current.Ui;
        if (ui.Cause is not { } button) return new(client, client.Request(route, message, succ, error));
        var asked = new Question(client, client.Request<TReply>(
            route, message, reply => ui.Run(button, () => succ?.Invoke(reply)),
            (code, text) => ui.Run(button, () => error?.Invoke(code, text))));
        button.RestWhile(() => IsDue(asked));
        return asked;
    }

    /// <summary>
    /// Asks the server while the player stands still: whatever it answers, and whether anybody listens to that or not, they are free
    /// again by then.
    /// </summary>
    internal void AskAndStay<TReply>(string route, IMessage message, Action<TReply>? succ, Action<string, string>? error = null)
        where TReply : IMessage<TReply>, new()
    {
        GameManager.Instance.BeginTask(message);
        Ask<TReply>(route, message, reply =>
        {
            GameManager.Instance.EndTask(message);
            succ?.Invoke(reply);
        }, (code, text) =>
        {
            GameManager.Instance.EndTask(message);
            error?.Invoke(code, text);
        });
    }

    /// <summary>The answer to a question is still to come.</summary>
    private bool IsDue(Question? question) => question is var (link, number) && link == _client && link.IsDue(number);

    /// <inheritdoc cref="GameLink.Notify"/>
    internal void Notify(string route, IMessage message, bool isMomentary = false) => _client?.Notify(route, message, isMomentary);

    private void Deliver()
    {
        _client?.Deliver();
        if (_client is not { IsCut: true }) return;
        if (!cutHint.IsAlive()) cutHint = Util.ShowFlyText("网络断了，正在重新连接……");
        cutHint?.Stay();
    }

    private void OnNetworkState(NetworkState state)
    {
        isTryingConnect = false;
        debugInfo += state + ",";
        if (state == NetworkState.Connected)
        {
            ClientOnRoute();
            clientConnected = serverConnected = true;
            return;
        }
        if (OnDisconnectedHandler is { } listeners && !netErrorHandled)
        {
            netErrorHandled = true;
            // Whoever asks the player where to go on repeats it.
            if (serverConnected && Farewell is { } word) Util.HideFlyText(word);
            listeners(!serverConnected);
        }
        clientConnected = serverConnected = isLogin = false;
    }

    /// <summary>Takes every route that a method of this class is marked with, once for each connection.</summary>
    private void ClientOnRoute()
    {
        if (clientOnRouted || _client is not { } client) return;
        foreach (var push in PushMethods.All) push.Bind(this, client);
        clientOnRouted = true;
    }

    /// <summary>Something that the server was asked, and the line by which.</summary>
    internal sealed record Question(GameLink Link, uint Number);
}
