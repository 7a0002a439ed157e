using System.Collections.Concurrent;
using System.Runtime.InteropServices;

namespace Client;

/// <summary>
/// Passes sound from the microphone's thread to a reader on another thread. Writing never blocks, because the oldest sound is dropped when
/// the buffer is full.
/// </summary>
public sealed class PcmDataBuffer
{
    public const int QueueMax = 250;
    public const int ShortLen = 1280;

    private readonly BlockingCollection<short[]> queue = new(QueueMax);
    private readonly Lock writing = new();
    private short[] curBuf = new short[ShortLen];
    private int curBufLeft = ShortLen;

    /// <summary>Adds sound to the buffer. The reader receives a full block when the next samples are added.</summary>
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

    /// <summary>Waits for the next block of samples and returns it. Returns null if the buffer has ended.</summary>
    public short[]? read() => queue.TryTake(out var block, Timeout.Infinite) ? block : null;

    /// <summary>
    /// Ends the buffer. The reader still receives everything that was added before, because it may contain the end of a word.
    /// </summary>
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
