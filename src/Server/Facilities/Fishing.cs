/*
 * Lets one angler at a time use each pier, with the running casts stored by pier id in the scene's
 * Casts. StartRide decides the catch and the waiting time at once, and HasBite later compares the
 * clock with them. A cast ends when the angler chooses a recipient in PerformAction, leaves
 * through RemovePlayer or lets the time run out. All three go through EndCast, which removes the
 * cast before it gives anything away, so a catch is handed out once.
 */
using DefProto;
using Tables;

namespace Server;

/// <summary>The piers at the lake. One player can fish at each pier, and keep the catch or give it to someone else.</summary>
public sealed class Fishing(ParkServer server) : Ride(server, FacilityType.Tfishing)
{
    internal const int FirstId = 3001;

    /// <summary>
    /// Limits for the waiting time in milliseconds. Random.Next excludes the upper one, so the
    /// longest wait is 9,999.
    /// </summary>
    private const int MinCastTime = 6000;
    private const int MaxCastTime = 10000;

    /// <summary>How long players have to decide who gets their catch. After that, they keep it.</summary>
    private static readonly TimeSpan DecisionTime = TimeSpan.FromMinutes(1);

    /// <summary>How long residents show their catch before they leave the pier.</summary>
    private static readonly TimeSpan ShowTime = TimeSpan.FromSeconds(2);

    internal override bool IsUsedInTurns => true;

    public override bool Exists(Scene scene, int id) => GetPiers(scene).ContainsKey(id);

    public override bool IsUsedBy(Scene scene, Player player) => FindCast(scene, player) is not null;

    public override Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request) =>
        riderCount == 1 && !scene.Get<Casts>().All.ContainsKey(request.Id) ? null : Full;

    public override SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid)
    {
        var rewards = Server.Tables.Get<TableParkFishingDrop>()?.Rows ?? [];
        var drop = Server.Get<Rewards>().ChooseByWeight(rewards, row => row.Weight);
        // The catch is fixed here, before the bite. If no row is chosen, the item has id 0 and
        // amount 0.
        var cast = new FishingState
        {
            Id = request.Id,
            PlayerId = riders[0].Uid,
            BeginTimestamp = Server.Clock.Milliseconds,
            Duration = Server.Random.Next(MinCastTime, MaxCastTime),
            Item = new Item { ItemConfigId = drop?.ID ?? 0, Amount = drop?.Amount ?? 0 },
        };
        scene.Get<Casts>().All.Add(cast.Id, cast);
        PushState(scene, new SCFacilityStatePush { Fishings = { { cast.Id, cast } } });
        // The time to decide starts at the bite, not at the cast. With a Duration of 8,000, a
        // player's cast ends after 68 seconds and a resident's after 10.
        var time = TimeSpan.FromMilliseconds(cast.Duration) + (riders[0] is Resident ? ShowTime : DecisionTime);
        Server.Clock.RunAfter(time, () =>
        {
            // The pier may be free or have a new angler by now. The cast must be the same object,
            // or this timer would end someone else's turn. If it is, the angler keeps the catch.
            if (scene.Get<Casts>().All.GetValueOrDefault(cast.Id) == cast) EndCast(scene, cast, riders[0], riders[0]);
        });
        return new SCFacilityStart();
    }

    /// <summary>Players who leave before they have caught anything get nothing.</summary>
    public override void RemovePlayer(Scene scene, Player player)
    {
        // Leaving after the bite doesn't lose the catch: the angler gets it without having to
        // decide.
        if (FindCast(scene, player) is { } cast) EndCast(scene, cast, player, HasBite(cast) ? player : null);
    }

    /// <summary>Gives the catch to the player whom the angler has chosen.</summary>
    public override Refusal? PerformAction(Scene scene, Player player, CSFacilityAction action)
    {
        // The angler must be at the pier named in the action, have a bite and name a recipient.
        // Otherwise the cast goes on unchanged.
        if (FindCast(scene, player) is not { } cast || cast.Id != action.Id || !HasBite(cast) || action.SendGift is not { } gift)
            return Facilities.NoRide;
        if (scene.Find(gift.TargetUid) is not { } target) return Full;
        // Keeping the catch needs no permission, so the gift rules apply just to other people.
        // This must come before EndCast, so that after a refusal the angler can still choose
        // someone else.
        if (target != player && Server.Get<Goods>().CheckCanGive(player, target.Uid) is { } refusal) return refusal;
        EndCast(scene, cast, player, target);
        if (target != player)
            scene.AddEvent(
                new Event { TypeId = Event.Types.EventType.Gift, FromUid = player.Uid, TargetUid = target.Uid, Item = cast.Item });
        return null;
    }

    /// <summary>Players can't leave the pier until they have caught something and decided who gets it.</summary>
    public override Refusal? RequestExit(Scene scene, Player player, int id) => IsUsedBy(scene, player) ? Full : null;

    public override void AddStates(Scene scene, SCFacilityStatePush states) => states.Fishings.Add(scene.Get<Casts>().All);

    internal override ResidentActivity? FindResidentActivity(Scene scene)
    {
        var free = GetPiers(scene).Where(pier => !scene.Get<Casts>().All.ContainsKey(pier.Key)).ToList();
        if (free.Count == 0) return null;
        // The angler's place and direction come from the map: the position from the pier's Stand
        // object, the angle from the pier itself.
        var (id, pier) = free[Server.Random.Next(free.Count)];
        return new ResidentActivity(
            new CSFacilityStart { Type = Kind, Id = id }, pier.Find("Stand")!.Transform.Position, pier.Transform.Angles.Y);
    }

    private static IReadOnlyDictionary<int, SceneObject> GetPiers(Scene scene) => scene.Map.FindNumberedObjects("ParkFishing", "machineId");

    private static FishingState? FindCast(Scene scene, Player player) =>
        scene.Get<Casts>().All.Values.FirstOrDefault(cast => cast.PlayerId == player.Uid);

    /// <summary>
    /// Nothing is stored when the fish bites. Clients get BeginTimestamp and Duration with the
    /// cast, and the server compares the same values with its clock.
    /// </summary>
    private bool HasBite(FishingState cast) => Server.Clock.Milliseconds >= cast.BeginTimestamp + cast.Duration;

    /// <summary>
    /// A null recipient means that nobody gets the catch, and then it isn't announced either.
    /// </summary>
    private void EndCast(Scene scene, FishingState cast, Player angler, Player? recipient)
    {
        scene.Get<Casts>().All.Remove(cast.Id);
        if (recipient is not null) Server.Get<Rewards>().GiveItem(recipient, cast.Item);
        // The pushed state has just the pier's id and no angler, which replaces the running cast.
        // For a rare catch it also names the angler, even if someone else received the item.
        var ended = new FishingState { Id = cast.Id };
        // Announce a rare catch to everyone in the park.
        if (recipient is not null && Server.Tables.Get<TableParkFishingDrop>()?.Find(cast.Item.ItemConfigId) is { Broadcast: 1 })
            (ended.RarePlayerId, ended.RareItem) = (angler.Uid, cast.Item);
        PushState(scene, new SCFacilityStatePush { Fishings = { { cast.Id, ended } } });
    }

    private sealed class Casts
    {
        public Dictionary<int, FishingState> All { get; } = [];
    }
}
