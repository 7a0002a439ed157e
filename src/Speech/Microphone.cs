/*
 * Collects resampled microphone frames until a full block is ready, and keeps the surplus for the
 * next read. Disposing sets an event that makes a waiting read return null, which ends the
 * reader's loop.
 */
using Platform;

namespace Speech;

/// <summary>Provides the sound from the player's microphone to the speech recognition.</summary>
internal sealed class Microphone : IPcmAudioDataSource, IDisposable
{
    private const int BlockLength = 1280;
    private static readonly TimeSpan WaitInterval = TimeSpan.FromMilliseconds(10);

    private readonly IVoiceDevice device;
    private readonly SpeechResampler sampler = new();
    private readonly short[] frame = new short[IVoiceDevice.FrameLength];
    private readonly List<short> samples = [];
    private readonly ManualResetEventSlim closed = new();

    public Microphone(IVoiceDevice device)
    {
        this.device = device;
        device.SetMicrophone(true);
    }

    public short[]? Read()
    {
        while (samples.Count < BlockLength)
        {
            // The device is asked before the event is checked, so frames recorded before closing
            // are still delivered. A last incomplete block is not.
            if (device.TryReadRecordedFrame(frame)) samples.AddRange(sampler.Resample(frame));
            else if (closed.Wait(WaitInterval)) return null;
        }
        var block = samples[..BlockLength].ToArray();
        samples.RemoveRange(0, BlockLength);
        return block;
    }

    public void Dispose()
    {
        closed.Set();
        device.SetMicrophone(false);
    }
}
