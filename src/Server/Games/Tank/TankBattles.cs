using DefProto;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>Two tanks hold their base against all that comes, level after level.</summary>
public sealed class TankBattles(ParkServer server) : MiniGame<TankRoom>(server, GameType.TankBattle, seats: 2)
{
    /// <summary>The lobby shows which level comes next.</summary>
    public override void Describe(Lobby lobby, HouseGame game) =>
        game.TankBattleParam = new HouseGame.Types.TankBattleParam { LevelId = lobby.Level };

    [Route("room.tankbattle.tank")]
    public SCTankBattleTank Move(Player player, Scene scene, CSTankBattleTank request)
    {
        Find(scene)?.Move(player, request.Tank.Values);
        return new SCTankBattleTank();
    }

    [Route("room.tankbattle.bullet")]
    public SCTankBattleBullet Fly(Player player, Scene scene, CSTankBattleBullet request)
    {
        Find(scene)?.Fly(player, request.Bullet.Values);
        return new SCTankBattleBullet();
    }

    [Route("room.tankbattle.fire")]
    public Answer<SCTankBattleFire> Fire(Player player, Scene scene, CSTankBattleFire request) =>
        request.Bullet is { } bullet && Find(scene)?.Fire(player, bullet) == true ? new SCTankBattleFire() : NotNow;

    [Route("room.tankbattle.hit")]
    public Answer<SCTankBattleHit> Hit(Player player, Scene scene, CSTankBattleHit request) =>
        Find(scene)?.Hit(player, request) == true ? new SCTankBattleHit() : NotNow;

    [Route("room.tankbattle.takeProp")]
    public Answer<SCTankBattleTakeProp> Take(Player player, Scene scene, CSTankBattleTakeProp request) =>
        Find(scene)?.Take(player, request.PropId) == true ? new SCTankBattleTakeProp() : NotNow;

    [Route("room.tankbattle.again")]
    public Answer<SCTankBattleAgain> Again(Player player, Scene scene, CSTankBattleAgain request) =>
        Find(scene)?.Vote(player, request.IsAgree) == true ? new SCTankBattleAgain() : NotNow;

    [Route("room.tankbattle.exit")]
    public SCTankBattleExit Exit(Player player, Scene scene, CSTankBattleExit request)
    {
        Server.Get<Scenes>().Leave(player);
        return new SCTankBattleExit();
    }
}
