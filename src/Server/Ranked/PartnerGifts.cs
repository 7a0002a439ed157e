using DefProto;
using Tables;

namespace Server;

/// <summary>Some grades let a player give their partner something, for nothing or for less.</summary>
public sealed class PartnerGifts(ParkServer server) : Feature(server)
{
    private const string Kind = "partner gifts";

    private static readonly Refusal NoGift = new("OBE-035", "there is no such gift");
    private static readonly Refusal NotHere = new("OBE-103", "player is not in scene");
    private static readonly Refusal TooPoor = new("OBE-032", "coin is not enough");

    private Friends Friends => Server.Get<Friends>();

    /// <summary>What a grade lets players give; none for most.</summary>
    internal Qualifying.Types.PartnerReward? Describe(int dan)
    {
        if (Server.Tables.Get<TableQualifying_PartnerDanRewards>()?.Find(dan) is not { CRewardGiftID: { Length: > 0 } gifts } row)
            return null;
        var reward = new Qualifying.Types.PartnerReward { Count = row.CRewardCount };
        if (row.IsPaidGift) reward.PaidGifts.Add(gifts.Select(gift => Describe(gift, row.CPriceDiscount)));
        else reward.FreeGift = Describe(gifts[0], 100);
        return reward;
    }

    /// <summary>Lets a player give their partner in the lobby what they have just reached.</summary>
    internal Qualifying.Types.PartnerReward? Offer(Player player, Lobby lobby, int dan)
    {
        if (player is Resident
            || Describe(dan) is not { } reward
            || lobby.Seats.Values.FirstOrDefault(seat => seat.Player != player)?.Player is not { } partner)
            return null;
        (reward.PartnerUid, reward.PartnerAccount) = (partner.Uid, partner.Account.Name);
        if (reward.FreeGift is not { } free) return reward;
        var gift = new PartnerGift { Id = Server.Clock.Milliseconds, Target = partner.Uid, Gift = free.Id, Count = reward.Count };
        Server.Accounts.Save(player.Uid, Kind, Load(player).Append(gift).ToList());
        reward.RecordId.Add(gift.Id);
        return reward;
    }

    [Route("user.fennik.sendGift", RequiresDisk = true)]
    public Answer<SCFennikSendGift> Give(Player player, CSFennikSendGift request)
    {
        var gifts = Load(player);
        if (gifts.Find(gift => request.RecordId.Contains(gift.Id) && gift.Target == request.TargetUid) is not { } given) return NoGift;
        if (FindPartner(player, given.Target) is not { } partner) return NotHere;
        gifts.Remove(given);
        Server.Accounts.Save(player.Uid, Kind, gifts);
        Deliver(player, partner, given.Gift, given.Count);
        return new SCFennikSendGift();
    }

    /// <summary>The price is the park's own, whatever the request says.</summary>
    [Route("user.qualifying.sendgift", RequiresDisk = true)]
    public Answer<SCQualifyingSendGift> Sell(Player player, CSQualifyingSendGift request)
    {
        var pair = Server.Get<Seasons>().Current?.Pairs.Find(pair => pair.Is(player.Uid, request.TargetUid));
        if (pair is null || pair.Rewarded < request.Dan || Describe(request.Dan) is not { } reward) return NoGift;
        if (reward.PaidGifts.FirstOrDefault(gift => gift.Id == request.GiftId) is not { } gift) return NoGift;
        if (FindPartner(player, request.TargetUid) is not { } partner) return NotHere;
        if (!Server.Get<Wallet>().Take(player, (long)gift.Price * reward.Count)) return TooPoor;
        Server.Get<Wallet>().ShowInGame(player);
        Deliver(player, partner, gift.Id, reward.Count);
        return new SCQualifyingSendGift();
    }

    private List<PartnerGift> Load(Player player) => Server.Accounts.Load<List<PartnerGift>>(player.Uid, Kind) ?? [];

    /// <summary>
    /// Whoever will hear nothing of the player can't be given anything. It comes by letter, also to who has gone on after the match.
    /// </summary>
    private PlayerSummary? FindPartner(Player player, long uid)
    {
        if (Friends.HasBlocked(uid, player.Uid)) return null;
        var seats = Server.Get<Lobbies>().Find(player)?.Seats.Values;
        return seats?.FirstOrDefault(seat => seat.Player.Uid == uid)?.Player is { } mate ? Friends.Find(mate) : Friends.Find(uid);
    }

    private void Deliver(Player player, PlayerSummary partner, int gift, int count)
    {
        if (Server.Tables.Get<TableGift>()?.Find(gift) is not { } row) return;
        // A couple need not be friends yet.
        if (!Friends.AreFriends(player.Uid, partner.Uid)) Friends.Join(player.Uid, partner.Uid);
        Server.Get<PrivateMessages>().Remember(player, partner, row, count);
    }

    private DynamicGiftGoods Describe(int id, int discount)
    {
        var row = Server.Tables.Get<TableGift>()?.Find(id) ?? new TableGift();
        return new DynamicGiftGoods
        {
            Id = id, Name = row.Name ?? "", IconUrl = row.Icon ?? "", OriginalPrice = row.Price, Price = row.Price * discount / 100,
            Discount = discount
        };
    }
}
