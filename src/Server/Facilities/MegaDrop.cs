using DefProto;
using Chair = DefProto.TurboDropState.Types.Chair;

namespace Server;

/// <summary>The drop tower: ten seconds after somebody sits down their group of chairs shoots up and throws them off the top.</summary>
public sealed class MegaDrop(ParkServer server) : Ride(server, FacilityType.TturboDrop)
{
    private const int Id = 5001;
    private const int Chairs = 12;
    private const int ChairsInGroup = 3;

    /// <summary>So long others may join whoever has sat down first; two seconds later the chairs leave.</summary>
    private static readonly TimeSpan JoinTime = TimeSpan.FromSeconds(8);

    /// <summary>From sitting down to the throw.</summary>
    private static readonly TimeSpan RideTime = TimeSpan.FromSeconds(11.5);

    public override bool Has(Scene scene, int id) => id == Id;

    internal override int? SingleBoardingId => Id;

    public override bool Holds(Scene scene, Player player) => Find(scene, player) is not null;

    internal override IEnumerable<long> GetRidersBeside(Scene scene, Player rider) =>
        scene.Get<Riders>().Chairs.Values.Select(chair => chair.PlayerId);

    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) =>
        riders == 1 && FindChair(scene, request) is not null ? null : Full;

    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel)
    {
        var id = FindChair(scene, request)!.Value;
        var begin = FindBegin(scene, id);
        scene.Get<Riders>().Chairs.Add(id, new Chair
        {
            ChairId = id,
            PlayerId = riders[0].Uid,
            BeginTimestamp = begin ?? Server.Clock.Milliseconds,
            // Far enough to miss the tower's foot, on the lawn before the basketball machines, and each to their own side.
            Angle = (id % ChairsInGroup - 1) * 20 + Server.Random.Next(-5, 6),
            SpeedX = 2.4 + Server.Random.NextDouble() * 0.8,
            // As fast as the chairs: riders fly on above the tower.
            SpeedY = 14 + Server.Random.NextDouble() * 2,
        });
        Push(scene);
        if (begin is null) Server.Clock.After(RideTime, () => Empty(scene, id / ChairsInGroup));
        return new SCFacilityStart();
    }

    public override void Leave(Scene scene, Player player)
    {
        if (Find(scene, player) is not { } chair) return;
        scene.Get<Riders>().Chairs.Remove(chair.ChairId);
        LetOff(player, ExitOf(scene));
        Push(scene);
    }

    /// <summary>Nobody gets out before the end.</summary>
    public override Refusal? Exit(Scene scene, Player player, int id) => Holds(scene, player) ? Full : null;

    public override void Describe(Scene scene, SCFacilityStatePush states) =>
        states.TurboDrops.Add(Id, new TurboDropState { Id = Id, Chairs = { scene.Get<Riders>().Chairs } });

    private static Vector3 ExitOf(Scene scene) => scene.Map.Find("ParkMegaDrop/Exit").Transform.Position;

    private static Chair? Find(Scene scene, Player player) =>
        scene.Get<Riders>().Chairs.Values.FirstOrDefault(chair => chair.PlayerId == player.Uid);

    /// <summary>When the ride of a chair's group began; none while it stands empty.</summary>
    private static long? FindBegin(Scene scene, int chairId) =>
        scene.Get<Riders>().Chairs.Values.FirstOrDefault(chair => chair.ChairId / ChairsInGroup == chairId / ChairsInGroup)?.BeginTimestamp;

    /// <summary>Nobody sits down on chairs that have left, or are about to.</summary>
    private int? FindChair(Scene scene, CSFacilityStart request) => FindSeat(
        request, Chairs,
        id => !scene.Get<Riders>().Chairs.ContainsKey(id)
            && (FindBegin(scene, id) is not { } begin || Server.Clock.Milliseconds < begin + JoinTime.TotalMilliseconds));

    private void Empty(Scene scene, int group)
    {
        var taken = scene.Get<Riders>().Chairs;
        var landed = taken.Values.Where(chair => chair.ChairId / ChairsInGroup == group
            && Server.Clock.Milliseconds >= chair.BeginTimestamp + RideTime.TotalMilliseconds).ToArray();
        foreach (var chair in landed)
        {
            taken.Remove(chair.ChairId);
            if (scene.Find(chair.PlayerId) is { } rider) LetOff(rider, ExitOf(scene));
        }
        Push(scene);
    }

    private sealed class Riders
    {
        public Dictionary<int, Chair> Chairs { get; } = [];
    }
}
