using DefProto;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>
/// The bridge race mini-game. Teams of two collect bricks, build bridges with them and race to the top. Residents fill the empty places.
/// </summary>
public sealed class BridgeRaces(ParkServer server) : MiniGame<BridgeRaceRoom>(server, GameType.BridgeRace, seats: 4)
{
    /// <summary>Players who sit next to each other in the lobby form a team.</summary>
    internal override int GetTeamOfSeat(int seat) => seat / 2;

    [Route("room.bridgerace.pickup")]
    public Answer<SCBridgeRacePickup> PickUp(Player player, Scene scene, CSBridgeRacePickup request) =>
        FindStartedRound(scene)?.TryPickUp(player, request.PlayerId, request.Uid) == true ? new SCBridgeRacePickup() : NotNow;

    [Route("room.bridgerace.build")]
    public Answer<SCBridgeRaceBuild> LayBrick(Player player, Scene scene, CSBridgeRaceBuild request) =>
        FindStartedRound(scene)?.LayBrick(player, request.PlayerId, request.BridgeId) is { } bridge
            ? new SCBridgeRaceBuild { Bridge = bridge } : NotNow;

    [Route("room.bridgerace.finish")]
    public Answer<SCBridgeRaceFinish> OnFinishReached(Player player, Scene scene, CSBridgeRaceFinish request) =>
        FindStartedRound(scene)?.TryRecordFinish(player, request.PlayerId) == true ? new SCBridgeRaceFinish() : NotNow;

    [Route("room.bridgerace.machineHit")]
    public Answer<SCBridgeRaceMachineHit> OnTrapHit(Player player, Scene scene, CSBridgeRaceMachineHit request) =>
        FindStartedRound(scene)?.TryApplyTrapHit(player, request.PlayerId, request.Id, request.Direction) == true
            ? new SCBridgeRaceMachineHit() : NotNow;

    [Route("room.bridgerace.again")]
    public SCBridgeRaceAgain OnResultClosed(Player player, Scene scene, CSBridgeRaceAgain request)
    {
        FindStartedRound(scene)?.OnResultClosed(player, request.IsAgree);
        return new SCBridgeRaceAgain();
    }

    [Route("room.bridgerace.exit")]
    public SCBridgeRaceExit Exit(Player player, Scene scene, CSBridgeRaceExit request)
    {
        Server.Get<Scenes>().Leave(player);
        return new SCBridgeRaceExit();
    }

    /// <summary>
    /// Lets another client move the residents if this player's connection doesn't respond. Otherwise, the residents would stand still.
    /// </summary>
    internal override void OnSilent(Player player)
    {
        if (player.Scene is { } scene) FindStartedRound(scene)?.ReplaceSimulator(player);
    }

    public override void OnJoined(Scene scene, Player player) => FindAnyRound(scene)?.PutAtStart(player);
}
