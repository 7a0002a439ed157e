using DefProto;
using Tables;
using GoodsType = DefProto.Type;

namespace Server;

/// <summary>
/// The park's shop: looks, cues, gifts, and the things that players use on each other. Prices are the tables' own; whoever
/// asks says only what they want.
/// </summary>
public sealed class Goods(ParkServer server) : Feature(server)
{
    private const int MostAtOnce = 99;
    private const int OnSomebody = 1;
    private const int Hammer = 200001;
    private const int Glove = 200003;

    // The client's own figures for a player who is hit: half a second at 8 units a second, once the glove has arrived.
    private const int KnockSteps = 5;
    private const float KnockStep = 0.8f;
    private static readonly TimeSpan GloveTime = TimeSpan.FromSeconds(0.8);
    private static readonly TimeSpan KnockTime = TimeSpan.FromSeconds(0.1);

    private static readonly Refusal NotSold = new("OBE-031", "that is not for sale here");
    private static readonly Refusal TooPoor = new("OBE-032", "coin is not enough");
    private static readonly Refusal NoneLeft = new("OBE-033", "the player holds none of these");
    private static readonly Refusal GivenAlready = new("OBE-036", "there is one already");
    private static readonly Refusal NotHere = new("OBE-103", "player is not in scene");
    private static readonly Refusal TooMuch = new("OBE-037", "they still have enough of the player", "太快啦，让TA先慢慢看，过一会儿再来吧");
    private static readonly Refusal StillDazed = new("OBE-037", "they have been hit often enough", "TA已经晕头转向啦，让TA先缓一缓吧");

    /// <summary>Whatever is done to somebody is shown for some seconds, to all around them and one after the other.</summary>
    private readonly RateLimit<(long From, long To)> favours = new(server.Clock, TimeSpan.FromSeconds(3), atOnce: 20);

    /// <summary>
    /// For how many milliseconds somebody is held by blows. They want to do something else as well, however many take turns; who is hit by
    /// all at once is soon free.
    /// </summary>
    private readonly RateLimit<long> dazes = new(server.Clock, TimeSpan.FromMilliseconds(3), atOnce: 30_000);

    /// <summary>A player buys a look for themselves. Who has it already gets more time.</summary>
    [Route("room.goods.buy", RequiresDisk = true)]
    public Answer<SCGoodsBuy> Buy(Player player, CSGoodsBuy request)
    {
        if (request.Type != GoodsType.Erole || FindAvatar(request.Id) is not { } row) return NotSold;
        if (Pay(player, row.Price, request.Amount) is { } refusal) return refusal;
        AddAvatar(player, row, request.Amount);
        Server.Get<Wallet>().Show(player);
        return new SCGoodsBuy
        {
            GoldCoin = (ulong)player.Account.Gold, GiftCoin = (ulong)player.Account.GiftCoins, RelationId = NewPurchase()
        };
    }

    /// <summary>A player buys something that takes effect at once, mostly on somebody else.</summary>
    [Route("room.goods.use", RequiresDisk = true)]
    public Answer<SCGoodsBuyAndUse> BuyAndUse(Player player, Scene scene, CSGoodsBuyAndUse request)
    {
        var refusal = request.Type switch
        {
            GoodsType.Egift => Give(player, scene, request),
            GoodsType.Eprops => UseBought(player, scene, request),
            GoodsType.Erole => Dress(player, scene, request),
            _ => NotSold,
        };
        if (refusal is not null) return refusal;
        return new SCGoodsBuyAndUse
        {
            GoldCoin = (ulong)player.Account.Gold, GiftCoin = (ulong)player.Account.GiftCoins, RelationId = NewPurchase()
        };
    }

    /// <summary>A player uses something that they hold and need not pay for.</summary>
    [Route("room.props.use", RequiresDisk = true)]
    public Answer<SCPropsUse> Use(Player player, Scene scene, CSPropsUse request)
    {
        if (FindProps(request.Id) is not { } row) return NotSold;
        if (FindTarget(player, scene, row, request.TargetPlayerId) is not { } target) return NotHere;
        if (RefuseHaste(player, target.Uid, row) is { } refusal) return refusal;
        if (request.Amount == 1 && Server.Get<Contests>().TakeHammer(player, row.ID))
        {
            Strike(player, scene, target, row.ID, row.ValidTime);
            return new SCPropsUse();
        }
        var held = player.Account.User.Props.FirstOrDefault(props => props.Id == row.ID)?.Amount ?? 0;
        if (request.Amount < 1 || request.Amount > held) return NoneLeft;
        Server.Accounts.Change(player.Account, user =>
        {
            var props = user.Props.First(props => props.Id == row.ID);
            props.Amount -= (int)request.Amount;
            if (props.Amount == 0) user.Props.Remove(props);
        });
        Strike(player, scene, target, row.ID, row.ValidTime, (int)request.Amount);
        Server.Get<Wallet>().Show(player);
        return new SCPropsUse();
    }

    /// <summary>A player buys a cue, for themselves or as a present for somebody who need not be here.</summary>
    [Route("user.goods.buy", RequiresDisk = true)]
    public Answer<SCUserGoodsBuy> BuyCue(Player player, CSUserGoodsBuy request)
    {
        if (request.Type != GoodsType.Ecue || Server.Tables.Get<TableBilliards_Cue>()?.Find(request.Id) is not { Price: > 0 } row)
            return NotSold;
        var houses = Server.Get<Lobbies>();
        var resident = houses.Find(player)?.Seats.Values.Select(seat => seat.Player).OfType<Resident>()
            .FirstOrDefault(resident => resident.Uid == request.TargetUid);
        var owner = request.TargetUid == 0 ? player.Account : Server.Accounts.Find(request.TargetUid);
        if ((resident is null && owner is null) || IsBlocked(player, request.TargetUid)) return NotHere;
        if (RefuseHaste(player, owner == player.Account ? player.Uid : request.TargetUid) is { } tooSoon) return tooSoon;
        if (Pay(player, row.Price, request.Amount) is { } refusal) return refusal;

        if (resident is null) AddCue(player, owner!, row, request.Amount);
        else
        {
            resident.Cue = row.ID;
            houses.PushState(player);
        }
        Server.Get<Wallet>().ShowInGame(player);
        return new SCUserGoodsBuy
        {
            GoldCoin = (ulong)player.Account.Gold, GiftCoin = (ulong)player.Account.GiftCoins, RelationId = NewPurchase()
        };
    }

    private void AddCue(Player from, Account owner, TableBilliards_Cue row, long amount)
    {
        var cue = new PlayerProps { Id = row.ID, Amount = 1, Type = (int)GoodsType.Ecue };
        Server.Accounts.Change(owner, user =>
        {
            var known = user.Props.FirstOrDefault(props => props.Id == row.ID);
            cue.Deadline = Prolong(known?.Deadline ?? 0, row.ValidTime, amount);
            if (known is not null) user.Props.Remove(known);
            user.Props.Add(cue);
        });
        if (owner != from.Account)
            Server.Find(owner.Uid)?.Push("user.goods.send_push", new SCUserGoodsSendPush { SenderUid = from.Uid, Props = cue });
    }

    /// <summary>What was done to a player, and what they have paid for, outlasts a lost connection.</summary>
    public override void OnLogin(Player player)
    {
        if (Server.Accounts.Load<PlayerState>(player.Uid, "effects") is { } kept) player.State.Props.Add(kept.Props.Where(IsRunning));
    }

    /// <summary>Has something take effect on somebody for a while, and tells everybody who did it.</summary>
    /// <param name="seconds">How long it lasts; 0 for what is over at once.</param>
    public void Strike(Player from, Scene scene, Player target, int id, int seconds, int amount = 1)
    {
        var effects = target.State.Props;
        var running = effects.Where(IsRunning).ToList();
        effects.Clear();
        effects.Add(running);
        var deadline = Server.Clock.Milliseconds + seconds * 1000L;
        if (Holds(id))
        {
            var before = running.Where(effect => Holds(effect.PropsId)).Select(effect => effect.Deadline).Append(Server.Clock.Milliseconds);
            dazes.AddUse(target.Uid, (int)(deadline - before.Max()));
        }
        for (var i = 0; i < amount && seconds > 0; i++) effects.Add(new PlayerStateProps { PropsId = id, Deadline = deadline });
        // All of it goes to everybody with each of their steps.
        foreach (var oldest in effects.Where(effect => effect.PropsId == id).SkipLast(MostAtOnce).ToList()) effects.Remove(oldest);
        if (target is Resident resident) Suffer(resident, from, id, TimeSpan.FromSeconds(seconds));
        else Server.Accounts.Save(target.Uid, "effects", new PlayerState { Props = { effects } });
        scene.Move(target);
        Tell(scene, Event.Types.EventType.Props, from, target, id, amount);
    }

    /// <summary>Shows everybody a gift, whoever has paid for it. Some do their receiver good for a while.</summary>
    public void Hand(Player from, Scene scene, Player target, TableGift gift, long amount = 1)
    {
        Tell(scene, Event.Types.EventType.FennikGift, from, target, gift.ID, amount);
        if (Server.Tables.Get<TableItem>()?.Find(gift.ItemID) is { ValidTime: > 0 } item)
            Strike(from, scene, target, gift.ID, item.ValidTime);
    }

    /// <summary>Gives a player a look that they have won. False when there is no such look.</summary>
    public bool Award(Player player, int avatar)
    {
        if (FindAvatar(avatar) is not { } row) return false;
        AddAvatar(player, row, 1);
        Server.Get<Wallet>().Show(player);
        return true;
    }

    private static bool Holds(int id) => id is Hammer or Glove;

    private static string NewPurchase() => Guid.CreateVersion7().ToString("N");

    private static void Tell(Scene scene, Event.Types.EventType what, Player from, Player target, int id, long amount) =>
        scene.Happen(
            new Event { TypeId = what, FromUid = from.Uid, TargetUid = target.Uid, Item = new Item { TypeId = id, Amount = (int)amount } });

    private Player? FindTarget(Player player, Scene scene, TableProps row, long uid) =>
        row.TargetType != OnSomebody ? player : FindTarget(player, scene, uid);

    /// <summary>Nobody is struck by whom they have blocked, or gets anything from them.</summary>
    private Player? FindTarget(Player player, Scene scene, long uid) => IsBlocked(player, uid) ? null : scene.Find(uid);

    private bool IsBlocked(Player player, long uid) => Server.Get<PlayerInteractions>().BlockedWith(player).Contains(uid);

    /// <summary>Why a player can't do anything to somebody else now; none when they can.</summary>
    internal Refusal? RefuseTreat(Player player, long uid) => IsBlocked(player, uid) ? NotHere : RefuseHaste(player, uid);

    private Refusal? RefuseHaste(Player player, long uid, TableProps? row = null)
    {
        if (player.Uid == uid) return null;
        if (row?.TargetType == OnSomebody && !dazes.Allows(uid)) return StillDazed;
        return favours.TryTake((player.Uid, uid)) ? null : TooMuch;
    }

    private TableAvatar? FindAvatar(int id) => Server.Tables.Get<TableAvatar>()?.Find(id) is { Price: > 0 } row ? row : null;

    private TableProps? FindProps(int id) => Server.Tables.Get<TableProps>()?.Find(id) is { UseInPark: true } row ? row : null;

    private bool IsRunning(PlayerStateProps effect) => effect.Deadline > Server.Clock.Milliseconds;

    /// <summary>Residents have no client that holds them still or lets them fly.</summary>
    private void Suffer(Resident resident, Player from, int id, TimeSpan time)
    {
        if (!Holds(id) || resident.IsOccupied) return;
        resident.Goal = null;
        resident.NextDecision = Server.Clock.Now + time;
        resident.Transform = new PlayerTransform(resident.Transform) { Speed = 0 };
        var way = resident.Position - from.Position;
        if (id != Glove || way.Length() < 0.01f) return;
        way *= KnockStep / way.Length();
        for (var i = 0; i < KnockSteps; i++) Server.Clock.After(GloveTime + i * KnockTime, () => Push(resident, way));
    }

    private static void Push(Resident resident, Vector3 way)
    {
        if (resident.Scene is not { } scene || resident.IsOccupied) return;
        resident.Transform = new PlayerTransform(resident.Transform) { Rotation = Angle.YawOf(-way) };
        resident.Transform.Position = new DefProto.Vector3(resident.Transform.Position)
        {
            X = resident.Position.X + way.X, Z = resident.Position.Z + way.Z
        };
        scene.Move(resident);
    }

    /// <summary>Takes the price of so many, or tells why not.</summary>
    private Refusal? Pay(Player player, int price, long amount)
    {
        if (amount is < 1 or > MostAtOnce) return NotSold;
        return Server.Get<Wallet>().Take(player, price * amount) ? null : TooPoor;
    }

    private Refusal? Give(Player player, Scene scene, CSGoodsBuyAndUse request)
    {
        if (Server.Tables.Get<TableGift>()?.Find(request.Id) is not { Price: > 0 } row) return NotSold;
        if (FindTarget(player, scene, request.TargetPlayerId) is not { } target) return NotHere;
        var railway = row.ID == TrainStation.FlowerGift ? Server.Get<TrainStation>() : null;
        if (railway?.HasFlowers(scene, target) == true) return GivenAlready;
        var game = scene.Get<SceneRound>().Room;
        var price = game?.PriceOf(player, row) ?? row.Price;
        // What is offered for less is one gift.
        if (price < row.Price && request.Amount != 1) return NotSold;
        if (RefuseHaste(player, target.Uid) is { } tooSoon) return tooSoon;
        if (Pay(player, price, request.Amount) is { } refusal) return refusal;
        railway?.AddFlowers(scene, target);
        game?.OnGiven(player, target, row, request.Amount);
        Hand(player, scene, target, row, request.Amount);
        Server.Get<PrivateMessages>().Remember(player, Server.Get<Friends>().Find(target), row, (int)request.Amount);
        return null;
    }

    private Refusal? UseBought(Player player, Scene scene, CSGoodsBuyAndUse request)
    {
        if (scene.Get<SceneRound>().Room is { } room) return UseInGame(player, room, request);
        if (FindProps(request.Id) is not { Price: > 0 } row) return NotSold;
        if (FindTarget(player, scene, row, request.TargetPlayerId) is not { } target) return NotHere;
        if (RefuseHaste(player, target.Uid, row) is { } tooSoon) return tooSoon;
        if (Pay(player, row.Price, request.Amount) is { } refusal) return refusal;
        Strike(player, scene, target, row.ID, row.ValidTime, (int)request.Amount);
        return null;
    }

    private Refusal? UseInGame(Player player, GameRoom room, CSGoodsBuyAndUse request)
    {
        if (Server.Tables.Get<TableProps>()?.Find(request.Id) is not { Price: > 0 } row
            || request.Amount != 1
            || room.Use(player, row.ID) is not { } use)
            return NotSold;
        if (Pay(player, row.Price, request.Amount) is { } refusal) return refusal;
        use();
        return null;
    }

    private Refusal? Dress(Player player, Scene scene, CSGoodsBuyAndUse request)
    {
        if (FindAvatar(request.Id) is not { } row) return NotSold;
        if (FindTarget(player, scene, request.TargetPlayerId) is not { } target) return NotHere;
        if (RefuseHaste(player, target.Uid) is { } tooSoon) return tooSoon;
        if (Pay(player, row.Price, request.Amount) is { } refusal) return refusal;
        Tell(scene, Event.Types.EventType.Avatar, player, target, row.ID, request.Amount);
        if (target is Resident)
        {
            // They keep no wardrobe, and put on at once what they are given.
            target.Account.User.Roles[0].Avatar = row.ID;
            scene.Change(target);
            return null;
        }
        AddAvatar(target, row, request.Amount);
        Server.Get<Wallet>().Show(target);
        return null;
    }

    internal void AddAvatar(Player owner, TableAvatar row, long amount) => Server.Accounts.Change(owner.Account, user =>
    {
        var known = user.DecorateAvatars.FirstOrDefault(avatar => avatar.Id == row.ID);
        if (known is null) user.DecorateAvatars.Add(known = new Avatar { Id = row.ID });
        known.ValidTime = Prolong(known.ValidTime, row.ValidTime, amount);
    });

    /// <summary>When something ends that is paid for once more; what is left of it is not lost.</summary>
    private long Prolong(long until, int seconds, long amount) => Math.Max(until, Server.Clock.Milliseconds) + seconds * 1000L * amount;
}
