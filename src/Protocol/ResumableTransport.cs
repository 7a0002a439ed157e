using System.Buffers;
using System.Buffers.Binary;
using System.Diagnostics;
using System.IO.Pipelines;

namespace DefProto;

/// <summary>
/// One end of a connection that survives network failures. It keeps data until the other end has confirmed it, and sends unconfirmed data
/// again over the next network connection.
/// </summary>
/// <param name="maxBufferedBytes">How many bytes may wait at this end before the writer has to pause, or 0 for no limit.</param>
/// <param name="repliesToConfirmations">Whether to reply to confirmations, so that the other end knows that the network still
/// works.</param>
/// <param name="memory">The memory for waiting data. Programs with many connections use a shared pool.</param>
public sealed class ResumableTransport(int maxBufferedBytes, bool repliesToConfirmations, MemoryPool<byte>? memory = null) : IDuplexPipe
{
    private const int HeadSize = sizeof(int);

    /// <summary>Marks a confirmation, which contains the number of bytes that have arrived.</summary>
    private const int Confirmation = -1;
    private const int ConfirmationSize = HeadSize + sizeof(long);

    /// <summary>Tells the other end that the connection was closed on purpose, and not by a network failure.</summary>
    private const int Goodbye = -2;
    private const int ConfirmationInterval = 16 << 10;

    /// <summary>Minimum time between two replies to confirmations. Otherwise, clients could fill the server's upload with them.</summary>
    private static readonly TimeSpan MinReplyInterval = TimeSpan.FromSeconds(1);

    /// <summary>
    /// The maximum number of unconfirmed bytes, so that a client that never confirms anything can't fill the server's memory.
    /// </summary>
    private const int MaxUnconfirmedBytes = 4 << 20;

    private readonly Pipe incoming = new(CreatePipeOptions(maxBufferedBytes, memory));
    private readonly Pipe outgoing = new(CreatePipeOptions(maxBufferedBytes, memory));
    private readonly SemaphoreSlim connectionLock = new(1);
    private readonly Lock changing = new();
    private CancellationTokenSource? currentCancellation;
    private int latestAttempt;
    private bool mustConfirm;
    private bool mustReply;
    private long lastReply;
    private volatile bool isClosing;
    private long received;
    private long confirmed;
    private long dropped;
    private long unconfirmed;
    private long lastHeard = Stopwatch.GetTimestamp();

    public PipeReader Input => incoming.Reader;

    public PipeWriter Output => outgoing.Writer;

    /// <summary>The time since anything last arrived from the other end.</summary>
    public TimeSpan Silence => Stopwatch.GetElapsedTime(Interlocked.Read(ref lastHeard));

    /// <summary>The number of bytes that are kept because the other end hasn't confirmed them yet.</summary>
    public long UnconfirmedBytes => Interlocked.Read(ref unconfirmed);

    /// <summary>
    /// Continues over a new network connection, which replaces the previous one. Returns true when both ends have closed the connection, or
    /// false if another network connection has replaced this one.
    /// </summary>
    /// <param name="exchangeProgress">Tells the other end how many bytes have arrived here, and returns how many have arrived
    /// there.</param>
    /// <param name="attempt">The number of the attempt to connect. Older attempts that arrive late are ignored.</param>
    /// <exception cref="InvalidDataException">Thrown if the other end doesn't know this connection, or has sent invalid data.</exception>
    /// <exception cref="Exception">Thrown if the network connection broke, and there is no new one yet.</exception>
    public async Task<bool> ContinueOver(IDuplexPipe networkConnection, Func<long, Task<long>> exchangeProgress, int attempt = 0)
    {
        using var own = new CancellationTokenSource();
        var cancel = own.Token;
        CancellationTokenSource? previous;
        lock (changing)
        {
            if (attempt < latestAttempt) return false;
            latestAttempt = attempt;
            previous = Interlocked.Exchange(ref currentCancellation, own);
        }
        CancelTransfer(previous);
        await connectionLock.WaitAsync(CancellationToken.None).ConfigureAwait(false);
        try
        {
            if (cancel.IsCancellationRequested) return false;
            var sent = await exchangeProgress(received).WaitAsync(cancel).ConfigureAwait(false);
            SetConfirmedByteCount(sent);
            Interlocked.Exchange(ref lastHeard, Stopwatch.GetTimestamp());
            // Send lost data again at once, even if there is nothing new to send.
            outgoing.Reader.CancelPendingRead();
            var sending = SendData(networkConnection.Output, sent, cancel);
            var receiving = ReceiveData(networkConnection.Input, cancel);
            var first = await Task.WhenAny(sending, receiving).ConfigureAwait(false);
            // Stop the other direction only after an error. If there is none, the other end may still be sending.
            if (!first.IsCompletedSuccessfully) CancelTransfer(own);
            var second = first == sending ? receiving : sending;
            await second.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            await first.ConfigureAwait(false);
            await second.ConfigureAwait(false);
            return true;
        }
        catch (Exception) when (Volatile.Read(ref currentCancellation) != own)
        {
            return false;
        }
        finally
        {
            connectionLock.Release();
        }
    }

    /// <summary>Sends a confirmation, which also shows the other end that the network still works.</summary>
    public void SendConfirmation()
    {
        mustConfirm = true;
        outgoing.Reader.CancelPendingRead();
    }

    /// <summary>Closes the connection after all data so far has been sent. Data that is written later is lost.</summary>
    public void CloseAfterSending()
    {
        isClosing = true;
        outgoing.Reader.CancelPendingRead();
    }

    /// <summary>Ends the connection at once. Data that has already arrived can still be read.</summary>
    public async Task EndAtOnce()
    {
        CancelTransfer(Interlocked.Exchange(ref currentCancellation, null));
        await connectionLock.WaitAsync().ConfigureAwait(false);
        await incoming.Writer.CompleteAsync().ConfigureAwait(false);
        await outgoing.Reader.CompleteAsync().ConfigureAwait(false);
        connectionLock.Release();
    }

    /// <summary>
    /// Creates the options for a pipe. Data is handled on the thread that writes it, because switching threads would take too long.
    /// </summary>
    private static PipeOptions CreatePipeOptions(int maxBufferedBytes, MemoryPool<byte>? memory) => new(
        memory,
        readerScheduler: PipeScheduler.Inline,
        pauseWriterThreshold: maxBufferedBytes,
        resumeWriterThreshold: maxBufferedBytes / 2,
        useSynchronizationContext: false);

    private static void CancelTransfer(CancellationTokenSource? networkConnection)
    {
        try
        {
            networkConnection?.Cancel();
        }
        catch (ObjectDisposedException)
        {
            // The network connection has already ended.
        }
    }

    private void SetConfirmedByteCount(long count)
    {
        if (count < Interlocked.Read(ref confirmed)) throw new InvalidDataException("The other end has less than before.");
        Interlocked.Exchange(ref confirmed, count);
    }

    /// <param name="sent">How many bytes the other end has received so far, over all network connections.</param>
    private async Task SendData(PipeWriter output, long sent, CancellationToken cancel)
    {
        while (true)
        {
            var read = await outgoing.Reader.ReadAsync(cancel).ConfigureAwait(false);
            var kept = read.Buffer;
            try
            {
                var arrived = Interlocked.Read(ref confirmed);
                kept = kept.Slice(arrived - dropped);
                dropped = arrived;
                Interlocked.Exchange(ref unconfirmed, kept.Length);
                if (kept.Length > MaxUnconfirmedBytes) throw new InvalidDataException("The other end confirms nothing.");
                var unsent = kept.Slice(sent - arrived);
                if (mustConfirm)
                {
                    mustConfirm = false;
                    WriteConfirmation(output);
                }
                if (!unsent.IsEmpty)
                {
                    BinaryPrimitives.WriteInt32LittleEndian(output.GetSpan(HeadSize), (int)unsent.Length);
                    output.Advance(HeadSize);
                    foreach (var part in unsent) output.Write(part.Span);
                    sent += unsent.Length;
                }
                var isLast = read.IsCompleted || isClosing;
                if (isLast)
                {
                    BinaryPrimitives.WriteInt32LittleEndian(output.GetSpan(HeadSize), Goodbye);
                    output.Advance(HeadSize);
                }
                var flush = await output.FlushAsync(cancel).ConfigureAwait(false);
                if (flush.IsCompleted) throw new EndOfStreamException();
                if (isLast) return;
            }
            finally
            {
                outgoing.Reader.AdvanceTo(kept.Start, kept.End);
            }
        }
    }

    private void WriteConfirmation(PipeWriter output)
    {
        var span = output.GetSpan(ConfirmationSize);
        BinaryPrimitives.WriteInt32LittleEndian(span, Confirmation);
        BinaryPrimitives.WriteInt64LittleEndian(span[HeadSize..], Interlocked.Read(ref received));
        output.Advance(ConfirmationSize);
    }

    private async Task ReceiveData(PipeReader input, CancellationToken cancel)
    {
        var lastConfirmed = received;
        var remaining = 0;
        // Deliver data from the previous network connection, which may have broken before the data reached the reader.
        await incoming.Writer.FlushAsync(cancel).ConfigureAwait(false);
        while (true)
        {
            var read = await input.ReadAsync(cancel).ConfigureAwait(false);
            Interlocked.Exchange(ref lastHeard, Stopwatch.GetTimestamp());
            var buffer = read.Buffer;
            while (remaining > 0 ? !buffer.IsEmpty : TryReadLength(ref buffer, out remaining))
            {
                var part = buffer.Slice(0, Math.Min(remaining, buffer.Length));
                foreach (var bytes in part) incoming.Writer.Write(bytes.Span);
                buffer = buffer.Slice(part.End);
                remaining -= (int)part.Length;
                Interlocked.Add(ref received, part.Length);
            }
            input.AdvanceTo(buffer.Start, buffer.End);
            if ((mustReply && Stopwatch.GetElapsedTime(lastReply) >= MinReplyInterval) || received - lastConfirmed >= ConfirmationInterval)
            {
                mustReply = false;
                lastReply = Stopwatch.GetTimestamp();
                lastConfirmed = received;
                SendConfirmation();
            }
            var flush = await incoming.Writer.FlushAsync(cancel).ConfigureAwait(false);
            if (remaining == Goodbye) await incoming.Writer.CompleteAsync().ConfigureAwait(false);
            if (remaining == Goodbye || flush.IsCompleted) return;
            if (read.IsCompleted) throw new EndOfStreamException();
        }
    }

    /// <summary>Reads the length of the next block of data, if it has arrived. Confirmations are handled at once.</summary>
    /// <param name="length">The number of bytes that follow, or <see cref="Goodbye"/>.</param>
    private bool TryReadLength(ref ReadOnlySequence<byte> buffer, out int length)
    {
        length = 0;
        Span<byte> head = stackalloc byte[ConfirmationSize];
        if (buffer.Length < HeadSize) return false;
        buffer.Slice(0, HeadSize).CopyTo(head);
        length = BinaryPrimitives.ReadInt32LittleEndian(head);
        if (length is >= 0 or Goodbye)
        {
            buffer = buffer.Slice(HeadSize);
            return length != Goodbye;
        }
        if (length != Confirmation) throw new InvalidDataException("These bytes belong to no line.");
        length = 0;
        if (buffer.Length < ConfirmationSize) return false;
        buffer.Slice(0, ConfirmationSize).CopyTo(head);
        buffer = buffer.Slice(ConfirmationSize);
        SetConfirmedByteCount(BinaryPrimitives.ReadInt64LittleEndian(head[HeadSize..]));
        mustReply = repliesToConfirmations;
        return true;
    }
}
