using DefProto;
using Train = DefProto.TrainStationState.Types.Train;

namespace Server;

/// <summary>The train station. Each rider, or pair of riders, gets their own train, which goes around the park once.</summary>
public sealed class TrainStation(ParkServer server) : Ride(server, FacilityType.TtrainStation)
{
    /// <summary>The id of the gift that fills a train carriage with flowers.</summary>
    internal const int FlowerGiftId = 100007;

    private const int Id = 0;
    private const int Cameras = 4;
    private const int MaxTrains = 12;

    /// <summary>Time until a new train leaves, so that its riders can sit down first.</summary>
    private static readonly TimeSpan DepartureDelay = TimeSpan.FromSeconds(3);

    /// <summary>Time between two trains, so that they don't touch.</summary>
    private static readonly TimeSpan TrainInterval = TimeSpan.FromSeconds(4);

    /// <summary>The server ends a ride after this time if the riders' clients haven't done so.</summary>
    private static readonly TimeSpan MaxRideTime = TimeSpan.FromSeconds(70);

    public override bool Exists(Scene scene, int id) => id == Id;

    public override bool IsUsedBy(Scene scene, Player player) => FindTrain(scene, player) is not null;

    internal override IEnumerable<long> FindNearbyRiderUids(Scene scene, Player rider) => FindTrain(scene, rider)?.PlayerId ?? [];

    public override Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request) =>
        scene.Get<Line>().Trains.Count < MaxTrains ? null : Full;

    public override SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid)
    {
        var line = scene.Get<Line>();
        var otherDepartures = line.Trains.Values.Select(other => DateTimeOffset.FromUnixTimeMilliseconds(other.BeginTimestamp));
        var begin = FindFreeTime(Server.Clock.Now + DepartureDelay, TrainInterval, otherDepartures);
        var train = new Train
        {
            TrainId = ++line.LastId,
            // List the invitee first, because they get the first seat.
            PlayerId = { riders.Reverse().Select(rider => rider.Uid) },
            BeginTimestamp = begin.ToUnixTimeMilliseconds(),
            ChannelUid = voiceRoomUid,
            Photos = { Enumerable.Range(0, Cameras) },
        };
        line.Trains.Add(train.TrainId, train);
        // Players who enter the park during the ride don't see the train. Show them the invitee on the platform instead.
        MoveInviteesToExit(scene, riders.Skip(1), GetPlatformPosition(scene));
        PushState(scene);
        Server.Clock.RunAfter(begin - Server.Clock.Now + MaxRideTime, () =>
        {
            if (!line.Trains.Remove(train.TrainId)) return;
            foreach (var uid in train.PlayerId)
                if (scene.Find(uid) is { } rider) MoveResidentToExit(rider, GetPlatformPosition(scene));
            PushState(scene);
        });
        return new SCFacilityStart { TrainId = train.TrainId, ChannelUid = voiceRoomUid };
    }

    public override void RemovePlayer(Scene scene, Player player)
    {
        if (FindTrain(scene, player) is not { } train) return;
        train.PlayerId.Remove(player.Uid);
        MoveResidentToExit(player, GetPlatformPosition(scene));
        // The ride ends when the last human player gets off. Any resident gets off as well.
        var isOver = !train.PlayerId.Any(uid => scene.Find(uid) is not (null or Resident));
        if (isOver)
        {
            foreach (var uid in train.PlayerId)
                if (scene.Find(uid) is { } rider) MoveResidentToExit(rider, GetPlatformPosition(scene));
            scene.Get<Line>().Trains.Remove(train.TrainId);
        }
        PushState(scene);
    }

    public override void AddStates(Scene scene, SCFacilityStatePush states) =>
        states.TrainStations.Add(Id, new TrainStationState { Id = Id, Trains = { scene.Get<Line>().Trains } });

    internal override bool CanJoinVoiceRoom(Player player, string room) =>
        player.Scene is { } scene && FindTrain(scene, player)?.ChannelUid == room;

    /// <summary>Returns whether the rider's carriage is already full of flowers.</summary>
    internal bool HasFlowers(Scene scene, Player rider) =>
        FindTrain(scene, rider) is { } train && scene.Get<Line>().FlowerTrains.Contains(train.TrainId);

    internal void AddFlowers(Scene scene, Player rider)
    {
        if (FindTrain(scene, rider) is { } train) scene.Get<Line>().FlowerTrains.Add(train.TrainId);
    }

    private static Vector3 GetPlatformPosition(Scene scene) => scene.Map.FindPlaceOnTopOf("Station/Floor");

    private static Train? FindTrain(Scene scene, Player player) =>
        scene.Get<Line>().Trains.Values.FirstOrDefault(train => train.PlayerId.Contains(player.Uid));

    private sealed class Line
    {
        public Dictionary<long, Train> Trains { get; } = [];

        public HashSet<long> FlowerTrains { get; } = [];

        public long LastId { get; set; }
    }
}
