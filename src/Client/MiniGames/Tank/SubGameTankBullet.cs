using DefProto;
using FaceTo = DefProto.TankBattle.Types.FaceTo;
using ItemType = DefProto.TankBattle.Types.MapItemType;
using PlayerType = DefProto.TankBattle.Types.PlayerType;

namespace Client;

/// <summary>A bullet in flight. The client that moves a tank also moves its bullets, and reports what they hit.</summary>
public sealed class SubGameTankBullet : Component, ITriggerListener
{
    private const string ViewPath = SubGameTankBattle.Folder + "Prefabs/Game/Bullet";
    private const string FireAudioPath = SubGameTankBattle.Folder + "Sound/Fire.wav";
    private const string HitAudioPath = SubGameTankBattle.Folder + "Sound/Hit.wav";
    private const string ChunkName = "Chunk";
    private const float SyncInterval = 0.1f;
    private const float MaxDeviation = 2;

    /// <summary>The type of armoured tanks. A special sound is played when the player hits one.</summary>
    private const int ArmouredTank = 6;

    private readonly Dictionary<long, int> hitMapItemState = [];
    private readonly List<Collider> struck = [];
    private float _syncTimer = SyncInterval;
    private bool hasDealCollision;

    /// <summary>
    /// The obstacle in front of another client's bullet. The bullet waits there until the server reports the hit, or until the obstacle is
    /// gone.
    /// </summary>
    private SceneObject? wall;

    [NotASetting]
    public Body? Rigid { get; private set; }

    [NotASetting]
    public BulletData bulletData { get; private set; } = new();

    /// <summary>Whether the bullet has moved since its position was last sent to the server.</summary>
    [NotASetting]
    public bool NeedSync { get; set; }

    private SubGameTankBattle? _subGame =>
        field ??= SubGameManager.CheckNull() ? null : SubGameManager.Instance.GetCurrentSubGame<SubGameTankBattle>();

    private bool IsFromOwnTank => _subGame is { SelfTankID: not 0 } game && game.SelfTankID == bulletData.HostTankId;

    public static SubGameTankBullet? CreateBullet(TankBattle.Types.Bullet bulletData, SceneObject? parent)
    {
        if (ResourceManager.Instance.LoadSceneObject(ViewPath) is not { } view) return null;
        view.SetParent(parent);
        var bullet = view.Add<SubGameTankBullet>();
        bullet.InitData(bulletData);
        var position = view.Transform.Position = SubGameTankBattle.ToVector3(bulletData.Position);
        view.Transform.Rotation = SubGameTankBattle.FaceToRotation(bulletData.FaceTo);
        if (bullet._subGame?.GetTankById(bulletData.OwnTankId) is not { IsAlive: true } tank
            || tank.tankData.PlayerType == PlayerType.Penemy
            // Another player's bullet that is already far from its tank was fired too long ago for the firing animation.
            || (!bullet.IsFromOwnTank && Vector3.Distance(tank.Transform.Position, position) >= 1))
            return bullet;
        tank.PlayFireAnimation();
        if (bullet.IsFromOwnTank) SoundManager.Instance.PlayEffectMusic(FireAudioPath, volume: 0.5f);
        return bullet;
    }

    public void InitData(TankBattle.Types.Bullet receivedBullet)
    {
        bulletData = new BulletData
        {
            Id = receivedBullet.Id,
            HostTankId = receivedBullet.OwnTankId,
            HostPlayerType = receivedBullet.PlayerType,
            Speed = receivedBullet.Speed,
            FaceTo = receivedBullet.FaceTo,
            Power = receivedBullet.Power,
            Position = SubGameTankBattle.ToVector3(receivedBullet.Position),
        };
        UpdateData(receivedBullet);
    }

    public void UpdateData(TankBattle.Types.Bullet receivedBullet)
    {
        if (!ControlBySelf()) bulletData.Position = SubGameTankBattle.ToVector3(receivedBullet.Position);
    }

    public bool ControlBySelf() => _subGame is { } game && (bulletData.HostPlayerType == PlayerType.Penemy ? game.IsHost : IsFromOwnTank);

    void ITriggerListener.OnTriggerEnter(Collider other)
    {
        if (hasDealCollision || _subGame is not { TankCanAction: true }) return;
        if (!ControlBySelf())
        {
            if (other.Object.GetAbove<SubGameTankMapItem>() is { ItemData: { } met } && StopsBullets(met.ItemType)) wall = other.Object;
            return;
        }
        if (other.Object.GetAbove<SubGameTank>() is { } tank && CanHitTank(tank)) StrikeTank(tank);
        else if (other.Object.GetAbove<SubGameTankBullet>() is { } bullet
            && IsEnemy(bullet.bulletData.HostPlayerType) != IsEnemy(bulletData.HostPlayerType))
            Strike(position => GameService.Instance.TankHitBullet(bulletData.Id, bullet.bulletData.Id, position));
        else if (other.Object.GetAbove<SubGameTankMapItem>() is { ItemData: { } tile }) StrikeTile(tile.ItemType, other);
    }

    protected override void OnStart() => Rigid = Object.GetBelow<Body>();

    protected override void OnStep()
    {
        if (_subGame is not { TankCanAction: true }) return;
        if (ControlBySelf())
        {
            Fly();
            SyncPosition();
        }
        // Reported positions are slightly old, so they may only move the bullet forward, and never through an obstacle.
        else if (wall is null && Vector3.Dot(bulletData.Position - Transform.Position, Transform.Up) > MaxDeviation)
        {
            Transform.Position = bulletData.Position;
        }
        else if (wall is not { IsAlive: true, IsActiveInTree: true })
        {
            Fly();
        }
    }

    private static bool StopsBullets(ItemType tileType) => tileType is not (ItemType.Ice or ItemType.Forest or ItemType.River);

    private static bool IsEnemy(PlayerType type) => type == PlayerType.Penemy;

    private void Fly() => Rigid?.MoveTo(Transform.Position + Transform.Up * (bulletData.Speed * World.Time.Step));

    private void SyncPosition()
    {
        _syncTimer += World.Time.Step;
        if (_syncTimer <= SyncInterval) return;
        _syncTimer -= SyncInterval;
        var position = Transform.Position;
        if (Util.Vector3Equals(position, bulletData.Position, 3)) return;
        bulletData.Position = position;
        NeedSync = true;
    }

    /// <summary>Returns whether the bullet can hit a tank. Enemies can't hit each other, but players can hit their teammate.</summary>
    private bool CanHitTank(SubGameTank tank) =>
        IsEnemy(bulletData.HostPlayerType) ? !IsEnemy(tank.tankData.PlayerType) : tank.tankData.Id != bulletData.HostTankId;

    private void StrikeTank(SubGameTank tank)
    {
        if (tank.tankData.TankType == ArmouredTank && IsFromOwnTank) PlayHitSound();
        Strike(position => GameService.Instance.TankHitTank(bulletData.Id, tank.tankData.Id, position));
    }

    private void StrikeTile(ItemType tileType, Collider tileCollider)
    {
        if (!StopsBullets(tileType)) return;
        if (tileType is ItemType.AirWall or ItemType.IronWall && IsFromOwnTank) PlayHitSound();
        if (tileType == ItemType.AirWall) Strike(position => GameService.Instance.TankHitNothing(bulletData.Id, position));
        else Strike(position => HitMapItem(tileCollider, position));
    }

    private static void PlayHitSound() => SoundManager.Instance.PlayEffectMusic(HitAudioPath, volume: 0.5f);

    /// <summary>Reports a hit to the server, and removes the bullet.</summary>
    private void Strike(Action<Vector3> reportHit)
    {
        hasDealCollision = true;
        var position = Transform.Position;
        reportHit(position);
        _subGame?.DeleteBulletInstance(bulletData.Id, true, position);
    }

    /// <summary>
    /// Reports which pieces of a wall the bullet destroys. The hole is as wide as a tank, and a powerful bullet makes it deeper.
    /// </summary>
    private void HitMapItem(Collider wallCollider, Vector3 hitPosition)
    {
        var forward = SubGameTankBattle.FaceToForward(bulletData.FaceTo);
        var isDeep = bulletData.Power > 1;
        var (depth, shift) = isDeep ? (0.2f, forward * 0.125f) : (0.1f, Vector3.Zero);
        var wall = wallCollider.Transform.Position;
        var isUpright = bulletData.FaceTo is FaceTo.Ftup or FaceTo.Ftdown;
        var center = isUpright
            ? new Vector3(SubGameTankBattle.RoundToQuarter(hitPosition.X), wall.Y, 0)
            : new Vector3(wall.X, SubGameTankBattle.RoundToQuarter(hitPosition.Y), 0);
        World.Physics.FindInBox(
            center + shift, isUpright ? new Vector3(0.4f, depth, 0) : new Vector3(depth, 0.4f, 0), struck, includeTriggers: true);
        hitMapItemState.Clear();
        foreach (var piece in struck)
        {
            if (piece.Object.GetAbove<SubGameTankMapItem>()?.ItemData is not { } tile) continue;
            if (tile.ItemType == ItemType.Bastion)
            {
                hitMapItemState.Clear();
                hitMapItemState[tile.Uid] = 0;
                break;
            }
            hitMapItemState[tile.Uid] = hitMapItemState.GetValueOrDefault(tile.Uid) | GetWallPieceBit(piece.Object.Name);
        }
        GameService.Instance.TankHitMap(
            bulletData.Id,
            [.. hitMapItemState.Select(state =>
                new TankBattle.Types.TargetMapItem { TargetMapItemId = state.Key, TargetMapItemBlockMark = state.Value })],
            hitPosition);
    }

    private static int GetWallPieceBit(string objectName) =>
        objectName.StartsWith(ChunkName, StringComparison.Ordinal) && int.TryParse(objectName.AsSpan(ChunkName.Length), out var number)
            ? 1 << number
            : 0;

    /// <summary>A bullet's data, as far as the client knows it.</summary>
    public sealed class BulletData
    {
        public long Id;
        public long HostTankId;
        public PlayerType HostPlayerType;

        /// <summary>The bullet's speed in tiles per second.</summary>
        public float Speed;
        public FaceTo FaceTo;
        public Vector3 Position;

        /// <summary>The strength of the bullet. If it is above 1, the bullet destroys two layers of a wall.</summary>
        public int Power;
    }
}
