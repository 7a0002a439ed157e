using DefProto;
using Tables;
using GiftType = DefProto.Billiards.Types.GiftType;

namespace Server;

/// <summary>What players may give each other for less, because somebody has played well.</summary>
public sealed partial class BilliardsRoom
{
    private const int PlainGift = 100002;
    private const int Whole = 100;

    private readonly Dictionary<(long Uid, int Gift), int> discounts = [];

    private TableBilliards_Gift? FindOffer(int type) => Server.Tables.Get<TableBilliards_Gift>()?.Rows.Find(row => row is { Group: "A" } && row.GiftType == type);

    /// <summary>Three or five shots in a row that scored; the last one counts when it also won.</summary>
    internal bool OfferGift(Player player, int type)
    {
        var (needed, isKnown) = ((GiftType)type) switch
        {
            GiftType.TripleHit => (3, true),
            GiftType.PentaHit => (5, true),
            _ => (0, false),
        };
        if (!isKnown || !Turn.Players.Contains(player) || Round.ComboTimes + (Round.State == DefProto.Billiards.Types.State.Send ? 1 : 0) < needed) return false;
        if (FindOffer(type) is not { } row || Describe(player, row.GiftID, row.Discount, row.DayTimes) is not { } gift) return false;
        Push("room.billiards.giftInfo_push", new SCBilliardsGiftInfoPush { PlayerUid = player.Uid, Gift = gift, GiftType = type });
        return true;
    }

    protected internal override int PriceOf(Player player, TableGift gift) => gift.Price * discounts.GetValueOrDefault((player.Uid, gift.ID), Whole) / Whole;

    private SCBilliardsEndGift? OfferAtEnd(Player player)
    {
        if (player is Resident) return null;
        var offers = new SCBilliardsEndGift();
        if (Describe(player, PlainGift, Whole, -1) is { } plain) offers.List.Add(plain);
        var special = winner!.Players.Contains(player) && Round.ComboTimes >= 6 ? GiftType.OneShotWin : GiftType.TripleHit;
        if (special == GiftType.OneShotWin) offers.SpecialGiftType = (int)special;
        if (FindOffer((int)special) is { } row && Describe(player, row.GiftID, row.Discount, row.DayTimes) is { } gift) offers.List.Add(gift);
        return offers;
    }

    private BilliardsGift? Describe(Player player, int id, int discount, int times)
    {
        if (Server.Tables.Get<TableGift>()?.Find(id) is not { Price: > 0 } row) return null;
        if (discount < Whole) discounts[(player.Uid, id)] = discount;
        return new BilliardsGift { GiftId = id, OriginPrice = row.Price, DiscountPrice = row.Price * discount / Whole, Discount = discount, AvailableTimes = times };
    }
}
