using DefProto;

namespace Server;

/// <summary>The cannon that shoots players across the park, one after the other.</summary>
public sealed class ManCannon(ParkServer server) : Ride(server, FacilityType.TmanCannon)
{
    private const int Id = 16001;
    private const float LandingRadius = 3.5f;

    /// <summary>
    /// Angle between the landing places of consecutive players, in radians, so that they don't land on top of each other.
    /// </summary>
    private const float LandingAngleStep = 2.4f;

    private static readonly TimeSpan MinWaitTime = TimeSpan.FromSeconds(1.5);
    private static readonly TimeSpan ShotInterval = TimeSpan.FromSeconds(3);

    /// <summary>Time from loading the cannon until the player can move again. The clients' animation takes just as long.</summary>
    private static readonly TimeSpan ShotTime = TimeSpan.FromSeconds(7.7);

    public override bool Exists(Scene scene, int id) => id == Id;

    public override bool IsUsedBy(Scene scene, Player player) =>
        scene.Get<Cannon>() is var cannon && (cannon.Waiting.ContainsKey(player) || cannon.Flying.Contains(player));

    public override Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request) => null;

    public override SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid)
    {
        var cannon = scene.Get<Cannon>();
        var now = Server.Clock.Now;
        var due = cannon.Waiting[riders[0]] = FindFreeTime(
            now + MinWaitTime, ShotInterval, cannon.Waiting.Values.Append(cannon.LastShot));
        Server.Clock.RunAfter(due - now, () =>
        {
            if (cannon.Waiting.TryGetValue(riders[0], out var awaited) && awaited == due) ShootPlayer(scene, riders[0]);
        });
        return new SCFacilityStart();
    }

    public override void RemovePlayer(Scene scene, Player player)
    {
        var cannon = scene.Get<Cannon>();
        cannon.Waiting.Remove(player);
        cannon.Flying.Remove(player);
    }

    /// <summary>Players can leave the queue, but they can't get off during the flight.</summary>
    public override Refusal? RequestExit(Scene scene, Player player, int id)
    {
        scene.Get<Cannon>().Waiting.Remove(player);
        return null;
    }

    /// <summary>Adds nothing, because clients would show the last shot again. Each shot is sent only once, when the cannon fires.</summary>
    public override void AddStates(Scene scene, SCFacilityStatePush states) { }

    private void ShootPlayer(Scene scene, Player player)
    {
        var cannon = scene.Get<Cannon>();
        cannon.Waiting.Remove(player);
        cannon.Flying.Add(player);
        cannon.LastShot = Server.Clock.Now;
        cannon.Angle += LandingAngleStep;
        var (angle, distance) = (cannon.Angle, LandingRadius - 2 * Server.Random.NextSingle());
        var state = new ManCannonState
        {
            Id = Id,
            PlayerUid = player.Uid,
            SendTimestamp = Server.Clock.Milliseconds,
            FallOffset = new Vector2 { X = MathF.Cos(angle) * distance, Y = MathF.Sin(angle) * distance },
        };
        PushState(scene, new SCFacilityStatePush { ManCannon = { { Id, state } } });
        Server.Clock.RunAfter(ShotTime, () => cannon.Flying.Remove(player));
    }

    private sealed class Cannon
    {
        public DateTimeOffset LastShot { get; set; }

        public float Angle { get; set; }

        /// <summary>The players in the queue, with the time at which each of them will be shot.</summary>
        public Dictionary<Player, DateTimeOffset> Waiting { get; } = [];

        public List<Player> Flying { get; } = [];
    }
}
