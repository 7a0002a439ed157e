using System.Diagnostics;
using System.IO.Pipelines;
using System.Net.Sockets;
using System.Security.Cryptography;
using DefProto;

namespace Platform;

/// <summary>A network connection to a server that reconnects by itself when it breaks. No data is lost.</summary>
internal sealed class ReconnectingTransport : ITransport
{
    private static readonly TimeSpan ReconnectTimeout = TimeSpan.FromSeconds(4);
    private static readonly TimeSpan GoodbyeTimeout = TimeSpan.FromSeconds(1);

    /// <summary>
    /// The longest random pause between two attempts to reconnect. It is short, so that the game reconnects soon after the computer wakes
    /// up.
    /// </summary>
    private static readonly TimeSpan MaxRandomPause = TimeSpan.FromSeconds(5);

    /// <summary>Number of attempts to connect before the client gives up, if the server has never answered.</summary>
    private const int MaxUnansweredAttempts = 3;

    private readonly ResumableTransport resumable = new(maxBufferedBytes: 0, repliesToConfirmations: false);
    private readonly Guid key = new(RandomNumberGenerator.GetBytes(16));
    private readonly CancellationTokenSource end = new();
    private readonly Func<CancellationToken, Task<Stream>> connect;
    private readonly TimeSpan maxSilence;
    private readonly TaskCompletionSource answered = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private StreamTransport networkConnection;
    private Task<bool> transfer;
    private long lastAttemptTime;
    private int attempts;

    /// <param name="connect">Opens another network connection to the server.</param>
    /// <param name="first">The first network connection, which is already open.</param>
    public ReconnectingTransport(Func<CancellationToken, Task<Stream>> connect, TimeSpan maxSilence, Stream first)
    {
        (this.connect, this.maxSilence) = (connect, maxSilence);
        (networkConnection, transfer) = ContinueOverStream(first);
        Ended = Task.Run(KeepConnected);
    }

    /// <summary>Whether the client or the server has closed the connection for good. A network failure doesn't end it.</summary>
    private bool HasEnded =>
        end.IsCancellationRequested || transfer.IsCompletedSuccessfully || transfer.Exception?.InnerException is InvalidDataException;

    /// <summary>Whether a recent attempt to reconnect still has no answer.</summary>
    private bool IsAttemptPending =>
        Stopwatch.GetElapsedTime(lastAttemptTime) is var passed && passed < ReconnectTimeout && passed < resumable.Silence;

    public PipeReader Input => resumable.Input;

    public PipeWriter Output => resumable.Output;

    public TimeSpan Silence => resumable.Silence;

    /// <summary>Completes when the server has answered for the first time.</summary>
    public Task FirstAnswer => answered.Task;

    /// <summary>Completes when the connection has ended for good.</summary>
    public Task Ended { get; }

    /// <summary>Tells the server that the client is leaving. Otherwise, the server would wait for it to reconnect.</summary>
    public Task SendGoodbye()
    {
        resumable.CloseAfterSending();
        return Task.WhenAny(transfer, Task.Delay(GoodbyeTimeout));
    }

    public async ValueTask DisposeAsync()
    {
        await SendGoodbye().ConfigureAwait(false);
        await end.CancelAsync().ConfigureAwait(false);
        await Ended.ConfigureAwait(false);
        end.Dispose();
    }

    private async Task KeepConnected()
    {
        while (true)
        {
            while (!transfer.IsCompleted && !end.IsCancellationRequested && (resumable.Silence < maxSilence || IsAttemptPending))
            {
                await Task.WhenAny(transfer, Task.Delay(maxSilence / 3, end.Token)).ConfigureAwait(false);
                resumable.SendConfirmation();
            }
            if (HasEnded || attempts == MaxUnansweredAttempts && transfer.IsCompleted && !FirstAnswer.IsCompleted) break;
            // Pause for a random time, so that clients don't all reconnect to a busy server at once.
            var silence = resumable.Silence / 8;
            var pause = maxSilence / 12 + (silence < MaxRandomPause ? silence : MaxRandomPause) * Random.Shared.NextDouble();
            await Task.Delay(pause, end.Token).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            using var limit = CancellationTokenSource.CreateLinkedTokenSource(end.Token);
            limit.CancelAfter(ReconnectTimeout);
            try
            {
                var stream = await connect(limit.Token).ConfigureAwait(false);
                var (before, over) = (networkConnection, (Task)transfer);
                (networkConnection, transfer) = ContinueOverStream(stream);
                await over.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
                await before.DisposeAsync().ConfigureAwait(false);
            }
            catch (Exception failure)
            {
                // Give up, because a refused connection means that the server has stopped.
                if (transfer.IsCompleted && failure is SocketException { SocketErrorCode: SocketError.ConnectionRefused }) break;
            }
        }
        await resumable.EndAtOnce().ConfigureAwait(false);
        await networkConnection.DisposeAsync().ConfigureAwait(false);
    }

    private (StreamTransport Carrier, Task<bool> Carrying) ContinueOverStream(Stream networkStream)
    {
        var number = attempts++;
        lastAttemptTime = Stopwatch.GetTimestamp();
        var newConnection = new StreamTransport(networkStream);
        return (newConnection, resumable.ContinueOver(newConnection, ExchangeHandshake, number));

        async Task<long> ExchangeHandshake(long received)
        {
            await newConnection.Output.WriteAsync(
                new Handshake(key, number == 0 ? Handshake.Unknown : received, number).ToBytes()).ConfigureAwait(false);
            var answer = await Handshake.ReadAnswer(newConnection.Input, end.Token).ConfigureAwait(false);
            answered.TrySetResult();
            return answer;
        }
    }
}
