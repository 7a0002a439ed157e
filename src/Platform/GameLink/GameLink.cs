using System.Collections.Concurrent;
using System.IO.Pipelines;
using System.Runtime.CompilerServices;
using DefProto;
using Google.Protobuf;

namespace Platform;

/// <summary>
/// A client's connection to the game server. Most messages from the server wait until the game calls <see cref="DeliverMessages"/>.
/// </summary>
public sealed class GameLink(IConnector connector, TimeProvider time) : IDisposable
{
    private const int MaxFrameLength = 16 << 20;

    /// <summary>The number of undelivered bytes at which the client stops reading more messages from the server.</summary>
    private const int MaxWaitingBytes = 32 << 20;

    /// <summary>The memory that a waiting message needs in addition to its content, in bytes.</summary>
    private const int FrameOverhead = 256;

    /// <summary>
    /// The maximum number of messages that are delivered at once. Otherwise, a server that never stops sending could freeze the game.
    /// </summary>
    private const int MaxDeliveredMessages = 2000;

    private static readonly TimeSpan RecheckInterval = TimeSpan.FromMilliseconds(10);

    private const int InterruptionTime = 6;
    private static readonly TimeSpan Second = TimeSpan.FromSeconds(1);

    /// <summary>The longest silence of a working connection. Even an idle server sends something more often than this.</summary>
    private static readonly TimeSpan MaxNormalSilence = TimeSpan.FromSeconds(3);

    private readonly ConcurrentQueue<Action> waitingActions = new();
    private readonly Dictionary<string, Action<ByteString>> handlers = [];
    private readonly ConcurrentDictionary<string, Action<ByteString>> urgentHandlers = [];
    private readonly Lock writing = new();
    private readonly Dictionary<uint, PendingRequest> pendingRequests = [];
    private CancellationTokenSource? attempt;
    private ITransport? transport;
    private uint lastId;

    /// <summary>Counts the seconds while there is a connection. A timer leaves out time in which the whole program was frozen.</summary>
    private long seconds;
    private long lastHeard;

    /// <summary>
    /// Raised when the connection has been established, when it ends, and when an attempt to connect fails. Handlers run during
    /// <see cref="DeliverMessages"/>.
    /// </summary>
    public event Action<NetworkState>? StateChanged;

    /// <summary>Raised when a callback throws an exception. All other callbacks still run.</summary>
    public event Action<Exception>? Failed;

    /// <summary>Why the last attempt to connect failed.</summary>
    public Exception? ConnectionProblem { get; private set; }

    /// <summary>
    /// The connection counts as lost if a request is unanswered and nothing arrives from the server for this many seconds.
    /// </summary>
    public int MaxSilence { get; init; } = 45;

    public TimeSpan ConnectTimeout { get; init; } = TimeSpan.FromSeconds(30);

    public bool IsConnected { get; private set; }

    /// <summary>Whether the network seems to be down, because a request is unanswered and nothing has arrived for a while.</summary>
    public bool IsInterrupted => IsConnected && IsAnswerOverdue(InterruptionTime);

    /// <summary>
    /// Starts to connect to a server, and closes any earlier connection. Unanswered requests of the earlier connection fail.
    /// </summary>
    public void Connect(string host, int port)
    {
        CloseTransport();
        foreach (var id in pendingRequests.Keys)
            waitingActions.Enqueue(() => FailRequest(id, "disconnected", "The connection was given up."));
        attempt = new CancellationTokenSource();
        _ = RunConnection(host, port, attempt.Token);
    }

    /// <summary>
    /// Sends a request to the server. One of the two callbacks runs during a later call of <see cref="DeliverMessages"/>. Returns the
    /// request's ID, for <see cref="IsPending"/>.
    /// </summary>
    /// <param name="onError">Receives the error's code and message.</param>
    public uint Request<TReply>(string route, IMessage message, Action<TReply>? onReply, Action<string, string>? onError = null)
        where TReply : IMessage<TReply>, new()
    {
        var id = ++lastId;
        pendingRequests[id] = new PendingRequest(Interlocked.Read(ref seconds), Answer, onError);
        if (!Send(new Frame { Kind = Frame.Types.Kind.Request, Id = id, Route = route, Body = message.ToByteString() }))
            waitingActions.Enqueue(() => FailRequest(id, "not-connected", "There is no connection."));
        return id;

        void Answer(ByteString body)
        {
            TReply reply;
            try
            {
                reply = Parse<TReply>(body);
            }
            catch (InvalidProtocolBufferException)
            {
                onError?.Invoke("malformed", "The answer can't be read.");
                return;
            }
            onReply?.Invoke(reply);
        }
    }

    /// <summary>Whether the server still has to answer a request.</summary>
    public bool IsWaitingForAnswer => pendingRequests.Count > 0;

    /// <summary>Returns whether the server still has to answer a certain request.</summary>
    public bool IsPending(uint requestId) => pendingRequests.ContainsKey(requestId);

    /// <summary>Sends a message that needs no answer. It can be called from any thread, and does nothing without a connection.</summary>
    /// <param name="isMomentary">Whether the message soon becomes useless, like voice data. It is dropped while the network is
    /// down.</param>
    public void Notify(string route, IMessage message, bool isMomentary = false)
    {
        if (isMomentary && transport?.Silence > MaxNormalSilence) return;
        Send(new Frame { Kind = Frame.Types.Kind.Notify, Route = route, Body = message.ToByteString() });
    }

    /// <summary>Sets the method that handles one type of message from the server.</summary>
    public void SetHandler<TPush>(string route, Action<TPush> handler) where TPush : IMessage<TPush>, new() =>
        handlers[route] = body => handler(Parse<TPush>(body));

    /// <summary>
    /// Sets the method that handles one type of urgent message from the server. It runs at once on the connection's thread, without waiting
    /// for <see cref="DeliverMessages"/>.
    /// </summary>
    public void SetUrgentHandler<TPush>(string route, Action<TPush> handler) where TPush : IMessage<TPush>, new() =>
        urgentHandlers[route] = body => handler(Parse<TPush>(body));

    public void RemoveHandlers()
    {
        handlers.Clear();
        urgentHandlers.Clear();
    }

    /// <summary>Ignores the answers to all requests that were sent so far. Their callbacks never run.</summary>
    public void IgnorePendingAnswers() => pendingRequests.Clear();

    /// <summary>Runs the callbacks for all messages that have arrived.</summary>
    public void DeliverMessages()
    {
        for (var count = Math.Min(waitingActions.Count, MaxDeliveredMessages); count > 0
            && waitingActions.TryDequeue(out var next); count--)
        {
            try
            {
                next();
            }
            catch (Exception failure)
            {
                Failed?.Invoke(failure);
            }
        }
        if (IsConnected && IsAnswerOverdue(MaxSilence)) EndConnection(NetworkState.Timeout);
    }

    /// <summary>Closes the connection. No more callbacks run, not even those of unanswered requests.</summary>
    public void Disconnect()
    {
        CloseTransport();
        pendingRequests.Clear();
        waitingActions.Clear();
    }

    public void Dispose() => Disconnect();

    private static T Parse<T>(ByteString body) where T : IMessage<T>, new()
    {
        var message = new T();
        message.MergeFrom(body);
        if (body.Length > ListLimits.UncheckedSize) ListLimits.ShortenLists(message);
        return message;
    }

    private void CloseTransport()
    {
        // Wait until other threads have finished writing to the connection, before it is closed.
        lock (writing) transport = null;
        attempt?.Cancel();
        attempt = null;
        IsConnected = false;
    }

    /// <summary>Returns whether a request has been unanswered, and the server silent, for more than this many seconds.</summary>
    private bool IsAnswerOverdue(int maxSeconds)
    {
        var before = Interlocked.Read(ref seconds) - maxSeconds;
        if (Interlocked.Read(ref lastHeard) >= before) return false;
        foreach (var request in pendingRequests.Values)
            if (request.SentAt < before) return true;
        return false;
    }

    private bool Send(Frame frame)
    {
        lock (writing)
        {
            if (transport is not { Output: var output }) return false;
            FrameCodec.Write(output, frame);
            // Don't wait for the network. The connection keeps the data in memory until it can be sent.
            _ = output.FlushAsync();
            return true;
        }
    }

    private async Task RunConnection(string host, int port, CancellationToken cancel)
    {
        ITransport newTransport;
        using var timeout = new CancellationTokenSource(ConnectTimeout, time);
        using var cancelOrTimeout = CancellationTokenSource.CreateLinkedTokenSource(cancel, timeout.Token);
        try
        {
            newTransport = await connector.Open(host, port, cancelOrTimeout.Token).ConfigureAwait(false);
        }
        catch (Exception failure)
        {
            var end = timeout.IsCancellationRequested ? NetworkState.Timeout : NetworkState.FailToConnect;
            QueueAction(cancel, () =>
            {
                ConnectionProblem = failure;
                EndConnection(end);
            });
            return;
        }
        await using (newTransport.ConfigureAwait(false))
        {
            using var counting = time.CreateTimer(_ => Interlocked.Increment(ref seconds), null, Second, Second);
            RecordServerActivity();
            QueueAction(cancel, () => OnConnected(newTransport));
            var end = await ReadFrames(newTransport.Input, cancel).ConfigureAwait(false);
            QueueAction(cancel, () => EndConnection(end));
            // Wait until the game calls CloseTransport, because it may still write to the connection.
            await Task.Delay(Timeout.Infinite, cancel).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        }
    }

    private async Task<NetworkState> ReadFrames(PipeReader input, CancellationToken cancel)
    {
        var waitingBytes = new StrongBox<int>();
        try
        {
            while (true)
            {
                var result = await input.ReadAsync(cancel).ConfigureAwait(false);
                RecordServerActivity();
                var buffer = result.Buffer;
                while (FrameCodec.TryRead(ref buffer, MaxFrameLength, out var frame))
                {
                    QueueFrame(frame, waitingBytes, cancel);
                    while (Volatile.Read(ref waitingBytes.Value) > MaxWaitingBytes)
                        await Task.Delay(RecheckInterval, cancel).ConfigureAwait(false);
                }
                input.AdvanceTo(buffer.Start, buffer.End);
                if (result.IsCompleted) return NetworkState.Disconnected;
            }
        }
        catch (Exception failure)
        {
            return failure is InvalidProtocolBufferException or FrameTooLongException ? NetworkState.Error : NetworkState.Disconnected;
        }
    }

    private void RecordServerActivity() => Interlocked.Exchange(ref lastHeard, Interlocked.Read(ref seconds));

    private void QueueFrame(Frame frame, StrongBox<int> waitingBytes, CancellationToken cancel)
    {
        if (frame.Kind != Frame.Types.Kind.Push || !urgentHandlers.TryGetValue(frame.Route, out var handler))
        {
            var cost = frame.Body.Length + FrameOverhead;
            Interlocked.Add(ref waitingBytes.Value, cost);
            QueueAction(cancel, () =>
            {
                Interlocked.Add(ref waitingBytes.Value, -cost);
                HandleFrame(frame);
            });
            return;
        }
        try
        {
            if (!cancel.IsCancellationRequested) handler(frame.Body);
        }
        catch (Exception failure)
        {
            QueueAction(cancel, () => Failed?.Invoke(failure));
        }
    }

    /// <summary>Runs an action during the next delivery, unless the game has switched to another connection by then.</summary>
    private void QueueAction(CancellationToken cancel, Action action) => waitingActions.Enqueue(() =>
    {
        if (!cancel.IsCancellationRequested) action();
    });

    private void OnConnected(ITransport newTransport)
    {
        lock (writing) transport = newTransport;
        IsConnected = true;
        StateChanged?.Invoke(NetworkState.Connected);
    }

    private void EndConnection(NetworkState state)
    {
        CloseTransport();
        foreach (var id in pendingRequests.Keys.ToArray()) FailRequest(id, "disconnected", "The connection was lost.");
        StateChanged?.Invoke(state);
    }

    private void HandleFrame(Frame frame)
    {
        switch (frame.Kind)
        {
            case Frame.Types.Kind.Reply:
                if (pendingRequests.Remove(frame.Id, out var request)) request.OnReply(frame.Body);
                break;
            case Frame.Types.Kind.Error:
                FailRequest(frame.Id, frame.ErrorCode, frame.ErrorMessage);
                break;
            case Frame.Types.Kind.Push:
                if (handlers.TryGetValue(frame.Route, out var handler)) handler(frame.Body);
                break;
        }
    }

    private void FailRequest(uint id, string errorCode, string errorMessage)
    {
        if (pendingRequests.Remove(id, out var request)) request.OnError?.Invoke(errorCode, errorMessage);
    }

    private readonly record struct PendingRequest(long SentAt, Action<ByteString> OnReply, Action<string, string>? OnError);
}
