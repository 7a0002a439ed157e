using System.Diagnostics;
using System.IO.Pipelines;
using System.Net.Sockets;
using System.Security.Cryptography;
using DefProto;

namespace Platform;

/// <summary>A line over the network. When nothing comes through for a while, it dials again and goes on where it was.</summary>
internal sealed class ReconnectingTransport : ITransport
{
    private static readonly TimeSpan LongestDialling = TimeSpan.FromSeconds(4);
    private static readonly TimeSpan LongestGoodbye = TimeSpan.FromSeconds(1);

    /// <summary>After a night's sleep a machine has heard nothing for hours, and somebody sits before it again.</summary>
    private static readonly TimeSpan LongestPause = TimeSpan.FromSeconds(5);

    /// <summary>Networks tear a connection now and then, but not so many in a row before the first word.</summary>
    private const int MostUnanswered = 3;

    private readonly ResumableTransport line = new(mostAhead: 0, answers: false);
    private readonly Guid key = new(RandomNumberGenerator.GetBytes(16));
    private readonly CancellationTokenSource end = new();
    private readonly Func<CancellationToken, Task<Stream>> dial;
    private readonly TimeSpan patience;
    private readonly TaskCompletionSource answered = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private StreamTransport carrier;
    private Task<bool> carrying;
    private long dialled;
    private int tries;

    /// <param name="dial">Opens a further connection.</param>
    /// <param name="first">The one that there is already.</param>
    public ReconnectingTransport(Func<CancellationToken, Task<Stream>> dial, TimeSpan patience, Stream first)
    {
        (this.dial, this.patience) = (dial, patience);
        (carrier, carrying) = GoOn(first);
        Over = Task.Run(Keep);
    }

    /// <summary>This end has gone, or the server says that it has: only its own word counts.</summary>
    private bool IsOver =>
        end.IsCancellationRequested || carrying.IsCompletedSuccessfully || carrying.Exception?.InnerException is InvalidDataException;

    /// <summary>Nothing has come over the present carrier yet, and still may.</summary>
    private bool IsComing => Stopwatch.GetElapsedTime(dialled) is var passed && passed < LongestDialling && passed < line.Silence;

    public PipeReader Input => line.Input;

    public PipeWriter Output => line.Output;

    public TimeSpan Silence => line.Silence;

    /// <summary>Done once the server has answered for the first time.</summary>
    public Task Answered => answered.Task;

    /// <summary>Done once nothing is left of the line.</summary>
    public Task Over { get; }

    /// <summary>Tells the server that nobody will come back, for whom it would wait.</summary>
    public Task SayGoodbye()
    {
        line.HangUp();
        return Task.WhenAny(carrying, Task.Delay(LongestGoodbye));
    }

    public async ValueTask DisposeAsync()
    {
        await SayGoodbye().ConfigureAwait(false);
        await end.CancelAsync().ConfigureAwait(false);
        await Over.ConfigureAwait(false);
        end.Dispose();
    }

    private async Task Keep()
    {
        while (true)
        {
            while (!carrying.IsCompleted && !end.IsCancellationRequested && (line.Silence < patience || IsComing))
            {
                await Task.WhenAny(carrying, Task.Delay(patience / 3, end.Token)).ConfigureAwait(false);
                line.Beat();
            }
            if (IsOver || tries == MostUnanswered && carrying.IsCompleted && !Answered.IsCompleted) break;
            // Something on the way may take each try and end it at once; or a server has no time for all who come back, and has
            // less with each try. The longer nothing comes, the longer and the less evenly they wait.
            var silence = line.Silence / 8;
            var pause = patience / 12 + (silence < LongestPause ? silence : LongestPause) * Random.Shared.NextDouble();
            await Task.Delay(pause, end.Token).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            using var limit = CancellationTokenSource.CreateLinkedTokenSource(end.Token);
            limit.CancelAfter(LongestDialling);
            try
            {
                var stream = await dial(limit.Token).ConfigureAwait(false);
                var (before, over) = (carrier, (Task)carrying);
                (carrier, carrying) = GoOn(stream);
                await over.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
                await before.DisposeAsync().ConfigureAwait(false);
            }
            catch (Exception failure)
            {
                // Nobody is there any more.
                if (carrying.IsCompleted && failure is SocketException { SocketErrorCode: SocketError.ConnectionRefused }) break;
            }
        }
        await line.End().ConfigureAwait(false);
        await carrier.DisposeAsync().ConfigureAwait(false);
    }

    private (StreamTransport Carrier, Task<bool> Carrying) GoOn(Stream stream)
    {
        var number = tries++;
        dialled = Stopwatch.GetTimestamp();
        var next = new StreamTransport(stream);
        return (next, line.Carry(next, Greet, number));

        async Task<long> Greet(long received)
        {
            await next.Output.WriteAsync(
                new Handshake(key, number == 0 ? Handshake.Unknown : received, number).ToBytes()).ConfigureAwait(false);
            var answer = await Handshake.ReadAnswer(next.Input, end.Token).ConfigureAwait(false);
            answered.TrySetResult();
            return answer;
        }
    }
}
