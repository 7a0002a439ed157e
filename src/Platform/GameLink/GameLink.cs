using System.Collections.Concurrent;
using System.IO.Pipelines;
using System.Runtime.CompilerServices;
using DefProto;
using Google.Protobuf;

namespace Platform;

/// <summary>
/// A client's connection to the game server. Messages from the server wait until the game calls <see cref="Deliver"/>, and are handled in
/// the order in which they arrived.
/// </summary>
public sealed class GameLink(IConnector lines, TimeProvider time) : IDisposable
{
    private const int LongestFrame = 16 << 20;

    /// <summary>The number of undelivered bytes at which the client stops reading more messages from the server.</summary>
    private const int MostWaiting = 32 << 20;

    /// <summary>The memory that a waiting message needs in addition to its content, in bytes.</summary>
    private const int FrameCost = 256;

    /// <summary>
    /// The maximum number of messages that are delivered at once. Otherwise, a server that never stops sending could freeze the game.
    /// </summary>
    private const int MostDelivered = 2000;

    private static readonly TimeSpan Moment = TimeSpan.FromMilliseconds(10);

    private const int NoticedSilence = 6;
    private static readonly TimeSpan Second = TimeSpan.FromSeconds(1);

    /// <summary>
    /// If the server has been silent for longer than this, the network is probably down. Even an idle server sends something more often.
    /// </summary>
    private static readonly TimeSpan LatestMoment = TimeSpan.FromSeconds(3);

    private readonly ConcurrentQueue<Action> arrived = new();
    private readonly Dictionary<string, Action<ByteString>> routes = [];
    private readonly ConcurrentDictionary<string, Action<ByteString>> urgentRoutes = [];
    private readonly Lock writing = new();
    private readonly Dictionary<uint, Pending> pending = [];
    private CancellationTokenSource? attempt;
    private ITransport? current;
    private uint lastId;

    /// <summary>
    /// Counts the seconds while there is a connection. It uses a timer, so that time in which the whole program was frozen doesn't count as
    /// waiting for the server.
    /// </summary>
    private long seconds;
    private long lastHeard;

    /// <summary>
    /// Raised when the connection has been established, when it ends, and when an attempt to connect fails. Handlers run during
    /// <see cref="Deliver"/>.
    /// </summary>
    public event Action<NetworkState>? StateChanged;

    /// <summary>Raised when a callback throws an exception. All other callbacks still run.</summary>
    public event Action<Exception>? Failed;

    /// <summary>Why the last attempt to connect failed.</summary>
    public Exception? Problem { get; private set; }

    /// <summary>
    /// Seconds without any data from the server until the connection counts as lost. They only count while the server still has to answer a
    /// request.
    /// </summary>
    public int LongestSilence { get; init; } = 45;

    public TimeSpan ConnectTime { get; init; } = TimeSpan.FromSeconds(30);

    public bool IsConnected { get; private set; }

    /// <summary>
    /// Whether the network seems to be down, because the server still has to answer a request and has sent nothing for a while. The
    /// connection may recover.
    /// </summary>
    public bool IsCut => IsConnected && IsSilentFor(NoticedSilence);

    /// <summary>
    /// Starts to connect to a server, and closes any earlier connection. Unanswered requests of the earlier connection fail.
    /// </summary>
    public void Connect(string host, int port)
    {
        Drop();
        foreach (var id in pending.Keys) arrived.Enqueue(() => Fail(id, "disconnected", "The connection was given up."));
        attempt = new CancellationTokenSource();
        _ = Run(host, port, attempt.Token);
    }

    /// <summary>Sends a request to the server. One of the two callbacks runs during a later call of <see cref="Deliver"/>.</summary>
    /// <param name="onError">Receives the error's code and message.</param>
    /// <returns>The request's ID, for <see cref="IsDue"/>.</returns>
    public uint Request<TReply>(string route, IMessage message, Action<TReply>? onReply, Action<string, string>? onError = null)
        where TReply : IMessage<TReply>, new()
    {
        var id = ++lastId;
        pending[id] = new Pending(Interlocked.Read(ref seconds), Answer, onError);
        if (!Send(new Frame { Kind = Frame.Types.Kind.Request, Id = id, Route = route, Body = message.ToByteString() }))
            arrived.Enqueue(() => Fail(id, "not-connected", "There is no connection."));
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
    public bool IsAnyDue => pending.Count > 0;

    /// <summary>Returns whether the server still has to answer a certain request.</summary>
    public bool IsDue(uint request) => pending.ContainsKey(request);

    /// <summary>Sends a message that needs no answer. It can be called from any thread, and does nothing without a connection.</summary>
    /// <param name="isMomentary">Whether to drop the message while the network is down, because it would be out of date later, like the
    /// sound of a voice.</param>
    public void Notify(string route, IMessage message, bool isMomentary = false)
    {
        if (isMomentary && current?.Silence > LatestMoment) return;
        Send(new Frame { Kind = Frame.Types.Kind.Notify, Route = route, Body = message.ToByteString() });
    }

    /// <summary>Sets the method that handles one type of message from the server.</summary>
    public void On<TPush>(string route, Action<TPush> handler) where TPush : IMessage<TPush>, new() =>
        routes[route] = body => handler(Parse<TPush>(body));

    /// <summary>
    /// Sets the method that handles one type of urgent message from the server. It runs at once on the connection's thread, without waiting
    /// for <see cref="Deliver"/>.
    /// </summary>
    public void OnAtOnce<TPush>(string route, Action<TPush> handler) where TPush : IMessage<TPush>, new() =>
        urgentRoutes[route] = body => handler(Parse<TPush>(body));

    public void ForgetRoutes()
    {
        routes.Clear();
        urgentRoutes.Clear();
    }

    /// <summary>Ignores the answers to all requests that were sent so far. Their callbacks never run.</summary>
    public void ForgetRequests() => pending.Clear();

    /// <summary>Runs the callbacks for all messages that have arrived.</summary>
    public void Deliver()
    {
        for (var count = Math.Min(arrived.Count, MostDelivered); count > 0 && arrived.TryDequeue(out var next); count--)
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
        if (IsConnected && IsSilentFor(LongestSilence)) End(NetworkState.Timeout);
    }

    /// <summary>Closes the connection. No more callbacks run, not even those of unanswered requests.</summary>
    public void Disconnect()
    {
        Drop();
        pending.Clear();
        arrived.Clear();
    }

    public void Dispose() => Disconnect();

    private static T Parse<T>(ByteString body) where T : IMessage<T>, new()
    {
        var message = new T();
        message.MergeFrom(body);
        if (body.Length > ListLimits.Short) ListLimits.Cut(message);
        return message;
    }

    private void Drop()
    {
        // Wait until other threads have finished writing to the connection, before it is closed.
        lock (writing) current = null;
        attempt?.Cancel();
        attempt = null;
        IsConnected = false;
    }

    /// <summary>
    /// Returns whether nothing has arrived for some time, although the server still has to answer a request. A network connection can break
    /// without any error.
    /// </summary>
    private bool IsSilentFor(int limit)
    {
        var before = Interlocked.Read(ref seconds) - limit;
        if (Interlocked.Read(ref lastHeard) >= before) return false;
        foreach (var request in pending.Values)
            if (request.Asked < before) return true;
        return false;
    }

    private bool Send(Frame frame)
    {
        lock (writing)
        {
            if (current is not { Output: var output }) return false;
            FrameCodec.Write(output, frame);
            // Don't wait for the network. The connection keeps the data in memory until it can be sent.
            _ = output.FlushAsync();
            return true;
        }
    }

    private async Task Run(string host, int port, CancellationToken cancel)
    {
        ITransport line;
        using var limit = new CancellationTokenSource(ConnectTime, time);
        using var either = CancellationTokenSource.CreateLinkedTokenSource(cancel, limit.Token);
        try
        {
            line = await lines.Open(host, port, either.Token).ConfigureAwait(false);
        }
        catch (Exception failure)
        {
            var end = limit.IsCancellationRequested ? NetworkState.Timeout : NetworkState.FailToConnect;
            Queue(cancel, () =>
            {
                Problem = failure;
                End(end);
            });
            return;
        }
        await using (line.ConfigureAwait(false))
        {
            using var counting = time.CreateTimer(_ => Interlocked.Increment(ref seconds), null, Second, Second);
            Hear();
            Queue(cancel, () => Begin(line));
            var end = await Read(line.Input, cancel).ConfigureAwait(false);
            Queue(cancel, () => End(end));
            // Keep the connection open until the game knows that it has ended, because the game may write to it until then.
            await Task.Delay(Timeout.Infinite, cancel).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        }
    }

    private async Task<NetworkState> Read(PipeReader input, CancellationToken cancel)
    {
        var waiting = new StrongBox<int>();
        try
        {
            while (true)
            {
                var result = await input.ReadAsync(cancel).ConfigureAwait(false);
                Hear();
                var buffer = result.Buffer;
                while (FrameCodec.TryRead(ref buffer, LongestFrame, out var frame))
                {
                    Sort(frame, waiting, cancel);
                    while (Volatile.Read(ref waiting.Value) > MostWaiting) await Task.Delay(Moment, cancel).ConfigureAwait(false);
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

    private void Hear() => Interlocked.Exchange(ref lastHeard, Interlocked.Read(ref seconds));

    private void Sort(Frame frame, StrongBox<int> waiting, CancellationToken cancel)
    {
        if (frame.Kind != Frame.Types.Kind.Push || !urgentRoutes.TryGetValue(frame.Route, out var handler))
        {
            var cost = frame.Body.Length + FrameCost;
            Interlocked.Add(ref waiting.Value, cost);
            Queue(cancel, () =>
            {
                Interlocked.Add(ref waiting.Value, -cost);
                Take(frame);
            });
            return;
        }
        try
        {
            if (!cancel.IsCancellationRequested) handler(frame.Body);
        }
        catch (Exception failure)
        {
            Queue(cancel, () => Failed?.Invoke(failure));
        }
    }

    /// <summary>Runs an action during the next delivery, unless the game has switched to another connection by then.</summary>
    private void Queue(CancellationToken cancel, Action action) => arrived.Enqueue(() =>
    {
        if (!cancel.IsCancellationRequested) action();
    });

    private void Begin(ITransport line)
    {
        lock (writing) current = line;
        IsConnected = true;
        StateChanged?.Invoke(NetworkState.Connected);
    }

    private void End(NetworkState state)
    {
        Drop();
        foreach (var id in pending.Keys.ToArray()) Fail(id, "disconnected", "The connection was lost.");
        StateChanged?.Invoke(state);
    }

    private void Take(Frame frame)
    {
        switch (frame.Kind)
        {
            case Frame.Types.Kind.Reply:
                if (pending.Remove(frame.Id, out var asked)) asked.OnReply(frame.Body);
                break;
            case Frame.Types.Kind.Error:
                Fail(frame.Id, frame.ErrorCode, frame.ErrorMessage);
                break;
            case Frame.Types.Kind.Push:
                if (routes.TryGetValue(frame.Route, out var handler)) handler(frame.Body);
                break;
        }
    }

    private void Fail(uint id, string code, string message)
    {
        if (pending.Remove(id, out var asked)) asked.OnError?.Invoke(code, message);
    }

    private readonly record struct Pending(long Asked, Action<ByteString> OnReply, Action<string, string>? OnError);
}
