using System.Buffers;
using System.IO.Pipelines;
using DefProto;
using Platform;

namespace Client.Tests;

/// <summary>
/// Opens connections that deliver everything late, but in order. Every few seconds, they stall for 0.3 to 0.5 seconds, and then deliver
/// everything at once.
/// </summary>
public sealed class SlowConnector(IConnector lines, TimeProvider clock, double delay, double jitter, int seed) : IConnector
{
    private static readonly PipeOptions Inline = new(
        readerScheduler: PipeScheduler.Inline, writerScheduler: PipeScheduler.Inline, pauseWriterThreshold: 0,
        useSynchronizationContext: false);

    private readonly Random random = new(seed);
    private readonly long begin = clock.GetTimestamp();
    private PipeWriter? mouth;
    private double lastArrival;
    private double gapEnd;
    private double cutEnd;
    private double nextStutter;

    /// <summary>Seconds since the connector was created. Setting the clock to another date doesn't change this.</summary>
    private double Now => clock.GetElapsedTime(begin).TotalSeconds;

    /// <summary>Seconds until everything on its way has arrived, or 0 while the connection is interrupted.</summary>
    public double Rest => Now < cutEnd ? 0 : Math.Max(lastArrival - Now, 0);

    /// <summary>Occurs when a message is sent in either direction.</summary>
    public event Action<Frame>? Passed;

    /// <summary>Whether the connection never stalls.</summary>
    public bool IsSteady { get; set; }

    /// <summary>Interrupts the connection for a number of seconds.</summary>
    public void Cut(double seconds) => cutEnd = gapEnd = Now + seconds;

    /// <summary>Sends a message to the server as if it came from the client.</summary>
    public void Say(Frame frame)
    {
        if (mouth is null) return;
        FrameCodec.Write(mouth, frame);
        _ = mouth.FlushAsync();
    }

    public async Task<ITransport> Open(string host, int port, CancellationToken cancel)
    {
        var line = await lines.Open(host, port, cancel);
        var toServer = new Pipe(Inline);
        var toClient = new Pipe(Inline);
        _ = Carry(toServer.Reader, line.Output);
        _ = Carry(line.Input, toClient.Writer);
        mouth = toServer.Writer;
        return new End(toClient.Reader, toServer.Writer);
    }

    private async Task Carry(PipeReader from, PipeWriter to)
    {
        var last = Now;
        var before = Task.CompletedTask;
        while (true)
        {
            var read = await from.ReadAsync();
            var bytes = read.Buffer.ToArray();
            if (Passed is { } hear)
                for (var rest = read.Buffer; FrameCodec.TryRead(ref rest, int.MaxValue, out var frame);) hear(frame);
            from.AdvanceTo(read.Buffer.End);
            if (!IsSteady && Now > nextStutter) Stutter();
            last = Math.Max(last, Math.Max(Now + delay + jitter * random.NextDouble(), gapEnd));
            lastArrival = Math.Max(lastArrival, last);
            before = Deliver(before, TimeSpan.FromSeconds(last - Now), bytes, read.IsCompleted, to);
            if (read.IsCompleted) return;
        }
    }

    private void Stutter()
    {
        gapEnd = Math.Max(gapEnd, Now + 0.3 + 0.2 * random.NextDouble());
        nextStutter = gapEnd + 2 + 6 * random.NextDouble();
    }

    /// <param name="before">The previous delivery. It must finish first, because two delays can end in the same millisecond.</param>
    private async Task Deliver(Task before, TimeSpan wait, byte[] bytes, bool isLast, PipeWriter to)
    {
        await Task.Delay(wait, clock);
        await before;
        if (bytes.Length > 0) await to.WriteAsync(bytes);
        if (isLast) await to.CompleteAsync();
    }

    private sealed class End(PipeReader input, PipeWriter output) : ITransport
    {
        public PipeReader Input => input;

        public PipeWriter Output => output;

        /// <summary>
        /// Close only the client's end. The connection itself closes when the last message has arrived, so that the server notices.
        /// </summary>
        public async ValueTask DisposeAsync()
        {
            await output.CompleteAsync();
            await input.CompleteAsync();
        }
    }
}
