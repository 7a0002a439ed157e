namespace Server;

/// <summary>
/// Counts the strangers from each network address. If there are too many, further ones need the owner's permission to enter the park.
/// </summary>
public sealed class Strangers(ParkServer server) : Feature(server)
{
    /// <summary>Number of further strangers who can enter from a crowded network address when the owner lets in one of them.</summary>
    private const int AdmittedAtOnce = 30;

    /// <summary>How long strangers who have just left still count as present.</summary>
    private static readonly TimeSpan ShortAbsence = TimeSpan.FromMinutes(1);
    private static readonly TimeSpan LongStay = TimeSpan.FromMinutes(10);
    private static readonly TimeSpan MaxAbsenceAfterLongStay = TimeSpan.FromHours(2);

    /// <summary>
    /// The strangers who have entered the park: their network address, when they came, and when they last left. The keys are their uids.
    /// </summary>
    private readonly Dictionary<long, (string Address, DateTimeOffset Arrival, DateTimeOffset Departure)> strangers = [];

    /// <summary>Number of strangers who can enter from a network address in addition to the usual number.</summary>
    private readonly Dictionary<string, int> extraPlaces = [];

    public override void OnLogout(Player player)
    {
        if (strangers.TryGetValue(player.Uid, out var stranger)) strangers[player.Uid] = stranger with { Departure = Server.Clock.Now };
    }

    /// <summary>Returns whether there are so many strangers from an address that further ones need the owner's permission.</summary>
    internal bool IsCrowded(string address) => Count(address) >= GetPlaceCount(address);

    /// <summary>Counts a stranger who wants to enter. Returns false if they need the owner's permission.</summary>
    internal bool TryAdd(long uid, string address)
    {
        var count = Count(address);
        // Returning players can exceed the limit, because others may have taken their places. But there are never more than twice as many
        // strangers as usual, except for those who came first.
        var isBack = strangers.TryGetValue(uid, out var known) && known.Address == address;
        var hasPlace = isBack && (Server.Find(uid) is not null || Server.Clock.Now - known.Departure < ShortAbsence);
        var rivalCount = isBack ? Math.Min(count / 2, CountEarlier(address, known.Arrival)) : count;
        if (!hasPlace && rivalCount >= GetPlaceCount(address)) return false;
        strangers[uid] = (address, isBack ? known.Arrival : Server.Clock.Now, Server.Clock.Now);
        return true;
    }

    /// <summary>Returns when a stranger came to the park, or null for all other players.</summary>
    internal DateTimeOffset? FindArrival(long uid) => strangers.TryGetValue(uid, out var stranger) ? stranger.Arrival : null;

    /// <summary>Lets more strangers from an address enter. Places that were added earlier and are still unused don't add up.</summary>
    internal void AddPlaces(string address)
    {
        RemoveUnusedPlaces(address);
        extraPlaces[address] += AdmittedAtOnce;
    }

    /// <summary>Removes the places that were added for an address and are unused at the moment.</summary>
    internal void RemoveUnusedPlaces(string address) =>
        extraPlaces[address] = Math.Clamp(Count(address) - Server.Options.StrangersPerAddress, 0, extraPlaces.GetValueOrDefault(address));

    /// <summary>Returns how many strangers from an address are in the park or have left it for a moment.</summary>
    private int Count(string address)
    {
        foreach (var (uid, stranger) in strangers)
            if (Server.Clock.Now - stranger.Departure > GetMaxAbsence(stranger) && Server.Find(uid) is null) strangers.Remove(uid);
        return strangers.Count(entry => entry.Value.Address == address
            && (Server.Find(entry.Key)?.IsStranger ?? Server.Clock.Now - entry.Value.Departure < ShortAbsence));
    }

    /// <summary>
    /// Returns how many strangers from an address have come before a certain time. Absent ones count, too. Otherwise, any number of guests
    /// could come back if the last ones returned first.
    /// </summary>
    private int CountEarlier(string address, DateTimeOffset arrival) =>
        strangers.Values.Count(stranger => stranger.Address == address && stranger.Arrival < arrival);

    private int GetPlaceCount(string address) => Server.Options.StrangersPerAddress + extraPlaces.GetValueOrDefault(address);

    /// <summary>
    /// Returns how long a stranger can be away before they count as new. This is as long as they have stayed, or two hours after a long
    /// stay.
    /// </summary>
    private static TimeSpan GetMaxAbsence((string Address, DateTimeOffset Arrival, DateTimeOffset Departure) stranger)
    {
        var stay = stranger.Departure - stranger.Arrival;
        return stay >= LongStay ? MaxAbsenceAfterLongStay : stay > ShortAbsence ? stay : ShortAbsence;
    }
}
