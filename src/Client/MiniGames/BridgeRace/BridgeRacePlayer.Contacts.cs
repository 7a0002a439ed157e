/*
 * Sorts trigger contacts by object name and passes them to the bridge, finish, door or machine
 * code. Bridges and machines are handled on every client that sees the contact, but finishes and
 * pickups are sent to the server only by the client that controls the racer. Machines receive a
 * horizontal direction from their nearest point to the racer.
 */
namespace Client;

/// <summary>Handles the objects that a racer touches. Their names tell bridges, doors and obstacles apart.</summary>
public abstract partial class BridgeRacePlayer : ITriggerListener
{
    public void OnTriggerEnter(Collider other)
    {
        var name = other.Object.Name;
        if (name.CustomStartsWith("Bridge")) OnBridgeTouched(other.Get<BridgeRaceBridge>());
        else if (name == "EndPoint") OnFinishReached();
        else if (name.CustomStartsWith("Door")) OnDoorTouched(other.Get<BridgeRaceDoor>());
        else FindMachine(other)?.TriggerPlayer(this, (Transform.Position - other.GetClosestPoint(Transform.Position)) with { Y = 0 });
    }

    public void OnTriggerExit(Collider other)
    {
        // Only the current bridge can be left. If a racer touches bridge B before leaving A, the
        // late exit from A doesn't clear B.
        if (!other.Object.Name.CustomStartsWith("Bridge")) FindMachine(other)?.UntriggerPlayer(this);
        else if (other.Get<BridgeRaceBridge>() is { } bridge && bridge == curBridge) LeaveBridge();
    }

    private static BridgeRaceMachine? FindMachine(Collider collider)
    {
        var name = collider.Object.Name;
        // Must come before the "Machine" test, which these names would also pass. The machine
        // component is on the parent here.
        if (name.CustomStartsWith("MachineChild")) return collider.Object.Parent?.Get<BridgeRaceMachine>();
        return name.CustomStartsWith("Machine") ? collider.Get<BridgeRaceMachine>() : null;
    }

    private void OnBridgeTouched(BridgeRaceBridge? bridge)
    {
        // Touching the current bridge again would reset its notice, so it is ignored.
        if (bridge is null || bridge == curBridge) return;
        if (bridge.CanGetOn(this)) GetOnBridge(bridge);
        else if (isSelf) subGame?.ShowExplanation("该楼梯已被其他队伍占领");
    }

    private void OnFinishReached()
    {
        if (ControlBySelf()) GameService.Instance.BridgeRaceFinish(playerData.uid);
    }

    private void OnDoorTouched(BridgeRaceDoor? door)
    {
        if (!ControlBySelf() || door?.CanCollect() != true || subGame?.GameActing != true) return;
        door.TryCollect();
        GameService.Instance.BridgeRacePickUp(door.ID, playerData.uid);
    }
}
