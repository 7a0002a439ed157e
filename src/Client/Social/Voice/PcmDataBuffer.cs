using System.Collections.Concurrent;
using System.Runtime.InteropServices;

namespace Client;

/// <summary>
/// Passes sound from the microphone's thread to another thread. A full buffer drops the oldest sound, so that writing never blocks.
/// </summary>
public sealed class PcmDataBuffer
{
    public const int QueueMax = 250;
    public const int ShortLen = 1280;

    private readonly BlockingCollection<short[]> queue = new(QueueMax);
    private readonly Lock writing = new();
    private short[] curBuf = new short[ShortLen];
    private int curBufLeft = ShortLen;

    /// <summary>Adds samples. The reader receives them in blocks.</summary>
    public void write(ReadOnlySpan<byte> bytes)
    {
        var samples = MemoryMarshal.Cast<byte, short>(bytes);
        lock (writing)
        {
            while (!queue.IsAddingCompleted && !samples.IsEmpty)
            {
                if (curBufLeft == 0) EnqueueBlock();
                var count = Math.Min(samples.Length, curBufLeft);
                samples[..count].CopyTo(curBuf.AsSpan(ShortLen - curBufLeft));
                curBufLeft -= count;
                samples = samples[count..];
            }
        }
    }

    /// <summary>Waits for the next block of samples, and returns it. Returns null at the end of the sound.</summary>
    public short[]? read() => queue.TryTake(out var block, Timeout.Infinite) ? block : null;

    /// <summary>Marks the end of the sound. The reader still receives the rest, so that the last word isn't cut off.</summary>
    public void Quit()
    {
        lock (writing)
        {
            if (queue.IsAddingCompleted) return;
            Array.Resize(ref curBuf, ShortLen - curBufLeft);
            if (curBuf.Length > 0) EnqueueBlock();
            queue.CompleteAdding();
        }
    }

    private void EnqueueBlock()
    {
        while (!queue.TryAdd(curBuf)) queue.TryTake(out _);
        (curBuf, curBufLeft) = (new short[ShortLen], ShortLen);
    }
}
