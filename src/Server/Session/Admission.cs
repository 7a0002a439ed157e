namespace Server;

/// <summary>
/// Who may come into the park. Whom its host has blocked stays out until the host lets them in again; and so does whoever comes from there
/// and is new, as somebody else comes easily. Whom the park knows never notices.
/// </summary>
public sealed class Admission(ParkServer server) : Feature(server)
{
    /// <summary>So many of those who wait outside the host finds among their letters.</summary>
    private const int MostWaiting = 100;

    private static readonly TimeSpan Evening = TimeSpan.FromHours(12);
    private static readonly Refusal Blocked = new("OBE-014", "the park's host keeps the player out");

    /// <summary>Where somebody has come from who has to stay out, and who that was.</summary>
    private readonly Dictionary<string, long> closed = [];

    /// <summary>Who may come from there as well: they were in the park by then, or the host has let them in.</summary>
    private readonly HashSet<long> welcome = [];

    /// <summary>Who has come from there in vain, the last one at the end.</summary>
    private readonly List<long> waiting = [];

    private long Host => Server.Get<Hosts>().Uid;

    /// <summary>
    /// A friend of the host's or of their friends, or somebody who has come on several days. All others may be anybody: an account is soon
    /// made, and may be as old as it likes.
    /// </summary>
    internal bool Knows(long uid)
    {
        var (host, books) = (Host, Server.Get<Friends>());
        var friends = books.BookOf(host);
        return uid == host || Server.Get<PenPals>().IsRegular(uid)
            || books.BookOf(uid).Any(entry => entry.Value.IsFriend && (entry.Key == host || IsFriend(entry.Key)));

        bool IsFriend(long other) =>
            friends.GetValueOrDefault(other) is { IsFriend: true } && !PenPals.IsResident(other) && !IsBlocked(other);
    }

    /// <summary>Ends the connection of somebody who has to stay out.</summary>
    /// <returns>None when they may come in.</returns>
    internal Refusal? Refuse(Connection connection, Account account)
    {
        if (IsBlocked(account.Uid))
        {
            SendAway(connection, account.Uid);
            return Blocked;
        }
        if (connection.Address is not { } address || !closed.ContainsKey(address)) return null;
        if (welcome.Contains(account.Uid) || Knows(account.Uid)) return null;
        waiting.Remove(account.Uid);
        waiting.Add(account.Uid);
        if (waiting.Count > MostWaiting) waiting.RemoveAt(0);
        ParkServer.End(
            connection,
            "乐园主人刚拉黑了一个和你用同一网络的人，新朋友要TA放行才能进。\n"
                + $"请告诉TA：点💌，找到“{account.User.NickName}”，点旁边的“⋯”，再点“让TA进来”");
        return Blocked;
    }

    /// <summary>Whoever has been blocked, or let in again, by a player; only the host's word counts here.</summary>
    internal void Judge(Player player, long uid, bool isBlocked)
    {
        if (!Server.Get<Hosts>().IsHost(player) || uid == Host) return;
        if (!isBlocked)
        {
            Server.Get<Friends>().Change(Host, uid, contact => contact.IsBlocked = false);
            foreach (var (address, _) in closed.Where(entry => entry.Value == uid).ToList()) closed.Remove(address);
            waiting.Remove(uid);
            welcome.Add(uid);
        }
        else if (Server.Find(uid) is { Connection: { } connection } other)
        {
            // Nobody waits for them, as for who has lost their line.
            Server.Get<Scenes>().Leave(other);
            Server.Leave(other);
            SendAway(connection, uid);
        }
        Server.Get<Residents>().GiveWay();
    }

    /// <summary>Those whom a player could let in.</summary>
    internal HashSet<long> Outside(Player player) =>
        Server.Get<Hosts>().IsHost(player) ? [.. Server.Get<Company>().BlockedBy(Host), .. waiting] : [];

    private bool IsBlocked(long uid) => uid != Host && Server.Get<Friends>().HasBlocked(Host, uid);

    private void SendAway(Connection connection, long uid)
    {
        if (connection.Address is { } address && closed.TryAdd(address, uid))
        {
            welcome.UnionWith(Server.Players.Select(player => player.Uid));
            Server.Clock.After(Evening, () => closed.Remove(address));
        }
        ParkServer.End(connection, "乐园主人把你拉黑了，等TA让你进来，你才能再来");
    }
}
