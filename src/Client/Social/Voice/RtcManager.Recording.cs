using System.Collections.Concurrent;

namespace Client;

public sealed partial class RtcManager
{
    private readonly ConcurrentQueue<short[]> recorded = [];
    private volatile Action<short[]>? recorder;

    /// <summary>Records the player's voice, whether they are in a voice room or not.</summary>
    /// <param name="listener">Receives the sound. Null ends the recording.</param>
    /// <returns>False if there is no sound device.</returns>
    public bool Record(Action<short[]>? listener)
    {
        recorder = listener;
        recorded.Clear();
        UpdateMicrophone();
        return device is not null;
    }

    private void Record()
    {
        if (recorder is not null) recorded.Enqueue([.. frame]);
    }

    private void DeliverRecording()
    {
        while (recorded.TryDequeue(out var said)) recorder?.Invoke(said);
    }
}
