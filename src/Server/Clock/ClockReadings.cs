namespace Server;

/// <summary>Readings of the park's clock and the system clock, taken at the same moment.</summary>
public sealed class ClockReadings
{
    public DateTimeOffset Park;
    public DateTimeOffset Machine;
}
