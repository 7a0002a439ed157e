namespace Server;

/// <summary>Something that is over after a while.</summary>
internal sealed class Moment(ServerClock clock, TimeSpan length) : IOccupation
{
    private readonly DateTimeOffset end = clock.Now + length;

    public bool Keeps(Resident resident) => clock.Now < end;
}
