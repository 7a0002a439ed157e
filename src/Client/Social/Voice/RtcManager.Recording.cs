namespace Client;

public sealed partial class RtcManager
{
    private Action<short[]>? recorder;

    /// <summary>Has somebody hear what the user says, in whatever room they are; none ends it. The frames serve again for the next.</summary>
    /// <returns>False when there is no microphone.</returns>
    public bool Record(Action<short[]>? listener)
    {
        recorder = listener;
        UseMicrophone();
        return device is not null;
    }
}
