using System.Buffers;
using System.IO.Pipelines;
using DefProto;
using Platform;

namespace Client.Tests;

/// <summary>Opens connections that deliver all messages late, and stall every few seconds.</summary>
public sealed class SlowConnector(IConnector connector, TimeProvider clock, double delay, double jitter, int seed) : IConnector
{
    private static readonly PipeOptions Inline = new(
        readerScheduler: PipeScheduler.Inline, writerScheduler: PipeScheduler.Inline, pauseWriterThreshold: 0,
        useSynchronizationContext: false);

    private readonly Random random = new(seed);
    private readonly long startTime = clock.GetTimestamp();
    private PipeWriter? serverWriter;
    private double lastArrival;
    private double stallEnd;
    private double interruptionEnd;
    private double nextStall;

    /// <summary>Seconds since the connector was created.</summary>
    private double Now => clock.GetElapsedTime(startTime).TotalSeconds;

    /// <summary>Seconds until all messages have arrived, or 0 while the connection is interrupted.</summary>
    public double TimeUntilDelivered => Now < interruptionEnd ? 0 : Math.Max(lastArrival - Now, 0);

    /// <summary>Occurs when a message is sent in either direction.</summary>
    public event Action<Frame>? MessageSent;

    /// <summary>Whether the connection never stalls.</summary>
    public bool IsSteady { get; set; }

    /// <summary>Interrupts the connection for a number of seconds.</summary>
    public void Interrupt(double seconds) => interruptionEnd = stallEnd = Now + seconds;

    /// <summary>Sends a message to the server as if it came from the client.</summary>
    public void SendAsClient(Frame frame)
    {
        if (serverWriter is null) return;
        FrameCodec.Write(serverWriter, frame);
        _ = serverWriter.FlushAsync();
    }

    public async Task<ITransport> Open(string host, int port, CancellationToken cancel)
    {
        var transport = await connector.Open(host, port, cancel);
        var toServer = new Pipe(Inline);
        var toClient = new Pipe(Inline);
        _ = ForwardWithDelay(toServer.Reader, transport.Output);
        _ = ForwardWithDelay(transport.Input, toClient.Writer);
        serverWriter = toServer.Writer;
        return new DelayedTransport(toClient.Reader, toServer.Writer);
    }

    private async Task ForwardWithDelay(PipeReader source, PipeWriter target)
    {
        var last = Now;
        var previousDelivery = Task.CompletedTask;
        while (true)
        {
            var read = await source.ReadAsync();
            var bytes = read.Buffer.ToArray();
            if (MessageSent is { } onMessage)
                for (var rest = read.Buffer; FrameCodec.TryRead(ref rest, int.MaxValue, out var frame);) onMessage(frame);
            source.AdvanceTo(read.Buffer.End);
            if (!IsSteady && Now > nextStall) StallForAMoment();
            last = Math.Max(last, Math.Max(Now + delay + jitter * random.NextDouble(), stallEnd));
            lastArrival = Math.Max(lastArrival, last);
            previousDelivery = DeliverAfterDelay(previousDelivery, TimeSpan.FromSeconds(last - Now), bytes, read.IsCompleted, target);
            if (read.IsCompleted) return;
        }
    }

    private void StallForAMoment()
    {
        stallEnd = Math.Max(stallEnd, Now + 0.3 + 0.2 * random.NextDouble());
        nextStall = stallEnd + 2 + 6 * random.NextDouble();
    }

    /// <param name="previousDelivery">The delivery of the previous message, which must arrive first.</param>
    private async Task DeliverAfterDelay(Task previousDelivery, TimeSpan remainingDelay, byte[] bytes, bool isLast, PipeWriter target)
    {
        await Task.Delay(remainingDelay, clock);
        await previousDelivery;
        if (bytes.Length > 0) await target.WriteAsync(bytes);
        if (isLast) await target.CompleteAsync();
    }

    private sealed class DelayedTransport(PipeReader input, PipeWriter output) : ITransport
    {
        public PipeReader Input => input;

        public PipeWriter Output => output;

        /// <summary>Closes only the client's end. The server's end closes when the last message has arrived.</summary>
        public async ValueTask DisposeAsync()
        {
            await output.CompleteAsync();
            await input.CompleteAsync();
        }
    }
}
