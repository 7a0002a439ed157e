using DefProto;
using Tables;
using Box = DefProto.SCBlindboxDetail.Types.Box;

namespace Server;

/// <summary>
/// Couples earn lucky bags by talking and riding together. With a lucky bag, a player can buy their partner a gift at a discount.
/// </summary>
public sealed class LuckyBags(ParkServer server) : Feature(server)
{
    private const int MaxPoints = 100;
    private const int TalkPoints = 2;
    private const int GiftChoices = 3;
    private const int MaxRefreshes = 3;
    private const string SaveKind = "lucky bag";

    /// <summary>Players with this type of client send lucky bags for free.</summary>
    private const string FreeBagClientType = "b";

    /// <summary>Minimum time between two rewards for talking, because both partners' clients report each conversation.</summary>
    private static readonly TimeSpan TalkTime = TimeSpan.FromSeconds(25);

    private static readonly Refusal NoPartner = new("OBE-501", "invalid couple");
    private static readonly Refusal NotTogether = new("OBE-103", "player is not in scene");
    private static readonly Refusal NoBag = new("OBE-074", "there is no such bag");
    private static readonly Refusal TooPoor = new("OBE-032", "coin is not enough");

    /// <summary>Possible prices of the gifts in a lucky bag, as percentages of the full price.</summary>
    private static readonly int[] Discounts = [70, 75, 80, 85, 90];

    /// <summary>Couples who have just earned points for talking. The lower uid of the two partners identifies the couple.</summary>
    private readonly HashSet<long> recentTalks = [];

    [Route("room.blindbox.update")]
    public Answer<SCBlindboxUpdate> OnTalkReported(Player player, CSBlindboxUpdate request)
    {
        if (FindPartner(player) is not { } partner) return NoPartner;
        var couple = GetCoupleKey(player.Uid, partner.Uid);
        if (!AreTalking(player, partner) || !recentTalks.Add(couple)) return new SCBlindboxUpdate();
        Server.Clock.RunAfter(TalkTime, () => recentTalks.Remove(couple));
        AddPointsToCouple(player, partner, TalkPoints);
        return new SCBlindboxUpdate();
    }

    [Route("room.blindbox.use", RequiresDisk = true)]
    public Answer<SCBlindboxUse> SendBag(Player player, Scene scene, CSBlindboxUse request)
    {
        if (FindPartner(player) is not { } partner) return NoPartner;
        // Players can't receive a lucky bag during a mini-game.
        if (partner.Scene is not { } partnerScene || partnerScene.Get<SceneRound>().Room is not null) return NotTogether;
        var bags = LoadBags(player.Uid, partner.Uid);
        if (bags.BoxAmount.GetValueOrDefault(player.Uid) < 1
            || bags.BoxDetail.GetValueOrDefault(player.Uid)?.Groups.ElementAtOrDefault(request.GroupId) is not { } gift)
            return NoBag;
        if (player is not Resident && player.ClientType != FreeBagClientType)
        {
            if (!Server.Get<Wallet>().TakePayment(player, gift.DiscountPrice)) return TooPoor;
            Server.Get<Wallet>().PushBelongings(player);
        }
        partnerScene.AddEvent(new Event
        {
            TypeId = Event.Types.EventType.BlindBox,
            FromUid = player.Uid,
            TargetUid = partner.Uid,
            Item = new Item { TypeId = gift.GiftId, Amount = 1 },
        });
        bags.BoxAmount[player.Uid]--;
        if (bags.BoxAmount.Values.All(amount => amount < 1)) bags.CurPoint = 0;
        SaveAndPushBags(bags, player, partner);
        return new SCBlindboxUse();
    }

    [Route("room.blindbox.refresh", RequiresDisk = true)]
    public Answer<SCBlindboxRefresh> ReplaceOfferedGifts(Player player, CSBlindboxRefresh request)
    {
        if (FindPartner(player) is not { } partner) return NoPartner;
        var bags = LoadBags(player.Uid, partner.Uid);
        if (bags.BoxDetail.GetValueOrDefault(player.Uid) is not { AvailableRefreshTimes: > 0 and var refreshesLeft }) return NoBag;
        bags.BoxDetail[player.Uid] = DrawGifts(refreshesLeft - 1);
        SaveAndPushBags(bags, player, partner);
        return new SCBlindboxRefresh();
    }

    public override void OnJoined(Scene scene, Player player)
    {
        if (player is Resident || Server.Get<Couples>().FindPartner(player.Uid) is not { } known) return;
        player.Push("room.blindbox.state", LoadBags(player.Uid, known.Uid));
        if (FindPartner(player) is Resident resident) SendBagSoon(resident, player);
    }

    /// <summary>Gives a new couple empty lucky bags. Points that they earned with former partners are lost.</summary>
    internal void ResetForNewCouple(Player first, Player second) => SaveAndPushBags(CreateEmptyBags(first.Uid, second.Uid), first, second);

    /// <summary>Adds points for two players who have taken a ride or finished a game together, if they are a couple.</summary>
    internal void AddRidePoints(Player first, Player second, FacilityType ride)
    {
        if (FindPartner(first) == second && Server.Tables.Get<TableFacility>()?.Find((int)ride) is { BlindboxPoint: > 0 and var points })
            AddPointsToCouple(first, second, points);
    }

    /// <summary>Returns whether two partners are talking. Residents count as talking while they are busy in the player's scene.</summary>
    private bool AreTalking(Player player, Player partner) =>
        Server.Get<VoiceChannels>().AreInSameChannel(player, partner) || Server.Get<VoiceRooms>().AreInSameRoom(player, partner)
        || (partner is Resident { IsOccupied: true } && partner.Scene == player.Scene);

    private static long GetCoupleKey(long firstUid, long secondUid) => Math.Min(firstUid, secondUid);

    private Player? FindPartner(Player player) =>
        Server.Get<Couples>().FindPartner(player.Uid) is { } partner
            ? Server.Get<PlayerInteractions>().FindPlayerOrResident(partner.Uid) : null;

    private SCBlindboxState LoadBags(long firstUid, long secondUid) =>
        Server.Accounts.Load<SCBlindboxState>(GetCoupleKey(firstUid, secondUid), SaveKind) ?? CreateEmptyBags(firstUid, secondUid);

    private static SCBlindboxState CreateEmptyBags(long firstUid, long secondUid) =>
        new() { MaxPoint = MaxPoints, BoxAmount = { { firstUid, 0 }, { secondUid, 0 } } };

    private void SaveAndPushBags(SCBlindboxState bags, Player one, Player other)
    {
        Server.Accounts.Save(GetCoupleKey(one.Uid, other.Uid), SaveKind, bags);
        one.Push("room.blindbox.state", bags);
        other.Push("room.blindbox.state", bags);
    }

    private void AddPointsToCouple(Player one, Player other, int points)
    {
        var bags = LoadBags(one.Uid, other.Uid);
        if (bags.CurPoint >= MaxPoints) return;
        bags.CurPoint = Math.Min(bags.CurPoint + points, MaxPoints);
        if (bags.CurPoint == MaxPoints)
        {
            foreach (var player in new[] { one, other })
            {
                bags.BoxAmount[player.Uid] = 1;
                bags.BoxDetail[player.Uid] = DrawGifts(MaxRefreshes);
            }
        }
        SaveAndPushBags(bags, one, other);
        if (one is Resident first) SendBagSoon(first, other);
        if (other is Resident second) SendBagSoon(second, one);
    }

    /// <summary>Lets a resident send their lucky bag after a while, if they have one.</summary>
    private void SendBagSoon(Resident resident, Player partner)
    {
        if (LoadBags(resident.Uid, partner.Uid).BoxAmount.GetValueOrDefault(resident.Uid) < 1) return;
        Server.Clock.RunAfter(TimeSpan.FromSeconds(15 + Server.Random.Next(15)), () =>
        {
            if (resident.Scene is { } scene && scene == partner.Scene)
                SendBag(resident, scene, new CSBlindboxUse { GroupId = Server.Random.Next(GiftChoices) });
        });
    }

    private SCBlindboxDetail DrawGifts(int refreshesLeft)
    {
        var remainingRows = Server.Tables.Get<TableBlindBox>()?.Rows.Where(row => row.Group == 1).ToList() ?? [];
        var offer = new SCBlindboxDetail { AvailableRefreshTimes = refreshesLeft };
        while (offer.Groups.Count < GiftChoices && remainingRows.Count > 0)
        {
            var row = PickRandomByWeight(remainingRows);
            remainingRows.Remove(row);
            if (Server.Tables.Get<TableGift>()?.Find(row.GiftID) is not { } gift) continue;
            var discount = Discounts[Server.Random.Next(Discounts.Length)];
            offer.Groups.Add(
                new Box { GiftId = gift.ID, Price = gift.Price, Discount = discount, DiscountPrice = gift.Price * discount / 100 });
        }
        return offer;
    }

    private TableBlindBox PickRandomByWeight(List<TableBlindBox> rows)
    {
        var roll = Server.Random.Next(rows.Sum(row => row.Weight));
        return rows.First(row => (roll -= row.Weight) < 0);
    }
}
