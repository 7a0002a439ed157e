using Google.Protobuf;
using Platform;

namespace GameServer;

/// <summary>Communicates with the game server. Each feature has its own requests and messages in a part of this class.</summary>
public sealed partial class GameService : Singleton<GameService>, IOnClear, IDisposable
{
    public const int WishingTreeMachineID = 14001;
    public const int BecomeCoupleMachineID = 15001;

    public bool isTryingConnect;
    public bool clientConnected;
    public bool serverConnected;
    public bool netErrorHandled;
    public bool isLogin;

    /// <summary>The steps that the connection has gone through, separated by commas.</summary>
    public string debugInfo = "";

    /// <summary>Seconds after which the server's last message no longer counts as the reason for a lost connection.</summary>
    private const double MaxFarewellAge = 3;

    private static readonly TimeSpan ConnectTime = TimeSpan.FromSeconds(30);
    private static readonly TimeSpan VisitConnectTime = TimeSpan.FromSeconds(8);

    /// <summary>
    /// Seconds without data from the server until the connection counts as lost. The limit for visits to a friend's park is longer.
    /// </summary>
    private const int MaxSilence = 45;
    private const int VisitMaxSilence = 80;

    private HintText? reconnectHint;
    private (string Text, double Time)? lastMessage;
    private GameLink? _client;
    private MessagePump? pump;
    private bool clientOnRouted;

    /// <summary>
    /// Raised once when an attempt to connect fails or the connection ends. The argument tells whether it's worth trying again.
    /// </summary>
    public event Action<bool>? OnDisconnectedHandler;

    public override bool HandleBySelf => true;

    public bool ConnectOk => _client is { IsConnected: true } && clientConnected && serverConnected;

    public bool IsLogin => ConnectOk && isLogin;

    /// <summary>Whether the server still has to answer a request.</summary>
    public bool IsWaitingForAnswer => _client is { IsWaitingForAnswer: true };

    /// <summary>Why the last attempt to connect failed.</summary>
    public Exception? ConnectionProblem => _client?.ConnectionProblem;

    /// <summary>What the server said just before the connection ended, or null.</summary>
    public string? FarewellMessage => lastMessage is var (text, time) && World.Current.Time.RealNow - time < MaxFarewellAge ? text : null;

    /// <summary>Chooses the server, and prepares a new connection.</summary>
    public void Setup()
    {
        debugInfo += "setup,";
        ServerInfo.Instance.FetchServerHost();
        _client?.Disconnect();
        // A short time limit is enough for connecting to a friend's park, because it has just answered another request.
        var client = _client = new GameLink(ClientSettings.Current.Lines, World.Current.Time.Provider)
        {
            ConnectTimeout = ParkConnection.IsVisitingFriend ? VisitConnectTime : ConnectTime,
            MaxSilence = ParkConnection.IsVisitingFriend ? VisitMaxSilence : MaxSilence,
        };
        clientOnRouted = false;
        client.StateChanged += OnNetworkStateChanged;
        client.Failed += failure => LogUtil.LogError(failure.ToString());
        pump ??= MessagePump.Create(HandleReceivedMessages);
    }

    public void ConnectServer()
    {
        if (isTryingConnect || clientConnected || _client is not { } client) return;
        if (ParkOwnerQuestion.AskIfNeeded(ConnectServer)) return;
        netErrorHandled = false;
        isTryingConnect = true;
        debugInfo += "ConnectServer,";
        client.Connect(ServerInfo.Instance.ServerHost, ServerInfo.Instance.ServerPort);
    }

    public void AddListenerOnDisconnected(Action<bool> listener) => OnDisconnectedHandler += listener;

    public void RemoveListenerOnDisconnected(Action<bool> listener) => OnDisconnectedHandler -= listener;

    /// <summary>Ends the connection without notifying any listeners.</summary>
    public void TearDown()
    {
        if (_client is not { } client) return;
        clientOnRouted = isLogin = isTryingConnect = clientConnected = serverConnected = netErrorHandled = false;
        client.RemoveHandlers();
        client.IgnorePendingAnswers();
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

    public void RegisterOnRoute<T>(string route, Action<T> handler) where T : IMessage<T>, new() => _client?.SetHandler(route, handler);

    /// <summary>
    /// Sends a request to the server. The button that the player clicked is disabled until the answer arrives. Returns the request, or null
    /// if there is no connection.
    /// </summary>
    /// <param name="error">Receives the error's code and message.</param>
    internal SentRequest? Ask<TReply>(string route, IMessage message, Action<TReply>? succ, Action<string, string>? error = null)
        where TReply : IMessage<TReply>, new()
    {
        if (_client is not { } client)
        {
            error?.Invoke("not-connected", "There is no connection.");
            return null;
        }
        var ui = World.Current.Ui;
        if (ui.CausingButton is not { } button) return new(client, client.Request(route, message, succ, error));
        var asked = new SentRequest(client, client.Request<TReply>(
            route, message, reply => ui.Run(button, () => succ?.Invoke(reply)),
            (code, text) => ui.Run(button, () => error?.Invoke(code, text))));
        button.IgnoreClicksWhile(() => IsPending(asked));
        return asked;
    }

    /// <summary>Sends a request to the server, and stops the player from walking away until there is an answer.</summary>
    internal void AskWhileStandingStill<TReply>(string route, IMessage message, Action<TReply>? succ, Action<string, string>? error = null)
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

    private bool IsPending(SentRequest? request) => request is var (link, number) && link == _client && link.IsPending(number);

    /// <summary>Sends a message that needs no answer.</summary>
    /// <param name="isMomentary">Whether the message soon becomes useless, like voice data. Such messages are dropped while the network is
    /// down.</param>
    internal void Notify(string route, IMessage message, bool isMomentary = false) => _client?.Notify(route, message, isMomentary);

    private void HandleReceivedMessages()
    {
        _client?.DeliverMessages();
        if (_client is not { IsInterrupted: true }) return;
        if (!reconnectHint.IsAlive()) reconnectHint = Util.ShowFlyText("网络断了，正在重新连接……");
        reconnectHint?.RestartTimer();
    }

    private void OnNetworkStateChanged(NetworkState state)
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
            // Hide the server's last message, because the window about the lost connection repeats it.
            if (serverConnected && FarewellMessage is { } word) Util.HideFlyText(word);
            listeners(!serverConnected);
        }
        clientConnected = serverConnected = isLogin = false;
    }

    /// <summary>Registers the handlers for the server's messages. Each one is marked with a <see cref="PushAttribute"/>.</summary>
    private void ClientOnRoute()
    {
        if (clientOnRouted || _client is not { } client) return;
        foreach (var push in PushMethods.All) push.Bind(this, client);
        clientOnRouted = true;
    }

    /// <summary>A request to the server, and the connection through which it was sent.</summary>
    internal sealed record SentRequest(GameLink Link, uint RequestId);
}
