using DefProto;
using Tables;

namespace Server;

/// <summary>The piers at the lake: each lets one player cast, and gives what has bitten to whom the fisher says.</summary>
public sealed class Fishing(ParkServer server) : Ride(server, FacilityType.Tfishing)
{
    internal const int FirstId = 3001;

    private const int ShortestCast = 6000;
    private const int LongestCast = 10000;

    /// <summary>Who hasn't decided by then keeps the catch.</summary>
    private static readonly TimeSpan DecisionTime = TimeSpan.FromMinutes(1);

    /// <summary>From the bite until the catch has been seen.</summary>
    private static readonly TimeSpan ShowTime = TimeSpan.FromSeconds(2);

    public override bool Has(Scene scene, int id) => FindAll(scene).ContainsKey(id);

    public override bool Holds(Scene scene, Player player) => Find(scene, player) is not null;

    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) =>
        riders == 1 && !scene.Get<Casts>().All.ContainsKey(request.Id) ? null : Full;

    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel)
    {
        var rewards = Server.Tables.Get<TableParkFishingDrop>()?.Rows ?? [];
        var drop = Server.Get<Rewards>().Draw(rewards, row => row.Weight);
        var cast = new FishingState
        {
            Id = request.Id,
            PlayerId = riders[0].Uid,
            BeginTimestamp = Server.Clock.Milliseconds,
            Duration = Server.Random.Next(ShortestCast, LongestCast),
            Item = new Item { ItemConfigId = drop?.ID ?? 0, Amount = drop?.Amount ?? 0 },
        };
        scene.Get<Casts>().All.Add(cast.Id, cast);
        Push(scene, new SCFacilityStatePush { Fishings = { { cast.Id, cast } } });
        var time = TimeSpan.FromMilliseconds(cast.Duration) + (riders[0] is Resident ? ShowTime : DecisionTime);
        Server.Clock.After(time, () =>
        {
            if (scene.Get<Casts>().All.GetValueOrDefault(cast.Id) == cast) End(scene, cast, riders[0], riders[0]);
        });
        return new SCFacilityStart();
    }

    /// <summary>Who goes before anything has bitten goes without.</summary>
    public override void Leave(Scene scene, Player player)
    {
        if (Find(scene, player) is { } cast) End(scene, cast, player, HasBitten(cast) ? player : null);
    }

    /// <summary>The fisher says whom the catch is for.</summary>
    public override Refusal? Act(Scene scene, Player player, CSFacilityAction action)
    {
        if (Find(scene, player) is not { } cast || cast.Id != action.Id || !HasBitten(cast) || action.SendGift is not { } gift)
            return Facilities.NoRide;
        if (scene.Find(gift.TargetUid) is not { } target) return Full;
        End(scene, cast, player, target);
        if (target != player)
            scene.Happen(
                new Event { TypeId = Event.Types.EventType.Gift, FromUid = player.Uid, TargetUid = target.Uid, Item = cast.Item });
        return null;
    }

    /// <summary>Nobody drops a rod that is out.</summary>
    public override Refusal? Exit(Scene scene, Player player, int id) => Holds(scene, player) ? Full : null;

    public override void Describe(Scene scene, SCFacilityStatePush states) => states.Fishings.Add(scene.Get<Casts>().All);

    internal override ResidentActivity? FindPastime(Scene scene)
    {
        var free = FindAll(scene).Where(pier => !scene.Get<Casts>().All.ContainsKey(pier.Key)).ToList();
        if (free.Count == 0) return null;
        var (id, pier) = free[Server.Random.Next(free.Count)];
        return new ResidentActivity(
            new CSFacilityStart { Type = Kind, Id = id }, pier.Find("Stand")!.Transform.Position, pier.Transform.Angles.Y);
    }

    private static IReadOnlyDictionary<int, SceneObject> FindAll(Scene scene) => scene.Map.FindAll("ParkFishing", "machineId");

    private static FishingState? Find(Scene scene, Player player) =>
        scene.Get<Casts>().All.Values.FirstOrDefault(cast => cast.PlayerId == player.Uid);

    private bool HasBitten(FishingState cast) => Server.Clock.Milliseconds >= cast.BeginTimestamp + cast.Duration;

    private void End(Scene scene, FishingState cast, Player fisher, Player? owner)
    {
        scene.Get<Casts>().All.Remove(cast.Id);
        if (owner is not null) Server.Get<Rewards>().Give(owner, cast.Item);
        var ended = new FishingState { Id = cast.Id };
        // Everybody hears of a rare catch, once.
        if (owner is not null && Server.Tables.Get<TableParkFishingDrop>()?.Find(cast.Item.ItemConfigId) is { Broadcast: 1 })
            (ended.RarePlayerId, ended.RareItem) = (fisher.Uid, cast.Item);
        Push(scene, new SCFacilityStatePush { Fishings = { { cast.Id, ended } } });
    }

    private sealed class Casts
    {
        public Dictionary<int, FishingState> All { get; } = [];
    }
}
