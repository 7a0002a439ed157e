using DefProto;
using Tables;
using GiftType = DefProto.Billiards.Types.GiftType;

namespace Server;

/// <summary>What players may give each other for less, because somebody has played well.</summary>
public sealed partial class BilliardsRoom
{
    private const int PlainGift = 100002;
    private const int Whole = 100;

    /// <summary>Balls in a row that make a gift of the last one.</summary>
    private const int Clearance = 7;

    private readonly HashSet<(long Uid, int Gift)> offered = [];

    /// <summary>Three or five shots in a row that scored; the one that wins counts, too. Partners have earned it together.</summary>
    internal bool OfferGift(Player player, int type)
    {
        var needed = (GiftType)type switch
        {
            GiftType.TripleHit => 3,
            GiftType.PentaHit => 5,
            _ => int.MaxValue,
        };
        var scored = Round.ComboTimes + (Round.State == DefProto.Billiards.Types.State.Send ? 1 : 0);
        if (!Turn.Players.Contains(player) || scored < needed) return false;
        var isOffered = false;
        foreach (var mate in Turn.Players)
        {
            if (mate is Resident || !RoundGifts.AreDue(MatesOf(mate.Uid), mate.Uid) || Describe(mate, (GiftType)type) is not { } gift)
                continue;
            Push("room.billiards.giftInfo_push", new SCBilliardsGiftInfoPush { PlayerUid = mate.Uid, Gift = gift, GiftType = type });
            isOffered = true;
        }
        return isOffered;
    }

    /// <summary>Alone against each other, the players thank their opponent.</summary>
    protected override IEnumerable<Player> MatesOf(long player) =>
        teams.Find(team => team.Players.Count > 1 && team.Players.Exists(member => member.Uid == player))?.Players ?? Players;

    protected internal override int PriceOf(Player player, TableGift gift) =>
        offered.Contains((player.Uid, gift.ID)) && FindOffer(row => row.GiftID == gift.ID) is { } offer && Left(player, offer) > 0
            ? gift.Price * offer.Discount / Whole
            : gift.Price;

    protected internal override void OnGiven(Player player, Player target, TableGift gift, long amount)
    {
        if (!offered.Contains((player.Uid, gift.ID))) return;
        var bought = LoadToday(player);
        bought.Counts[gift.ID] = bought.Counts.GetValueOrDefault(gift.ID) + (int)amount;
        Server.Accounts.Save(player.Uid, "billiard gifts", bought);
    }

    private SCBilliardsEndGift? OfferAtEnd(Player player)
    {
        if (player is Resident) return null;
        var offers = new SCBilliardsEndGift();
        if (Server.Tables.Get<TableGift>()?.Find(PlainGift) is { } plain)
            offers.List.Add(
                new BilliardsGift
                {
                    GiftId = plain.ID, OriginPrice = plain.Price, DiscountPrice = plain.Price, Discount = Whole, AvailableTimes = -1
                });
        var special = winner!.Players.Contains(player) && Round.ComboTimes >= Clearance ? GiftType.OneShotWin : GiftType.TripleHit;
        if (Describe(player, special) is not { } gift) return offers;
        offers.List.Add(gift);
        if (special == GiftType.OneShotWin) offers.SpecialGiftType = (int)special;
        return offers;
    }

    private TableBilliards_Gift? FindOffer(Predicate<TableBilliards_Gift> wanted) =>
        Server.Tables.Get<TableBilliards_Gift>()?.Rows.Find(row => row.Group == "A" && wanted(row));

    /// <summary>A gift for less, while there is one left for today.</summary>
    private BilliardsGift? Describe(Player player, GiftType type)
    {
        if (FindOffer(row => row.GiftType == (int)type) is not { } offer
            || Server.Tables.Get<TableGift>()?.Find(offer.GiftID) is not { Price: > 0 } gift
            || Left(player, offer) is not (> 0 and var left))
            return null;
        offered.Add((player.Uid, gift.ID));
        return new BilliardsGift
        {
            GiftId = gift.ID, OriginPrice = gift.Price, DiscountPrice = gift.Price * offer.Discount / Whole, Discount = offer.Discount,
            AvailableTimes = left
        };
    }

    private int Left(Player player, TableBilliards_Gift offer) =>
        Math.Max(0, offer.DayTimes - LoadToday(player).Counts.GetValueOrDefault(offer.GiftID));

    private BoughtGifts LoadToday(Player player)
    {
        var today = Clock.Today;
        return Server.Accounts.Load<BoughtGifts>(player.Uid, "billiard gifts") is { } known && known.Day == today
            ? known
            : new BoughtGifts { Day = today };
    }

    /// <summary>How many of each gift a player has bought for less on a day.</summary>
    public sealed class BoughtGifts
    {
        public int Day { get; set; }

        public Dictionary<int, int> Counts { get; set; } = [];
    }
}
