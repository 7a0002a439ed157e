namespace Client;

/// <summary>Regularly tells the server the positions of all tanks and bullets that this client moves.</summary>
public sealed partial class SubGameTankBattle
{
    private const float SyncTankInterval = 0.1f;
    private const float SyncBulletInterval = 0.2f;

    private readonly List<SubGameTank.TankData> _tanksDataTemp = [];
    private readonly List<SubGameTankBullet.BulletData> _bulletsDataTemp = [];
    private float _syncTankTimer = SyncTankInterval;
    private float _syncBulletTimer = SyncBulletInterval;

    /// <summary>Whether to send the next tank positions at once instead of after the usual interval.</summary>
    public bool SyncTankImmediate { get; set; }

    /// <summary>Whether to send the next bullet positions at once instead of after the usual interval.</summary>
    public bool SyncBulletImmediate { get; set; }

    private void TankSyncUpdate(float deltaTime)
    {
        if (!TankCanAction) return;
        _syncTankTimer += deltaTime;
        if (SyncTankImmediate) (SyncTankImmediate, _syncTankTimer) = (false, 0);
        else if (_syncTankTimer > SyncTankInterval) _syncTankTimer -= SyncTankInterval;
        else return;
        _tanksDataTemp.Clear();
        foreach (var tank in _tanksMap.Values)
        {
            if (!tank.IsAlive || !tank.NeedSync) continue;
            tank.NeedSync = false;
            _tanksDataTemp.Add(tank.tankData);
        }
        if (_tanksDataTemp.Count > 0) GameService.Instance.SyncTankPosition(_tanksDataTemp);
    }

    private void BulletSyncUpdate(float deltaTime)
    {
        if (!TankCanAction) return;
        _syncBulletTimer += deltaTime;
        if (SyncBulletImmediate) (SyncBulletImmediate, _syncBulletTimer) = (false, 0);
        else if (_syncBulletTimer > SyncBulletInterval) _syncBulletTimer -= SyncBulletInterval;
        else return;
        _bulletsDataTemp.Clear();
        foreach (var bullet in _bulletsMap.Values)
        {
            if (!bullet.IsAlive || !bullet.NeedSync) continue;
            bullet.NeedSync = false;
            _bulletsDataTemp.Add(bullet.bulletData);
        }
        if (_bulletsDataTemp.Count > 0) GameService.Instance.SyncTankBulletPosition(_bulletsDataTemp);
    }
}
