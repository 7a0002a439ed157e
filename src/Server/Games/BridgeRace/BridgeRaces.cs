using DefProto;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>Pairs collect bricks, lay stairs with them and run to the top. The lobby's players meet residents there.</summary>
public sealed class BridgeRaces(ParkServer server) : MiniGame<BridgeRaceRoom>(server, GameType.BridgeRace, seats: 4)
{
    /// <summary>Those who sit side by side run together.</summary>
    internal override int SideOf(int seat) => seat / 2;

    [Route("room.bridgerace.pickup")]
    public Answer<SCBridgeRacePickup> PickUp(Player player, Scene scene, CSBridgeRacePickup request) =>
        Find(scene)?.PickUp(player, request.PlayerId, request.Uid) == true ? new SCBridgeRacePickup() : NotNow;

    [Route("room.bridgerace.build")]
    public Answer<SCBridgeRaceBuild> Build(Player player, Scene scene, CSBridgeRaceBuild request) =>
        Find(scene)?.Build(player, request.PlayerId, request.BridgeId) is { } bridge ? new SCBridgeRaceBuild { Bridge = bridge } : NotNow;

    [Route("room.bridgerace.finish")]
    public Answer<SCBridgeRaceFinish> Finish(Player player, Scene scene, CSBridgeRaceFinish request) =>
        Find(scene)?.Finish(player, request.PlayerId) == true ? new SCBridgeRaceFinish() : NotNow;

    [Route("room.bridgerace.machineHit")]
    public Answer<SCBridgeRaceMachineHit> Hit(Player player, Scene scene, CSBridgeRaceMachineHit request) =>
        Find(scene)?.Hit(player, request.PlayerId, request.Id, request.Direction) == true ? new SCBridgeRaceMachineHit() : NotNow;

    [Route("room.bridgerace.again")]
    public SCBridgeRaceAgain Vote(Player player, Scene scene, CSBridgeRaceAgain request)
    {
        Find(scene)?.Vote(player, request.IsAgree);
        return new SCBridgeRaceAgain();
    }

    [Route("room.bridgerace.exit")]
    public SCBridgeRaceExit Exit(Player player, Scene scene, CSBridgeRaceExit request)
    {
        Server.Get<Scenes>().Leave(player);
        return new SCBridgeRaceExit();
    }

    /// <summary>Otherwise the residents would stand still for as long as their host's line is waited for.</summary>
    internal override void OnSilent(Player player)
    {
        if (player.Scene is { } scene) Find(scene)?.HandOver(player);
    }

    /// <summary>Whoever comes stands at the start, before the others are told where that is.</summary>
    public override void OnJoined(Scene scene, Player player) => FindOpen(scene)?.PutAtStart(player);
}
