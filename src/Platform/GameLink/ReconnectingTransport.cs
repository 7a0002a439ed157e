using System.Diagnostics;
using System.IO.Pipelines;
using System.Net.Sockets;
using System.Security.Cryptography;
using DefProto;

namespace Platform;

/// <summary>A network connection to a server that reconnects by itself when it breaks. No data is lost.</summary>
internal sealed class ReconnectingTransport : ITransport
{
    private static readonly TimeSpan LongestDialling = TimeSpan.FromSeconds(4);
    private static readonly TimeSpan LongestGoodbye = TimeSpan.FromSeconds(1);

    /// <summary>
    /// The longest random pause between two attempts to reconnect. It is short, because a player may have just woken up their computer.
    /// </summary>
    private static readonly TimeSpan LongestPause = TimeSpan.FromSeconds(5);

    /// <summary>Number of attempts to connect before the client gives up, if the server has never answered.</summary>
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

    /// <param name="dial">Opens another network connection to the server.</param>
    /// <param name="first">The first network connection, which is already open.</param>
    public ReconnectingTransport(Func<CancellationToken, Task<Stream>> dial, TimeSpan patience, Stream first)
    {
        (this.dial, this.patience) = (dial, patience);
        (carrier, carrying) = GoOn(first);
        Over = Task.Run(Keep);
    }

    /// <summary>Whether the client or the server has closed the connection for good. A network failure doesn't end it.</summary>
    private bool IsOver =>
        end.IsCancellationRequested || carrying.IsCompletedSuccessfully || carrying.Exception?.InnerException is InvalidDataException;

    /// <summary>Whether the latest attempt to reconnect may still succeed.</summary>
    private bool IsComing => Stopwatch.GetElapsedTime(dialled) is var passed && passed < LongestDialling && passed < line.Silence;

    public PipeReader Input => line.Input;

    public PipeWriter Output => line.Output;

    public TimeSpan Silence => line.Silence;

    /// <summary>Completes when the server has answered for the first time.</summary>
    public Task Answered => answered.Task;

    /// <summary>Completes when the connection has ended for good.</summary>
    public Task Over { get; }

    /// <summary>Tells the server that the client is leaving. Otherwise, the server would wait for it to reconnect.</summary>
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
            // Pause before the next attempt. The pauses become longer and less regular, because a busy server can't handle all its clients
            // at once.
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
                // The server has stopped, because its computer refuses the connection.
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
