using System.Collections.Concurrent;

namespace Client;

public sealed partial class RtcManager
{
    private readonly ConcurrentQueue<short[]> recorded = [];
    private volatile Action<short[]>? recorder;

    /// <summary>
    /// Starts or stops recording the player's voice, even outside voice rooms. Returns false if there is no sound device.
    /// </summary>
    /// <param name="listener">Receives the sound. Null stops the recording.</param>
    public bool TryRecordVoice(Action<short[]>? listener)
    {
        recorder = listener;
        recorded.Clear();
        UpdateMicrophone();
        return device is not null;
    }

    private void StoreRecordedFrame()
    {
        if (recorder is not null) recorded.Enqueue([.. frame]);
    }

    private void DeliverRecording()
    {
        while (recorded.TryDequeue(out var said)) recorder?.Invoke(said);
    }
}
