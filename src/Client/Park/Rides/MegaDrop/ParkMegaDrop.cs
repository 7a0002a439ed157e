/*
 * Plays the ride from the server's state. OnStart collects the chairs, and OnServicePush seats the
 * riders and starts the countdown of their group. OnFrame ticks through that countdown and then
 * calls Fire, which plays the ascent and runs the callbacks that were added as riders sat down.
 * These send each rider through FakeParabola until Land returns them to normal. A group owns the
 * countdown and the callbacks, and a chair owns its rider and the speeds of the throw.
 */
using System.Collections;
using DefProto;
using Transform = Engine.Transform;

namespace Client;

/// <summary>The drop tower. Its chairs shoot up, and throw their riders off at the top.</summary>
[Rides(FacilityType.TturboDrop, EventType.ParkTurboDropStateUpdate, IsInGuide = true)]
public sealed class ParkMegaDrop : Component, IRide<TurboDropState>
{
    private const int GroupCount = 4;
    private const int ChairsInGroup = 3;
    /// <summary>
    /// Milliseconds from the begin time in the server's state until the chairs shoot up.
    /// </summary>
    private const int WaitTime = 10000;
    private const int TimeToTop = 1500;
    private const int MinTimeToStart = 5000;
    /// <summary>
    /// Length of the ascent clip in milliseconds, about 3333. Fire uses it to turn lateness into a
    /// position within the clip.
    /// </summary>
    private const float ClipTime = 10000 / 3f;
    private const int TickingSeconds = 3;
    private const float TickRange = 25;
    private const float ExitDistance = 10;
    private const float Gravity = -20;
    private const float LaughTime = 5;

    public int machineID = 5001;

    /// <summary>
    /// Holds the same chair objects as the groups' own lists, so a change through either is seen in
    /// both.
    /// </summary>
    private readonly List<ChairState> chairStates = [];
    private readonly List<ChairGroupState> chairGroupStates = [];
    private CapsuleCollider? collider;

    public int MachineID => machineID;

    /// <summary>Whether the local player is sitting on the tower, or flying through the air after the ride.</summary>
    [NotASetting]
    public bool IsSelfPlaying { get; private set; }

    /// <summary>
    /// Countdown times are compared with the server's clock, so that they don't depend on the
    /// device's own.
    /// </summary>
    private static long Now => TimeUtil.GetServerTimeStampToMilliseconds_FromCache();

    public bool ChairSlotFull() => GetUnusedSitId() < 0;

    /// <summary>Returns the ID of the first free chair that won't shoot up within the next five seconds, or -1 if there is none.</summary>
    public int GetUnusedSitId()
    {
        // Goes through the groups in order, so one fills up before the next is used. With 4999 ms
        // left a group is passed over, with 5000 ms it isn't.
        foreach (var group in chairGroupStates)
        {
            if (group.needFire && group.fireTimeStamp - Now < MinTimeToStart) continue;
            if (group.chairs.Find(chair => !chair.hasPlayer) is { } free) return free.id;
        }
        return -1;
    }

    /// <summary>Moves the player away from the foot of the tower, unless they are busy.</summary>
    public void PushPlayerOut(SelfPlayer selfPlayer) => selfPlayer.TryMoveOutOfAttraction(Transform.Position, ExitDistance);

    protected override void OnEnable()
    {
        EventDispatcher.Instance.AddListener<IDictionary<int, TurboDropState>>(EventType.ParkTurboDropStateUpdate, OnServicePush);
        EventDispatcher.Instance.AddListener(EventType.SelfPlayerFirstSetPosition, OnSelfPlayerFirstSetPosition);
    }

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnStart()
    {
        for (var n = 0; n < GroupCount; n++)
        {
            // A missing group is skipped without shifting the others, because chair IDs are
            // computed from n.
            if (Object.FindBelow($"MegaDropSit{n + 1}") is not { } thing) continue;
            var group = new ChairGroupState(n, thing.Get<Animator>());
            chairGroupStates.Add(group);
            // IDs start at 0 but the names of the seats at 1. For n = 1 the IDs are 3 to 5 and the
            // seats "sit4" to "sit6".
            for (var id = n * ChairsInGroup; id < (n + 1) * ChairsInGroup; id++)
            {
                if (thing.Find($"sit{id + 1}") is not { } seat) continue;
                var chair = new ChairState(id, seat.Transform, group);
                chairStates.Add(chair);
                group.chairs.Add(chair);
            }
        }
        collider = Object.Find("ParkMegaDropCollider")?.Get<CapsuleCollider>();
    }

    protected override void OnFrame()
    {
        foreach (var group in chairGroupStates)
        {
            if (!group.needFire) continue;
            var left = group.fireTimeStamp - Now;
            // A negative rest means that the time has passed, and its size is how late this client
            // is. Fire clears needFire, so this happens once per countdown.
            if (left < 0) Fire(group, -left);
            else PlayCountdownTick(group, (int)(left / 1000));
        }
    }

    public static IEnumerable<long> GetRiderUids(TurboDropState state) => state.Chairs.Values.Select(chair => chair.PlayerId);

    /// <summary>Plays a tick for each of the last three seconds before the chairs shoot up.</summary>
    private void PlayCountdownTick(ChairGroupState group, int secondsLeft)
    {
        // The rest is rounded down, so 2999 ms gives 2 and the first tick, and 1 and 0 bring the
        // others. The comparison with the last value keeps it to one tick per second rather than
        // one per frame.
        if (secondsLeft < TickingSeconds && secondsLeft != group.secondsLeft)
            SoundManager.Instance.Play("tick", TickRange, Transform.Position);
        group.secondsLeft = secondsLeft;
    }

    private void Fire(ChairGroupState group, long millisecondsLate)
    {
        // The clip starts as far in as this client is late: 1000 ms late starts it at 0.3, and
        // 3334 ms or more at its end.
        group.animation?.Play($"MegaDropSit{group.id + 1}", 0, Math.Min(millisecondsLate / ClipTime, 1));
        (group.needFire, group.fireTimeStamp) = (false, -1);
        foreach (var chair in group.chairs)
            if (chair.hasPlayer) chair.player!.Laugh(LaughTime);
        // Show the rider from the front, and look down, so that the player sees the ground far below.
        if (group.chairs.Find(chair => chair.player is { isSelf: true }) is { } own)
            CameraController.Instance?.TurnSlowly(-own.player!.Transform.Forward, pitch: 60);
        // Lateness shortens the wait as well, so 500 ms late leaves 1000 ms until the throw.
        this.RunAfter((int)Math.Max(0, TimeToTop - millisecondsLate), () =>
        {
            // The callbacks are cleared before they run, so the next ride starts with none and
            // nobody is thrown twice.
            var thrown = group.onReachTopCallback;
            group.onReachTopCallback = null;
            thrown?.Invoke();
        });
    }

    private void OnServicePush(IDictionary<int, TurboDropState> states)
    {
        if (!states.TryGetValue(machineID, out var state)) return;
        // Chairs that the state no longer lists are emptied first. A rider already in the
        // callbacks is still thrown off.
        foreach (var chair in chairStates)
            if (!state.Chairs.ContainsKey(chair.id)) chair.player = null;
        foreach (var update in state.Chairs.Values)
            if (chairStates.Find(chair => chair.id == update.ChairId) is { } chair) UpdateChair(chair, update);
    }

    private void UpdateChair(ChairState chair, TurboDropState.Types.Chair update)
    {
        var group = chair.chairGroup;
        // The first rider's begin time sets the countdown for the whole group. Riders who join
        // later find a value other than -1 and don't postpone it.
        if (group.fireTimeStamp == -1 && update.BeginTimestamp > 0)
            (group.fireTimeStamp, group.needFire) = (update.BeginTimestamp + WaitTime, true);
        // The rider may not be present on this client. The chair then counts as free here until a
        // later update finds them.
        if (GameManager.Instance.GetPlayer(update.PlayerId) is not { } player)
        {
            chair.player = null;
            return;
        }
        // An update repeats riders who already sit. Seating them again would add a second throw
        // callback.
        if (chair.hasPlayer && chair.player!.playerData.uid == update.PlayerId) return;
        // The throw reads the speeds from the chair only at the top, so it is early enough to set
        // them after seating.
        PlayerSitInSeat(player, chair, update.BeginTimestamp);
        (chair.v, chair.upv, chair.angle) = ((float)update.SpeedX, (float)update.SpeedY, (float)update.Angle);
        // The window gets the group's time rather than the rider's own, so someone who joins late
        // sees the seconds that really remain.
        if (player.isSelf)
            UIManager.Instance.OpenLevelWindow(
                UIDef.UIParkMegaDropCountdown, null, new ParkMegaDropCountdown.Arg { EndTime = group.fireTimeStamp }, false);
    }

    private void OnSelfPlayerFirstSetPosition()
    {
        if (GameManager.Instance.selfPlayer is not { } self) return;
        // Reaches 0.2 units beyond the point where the player's radius and the tower's would
        // touch. Without a collider only the player's radius counts.
        var reach = self.radius + (collider?.Radius ?? 0) + 0.2f;
        if (Vector3.Distance(self.Transform.Position, Transform.Position) <= reach) PushPlayerOut(self);
    }

    private void PlayerSitInSeat(Player player, ChairState chair, long beginTimestamp)
    {
        // After 11500 ms the chairs have reached the top and the callbacks are due, so there is no
        // ride left to join.
        if (beginTimestamp + WaitTime + TimeToTop < Now) return;
        var self = player as SelfPlayer;
        if (self is not null)
        {
            // Land ends this task. Until then the player can't walk away from the seat or out of
            // the flight.
            GameManager.Instance.BeginTask(this, ScreenControls.Moving);
            IsSelfPlaying = true;
        }
        (chair.player, chair.beginTimeStamp) = (player, beginTimestamp);
        player.OwnFacility = FacilityType.TturboDrop;
        player.SitDown(chair.sitTrans);
        if (self is not null) CameraController.Instance?.SetCameraMegaDropView(player.Transform.Forward);
        // Captures the player rather than reading chair.player later, because an update may empty
        // the chair before the top is reached.
        chair.chairGroup.onReachTopCallback += () => ThrowPlayerOut(player, chair);
    }

    private void ThrowPlayerOut(Player player, ChairState chair)
    {
        if (!player.IsAlive()) return;
        player.ClearHangingPoint();
        player.PlaySitDownAnimation(false);
        // Look in the direction of the flight, so that the player sees where they will land.
        if (player.isSelf) CameraController.Instance?.TurnSlowly(player.Transform.Forward, pitch: 10);
        StartRoutine(FakeParabola(player, chair.v, chair.upv, chair.angle));
    }

    /// <summary>Moves a player through the air until they reach the ground.</summary>
    private IEnumerator FakeParabola(Player player, float forwardSpeed, float upwardSpeed, float angle)
    {
        // Computed once, so turning during the flight doesn't bend the path.
        var direction = Vector3.Transform(player.Transform.Forward, Angle.YawToRotation(angle));
        var hits = new List<Hit>();
        while (player.IsAlive())
        {
            var delta = World.Time.Delta;
            // Gravity changes the speed before the speed changes the place. An upward speed of 10
            // is used up after half a second, and the fall begins.
            upwardSpeed += Gravity * delta;
            var place = player.Transform.Position + delta * (direction * forwardSpeed + Vector3.UnitY * upwardSpeed);
            hits.Clear();
            // The ray starts 10 units above the new place and ends 0.1 below it. This also finds
            // ground that a fast fall has already passed within one frame.
            World.Physics.RaycastAll(place + Vector3.UnitY * 10, -Vector3.UnitY, hits, 10.1f);
            // Other players, and the flying one, are no ground to land on.
            var ground = hits.FindIndex(hit => hit.Object.Get<Player>() is null);
            var hasLanded = ground >= 0;
            if (hasLanded) place = hits[ground].Point;
            player.PlayJumpAnim(hasLanded);
            player.setPosition(place);
            if (hasLanded) break;
            yield return null;
        }
        if (player.IsAlive()) Land(player);
    }

    private void Land(Player player)
    {
        // This part applies to all riders, while the rest gives the local player back their
        // controls and sets their final position and rotation.
        player.ContinueSyncWithService();
        player.OwnFacility = FacilityType.Tidle;
        if (player is not SelfPlayer self) return;
        IsSelfPlaying = false;
        GameManager.Instance.EndTask(this);
        self.ForceSetPosition(self.Transform.LocalPosition);
        self.ForceSetRotation(self.Transform.Angles.Y);
    }

    /// <summary>A group of three chairs that shoot up together.</summary>
    private sealed class ChairGroupState(int id, Animator? animation)
    {
        public readonly List<ChairState> chairs = [];

        public int id { get; } = id;

        public Animator? animation { get; } = animation;

        /// <summary>When the chairs shoot up, in milliseconds of server time, or -1 if their countdown hasn't started.</summary>
        public long fireTimeStamp = -1;

        /// <summary>
        /// True from the start of the countdown until Fire, and the sign for OnFrame to look at the
        /// group.
        /// </summary>
        public bool needFire;

        /// <summary>
        /// The whole seconds seen in the last frame, which PlayCountdownTick compares with to
        /// notice a new one.
        /// </summary>
        public int secondsLeft;

        /// <summary>Throws off the group's riders when the chairs reach the top.</summary>
        public Action? onReachTopCallback;
    }

    private sealed class ChairState(int id, Transform sitTrans, ChairGroupState chairGroup)
    {
        public int id { get; } = id;

        public Transform sitTrans { get; } = sitTrans;

        public ChairGroupState chairGroup { get; } = chairGroup;

        public Player? player;
        public long beginTimeStamp;

        /// <summary>
        /// The rider's forward speed when they are thrown off, in units per second. <see cref="upv"/> is the upward speed.
        /// </summary>
        public float v;
        public float upv;
        /// <summary>
        /// Turns the flight sideways from the rider's forward direction.
        /// </summary>
        public float angle;

        /// <summary>
        /// A rider who has left the scene no longer counts, even if the reference is still set.
        /// </summary>
        public bool hasPlayer => player.IsAlive();
    }
}
