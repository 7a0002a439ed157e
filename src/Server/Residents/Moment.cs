namespace Server;

/// <summary>Something that is over after a while.</summary>
/// <param name="deed">What it is, as residents tell of it.</param>
internal sealed class Moment(ServerClock clock, TimeSpan length, string deed) : IOccupation
{
    private readonly DateTimeOffset end = clock.Now + length;

    public string Deed => deed;

    public bool Keeps(Resident resident) => clock.Now < end;
}
