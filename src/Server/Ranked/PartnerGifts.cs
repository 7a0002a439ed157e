using DefProto;
using Tables;

namespace Server;

/// <summary>Offers players gifts for their teammate when they reach certain grades in the ranked mode.</summary>
public sealed class PartnerGifts(ParkServer server) : Feature(server)
{
    private const string Kind = "partner gifts";

    private static readonly Refusal NoGift = new("OBE-035", "there is no such gift");
    private static readonly Refusal NotHere = new("OBE-103", "player is not in scene");
    private static readonly Refusal NotEnoughCoins = new("OBE-032", "coin is not enough");

    private Friends Friends => Server.Get<Friends>();

    /// <summary>Returns the gifts that teammates can give each other when they reach a grade, or null if there are none.</summary>
    internal Qualifying.Types.PartnerReward? CreateOfferForGrade(int grade)
    {
        if (Server.Tables.Get<TableQualifying_PartnerDanRewards>()?.Find(grade) is not { CRewardGiftID: { Length: > 0 } gifts } row)
            return null;
        var reward = new Qualifying.Types.PartnerReward { Count = row.CRewardCount };
        if (row.IsPaidGift) reward.PaidGifts.Add(gifts.Select(gift => CreateGiftOffer(gift, row.CPriceDiscount)));
        else reward.FreeGift = CreateGiftOffer(gifts[0], 100);
        return reward;
    }

    /// <summary>
    /// Offers a player gifts for their teammate, or returns null if there are none. Free gifts are saved until they are given.
    /// </summary>
    internal Qualifying.Types.PartnerReward? OfferGiftsForTeammate(Player player, Lobby lobby, int grade)
    {
        if (player is Resident
            || CreateOfferForGrade(grade) is not { } reward
            || lobby.Seats.Values.FirstOrDefault(seat => seat.Player != player)?.Player is not { } partner)
            return null;
        (reward.PartnerUid, reward.PartnerAccount) = (partner.Uid, partner.Account.Name);
        if (reward.FreeGift is not { } free) return reward;
        var gift = new PartnerGift { Id = Server.Clock.Milliseconds, Target = partner.Uid, Gift = free.Id, Count = reward.Count };
        Server.Accounts.Save(player.Uid, Kind, LoadFreeGifts(player).Append(gift).ToList());
        reward.RecordId.Add(gift.Id);
        return reward;
    }

    [Route("user.fennik.sendGift", RequiresDisk = true)]
    public Answer<SCFennikSendGift> GiveFreeGift(Player player, CSFennikSendGift request)
    {
        var gifts = LoadFreeGifts(player);
        if (gifts.Find(gift => request.RecordId.Contains(gift.Id) && gift.Target == request.TargetUid) is not { } given) return NoGift;
        if (FindGiftReceiver(player, given.Target) is not { } partner) return NotHere;
        gifts.Remove(given);
        Server.Accounts.Save(player.Uid, Kind, gifts);
        DeliverGift(player, partner, given.Gift, given.Count);
        return new SCFennikSendGift();
    }

    /// <summary>
    /// Sells a player a discounted gift for their teammate. The price comes from the server's tables, not from the request.
    /// </summary>
    [Route("user.qualifying.sendgift", RequiresDisk = true)]
    public Answer<SCQualifyingSendGift> SellGift(Player player, CSQualifyingSendGift request)
    {
        var pair = Server.Get<Seasons>().Current?.Pairs.Find(pair => pair.ConsistsOf(player.Uid, request.TargetUid));
        if (pair is null || pair.Rewarded < request.Dan || CreateOfferForGrade(request.Dan) is not { } reward) return NoGift;
        if (reward.PaidGifts.FirstOrDefault(gift => gift.Id == request.GiftId) is not { } gift) return NoGift;
        if (FindGiftReceiver(player, request.TargetUid) is not { } partner) return NotHere;
        if (!Server.Get<Wallet>().TakePayment(player, (long)gift.Price * reward.Count)) return NotEnoughCoins;
        Server.Get<Wallet>().PushBelongingsInGame(player);
        DeliverGift(player, partner, gift.Id, reward.Count);
        return new SCQualifyingSendGift();
    }

    private List<PartnerGift> LoadFreeGifts(Player player) => Server.Accounts.Load<List<PartnerGift>>(player.Uid, Kind) ?? [];

    /// <summary>Returns the teammate who will get a gift, or null if they have blocked the player.</summary>
    private PlayerSummary? FindGiftReceiver(Player player, long uid)
    {
        if (Friends.HasBlocked(uid, player.Uid)) return null;
        var seats = Server.Get<Lobbies>().Find(player)?.Seats.Values;
        return seats?.FirstOrDefault(seat => seat.Player.Uid == uid)?.Player is { } mate
            ? Friends.FindPerson(mate) : Friends.FindPerson(uid);
    }

    private void DeliverGift(Player player, PlayerSummary partner, int giftId, int count)
    {
        if (Server.Tables.Get<TableGift>()?.Find(giftId) is not { } row) return;
        // Only friends can receive gifts, so make the teammates friends first.
        if (!Friends.AreFriends(player.Uid, partner.Uid)) Friends.MakeFriends(player.Uid, partner.Uid);
        Server.Get<PrivateMessages>().AddGiftMessage(player, partner, row, count);
    }

    private DynamicGiftGoods CreateGiftOffer(int giftId, int discount)
    {
        var row = Server.Tables.Get<TableGift>()?.Find(giftId) ?? new TableGift();
        return new DynamicGiftGoods
        {
            Id = giftId, Name = row.Name ?? "", IconUrl = row.Icon ?? "", OriginalPrice = row.Price, Price = row.Price * discount / 100,
            Discount = discount
        };
    }
}
