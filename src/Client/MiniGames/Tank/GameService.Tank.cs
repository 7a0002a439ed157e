/*
 * Turns tank battle actions into requests on the room.tankbattle routes, and hands received pushes
 * to EventDispatcher with the whole message as the event's argument. The sync, fire, hit and again
 * requests pass null as their callback, so their callers get nothing back from the reply. Taking a
 * prop is the exception and accepts callbacks for success and error.
 */
using DefProto;

namespace GameServer;

/// <summary>Sends the player's actions in the tank battle to the server, and receives updates about the battle.</summary>
public sealed partial class GameService
{
    /// <summary>
    /// An ID may occur only once in the list, because it is the key in the request's map. The Speed
    /// field gets Velocity, which is the facing direction while the tank moves and zero while it
    /// stands, not its rate in tiles per second.
    /// </summary>
    public void SyncTankPosition(List<SubGameTank.TankData> tankDatas)
    {
        var request = new CSTankBattleTank();
        foreach (var data in tankDatas)
            request.Tank.Add(
                data.Id,
                new TankBattle.Types.Tank
                {
                    Id = data.Id, Position = ToProtocolVector(data.Position), Speed = ToProtocolVector(data.Velocity), FaceTo = data.FaceTo
                });
        Ask<SCTankBattleTank>("room.tankbattle.tank", request, null);
    }

    public void SyncTankBulletPosition(List<SubGameTankBullet.BulletData> bullets)
    {
        var request = new CSTankBattleBullet();
        foreach (var data in bullets)
            request.Bullet.Add(
                data.Id, new TankBattle.Types.Bullet { Id = data.Id, Position = ToProtocolVector(data.Position), FaceTo = data.FaceTo });
        Ask<SCTankBattleBullet>("room.tankbattle.bullet", request, null);
    }

    /// <summary>
    /// Leaves the bullet's ID unset and creates nothing locally; the bullet object is made when a
    /// bullet push lists it.
    /// </summary>
    public void TankFire(long tankId, TankBattle.Types.FaceTo faceTo, Vector3 position) =>
        Ask<SCTankBattleFire>(
            "room.tankbattle.fire",
            new CSTankBattleFire
            {
                Bullet = new TankBattle.Types.Bullet { OwnTankId = tankId, Position = ToProtocolVector(position), FaceTo = faceTo }
            },
            null);

    public void TankHitTank(long bulletId, long targetTankId, Vector3 hitPosition) => TankHit(bulletId, targetTankId, 0, null, hitPosition);

    public void TankHitBullet(long bulletId, long targetBulletId, Vector3 hitPosition) =>
        TankHit(bulletId, 0, targetBulletId, null, hitPosition);

    public void TankHitMap(long bulletId, List<TankBattle.Types.TargetMapItem> targetMapItems, Vector3 hitPosition) =>
        TankHit(bulletId, 0, 0, targetMapItems, hitPosition);

    public void TankHitNothing(long bulletId, Vector3 hitPosition) => TankHit(bulletId, 0, 0, null, hitPosition);

    /// <summary>
    /// Common end of the other hit methods. An ID of 0 means that no target of that kind was hit,
    /// and null means that no map tiles were hit. A shot that hits nothing thus sends 0 for both
    /// targets and an empty tile list, but still reports the bullet and where it ended.
    /// </summary>
    public void TankHit(
        long bulletId, long targetTankId, long targetBulletId, List<TankBattle.Types.TargetMapItem>? targetMapItems, Vector3 hitPosition)
    {
        var request = new CSTankBattleHit
        {
            BulletId = bulletId,
            TargetTankId = targetTankId,
            TargetBulletId = targetBulletId,
            HitPosition = hitPosition,
        };
        if (targetMapItems is not null) request.TargetMapItems.Add(targetMapItems);
        Ask<SCTankBattleHit>("room.tankbattle.hit", request, null);
    }

    /// <summary>
    /// The player's tank plays its pickup sound from action_succ, so the sound waits for the
    /// server's answer and doesn't start on contact.
    /// </summary>
    public void TankBattleTakeProp(
        long propId, Action<SCTankBattleTakeProp>? action_succ = null, Action<string, string>? action_error = null) =>
        Ask("room.tankbattle.takeProp", new CSTankBattleTakeProp { PropId = propId }, action_succ, action_error);

    /// <summary>Tells the server whether the player wants to play on.</summary>
    /// <param name="next">True to play on, or false to take everyone back to the lobby.</param>
    public void TankBattleBackOrNext(bool next) =>
        Ask<SCTankBattleAgain>("room.tankbattle.again", new CSTankBattleAgain { IsAgree = next }, null);

    [Push("room.tankbattle.info_push")]
    private void OnTankBattleInfoPush(SCTankBattleInfoPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.TankBattleInfoPush, push);

    [Push("room.tankbattle.map_push")]
    private void OnTankBattleMapUpdatePush(SCTankBattleMapPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.TankBattleMapUpdatePush, push);

    [Push("room.tankbattle.tank_push")]
    private void OnTankBattleTankPush(SCTankBattleTankPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.TankBattleTankPush, push);

    /// <summary>Does nothing, because new bullets are reported by another message.</summary>
    [Push("room.tankbattle.fire_push")]
    private void OnTankFirePush(SCTankBattleFirePush push) { }

    [Push("room.tankbattle.hit_push")]
    private void OnTankHitPush(SCTankBattleHitPush push) => EventDispatcher.Instance.DispatchEvent(EventType.TankBattleBulletHit, push);

    [Push("room.tankbattle.bullet_push")]
    private void OnTankBattleBulletPush(SCTankBattleBulletPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.TankBattleBulletPush, push);

    [Push("room.tankbattle.again_push")]
    private void OnTankBattleAgainPush(SCTankBattleAgainPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.TankBattleAgainPush, push);

    /// <summary>
    /// Drops Z, as the battle lies in the X-Y plane: (3, 4.5, -1) becomes X 3 and Y 4.5.
    /// </summary>
    private static DefProto.Vector2 ToProtocolVector(Vector3 position) => new() { X = position.X, Y = position.Y };
}
