namespace Server;

/// <summary>How the park's clock and the machine's stood at one moment.</summary>
public sealed class ClockHands
{
    public DateTimeOffset Park;
    public DateTimeOffset Machine;
}
