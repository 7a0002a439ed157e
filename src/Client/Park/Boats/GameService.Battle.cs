/*
 * Turns server pushes about steering and the trip home into client events, one per steering entry,
 * so that listeners such as UIBoatOperator needn't know the network messages.
 */
using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("room.boat.operate_push")]
    private void OnSCBoatOperatorPush(SCBoatOperatePush push)
    {
        foreach (var data in push.Data) EventDispatcher.Instance.DispatchEvent(EventType.SelfBoatOperatorUpdate, data);
    }

    [Push("room.boat.gotobasestate_push")]
    private void OnBoatGotoBaseStatePush(SCBoatGotoBaseStatePush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.SelfBoatGotoBaseStateChange, push.IsEnter);
}
