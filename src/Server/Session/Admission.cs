using DefProto;

namespace Server;

/// <summary>
/// Decides who can enter the park. New players need the owner's permission if many others have come from the same network address, or if
/// the owner has banned one of them in the last 12 hours.
/// </summary>
public sealed class Admission(ParkServer server) : Feature(server)
{
    private const string BannedKind = "outside";
    private const string DecisionsKind = "admission";
    private const string FriendsOnlyText = "乐园主人现在只接待朋友，你要TA放行才能进。";

    /// <summary>Maximum number of players who are waiting for the owner's permission to enter.</summary>
    private const int MaxWaiting = 200;

    /// <summary>
    /// After this many bans, all strangers from the same network address need the owner's permission. Those who are already in the park
    /// have to leave if they probably belong to the banned players.
    /// </summary>
    private const int BansPerAddress = 3;

    /// <summary>Players who arrive within this time probably belong together.</summary>
    private static readonly TimeSpan GroupArrivalTime = TimeSpan.FromSeconds(15);

    /// <summary>How long the owner can still find and ban guests who have left.</summary>
    private static readonly TimeSpan DepartureMemory = TimeSpan.FromMinutes(10);
    private const int MaxListedDepartures = 300;
    private static readonly TimeSpan WaitingPeriod = TimeSpan.FromHours(12);
    private static readonly Refusal Blocked = new("OBE-014", "the park's host keeps the player out");

    /// <summary>Limits how often the owner's client has to reload the list of waiting players.</summary>
    private readonly RateLimit<long> refreshLimit = new(server.Clock, TimeSpan.FromSeconds(20), atOnce: 3);

    /// <summary>Limits how often the owner sees the names of waiting players, because these could be insults.</summary>
    private readonly RateLimit<string> noticeLimit = new(server.Clock, TimeSpan.FromMinutes(5), atOnce: 3);

    /// <summary>The network address and time of each player's last login. The keys are the players' uids.</summary>
    private readonly Dictionary<long, (string Address, DateTimeOffset Time)> lastAddresses = [];

    /// <summary>
    /// The network addresses from which each player has entered, and when they left. Refused logins don't count, because a ban would
    /// otherwise affect the wrong players. The keys are the players' uids.
    /// </summary>
    private readonly Dictionary<long, Dictionary<string, DateTimeOffset>> usedAddresses = [];

    /// <summary>When each guest last left the park. The keys are the guests' uids.</summary>
    private readonly Dictionary<long, DateTimeOffset> departures = [];

    private readonly Decisions decisions = server.Accounts.Load<Decisions>(AccountStore.ParkUid, DecisionsKind) ?? new Decisions();

    /// <summary>When each waiting player first tried to enter, in Unix milliseconds. The keys are the players' uids.</summary>
    private readonly OrderedDictionary<long, long> waitingPlayers = [];

    /// <summary>
    /// Whether everybody except the owner's friends needs permission to be in the park. If the owner doesn't know who disturbs the others,
    /// this sends away everybody who could be the one.
    /// </summary>
    public bool AdmitsOnlyFriends
    {
        get => decisions.AdmitsOnlyFriends;
        set
        {
            decisions.AdmitsOnlyFriends = value;
            if (!value)
            {
                SaveDecisions();
                return;
            }
            var strangers = Server.Players.Where(player => player.Connection?.Address is not null && !IsTrusted(player.Uid)).ToList();
            // Everybody can come back later, even if others from the same address are banned in the meantime.
            decisions.AdmittedPlayers.UnionWith(Server.Players.Select(player => player.Uid));
            decisions.NewestHiddenAuthor = Server.Accounts.NewestUid;
            decisions.KeptAuthors = [.. Server.Players.Except(strangers).Select(player => player.Uid)];
            SaveDecisions();
            foreach (var player in strangers) SendAway(player, FriendsOnlyText);
            Server.Get<Basketball>().UpdateRecords();
        }
    }

    private long OwnerUid => Server.Get<ParkOwner>().Uid;

    private Strangers Strangers => Server.Get<Strangers>();

    /// <summary>Returns whether a player is the owner, their partner, a friend, or was let in by the owner.</summary>
    internal bool IsTrusted(long uid) => uid == OwnerUid || decisions.InvitedPlayers.Contains(uid)
        || Server.Get<Couples>().FindPartner(uid)?.Uid == OwnerUid
        || (Server.Get<Friends>().AreFriends(OwnerUid, uid) && !Server.Get<Friends>().HasBlocked(uid, OwnerUid));

    /// <summary>
    /// Lists everybody whom the owner may want to ban, wherever they are. Guests who have just left are included, because they could
    /// otherwise come back again and again.
    /// </summary>
    [Route("park.guest.list")]
    public SCHouseGuestList ListGuests(Player player, CSHouseGuestList request)
    {
        var reply = new SCHouseGuestList();
        if (!Server.Get<ParkOwner>().IsOwner(player)) return reply;
        foreach (var (uid, time) in departures)
            if (Server.Clock.Now - time > DepartureMemory || Server.Find(uid) is not null) departures.Remove(uid);
        var bannedUids = GetBannedUids();
        var guests = Server.Players.Where(guest => guest != player).Select(guest => guest.Account)
            .Concat(departures.OrderByDescending(entry => entry.Value).Take(MaxListedDepartures)
                .Select(entry => Server.Accounts.FindAccount(entry.Key)).OfType<Account>());
        reply.Guests.Add(guests.Where(guest => !bannedUids.Contains(guest.Uid)).Select(PlayerSummary.FromAccount)
            .Select(guest => new HouseGameUser { Uid = guest.Uid, Nickname = guest.Name, PhotoUrl = $"avatar:{guest.Avatar}" }));
        return reply;
    }

    public override void OnLogout(Player player)
    {
        if (player.Connection?.Address is not { } address) return;
        departures[player.Uid] = Server.Clock.Now;
        if (usedAddresses.TryGetValue(player.Uid, out var used)) used[address] = Server.Clock.Now;
    }

    /// <summary>Disconnects a player who can't enter the park, and returns the reason. Returns null if the player can enter.</summary>
    internal Refusal? CheckEntry(Connection connection, Account account)
    {
        var uid = account.Uid;
        if (connection.Address is { } address) lastAddresses[uid] = (address, Server.Clock.Now);
        if (uid == OwnerUid) return null;
        if (GetBannedUids().Contains(uid)) DisconnectBanned(connection);
        else if (connection.Address is { } origin && CheckPermission(uid, origin) is { } reason)
        {
            AddWaitingPlayer(connection, account, reason);
            if (Server.Find(OwnerUid) is { } owner && noticeLimit.TryUse(origin))
                Notices.ShowToast(owner, $"{account.User.NickName}在门外等你放行：点💌，再点TA旁边的“⋯”");
        }
        else
        {
            waitingPlayers.Remove(uid);
            if (!usedAddresses.TryGetValue(uid, out var used)) usedAddresses[uid] = used = [];
            if (connection.Address is { } entrance) used[entrance] = DateTimeOffset.MaxValue;
            return null;
        }
        return Blocked;
    }

    /// <summary>Bans a player if the owner blocks them, and lifts the ban if the owner unblocks them.</summary>
    internal void OnBlockChanged(Player player, long otherUid, bool isBlocked)
    {
        if (!Server.Get<ParkOwner>().IsOwner(player) || otherUid == OwnerUid) return;
        var bannedUids = GetBannedUids();
        if (isBlocked ? bannedUids.Add(otherUid) : bannedUids.Remove(otherUid)) Server.Accounts.Save(OwnerUid, BannedKind, bannedUids);
        if (isBlocked) BanPlayer(otherUid);
        else AdmitPlayer(otherUid);
        Server.Get<Residents>().RemoveHiddenResidents();
        Server.Get<Basketball>().UpdateRecords();
    }

    /// <summary>
    /// Returns all waiting and banned players. The keys are their uids, and the values show when waiting players first tried to enter.
    /// </summary>
    internal Dictionary<long, long> GetWaitingPlayers(Player player) => !Server.Get<ParkOwner>().IsOwner(player) ? []
        : GetBannedUids().Union(waitingPlayers.Keys).ToDictionary(uid => uid, uid => waitingPlayers.GetValueOrDefault(uid));

    /// <summary>Returns whether a player has tried to enter, and needs the owner's permission.</summary>
    internal bool IsWaiting(long uid) => waitingPlayers.ContainsKey(uid);

    /// <summary>Returns the uids of the players who are banned from this park.</summary>
    internal HashSet<long> GetBannedUids() => Server.Accounts.Load<HashSet<long>>(OwnerUid, BannedKind) ?? [];

    /// <summary>
    /// Returns a function that checks whether a player should see the saved names and texts of others. Those of banned and blocked players
    /// are hidden. After the owner has sent away all strangers, theirs are hidden whenever they aren't here. Otherwise, the owner would
    /// have to ban hundreds of absent guests.
    /// </summary>
    internal Func<IEnumerable<long>, bool> GetAuthorFilter(long readerUid)
    {
        var blockedUids = Server.Get<PlayerInteractions>().FindPlayersBlockedBy(readerUid);
        // Leave out residents, because players who are married to them would be hidden, too.
        var hiddenUids = GetBannedUids().Union(blockedUids).Where(uid => !ResidentFriends.IsResident(uid)).ToHashSet();
        var trustedUids = FindTrustedAuthors();
        return uids => !hiddenUids.Overlaps(uids) && (uids.All(ResidentFriends.IsResident) || uids.Any(IsShown));

        bool IsShown(long uid) => !ResidentFriends.IsResident(uid)
            && (uid > decisions.NewestHiddenAuthor || Server.Find(uid) is not null || decisions.KeptAuthors.Contains(uid)
                || trustedUids.Contains(uid));
    }

    /// <summary>
    /// Returns the uids of the owner, their partner and friends, and players whom the owner has let in by name. Residents are left out,
    /// because strangers can be married to them.
    /// </summary>
    internal HashSet<long> FindTrustedAuthors()
    {
        var friends = Server.Get<Friends>().LoadContacts(OwnerUid).Where(contact => contact.Value.IsFriend).Select(contact => contact.Key);
        var partnerUid = Server.Get<Couples>().FindPartner(OwnerUid)?.Uid ?? 0;
        return
        [
            .. friends.Union(decisions.InvitedPlayers).Append(partnerUid).Append(OwnerUid).Where(uid => !ResidentFriends.IsResident(uid)),
        ];
    }

    /// <summary>Returns why a player needs the owner's permission to enter, or null if they can enter without it.</summary>
    private string? CheckPermission(long uid, string address) =>
        IsTrusted(uid) ? null
        : AdmitsOnlyFriends ? FriendsOnlyText
        : !decisions.AdmittedPlayers.Contains(uid) && HasRecentBan(uid, address) ? "乐园主人前不久拉黑了一个和你用同一网络的人，新朋友要TA放行才能进。"
        : !Strangers.TryAdd(uid, address) ? "这里已经来了很多和你用同一网络的新朋友，再来的要乐园主人放行才能进。"
        : null;

    private bool HasRecentBan(long uid, string address)
    {
        var bans = FindRecentBans(address);
        return bans.Exists(ban => ban.Newest < uid) || bans.Sum(ban => ban.IsReturn ? 2 : 1) >= BansPerAddress;
    }

    private List<Ban> FindRecentBans(string address) =>
        [.. decisions.RecentBans.Values.Where(ban => ban.Addresses.Contains(address) && Server.Clock.Now < ban.End)];

    private void BanPlayer(long uid)
    {
        if (Server.Find(uid) is { Connection: { } connection } player)
        {
            RemoveFromPark(player);
            DisconnectBanned(connection);
        }
        if (usedAddresses.TryGetValue(uid, out var used) && used.Count > 0)
        {
            // Include addresses that the player has just left. Otherwise, guests could come from one and misbehave at another.
            var recent = used.Where(entry => Server.Clock.Now - entry.Value < DepartureMemory).Select(entry => entry.Key).ToHashSet();
            if (recent.Count == 0) recent.Add(used.MaxBy(entry => entry.Value).Key);
            RestrictAddresses(uid, recent, lastAddresses[uid].Time);
        }
        decisions.AdmittedPlayers.Remove(uid);
        decisions.InvitedPlayers.Remove(uid);
        SaveDecisions();
    }

    /// <summary>Lets further strangers from a banned player's addresses wait for the owner's permission.</summary>
    /// <param name="lastLogin">When the banned player last logged in.</param>
    private void RestrictAddresses(long uid, HashSet<string> addresses, DateTimeOffset lastLogin)
    {
        var isBack = !decisions.AdmittedPlayers.Contains(uid)
            && decisions.RecentBans.Values.Any(
                ban => ban.Addresses.Overlaps(addresses) && ban.End - WaitingPeriod < lastLogin && Server.Clock.Now < ban.End);
        foreach (var address in addresses) Strangers.RemoveUnusedPlaces(address);
        // Forget guests of earlier evenings. Otherwise, the owner would have to ban each of them, and there would be more every evening.
        if (decisions.RecentBans.Values.All(ban => ban.End < Server.Clock.Now))
            decisions.AdmittedPlayers.IntersectWith(usedAddresses.Keys);
        decisions.AdmittedPlayers.UnionWith(Server.Players.Select(player => player.Uid));
        decisions.RecentBans[uid] = new Ban
        {
            Addresses = addresses,
            Newest = Server.Accounts.NewestUid,
            IsReturn = isBack,
            Arrival = Strangers.FindArrival(uid) ?? Server.Clock.Now + GroupArrivalTime,
            End = Server.Clock.Now + WaitingPeriod,
        };
        foreach (var address in addresses)
        {
            var bans = FindRecentBans(address);
            if (bans.Count >= BansPerAddress) RemoveCompanions(address, bans);
        }
    }

    /// <summary>
    /// Sends away all strangers from an address who have come at the same time as the banned players, or since the first ban. They need
    /// permission to come back.
    /// </summary>
    private void RemoveCompanions(string address, List<Ban> bans)
    {
        var friendsOfFriends = FindFriendsOfTrustedPlayers();
        var firstBan = bans.Min(ban => ban.End) - WaitingPeriod;
        // Players who are away at the moment need permission, too. Otherwise, they could avoid the ban by leaving for a moment.
        decisions.AdmittedPlayers.RemoveWhere(uid => Server.Find(uid) is null
            && usedAddresses.GetValueOrDefault(uid)?.ContainsKey(address) == true
            && IsCompanion(uid)
            && !friendsOfFriends.Contains(uid));
        foreach (var player in Server.Players.Where(player => player.Connection?.Address == address
            && IsCompanion(player.Uid)
            && !IsTrusted(player.Uid)
            && !friendsOfFriends.Contains(player.Uid)).ToList())
        {
            decisions.AdmittedPlayers.Remove(player.Uid);
            SendAway(player, "乐园主人拉黑了好几个和你用同一网络的人，你要TA放行才能进。");
        }

        bool IsCompanion(long uid) => Strangers.FindArrival(uid) is not { } arrival
            || arrival >= firstBan
            // Only one ban isn't enough, because friends who have agreed on a time also arrive together.
            || bans.Count(ban => (arrival - ban.Arrival).Duration() <= GroupArrivalTime) > 1;
    }

    /// <summary>Returns the uids of all friends of the players whom the owner trusts.</summary>
    private HashSet<long> FindFriendsOfTrustedPlayers()
    {
        var (books, bannedUids, found) = (Server.Get<Friends>(), GetBannedUids(), new HashSet<long>());
        var partnerUid = Server.Get<Couples>().FindPartner(OwnerUid)?.Uid ?? 0;
        foreach (var uid in books.LoadContacts(OwnerUid).Keys.Union(decisions.InvitedPlayers).Append(partnerUid))
        {
            if (ResidentFriends.IsResident(uid) || bannedUids.Contains(uid) || !IsTrusted(uid)) continue;
            var blockedUids = Server.Get<PlayerInteractions>().FindPlayersBlockedBy(uid);
            foreach (var (friendUid, contact) in books.LoadContacts(uid))
                if (contact is { IsFriend: true, IsBlocked: false } && !blockedUids.Contains(friendUid)) found.Add(friendUid);
        }
        return found;
    }

    /// <summary>Removes a player from the park. They can come back with the owner's permission.</summary>
    private void SendAway(Player player, string reason)
    {
        RemoveFromPark(player);
        AddWaitingPlayer(player.Connection!, player.Account, reason);
    }

    private void RemoveFromPark(Player player)
    {
        // Remove the player from the scene first. Otherwise, games would wait for them as if they had lost the connection.
        Server.Get<Scenes>().Leave(player);
        Server.LogOut(player);
    }

    private void AdmitPlayer(long uid)
    {
        Server.Get<Friends>().ChangeContact(OwnerUid, uid, contact => contact.IsBlocked = false);
        decisions.RecentBans.Remove(uid);
        var wasAdmitted = !decisions.AdmittedPlayers.Add(uid);
        decisions.InvitedPlayers.Add(uid);
        SaveDecisions();
        // Ask the owner only once if many friends have the same address, for example behind a tunnel.
        if (waitingPlayers.Remove(uid) && lastAddresses.TryGetValue(uid, out var origin)
            && (wasAdmitted || !HasRecentBan(uid, origin.Address)))
            Strangers.AddPlaces(origin.Address);
    }

    /// <param name="reason">Tells the player why they need the owner's permission.</param>
    private void AddWaitingPlayer(Connection connection, Account account, string reason)
    {
        var name = account.User.NickName;
        // Reserve the name, so that the owner finds only one player with this name on the list.
        Server.Get<PlayerNames>().Keep(account.Uid, name);
        // Keep the time of the first attempt, because a full list drops the oldest one. Otherwise, others could push a friend off the list
        // by trying again and again.
        waitingPlayers.TryAdd(account.Uid, Server.Clock.Date.ToUnixTimeMilliseconds());
        if (waitingPlayers.Count > MaxWaiting) waitingPlayers.Remove(FindLeastImportantWaitingPlayer());
        ParkServer.Disconnect(
            connection,
            $"{reason}\n请告诉TA：点💌，找到“{name}”，点旁边的“⋯”，再点“让TA进来”。\n然后你点“重新进入”");
        if (refreshLimit.TryUse(OwnerUid)) Server.Find(OwnerUid)?.Push("im.friend.moved", new ImDone());
    }

    /// <summary>
    /// Returns the uid of the player who has waited longest, from the address with the most waiting players. Those who have been in the
    /// park stay on the list. Otherwise, guests who log in all the time could push friends off it.
    /// </summary>
    private long FindLeastImportantWaitingPlayer() =>
        waitingPlayers.GroupBy(one => lastAddresses[one.Key].Address).MaxBy(group => group.Count())!
            .MinBy(one => (decisions.AdmittedPlayers.Contains(one.Key), one.Value)).Key;

    private static void DisconnectBanned(Connection connection) => ParkServer.Disconnect(connection, "乐园主人把你拉黑了，等TA让你进来，你才能再来");

    /// <summary>Saves the decisions, because a banned player could otherwise come back after the next start.</summary>
    private void SaveDecisions()
    {
        foreach (var (uid, ban) in decisions.RecentBans)
            if (ban.End < Server.Clock.Now) decisions.RecentBans.Remove(uid);
        Server.Accounts.Save(AccountStore.ParkUid, DecisionsKind, decisions);
    }

    /// <summary>What the owner has decided lately.</summary>
    private sealed class Decisions
    {
        /// <summary>Recent bans. The keys are the uids of the banned players.</summary>
        public Dictionary<long, Ban> RecentBans = [];

        /// <summary>Uids of players who were in the park at a ban, and can come back without the owner's permission.</summary>
        public HashSet<long> AdmittedPlayers = [];

        /// <summary>Uids of players whom the owner has let in by name. They stay when others from the same address have to leave.</summary>
        public HashSet<long> InvitedPlayers = [];

        public bool AdmitsOnlyFriends;

        /// <summary>
        /// The newest uid when the owner last sent away all strangers. The saved names and texts of strangers up to this uid are hidden
        /// while they aren't here, except those of KeptAuthors, who could stay.
        /// </summary>
        public long NewestHiddenAuthor;
        public HashSet<long> KeptAuthors = [];
    }

    /// <summary>A ban that also affects others: until End, players from Addresses with a uid above Newest need permission.</summary>
    private sealed class Ban
    {
        public HashSet<string> Addresses = [];
        public long Newest;

        /// <summary>Whether the player had come back with another account after an earlier ban. Such a ban counts twice.</summary>
        public bool IsReturn;

        /// <summary>When the banned player came to the park.</summary>
        public DateTimeOffset Arrival;
        public DateTimeOffset End;
    }
}
