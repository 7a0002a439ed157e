/*
 * Wraps another ILineMaker and puts a pipe in front of each direction of its lines. Carry reads a
 * piece, works out when it is due and starts a Deliver that waits on the given clock, so a test's
 * simulated time decides when it arrives. Both directions share the random numbers and the end of
 * a cut.
 */
using System.IO.Pipelines;
using Platform;

namespace Client.Tests;

/// <summary>Opens lines that carry everything later than it was sent, sometimes much later, but in order.</summary>
public sealed class SlowLineMaker(ILineMaker lines, TimeProvider clock, double delay, double jitter) : ILineMaker
{
    /// <summary>
    /// A threshold of 0 means that writers are never held back, and inline schedulers continue at
    /// once on the calling thread.
    /// </summary>
    private static readonly PipeOptions Inline = new(
        readerScheduler: PipeScheduler.Inline, writerScheduler: PipeScheduler.Inline, pauseWriterThreshold: 0,
        useSynchronizationContext: false);

    /// <summary>
    /// The fixed seed gives the same series of delays in each run.
    /// </summary>
    private readonly Random random = new(1);
    private DateTimeOffset gapEnd;

    /// <summary>For so long nothing gets through.</summary>
    public void Cut(double seconds) => gapEnd = clock.GetUtcNow().AddSeconds(seconds);

    public async Task<ILine> Open(string host, int port, CancellationToken cancel)
    {
        var line = await lines.Open(host, port, cancel);
        var toServer = new Pipe(Inline);
        var toClient = new Pipe(Inline);
        _ = Carry(toServer.Reader, line.Output);
        _ = Carry(line.Input, toClient.Writer);
        return new End(line, toClient.Reader, toServer.Writer);
    }

    private async Task Carry(PipeReader from, PipeWriter to)
    {
        var last = clock.GetUtcNow();
        var before = Task.CompletedTask;
        while (true)
        {
            var read = await from.ReadAsync();
            var bytes = System.Buffers.BuffersExtensions.ToArray(read.Buffer);
            from.AdvanceTo(read.Buffer.End);
            var due = clock.GetUtcNow().AddSeconds(delay + jitter * random.NextDouble());
            // Whatever falls into a cut is held until its end, not lost.
            if (due < gapEnd) due = gapEnd;
            // Keeps the order: if the last piece is due at 5.0 s and this one at 4.9 s, it moves
            // to one tick after 5.0 s.
            last = due > last ? due : last.AddTicks(1);
            // Not awaited, so later pieces are read while earlier ones are still waiting.
            before = Deliver(before, last - clock.GetUtcNow(), bytes, read.IsCompleted, to);
            if (read.IsCompleted) return;
        }
    }

    /// <param name="before">The delivery before this one. Waits are cut to whole milliseconds, so two may end at once.</param>
    private async Task Deliver(Task before, TimeSpan wait, byte[] bytes, bool isLast, PipeWriter to)
    {
        await Task.Delay(wait, clock);
        await before;
        if (bytes.Length > 0) await to.WriteAsync(bytes);
        if (isLast) await to.CompleteAsync();
    }

    private sealed class End(ILine line, PipeReader input, PipeWriter output) : ILine
    {
        public PipeReader Input => input;

        public PipeWriter Output => output;

        public async ValueTask DisposeAsync()
        {
            await output.CompleteAsync();
            await input.CompleteAsync();
            await line.DisposeAsync();
        }
    }
}
