using System.Buffers;
using System.Buffers.Binary;
using System.Diagnostics;
using System.IO.Pipelines;

namespace DefProto;

/// <summary>
/// One end of a line that a gap in the network does not tear. What it says goes over a carrier, the connection that there is
/// just now; what the other end has not confirmed is kept, and said again over the next one.
/// </summary>
/// <param name="mostAhead">How many bytes may wait in here before the writer has to; 0 for any number.</param>
/// <param name="answers">It confirms whenever the other end does, which so learns that it is heard.</param>
/// <param name="memory">Where what waits and what is kept lies, for whoever has many lines.</param>
public sealed class ResumableTransport(int mostAhead, bool answers, MemoryPool<byte>? memory = null) : IDuplexPipe
{
    private const int HeadSize = sizeof(int);

    /// <summary>In place of a length: how much has arrived follows.</summary>
    private const int Confirmation = -1;
    private const int ConfirmationSize = HeadSize + sizeof(long);

    /// <summary>In place of a length: nothing follows. A carrier that ends without it is torn.</summary>
    private const int Goodbye = -2;
    private const int ConfirmAfter = 16 << 10;

    /// <summary>Nobody may have so much kept for them by confirming nothing.</summary>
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

    /// <summary>How long nothing has come from the other end.</summary>
    public TimeSpan Silence => Stopwatch.GetElapsedTime(Interlocked.Read(ref lastHeard));

    /// <summary>How many bytes are kept because the other end has not confirmed them.</summary>
    public long Unconfirmed => Interlocked.Read(ref unconfirmed);

    /// <summary>Goes on over a new carrier, in place of the one before.</summary>
    /// <param name="greet">Tells the other end how much has arrived here, and learns how much has there.</param>
    /// <param name="number">Later carriers have higher ones. One that comes behind a later one does not take over.</param>
    /// <returns>Whether both ends have said goodbye. Otherwise another carrier has taken over.</returns>
    /// <exception cref="InvalidDataException">The other end does not know this line, or speaks of something else.</exception>
    /// <exception cref="Exception">The carrier is torn, and none has taken over.</exception>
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
            // What was lost on the way goes out again, also when nothing more is said.
            outgoing.Reader.CancelPendingRead();
            var sending = Send(carrier.Output, sent, cancel);
            var receiving = Receive(carrier.Input, cancel);
            var first = await Task.WhenAny(sending, receiving).ConfigureAwait(false);
            // Who has said all goes on listening, and who has heard all may go on speaking.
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

    /// <summary>Lets the other end know that this one is there, and makes it answer.</summary>
    public void Beat()
    {
        mustConfirm = true;
        outgoing.Reader.CancelPendingRead();
    }

    /// <summary>Says goodbye after what was said up to now. Whatever is written later is lost.</summary>
    public void HangUp()
    {
        isLeaving = true;
        outgoing.Reader.CancelPendingRead();
    }

    /// <summary>The line is over: whoever reads it has all that came.</summary>
    public async Task End()
    {
        Cancel(Interlocked.Exchange(ref current, null));
        await turn.WaitAsync().ConfigureAwait(false);
        await incoming.Writer.CompleteAsync().ConfigureAwait(false);
        await outgoing.Reader.CompleteAsync().ConfigureAwait(false);
        turn.Release();
    }

    /// <summary>Whoever has said something carries it on themselves: to wake somebody else for it costs more than the work.</summary>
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
            // It has ended by itself.
        }
    }

    private void Confirm(long count)
    {
        if (count < Interlocked.Read(ref confirmed)) throw new InvalidDataException("The other end has less than before.");
        Interlocked.Exchange(ref confirmed, count);
    }

    /// <param name="sent">How much of all that was ever said the other end has already.</param>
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
        // The carrier before may have been torn between what it brought and whoever reads it.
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

    /// <summary>
    /// Takes the head of what comes next, if all of it is there; what is no more than a confirmation has nothing behind it.
    /// </summary>
    /// <param name="length">How much follows, or <see cref="Goodbye"/>.</param>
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
