using System.Collections.Concurrent;
using System.IO.Pipelines;
using System.Runtime.CompilerServices;
using DefProto;
using Google.Protobuf;

namespace Platform;

/// <summary>
/// One client's connection to its game server: requests with one answer each, notifies, and pushes by route. Everything
/// that arrives waits until the owner calls <see cref="Deliver"/> and is delivered there in the order of its arrival.
/// There is no reconnecting: a link that is lost stays lost until the next <see cref="Connect"/>.
/// </summary>
public sealed class GameLink(IConnector lines, TimeProvider time) : IDisposable
{
    private const int LongestFrame = 16 << 20;

    /// <summary>A server that has sent so much more than was delivered has to wait, in bytes.</summary>
    private const int MostWaiting = 32 << 20;

    /// <summary>What a frame takes besides its body until it is delivered.</summary>
    private const int FrameCost = 256;

    /// <summary>What comes beyond this waits for the next delivery: whoever is told without end would do nothing else.</summary>
    private const int MostDelivered = 2000;

    private static readonly TimeSpan Moment = TimeSpan.FromMilliseconds(10);

    private const int NoticedSilence = 6;
    private static readonly TimeSpan Second = TimeSpan.FromSeconds(1);

    /// <summary>Even a line on which nobody says anything is heard more often.</summary>
    private static readonly TimeSpan LatestMoment = TimeSpan.FromSeconds(3);

    private readonly ConcurrentQueue<Action> arrived = new();
    private readonly Dictionary<string, Action<ByteString>> routes = [];
    private readonly ConcurrentDictionary<string, Action<ByteString>> urgentRoutes = [];
    private readonly Lock writing = new();
    private readonly Dictionary<uint, Pending> pending = [];
    private CancellationTokenSource? attempt;
    private ITransport? current;
    private uint lastId;

    /// <summary>Counted one by one, not read off a clock: a game that stood still has not waited for anybody.</summary>
    private long seconds;
    private long lastHeard;

    /// <summary>Raised while delivering: once when connected, once when that ends or never came.</summary>
    public event Action<NetworkState>? StateChanged;

    /// <summary>A failure in a callback, after which the others still run.</summary>
    public event Action<Exception>? Failed;

    /// <summary>Why the last try to connect came to nothing.</summary>
    public Exception? Problem { get; private set; }

    /// <summary>
    /// For so many seconds nothing may come while an answer is due. The network may be gone for half a minute, and needs a
    /// moment to come back.
    /// </summary>
    public int LongestSilence { get; init; } = 45;

    /// <summary>How long a try to connect may take.</summary>
    public TimeSpan ConnectTime { get; init; } = TimeSpan.FromSeconds(30);

    public bool IsConnected { get; private set; }

    /// <summary>An answer is due for a while, and nothing at all arrives: the network is gone, and may come back.</summary>
    public bool IsCut => IsConnected && IsSilentFor(NoticedSilence);

    /// <summary>
    /// Begins to connect, in place of an earlier connection. Whoever waited there for an answer hears that none will come.
    /// </summary>
    public void Connect(string host, int port)
    {
        Drop();
        foreach (var id in pending.Keys) arrived.Enqueue(() => Fail(id, "disconnected", "The connection was given up."));
        attempt = new CancellationTokenSource();
        _ = Run(host, port, attempt.Token);
    }

    /// <summary>Asks on a route. Exactly one of the two callbacks runs, in a later delivery.</summary>
    /// <param name="onError">Gets the error's code and message.</param>
    /// <returns>The request's number, for <see cref="IsDue"/>.</returns>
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

    /// <summary>Some answer is still to come.</summary>
    public bool IsAnyDue => pending.Count > 0;

    /// <summary>A request's answer is still to come.</summary>
    public bool IsDue(uint request) => pending.ContainsKey(request);

    /// <summary>Tells the server something that has no answer, from any thread. Without a connection it is lost.</summary>
    /// <param name="isMomentary">While the network is gone it is lost as well: nobody wants it later.</param>
    public void Notify(string route, IMessage message, bool isMomentary = false)
    {
        if (isMomentary && current?.Silence > LatestMoment) return;
        Send(new Frame { Kind = Frame.Types.Kind.Notify, Route = route, Body = message.ToByteString() });
    }

    /// <summary>Names the handler of a push route, in place of an earlier one.</summary>
    public void On<TPush>(string route, Action<TPush> handler) where TPush : IMessage<TPush>, new() =>
        routes[route] = body => handler(Parse<TPush>(body));

    /// <summary>
    /// Names the handler of a push that can't wait for a delivery: it runs on the line's own thread, as soon as the push is
    /// there.
    /// </summary>
    public void OnAtOnce<TPush>(string route, Action<TPush> handler) where TPush : IMessage<TPush>, new() =>
        urgentRoutes[route] = body => handler(Parse<TPush>(body));

    public void ForgetRoutes()
    {
        routes.Clear();
        urgentRoutes.Clear();
    }

    /// <summary>Drops all answers that are still to come: neither callback will run.</summary>
    public void ForgetRequests() => pending.Clear();

    /// <summary>Runs the callbacks of all that has arrived.</summary>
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

    /// <summary>Ends the connection without a report: no callback runs for what was still to come.</summary>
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
        // Before the line is let go: nobody may be in the middle of a word.
        lock (writing) current = null;
        attempt?.Cancel();
        attempt = null;
        IsConnected = false;
    }

    /// <summary>A line may be cut without either end being told: then an answer is due, and nothing at all arrives.</summary>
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
            // The line buffers what the network can't take at once; the game never waits for it.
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
            // The game may write until it has heard of the end; then it lets go of the line.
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

    /// <summary>Leaves something to the next delivery, unless the owner has gone on to another connection by then.</summary>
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
        // Whoever waits for an answer must hear that none will come.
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
