using DefProto;

namespace Server;

/// <summary>The carousel: it turns all the time, and whoever rides gets off when they like.</summary>
public sealed class Carousel(ParkServer server) : Ride(server, FacilityType.Tcarousel)
{
    private const int Id = 4001;
    private const int Horses = 10;

    /// <summary>The carousel's clip on the clients has the same length.</summary>
    private static readonly TimeSpan TurnTime = TimeSpan.FromSeconds(24);

    public override bool Has(Scene scene, int id) => id == Id;

    internal override int? SingleBoardingId => Id;

    public override bool Holds(Scene scene, Player player) => scene.Get<Riders>().ByHorse.ContainsValue(player.Uid);

    internal override IEnumerable<long> GetRidersBeside(Scene scene, Player rider) => scene.Get<Riders>().ByHorse.Values;

    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) =>
        riders == 1 && FindHorse(scene, request) is not null ? null : Full;

    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel)
    {
        scene.Get<Riders>().ByHorse.Add(FindBeside(scene, riders[0]) ?? FindHorse(scene, request)!.Value, riders[0].Uid);
        Push(scene);
        return new SCFacilityStart();
    }

    public override void Leave(Scene scene, Player player)
    {
        var riders = scene.Get<Riders>().ByHorse;
        foreach (var (horse, uid) in riders)
            if (uid == player.Uid) riders.Remove(horse);
        LetOff(player, ExitOf(scene));
        Push(scene);
    }

    public override void Describe(Scene scene, SCFacilityStatePush states) => states.Carousels.Add(Id, new CarouselState
    {
        Id = Id,
        PlayerId = { scene.Get<Riders>().ByHorse },
        Angle = Server.Clock.Milliseconds % TurnTime.TotalMilliseconds / TurnTime.TotalMilliseconds * 360,
        AngleSpeed = 360 / TurnTime.TotalSeconds,
    });

    internal override ResidentActivity? FindPastime(Scene scene)
    {
        var free = FindFree(scene);
        // Some horses are always left for the players, side by side: those take the first ones.
        return free.Count > Horses / 2
            ? new ResidentActivity(new CSFacilityStart { Type = Kind, Id = Id, SlotsId = free[^1] }, ExitOf(scene), Length: 2 * TurnTime)
            : null;
    }

    private static Vector3 ExitOf(Scene scene) => scene.Map.Find("ParkCarousel/Exit").Transform.Position;

    private static List<int> FindFree(Scene scene) => [.. Enumerable.Range(0, Horses).Except(scene.Get<Riders>().ByHorse.Keys)];

    private static int? FindHorse(Scene scene, CSFacilityStart request) =>
        FindSeat(request, Horses, horse => !scene.Get<Riders>().ByHorse.ContainsKey(horse));

    /// <summary>The place beside whoever rides already and is closest to somebody; none where they know nobody.</summary>
    private int? FindBeside(Scene scene, Player rider)
    {
        var (riders, relationships) = (scene.Get<Riders>().ByHorse, Server.Get<Relationships>().RelationshipsOf(rider));
        var closest = FindFree(scene).MaxBy(Closeness);
        return Closeness(closest) > Relationship.None ? closest : null;

        Relationship Closeness(int horse) => new[] { horse + Horses - 1, horse + 1 }.Max(next =>
            riders.TryGetValue(next % Horses, out var uid) && scene.Find(uid) is { } other ? relationships(other) : Relationship.None);
    }

    private sealed class Riders
    {
        public Dictionary<int, long> ByHorse { get; } = [];
    }
}
