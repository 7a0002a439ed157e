using System.Buffers;
using System.IO.Pipelines;
using System.Threading.Channels;
using DefProto;
using Google.Protobuf;
using Channel = System.Threading.Channels.Channel;

namespace Server;

/// <summary>A client's connection to the server. Slow or faulty clients don't hold up the others.</summary>
public sealed class Connection
{
    private const int MaxFrameLength = 256 << 10;
    private const int MaxUnsentBytes = 4 << 20;

    /// <summary>
    /// Number of unsent bytes at which the server stops handling the client's requests. It continues when some of the bytes have been sent.
    /// </summary>
    private const int UnsentBytesToPause = 512 << 10;

    /// <summary>Before the login, replies are short. If this many bytes are waiting, the client doesn't read them.</summary>
    private const int MaxPendingBytesBeforeLogin = 64 << 10;
    private static readonly TimeSpan Pause = TimeSpan.FromMilliseconds(20);

    /// <summary>Maximum pause after slow requests, in case other programs have slowed down the server.</summary>
    private static readonly TimeSpan MaxSlowQueuePause = TimeSpan.FromMilliseconds(100);

    /// <summary>Working time that is counted for each byte that a client without a player receives.</summary>
    private static readonly TimeSpan LoginTimePerByte = TimeSpan.FromSeconds(1) / 500_000;
    private static readonly byte[] EndMarker = [];

    private readonly ParkServer server;
    private readonly IDuplexPipe transport;
    private readonly ClientQuota quota;
    private readonly CancellationTokenSource end = new();
    private long unsentBytes;

    /// <summary>
    /// When the server can handle the next message of a client that has exceeded the <see cref="TrafficQuota"/> or another limit.
    /// </summary>
    private DateTimeOffset pauseEnd;

    // Messages wait here to be sent, so that a client that reads slowly doesn't hold up the server.
    private readonly Channel<byte[]> unsentMessages;

    internal Connection(ParkServer server, IDuplexPipe transport, bool isLocal)
    {
        IsLocal = isLocal;
        this.server = server;
        this.transport = transport;
        // For resumable transports, send messages on another thread, so that sending doesn't block the server.
        unsentMessages = Channel.CreateUnbounded<byte[]>(
            new UnboundedChannelOptions { SingleReader = true, AllowSynchronousContinuations = transport is not ResumableTransport });
        quota = new ClientQuota(server.Options.Time, server.Load);
    }

    /// <summary>The player who has logged in over this connection, or null.</summary>
    public Player? Player { get; internal set; }

    /// <summary>Whether the client runs on the server's own computer. Clients from the network have to prove it when they log in.</summary>
    internal bool IsLocal { get; private set; }

    /// <summary>Whether only players on the server's own computer may log in.</summary>
    internal bool IsClosedToGuests { get; set; }

    /// <summary>The network address of a guest, or null for clients on the server's own computer.</summary>
    internal string? Address { get; set; }

    /// <summary>
    /// Takes one of the limited slots for players at the first login. Returns false if none is free. The argument tells whether a known
    /// player is returning. They can take the place of a new one.
    /// </summary>
    internal Func<bool, bool>? TryTakeSlot { get; set; }

    /// <summary>Prevents other clients from taking this client's slot, as long as there are less active ones.</summary>
    internal Action? MarkSlotAsUsed { get; set; }

    /// <summary>Number of bytes that the client has received again after reconnecting.</summary>
    internal long ResentBytes { get; set; }

    /// <summary>Number of new accounts that were created over this connection.</summary>
    internal int NewAccountCount { get; set; }

    /// <summary>Number of checks, five seconds apart, since the client last sent something.</summary>
    internal int SilentChecks { get; set; }

    /// <summary>Number of silent checks after which the client is disconnected. The default of 12 takes one minute.</summary>
    internal int MaxSilentChecks { get; set; } = 12;

    /// <summary>Number of bytes that are kept in memory until the client has received them.</summary>
    internal long PendingBytes => Interlocked.Read(ref unsentBytes) + ((transport as ResumableTransport)?.UnconfirmedBytes ?? 0);

    /// <summary>Whether the client has sent something within the last second. It's only known for clients that can reconnect.</summary>
    internal bool HasJustAnswered => transport is ResumableTransport { Silence.TotalSeconds: < 1 };

    private bool IsClosed => end.IsCancellationRequested;

    public void Push(string route, IMessage message) => server.Send(this, CreatePushFrame(route, message));

    internal void MarkAsLocal() => (IsLocal, Address) = (true, null);

    /// <summary>Delays the client's next attempt to log in. The client keeps its slot in the meantime.</summary>
    internal void PauseLogins(TimeSpan time)
    {
        pauseEnd = server.Clock.Now + time;
        MarkSlotAsUsed?.Invoke();
    }

    /// <summary>Closes the connection after all waiting messages have been sent.</summary>
    internal void CloseAfterSending() => server.Send(this, EndMarker);

    internal static byte[] CreatePushFrame(string route, IMessage message) =>
        FrameCodec.ToBytes(new Frame { Kind = Frame.Types.Kind.Push, Route = route, Body = message.ToByteString() });

    internal void QueueFrame(byte[] frame)
    {
        if (frame == EndMarker)
        {
            unsentMessages.Writer.TryComplete();
            return;
        }
        // Count these bytes, because requests with large replies use up more of the client's quota.
        server.SentBytes += frame.Length;
        if (!IsClosed && (Interlocked.Add(ref unsentBytes, frame.Length) > MaxUnsentBytes || !unsentMessages.Writer.TryWrite(frame)))
            Close();
    }

    internal void Close()
    {
        if (IsClosed) return;
        unsentMessages.Writer.TryComplete();
        end.Cancel();
    }

    /// <summary>Handles a client's messages until the connection ends.</summary>
    internal async Task ServeClient()
    {
        var sending = SendMessages();
        try
        {
            await ReadMessages().ConfigureAwait(false);
        }
        catch (Exception failure) when (IsConnectionFailure(failure))
        {
            // The connection broke, or the client sent invalid data. Other clients aren't affected.
        }
        finally
        {
            server.RemoveConnection(this);
        }
        await sending.ConfigureAwait(false);
        await transport.Input.CompleteAsync().ConfigureAwait(false);
    }

    private static bool IsConnectionFailure(Exception failure) =>
        failure is IOException or OperationCanceledException or InvalidOperationException;

    private async Task ReadMessages()
    {
        while (true)
        {
            var result = await transport.Input.ReadAsync(end.Token).ConfigureAwait(false);
            var buffer = result.Buffer;
            while (!IsClosed && FrameCodec.TryRead(ref buffer, MaxFrameLength, out var frame))
            {
                await HandleMessageInTurn(frame).ConfigureAwait(false);
                while (!CanHandleNextMessage()) await Task.Delay(Pause, server.Options.Time, end.Token).ConfigureAwait(false);
            }
            transport.Input.AdvanceTo(buffer.Start, buffer.End);
            if (IsClosed || result.IsCompleted) return;
        }
    }

    /// <summary>
    /// Handles a message when it's the client's turn. Players' quick requests have their own queue, so that they don't wait for slow ones, or
    /// for clients that haven't logged in.
    /// </summary>
    private async ValueTask HandleMessageInTurn(Frame frame)
    {
        var route = server.FindRoute(frame.Route);
        var isQuick = Player is not null && (route is null || quota.IsQuick(route));
        var slowQueue = Player is null ? server.LoginQueue : server.SlowQueue;
        // PERF: Don't stop waiting when the connection ends. It's the client's turn soon, and a cancellable wait takes longer.
        if (isQuick) await server.QuickQueue.WaitAsync(CancellationToken.None).ConfigureAwait(false);
        else await slowQueue.WaitForTurn(Player?.SharedLimitKey ?? Address ?? "").ConfigureAwait(false);
        try
        {
            var passed = HandleMessageNow(frame, route, isQuick ? ClientQuota.QuickWorkTime : ClientQuota.MaxWorkTime);
            // Pause for as long as the slow requests took, so that they use at most half of the server's time.
            if (isQuick || (slowQueue.WorkTime += passed) < ClientQuota.MaxWorkTime) return;
            var pause = slowQueue.WorkTime < MaxSlowQueuePause ? slowQueue.WorkTime : MaxSlowQueuePause;
            slowQueue.WorkTime = TimeSpan.Zero;
            await Task.Delay(pause, server.Options.Time, end.Token).ConfigureAwait(false);
        }
        finally
        {
            if (isQuick) server.QuickQueue.Release();
            else slowQueue.EndTurn();
        }
    }

    /// <summary>Handles a message immediately, and returns how long this took.</summary>
    /// <param name="maxTime">The maximum time to subtract from the client's quota, in case other programs have slowed down the server.</param>
    private TimeSpan HandleMessageNow(Frame frame, RouteHandler? route, TimeSpan maxTime)
    {
        lock (server.Gate)
        {
            if (IsClosed) return TimeSpan.Zero;
            SilentChecks = 0;
            quota.Refill(server.CountOtherClients(this));
            if (!quota.TryCountMessage() || (Player is null && PendingBytes > MaxPendingBytesBeforeLogin))
            {
                Close();
                return TimeSpan.Zero;
            }
            var (began, sent, wasPlayer) = (server.Options.Time.GetTimestamp(), server.SentBytes, Player is not null);
            server.HandleMessage(this, frame);
            if (Player is not null && server.TrafficQuota.GetPauseEnd(Player) is var end && end > pauseEnd) pauseEnd = end;
            var passed = server.Options.Time.GetElapsedTime(began);
            if (route is not null) quota.RecordWorkTime(route, passed);
            var work = passed < maxTime ? passed : maxTime;
            // Don't count sounds for others, because a singer with many listeners would have to pause.
            var sentBytes = server.SentBytes - sent;
            quota.SubtractWorkTime(
                work, route is { LimitsTraffic: true } ? 0 : frame.Body.Length + sentBytes, isPlayer: Player is not null);
            // Replies to clients that haven't logged in may use only part of the host's upload.
            return Player is null && !wasPlayer ? passed + LoginTimePerByte * sentBytes : passed;
        }
    }

    private bool CanHandleNextMessage()
    {
        if (quota.IsUsedUp) quota.Refill(server.CountOtherClients(this));
        return !quota.IsUsedUp && Interlocked.Read(ref unsentBytes) < UnsentBytesToPause && server.Clock.Now >= pauseEnd;
    }

    private async Task SendMessages()
    {
        try
        {
            while (await unsentMessages.Reader.WaitToReadAsync().ConfigureAwait(false))
            {
                var written = 0;
                while (written < UnsentBytesToPause && unsentMessages.Reader.TryRead(out var frame))
                {
                    transport.Output.Write(frame);
                    written += frame.Length;
                }
                var flush = await transport.Output.FlushAsync(end.Token).ConfigureAwait(false);
                Interlocked.Add(ref unsentBytes, -written);
                if (flush.IsCompleted) break;
            }
        }
        catch (Exception failure) when (IsConnectionFailure(failure))
        {
            // Nothing to do here. Reading from the client also fails, which ends the connection.
        }
        // Free the memory of unsent messages, because others may still refer to the player for a while.
        unsentMessages.Writer.TryComplete();
        while (unsentMessages.Reader.TryRead(out _)) { }
        await transport.Output.CompleteAsync().ConfigureAwait(false);
    }
}
