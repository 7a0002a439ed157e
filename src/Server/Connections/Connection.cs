using System.Buffers;
using System.IO.Pipelines;
using System.Threading.Channels;
using DefProto;
using Google.Protobuf;
using Channel = System.Threading.Channels.Channel;

namespace Server;

/// <summary>One client's line. Whatever arrives on it, the others are served on.</summary>
public sealed class Connection
{
    private const int LongestFrame = 256 << 10;
    private const int MostUnsent = 1000;
    private const int MostUnsentBytes = 4 << 20;

    /// <summary>Who has not read so much of what came is not answered any more until they do.</summary>
    private const int MostUnread = 512 << 10;
    private static readonly TimeSpan Pause = TimeSpan.FromMilliseconds(20);
    private static readonly byte[] Goodbye = [];

    private readonly ParkServer server;
    private readonly IDuplexPipe line;
    private readonly ClientQuota allowance;
    private readonly CancellationTokenSource end = new();
    private long unsentBytes;

    // Whoever sends goes on at once: a client that reads slowly holds up nobody but itself.
    private readonly Channel<byte[]> unsent;

    internal Connection(ParkServer server, IDuplexPipe line, bool isOwn)
    {
        IsOwn = isOwn;
        this.server = server;
        this.line = line;
        // To send over the network is work, which is not done under the gate.
        unsent = Channel.CreateBounded<byte[]>(
            new BoundedChannelOptions(MostUnsent) { SingleReader = true, AllowSynchronousContinuations = line is not ResumableTransport });
        allowance = new ClientQuota(server.Options.Time);
    }

    /// <summary>Who has logged in on this line.</summary>
    public Player? Player { get; internal set; }

    /// <summary>The client runs on the park's own machine.</summary>
    internal bool IsOwn { get; }

    /// <summary>Where a guest comes from whom an open park has let in; none for all others.</summary>
    internal string? Address { get; set; }

    /// <summary>
    /// For who has come while all places were taken: finds one for somebody who is known here. None for all others.
    /// </summary>
    internal Func<bool>? FindRoom { get; set; }

    /// <summary>How many have come on this line who were never here before.</summary>
    internal int NewPlayers { get; set; }

    /// <summary>How often the park has looked since the client last said something.</summary>
    internal int SilentLooks { get; set; }

    /// <summary>After so many, a minute, they have gone.</summary>
    internal int MostSilentLooks { get; set; } = 12;

    /// <summary>What is kept for the client until it has read it.</summary>
    internal long Bytes => Interlocked.Read(ref unsentBytes) + ((line as ResumableTransport)?.Unconfirmed ?? 0);

    private bool IsClosed => end.IsCancellationRequested;

    public void Push(string route, IMessage message) => server.Send(this, PushBytes(route, message));

    /// <summary>Ends the connection once all is sent that was pushed before.</summary>
    internal void Finish() => server.Send(this, Goodbye);

    internal static byte[] PushBytes(string route, IMessage message) =>
        FrameCodec.ToBytes(new Frame { Kind = Frame.Types.Kind.Push, Route = route, Body = message.ToByteString() });

    internal void Write(byte[] frame)
    {
        if (frame == Goodbye)
        {
            unsent.Writer.TryComplete();
            return;
        }
        // A client that does not read must not fill the server's memory.
        server.SentBytes += frame.Length;
        if (!IsClosed && (Interlocked.Add(ref unsentBytes, frame.Length) > MostUnsentBytes || !unsent.Writer.TryWrite(frame))) Close();
    }

    internal void Close()
    {
        if (IsClosed) return;
        unsent.Writer.TryComplete();
        end.Cancel();
    }

    /// <summary>Serves the client until its line ends.</summary>
    internal async Task Serve()
    {
        var sending = SendAll();
        try
        {
            await ReadAll().ConfigureAwait(false);
        }
        catch (Exception failure) when (IsTorn(failure))
        {
            // Torn lines and bytes that are no frames end this client alone.
        }
        finally
        {
            server.Forget(this);
        }
        await sending.ConfigureAwait(false);
        await line.Input.CompleteAsync().ConfigureAwait(false);
    }

    private static bool IsTorn(Exception failure) =>
        failure is IOException or OperationCanceledException or InvalidOperationException;

    private async Task ReadAll()
    {
        while (true)
        {
            var result = await line.Input.ReadAsync(end.Token).ConfigureAwait(false);
            var buffer = result.Buffer;
            while (FrameCodec.TryRead(ref buffer, LongestFrame, out var frame))
            {
                await TakeInTurn(frame).ConfigureAwait(false);
                while (!MayGoOn()) await Task.Delay(Pause, server.Options.Time, end.Token).ConfigureAwait(false);
            }
            line.Input.AdvanceTo(buffer.Start, buffer.End);
            if (IsClosed || result.IsCompleted) return;
        }
    }

    /// <summary>
    /// One client after the other, in two queues: nobody who asks for little waits for all who ask for much, and no thread is
    /// held up but by its own work.
    /// </summary>
    private async ValueTask TakeInTurn(Frame frame)
    {
        var isQuick = server.IsQuick(frame.Route);
        var queue = isQuick ? server.QuickQueue : server.SlowQueue;
        await queue.WaitAsync(end.Token).ConfigureAwait(false);
        try
        {
            var work = Take(frame, isQuick ? ClientQuota.QuickWork : ClientQuota.LongestWork);
            // The others have as much time before the next ones. A pause for each would take longer than the work: no clock is that fine.
            if (isQuick || (server.SlowWork += work) < ClientQuota.LongestWork) return;
            var pause = server.SlowWork;
            server.SlowWork = TimeSpan.Zero;
            await Task.Delay(pause, server.Options.Time, end.Token).ConfigureAwait(false);
        }
        finally
        {
            queue.Release();
        }
    }

    /// <param name="longest">What took longer was held up by something else, such as a busy machine.</param>
    /// <returns>How long it took.</returns>
    private TimeSpan Take(Frame frame, TimeSpan longest)
    {
        lock (server.Gate)
        {
            if (IsClosed) return TimeSpan.Zero;
            SilentLooks = 0;
            allowance.Refill(server.Others);
            if (!allowance.Take())
            {
                Close();
                return TimeSpan.Zero;
            }
            var (began, sent) = (server.Options.Time.GetTimestamp(), server.SentBytes);
            server.Handle(this, frame);
            var passed = server.Options.Time.GetElapsedTime(began);
            var work = passed < longest ? passed : longest;
            allowance.Spend(work, frame.Body.Length + server.SentBytes - sent);
            return work;
        }
    }

    private bool MayGoOn()
    {
        if (allowance.IsUsedUp) allowance.Refill(server.Others);
        return !allowance.IsUsedUp && Interlocked.Read(ref unsentBytes) < MostUnread;
    }

    private async Task SendAll()
    {
        try
        {
            while (await unsent.Reader.WaitToReadAsync().ConfigureAwait(false))
            {
                var written = 0;
                while (written < MostUnread && unsent.Reader.TryRead(out var frame))
                {
                    line.Output.Write(frame);
                    written += frame.Length;
                }
                var flush = await line.Output.FlushAsync(end.Token).ConfigureAwait(false);
                Interlocked.Add(ref unsentBytes, -written);
                if (flush.IsCompleted) break;
            }
        }
        catch (Exception failure) when (IsTorn(failure))
        {
            // The reading side hears of it as well, and ends the connection.
        }
        await line.Output.CompleteAsync().ConfigureAwait(false);
    }
}
