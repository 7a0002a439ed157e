/*
 * Runs a single carousel of ten horses, whose riders are stored by horse number in the scene's
 * Riders. CheckStart admits one rider at a time while a horse is free, and StartRide relies on
 * that check when it picks the horse. A free horse beside a friend takes precedence over the one
 * found for the request. The turning itself isn't stored: AddStates derives the angle from the
 * server clock.
 */
using DefProto;

namespace Server;

/// <summary>The carousel. It turns all the time, and riders can get off whenever they like.</summary>
public sealed class Carousel(ParkServer server) : Ride(server, FacilityType.Tcarousel)
{
    private const int Id = 4001;
    private const int HorseCount = 10;

    /// <summary>Time for one full turn. The carousel's animation on the clients has the same length.</summary>
    private static readonly TimeSpan TurnTime = TimeSpan.FromSeconds(24);

    public override bool Exists(Scene scene, int id) => id == Id;

    internal override int? SingleBoardingId => Id;

    public override bool IsUsedBy(Scene scene, Player player) => scene.Get<Riders>().ByHorse.ContainsValue(player.Uid);

    internal override IEnumerable<long> FindNearbyRiderUids(Scene scene, Player rider) => scene.Get<Riders>().ByHorse.Values;

    public override Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request) =>
        riderCount == 1 && FindFreeHorse(scene, request) is not null ? null : Full;

    public override SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid)
    {
        // The forced Value needs a CheckStart that has just succeeded for the same request. Add
        // would throw for an occupied horse, but both searches look at free ones.
        scene.Get<Riders>().ByHorse.Add(FindHorseBesideFriend(scene, riders[0]) ?? FindFreeHorse(scene, request)!.Value, riders[0].Uid);
        PushState(scene);
        return new SCFacilityStart();
    }

    public override void RemovePlayer(Scene scene, Player player)
    {
        var riders = scene.Get<Riders>().ByHorse;
        // Dictionary allows Remove during enumeration in modern .NET, so no copy of the riders is
        // needed. Adding an entry here would still break the loop.
        foreach (var (horse, uid) in riders)
            if (uid == player.Uid) riders.Remove(horse);
        MoveResidentToExit(player, GetExitPosition(scene));
        PushState(scene);
    }

    /// <summary>
    /// The remainder of the clock time gives the position within the current turn. At 30,000 ms,
    /// 6,000 ms of a 24,000 ms turn have passed, so the angle is 90 degrees, and the speed is 360 /
    /// 24 = 15 degrees per second.
    /// </summary>
    public override void AddStates(Scene scene, SCFacilityStatePush states) => states.Carousels.Add(Id, new CarouselState
    {
        Id = Id,
        PlayerId = { scene.Get<Riders>().ByHorse },
        Angle = Server.Clock.Milliseconds % TurnTime.TotalMilliseconds / TurnTime.TotalMilliseconds * 360,
        AngleSpeed = 360 / TurnTime.TotalSeconds,
    });

    internal override ResidentActivity? FindResidentActivity(Scene scene)
    {
        // The free horses are in ascending order, so the last element is the highest number. With
        // four horses taken, six are free and a resident may come; with five taken, 5 > 5 fails
        // and none does.
        var free = FindFreeHorses(scene);
        // Residents take the last horses. The first ones stay free, so that players can ride side by side.
        return free.Count > HorseCount / 2
            ? new ResidentActivity(
                new CSFacilityStart { Type = Kind, Id = Id, SlotsId = free[^1] }, GetExitPosition(scene), Duration: 2 * TurnTime)
            : null;
    }

    private static Vector3 GetExitPosition(Scene scene) => scene.Map.FindObject("ParkCarousel/Exit").Transform.Position;

    private static List<int> FindFreeHorses(Scene scene) => [.. Enumerable.Range(0, HorseCount).Except(scene.Get<Riders>().ByHorse.Keys)];

    private static int? FindFreeHorse(Scene scene, CSFacilityStart request) =>
        FindFreeSeat(request, HorseCount, horse => !scene.Get<Riders>().ByHorse.ContainsKey(horse));

    /// <summary>Returns the free horse beside the rider's closest friend, or null if no horse beside a friend is free.</summary>
    private int? FindHorseBesideFriend(Scene scene, Player rider)
    {
        var (riders, relationships) = (scene.Get<Riders>().ByHorse, Server.Get<Relationships>().GetRelationshipLookup(rider));
        // MaxBy throws on an empty list of ints, so at least one horse must be free here, as
        // CheckStart ensures.
        var bestHorse = FindFreeHorses(scene).MaxBy(GetClosestRelationship);
        return GetClosestRelationship(bestHorse) > Relationship.None ? bestHorse : null;

        // Horses stand in a circle, so the numbers wrap around: horse 0 has the neighbours 9 and
        // 1. Adding HorseCount - 1 instead of subtracting 1 keeps the remainder from being
        // negative. An empty neighbour, or a rider who isn't found in the scene, counts as None.
        Relationship GetClosestRelationship(int horse) => new[] { horse + HorseCount - 1, horse + 1 }.Max(neighbour =>
            riders.TryGetValue(neighbour % HorseCount, out var uid) && scene.Find(uid) is { } other
                ? relationships(other) : Relationship.None);
    }

    private sealed class Riders
    {
        public Dictionary<int, long> ByHorse { get; } = [];
    }
}
