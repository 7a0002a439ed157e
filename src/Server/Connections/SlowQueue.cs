namespace Server;

/// <summary>Lets slow requests run one at a time, with pauses in which other work can run.</summary>
internal sealed class SlowQueue() : FairQueue(maxTurns: 1)
{
    /// <summary>Time spent on requests since the last pause.</summary>
    public TimeSpan WorkTime { get; set; }
}
