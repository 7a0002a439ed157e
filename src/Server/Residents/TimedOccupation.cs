namespace Server;

/// <summary>Keeps a resident busy for a certain time.</summary>
/// <param name="activity">What the resident is doing, such as "看烟花" ("watching the fireworks"), for players who ask.</param>
internal sealed class TimedOccupation(ServerClock clock, TimeSpan duration, string activity) : IOccupation
{
    private readonly DateTimeOffset end = clock.Now + duration;

    public string Activity => activity;

    public bool Occupies(Resident resident) => clock.Now < end;
}
