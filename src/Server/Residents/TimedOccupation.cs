namespace Server;

/// <summary>Something that is over after a while.</summary>
/// <param name="deed">What it is, as residents tell of it.</param>
internal sealed class TimedOccupation(ServerClock clock, TimeSpan length, string deed) : IOccupation
{
    private readonly DateTimeOffset end = clock.Now + length;

    public string Deed => deed;

    public bool Occupies(Resident resident) => clock.Now < end;
}
