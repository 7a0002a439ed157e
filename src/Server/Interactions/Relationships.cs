namespace Server;

/// <summary>Keeps track of how close players are to each other. Seats, teams and lists of friends are arranged by this alone.</summary>
public sealed class Relationships(ParkServer server) : Feature(server)
{
    /// <summary>How long two players belong together after a shared game or an accepted invitation.</summary>
    private static readonly TimeSpan MeetingLifetime = TimeSpan.FromHours(1);

    /// <summary>
    /// Recent meetings between players, by their two uids with the lower one first. AreParted means that one of them has kicked the other.
    /// </summary>
    private readonly Dictionary<(long, long), (Relationship Tie, bool AreParted, DateTimeOffset Time)> meetings = [];

    /// <summary>
    /// Records that two players have played together or accepted an invitation. This also ends their separation after a kick.
    /// </summary>
    public void Strengthen(long first, long second, Relationship relationship)
    {
        var pair = GetPairKey(first, second);
        meetings[pair] = (relationship > FindMeeting(pair).Tie ? relationship : FindMeeting(pair).Tie, false, Server.Clock.Now);
    }

    /// <summary>Records the same relationship for each pair of several players.</summary>
    public void Strengthen(IReadOnlyList<Player> players, Relationship relationship)
    {
        foreach (var (index, first) in players.Index())
            foreach (var second in players.Skip(index + 1)) Strengthen(first.Uid, second.Uid, relationship);
    }

    /// <summary>
    /// Separates two players after one has kicked the other. They aren't brought together again until one accepts the other's invitation.
    /// </summary>
    public void KeepApart(long first, long second)
    {
        var pair = GetPairKey(first, second);
        meetings[pair] = (FindMeeting(pair).Tie, true, Server.Clock.Now);
    }

    /// <summary>Returns whether two players must not be brought together, because one has recently kicked the other.</summary>
    public bool AreKeptApart(Player first, Player second) => FindMeeting(GetPairKey(first.Uid, second.Uid)).AreParted;

    /// <summary>Returns whether two players are friends or a couple. Recent meetings don't count.</summary>
    public bool AreFriends(Player first, Player second) =>
        Server.Get<Friends>().AreFriends(first.Uid, second.Uid) || Server.Get<Couples>().FindPartner(first.Uid)?.Uid == second.Uid;

    public Relationship GetRelationship(Player first, Player second) => RelationshipsOf(first)(second);

    /// <summary>Returns a function that tells how close any other player is to this one.</summary>
    public Func<Player, Relationship> RelationshipsOf(Player player)
    {
        var (blocked, lasting) = (Server.Get<PlayerInteractions>().FindBlockedOrBlocking(player), LastingRelationshipsOf(player));
        return other => blocked.Contains(other.Uid)
            ? Relationship.None : (Relationship)Math.Max((int)lasting(other), (int)FindMeeting(GetPairKey(player.Uid, other.Uid)).Tie);
    }

    /// <summary>
    /// Returns a function that tells whether any other player is this one's friend or partner. Recent meetings don't count.
    /// </summary>
    public Func<Player, Relationship> LastingRelationshipsOf(Player player)
    {
        var (friends, partner) = (Server.Get<Friends>().LoadContacts(player.Uid), Server.Get<Couples>().FindPartner(player.Uid)?.Uid);
        return other => other.Uid == partner ? Relationship.Partners
            : friends.GetValueOrDefault(other.Uid) is { IsFriend: true } ? Relationship.Friends
            : Relationship.None;
    }

    /// <summary>
    /// Divides players into groups whose sizes differ by one at most. Players who belong together share a group if possible.
    /// </summary>
    public List<List<Player>> DivideIntoGroups(IEnumerable<Player> players, int groups)
    {
        var circles = players.Select(player => new List<Player> { player }).ToList();
        var (count, maxSize) = (circles.Count, (circles.Count + groups - 1) / groups);
        var relationships = circles.Select(circle => circle[0]).ToDictionary(player => player, RelationshipsOf);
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
        // Fill each group with whole circles of friends first. Circles that don't fit into any group are split at the end.
        circles = [.. circles.OrderByDescending(circle => circle.Count)];
        var divided = Enumerable.Range(0, groups)
            .Select(number => (Most: (count + groups - 1 - number) / groups, Members: new List<Player>()))
            .ToList();
        foreach (var (size, members) in divided)
        {
            var whole = FindBestFit(size, circles);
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

    /// <summary>Returns the circles of friends that fill a group best, so that as few places as possible stay free.</summary>
    private static List<List<Player>> FindBestFit(int size, List<List<Player>> circles)
    {
        // For each number of players, the circles that add up to it, or null if there are none.
        var combinations = new List<List<Player>>?[size + 1];
        combinations[0] = [];
        foreach (var circle in circles)
            for (var sum = size; sum >= circle.Count; sum--)
                if (combinations[sum - circle.Count] is { } others) combinations[sum] ??= [.. others, circle];
        return combinations.Last(combination => combination is not null)!;
    }

    private static (long, long) GetPairKey(long one, long other) => one < other ? (one, other) : (other, one);

    private (Relationship Tie, bool AreParted) FindMeeting((long, long) pair) =>
        meetings.TryGetValue(pair, out var known) && Server.Clock.Now - known.Time < MeetingLifetime
            ? (known.Tie, known.AreParted) : default;
}
