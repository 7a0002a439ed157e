using DefProto;
using Tables;
using GiftType = DefProto.Billiards.Types.GiftType;

namespace Server;

/// <summary>Lets players buy gifts for each other at a discount, after good shots and at the end of a match.</summary>
public sealed partial class BilliardsRoom
{
    private const int PlainGift = 100002;
    private const int FullPercent = 100;

    /// <summary>Number of scoring shots in a row that unlocks a special gift offer. The winning shot doesn't count.</summary>
    private const int ClearanceShots = 7;

    private readonly HashSet<(long Uid, int Gift)> discountedGifts = [];

    /// <summary>
    /// Lets a player's team buy gifts at a discount after three or five scoring shots in a row. Returns whether any gift was offered.
    /// </summary>
    internal bool TryOfferGift(Player player, int giftType)
    {
        var needed = (GiftType)giftType switch
        {
            GiftType.TripleHit => 3,
            GiftType.PentaHit => 5,
            _ => int.MaxValue,
        };
        var scored = Round.ComboTimes + (Round.State == DefProto.Billiards.Types.State.Send ? 1 : 0);
        if (!CurrentTeam.Players.Contains(player) || scored < needed) return false;
        var isOffered = false;
        foreach (var mate in CurrentTeam.Players)
        {
            if (mate is Resident || !RoundGifts.HasGiftRecipient(FindGiftRecipients(mate.Uid), mate.Uid)
                || CreateDiscountedGift(mate, (GiftType)giftType) is not { } gift)
                continue;
            Push("room.billiards.giftInfo_push", new SCBilliardsGiftInfoPush { PlayerUid = mate.Uid, Gift = gift, GiftType = giftType });
            isOffered = true;
        }
        return isOffered;
    }

    /// <summary>Returns the player's team, or all players if they have no teammate.</summary>
    protected override IEnumerable<Player> FindGiftRecipients(long playerUid) =>
        teams.Find(team => team.Players.Count > 1 && team.Players.Exists(member => member.Uid == playerUid))?.Players ?? Players;

    protected internal override int GetGiftPrice(Player player, TableGift gift) =>
        discountedGifts.Contains((player.Uid, gift.ID)) && FindGiftOffer(row => row.GiftID == gift.ID) is { } offer
            && CountGiftsLeftToday(player, offer) > 0
            ? gift.Price * offer.Discount / FullPercent
            : gift.Price;

    protected internal override void OnGiftGiven(Player player, Player target, TableGift gift, long amount)
    {
        if (!discountedGifts.Contains((player.Uid, gift.ID))) return;
        var bought = LoadTodaysPurchases(player);
        bought.Counts[gift.ID] = bought.Counts.GetValueOrDefault(gift.ID) + (int)amount;
        Server.Accounts.Save(player.Uid, "billiard gifts", bought);
    }

    private SCBilliardsEndGift? CreateMatchEndOffers(Player player)
    {
        if (player is Resident) return null;
        var offers = new SCBilliardsEndGift();
        if (Server.Tables.Get<TableGift>()?.Find(PlainGift) is { } plain)
            offers.List.Add(
                new BilliardsGift
                {
                    GiftId = plain.ID, OriginPrice = plain.Price, DiscountPrice = plain.Price, Discount = FullPercent, AvailableTimes = -1
                });
        var special = CurrentTeam == winner && winner!.Players.Contains(player) && Round.ComboTimes >= ClearanceShots
            ? GiftType.OneShotWin
            : GiftType.TripleHit;
        if (CreateDiscountedGift(player, special) is not { } gift) return offers;
        offers.List.Add(gift);
        if (special == GiftType.OneShotWin) offers.SpecialGiftType = (int)special;
        return offers;
    }

    private TableBilliards_Gift? FindGiftOffer(Predicate<TableBilliards_Gift> condition) =>
        Server.Tables.Get<TableBilliards_Gift>()?.Rows.Find(row => row.Group == "A" && condition(row));

    /// <summary>Returns a discounted gift, or null if the player has reached today's limit.</summary>
    private BilliardsGift? CreateDiscountedGift(Player player, GiftType giftType)
    {
        if (FindGiftOffer(row => row.GiftType == (int)giftType) is not { } offer
            || Server.Tables.Get<TableGift>()?.Find(offer.GiftID) is not { Price: > 0 } gift
            || CountGiftsLeftToday(player, offer) is not (> 0 and var left))
            return null;
        discountedGifts.Add((player.Uid, gift.ID));
        return new BilliardsGift
        {
            GiftId = gift.ID, OriginPrice = gift.Price, DiscountPrice = gift.Price * offer.Discount / FullPercent,
            Discount = offer.Discount,
            AvailableTimes = left
        };
    }

    private int CountGiftsLeftToday(Player player, TableBilliards_Gift offer) =>
        Math.Max(0, offer.DayTimes - LoadTodaysPurchases(player).Counts.GetValueOrDefault(offer.GiftID));

    private BoughtGifts LoadTodaysPurchases(Player player)
    {
        var today = Clock.Today;
        return Server.Accounts.Load<BoughtGifts>(player.Uid, "billiard gifts") is { } known && known.Day == today
            ? known
            : new BoughtGifts { Day = today };
    }

    /// <summary>Counts how many discounted gifts of each kind a player has bought on one day.</summary>
    public sealed class BoughtGifts
    {
        public int Day { get; set; }

        public Dictionary<int, int> Counts { get; set; } = [];
    }
}
