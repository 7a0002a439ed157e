using DefProto;
using Train = DefProto.TrainStationState.Types.Train;

namespace Server;

/// <summary>The railway: every party has a train of its own, which goes round the park once.</summary>
public sealed class TrainStation(ParkServer server) : Ride(server, FacilityType.TtrainStation)
{
    /// <summary>What changes a carriage into one full of flowers.</summary>
    internal const int FlowerGift = 100007;

    private const int Id = 0;
    private const int Cameras = 4;
    private const int MostTrains = 12;

    /// <summary>Riders sit down and the news gets round.</summary>
    private static readonly TimeSpan WaitTime = TimeSpan.FromSeconds(3);

    /// <summary>Two trains don't touch.</summary>
    private static readonly TimeSpan Gap = TimeSpan.FromSeconds(4);

    /// <summary>A little more than the train's clip on the clients takes; their riders get off by themselves before.</summary>
    private static readonly TimeSpan LongestRide = TimeSpan.FromSeconds(70);

    public override bool Has(Scene scene, int id) => id == Id;

    public override bool Holds(Scene scene, Player player) => Find(scene, player) is not null;

    internal override IEnumerable<long> GetRidersBeside(Scene scene, Player rider) => Find(scene, rider)?.PlayerId ?? [];

    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) =>
        scene.Get<Line>().Trains.Count < MostTrains ? null : Full;

    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel)
    {
        var line = scene.Get<Line>();
        // Nobody waits for a train from which all have got off.
        var begin = line.Trains.Values.Select(other => other.BeginTimestamp + (long)Gap.TotalMilliseconds)
            .Append(Server.Clock.Milliseconds + (long)WaitTime.TotalMilliseconds)
            .Max();
        var train = new Train
        {
            TrainId = ++line.LastId,
            // The first seat is the guest's.
            PlayerId = { riders.Reverse().Select(rider => rider.Uid) },
            BeginTimestamp = begin,
            ChannelUid = channel,
            Photos = { Enumerable.Range(0, Cameras) },
        };
        line.Trains.Add(train.TrainId, train);
        // Whoever comes during the ride doesn't see the train, and would speak to a guest who only seems to stand beside them.
        Bring(scene, riders.Skip(1), PlatformOf(scene));
        Push(scene);
        Server.Clock.After(TimeSpan.FromMilliseconds(begin - Server.Clock.Milliseconds) + LongestRide, () =>
        {
            if (!line.Trains.Remove(train.TrainId)) return;
            foreach (var uid in train.PlayerId)
                if (scene.Find(uid) is { } rider) LetOff(rider, PlatformOf(scene));
            Push(scene);
        });
        return new SCFacilityStart { TrainId = train.TrainId, ChannelUid = channel };
    }

    public override void Leave(Scene scene, Player player)
    {
        if (Find(scene, player) is not { } train) return;
        train.PlayerId.Remove(player.Uid);
        LetOff(player, PlatformOf(scene));
        // Residents get off with whoever took them along.
        var isOver = !train.PlayerId.Any(uid => scene.Find(uid) is not (null or Resident));
        if (isOver)
        {
            foreach (var uid in train.PlayerId)
                if (scene.Find(uid) is { } rider) LetOff(rider, PlatformOf(scene));
            scene.Get<Line>().Trains.Remove(train.TrainId);
        }
        Push(scene);
    }

    public override void Describe(Scene scene, SCFacilityStatePush states) =>
        states.TrainStations.Add(Id, new TrainStationState { Id = Id, Trains = { scene.Get<Line>().Trains } });

    internal override bool MayHear(Player player, string room) => player.Scene is { } scene && Find(scene, player)?.ChannelUid == room;

    /// <summary>A carriage changes once: both riders may give it to each other in the same moment.</summary>
    internal bool HasFlowers(Scene scene, Player rider) =>
        Find(scene, rider) is { } train && scene.Get<Line>().FlowerTrains.Contains(train.TrainId);

    internal void AddFlowers(Scene scene, Player rider)
    {
        if (Find(scene, rider) is { } train) scene.Get<Line>().FlowerTrains.Add(train.TrainId);
    }

    /// <summary>The middle of the platform.</summary>
    private static Vector3 PlatformOf(Scene scene) => scene.Map.FindTop("Station/Floor");

    private static Train? Find(Scene scene, Player player) =>
        scene.Get<Line>().Trains.Values.FirstOrDefault(train => train.PlayerId.Contains(player.Uid));

    private sealed class Line
    {
        public Dictionary<long, Train> Trains { get; } = [];

        public HashSet<long> FlowerTrains { get; } = [];

        public long LastId { get; set; }
    }
}
