using DefProto;

namespace Server;

/// <summary>Manages players' friends, friend requests and blocked contacts.</summary>
public sealed class Friends(ParkServer server) : Feature(server)
{
    private const string SaveKind = "friends";
    private const int MaxNotesLength = 24;
    private const int SmallParkSize = 12;
    private static readonly TimeSpan ReloadPause = TimeSpan.FromSeconds(2);

    /// <summary>Maximum number of friend requests that a player sees at once.</summary>
    private const int MaxShownRequests = 10;
    private const int MaxRequests = 100;

    /// <summary>Maximum number of friends that a player can have. Longer lists would slow down the park whenever they are used.</summary>
    private const int MaxFriends = 500;

    /// <summary>
    /// Maximum number of unanswered friend requests from strangers who have left the park again. New requests replace the oldest ones.
    /// </summary>
    private const int MaxLeftRequests = 20;

    /// <summary>
    /// Scene id for people in private scenes, and for residents without a scene. Clients still show them as online, but can't enter.
    /// </summary>
    private const long OnlineSceneId = 1;

    private static readonly Refusal NoSuchPerson = new("OBE-060", "there is no such person");
    private static readonly Refusal TooManyRequests = new("OBE-067", "too many wait for an answer already");
    private static readonly Refusal TooManyFriends = new("OBE-078", "one of the players has too many friends", "好友已经满啦，加不了新的好友");
    private static readonly Refusal BadNotes = new("OBE-019", "uncomfortable content");

    /// <summary>Players who reconnect within a minute aren't announced again.</summary>
    private readonly RateLimit<long> announcementLimit = new(server.Clock, TimeSpan.FromMinutes(1), atOnce: 1);

    /// <summary>Leaves room for more important messages, because clients show only four at once.</summary>
    private readonly RateLimit<long> arrivalLimit = new(server.Clock, TimeSpan.FromSeconds(10), atOnce: 3);

    /// <summary>Limits how often clients reload their friend lists when many friends move around.</summary>
    private readonly RateLimit<long> reloadLimit = new(server.Clock, ReloadPause, atOnce: 5);

    /// <summary>Uids of players whose clients will reload their friend lists after a pause.</summary>
    private readonly HashSet<long> outdatedLists = [];

    /// <summary>Uids of players who have already entered the park since they logged in.</summary>
    private readonly HashSet<long> arrivedUids = [];

    [Route("game.social.friendList")]
    public SCSocialFriendList ListFriends(Player player, CSSocialFriendList request)
    {
        var reply = new SCSocialFriendList();
        var book = LoadContacts(player.Uid);
        var accounts = request.Accounts.ToHashSet();
        // Go through the player's contacts instead of the request, which could contain thousands of accounts.
        foreach (var (uid, contact) in book)
        {
            if (FindPerson(uid) is not { } person || !accounts.Contains(person.Account)) continue;
            var there = Server.Get<PlayerInteractions>().FindPlayerOrResident(uid);
            reply.FriendsList[person.Account] = new Social.Types.PersonInfo
            {
                Uid = person.Uid,
                Notes = contact.Notes,
                SceneType = there?.Scene?.Type ?? "",
                SceneId = there?.Scene is { IsPublic: true } scene ? scene.Uid
                    : there?.Scene is not null || ResidentFriends.IsResident(person.Uid) ? OnlineSceneId : 0,
            };
        }
        return reply;
    }

    [Route("game.social.friendNotes", RequiresDisk = true)]
    public Answer<SCSocialFriendNotes> SetFriendNotes(Player player, CSSocialFriendNotes request)
    {
        if (FindPerson(request.Account) is not { } person || !AreFriends(player.Uid, person.Uid)) return NoSuchPerson;
        var notes = TextFilter.Clean(request.Notes);
        if (notes.Length > MaxNotesLength || TextFilter.ContainsForbiddenWord(notes)) return BadNotes;
        ChangeContact(player.Uid, person.Uid, contact => contact.Notes = notes);
        return new SCSocialFriendNotes { Account = request.Account, Notes = notes };
    }

    [Route("im.friend.ask", RequiresDisk = true)]
    public Answer<ImFriendAsked> RequestFriendship(Player player, ImAskFriend request)
    {
        if (FindPerson(request.Uid) is not { } person || person.Uid == player.Uid) return NoSuchPerson;
        var contact = GetContact(player.Uid, person.Uid);
        if (contact.Asks && !contact.IsFriend) AnswerFriendRequest(player, new ImAnswerFriend { Uid = person.Uid, Accepts = true });
        else if (!contact.IsFriend && !HasBlocked(person.Uid, player.Uid) && SendFriendRequest(player, person) is { } refusal)
            return refusal;
        return new ImFriendAsked { IsFriend = AreFriends(player.Uid, person.Uid), Account = person.Account };
    }

    [Route("im.friend.answer", RequiresDisk = true)]
    public ImDone AnswerFriendRequest(Player player, ImAnswerFriend request)
    {
        if (!GetContact(player.Uid, request.Uid).Asks) return new ImDone();
        var requesters = FindFriendRequesters(player.Uid);
        var next = requesters.FindIndex(person => person.Uid == request.Uid) < MaxShownRequests
            ? requesters.ElementAtOrDefault(MaxShownRequests) : null;
        var areFull = HasMaxFriends(player.Uid) || HasMaxFriends(request.Uid);
        if (request.Accepts && !areFull && !HasBlocked(request.Uid, player.Uid)) MakeFriends(player.Uid, request.Uid);
        else
        {
            if (request.Accepts && areFull) Notices.ShowToast(player, TooManyFriends.Reason!);
            ChangeContact(player.Uid, request.Uid, contact => contact.Asks = false);
            Server.Get<Invitations>().CountDecline(request.Uid, player.Uid);
        }
        if (next is not null) PushFriendRequest(player, next);
        return new ImDone();
    }

    [Route("im.friend.block", RequiresDisk = true)]
    public Answer<ImDone> BlockContact(Player player, ImBlock request)
    {
        // Accept only people on the player's list, and not too many. Otherwise, the saved contacts could grow without a limit, and slow
        // down the server.
        var book = LoadContacts(player.Uid);
        if (FindPerson(request.Account) is not { } person
            || (!book.ContainsKey(person.Uid) && !Server.Get<Admission>().GetWaitingPlayers(player).ContainsKey(person.Uid))
            || (book.Values.Count(contact => contact.IsBlocked) >= PlayerInteractions.MaxBlocked
                && !Server.Get<ParkOwner>().IsOwner(player)))
            return NoSuchPerson;
        ChangeContact(player.Uid, person.Uid, contact => contact.IsBlocked = true);
        return new ImDone();
    }

    /// <summary>Announces players who have just logged in, and shows them their unanswered friend requests.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (player.Connection is null) return;
        NotifyFriendsOfMove(player);
        if (IsInGame(player)) return;
        var book = LoadContacts(player.Uid);
        if (arrivedUids.Add(player.Uid))
        {
            AnnounceArrival(player);
            Server.Get<ResidentFriends>().SendDailyMessage(player);
            // Ignore friend requests, which may arrive before the player has seen the park.
            if (!book.Values.Any(contact => contact.IsFriend)) Server.Get<ResidentFriends>().GiveFirstFriend(player);
        }
        foreach (var person in FindFriendRequesters(player.Uid).Take(MaxShownRequests)) PushFriendRequest(player, person);
    }

    /// <summary>Announces a player's arrival to everyone in a small park, or to the player's friends in a large one.</summary>
    private void AnnounceArrival(Player player)
    {
        if (!announcementLimit.IsUseAllowed(player.Uid) || !arrivalLimit.TryUse(AccountStore.ParkUid)) return;
        announcementLimit.TryUse(player.Uid);
        var others = Server.Players.Where(other => other != player && !HasBlocked(other.Uid, player.Uid)).Take(SmallParkSize + 1).ToList();
        if (others.Count > SmallParkSize)
        {
            others = LoadContacts(player.Uid)
                .Where(entry => entry.Value is { IsFriend: true, IsBlocked: false })
                .Select(entry => Server.Find(entry.Key))
                .OfType<Player>()
                .Where(friend => !HasBlocked(friend.Uid, player.Uid))
                .ToList();
        }
        foreach (var other in others) Notices.ShowToast(other, $"{player.Name}来到了乐园");
    }

    public override void OnLeaving(Scene scene, Player player) => NotifyFriendsOfMove(player);

    public override void OnLogout(Player player)
    {
        arrivedUids.Remove(player.Uid);
        NotifyFriendsOfMove(player);
    }

    /// <summary>Makes two players friends, and tells both.</summary>
    internal void MakeFriends(long firstUid, long secondUid)
    {
        foreach (var (uid, friend) in new[] { (firstUid, secondUid), (secondUid, firstUid) })
        {
            if (ResidentFriends.IsResident(uid)) continue;
            ChangeContact(uid, friend, contact => (contact.IsFriend, contact.Asks) = (true, false));
            Server.Get<PlayerNames>().Keep(uid);
            if (FindPerson(friend) is { } person)
                Server.Find(uid)?.Push("im.friend.new", new ImNewFriend { Account = person.Account, Name = person.Name });
        }
        // One of them may be the owner.
        foreach (var uid in new[] { firstUid, secondUid }) Server.Find(uid)?.IsTrusted = Server.Get<Admission>().IsTrusted(uid);
    }

    internal void ChangeContact(long playerUid, long contactUid, Action<Contact> change)
    {
        var book = Server.Accounts.Load<Dictionary<long, Contact>>(playerUid, SaveKind) ?? [];
        if (!book.TryGetValue(contactUid, out var contact)) book[contactUid] = contact = new Contact();
        change(contact);
        if (contact.IsEmpty) book.Remove(contactUid);
        Server.Accounts.Save(playerUid, SaveKind, book);
    }

    /// <summary>Returns a player's contacts. Use <see cref="ChangeContact"/> to change them.</summary>
    internal IReadOnlyDictionary<long, Contact> LoadContacts(long uid) =>
        Server.Accounts.LoadShared<Dictionary<long, Contact>>(uid, SaveKind) ?? [];

    internal Contact GetContact(long playerUid, long contactUid) => LoadContacts(playerUid).GetValueOrDefault(contactUid) ?? new Contact();

    internal bool AreFriends(long uid, long otherUid) =>
        GetContact(ResidentFriends.IsResident(uid) ? otherUid : uid, ResidentFriends.IsResident(uid) ? uid : otherUid).IsFriend;

    /// <summary>Returns whether a player has blocked another one, either in private messages or in the park.</summary>
    internal bool HasBlocked(long blockerUid, long otherUid) =>
        GetContact(blockerUid, otherUid).IsBlocked || Server.Get<PlayerInteractions>().FindPlayersBlockedBy(blockerUid).Contains(otherUid);

    internal PlayerSummary? FindPerson(string account) =>
        Server.Get<ResidentFriends>().Find(account)
            ?? (Server.Accounts.FindAccount(account) is { } known ? PlayerSummary.FromAccount(known) : null);

    internal PlayerSummary? FindPerson(Player player) =>
        player is Resident ? FindPerson(player.Uid) : PlayerSummary.FromAccount(player.Account);

    internal PlayerSummary? FindPerson(long uid) =>
        Server.Get<ResidentFriends>().Find(uid)
            ?? (Server.Accounts.FindAccount(uid) is { } known ? PlayerSummary.FromAccount(known) : null);

    /// <summary>Returns the senders of the friend requests that a player should see.</summary>
    private List<PlayerSummary> FindFriendRequesters(long uid)
    {
        var uids = FindRequesterUids(uid).ToList();
        if (uids.Count == 0) return [];
        var blockedUids = Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(uid);
        var isShown = Server.Get<Admission>().GetAuthorFilter(uid);
        return [.. uids.Except(blockedUids).Where(requesterUid => isShown([requesterUid])).Select(FindPerson).OfType<PlayerSummary>()];
    }

    /// <summary>Returns the uids of everyone whose friend request a player hasn't answered, even if the player doesn't see it.</summary>
    private IEnumerable<long> FindRequesterUids(long uid) =>
        LoadContacts(uid).Where(entry => entry.Value is { Asks: true, IsBlocked: false }).Select(entry => entry.Key);

    /// <summary>Removes the oldest requests from strangers to make room for a new one.</summary>
    private void RemoveOldRequests(long receiverUid)
    {
        var leftStrangers = FindRequesterUids(receiverUid)
            .Where(uid => Server.Find(uid) is null && !Server.Get<Admission>().IsTrusted(uid));
        foreach (var uid in leftStrangers.SkipLast(MaxLeftRequests - 1))
            ChangeContact(receiverUid, uid, contact => contact.Asks = false);
    }

    private bool HasMaxFriends(long uid) => LoadContacts(uid).Count(entry => entry.Value.IsFriend) >= MaxFriends;

    private static void PushFriendRequest(Player receiver, PlayerSummary requester) =>
        receiver.Push("im.friend.asked", new ImFriendRequest { Uid = requester.Uid, Name = requester.Name });

    /// <summary>Returns whether a player is in a mini-game or its lobby.</summary>
    internal bool IsInGame(Player player) => Server.Get<Lobbies>().Find(player) is not null;

    /// <summary>Tells the clients of a player's friends to reload their friend lists.</summary>
    private void NotifyFriendsOfMove(Player player)
    {
        foreach (var (uid, contact) in LoadContacts(player.Uid))
            if (contact.IsFriend) ReloadFriendList(uid);
    }

    private void ReloadFriendList(long uid)
    {
        if (Server.Find(uid) is not { } player || outdatedLists.Contains(uid)) return;
        if (reloadLimit.TryUse(uid)) player.Push("im.friend.moved", new ImDone());
        else
        {
            outdatedLists.Add(uid);
            Server.Clock.RunAfter(ReloadPause, () =>
            {
                outdatedLists.Remove(uid);
                ReloadFriendList(uid);
            });
        }
    }

    /// <summary>
    /// Sends a friend request. Residents accept it automatically. Returns why the request is refused, or null if it isn't.
    /// </summary>
    private Refusal? SendFriendRequest(Player player, PlayerSummary person)
    {
        if (Server.Get<Residents>().Find(person.Uid) is { } resident)
        {
            Server.Get<ResidentFriends>().LetResidentAcceptRequest(player, resident);
            return null;
        }
        var hasAsked = GetContact(person.Uid, player.Uid).Asks;
        // Don't count this as an invitation, because nobody sees it. Otherwise, it would use up what other strangers may send.
        if (hasAsked && player.IsStranger) return null;
        if (!hasAsked && (HasMaxFriends(player.Uid) || HasMaxFriends(person.Uid))) return TooManyFriends;
        if (Server.Get<Invitations>().CheckCanInvite(player.Uid, person.Uid, typeof(Friends)) is { } refusal) return refusal;
        if (hasAsked)
        {
            // In a mini-game, players see a friend request only briefly, so show it again if someone they may know repeats it.
            if (Server.Find(person.Uid) is { } busy && IsInGame(busy)) PushFriendRequest(busy, PlayerSummary.FromAccount(player.Account));
            return null;
        }
        if (player.IsStranger) RemoveOldRequests(person.Uid);
        var requestCount = FindFriendRequesters(person.Uid).Count;
        if (requestCount >= MaxRequests) return TooManyRequests;
        ChangeContact(person.Uid, player.Uid, contact => contact.Asks = true);
        // Players who aren't in a scene yet see the request when they enter one.
        if (requestCount < MaxShownRequests && Server.Find(person.Uid) is { } receiver
            && (receiver.Scene is not null || IsInGame(receiver)))
            PushFriendRequest(receiver, PlayerSummary.FromAccount(player.Account));
        return null;
    }
}
