using System.Buffers;
using System.Buffers.Binary;
using System.Diagnostics;
using System.IO.Pipelines;

namespace DefProto;

/// <summary>
/// One end of a connection that survives network failures. Data is kept until the other end has confirmed it, and sent again if the network
/// connection has to be replaced.
/// </summary>
/// <param name="mostAhead">How many bytes may wait at this end before the writer has to pause, or 0 for any number.</param>
/// <param name="answers">Whether to reply to each confirmation, so that the other end knows that the network still works.</param>
/// <param name="memory">The memory for waiting data. Programs with many connections use a shared pool.</param>
public sealed class ResumableTransport(int mostAhead, bool answers, MemoryPool<byte>? memory = null) : IDuplexPipe
{
    private const int HeadSize = sizeof(int);

    /// <summary>Sent instead of a length. The number of bytes that have arrived follows.</summary>
    private const int Confirmation = -1;
    private const int ConfirmationSize = HeadSize + sizeof(long);

    /// <summary>
    /// Sent instead of a length, when an end closes the connection. If it is missing at the end of the data, the network connection broke.
    /// </summary>
    private const int Goodbye = -2;
    private const int ConfirmAfter = 16 << 10;

    /// <summary>
    /// The maximum number of unconfirmed bytes. Otherwise, a client that never confirms anything could fill the server's memory.
    /// </summary>
    private const int MostUnconfirmed = 4 << 20;

    private readonly Pipe incoming = new(Settings(mostAhead, memory));
    private readonly Pipe outgoing = new(Settings(mostAhead, memory));
    private readonly SemaphoreSlim turn = new(1);
    private readonly Lock changing = new();
    private CancellationTokenSource? current;
    private int latest;
    private bool mustConfirm;
    private volatile bool isLeaving;
    private long received;
    private long confirmed;
    private long dropped;
    private long unconfirmed;
    private long lastHeard = Stopwatch.GetTimestamp();

    public PipeReader Input => incoming.Reader;

    public PipeWriter Output => outgoing.Writer;

    /// <summary>How long nothing has arrived from the other end.</summary>
    public TimeSpan Silence => Stopwatch.GetElapsedTime(Interlocked.Read(ref lastHeard));

    /// <summary>The number of bytes that are kept because the other end hasn't confirmed them yet.</summary>
    public long Unconfirmed => Interlocked.Read(ref unconfirmed);

    /// <summary>Continues over a new network connection, which replaces the previous one.</summary>
    /// <param name="greet">Tells the other end how many bytes have arrived here, and returns how many have arrived there.</param>
    /// <param name="number">The number of the attempt to connect. A network connection that arrives after a later one is ignored.</param>
    /// <returns>True if both ends have closed the connection. False if another network connection has replaced this one.</returns>
    /// <exception cref="InvalidDataException">The other end doesn't know this connection, or has sent invalid data.</exception>
    /// <exception cref="Exception">The network connection broke, and there is no new one yet.</exception>
    public async Task<bool> Carry(IDuplexPipe carrier, Func<long, Task<long>> greet, int number = 0)
    {
        using var own = new CancellationTokenSource();
        var cancel = own.Token;
        CancellationTokenSource? before;
        lock (changing)
        {
            if (number < latest) return false;
            latest = number;
            before = Interlocked.Exchange(ref current, own);
        }
        Cancel(before);
        await turn.WaitAsync(CancellationToken.None).ConfigureAwait(false);
        try
        {
            if (cancel.IsCancellationRequested) return false;
            var sent = await greet(received).WaitAsync(cancel).ConfigureAwait(false);
            Confirm(sent);
            Interlocked.Exchange(ref lastHeard, Stopwatch.GetTimestamp());
            // Send lost data again at once, even if there is nothing new to send.
            outgoing.Reader.CancelPendingRead();
            var sending = Send(carrier.Output, sent, cancel);
            var receiving = Receive(carrier.Input, cancel);
            var first = await Task.WhenAny(sending, receiving).ConfigureAwait(false);
            // One end may finish sending before the other, so only stop the other direction after an error.
            if (!first.IsCompletedSuccessfully) Cancel(own);
            var second = first == sending ? receiving : sending;
            await second.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            await first.ConfigureAwait(false);
            await second.ConfigureAwait(false);
            return true;
        }
        catch (Exception) when (Volatile.Read(ref current) != own)
        {
            return false;
        }
        finally
        {
            turn.Release();
        }
    }

    /// <summary>Sends a confirmation, which also shows the other end that the network still works.</summary>
    public void Beat()
    {
        mustConfirm = true;
        outgoing.Reader.CancelPendingRead();
    }

    /// <summary>Closes the connection after all data so far has been sent. Data that is written later is lost.</summary>
    public void HangUp()
    {
        isLeaving = true;
        outgoing.Reader.CancelPendingRead();
    }

    /// <summary>Ends the connection at once. Data that has already arrived can still be read.</summary>
    public async Task End()
    {
        Cancel(Interlocked.Exchange(ref current, null));
        await turn.WaitAsync().ConfigureAwait(false);
        await incoming.Writer.CompleteAsync().ConfigureAwait(false);
        await outgoing.Reader.CompleteAsync().ConfigureAwait(false);
        turn.Release();
    }

    /// <summary>
    /// Data is handled on the thread that has written it, because switching to another thread would take longer than the work itself.
    /// </summary>
    private static PipeOptions Settings(int mostAhead, MemoryPool<byte>? memory) => new(
        memory,
        readerScheduler: PipeScheduler.Inline,
        pauseWriterThreshold: mostAhead,
        resumeWriterThreshold: mostAhead / 2,
        useSynchronizationContext: false);

    private static void Cancel(CancellationTokenSource? carrier)
    {
        try
        {
            carrier?.Cancel();
        }
        catch (ObjectDisposedException)
        {
            // The network connection has already ended.
        }
    }

    private void Confirm(long count)
    {
        if (count < Interlocked.Read(ref confirmed)) throw new InvalidDataException("The other end has less than before.");
        Interlocked.Exchange(ref confirmed, count);
    }

    /// <param name="sent">How many bytes the other end has received so far, over all network connections.</param>
    private async Task Send(PipeWriter carrier, long sent, CancellationToken cancel)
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
                if (kept.Length > MostUnconfirmed) throw new InvalidDataException("The other end confirms nothing.");
                var fresh = kept.Slice(sent - arrived);
                if (mustConfirm)
                {
                    mustConfirm = false;
                    WriteConfirmation(carrier);
                }
                if (!fresh.IsEmpty)
                {
                    BinaryPrimitives.WriteInt32LittleEndian(carrier.GetSpan(HeadSize), (int)fresh.Length);
                    carrier.Advance(HeadSize);
                    foreach (var part in fresh) carrier.Write(part.Span);
                    sent += fresh.Length;
                }
                var isLast = read.IsCompleted || isLeaving;
                if (isLast)
                {
                    BinaryPrimitives.WriteInt32LittleEndian(carrier.GetSpan(HeadSize), Goodbye);
                    carrier.Advance(HeadSize);
                }
                var flush = await carrier.FlushAsync(cancel).ConfigureAwait(false);
                if (flush.IsCompleted) throw new EndOfStreamException();
                if (isLast) return;
            }
            finally
            {
                outgoing.Reader.AdvanceTo(kept.Start, kept.End);
            }
        }
    }

    private void WriteConfirmation(PipeWriter carrier)
    {
        var span = carrier.GetSpan(ConfirmationSize);
        BinaryPrimitives.WriteInt32LittleEndian(span, Confirmation);
        BinaryPrimitives.WriteInt64LittleEndian(span[HeadSize..], Interlocked.Read(ref received));
        carrier.Advance(ConfirmationSize);
    }

    private async Task Receive(PipeReader carrier, CancellationToken cancel)
    {
        var told = received;
        var left = 0;
        // Deliver data from the previous network connection, which may have broken before the data reached the reader.
        await incoming.Writer.FlushAsync(cancel).ConfigureAwait(false);
        while (true)
        {
            var read = await carrier.ReadAsync(cancel).ConfigureAwait(false);
            Interlocked.Exchange(ref lastHeard, Stopwatch.GetTimestamp());
            var buffer = read.Buffer;
            while (left > 0 ? !buffer.IsEmpty : TryReadHead(ref buffer, out left))
            {
                var part = buffer.Slice(0, Math.Min(left, buffer.Length));
                foreach (var bytes in part) incoming.Writer.Write(bytes.Span);
                buffer = buffer.Slice(part.End);
                left -= (int)part.Length;
                Interlocked.Add(ref received, part.Length);
            }
            carrier.AdvanceTo(buffer.Start, buffer.End);
            if (received - told >= ConfirmAfter)
            {
                told = received;
                Beat();
            }
            var flush = await incoming.Writer.FlushAsync(cancel).ConfigureAwait(false);
            if (left == Goodbye) await incoming.Writer.CompleteAsync().ConfigureAwait(false);
            if (left == Goodbye || flush.IsCompleted) return;
            if (read.IsCompleted) throw new EndOfStreamException();
        }
    }

    /// <summary>Reads the length of the next data, if it has arrived. Confirmations are handled at once.</summary>
    /// <param name="length">The number of bytes that follow, or <see cref="Goodbye"/>.</param>
    private bool TryReadHead(ref ReadOnlySequence<byte> buffer, out int length)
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
        Confirm(BinaryPrimitives.ReadInt64LittleEndian(head[HeadSize..]));
        if (answers) Beat();
        return true;
    }
}
