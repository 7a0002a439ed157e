using DefProto;
using Chair = DefProto.TurboDropState.Types.Chair;

namespace Server;

/// <summary>The drop tower. Its chairs shoot up in groups of three, and throw their riders off at the top.</summary>
public sealed class MegaDrop(ParkServer server) : Ride(server, FacilityType.TturboDrop)
{
    private const int Id = 5001;
    private const int ChairCount = 12;
    private const int ChairsInGroup = 3;

    /// <summary>How long others can sit down beside the first rider before the chairs go up.</summary>
    private static readonly TimeSpan JoinTime = TimeSpan.FromSeconds(8);

    /// <summary>Time from the moment the first rider sits down until the riders are thrown off the top.</summary>
    private static readonly TimeSpan RideTime = TimeSpan.FromSeconds(11.5);

    public override bool Exists(Scene scene, int id) => id == Id;

    internal override int? SingleBoardingId => Id;

    public override bool IsUsedBy(Scene scene, Player player) => FindOccupiedChair(scene, player) is not null;

    internal override IEnumerable<long> FindNearbyRiderUids(Scene scene, Player rider) =>
        scene.Get<Riders>().Chairs.Values.Select(chair => chair.PlayerId);

    public override Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request) =>
        riderCount == 1 && FindFreeChair(scene, request) is not null ? null : Full;

    public override SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid)
    {
        var id = FindFreeChair(scene, request)!.Value;
        var begin = FindStartTime(scene, id);
        scene.Get<Riders>().Chairs.Add(id, new Chair
        {
            ChairId = id,
            PlayerId = riders[0].Uid,
            BeginTimestamp = begin ?? Server.Clock.Milliseconds,
            // Throw the riders of a group in different directions, and far enough to miss the foot of the tower.
            Angle = (id % ChairsInGroup - 1) * 20 + Server.Random.Next(-5, 6),
            SpeedX = 2.4 + Server.Random.NextDouble() * 0.8,
            // Throw the riders upwards as well, so that they rise above the tower before they fall.
            SpeedY = 14 + Server.Random.NextDouble() * 2,
        });
        PushState(scene);
        if (begin is null) Server.Clock.RunAfter(RideTime, () => RemoveThrownRiders(scene, id / ChairsInGroup));
        return new SCFacilityStart();
    }

    public override void RemovePlayer(Scene scene, Player player)
    {
        if (FindOccupiedChair(scene, player) is not { } chair) return;
        scene.Get<Riders>().Chairs.Remove(chair.ChairId);
        MoveResidentToExit(player, GetExitPosition(scene));
        PushState(scene);
    }

    /// <summary>Riders can't get off before they are thrown off the top.</summary>
    public override Refusal? RequestExit(Scene scene, Player player, int id) => IsUsedBy(scene, player) ? Full : null;

    public override void AddStates(Scene scene, SCFacilityStatePush states) =>
        states.TurboDrops.Add(Id, new TurboDropState { Id = Id, Chairs = { scene.Get<Riders>().Chairs } });

    private static Vector3 GetExitPosition(Scene scene) => scene.Map.FindObject("ParkMegaDrop/Exit").Transform.Position;

    private static Chair? FindOccupiedChair(Scene scene, Player player) =>
        scene.Get<Riders>().Chairs.Values.FirstOrDefault(chair => chair.PlayerId == player.Uid);

    /// <summary>Returns when the first rider sat down in a group of chairs, in milliseconds, or null if the group is empty.</summary>
    private static long? FindStartTime(Scene scene, int chairId) =>
        scene.Get<Riders>().Chairs.Values.FirstOrDefault(chair => chair.ChairId / ChairsInGroup == chairId / ChairsInGroup)?.BeginTimestamp;

    /// <summary>Returns a free chair that isn't about to go up, or null.</summary>
    private int? FindFreeChair(Scene scene, CSFacilityStart request) => FindFreeSeat(
        request, ChairCount,
        id => !scene.Get<Riders>().Chairs.ContainsKey(id)
            && (FindStartTime(scene, id) is not { } begin || Server.Clock.Milliseconds < begin + JoinTime.TotalMilliseconds));

    private void RemoveThrownRiders(Scene scene, int chairGroup)
    {
        var taken = scene.Get<Riders>().Chairs;
        var thrown = taken.Values.Where(chair => chair.ChairId / ChairsInGroup == chairGroup
            && Server.Clock.Milliseconds >= chair.BeginTimestamp + RideTime.TotalMilliseconds).ToArray();
        foreach (var chair in thrown)
        {
            taken.Remove(chair.ChairId);
            if (scene.Find(chair.PlayerId) is { } rider) MoveResidentToExit(rider, GetExitPosition(scene));
        }
        PushState(scene);
    }

    private sealed class Riders
    {
        public Dictionary<int, Chair> Chairs { get; } = [];
    }
}
