/*
 * Keeps one line alive over a succession of network streams. The constructor starts Keep in the
 * background, which puts the line on the first stream and dials another when carrying fails or the
 * silence lasts too long. GoOn moves the line to a stream, and HangUp closes older ones once the
 * new greeting is answered. Input and Output belong to the line, so callers keep the same pipes
 * throughout.
 */
using System.IO.Pipelines;
using System.Net.Sockets;
using System.Security.Cryptography;
using DefProto;

namespace Platform;

/// <summary>A line over the network. When nothing comes through for a while, it dials again and goes on where it was.</summary>
internal sealed class DialledLine : ILine
{
    private static readonly TimeSpan LongestDialling = TimeSpan.FromSeconds(4);

    private readonly LastingLine line = new(mostAhead: 0, answers: false);
    private readonly Guid key = new(RandomNumberGenerator.GetBytes(16));
    private readonly CancellationTokenSource end = new();
    private readonly Func<CancellationToken, Task<Stream>> dial;
    private readonly TimeSpan patience;
    private readonly Task keeping;

    /// <summary>All that the line went over since it was last heard. One that is hung up too early would end it.</summary>
    private readonly List<StreamLine> carriers = [];
    private Task<bool> carrying = Task.FromResult(true);

    /// <summary>The server has ended the line.</summary>
    private bool isForgotten;

    private DialledLine(Func<CancellationToken, Task<Stream>> dial, TimeSpan patience, Stream first)
    {
        (this.dial, this.patience) = (dial, patience);
        keeping = Task.Run(() => Keep(first));
    }

    /// <summary>
    /// A carrying task that failed or was cancelled doesn't count as over, because Keep then dials
    /// again.
    /// </summary>
    private bool IsOver => end.IsCancellationRequested || carrying.IsCompletedSuccessfully || isForgotten;

    public PipeReader Input => line.Input;

    public PipeWriter Output => line.Output;

    public static async Task<ILine> Open(Func<CancellationToken, Task<Stream>> dial, TimeSpan patience, CancellationToken cancel) =>
        new DialledLine(dial, patience, await dial(cancel).ConfigureAwait(false));

    public async ValueTask DisposeAsync()
    {
        await end.CancelAsync().ConfigureAwait(false);
        // Keep still uses the token and closes the streams on its way out, so the source is
        // disposed only after it.
        await keeping.ConfigureAwait(false);
        end.Dispose();
    }

    private async Task Keep(Stream first)
    {
        await GoOn(first, isNew: true).ConfigureAwait(false);
        while (!IsOver)
        {
            await Task.WhenAny(carrying, Task.Delay(patience / 3, end.Token)).ConfigureAwait(false);
            line.Beat();
            // With a patience of 9 seconds, the loop wakes every 3 seconds: a silence of 6 seconds
            // goes on waiting, one of 9 dials. A failed carrier leads to dialling at once.
            if (IsOver || (!carrying.IsCompleted && line.Silence < patience)) continue;
            using var limit = CancellationTokenSource.CreateLinkedTokenSource(end.Token);
            limit.CancelAfter(LongestDialling);
            try
            {
                await GoOn(await dial(limit.Token).ConfigureAwait(false), isNew: false).ConfigureAwait(false);
            }
            catch (Exception failure)
            {
                // Nobody is there any more.
                if (carrying.IsCompleted && failure is SocketException { SocketErrorCode: SocketError.ConnectionRefused }) break;
                // Disposal cuts this pause short without an exception, so the loop ends normally
                // and the cleanup below still runs.
                await Task.Delay(patience / 3, end.Token).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            }
        }
        await line.End().ConfigureAwait(false);
        await HangUp(carriers.Count).ConfigureAwait(false);
    }

    private async Task GoOn(Stream stream, bool isNew)
    {
        var carrier = new StreamLine(stream);
        carriers.Add(carrier);
        var greeted = new TaskCompletionSource();
        carrying = line.Carry(carrier, async received =>
        {
            await carrier.Output.WriteAsync(new Greeting(key, isNew ? Greeting.Unknown : received).ToBytes()).ConfigureAwait(false);
            var has = await Greeting.ReadAnswer(carrier.Input, end.Token).ConfigureAwait(false);
            // Set before greeted completes, so that Keep sees it in IsOver when GoOn returns.
            isForgotten = has == Greeting.Unknown;
            greeted.SetResult();
            return has;
        });
        await Task.WhenAny(carrying, greeted.Task, Task.Delay(LongestDialling, end.Token)).ConfigureAwait(false);
        // Without an answer the older streams stay open, and a later GoOn that is answered closes
        // them all, except its own.
        if (greeted.Task.IsCompleted) await HangUp(carriers.Count - 1).ConfigureAwait(false);
    }

    private async Task HangUp(int count)
    {
        foreach (var carrier in carriers.Take(count)) await carrier.DisposeAsync().ConfigureAwait(false);
        carriers.RemoveRange(0, count);
    }
}
