using System.Collections.Concurrent;
using System.Runtime.InteropServices;

namespace Client;

/// <summary>
/// Sound on its way from the microphone's thread, which never waits, to a reader that does. When it is full, the oldest
/// goes.
/// </summary>
public sealed class PcmDataBuffer
{
    public const int QueueMax = 250;
    public const int ShortLen = 1280;

    private readonly BlockingCollection<short[]> queue = new(QueueMax);
    private readonly Lock writing = new();
    private short[] curBuf = new short[ShortLen];
    private int curBufLeft = ShortLen;

    /// <summary>Adds samples. A full block is handed on when the next ones come.</summary>
    public void write(ReadOnlySpan<byte> bytes)
    {
        var samples = MemoryMarshal.Cast<byte, short>(bytes);
        lock (writing)
        {
            while (!queue.IsAddingCompleted && !samples.IsEmpty)
            {
                if (curBufLeft == 0) Push();
                var count = Math.Min(samples.Length, curBufLeft);
                samples[..count].CopyTo(curBuf.AsSpan(ShortLen - curBufLeft));
                curBufLeft -= count;
                samples = samples[count..];
            }
        }
    }

    /// <summary>The next block, as soon as there is one; none after the end.</summary>
    public short[]? read() => queue.TryTake(out var block, Timeout.Infinite) ? block : null;

    /// <summary>Ends it. What was said before is still read: the end of a word may be among it.</summary>
    public void Quit()
    {
        lock (writing)
        {
            if (queue.IsAddingCompleted) return;
            Array.Resize(ref curBuf, ShortLen - curBufLeft);
            if (curBuf.Length > 0) Push();
            queue.CompleteAdding();
        }
    }

    private void Push()
    {
        while (!queue.TryAdd(curBuf)) queue.TryTake(out _);
        (curBuf, curBufLeft) = (new short[ShortLen], ShortLen);
    }
}
