/*
 * Passes the server's match-three messages on to the event dispatcher, each under the event type
 * that has the message's name. The handlers keep no state and don't look at the content, so
 * reacting to a message is left to the listeners.
 */
using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    /// <summary>
    /// The compiler doesn't compare this route with the parameter or the event type, so change the
    /// three together.
    /// </summary>
    [Push("room.matchthree.turn_push")]
    private void OnSCMatchThreeTurnPush(SCMatchThreeTurnPush push) => EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeTurnPush, push);

    [Push("room.matchthree.operation_push")]
    private void OnSCMatchThreeOperationPush(SCMatchThreeOperationPush push) => EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeOperationPush, push);

    [Push("room.matchthree.info_push")]
    private void OnSCMatchThreeInfoPush(SCMatchThreeInfoPush push) => EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeInfoPush, push);

    [Push("room.matchthree.eliminate_push")]
    private void OnSCMatchThreeEliminatePush(SCMatchThreeEliminatePush push) => EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeEliminatePush, push);

    [Push("room.matchthree.operationend_push")]
    private void OnSCMatchThreeOperationEndPush(SCMatchThreeOperationEndPush push) => EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeOperationEndPush, push);

    [Push("room.matchthree.again_push")]
    private void OnSCMatchThreeAgainPush(SCMatchThreeAgainPush push) => EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeAgainPush, push);
}
