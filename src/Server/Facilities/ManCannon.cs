using DefProto;

namespace Server;

/// <summary>The cannon that shoots people across the park, one after the other.</summary>
public sealed class ManCannon(ParkServer server) : Ride(server, FacilityType.TmanCannon)
{
    private const int Id = 16001;
    private const float FallRadius = 3.5f;

    /// <summary>Friends who fly one after the other land around the middle, not in each other.</summary>
    private const float Turn = 2.4f;

    private static readonly TimeSpan FirstWait = TimeSpan.FromSeconds(1.5);
    private static readonly TimeSpan Pause = TimeSpan.FromSeconds(3);

    /// <summary>From the loading to the last puff of smoke, as the clients show it.</summary>
    private static readonly TimeSpan ShotTime = TimeSpan.FromSeconds(7.7);

    public override bool Has(Scene scene, int id) => id == Id;

    public override bool Holds(Scene scene, Player player) =>
        scene.Get<Cannon>() is var cannon && (cannon.Waiting.ContainsKey(player) || cannon.Flying.Contains(player));

    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) => null;

    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel)
    {
        var cannon = scene.Get<Cannon>();
        var now = Server.Clock.Now;
        // Nobody waits for who has thought better of it.
        var last = cannon.Waiting.Values.Append(cannon.LastShot).Max();
        var due = cannon.Waiting[riders[0]] = last + Pause > now + FirstWait ? last + Pause : now + FirstWait;
        Server.Clock.After(due - now, () =>
        {
            if (cannon.Waiting.TryGetValue(riders[0], out var awaited) && awaited == due) Fire(scene, riders[0]);
        });
        return new SCFacilityStart();
    }

    public override void Leave(Scene scene, Player player)
    {
        var cannon = scene.Get<Cannon>();
        cannon.Waiting.Remove(player);
        cannon.Flying.Remove(player);
    }

    /// <summary>Who still waits may think better of it; who flies, flies.</summary>
    public override Refusal? Exit(Scene scene, Player player, int id)
    {
        scene.Get<Cannon>().Waiting.Remove(player);
        return null;
    }

    /// <summary>A shot is told once, when it is fired: told again, it would be seen again.</summary>
    public override void Describe(Scene scene, SCFacilityStatePush states) { }

    private void Fire(Scene scene, Player player)
    {
        var cannon = scene.Get<Cannon>();
        cannon.Waiting.Remove(player);
        cannon.Flying.Add(player);
        cannon.LastShot = Server.Clock.Now;
        cannon.Angle += Turn;
        var (angle, distance) = (cannon.Angle, FallRadius - 2 * Server.Random.NextSingle());
        var state = new ManCannonState
        {
            Id = Id,
            PlayerUid = player.Uid,
            SendTimestamp = Server.Clock.Milliseconds,
            FallOffset = new Vector2 { X = MathF.Cos(angle) * distance, Y = MathF.Sin(angle) * distance },
        };
        Push(scene, new SCFacilityStatePush { ManCannon = { { Id, state } } });
        Server.Clock.After(ShotTime, () => cannon.Flying.Remove(player));
    }

    private sealed class Cannon
    {
        public DateTimeOffset LastShot { get; set; }

        public float Angle { get; set; }

        /// <summary>When it is whose turn.</summary>
        public Dictionary<Player, DateTimeOffset> Waiting { get; } = [];

        public List<Player> Flying { get; } = [];
    }
}
