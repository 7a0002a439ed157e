namespace Server;

/// <summary>Keeps a resident busy for a certain time.</summary>
/// <param name="deed">What residents say that they are doing, such as "看烟花".</param>
internal sealed class TimedOccupation(ServerClock clock, TimeSpan duration, string deed) : IOccupation
{
    private readonly DateTimeOffset end = clock.Now + duration;

    public string Deed => deed;

    public bool Occupies(Resident resident) => clock.Now < end;
}
