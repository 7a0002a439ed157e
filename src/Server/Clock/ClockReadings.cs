namespace Server;

/// <summary>The times that the park's clock and the system clock showed at the same moment.</summary>
public sealed class ClockReadings
{
    public DateTimeOffset Park;
    public DateTimeOffset Machine;
}
