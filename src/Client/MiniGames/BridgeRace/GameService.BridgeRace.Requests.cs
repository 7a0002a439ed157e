/*
 * Wraps each request in a method that fills a message and gives it to Ask, together with its route
 * and the optional callbacks for success and failure. Requests about a racer's actions carry a
 * player ID, because one client also acts for the residents and the sender alone wouldn't tell
 * which racer is meant.
 */
using DefProto;

namespace GameServer;

/// <summary>The requests that a client sends to the server during the bridge race.</summary>
public sealed partial class GameService
{
    /// <summary>
    /// Uid in this message is the ID of the picked-up object, and PlayerId is the racer's.
    /// </summary>
    public void BridgeRacePickUp(
        long propID, long playerID, Action<SCBridgeRacePickup>? action_succ = null, Action<string, string>? action_error = null) =>
        Ask("room.bridgerace.pickup", new CSBridgeRacePickup { Uid = propID, PlayerId = playerID }, action_succ, action_error);

    public void BridgeRaceBuild(
        long bridgeID, long playerID, Action<SCBridgeRaceBuild>? action_succ = null, Action<string, string>? action_error = null) =>
        Ask("room.bridgerace.build", new CSBridgeRaceBuild { BridgeId = bridgeID, PlayerId = playerID }, action_succ, action_error);

    public void BridgeRaceFinish(
        long playerID, Action<SCBridgeRaceFinish>? action_succ = null, Action<string, string>? action_error = null) =>
        Ask("room.bridgerace.finish", new CSBridgeRaceFinish { PlayerId = playerID }, action_succ, action_error);

    public void BridgeRaceMachineHit(
        long id, long playerID, Vector3 dir, Action<SCBridgeRaceMachineHit>? action_succ = null,
        Action<string, string>? action_error = null) =>
        Ask("room.bridgerace.machineHit", new CSBridgeRaceMachineHit
        {
            Id = id,
            PlayerId = playerID,
            Direction = dir,
        }, action_succ, action_error);

    /// <summary>
    /// The response type has to be written out, because it can't be inferred from a null callback.
    /// </summary>
    public void BridgeRaceExit() => Ask<SCBridgeRaceExit>("room.bridgerace.exit", new CSBridgeRaceExit(), null);

    /// <summary>
    /// A refusal is sent as well, with IsAgree set to false.
    /// </summary>
    public void BridgeRaceAgain(bool again, Action<SCBridgeRaceAgain>? action_succ = null, Action<string, string>? action_error = null) =>
        Ask("room.bridgerace.again", new CSBridgeRaceAgain { IsAgree = again }, action_succ, action_error);
}
