using DefProto;
using Tables;
using GoodsType = DefProto.Type;

namespace Server;

/// <summary>The park's shop. It sells avatars, billiards cues, gifts, and props that players use on each other.</summary>
public sealed class Goods(ParkServer server) : Feature(server)
{
    private const int MaxAmount = 99;
    private const int OtherPlayerTarget = 1;
    private const int Hammer = 200001;
    private const int Trail = 200002;
    private const int Glove = 200003;

    // Number of steps in which a boxing glove knocks a resident back.
    private const int KnockSteps = 5;
    private const float KnockStepLength = 0.8f;
    private static readonly TimeSpan GloveFlightTime = TimeSpan.FromSeconds(0.8);
    private static readonly TimeSpan KnockStepTime = TimeSpan.FromSeconds(0.1);

    /// <summary>
    /// Gifts that change a ride, with the kind of ride. Only players on such a ride can give and receive them. Otherwise, anyone could
    /// interrupt games at the chessboards.
    /// </summary>
    private static readonly Dictionary<int, FacilityType> RideGifts = new()
    {
        [TrainStation.FlowerGiftId] = FacilityType.TtrainStation,
        [Chessboards.AdmirationGiftId] = FacilityType.Tchessboard,
        [Chessboards.ConsolationGiftId] = FacilityType.Tchessboard,
    };

    private static readonly Refusal NotSold = new("OBE-031", "that is not for sale here");
    private static readonly Refusal NotEnoughCoins = new("OBE-032", "coin is not enough");
    private static readonly Refusal NoneLeft = new("OBE-033", "the player holds none of these");
    private static readonly Refusal GivenAlready = new("OBE-036", "there is one already");
    private static readonly Refusal NotHere = new("OBE-103", "player is not in scene");
    private static readonly Refusal TooMuch = new("OBE-037", "they still have enough of the player", "太快啦，让TA先慢慢看，过一会儿再来吧");
    private static readonly Refusal StillDazed = new("OBE-037", "they have been hit often enough", "TA已经晕头转向啦，让TA先缓一缓吧");

    /// <summary>Limits how many gifts and props a player can send to one person, because each is shown for a few seconds.</summary>
    private readonly RateLimit<(long From, long To)> giftLimit = new(server.Clock, TimeSpan.FromSeconds(3), atOnce: 20);

    /// <summary>
    /// Limits how many gifts and props a player can send to all others together, because everybody nearby hears them. In mini-games, only
    /// the other players do.
    /// </summary>
    private readonly SharedLimit totalGiftLimit =
        new(server.Clock, TimeSpan.FromSeconds(15), playerAtOnce: 40, TimeSpan.FromSeconds(15), sharedAtOnce: 40);

    /// <summary>Prevents players from being stunned for more than a third of the time. Each millisecond counts as one use.</summary>
    private readonly RateLimit<long> stunLimit = new(server.Clock, TimeSpan.FromMilliseconds(3), atOnce: 30_000);

    /// <summary>Sells an avatar to a player for a limited time. Buying it again extends the time.</summary>
    [Route("room.goods.buy", RequiresDisk = true)]
    public Answer<SCGoodsBuy> BuyAvatar(Player player, CSGoodsBuy request)
    {
        if (request.Type != GoodsType.Erole || FindAvatar(request.Id) is not { } row) return NotSold;
        if (ChargePlayer(player, row.Price, request.Amount) is { } refusal) return refusal;
        AddAvatar(player, row, request.Amount);
        Server.Get<Wallet>().PushBelongings(player);
        return new SCGoodsBuy
        {
            GoldCoin = (ulong)player.Account.Gold, GiftCoin = (ulong)player.Account.GiftCoins, RelationId = CreatePurchaseId()
        };
    }

    /// <summary>Sells an item that takes effect at once, usually on another player.</summary>
    [Route("room.goods.use", RequiresDisk = true)]
    public Answer<SCGoodsBuyAndUse> BuyAndUseItem(Player player, Scene scene, CSGoodsBuyAndUse request)
    {
        var refusal = request.Type switch
        {
            GoodsType.Egift => BuyGift(player, scene, request),
            GoodsType.Eprops => BuyAndUseProps(player, scene, request),
            GoodsType.Erole => BuyAvatarAsGift(player, scene, request),
            _ => NotSold,
        };
        if (refusal is not null) return refusal;
        return new SCGoodsBuyAndUse
        {
            GoldCoin = (ulong)player.Account.Gold, GiftCoin = (ulong)player.Account.GiftCoins, RelationId = CreatePurchaseId()
        };
    }

    /// <summary>Uses a prop that the player owns, or the free hammer that contest winners get.</summary>
    [Route("room.props.use", RequiresDisk = true)]
    public Answer<SCPropsUse> UseProps(Player player, Scene scene, CSPropsUse request)
    {
        if (FindProps(request.Id) is not { } row) return NotSold;
        if (FindTarget(player, scene, row, request.TargetPlayerId) is not { } target) return NotHere;
        if (CheckLimits(player, target.Uid, row) is { } refusal) return refusal;
        if (request.Amount == 1 && Server.Get<Contests>().TryUseFreeHammer(player, row.ID))
        {
            ApplyEffect(player, scene, target, row.ID, row.ValidTime);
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
        ApplyEffect(player, scene, target, row.ID, row.ValidTime, (int)request.Amount);
        Server.Get<Wallet>().PushBelongings(player);
        return new SCPropsUse();
    }

    /// <summary>Sells a billiards cue to a player, either for themselves or as a gift. The recipient may be offline.</summary>
    [Route("user.goods.buy", RequiresDisk = true)]
    public Answer<SCUserGoodsBuy> BuyCue(Player player, CSUserGoodsBuy request)
    {
        if (request.Type != GoodsType.Ecue || Server.Tables.Get<TableBilliards_Cue>()?.Find(request.Id) is not { Price: > 0 } row)
            return NotSold;
        var houses = Server.Get<Lobbies>();
        var resident = houses.Find(player)?.Seats.Values.Select(seat => seat.Player).OfType<Resident>()
            .FirstOrDefault(resident => resident.Uid == request.TargetUid);
        var owner = request.TargetUid == 0 ? player.Account : Server.Accounts.FindAccount(request.TargetUid);
        if ((resident is null && owner is null) || HasEitherBlockedOther(player, request.TargetUid)) return NotHere;
        if (owner != player.Account && CheckLimits(player, request.TargetUid) is { } tooSoon) return tooSoon;
        if (ChargePlayer(player, row.Price, request.Amount) is { } refusal) return refusal;

        if (resident is null) AddCue(player, owner!, row, request.Amount);
        else
        {
            resident.Cue = row.ID;
            houses.PushLobbyState(player);
        }
        Server.Get<Wallet>().PushBelongingsInGame(player);
        return new SCUserGoodsBuy
        {
            GoldCoin = (ulong)player.Account.Gold, GiftCoin = (ulong)player.Account.GiftCoins, RelationId = CreatePurchaseId()
        };
    }

    private void AddCue(Player buyer, Account owner, TableBilliards_Cue row, long amount)
    {
        var cue = new PlayerProps { Id = row.ID, Amount = 1, Type = (int)GoodsType.Ecue };
        Server.Accounts.Change(owner, user =>
        {
            var known = user.Props.FirstOrDefault(props => props.Id == row.ID);
            cue.Deadline = ExtendExpiry(known?.Deadline ?? 0, row.ValidTime, amount);
            if (known is not null) user.Props.Remove(known);
            user.Props.Add(cue);
        });
        if (owner != buyer.Account)
            Server.Find(owner.Uid)?.Push("user.goods.send_push", new SCUserGoodsSendPush { SenderUid = buyer.Uid, Props = cue });
    }

    /// <summary>Restores the effects of props after a login. Otherwise, players could escape them by logging in again.</summary>
    public override void OnLogin(Player player)
    {
        if (Server.Accounts.Load<PlayerState>(player.Uid, "effects") is { } kept) player.State.Props.Add(SelectVisible(kept.Props));
    }

    /// <summary>Applies an effect to a player or resident, and shows everyone in the scene who caused it.</summary>
    /// <param name="seconds">How long the effect lasts, or 0 if it's over at once.</param>
    public void ApplyEffect(Player from, Scene scene, Player target, int itemId, int seconds, int amount = 1)
    {
        var effects = target.State.Props;
        var deadline = Server.Clock.Milliseconds + seconds * 1000L;
        if (IsStunningProp(itemId))
        {
            var before = effects.Where(effect => IsStunningProp(effect.PropsId)).Select(effect => effect.Deadline)
                .Append(Server.Clock.Milliseconds);
            stunLimit.AddUse(target.Uid, (int)(deadline - before.Max()));
        }
        for (var i = 0; i < amount && seconds > 0; i++) effects.Add(new PlayerStateProps { PropsId = itemId, Deadline = deadline });
        var visible = SelectVisible(effects);
        effects.Clear();
        effects.Add(visible);
        if (target is Resident resident) ApplyHitToResident(resident, from, itemId, TimeSpan.FromSeconds(seconds));
        else Server.Accounts.Save(target.Uid, "effects", new PlayerState { Props = { effects } });
        scene.MarkMoved(target);
        ShowEvent(scene, Event.Types.EventType.Props, from, target, itemId, amount);
    }

    /// <summary>Shows a gift to everyone in the scene. Some gifts also have an effect on the recipient for a while.</summary>
    public void DeliverGift(Player from, Scene scene, Player target, TableGift gift, long amount = 1)
    {
        ShowEvent(scene, Event.Types.EventType.FennikGift, from, target, gift.ID, amount);
        if (Server.Tables.Get<TableItem>()?.Find(gift.ItemID) is { ValidTime: > 0 } item)
            ApplyEffect(from, scene, target, gift.ID, item.ValidTime);
    }

    /// <summary>Gives a player an avatar that they have won. Returns false if there is no such avatar.</summary>
    public bool TryAwardAvatar(Player player, int avatarId)
    {
        if (FindAvatar(avatarId) is not { } row) return false;
        AddAvatar(player, row, 1);
        Server.Get<Wallet>().PushBelongings(player);
        return true;
    }

    private static bool IsStunningProp(int propsId) => propsId is Hammer or Glove;

    private static string CreatePurchaseId() => Guid.CreateVersion7().ToString("N");

    private static void ShowEvent(Scene scene, Event.Types.EventType type, Player from, Player target, int itemId, long amount) =>
        scene.AddEvent(
            new Event { TypeId = type, FromUid = from.Uid, TargetUid = target.Uid,
                Item = new Item { TypeId = itemId, Amount = (int)amount } });

    private Player? FindTarget(Player player, Scene scene, TableProps row, long targetUid) =>
        row.TargetType != OtherPlayerTarget ? player : FindTarget(player, scene, targetUid);

    /// <summary>Finds another player in the scene. Returns null if either player has blocked the other.</summary>
    private Player? FindTarget(Player player, Scene scene, long targetUid) =>
        HasEitherBlockedOther(player, targetUid) ? null : scene.Find(targetUid);

    private bool HasEitherBlockedOther(Player player, long otherUid) =>
        Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player).Contains(otherUid);

    /// <summary>Returns why a player can't give something to another player at the moment, or null if they can.</summary>
    internal Refusal? CheckCanGive(Player player, long receiverUid) =>
        HasEitherBlockedOther(player, receiverUid) ? NotHere : CheckLimits(player, receiverUid);

    private Refusal? CheckLimits(Player player, long targetUid, TableProps? row = null)
    {
        // In a mini-game, refuse gifts from spectators whom the players don't see, and from anyone whom one of them has blocked.
        if (player.Scene?.Get<SceneRound>().Room is { } game
            && (!game.Lobby.ShownMembers.Contains(player) || game.Players.Any(other => Server.Get<Friends>().HasBlocked(other.Uid, player.Uid))))
            return NotHere;
        if (row is { TargetType: OtherPlayerTarget } && !stunLimit.IsUseAllowed(targetUid)) return StillDazed;
        if (!giftLimit.IsUseAllowed((player.Uid, targetUid))) return TooMuch;
        if (player.Scene is { IsPublic: true } && !totalGiftLimit.TryUse(player)) return TooMuch;
        giftLimit.AddUse((player.Uid, targetUid));
        return null;
    }

    private TableAvatar? FindAvatar(int id) => Server.Tables.Get<TableAvatar>()?.Find(id) is { Price: > 0 } row ? row : null;

    private TableProps? FindProps(int id) => Server.Tables.Get<TableProps>()?.Find(id) is { UseInPark: true } row ? row : null;

    /// <summary>
    /// Leaves out effects that make no difference, because all of them are sent to everyone in the scene whenever the player moves. Several
    /// trails make a longer one, but any other effect looks the same if it's applied twice.
    /// </summary>
    private List<PlayerStateProps> SelectVisible(IEnumerable<PlayerStateProps> effects) =>
    [
        .. effects.Where(effect => effect.Deadline > Server.Clock.Milliseconds).GroupBy(effect => effect.PropsId)
            .SelectMany(equal => equal.TakeLast(equal.Key == Trail ? MaxAmount : 1)),
    ];

    /// <summary>Stuns a resident who has been hit by a hammer or boxing glove. For players, the client does this.</summary>
    private void ApplyHitToResident(Resident resident, Player from, int propsId, TimeSpan duration)
    {
        if (!IsStunningProp(propsId) || resident.IsOccupied || resident.IsAwaited) return;
        resident.Goal = null;
        resident.NextDecision = Server.Clock.Now + duration;
        resident.Transform = new PlayerTransform(resident.Transform) { Speed = 0 };
        var direction = resident.Position - from.Position;
        if (propsId != Glove || direction.Length() < 0.01f) return;
        direction *= KnockStepLength / direction.Length();
        for (var i = 0; i < KnockSteps; i++)
            Server.Clock.RunAfter(GloveFlightTime + i * KnockStepTime, () => KnockBack(resident, direction));
    }

    private static void KnockBack(Resident resident, Vector3 step)
    {
        if (resident.Scene is not { } scene || resident.IsOccupied) return;
        resident.Transform = new PlayerTransform(resident.Transform) { Rotation = Angle.GetYaw(-step) };
        resident.Transform.Position = new DefProto.Vector3(resident.Transform.Position)
        {
            X = resident.Position.X + step.X, Z = resident.Position.Z + step.Z
        };
        scene.MarkMoved(resident);
    }

    /// <summary>Charges a player for a number of items. Returns why the player can't buy them, or null if they have paid.</summary>
    private Refusal? ChargePlayer(Player player, int unitPrice, long itemCount)
    {
        if (itemCount is < 1 or > MaxAmount) return NotSold;
        return Server.Get<Wallet>().TakePayment(player, unitPrice * itemCount) ? null : NotEnoughCoins;
    }

    private Refusal? BuyGift(Player player, Scene scene, CSGoodsBuyAndUse request)
    {
        if (Server.Tables.Get<TableGift>()?.Find(request.Id) is not { Price: > 0 } row || row == Server.Get<Couples>().CeremonyGift)
            return NotSold;
        if (FindTarget(player, scene, request.TargetPlayerId) is not { } target) return NotHere;
        if (RideGifts.TryGetValue(row.ID, out var ride)
            && !new[] { player, target }.All(one => Server.Get<Facilities>().FindRide(scene, one)?.Kind == ride))
            return NotHere;
        var railway = row.ID == TrainStation.FlowerGiftId ? Server.Get<TrainStation>() : null;
        if (railway?.HasFlowers(scene, target) == true) return GivenAlready;
        var game = scene.Get<SceneRound>().Room;
        var price = game?.GetGiftPrice(player, row) ?? row.Price;
        // A discount is only valid for one gift at a time.
        if (price < row.Price && request.Amount != 1) return NotSold;
        if (CheckLimits(player, target.Uid) is { } tooSoon) return tooSoon;
        if (ChargePlayer(player, price, request.Amount) is { } refusal) return refusal;
        railway?.AddFlowers(scene, target);
        game?.OnGiftGiven(player, target, row, request.Amount);
        DeliverGift(player, scene, target, row, request.Amount);
        Server.Get<PrivateMessages>().AddGiftMessage(player, Server.Get<Friends>().FindPerson(target), row, (int)request.Amount);
        return null;
    }

    private Refusal? BuyAndUseProps(Player player, Scene scene, CSGoodsBuyAndUse request)
    {
        if (scene.Get<SceneRound>().Room is { } room) return BuyPropsInGame(player, room, request);
        if (FindProps(request.Id) is not { Price: > 0 } row) return NotSold;
        if (FindTarget(player, scene, row, request.TargetPlayerId) is not { } target) return NotHere;
        if (CheckLimits(player, target.Uid, row) is { } tooSoon) return tooSoon;
        if (ChargePlayer(player, row.Price, request.Amount) is { } refusal) return refusal;
        ApplyEffect(player, scene, target, row.ID, row.ValidTime, (int)request.Amount);
        return null;
    }

    private Refusal? BuyPropsInGame(Player player, GameRoom room, CSGoodsBuyAndUse request)
    {
        if (Server.Tables.Get<TableProps>()?.Find(request.Id) is not { Price: > 0 } row
            || request.Amount != 1
            || room.GetPropEffect(player, row.ID) is not { } use)
            return NotSold;
        if (ChargePlayer(player, row.Price, request.Amount) is { } refusal) return refusal;
        use();
        return null;
    }

    private Refusal? BuyAvatarAsGift(Player player, Scene scene, CSGoodsBuyAndUse request)
    {
        if (FindAvatar(request.Id) is not { } row) return NotSold;
        if (FindTarget(player, scene, request.TargetPlayerId) is not { } target) return NotHere;
        if (CheckLimits(player, target.Uid) is { } tooSoon) return tooSoon;
        if (ChargePlayer(player, row.Price, request.Amount) is { } refusal) return refusal;
        ShowEvent(scene, Event.Types.EventType.Avatar, player, target, row.ID, request.Amount);
        if (target is Resident)
        {
            // Residents don't collect avatars, so they put on a new one at once.
            target.Account.User.Roles[0].Avatar = row.ID;
            scene.MarkProfileChanged(target);
            return null;
        }
        AddAvatar(target, row, request.Amount);
        Server.Get<Wallet>().PushBelongings(target);
        return null;
    }

    internal void AddAvatar(Player owner, TableAvatar row, long amount) => Server.Accounts.Change(owner.Account, user =>
    {
        var known = user.DecorateAvatars.FirstOrDefault(avatar => avatar.Id == row.ID);
        if (known is null) user.DecorateAvatars.Add(known = new Avatar { Id = row.ID });
        known.ValidTime = ExtendExpiry(known.ValidTime, row.ValidTime, amount);
    });

    /// <summary>Returns when an item will expire, in Unix milliseconds. Time left from an earlier purchase is added.</summary>
    private long ExtendExpiry(long expiry, int seconds, long amount) =>
        Math.Max(expiry, Server.Clock.Milliseconds) + seconds * 1000L * amount;
}
