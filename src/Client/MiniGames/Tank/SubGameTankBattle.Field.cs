/*
 * Keeps the objects on the field in step with the server's pushes, using dictionaries keyed by
 * server ID. Tank and bullet pushes update known objects and create new ones; destroyed tanks are
 * marked in the push, whereas props are removed when a push no longer lists them.
 * DeleteBulletInstance takes bullets away and lowers the owner's count, which SubGameTank.Fire
 * compares with the tank's limit.
 */
using DefProto;
using PlayerType = DefProto.TankBattle.Types.PlayerType;

namespace Client;

/// <summary>Creates, updates and removes the tanks, bullets and props of a tank battle when the server reports them.</summary>
public sealed partial class SubGameTankBattle
{
    private const string TankPrefabPath = Folder + "Prefabs/Game/Tank/TankPrefab";
    private const string ExplosionFXPath = Folder + "Tank/Strike";
    private const string TankExplosionFXPath = Folder + "Tank/StrikeTank";
    private const string TankExplosionAudioPath = Folder + "Sound/TankDea.wav";
    private const int FreezeTimeBuffId = 5;

    private readonly Dictionary<long, SubGameTank> _tanksMap = [];
    private readonly Dictionary<long, SubGameTankBullet> _bulletsMap = [];

    /// <summary>The IDs of all bullets that were removed in the current level.</summary>
    private readonly HashSet<long> removedBullets = [];
    private readonly Dictionary<long, int> _tankOwnBullet = [];
    private readonly Dictionary<long, SubGameTankProp> _propsMap = [];
    /// <summary>
    /// Scratch list for UpdateProps, which clears and refills it at each call.
    /// </summary>
    private readonly List<long> _needRemoveProps = [];

    public SCTankBattleTankPush? TanksData { get; private set; }

    public SCTankBattleBulletPush? BulletsData { get; private set; }

    /// <summary>Whether the enemies are frozen, so that they can't move or shoot.</summary>
    public bool IsFreezeTimeBuff { get; private set; }

    /// <summary>The number of enemies on the field, plus those that are still to come.</summary>
    internal int EnemiesLeft => (GameData?.LeftEnemyType.Count ?? 0) + _tanksMap.Values.OfType<SubGameEnemyTank>().Count();

    public SubGameTank? GetTankById(long tankId) => _tanksMap.GetValueOrDefault(tankId);

    /// <summary>
    /// Gives 0 for a tank without an entry, so a tank that hasn't fired yet isn't held back.
    /// </summary>
    public int TankOwnBulletCount(long tankId) => _tankOwnBullet.GetValueOrDefault(tankId);

    public void DeleteBulletInstance(long bulletId, bool withEffect, Vector3 position)
    {
        // Recorded even if the bullet is unknown here, because the hit can arrive before the push
        // that would create it.
        removedBullets.Add(bulletId);
        // The entry is removed at once, so a second call for the same ID ends here and neither
        // lowers the count nor shows the explosion again.
        if (!_bulletsMap.Remove(bulletId, out var bullet) || !bullet.IsAlive) return;
        var ownerTankId = bullet.bulletData.HostTankId;
        if (_tankOwnBullet.TryGetValue(ownerTankId, out var count)) _tankOwnBullet[ownerTankId] = count - 1;
        if (withEffect)
        {
            ShowEffect(ExplosionFXPath, position, 2000);
            if (SelfTankID == ownerTankId) PlatformCompatManager.Instance.Vibrate(1);
        }
        Util.DestroySceneObject(bullet);
    }

    private void OnTankDataPush(SCTankBattleTankPush data)
    {
        TanksData = data;
        // Tanks that the push doesn't list are left alone. IsDestroyed is tested first, so that a
        // destroyed tank that is unknown here isn't created.
        foreach (var (id, tank) in data.Tanks)
        {
            if (tank.IsDestroyed) DestoryTank(tank, true);
            else if (GetTankById(id) is { } known) known.UpdateData(tank);
            else CreateTank(id, tank);
        }
    }

    private void CreateTank(long tankId, TankBattle.Types.Tank receivedTank)
    {
        // After a failed load the tank stays unknown, so the next push that lists it tries again.
        if (ResourceManager.Instance.LoadSceneObject(TankPrefabPath) is not { } tankObject) return;
        SubGameTank tank;
        if (receivedTank.PlayerType is PlayerType.Pplayer1 or PlayerType.Pplayer2)
        {
            tankObject.SetParent(_playerRoot);
            var player = tankObject.Add<SubGamePlayerTank>();
            tank = player;
            // A player's Number uses the same numbering as PlayerType, so equal values mark the
            // tank of this client's player.
            if (GetPlayerInfo(DataManager.Instance.uid) is { } self && self.Number == (int)receivedTank.PlayerType)
            {
                (SelfTank, SelfTankID) = (player, receivedTank.Id);
                player.IsSelfTank = true;
            }
        }
        else
        {
            tankObject.SetParent(_enemyRoot);
            tank = tankObject.Add<SubGameEnemyTank>();
        }
        tankObject.Transform.Position = ToVector3(receivedTank.Position);
        tankObject.Transform.Rotation = FaceToRotation(receivedTank.FaceTo);
        _tanksMap[tankId] = tank;
        // Must come after IsSelfTank is set, because InitData calls ControlBySelf and OnInitData,
        // which read it.
        tank.InitData(receivedTank);
    }

    private void DestoryTank(TankBattle.Types.Tank tankData, bool withEffect)
    {
        if (GetTankById(tankData.Id) is not { } tank) return;
        if (withEffect)
        {
            var (isOwn, isByOwn) = (SelfTankID == tankData.Id, SelfTankID == tankData.DestroyerTankId);
            if (tank.IsAlive) ShowEffect(TankExplosionFXPath, tank.Transform.Position, 3000);
            // Without the test for 0, a DestroyerTankId of 0 would count as the player's own hit
            // while no own tank is known.
            if (SelfTankID != 0 && (isOwn || isByOwn))
            {
                SoundManager.Instance.PlayEffectMusic(TankExplosionAudioPath, volume: 0.8f);
                PlatformCompatManager.Instance.Vibrate(isOwn ? 3 : 2);
            }
        }
        Util.DestroySceneObject(tank);
        _tanksMap.Remove(tankData.Id);
    }

    private void OnBulletDataPush(SCTankBattleBulletPush data)
    {
        BulletsData = data;
        foreach (var (id, dat) in data.Bullets)
        {
            if (_bulletsMap.TryGetValue(id, out var known))
            {
                known.UpdateData(dat);
                continue;
            }
            // Skip bullets that have already hit something. The server sent this update before it knew about the hit.
            if (removedBullets.Contains(id)) continue;
            if (SubGameTankBullet.CreateBullet(dat, _bulletRoot) is not { } bullet) continue;
            _bulletsMap.Add(id, bullet);
            // Counted only once the bullet exists, to match the decrease in DeleteBulletInstance.
            // Max lifts a negative count to 0 first, so -1 becomes 1.
            _tankOwnBullet[dat.OwnTankId] = Math.Max(TankOwnBulletCount(dat.OwnTankId), 0) + 1;
        }
    }

    private void OnBulletHitPush(SCTankBattleHitPush hitPush) =>
        DeleteBulletInstance(hitPush.BulletId, true, new Vector3(hitPush.HitPosition?.X ?? 0, hitPush.HitPosition?.Y ?? 0, 0));

    /// <summary>
    /// Compares the IDs in both directions: with props 1 and 2 on the field and 2 and 3 in the
    /// push, 1 is destroyed, 2 stays as it is and 3 is created.
    /// </summary>
    private void UpdateProps(SCTankBattleInfoPush data)
    {
        _needRemoveProps.Clear();
        foreach (var id in _propsMap.Keys)
            if (!data.Props.ContainsKey(id)) _needRemoveProps.Add(id);
        foreach (var id in _needRemoveProps)
        {
            Util.DestroySceneObject(_propsMap[id]);
            _propsMap.Remove(id);
        }
        foreach (var (id, dat) in data.Props)
            if (!_propsMap.ContainsKey(id) && SubGameTankProp.CreateProp(dat, _propRoot) is { } prop) _propsMap.Add(id, prop);
    }

    /// <summary>
    /// Worked out from the whole buff list each time, so the freeze ends with the first push that
    /// lacks the buff.
    /// </summary>
    private void UpdateGlobalBuff(SCTankBattleInfoPush data) => IsFreezeTimeBuff = data.Buff.Any(buff => buff.Type == FreezeTimeBuffId);
}
