namespace Server;

/// <summary>
/// Who belongs together, whatever they do next. Wherever players are seated, put into teams, called along or listed, it goes by this alone.
/// </summary>
public sealed class Relationships(ParkServer server) : Feature(server)
{
    /// <summary>After that, two who have met by chance are strangers again.</summary>
    private static readonly TimeSpan Evening = TimeSpan.FromHours(1);

    /// <summary>By uids, the lower one first: what has brought two together, whether one has sent the other off since, and when it was.</summary>
    private readonly Dictionary<(long, long), (Relationship Tie, bool AreParted, DateTimeOffset Time)> met = [];

    /// <summary>Two have come together, or have played side by side.</summary>
    public void Strengthen(long one, long other, Relationship relationship)
    {
        var pair = PairOf(one, other);
        met[pair] = (relationship > FindMeeting(pair).Tie ? relationship : FindMeeting(pair).Tie, false, Server.Clock.Now);
    }

    /// <summary>The same for each two of several.</summary>
    public void Strengthen(IReadOnlyList<Player> all, Relationship relationship)
    {
        foreach (var (number, one) in all.Index())
            foreach (var other in all.Skip(number + 1)) Strengthen(one.Uid, other.Uid, relationship);
    }

    /// <summary>One has sent the other off. Whatever they are to each other, they meet again only when one calls and the other says yes.</summary>
    public void KeepApart(long one, long other)
    {
        var pair = PairOf(one, other);
        met[pair] = (FindMeeting(pair).Tie, true, Server.Clock.Now);
    }

    /// <summary>Nobody leads these two to the same place.</summary>
    public bool AreParted(Player one, Player other) => FindMeeting(PairOf(one.Uid, other.Uid)).AreParted;

    /// <summary>They are friends or partners, and not only for this evening.</summary>
    public bool AreFriends(Player one, Player other) =>
        Server.Get<Friends>().AreFriends(one.Uid, other.Uid) || Server.Get<Couples>().FindPartner(one.Uid)?.Uid == other.Uid;

    public Relationship Between(Player one, Player other) => RelationshipsOf(one)(other);

    /// <summary>How close each of the others is to somebody.</summary>
    public Func<Player, Relationship> RelationshipsOf(Player player)
    {
        var (blocked, lasting) = (Server.Get<PlayerInteractions>().BlockedWith(player), LastingTiesOf(player));
        return other => blocked.Contains(other.Uid)
            ? Relationship.None : (Relationship)Math.Max((int)lasting(other), (int)FindMeeting(PairOf(player.Uid, other.Uid)).Tie);
    }

    /// <summary>The same without what has come of this evening.</summary>
    public Func<Player, Relationship> LastingTiesOf(Player player)
    {
        var (friends, partner) = (Server.Get<Friends>().BookOf(player.Uid), Server.Get<Couples>().FindPartner(player.Uid)?.Uid);
        return other => other.Uid == partner ? Relationship.Partners
            : friends.GetValueOrDefault(other.Uid) is { IsFriend: true } ? Relationship.Friends
            : Relationship.None;
    }

    /// <summary>Makes groups of the same size, give or take one, and leaves those beside each other who belong together.</summary>
    public List<List<Player>> Divide(IEnumerable<Player> players, int groups)
    {
        var circles = players.Select(player => new List<Player> { player }).ToList();
        var (count, most) = (circles.Count, (circles.Count + groups - 1) / groups);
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
            if (first == second || first.Count + second.Count > most) continue;
            first.AddRange(second);
            circles.Remove(second);
        }
        // Each group takes the circles that fill it best; those for whom no room is left in one piece come last.
        circles = [.. circles.OrderByDescending(circle => circle.Count)];
        var divided = Enumerable.Range(0, groups).Select(number => (Most: (count + groups - 1 - number) / groups, Members: new List<Player>()))
            .ToList();
        foreach (var (room, members) in divided)
        {
            var whole = Fill(room, circles);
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
        foreach (var pair in met.Keys.Where(pair => FindMeeting(pair) == default).ToList()) met.Remove(pair);
    }

    /// <summary>Those circles that leave the least room free.</summary>
    private static List<List<Player>> Fill(int room, List<List<Player>> circles)
    {
        // By how many players they are together.
        var ways = new List<List<Player>>?[room + 1];
        ways[0] = [];
        foreach (var circle in circles)
            for (var sum = room; sum >= circle.Count; sum--)
                if (ways[sum - circle.Count] is { } others) ways[sum] ??= [.. others, circle];
        return ways.Last(way => way is not null)!;
    }

    private static (long, long) PairOf(long one, long other) => one < other ? (one, other) : (other, one);

    private (Relationship Tie, bool AreParted) FindMeeting((long, long) pair) =>
        met.TryGetValue(pair, out var known) && Server.Clock.Now - known.Time < Evening ? (known.Tie, known.AreParted) : default;
}
