using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("room.tankbattle.info_push")]
    private void OnTankBattleInfoPush(SCTankBattleInfoPush push) => EventDispatcher.Instance.DispatchEvent(EventType.TankBattleInfoPush, push);

    [Push("room.tankbattle.map_push")]
    private void OnTankBattleMapUpdatePush(SCTankBattleMapPush push) => EventDispatcher.Instance.DispatchEvent(EventType.TankBattleMapUpdatePush, push);

    [Push("room.tankbattle.tank_push")]
    private void OnTankBattleTankPush(SCTankBattleTankPush push) => EventDispatcher.Instance.DispatchEvent(EventType.TankBattleTankPush, push);

    /// <summary>Of no use to the client.</summary>
    [Push("room.tankbattle.fire_push")]
    private void OnTankFirePush(SCTankBattleFirePush push) { }

    [Push("room.tankbattle.hit_push")]
    private void OnTankHitPush(SCTankBattleHitPush push) => EventDispatcher.Instance.DispatchEvent(EventType.TankBattleBulletHit, push);

    [Push("room.tankbattle.bullet_push")]
    private void OnTankBattleBulletPush(SCTankBattleBulletPush push) => EventDispatcher.Instance.DispatchEvent(EventType.TankBattleBulletPush, push);

    [Push("room.tankbattle.again_push")]
    private void OnTankBattleAgainPush(SCTankBattleAgainPush push) => EventDispatcher.Instance.DispatchEvent(EventType.TankBattleAgainPush, push);
}
