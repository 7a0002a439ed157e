using System.Collections.Concurrent;

namespace Client;

public sealed partial class RtcManager
{
    private readonly ConcurrentQueue<short[]> recorded = [];
    private volatile Action<short[]>? recorder;

    /// <summary>Has somebody hear what the user says, in whatever room they are; none ends it.</summary>
    /// <returns>False when there is no microphone.</returns>
    public bool Record(Action<short[]>? listener)
    {
        recorder = listener;
        recorded.Clear();
        UseMicrophone();
        return device is not null;
    }

    private void Record()
    {
        if (recorder is not null) recorded.Enqueue([.. frame]);
    }

    private void TellRecorder()
    {
        while (recorded.TryDequeue(out var said)) recorder?.Invoke(said);
    }
}
