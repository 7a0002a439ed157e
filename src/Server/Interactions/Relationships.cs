namespace Server;

/// <summary>Keeps track of how well players know each other, so that friends can sit and play together.</summary>
public sealed class Relationships(ParkServer server) : Feature(server)
{
    /// <summary>How long the server remembers that two players have met.</summary>
    private static readonly TimeSpan MeetingLifetime = TimeSpan.FromHours(1);

    /// <summary>Recent meetings, by the uids of the two players. The lower uid comes first.</summary>
    private readonly Dictionary<(long, long), (Relationship Tie, bool AreParted, DateTimeOffset Time)> meetings = [];

    /// <summary>Records that two players have played together, or that one has accepted the other's invitation.</summary>
    public void StrengthenRelationship(long firstUid, long secondUid, Relationship relationship)
    {
        var pair = GetPairKey(firstUid, secondUid);
        meetings[pair] = (relationship > FindMeeting(pair).Tie ? relationship : FindMeeting(pair).Tie, false, Server.Clock.Now);
    }

    /// <summary>Records that all of these players have the same relationship with each other.</summary>
    public void StrengthenRelationship(IReadOnlyList<Player> players, Relationship relationship)
    {
        foreach (var (index, firstUid) in players.Index())
            foreach (var secondUid in players.Skip(index + 1)) StrengthenRelationship(firstUid.Uid, secondUid.Uid, relationship);
    }

    /// <summary>Keeps two players apart for an hour after one has taken away the other's seat in a lobby.</summary>
    public void KeepApart(long firstUid, long secondUid)
    {
        var pair = GetPairKey(firstUid, secondUid);
        meetings[pair] = (FindMeeting(pair).Tie, true, Server.Clock.Now);
    }

    /// <summary>Returns whether two players are kept apart because one has recently taken away the other's seat in a lobby.</summary>
    public bool AreKeptApart(Player first, Player second) => FindMeeting(GetPairKey(first.Uid, second.Uid)).AreParted;

    /// <summary>Returns whether two players are friends or a couple.</summary>
    public bool AreFriends(Player first, Player second) =>
        Server.Get<Friends>().AreFriends(first.Uid, second.Uid) || Server.Get<Couples>().FindPartner(first.Uid)?.Uid == second.Uid;

    public Relationship GetRelationship(Player first, Player second) => GetRelationshipLookup(first)(second);

    /// <summary>Returns a function that looks up the relationship between this player and any other.</summary>
    public Func<Player, Relationship> GetRelationshipLookup(Player player)
    {
        var (blocked, lasting) = (
            Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player), GetLastingRelationshipLookup(player));
        return other => blocked.Contains(other.Uid)
            ? Relationship.None : (Relationship)Math.Max((int)lasting(other), (int)FindMeeting(GetPairKey(player.Uid, other.Uid)).Tie);
    }

    /// <summary>Returns a function that looks up whether someone is this player's friend or partner.</summary>
    public Func<Player, Relationship> GetLastingRelationshipLookup(Player player)
    {
        var (friends, partner) = (Server.Get<Friends>().LoadContacts(player.Uid), Server.Get<Couples>().FindPartner(player.Uid)?.Uid);
        return other => other.Uid == partner ? Relationship.Partners
            : friends.GetValueOrDefault(other.Uid) is { IsFriend: true } ? Relationship.Friends
            : Relationship.None;
    }

    /// <summary>
    /// Divides players into groups whose sizes differ by one at most. Players who know each other share a group if possible.
    /// </summary>
    public List<List<Player>> DivideIntoGroups(IEnumerable<Player> players, int groupCount)
    {
        var circles = players.Select(player => new List<Player> { player }).ToList();
        var (count, maxSize) = (circles.Count, (circles.Count + groupCount - 1) / groupCount);
        var relationships = circles.Select(circle => circle[0]).ToDictionary(player => player, GetRelationshipLookup);
        var pairs =
            from one in relationships.Keys
            from other in relationships.Keys
            where one.Uid < other.Uid && relationships[one](other) > Relationship.None
            orderby relationships[one](other) descending
            select (one, other);
        foreach (var (one, other) in pairs)
        {
            var (first, second) = (circles.Find(circle => circle.Contains(one))!, circles.Find(circle => circle.Contains(other))!);
            if (first == second || first.Count + second.Count > maxSize) continue;
            first.AddRange(second);
            circles.Remove(second);
        }
        // Fill the groups with whole circles of friends first. Circles that don't fit into any group are split at the end.
        circles = [.. circles.OrderByDescending(circle => circle.Count)];
        var divided = Enumerable.Range(0, groupCount)
            .Select(number => (Most: (count + groupCount - 1 - number) / groupCount, Members: new List<Player>()))
            .ToList();
        foreach (var (size, members) in divided)
        {
            var whole = FindBestCircles(size, circles);
            members.AddRange(whole.SelectMany(circle => circle));
            circles.RemoveAll(whole.Contains);
        }
        foreach (var circle in circles)
        {
            foreach (var player in circle)
            {
                divided.Where(group => group.Members.Count < group.Most)
                    .MaxBy(group => (group.Members.Count(circle.Contains), group.Most - group.Members.Count)).Members.Add(player);
            }
        }
        return [.. divided.Select(group => group.Members)];
    }

    public override void OnLogout(Player player)
    {
        foreach (var pair in meetings.Keys.Where(pair => FindMeeting(pair) == default).ToList()) meetings.Remove(pair);
    }

    /// <summary>Returns the circles of friends that fill a group as completely as possible.</summary>
    private static List<List<Player>> FindBestCircles(int groupSize, List<List<Player>> circles)
    {
        // For each number of players, the circles of friends that add up to it, or null if there are none.
        var combinations = new List<List<Player>>?[groupSize + 1];
        combinations[0] = [];
        foreach (var circle in circles)
            for (var sum = groupSize; sum >= circle.Count; sum--)
                if (combinations[sum - circle.Count] is { } others) combinations[sum] ??= [.. others, circle];
        return combinations.Last(combination => combination is not null)!;
    }

    private static (long, long) GetPairKey(long firstUid, long secondUid) =>
        firstUid < secondUid ? (firstUid, secondUid) : (secondUid, firstUid);

    private (Relationship Tie, bool AreParted) FindMeeting((long, long) pair) =>
        meetings.TryGetValue(pair, out var known) && Server.Clock.Now - known.Time < MeetingLifetime
            ? (known.Tie, known.AreParted) : default;
}
