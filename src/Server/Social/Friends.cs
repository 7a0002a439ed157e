using DefProto;

namespace Server;

/// <summary>Who knows whom: friendships, the names that players give their friends, and whom they will hear nothing of.</summary>
public sealed class Friends(ParkServer server) : Feature(server)
{
    private const string Kind = "friends";
    private const int LongestNotes = 24;
    private const int FewPlayers = 12;

    /// <summary>Among more nobody could tell all of them apart anyway.</summary>
    internal const int MostNames = 60;

    /// <summary>So many are asked at once. Whoever else would like to be a friend, as in a class, waits until one is answered.</summary>
    private const int MostAsked = 10;
    private const int MostAsking = 100;

    /// <summary>In place of a scene's uid, for those who live here while the park is closed.</summary>
    private const long Elsewhere = 1;

    private static readonly Refusal Nobody = new("OBE-060", "there is no such person");
    private static readonly Refusal Crowded = new("OBE-067", "too many wait for an answer already");
    private static readonly Refusal BadNotes = new("OBE-019", "uncomfortable content");

    /// <summary>Whoever comes and goes is announced once, and of many who come at once nobody could read all names.</summary>
    private readonly RateLimit<long> announced = new(server.Clock, TimeSpan.FromMinutes(1), atOnce: 1);
    private readonly RateLimit<long> arrivals = new(server.Clock, TimeSpan.FromSeconds(10), atOnce: 8);

    /// <summary>What the friends of those who are here are called, by uids.</summary>
    private readonly Dictionary<long, Dictionary<long, string>> circles = [];

    /// <summary>Who has come in since they logged in.</summary>
    private readonly HashSet<long> arrived = [];

    [Route("game.social.friendList")]
    public SCSocialFriendList List(Player player, CSSocialFriendList request)
    {
        var reply = new SCSocialFriendList();
        var book = BookOf(player.Uid);
        var accounts = request.Accounts.ToHashSet();
        // Who asks for thousands gets no more of them than they know.
        foreach (var (uid, contact) in book)
        {
            if (Find(uid) is not { } person || !accounts.Contains(person.Account)) continue;
            var there = Server.Get<PlayerInteractions>().FindPlayerOrResident(uid);
            reply.FriendsList[person.Account] = new Social.Types.PersonInfo
            {
                Uid = person.Uid,
                Notes = contact.Notes,
                SceneType = there?.Scene?.Type ?? "",
                SceneId = there?.Scene?.Uid ?? (ResidentFriends.IsResident(person.Uid) ? Elsewhere : 0),
            };
        }
        return reply;
    }

    [Route("game.social.friendNotes", RequiresDisk = true)]
    public Answer<SCSocialFriendNotes> Note(Player player, CSSocialFriendNotes request)
    {
        if (Find(request.Account) is not { } person || !AreFriends(player.Uid, person.Uid)) return Nobody;
        var notes = TextFilter.Clean(request.Notes);
        if (notes.Length > LongestNotes || TextFilter.IsForbidden(notes)) return BadNotes;
        Change(player.Uid, person.Uid, contact => contact.Notes = notes);
        return new SCSocialFriendNotes { Account = request.Account, Notes = notes };
    }

    [Route("im.friend.ask", RequiresDisk = true)]
    public Answer<ImFriendAsked> Ask(Player player, ImAskFriend request)
    {
        if (Find(request.Uid) is not { } person || person.Uid == player.Uid) return Nobody;
        var mine = Of(player.Uid, person.Uid);
        if (mine.Asks && !mine.IsFriend) Answer(player, new ImAnswerFriend { Uid = person.Uid, Accepts = true });
        else if (!mine.IsFriend && !HasBlocked(person.Uid, player.Uid) && Invite(player, person) is { } refusal) return refusal;
        return new ImFriendAsked { IsFriend = AreFriends(player.Uid, person.Uid), Account = person.Account };
    }

    [Route("im.friend.answer", RequiresDisk = true)]
    public ImDone Answer(Player player, ImAnswerFriend request)
    {
        if (!Of(player.Uid, request.Uid).Asks) return new ImDone();
        var asking = FindAsking(player.Uid);
        var next = asking.FindIndex(person => person.Uid == request.Uid) < MostAsked ? asking.ElementAtOrDefault(MostAsked) : null;
        if (request.Accepts) Join(player.Uid, request.Uid);
        else
        {
            Change(player.Uid, request.Uid, contact => contact.Asks = false);
            Server.Get<Invitations>().Decline(request.Uid, player.Uid);
        }
        if (next is not null) Tell(player, next);
        return new ImDone();
    }

    [Route("im.friend.block", RequiresDisk = true)]
    public Answer<ImDone> Block(Player player, ImBlock request)
    {
        if (Find(request.Account) is not { } person) return Nobody;
        Change(player.Uid, person.Uid, contact => contact.IsBlocked = true);
        return new ImDone();
    }

    /// <summary>Whoever is new here has one friend already; and whoever arrives is asked what still waits for an answer.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (player.Connection is null) return;
        TellFriends(player);
        if (IsInGame(player)) return;
        var book = BookOf(player.Uid);
        if (arrived.Add(player.Uid))
        {
            Announce(player);
            Server.Get<ResidentFriends>().Miss(player);
            if (book.Count == 0) Server.Get<ResidentFriends>().Welcome(player);
        }
        foreach (var person in FindAsking(player.Uid).Take(MostAsked)) Tell(player, person);
    }

    /// <summary>In a small park everybody hears of who comes, wherever they are; in a large one their friends do.</summary>
    private void Announce(Player player)
    {
        if (!announced.Allows(player.Uid) || !arrivals.TryTake(AccountStore.Park)) return;
        announced.TryTake(player.Uid);
        var others = Server.Players.Where(other => other != player && !HasBlocked(other.Uid, player.Uid)).Take(FewPlayers + 1).ToList();
        if (others.Count > FewPlayers)
        {
            others = BookOf(player.Uid)
                .Where(entry => entry.Value is { IsFriend: true, IsBlocked: false })
                .Select(entry => Server.Find(entry.Key))
                .OfType<Player>()
                .ToList();
        }
        foreach (var other in others) Notices.ShowToast(other, $"{player.Name}来到了乐园");
    }

    public override void OnLeaving(Scene scene, Player player) => TellFriends(player);

    public override void OnLogin(Player player) => circles[player.Uid] = FindCircle(player.Uid);

    public override void OnLogout(Player player)
    {
        circles.Remove(player.Uid);
        arrived.Remove(player.Uid);
        TellFriends(player);
    }

    /// <summary>Makes two people friends, and tells both.</summary>
    internal void Join(long one, long other)
    {
        foreach (var (uid, friend) in new[] { (one, other), (other, one) })
        {
            if (ResidentFriends.IsResident(uid)) continue;
            Change(uid, friend, contact => (contact.IsFriend, contact.Asks) = (true, false));
            if (circles.ContainsKey(uid)) circles[uid] = FindCircle(uid);
            if (Find(friend) is { } person)
                Server.Find(uid)?.Push("im.friend.new", new ImNewFriend { Account = person.Account, Name = person.Name });
        }
    }

    internal void Change(long uid, long other, Action<Contact> change)
    {
        var book = BookOf(uid);
        if (!book.TryGetValue(other, out var contact)) book[other] = contact = new Contact();
        change(contact);
        if (contact.IsNobody) book.Remove(other);
        Server.Accounts.Save(uid, Kind, book);
    }

    internal Dictionary<long, Contact> BookOf(long uid) => Server.Accounts.Load<Dictionary<long, Contact>>(uid, Kind) ?? [];

    internal Contact Of(long uid, long other) => BookOf(uid).GetValueOrDefault(other) ?? new Contact();

    internal bool AreFriends(long uid, long other) =>
        Of(ResidentFriends.IsResident(uid) ? other : uid, ResidentFriends.IsResident(uid) ? uid : other).IsFriend;

    /// <summary>Either of two wants to hear nothing of the other.</summary>
    internal bool HasBlocked(long uid, long other) =>
        Of(uid, other).IsBlocked || Server.Get<PlayerInteractions>().BlockedBy(uid).Contains(other);

    internal PlayerSummary? Find(string account) =>
        Server.Get<ResidentFriends>().Find(account) ?? (Server.Accounts.Find(account) is { } known ? PlayerSummary.Of(known) : null);

    internal PlayerSummary? Find(Player player) => player is Resident ? Find(player.Uid) : PlayerSummary.Of(player.Account);

    internal PlayerSummary? Find(long uid) =>
        Server.Get<ResidentFriends>().Find(uid) ?? (Server.Accounts.Find(uid) is { } known ? PlayerSummary.Of(known) : null);

    /// <summary>Tells which names are taken: by players who are here, and by their friends.</summary>
    /// <param name="uid">Who asks for themselves.</param>
    internal Predicate<string> TakenNames(long uid = 0)
    {
        if (Server.Players.Count > MostNames) return _ => false;
        var known = circles.Values.SelectMany(circle => circle).Where(friend => friend.Key != uid).Select(friend => friend.Value);
        var here = Server.Players.Where(player => player.Uid != uid).Select(player => TextFilter.Seen(player.Name));
        var names = known.Concat(here).ToHashSet();
        return name => names.Contains(TextFilter.Seen(name));
    }

    private Dictionary<long, string> FindCircle(long uid) => BookOf(uid)
        .Where(entry => entry.Value.IsFriend && !ResidentFriends.IsResident(entry.Key)).Select(entry => Find(entry.Key))
            .OfType<PlayerSummary>()
        .ToDictionary(person => person.Uid, person => TextFilter.Seen(person.Name));

    /// <summary>Those who would like to be somebody's friend, as they have asked.</summary>
    private List<PlayerSummary> FindAsking(long uid)
    {
        var blocked = Server.Get<PlayerInteractions>().BlockedWith(uid);
        return
        [
            .. BookOf(uid).Where(entry => entry.Value is { Asks: true, IsBlocked: false } && !blocked.Contains(entry.Key))
                .Select(entry => Find(entry.Key)).OfType<PlayerSummary>(),
        ];
    }

    private static void Tell(Player player, PlayerSummary who) =>
        player.Push("im.friend.asked", new ImFriendRequest { Uid = who.Uid, Name = who.Name });

    /// <summary>In a mini-game or its lobby.</summary>
    internal bool IsInGame(Player player) => Server.Get<Lobbies>().Find(player) is not null;

    /// <summary>Has the player's friends look again where they are.</summary>
    private void TellFriends(Player player)
    {
        foreach (var (uid, contact) in BookOf(player.Uid))
            if (contact.IsFriend) Server.Find(uid)?.Push("im.friend.moved", new ImDone());
    }

    /// <returns>Why they aren't asked; none when they are.</returns>
    private Refusal? Invite(Player player, PlayerSummary person)
    {
        if (Server.Get<Residents>().Find(person.Uid) is { } resident)
        {
            Server.Get<ResidentFriends>().Accept(player, resident);
            return null;
        }
        if (Server.Get<Invitations>().Ask(player.Uid, person.Uid, typeof(Friends)) is { } refusal) return refusal;
        // Asking twice doesn't ask louder; but in a game the question is soon gone.
        if (Of(person.Uid, player.Uid).Asks)
        {
            if (Server.Find(person.Uid) is { } busy && IsInGame(busy)) Tell(busy, PlayerSummary.Of(player.Account));
            return null;
        }
        var before = FindAsking(person.Uid).Count;
        if (before >= MostAsking) return Crowded;
        Change(person.Uid, player.Uid, contact => contact.Asks = true);
        // Who is on the way hears of it on arrival.
        if (before < MostAsked && Server.Find(person.Uid) is { } there && (there.Scene is not null || IsInGame(there)))
            Tell(there, PlayerSummary.Of(player.Account));
        return null;
    }
}
