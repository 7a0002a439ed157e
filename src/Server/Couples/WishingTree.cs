using DefProto;
using Tables;
using State = DefProto.WishTree.Types.State;

namespace Server;

/// <summary>
/// The wishing tree, where couples leave their wishes for everybody to read. Both write one; when both have, who invited
/// pays, and the wishes hang there until newer ones need the room. A couple's first wish has a price of its own.
/// </summary>
public sealed class WishingTree(ParkServer server) : Ride(server, FacilityType.TwishTree)
{
    private const int Id = 14001;
    private const int LongestWish = 200;
    private const int MostShown = 300;
    private const int MostKept = 1000;
    private const string Kept = "wishes";
    private const string Before = "last wish before the couple";

    private static readonly Refusal NoPartner = new("OBE-501", "only couples wish here");
    private static readonly Refusal NoWish = new("OBE-073", "there is no such wish");
    private static readonly Refusal TooPoor = new("OBE-032", "coin is not enough");

    private static readonly string[] SomeWishes =
    [
        "希望每个周末都能一起来这里。", "愿我们的晚安永远有回音。", "想和你看遍岛上的日出。", "希望你天天开心，顺便也想想我。", "愿下一次许愿，还是和你。", "想一起养一只小狗，名字你来取。",
    ];

    [Route("game.wishtree.list")]
    public SCWishTreeList List(Player player, CSWishTreeList request)
    {
        var list = new SCWishTreeList();
        foreach (var wish in Choose(Load(), MostShown).Reverse())
        {
            var entry = wish.Clone();
            foreach (var one in entry.PlayerData) one.Content = "";
            list.SimpleEntries.Add(entry);
        }
        return list;
    }

    [Route("game.wishtree.content")]
    public Answer<SCWishTreeContent> Read(Player player, CSWishTreeContent request) =>
        Load().SimpleEntries.FirstOrDefault(wish => wish.Id == request.Id) is { } wish ? new SCWishTreeContent { Entry = wish } : NoWish;

    public override void Describe(Player player, SCLogin login)
    {
        // The goods are everybody's; what a wish costs is not.
        login.GoodsList = login.GoodsList.Clone();
        foreach (var prices in login.GoodsList.Facilities)
            if (prices.Id == (int)Kind) prices.IsFirstCouple = !HasWished(player);
    }

    public override bool Has(Scene scene, int id) => id == Id;

    public override bool Holds(Scene scene, Player player) => Find(scene, player) is not null;

    /// <summary>Partners need not ask each other.</summary>
    public override bool AsksGuest => false;

    public override Refusal? RefusePair(Player inviter, Player guest) =>
        Server.Get<Couples>().FindPartner(inviter.Uid)?.Uid != guest.Uid ? NoPartner : CanPay(inviter) ? null : TooPoor;

    /// <summary>Nobody wishes alone.</summary>
    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) => NoPartner;

    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel)
    {
        var wish = new Wish(riders[0], riders[1]);
        scene.Get<Wishes>().All.Add(wish);
        Tell(wish, State.WtsWrite);
        foreach (var resident in wish.Pair.OfType<Resident>())
            Server.Clock.After(TimeSpan.FromSeconds(5 + Server.Random.Next(5)), () =>
            {
                if (Find(scene, resident) == wish) Write(scene, wish, resident, SomeWishes[Server.Random.Next(SomeWishes.Length)]);
            });
        return new SCFacilityStart { ChannelUid = channel };
    }

    public override Refusal? Act(Scene scene, Player player, CSFacilityAction action)
    {
        if (Find(scene, player) is not { } wish) return NoWish;
        var words = TextFilter.Clean(action.WishTree?.Content ?? "", hasLines: true);
        if (words.Length is 0 or > LongestWish) return NoWish;
        if (TextFilter.IsForbidden(words)) return Chat.Forbidden;
        if (player == wish.Inviter && !CanPay(player)) return TooPoor;
        if (Server.Accounts.IsFull) return Refusal.DiskFull;
        Write(scene, wish, player, words);
        return null;
    }

    public override void Leave(Scene scene, Player player)
    {
        if (Find(scene, player) is { } wish) End(scene, wish, State.WtsExit);
    }

    /// <summary>Who puts it away isn't called back at once.</summary>
    public override Refusal? Exit(Scene scene, Player player, int id)
    {
        if (Find(scene, player) is { } wish && player == wish.Invitee) Server.Get<Invitations>().Decline(wish.Inviter.Uid, player.Uid);
        return base.Exit(scene, player, id);
    }

    internal override IEnumerable<Player> MatesOf(Player player) => player.Scene is { } scene ? Find(scene, player)?.Pair ?? [] : [];

    /// <summary>A wish concerns nobody but the two, until it flies.</summary>
    public override void Describe(Scene scene, SCFacilityStatePush states) { }

    /// <summary>Nothing to begin: the price is due when both have written.</summary>
    public override int Price(bool isPair) => 0;

    /// <summary>Two have become a couple: what either has wished with somebody else, or long ago, doesn't count for them.</summary>
    internal void Begin(IEnumerable<Player> pair)
    {
        var last = new WishTree.Types.Entry { Id = Load().SimpleEntries.LastOrDefault()?.Id ?? 0 };
        foreach (var one in pair) Server.Accounts.Save(one.Uid, Before, last);
    }

    private static Wish? Find(Scene scene, Player player) => scene.Get<Wishes>().All.Find(wish => wish.Pair.Contains(player));

    private static void Tell(Wish wish, State state)
    {
        var push = new SCFacilityStatePush
        {
            WishTree = new WishTreeState { State = state, InviterUid = wish.Inviter.Uid, InviteeUid = wish.Invitee.Uid }
        };
        foreach (var one in wish.Pair) one.Push("room.facility.state_push", push);
    }

    private static void End(Scene scene, Wish wish, State state)
    {
        scene.Get<Wishes>().All.Remove(wish);
        Tell(wish, state);
    }

    /// <summary>
    /// Returns the wishes that stay when there is room for only some, oldest first. Each couple's newest wish comes first, then each couple's
    /// second newest, and so on. This way, busy couples can't displace the others.
    /// </summary>
    private static IEnumerable<WishTree.Types.Entry> Choose(SCWishTreeList all, int count) =>
        all.SimpleEntries.Reverse().GroupBy(wish => string.Join(' ', wish.PlayerData.Select(one => one.Id).Order()))
            .SelectMany(couple => couple.Index()).OrderBy(wish => wish.Index).ThenByDescending(wish => wish.Item.Id)
            .Take(count).Select(wish => wish.Item).OrderBy(wish => wish.Id);

    private SCWishTreeList Load() => Server.Accounts.Load<SCWishTreeList>(AccountStore.Park, Kept) ?? new SCWishTreeList();

    private bool HasWished(Player player)
    {
        var before = Server.Accounts.Load<WishTree.Types.Entry>(player.Uid, Before)?.Id ?? 0;
        return Load().SimpleEntries.Any(wish => wish.Id > before && wish.PlayerData.Any(one => one.Id == player.Uid));
    }

    private int CostFor(Player player) =>
        Server.Tables.Get<TableFacility>()?.Find((int)Kind) is not { } row ? 0 : HasWished(player) ? row.DoublePrice : row.FirstDoublePrice;

    private bool CanPay(Player player) => player is Resident || player.Account.Gold + player.Account.GiftCoins >= CostFor(player);

    private void Write(Scene scene, Wish wish, Player player, string words)
    {
        if (!wish.Words.TryAdd(player, words) || wish.Words.Count < 2) return;
        if (wish.Inviter is not Resident)
        {
            // The coins may have gone elsewhere since.
            if (!Server.Get<Wallet>().Take(wish.Inviter, CostFor(wish.Inviter)))
            {
                End(scene, wish, State.WtsExit);
                return;
            }
            Server.Get<Wallet>().Show(wish.Inviter);
        }
        Keep(wish);
        End(scene, wish, State.WtsFinish);
        scene.Happen(new Event
        {
            TypeId = Event.Types.EventType.WishTree,
            WishTreeParam = new Event.Types.WishTreeParam { CpUids = { wish.Inviter.Uid, wish.Invitee.Uid } },
        });
    }

    private void Keep(Wish wish)
    {
        var all = Load();
        all.SimpleEntries.Add(new WishTree.Types.Entry
        {
            Id = (all.SimpleEntries.LastOrDefault()?.Id ?? 0) + 1,
            Date = Server.Clock.Date.ToUnixTimeMilliseconds(),
            PlayerData =
            {
                wish.Pair.Select(
                    one => new WishTree.Types.PlayerData { Id = one.Uid, Name = one.Name, Content = wish.Words[one] })
            },
        });
        Server.Accounts.Save(AccountStore.Park, Kept, new SCWishTreeList { SimpleEntries = { Choose(all, MostKept) } });
    }

    private sealed class Wishes
    {
        public List<Wish> All { get; } = [];
    }
}
