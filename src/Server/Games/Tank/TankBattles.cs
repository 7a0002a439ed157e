/*
 * Receives the clients' requests during a tank battle and hands them to the started round of the
 * player's scene, where the rules are checked. Movement reports get the same empty answer whether
 * or not they had an effect, while actions that the room refuses are answered with NotNow.
 */
using DefProto;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>The mini-game in which two players defend their base against enemy tanks, level after level.</summary>
public sealed class TankBattles(ParkServer server) : MiniGame<TankRoom>(server, GameType.TankBattle, seats: 2)
{
    /// <summary>Adds the number of the next level, which clients show in the lobby.</summary>
    public override void AddDetails(Lobby lobby, HouseGame game) =>
        game.TankBattleParam = new HouseGame.Types.TankBattleParam { LevelId = lobby.Level };

    [Route("room.tankbattle.tank")]
    public SCTankBattleTank MoveTanks(Player player, Scene scene, CSTankBattleTank request)
    {
        // Without a started round the report is simply dropped, and the client still gets a normal
        // answer.
        FindStartedRound(scene)?.MoveTanks(player, request.Tank.Values);
        return new SCTankBattleTank();
    }

    [Route("room.tankbattle.bullet")]
    public SCTankBattleBullet MoveBullets(Player player, Scene scene, CSTankBattleBullet request)
    {
        FindStartedRound(scene)?.MoveBullets(player, request.Bullet.Values);
        return new SCTankBattleBullet();
    }

    /// <summary>
    /// A request without a bullet is refused before the round is looked up. Comparing with true
    /// also turns the null of a missing round into a refusal.
    /// </summary>
    [Route("room.tankbattle.fire")]
    public Answer<SCTankBattleFire> FireBullet(Player player, Scene scene, CSTankBattleFire request) =>
        request.Bullet is { } bullet && FindStartedRound(scene)?.TryFireBullet(player, bullet) == true ? new SCTankBattleFire() : NotNow;

    /// <summary>
    /// The room returns false for a bullet that is already gone, so a repeated report is answered
    /// with NotNow.
    /// </summary>
    [Route("room.tankbattle.hit")]
    public Answer<SCTankBattleHit> HandleHitReport(Player player, Scene scene, CSTankBattleHit request) =>
        FindStartedRound(scene)?.TryApplyReportedHit(player, request) == true ? new SCTankBattleHit() : NotNow;

    [Route("room.tankbattle.takeProp")]
    public Answer<SCTankBattleTakeProp> TakeProp(Player player, Scene scene, CSTankBattleTakeProp request) =>
        FindStartedRound(scene)?.TryTakeProp(player, request.PropId) == true ? new SCTankBattleTakeProp() : NotNow;

    [Route("room.tankbattle.again")]
    public Answer<SCTankBattleAgain> VoteOnRematch(Player player, Scene scene, CSTankBattleAgain request) =>
        FindStartedRound(scene)?.TryVoteOnRematch(player, request.IsAgree) == true ? new SCTankBattleAgain() : NotNow;

    [Route("room.tankbattle.exit")]
    public SCTankBattleExit Exit(Player player, Scene scene, CSTankBattleExit request)
    {
        // Leaves through the scenes and not through the round, so a player can also exit when no
        // round has started.
        Server.Get<Scenes>().Leave(player);
        return new SCTankBattleExit();
    }
}
