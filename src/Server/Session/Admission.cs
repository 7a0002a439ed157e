namespace Server;

/// <summary>
/// Who may come into the park. Whom its host has blocked there stays out until the host lets them in again; and so does, for an evening,
/// whoever comes from the same place and is new since then, as somebody else comes easily. Who was here before notices only when one of
/// these has to be blocked as well.
/// </summary>
public sealed class Admission(ParkServer server) : Feature(server)
{
    private const string Kind = "outside";

    /// <summary>So many of those who wait outside the host finds among their letters.</summary>
    private const int MostWaiting = 20;

    private static readonly TimeSpan Evening = TimeSpan.FromHours(12);
    private static readonly Refusal Blocked = new("OBE-014", "the park's host keeps the player out");

    /// <summary>How often the owner's list of waiting players is renewed. It is complete whenever they open it.</summary>
    private readonly RateLimit<long> knocks = new(server.Clock, TimeSpan.FromSeconds(20), atOnce: 3);

    /// <summary>How often the owner reads that a player from an address waits. Blocked guests could use the name to insult them.</summary>
    private readonly RateLimit<string> notices = new(server.Clock, TimeSpan.FromMinutes(5), atOnce: 3);

    /// <summary>From where everybody has come last, and when.</summary>
    private readonly Dictionary<long, (string Address, DateTimeOffset Time)> origins = [];

    /// <summary>From where those came whom the host has blocked lately, who was the newest player then, and how long that counts.</summary>
    private readonly Dictionary<long, (string Address, long Newest, DateTimeOffset End)> closed = [];

    /// <summary>Whom the host has let in, or has had in the park all along, from wherever they come.</summary>
    private readonly HashSet<long> welcome = [];

    /// <summary>When somebody who is new has come in vain; Unix milliseconds.</summary>
    private readonly Dictionary<long, long> waiting = [];

    private long OwnerUid => Server.Get<ParkOwner>().Uid;

    /// <summary>
    /// A friend of the host's or of their friends, or somebody who has come on several days. All others may be anybody: an account is soon
    /// made, and may be as old as it likes.
    /// </summary>
    internal bool Knows(long uid)
    {
        var (host, books) = (OwnerUid, Server.Get<Friends>());
        var friends = books.BookOf(host);
        return uid == host || Server.Get<ResidentFriends>().IsRegular(uid)
            || books.BookOf(uid).Any(entry => entry.Value.IsFriend && (entry.Key == host || IsFriend(entry.Key)));

        bool IsFriend(long other) =>
            friends.GetValueOrDefault(other) is { IsFriend: true } && !ResidentFriends.IsResident(other) && !books.HasBlocked(host, other);
    }

    /// <summary>Ends the connection of somebody who has to stay out.</summary>
    /// <returns>None when they may come in.</returns>
    internal Refusal? Refuse(Connection connection, Account account)
    {
        var uid = account.Uid;
        if (connection.Address is { } address) origins[uid] = (address, Server.Clock.Now);
        if (uid == OwnerUid) return null;
        if (KeptOut().Contains(uid)) SendAway(connection);
        else if (IsClosedTo(uid, connection.Address)) LetWait(connection, account);
        else return null;
        return Blocked;
    }

    /// <summary>Whoever has been blocked, or let in again, by a player; only the host's word counts here.</summary>
    internal void Judge(Player player, long uid, bool isBlocked)
    {
        if (!Server.Get<ParkOwner>().IsOwner(player) || uid == OwnerUid) return;
        var outside = KeptOut();
        if (isBlocked ? outside.Add(uid) : outside.Remove(uid)) Server.Accounts.Save(OwnerUid, Kind, outside);
        if (isBlocked) Close(uid);
        else Open(uid);
        Server.Get<Residents>().RemoveHidden();
    }

    /// <summary>Those whom a player could let in, and since when they wait for it; 0 for who was blocked.</summary>
    internal Dictionary<long, long> Outside(Player player) => !Server.Get<ParkOwner>().IsOwner(player) ? []
        : KeptOut().Union(waiting.Keys).ToDictionary(uid => uid, uid => waiting.GetValueOrDefault(uid));

    /// <summary>To block somebody elsewhere, or in an earlier version, only silences them.</summary>
    internal HashSet<long> KeptOut() => Server.Accounts.Load<HashSet<long>>(OwnerUid, Kind) ?? [];

    private bool IsClosedTo(long uid, string? address) => !welcome.Contains(uid)
        && closed.Values.Any(one => one.Address == address && one.Newest < uid && Server.Clock.Now < one.End)
        && !Knows(uid);

    private void Close(long uid)
    {
        if (origins.TryGetValue(uid, out var origin))
        {
            // Who has come again as somebody from before may have been many by then: only whom the host has had here goes on coming. Who stood
            // beside whoever was blocked is somebody else, also when they have been away since.
            var isBack = !welcome.Contains(uid)
                && closed.Values.Any(one => one.Address == origin.Address && one.End - Evening < origin.Time && Server.Clock.Now < one.End);
            welcome.UnionWith(Server.Players.Select(player => player.Uid));
            closed[uid] = (origin.Address, isBack ? 0 : Server.Accounts.Newest, Server.Clock.Now + Evening);
        }
        welcome.Remove(uid);
        if (Server.Find(uid) is not { Connection: { } connection } other) return;
        // Nobody waits for them, as for who has lost their line.
        Server.Get<Scenes>().Leave(other);
        Server.Leave(other);
        SendAway(connection);
    }

    private void Open(long uid)
    {
        Server.Get<Friends>().Change(OwnerUid, uid, contact => contact.IsBlocked = false);
        closed.Remove(uid);
        waiting.Remove(uid);
        welcome.Add(uid);
    }

    private void LetWait(Connection connection, Account account)
    {
        var name = account.User.NickName;
        waiting[account.Uid] = Server.Clock.Date.ToUnixTimeMilliseconds();
        if (waiting.Count > MostWaiting) waiting.Remove(waiting.MinBy(one => one.Value).Key);
        ParkServer.End(
            connection,
            "乐园主人前不久拉黑了一个和你用同一网络的人，新朋友要TA放行才能进。\n"
                + $"请告诉TA：点💌，找到“{name}”，点旁边的“⋯”，再点“让TA进来”。\n然后你点“重新进入”");
        if (Server.Find(OwnerUid) is not { } host) return;
        if (knocks.TryTake(OwnerUid)) host.Push("im.friend.moved", new DefProto.ImDone());
        if (notices.TryTake(connection.Address!)) Notices.ShowToast(host, $"{name}在门外等你放行：点💌，再点TA旁边的“⋯”");
    }

    private static void SendAway(Connection connection) => ParkServer.End(connection, "乐园主人把你拉黑了，等TA让你进来，你才能再来");
}
