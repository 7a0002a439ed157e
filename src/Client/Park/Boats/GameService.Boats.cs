/*
 * Carries the sea battle's traffic between client and server. Steering and position go out through
 * Notify, while the other actions use Ask and mostly ignore the reply. Their visible effects come
 * back as pushes: room.boat.push goes to the park's DoubleBoatController, and the smaller pushes
 * become events. Pickups are also remembered here, independently of the scene.
 */
using DefProto;
using EOpCode = DefProto.CSBoatOperate.Types.EOpCode;

namespace GameServer;

/// <summary>Sends the player's actions in the sea battle to the server, and receives updates about all boats.</summary>
public sealed partial class GameService
{
    /// <summary>
    /// Filled straight from the push, whereas the controller's AllPickupParams is filled when the
    /// event is handled. PickableProp reports both, which shows where a pickup got lost.
    /// </summary>
    private readonly Dictionary<long, BoatEvent.Types.PickupParam> pickupParams = [];

    /// <summary>Returns which boat picked up a floating item, or null if the server hasn't announced a pickup.</summary>
    public BoatEvent.Types.PickupParam? GetPickupParam(long propUid) => pickupParams.GetValueOrDefault(propUid);

    public void SyncBoatPosition(Vector3 position, float yaw, float speed) =>
        Notify(
            "room.boat.update",
            new CSBoatUpdate { Transform = new DefProto.Transform { Position = position, Rotation = yaw, Speed = speed } });

    public void UploadBoatOperator(EOpCode button, bool isPressed) =>
        Notify("room.boat.operate", new CSBoatOperate { Opcode = button, IsPressed = isPressed });

    /// <summary>
    /// Success only means that the server accepted the request. The item leaves the scene when the
    /// Pickup event arrives and DoubleBoatController.OnPickupProp runs.
    /// </summary>
    public void BoatPickupProp(long propUid, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCBoatPickup>("room.boat.pickup", new CSBoatPickup { PropsUid = propUid }, _ => succ?.Invoke(), err);

    public void BoatAttackStateChange(bool isAiming) =>
        Ask<SCBoatAttackState>("room.boat.attackstate", new CSBoatAttackState { IsEnter = isAiming }, null);

    /// <summary>
    /// The reply is ignored; the shot reaches the boat as an Attack event in a later push.
    /// </summary>
    public void BoatAttack(Vector3 target, float yaw) =>
        Ask<SCBoatAttack>(
            "room.boat.attack", new CSBoatAttack { TargetPos = new DefProto.Transform { Position = target, Rotation = yaw } }, null);

    /// <summary>
    /// The braces add the items to the message's repeated fields, so an empty sequence is a valid
    /// miss, but null would throw.
    /// </summary>
    public void UploadBoatAttackResult(IEnumerable<int> hitBoatIds, IEnumerable<long> hitShipUids, Vector3 hitPosition) =>
        Ask<SCBoatAttackResult>("room.boat.attackresult", new CSBoatAttackResult
        {
            TargetBoatId = { hitBoatIds },
            TargetShipUid = { hitShipUids },
            TargetPos = new DefProto.Transform { Position = hitPosition },
        }, null);

    /// <summary>
    /// True asks for the automatic trip home and false interrupts it.
    /// </summary>
    public void BoatGotoBase(bool isGoingHome) =>
        Ask<SCBoatGotoBaseState>("room.boat.gotobasestate", new CSBoatGotoBaseState { IsEnter = isGoingHome }, null);

    public void BoatTransferLeader() => Ask<SCBoatTransferLeader>("room.boat.transferleader", new CSBoatTransferLeader(), null);

    [Push("room.boat.push")]
    private void OnSCBoatPush(SCBoatPush push)
    {
        // Pickups are stored before the scene is looked up, so they are kept even when no park
        // scene is there to take the push.
        foreach (var happening in push.Events)
            if (happening is { Type: BoatEvent.Types.EventType.Pickup, PickupParam: { } pickup }) pickupParams[pickup.PropsUid] = pickup;
        SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.boatController.OnSCBoatPush(push);
    }

    [Push("room.boat.operate_push")]
    private void OnSCBoatOperatorPush(SCBoatOperatePush push)
    {
        foreach (var data in push.Data) EventDispatcher.Instance.DispatchEvent(EventType.SelfBoatOperatorUpdate, data);
    }

    /// <summary>Does nothing, because the game doesn't show when other players aim.</summary>
    [Push("room.boat.attackstate_push")]
    private void OnBoatAttackStatePush(SCBoatAttackStatePush push) { }

    /// <summary>
    /// Tells the controller and the boat controls alike, as both listen for this event.
    /// </summary>
    [Push("room.boat.gotobasestate_push")]
    private void OnBoatGotoBaseStatePush(SCBoatGotoBaseStatePush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.SelfBoatGotoBaseStateChange, push.IsEnter);
}
