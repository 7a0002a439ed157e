using System.Buffers;
using System.IO.Pipelines;
using DefProto;
using Platform;

namespace Client.Tests;

/// <summary>
/// Opens lines that carry everything later than it was sent, but in order. Every few seconds they stutter: what is sent then comes
/// all at once, some 0.3 to 0.5 s later.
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

    /// <summary>The clock may be set to another time; a line doesn't care.</summary>
    private double Now => clock.GetElapsedTime(begin).TotalSeconds;

    /// <summary>So many seconds pass until everything has arrived that is on its way; a line that is cut is not waited for.</summary>
    public double Rest => Now < cutEnd ? 0 : Math.Max(lastArrival - Now, 0);

    /// <summary>Something sets out on the line, from the client or to it.</summary>
    public event Action<Frame>? Passed;

    /// <summary>Everything takes about the same time.</summary>
    public bool IsSteady { get; set; }

    /// <summary>For so long nothing gets through.</summary>
    public void Cut(double seconds) => cutEnd = gapEnd = Now + seconds;

    /// <summary>Says something in the client's place.</summary>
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

    /// <param name="before">The delivery before this one. Waits are cut to whole milliseconds, so two may end at once.</param>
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

        /// <summary>The line itself ends with the last that is still on its way, or the server would never hear of it.</summary>
        public async ValueTask DisposeAsync()
        {
            await output.CompleteAsync();
            await input.CompleteAsync();
        }
    }
}
