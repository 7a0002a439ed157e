using DefProto;
using Color = Engine.Color;
using FaceTo = DefProto.TankBattle.Types.FaceTo;

namespace Client;

/// <summary>
/// Base class for the tanks in a tank battle. Each tank is moved by one client, or by the server if a resident drives it. All other clients
/// follow the positions that the server reports.
/// </summary>
public abstract partial class SubGameTank : Component
{
    private const float SyncInterval = 0.1f;
    private const float MuzzleDistance = 0.4f;
    private const int SpawnTime = 1000;

    /// <summary>Tanks that are farther than this from their reported position, in tiles, are moved there at once.</summary>
    private const float MaxDeviation = 2;

    /// <summary>When the visible tank lags behind its real position, it moves this many times as fast as usual.</summary>
    private const float CatchUpSpeedFactor = 2;

    private static readonly Color[] _tankColors = [Color.White, Color.White, new(0, 1, 0), new(1, 1, 0), Color.White];

    protected FaceTo CurrentFaceTo;
    protected bool _startRunning;
    protected bool _isMoving;
    protected CapsuleCharacter? _controller;
    protected SceneObject? _goAudioObj;
    protected SceneObject? _idleAudioObj;

    /// <summary>The visible parts of the tank and its effects. They can lag behind the tank's real position for a moment.</summary>
    protected SceneObject look = null!;

    private Animator? _animator;
    private BoxCollider? _collider;
    private SceneObject? _model;
    private List<Model> _tankMats = [];
    private float _syncTimer = SyncInterval;
    private Vector3 visiblePosition;

    [NotASetting]
    public TankData tankData { get; private set; } = new();

    /// <summary>Whether the tank has moved since its position was last sent to the server.</summary>
    [NotASetting]
    public bool NeedSync { get; set; }

    protected SubGameTankBattle? _subGame =>
        field ??= SubGameManager.CheckNull() ? null : SubGameManager.Instance.GetCurrentSubGame<SubGameTankBattle>();

    public void InitData(TankBattle.Types.Tank receivedTank)
    {
        tankData = new TankData
        {
            Id = receivedTank.Id,
            PlayerType = receivedTank.PlayerType,
            TankType = receivedTank.TankType,
            Level = receivedTank.Level,
            FaceTo = receivedTank.FaceTo,
            Hp = receivedTank.Hp,
            WithProp = receivedTank.WithProps,
            Position = SubGameTankBattle.ToVector3(receivedTank.Position),
            Velocity = SubGameTankBattle.ToVector3(receivedTank.Speed),
            AttackIntervalMin = receivedTank.AttackIntervalMin,
            AttackIntervalMax = receivedTank.AttackIntervalMax,
        };
        visiblePosition = tankData.Position;
        UpdateData(receivedTank);
        var star = ResourceManager.Instance.LoadSceneObject(SubGameTankBattle.Folder + "Effects/TankStar");
        star?.Transform.Position = tankData.Position;
        SetCollisionsEnabled(false);
        TimerScheduler.Instance.DelayCall(SpawnTime, () =>
        {
            Util.DestroySceneObject(star);
            if (!IsAlive) return;
            UpdateTankShow(tankData.TankType, tankData.Level, tankData.Hp);
            SetCollisionsEnabled(true);
            _startRunning = true;
        });
        CurrentFaceTo = tankData.FaceTo;
        _goAudioObj = Object.Find("AudioSource_Go");
        _idleAudioObj = Object.Find("AudioSource_Idle");
        OnInitData();
    }

    public virtual void UpdateData(TankBattle.Types.Tank receivedTank)
    {
        if (receivedTank.TankType != tankData.TankType || receivedTank.Level != tankData.Level)
            UpdateTankShow(receivedTank.TankType, receivedTank.Level, receivedTank.Hp);
        if (receivedTank.Hp != tankData.Hp) UpdateTankHpShow(receivedTank.Hp);
        (tankData.Hp, tankData.TankType, tankData.Level) = (receivedTank.Hp, receivedTank.TankType, receivedTank.Level);
        (tankData.Speed, tankData.MaxBullet) = (receivedTank.MaxSpeed, receivedTank.BulletLimit);
        if (ControlBySelf()) return;
        tankData.FaceTo = receivedTank.FaceTo;
        tankData.Position = SubGameTankBattle.ToVector3(receivedTank.Position);
        tankData.Velocity = SubGameTankBattle.ToVector3(receivedTank.Speed);
    }

    public abstract bool ControlBySelf();

    public void UpdateTankShow(int tankType, int tankLevel, int hp)
    {
        Util.DestroySceneObject(_model);
        _model = null;
        _tankMats = [];
        if (SubGameTankBattle.GetTankConfig(tankType, tankLevel)?.PrefabPath is not { } path
            || ResourceManager.Instance.LoadSceneObject(path) is not { } model)
            return;
        model.SetParent(look);
        model.Transform.LocalPosition = Vector3.Zero;
        model.Transform.LocalRotation = Quaternion.Identity;
        _animator = model.GetBelow<Animator>();
        _tankMats = model.GetAllBelow<Model>(inactiveToo: true);
        UpdateTankHpShow(hp);
        _model = model;
    }

    public void UpdateTankHpShow(int hp) => UpdateTankHpShow(_tankColors[Math.Clamp(hp, 0, _tankColors.Length - 1)]);

    public void UpdateTankHpShow(Color color)
    {
        foreach (var part in _tankMats) part.SetColor("_Color", color);
    }

    /// <summary>Asks the server to fire a shot. The bullet appears when the server reports it.</summary>
    public void Fire()
    {
        if (_subGame is not { } game || game.TankOwnBulletCount(tankData.Id) >= tankData.MaxBullet || !CanFire()) return;
        GameService.Instance.TankFire(
            tankData.Id, CurrentFaceTo, Transform.Position + SubGameTankBattle.FaceToForward(CurrentFaceTo) * MuzzleDistance);
    }

    public void PlayFireAnimation()
    {
        if (_animator.IsAlive()) _animator.SetTrigger("Fire");
    }

    protected virtual void OnInitData() { }

    protected virtual void MoveToTarget() { }

    protected abstract bool CanFire();

    protected override void OnCreate()
    {
        look = Object.Find("Look")!;
        _controller = Object.GetBelow<CapsuleCharacter>(inactiveToo: true);
        _collider = Object.GetBelow<BoxCollider>(inactiveToo: true);
    }

    /// <summary>
    /// Slides the visible tank to its real position. Otherwise, the tank would seem to jump whenever the server corrects its position.
    /// </summary>
    protected override void OnAfterFrame()
    {
        visiblePosition = ControlBySelf()
            ? Transform.Position
            : Maths.MoveTowards(visiblePosition, Transform.Position, CatchUpSpeedFactor * tankData.Speed * World.Time.Delta);
        look.Transform.Position = visiblePosition;
    }

    /// <summary>Checks ten times per second whether the tank's new position must be sent to the server.</summary>
    protected void SyncPosition()
    {
        _syncTimer += World.Time.Step;
        if (_syncTimer <= SyncInterval) return;
        _syncTimer -= SyncInterval;
        var velocity = _isMoving ? SubGameTankBattle.FaceToForward(CurrentFaceTo) : Vector3.Zero;
        var position = Transform.Position;
        if (Util.Vector3Equals(position, tankData.Position, 3)
            && Util.Vector3Equals(velocity, tankData.Velocity, 3)
            && CurrentFaceTo == tankData.FaceTo)
            return;
        (tankData.Position, tankData.Velocity, tankData.FaceTo) = (position, velocity, CurrentFaceTo);
        NeedSync = true;
    }

    protected void MoveByNet()
    {
        if (CurrentFaceTo != tankData.FaceTo)
        {
            CurrentFaceTo = tankData.FaceTo;
            Turn();
            ForceSetPosition(tankData.Position);
        }
        if (Vector3.Distance(Transform.Position, tankData.Position) > MaxDeviation) ForceSetPosition(tankData.Position);
        else MoveToTarget();
    }

    protected void ForceSetPosition(Vector3 position)
    {
        if (!Util.Vector3Equals(Transform.Position, position, 3)) _controller?.Teleport(position);
    }

    /// <summary>Returns the tank's position, shifted sideways to the nearest half tile so that the tank fits between walls.</summary>
    protected Vector3 FixedAxisPosition(FaceTo faceTo)
    {
        var position = Transform.Position;
        return faceTo is FaceTo.Ftup or FaceTo.Ftdown
            ? position with { X = SubGameTankBattle.RoundToHalf(position.X) }
            : position with { Y = SubGameTankBattle.RoundToHalf(position.Y) };
    }

    protected void ChangeDirection(FaceTo newFacing)
    {
        if (newFacing == CurrentFaceTo) return;
        CurrentFaceTo = newFacing;
        _controller?.Move(FixedAxisPosition(newFacing) - Transform.Position);
    }

    protected void Turn() => Transform.Rotation = SubGameTankBattle.FaceToRotation(CurrentFaceTo);

    /// <summary>Drives the tank forward until something is in its way.</summary>
    protected void Drive(float speed) => _controller?.Move(SubGameTankBattle.FaceToForward(CurrentFaceTo) * (speed * World.Time.Step));

    protected void DriveToward(Vector3 targetPosition)
    {
        var position = Transform.Position;
        _controller?.Move(Maths.MoveTowards(position, targetPosition, tankData.Speed * World.Time.Step) - position);
    }

    private void SetCollisionsEnabled(bool isEnabled)
    {
        _controller?.Enabled = isEnabled;
        _collider?.Enabled = isEnabled;
    }
}
