/*
 * Keeps riders on the carousel's horses and steers the local rider's camera. OnStart builds the
 * list of horses that the server's seat indexes refer to. Each push sets the turning animation,
 * removes riders who are gone and seats new ones, while OnFrame retries with the last state.
 * OnAfterFrame then copies each seat's pose to its rider. The local player can be seated by a push
 * or by SelfPlayerEnterCarousel, whichever comes first, because an occupied horse is refused.
 */
using DefProto;
using Transform = Engine.Transform;

namespace Client;

/// <summary>The carousel, where players ride on horses. The server sends its current angle.</summary>
[RunsAt(RunsAtAttribute.BeforeCamera)]
[Rides(FacilityType.Tcarousel, EventType.ParkCarouselsStateUpdate, IsInGuide = true)]
public sealed class ParkCarousel : Component, IRide<CarouselState>
{
    private const int HorseCount = 10;
    private const float ExitDistance = 11;
    private const float BottomClamp = -20;
    private const float TopClamp = 70;

    public int machineID = 4001;
    public SceneObject CameraRoot;
    public SceneObject CameraHook;

    private readonly List<HorseState> horseStates = [];
    private Animator? carouselAnimation;
    private CapsuleCollider? collider;
    private SoundSource? bgmSource;
    private GameInputs? gameInputs;
    /// <summary>
    /// Null until the first push. It isn't changed when the local player gets off, so it can still
    /// list them until the next push.
    /// </summary>
    private CarouselState? lastState;
    private float targetYaw;
    private float targetPitch;
    /// <summary>
    /// The horse's heading when the camera was last turned. The difference from the current heading
    /// is what the camera must add.
    /// </summary>
    private float lastAngle;
    /// <summary>
    /// Set only while the local player rides. The camera code needs it together with IsSelfPlaying.
    /// </summary>
    private HorseState? targetHorse;

    public int MachineID => machineID;

    [NotASetting]
    public bool IsSelfPlaying { get; private set; }

    /// <summary>
    /// Also true while the list is still empty, before OnStart has found the horses.
    /// </summary>
    public bool HorseSlotFull() => GetUnusedHorseId() < 0;

    /// <summary>Returns the ID of the first horse without a rider, or -1 if there is none.</summary>
    public int GetUnusedHorseId() => horseStates.Find(horse => !horse.hasPlayer)?.id ?? -1;

    /// <summary>Puts the local player on a horse, unless they are already riding one.</summary>
    public void SelfPlayerEnterCarousel(int horseId)
    {
        // A push may already have seated the player, and then this does nothing. The range check
        // also drops the -1 that GetUnusedHorseId returns.
        if (!IsSelfPlaying && horseId >= 0 && horseId < horseStates.Count)
            PlayerEnterCarousel(DataManager.Instance.uid, horseStates[horseId]);
    }

    public void SelfPlayerExitCarousel()
    {
        foreach (var horse in horseStates)
            if (horse.player is { isSelf: true }) PlayerExitCarousel(horse);
    }

    /// <summary>Moves the player off the carousel, unless they are riding.</summary>
    public void PushPlayerOut(SelfPlayer selfPlayer)
    {
        if (selfPlayer.TryMoveOutOfAttraction(Transform.Position, ExitDistance)) selfPlayer.Face(Transform.Position);
    }

    protected override void OnEnable()
    {
        EventDispatcher.Instance.AddListener<IDictionary<int, CarouselState>>(EventType.ParkCarouselsStateUpdate, OnServicePush);
        EventDispatcher.Instance.AddListener(EventType.SelfPlayerFirstSetPosition, OnSelfPlayerFirstSetPosition);
    }

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnStart()
    {
        // Scene names count from 1 but IDs from 0, so horse1 with its sit1 gets ID 0. A horse
        // without its seat object is left out.
        for (var n = 1; n <= HorseCount; n++)
            if (Object.Find($"Carousel/horse{n}") is { } horse && horse.Find($"sit{n}") is { } seat)
                horseStates.Add(new HorseState(n - 1, horse.Transform, seat.Transform));
        carouselAnimation = Object.GetBelow<Animator>();
        collider = Object.Find("ParkCarouselCollider")?.Get<CapsuleCollider>();
        bgmSource = Object.GetBelow<SoundSource>();
    }

    protected override void OnFrame()
    {
        // Seat riders who have appeared in the park since the server's last update.
        if (lastState is not { PlayerId.Count: > 0 }) return;
        // The local player is left out because the saved state can still name them after they have
        // got off, and a retry would put them straight back on the horse.
        foreach (var (index, uid) in lastState.PlayerId)
            if (uid != DataManager.Instance.uid) Seat(index, uid);
    }

    protected override void OnAfterFrame()
    {
        if (IsSelfPlaying && targetHorse is { } ridden)
        {
            CameraRoot.Transform.Position = ridden.sitTrans.Position;
            CameraRotateForJys(CameraRoot.Transform, BottomClamp, TopClamp);
        }
        foreach (var horse in horseStates)
        {
            // Move the rider's figure with the horse, because the player object is attached to the carousel's centre.
            if (!horse.player.IsAlive() || horse.player.avatarObject is not { } avatar) continue;
            // Move other riders' player objects as well, so that they can be clicked.
            if (horse.player is OtherPlayer friend) friend.Transform.Position = horse.sitTrans.Position;
            // The figure is placed after the player object, so that it ends up on the seat even if
            // moving that object carried it along. PlayerExitCarousel resets the figure's local
            // pose.
            avatar.Transform.Position = horse.sitTrans.Position;
            avatar.Transform.Rotation = horse.sitTrans.Rotation;
        }
    }

    public static IEnumerable<long> GetRiderUids(CarouselState state) => state.PlayerId.Values;

    private void OnServicePush(IDictionary<int, CarouselState> states)
    {
        if (!states.TryGetValue(machineID, out var state)) return;
        lastState = state;
        // The animation takes its position as a share of its length, so an angle of 90 starts it
        // at 0.25.
        if (carouselAnimation is { } turning) turning.Play(turning.GetStateNumber(), 0, (float)(state.Angle / 360));
        // Riders who have left are removed before anyone is seated, because Seat skips a horse
        // that is still occupied.
        foreach (var horse in horseStates)
            if (horse.hasPlayer && !state.PlayerId.Values.Contains(horse.playerId)) PlayerExitCarousel(horse);
        foreach (var (index, uid) in state.PlayerId) Seat(index, uid);
    }

    private void OnSelfPlayerFirstSetPosition()
    {
        if (GameManager.Instance.selfPlayer is not { } self) return;
        // The two radii plus a small margin: a player of radius 0.3 and a collider of radius 8
        // give a reach of 8.5. A missing collider counts as 0.
        var reach = self.radius + (collider?.Radius ?? 0) + 0.2f;
        if (Vector3.Distance(self.Transform.Position, Transform.Position) <= reach) PushPlayerOut(self);
    }

    /// <summary>
    /// Ignores indexes outside the list and horses that are taken, so it can be repeated in every
    /// frame without seating anyone twice.
    /// </summary>
    private void Seat(int horseIndex, long riderUid)
    {
        if (horseIndex >= 0 && horseIndex < horseStates.Count && !horseStates[horseIndex].hasPlayer)
            PlayerEnterCarousel(riderUid, horseStates[horseIndex]);
    }

    private void PlayerEnterCarousel(long uid, HorseState horse)
    {
        // A player who isn't in the scene yet leaves the horse free, so that a later call can seat
        // them.
        if (GameManager.Instance.GetPlayer(uid) is not { } player || horse.hasPlayer) return;
        (horse.player, horse.playerId) = (player, uid);
        // Report a position beside the carousel. Otherwise, residents who visit the rider would stand inside the carousel.
        (player as SelfPlayer)?.ReportSeatedPosition(Transform.Position, player.Transform.Position);
        player.SitDown(Transform, SittingPose.Riding);
        if (player is not SelfPlayer self) return;
        IsSelfPlaying = true;
        StartPlayView(horse);
        GameManager.Instance.BeginTask(this);
    }

    private void PlayerExitCarousel(HorseState horse)
    {
        // Copied first, because the next line frees the horse. It is freed even if the player
        // object no longer exists.
        var player = horse.player;
        (horse.player, horse.playerId) = (null, -1);
        if (!player.IsAlive()) return;
        var direction = Vector3.Zero;
        if (player.avatarObject is { } avatar)
        {
            // Must be read before the rotation is reset below, since it gives the side on which
            // the local player will stand. Without a figure it stays zero.
            direction = avatar.Transform.Right;
            avatar.Transform.LocalPosition = default;
            avatar.Transform.LocalRotation = Quaternion.Identity;
        }
        player.GetUp();
        if (player is not SelfPlayer self) return;
        IsSelfPlaying = false;
        targetHorse = null;
        self.StandBesideAttraction(Transform.Position, ExitDistance, direction);
        self.Face(Transform.Position);
        CameraController.Instance?.EndWatchCarouselSeat(Angle.Look(self.Transform.Forward) * Angle.ToRotation(30, 0, 0));
        GameManager.Instance.EndTask(this);
    }

    /// <summary>
    /// Sets the opening view and the values from which CameraRotateForJys continues, so it must run
    /// before the first camera update of a ride.
    /// </summary>
    private void StartPlayView(HorseState horse)
    {
        // In a wide window, show the next horse as well, because a friend may be riding it.
        CameraHook.Transform.LocalAngles = new Vector3(-7, World.Surface.Width < World.Surface.Height ? -3 : -12, 0);
        CameraController.Instance?.WatchCarouselSeat(CameraHook.Transform);
        var view = Angle.Look(-horse.sitTrans.Right) * Angle.ToRotation(18, -30, 0);
        CameraRoot.Transform.Rotation = view;
        // Pitch can come back as a number up to 360, which the clamp would misread. For example,
        // 342 becomes -18, which lies inside the range from -20 to 70.
        var angles = Angle.ToAngles(view);
        (targetPitch, targetYaw) = (angles.X > 180 ? angles.X - 360 : angles.X, angles.Y);
        lastAngle = horse.trans.Angles.Y;
        targetHorse = horse;
    }

    /// <summary>Turns the camera with the horse. Players can also turn it by dragging.</summary>
    private void CameraRotateForJys(Transform root, float bottomClamp, float topClamp)
    {
        gameInputs ??= World.FindFirst<GameInputs>();
        if (gameInputs is null || targetHorse is null) return;
        var look = gameInputs.look;
        // Compares the squared length, so input shorter than 0.1 is ignored.
        if (look.LengthSquared() >= 0.01f)
        {
            targetYaw += World.Time.Delta * look.X;
            targetPitch += World.Time.Delta * look.Y;
        }
        targetYaw = WrapAngle(targetYaw);
        targetPitch = Math.Clamp(WrapAngle(targetPitch), bottomClamp, topClamp);
        var angle = targetHorse.trans.Angles.Y;
        // The horse's turn is added after the player's own, so the view keeps its direction
        // relative to the horse. When the heading passes from 350 to 2, this adds -348, which is
        // the same direction as +12.
        targetYaw += angle - lastAngle;
        lastAngle = angle;
        root.Rotation = Angle.ToRotation(targetPitch, targetYaw, 0);
    }

    /// <summary>
    /// Corrects by one turn at most: 365 becomes 5, while 360 stays. That is enough for angles that
    /// leave the range by less than a turn.
    /// </summary>
    private static float WrapAngle(float angle) => angle < -360 ? angle + 360 : angle > 360 ? angle - 360 : angle;

    /// <summary>A horse of the carousel, and the player who is riding it.</summary>
    private sealed class HorseState(int id, Transform trans, Transform sitTrans)
    {
        public int id { get; } = id;

        public Transform trans { get; } = trans;

        public Transform sitTrans { get; } = sitTrans;

        public Player? player;
        /// <summary>
        /// Meaningful only while hasPlayer is true. It is set to -1 when the rider leaves.
        /// </summary>
        public long playerId;

        /// <summary>
        /// Depends on the player object, so a horse becomes free as soon as its rider's object is
        /// gone, even without a call to PlayerExitCarousel.
        /// </summary>
        public bool hasPlayer => player.IsAlive();
    }
}
