using DefProto;
using Tables;
using Box = DefProto.SCBlindboxDetail.Types.Box;

namespace Server;

/// <summary>
/// The lucky bags of couples. The two earn points while they talk with each other and on rides that they take together; when
/// there are enough, both get a bag, and send it to the other with a gift of their choice, cheaper than in the shop. The next
/// points count when both have sent theirs.
/// </summary>
public sealed class LuckyBags(ParkServer server) : Feature(server)
{
    private const int MostPoints = 100;
    private const int TalkPoints = 2;
    private const int Choices = 3;
    private const int Refreshes = 3;
    private const string Kept = "lucky bag";

    /// <summary>Who comes from this host app sends their bags for nothing.</summary>
    private const string FreeOffer = "b";

    /// <summary>Clients report every 30 seconds; when both do, one of the two reports counts.</summary>
    private static readonly TimeSpan TalkTime = TimeSpan.FromSeconds(25);

    private static readonly Refusal NoPartner = new("OBE-501", "invalid couple");
    private static readonly Refusal NotTogether = new("OBE-103", "player is not in scene");
    private static readonly Refusal NoBag = new("OBE-074", "there is no such bag");
    private static readonly Refusal TooPoor = new("OBE-032", "coin is not enough");

    /// <summary>What is left to pay of a gift's price, in percent.</summary>
    private static readonly int[] Discounts = [70, 75, 80, 85, 90];

    /// <summary>The couples for whom a report has just counted.</summary>
    private readonly HashSet<long> talked = [];

    [Route("room.blindbox.update")]
    public Answer<SCBlindboxUpdate> Talk(Player player, CSBlindboxUpdate request)
    {
        if (FindPartner(player) is not { } partner) return NoPartner;
        var couple = KeyOf(player.Uid, partner.Uid);
        if (!CanTalk(player, partner) || !talked.Add(couple)) return new SCBlindboxUpdate();
        Server.Clock.After(TalkTime, () => talked.Remove(couple));
        Earn(player, partner, TalkPoints);
        return new SCBlindboxUpdate();
    }

    [Route("room.blindbox.use", RequiresDisk = true)]
    public Answer<SCBlindboxUse> Send(Player player, Scene scene, CSBlindboxUse request)
    {
        if (FindPartner(player) is not { } partner) return NoPartner;
        // Who is in the middle of a game gets it later.
        if (partner.Scene is not { } there || there.Get<SceneRound>().Room is not null) return NotTogether;
        var bags = Load(player.Uid, partner.Uid);
        if (bags.BoxAmount.GetValueOrDefault(player.Uid) < 1
            || bags.BoxDetail.GetValueOrDefault(player.Uid)?.Groups.ElementAtOrDefault(request.GroupId) is not { } gift)
            return NoBag;
        if (player is not Resident && player.ClientType != FreeOffer)
        {
            if (!Server.Get<Wallet>().Take(player, gift.DiscountPrice)) return TooPoor;
            Server.Get<Wallet>().Show(player);
        }
        there.Happen(new Event
        {
            TypeId = Event.Types.EventType.BlindBox,
            FromUid = player.Uid,
            TargetUid = partner.Uid,
            Item = new Item { TypeId = gift.GiftId, Amount = 1 },
        });
        bags.BoxAmount[player.Uid]--;
        if (bags.BoxAmount.Values.All(amount => amount < 1)) bags.CurPoint = 0;
        Keep(bags, player, partner);
        return new SCBlindboxUse();
    }

    [Route("room.blindbox.refresh", RequiresDisk = true)]
    public Answer<SCBlindboxRefresh> Refresh(Player player, CSBlindboxRefresh request)
    {
        if (FindPartner(player) is not { } partner) return NoPartner;
        var bags = Load(player.Uid, partner.Uid);
        if (bags.BoxDetail.GetValueOrDefault(player.Uid) is not { AvailableRefreshTimes: > 0 and var left }) return NoBag;
        bags.BoxDetail[player.Uid] = Offer(left - 1);
        Keep(bags, player, partner);
        return new SCBlindboxRefresh();
    }

    public override void OnJoined(Scene scene, Player player)
    {
        if (player is Resident || Server.Get<Couples>().FindPartner(player.Uid) is not { } known) return;
        player.Push("room.blindbox.state", Load(player.Uid, known.Uid));
        if (FindPartner(player) is Resident resident) SendSoon(resident, player);
    }

    /// <summary>Two have become a couple, and see their bag. What either of them filled with somebody else is gone.</summary>
    internal void Begin(Player one, Player other) => Keep(Empty(one.Uid, other.Uid), one, other);

    /// <summary>Two ride together, or have reached something together: when they are a couple, some of it counts.</summary>
    internal void Ride(Player one, Player other, FacilityType ride)
    {
        if (FindPartner(one) == other && Server.Tables.Get<TableFacility>()?.Find((int)ride) is { BlindboxPoint: > 0 and var points })
            Earn(one, other, points);
    }

    /// <summary>Two talk with each other, in the park or on a ride. Residents need no voice room to hear whom they ride with.</summary>
    private bool CanTalk(Player one, Player other) =>
        Server.Get<VoiceChannels>().ShareChannel(one, other) || Server.Get<VoiceRooms>().ShareRoom(one, other)
        || (other is Resident { IsOccupied: true } && other.Scene == one.Scene);

    private static long KeyOf(long one, long other) => Math.Min(one, other);

    private Player? FindPartner(Player player) =>
        Server.Get<Couples>().FindPartner(player.Uid) is { } partner
            ? Server.Get<PlayerInteractions>().FindPlayerOrResident(partner.Uid) : null;

    private SCBlindboxState Load(long one, long other) =>
        Server.Accounts.Load<SCBlindboxState>(KeyOf(one, other), Kept) ?? Empty(one, other);

    private static SCBlindboxState Empty(long one, long other) => new() { MaxPoint = MostPoints, BoxAmount = { { one, 0 }, { other, 0 } } };

    private void Keep(SCBlindboxState bags, Player one, Player other)
    {
        Server.Accounts.Save(KeyOf(one.Uid, other.Uid), Kept, bags);
        one.Push("room.blindbox.state", bags);
        other.Push("room.blindbox.state", bags);
    }

    private void Earn(Player one, Player other, int points)
    {
        var bags = Load(one.Uid, other.Uid);
        if (bags.CurPoint >= MostPoints) return;
        bags.CurPoint = Math.Min(bags.CurPoint + points, MostPoints);
        if (bags.CurPoint == MostPoints)
        {
            foreach (var player in new[] { one, other })
            {
                bags.BoxAmount[player.Uid] = 1;
                bags.BoxDetail[player.Uid] = Offer(Refreshes);
            }
        }
        Keep(bags, one, other);
        if (one is Resident first) SendSoon(first, other);
        if (other is Resident second) SendSoon(second, one);
    }

    /// <summary>A resident sends their bag after a while, when they hold one.</summary>
    private void SendSoon(Resident resident, Player partner)
    {
        if (Load(resident.Uid, partner.Uid).BoxAmount.GetValueOrDefault(resident.Uid) < 1) return;
        Server.Clock.After(TimeSpan.FromSeconds(15 + Server.Random.Next(15)), () =>
        {
            if (resident.Scene is { } scene && scene == partner.Scene)
                Send(resident, scene, new CSBlindboxUse { GroupId = Server.Random.Next(Choices) });
        });
    }

    private SCBlindboxDetail Offer(int refreshes)
    {
        var left = Server.Tables.Get<TableBlindBox>()?.Rows.Where(row => row.Group == 1).ToList() ?? [];
        var offer = new SCBlindboxDetail { AvailableRefreshTimes = refreshes };
        while (offer.Groups.Count < Choices && left.Count > 0)
        {
            var row = Draw(left);
            left.Remove(row);
            if (Server.Tables.Get<TableGift>()?.Find(row.GiftID) is not { } gift) continue;
            var discount = Discounts[Server.Random.Next(Discounts.Length)];
            offer.Groups.Add(
                new Box { GiftId = gift.ID, Price = gift.Price, Discount = discount, DiscountPrice = gift.Price * discount / 100 });
        }
        return offer;
    }

    private TableBlindBox Draw(List<TableBlindBox> rows)
    {
        var at = Server.Random.Next(rows.Sum(row => row.Weight));
        return rows.First(row => (at -= row.Weight) < 0);
    }
}
