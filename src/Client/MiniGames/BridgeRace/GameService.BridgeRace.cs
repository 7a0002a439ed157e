/*
 * Passes the server's bridge race messages on to the rest of the client. Push gives the route of
 * each handler, and the handler dispatches the unchanged message under a constant from EventType.
 * Nothing is stored here, so a message only has an effect through the listeners of its event.
 */
using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("room.bridgerace.update_push")]
    private void OnBridgeRaceUpdate(SCBridgeRaceUpdate push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.BridgeRaceUpdatePush, push);

    [Push("room.bridgerace.end_push")]
    private void OnBridgeRaceEnd(SCBridgeRaceEnd push) => EventDispatcher.Instance.DispatchEvent(EventType.BridgeRaceEndPush, push);

    /// <summary>
    /// This goes out as BridgeRaceRankPush, not as BridgeRaceRankUpdate, although the message type
    /// is named like the latter.
    /// </summary>
    [Push("room.bridgerace.rank_push")]
    private void OnBridgeRaceRankUpdate(SCBridgeRaceRankUpdate push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.BridgeRaceRankPush, push);

    [Push("room.bridgerace.event_push")]
    private void OnBridgeRaceEvent(SCBridgeRaceEvent push) => EventDispatcher.Instance.DispatchEvent(EventType.BridgeRaceEventPush, push);

    [Push("room.bridgerace.exit_push")]
    private void OnBridgeRaceExitPush(SCBridgeRaceExitPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.BridgeRaceExitPush, push);

    [Push("room.bridgerace.again_push")]
    private void OnBridgeRaceAgainPush(SCBridgeRaceAgainPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.BridgeRaceAgainPush, push);
}
