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

    public override bool Holds(Scene scene, Player player) => scene.Get<Riders>().ByHorse.ContainsValue(player.Uid);

    internal override IEnumerable<long> Beside(Scene scene, Player rider) => scene.Get<Riders>().ByHorse.Values;

    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) =>
        riders == 1 && FindHorse(scene, request) is not null ? null : Full;

    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel)
    {
        scene.Get<Riders>().ByHorse.Add(FindHorse(scene, request)!.Value, riders[0].Uid);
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

    internal override Pastime? FindPastime(Scene scene)
    {
        var free = Enumerable.Range(0, Horses).Except(scene.Get<Riders>().ByHorse.Keys).ToList();
        // Some horses are always left for the players.
        return free.Count > Horses / 2
            ? new Pastime(
                new CSFacilityStart { Type = Kind, Id = Id, SlotsId = free[Server.Random.Next(free.Count)] }, ExitOf(scene),
                Length: 2 * TurnTime)
            : null;
    }

    private static Vector3 ExitOf(Scene scene) => scene.Map.Find("ParkCarousel/Exit").Transform.Position;

    private static int? FindHorse(Scene scene, CSFacilityStart request) =>
        FindSeat(request, Horses, horse => !scene.Get<Riders>().ByHorse.ContainsKey(horse));

    private sealed class Riders
    {
        public Dictionary<int, long> ByHorse { get; } = [];
    }
}
