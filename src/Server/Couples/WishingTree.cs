using DefProto;
using Tables;
using State = DefProto.WishTree.Types.State;

namespace Server;

/// <summary>
/// The wishing tree, where couples leave wishes that everyone can read. Each partner writes a text, and the player who started the wish
/// pays.
/// </summary>
public sealed class WishingTree(ParkServer server) : Ride(server, FacilityType.TwishTree)
{
    private const int Id = 14001;
    private const int MaxWishLength = 200;
    private const int MaxShownWishes = 300;
    private const int MaxSavedWishes = 1000;

    /// <summary>Number of wishes that each of the owner's friends keeps, however many strangers make wishes.</summary>
    private const int KeptWishes = 20;
    private const string SaveKind = "wishes";
    private const string LastOldWishKind = "last wish before the couple";

    private static readonly Refusal NoPartner = new("OBE-501", "only couples wish here");
    private static readonly Refusal NoWish = new("OBE-073", "there is no such wish");
    private static readonly Refusal TooPoor = new("OBE-032", "coin is not enough");
    private static readonly Refusal TooManyWishes = new("OBE-077", "others have just made many wishes", "许愿的人太多啦，过一会儿再来吧");

    /// <summary>
    /// Limits wishes of strangers with the same network address. Otherwise, they could replace all other wishes by using many accounts.
    /// </summary>
    private readonly RateLimit<string> wishLimit = new(server.Clock, TimeSpan.FromMinutes(2), atOnce: 40);

    private static readonly string[] SampleWishes =
    [
        "希望每个周末都能一起来这里。", "愿我们的晚安永远有回音。", "想和你看遍岛上的日出。", "希望你天天开心，顺便也想想我。", "愿下一次许愿，还是和你。", "想一起养一只小狗，名字你来取。",
    ];

    [Route("game.wishtree.list")]
    public SCWishTreeList ListWishes(Player player, CSWishTreeList request)
    {
        var list = new SCWishTreeList();
        var isShown = Server.Get<Admission>().GetAuthorFilter(player.Uid);
        var visible = LoadWishes().SimpleEntries.Where(wish => isShown(wish.PlayerData.Select(one => one.Id)));
        foreach (var wish in SelectWishes(visible, MaxShownWishes).Reverse())
        {
            var entry = wish.Clone();
            foreach (var one in entry.PlayerData) one.Content = "";
            list.SimpleEntries.Add(entry);
        }
        return list;
    }

    [Route("game.wishtree.content")]
    public Answer<SCWishTreeContent> GetWish(Player player, CSWishTreeContent request) =>
        LoadWishes().SimpleEntries.FirstOrDefault(wish => wish.Id == request.Id) is { } wish
            ? new SCWishTreeContent { Entry = wish } : NoWish;

    public override void AddDetails(Player player, SCLogin login)
    {
        // Copy the price list before changing it, because all players share the original.
        login.GoodsList = login.GoodsList.Clone();
        foreach (var prices in login.GoodsList.Facilities)
            if (prices.Id == (int)Kind) prices.IsFirstCouple = !HasWishedWithPartner(player);
    }

    public override bool Exists(Scene scene, int id) => id == Id;

    public override bool IsUsedBy(Scene scene, Player player) => FindWish(scene, player) is not null;

    /// <summary>The partner joins the wish at once, without being asked.</summary>
    public override bool AsksInvitee => false;

    public override Refusal? CheckPair(Player inviter, Player invitee) =>
        Server.Get<Couples>().FindPartner(inviter.Uid)?.Uid != invitee.Uid ? NoPartner
            : !CanPayForWish(inviter) ? TooPoor
            : inviter.SharedLimitKey is { } key && !wishLimit.IsUseAllowed(key) ? TooManyWishes
            : null;

    /// <summary>Always refuses, because players can't start a wish alone.</summary>
    public override Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request) => NoPartner;

    public override SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid)
    {
        var wish = new Wish(riders[0], riders[1]);
        scene.Get<Wishes>().All.Add(wish);
        PushWishState(wish, State.WtsWrite);
        foreach (var resident in wish.Pair.OfType<Resident>())
            Server.Clock.RunAfter(TimeSpan.FromSeconds(5 + Server.Random.Next(5)), () =>
            {
                if (FindWish(scene, resident) == wish)
                    SubmitWish(scene, wish, resident, SampleWishes[Server.Random.Next(SampleWishes.Length)]);
            });
        return new SCFacilityStart { ChannelUid = voiceRoomUid };
    }

    public override Refusal? PerformAction(Scene scene, Player player, CSFacilityAction action)
    {
        if (FindWish(scene, player) is not { } wish) return NoWish;
        var words = TextFilter.Clean(action.WishTree?.Content ?? "", keepLineBreaks: true);
        if (words.Length is 0 or > MaxWishLength) return NoWish;
        if (TextFilter.ContainsForbiddenWord(words)) return Chat.Forbidden;
        if (player == wish.Inviter && !CanPayForWish(player)) return TooPoor;
        if (Server.Accounts.IsFull) return Refusal.DiskFull;
        SubmitWish(scene, wish, player, words);
        return null;
    }

    public override void RemovePlayer(Scene scene, Player player)
    {
        if (FindWish(scene, player) is { } wish) EndWish(scene, wish, State.WtsExit);
    }

    /// <summary>When the invitee closes the wish, it counts as declined, so that the inviter can't keep reopening it.</summary>
    public override Refusal? RequestExit(Scene scene, Player player, int id)
    {
        if (FindWish(scene, player) is { } wish && player == wish.Invitee)
            Server.Get<Invitations>().CountDecline(wish.Inviter.Uid, player.Uid);
        return base.RequestExit(scene, player, id);
    }

    internal override IEnumerable<Player> GetFellowPlayers(Player player) =>
        player.Scene is { } scene ? FindWish(scene, player)?.Pair ?? [] : [];

    /// <summary>Adds nothing, because a wish is only shown to the couple until both partners have written it.</summary>
    public override void AddStates(Scene scene, SCFacilityStatePush states) { }

    /// <summary>Starting a wish is free. The price is due when both partners have written their texts.</summary>
    public override int GetPrice(bool isPair) => 0;

    /// <summary>Makes the next wish of a new couple count as their first, which has its own price.</summary>
    internal void ResetForNewCouple(IEnumerable<Player> pair)
    {
        var last = new WishTree.Types.Entry { Id = LoadWishes().SimpleEntries.LastOrDefault()?.Id ?? 0 };
        foreach (var one in pair) Server.Accounts.Save(one.Uid, LastOldWishKind, last);
    }

    private static Wish? FindWish(Scene scene, Player player) => scene.Get<Wishes>().All.Find(wish => wish.Pair.Contains(player));

    private static void PushWishState(Wish wish, State state)
    {
        var push = new SCFacilityStatePush
        {
            WishTree = new WishTreeState { State = state, InviterUid = wish.Inviter.Uid, InviteeUid = wish.Invitee.Uid }
        };
        foreach (var one in wish.Pair) one.Push("room.facility.state_push", push);
    }

    private static void EndWish(Scene scene, Wish wish, State state)
    {
        scene.Get<Wishes>().All.Remove(wish);
        PushWishState(wish, state);
    }

    /// <summary>
    /// Limits the number of wishes. Strangers lose theirs first, beginning with the oldest ones of those who have made most. Wishes are
    /// counted for each player instead of each couple. Otherwise, a few players could push out all other wishes by changing partners.
    /// </summary>
    private IEnumerable<WishTree.Types.Entry> SelectWishes(IEnumerable<WishTree.Types.Entry> wishes, int maxCount)
    {
        var trustedAuthors = Server.Get<Admission>().FindTrustedAuthors();
        var counts = new Dictionary<long, int>();
        var ranked = new List<(WishTree.Types.Entry Wish, int Rank)>();
        foreach (var wish in wishes.Reverse())
        {
            foreach (var one in wish.PlayerData) counts[one.Id] = counts.GetValueOrDefault(one.Id) + 1;
            var trusted = wish.PlayerData.Where(one => trustedAuthors.Contains(one.Id)).Select(one => counts[one.Id]).ToList();
            // Use the lower count, because the other partner may have made many wishes with someone else since then. Strangers' wishes
            // count as if they had already made some. Otherwise, they could replace those of the owner's friends.
            ranked.Add((wish, trusted.Count > 0 ? trusted.Min() : wish.PlayerData.Min(one => counts[one.Id]) + KeptWishes));
        }
        return ranked.OrderBy(entry => entry.Rank).ThenByDescending(entry => entry.Wish.Id)
            .Take(maxCount).Select(entry => entry.Wish).OrderBy(wish => wish.Id);
    }

    private SCWishTreeList LoadWishes() => Server.Accounts.Load<SCWishTreeList>(AccountStore.ParkUid, SaveKind) ?? new SCWishTreeList();

    private bool HasWishedWithPartner(Player player)
    {
        var before = Server.Accounts.Load<WishTree.Types.Entry>(player.Uid, LastOldWishKind)?.Id ?? 0;
        return LoadWishes().SimpleEntries.Any(wish => wish.Id > before && wish.PlayerData.Any(one => one.Id == player.Uid));
    }

    private int GetWishPrice(Player player) =>
        Server.Tables.Get<TableFacility>()?.Find((int)Kind) is not { } row ? 0 : HasWishedWithPartner(player)
            ? row.DoublePrice : row.FirstDoublePrice;

    private bool CanPayForWish(Player player) =>
        player is Resident || player.Account.Gold + player.Account.GiftCoins >= GetWishPrice(player);

    private void SubmitWish(Scene scene, Wish wish, Player player, string text)
    {
        if (!wish.Texts.TryAdd(player, text) || wish.Texts.Count < 2) return;
        if (wish.Inviter is not Resident)
        {
            // The player may have spent the coins since the wish was started.
            if (!Server.Get<Wallet>().TakePayment(wish.Inviter, GetWishPrice(wish.Inviter)))
            {
                EndWish(scene, wish, State.WtsExit);
                return;
            }
            Server.Get<Wallet>().PushBelongings(wish.Inviter);
        }
        SaveWish(wish);
        if (wish.Inviter.SharedLimitKey is { } key) wishLimit.AddUse(key);
        EndWish(scene, wish, State.WtsFinish);
        scene.AddEvent(new Event
        {
            TypeId = Event.Types.EventType.WishTree,
            WishTreeParam = new Event.Types.WishTreeParam { CpUids = { wish.Inviter.Uid, wish.Invitee.Uid } },
        });
    }

    private void SaveWish(Wish wish)
    {
        var list = LoadWishes();
        list.SimpleEntries.Add(new WishTree.Types.Entry
        {
            Id = (list.SimpleEntries.LastOrDefault()?.Id ?? 0) + 1,
            Date = Server.Clock.Date.ToUnixTimeMilliseconds(),
            PlayerData =
            {
                wish.Pair.Select(
                    one => new WishTree.Types.PlayerData { Id = one.Uid, Name = one.Name, Content = wish.Texts[one] })
            },
        });
        Server.Accounts.Save(
            AccountStore.ParkUid, SaveKind, new SCWishTreeList { SimpleEntries = { SelectWishes(list.SimpleEntries, MaxSavedWishes) } });
    }

    private sealed class Wishes
    {
        public List<Wish> All { get; } = [];
    }
}
