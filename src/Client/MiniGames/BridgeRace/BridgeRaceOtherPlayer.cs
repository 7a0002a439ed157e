/*
 * Moves a racer in one of two ways. If this client controls the racer, the navigation agent moves
 * and turns it, and the overrides here stand back. Otherwise UpdateData feeds server updates to
 * remoteMotion, and Rotate and Move play them back.
 */
namespace Client;

/// <summary>Any racer in the bridge race except the local player's own.</summary>
public sealed partial class BridgeRaceOtherPlayer : BridgeRacePlayer
{
    private readonly RemoteMotion remoteMotion = new();

    protected override bool IsOnGround => ControlBySelf() ? base.IsOnGround : remoteMotion.IsOnFeet;

    public override void InitData(DefProto.Player dat)
    {
        base.InitData(dat);
        remoteMotion.Begin(playerData.position);
    }

    public override void UpdateData(DefProto.SyncPlayer dat)
    {
        base.UpdateData(dat);
        // Updates without a transform carry no movement, so remoteMotion keeps its course.
        if (!SyncWithServer() || dat.Transform is null) return;
        _verticalVelocity = playerData.speedV;
        remoteMotion.ApplyUpdate(playerData.position, playerData.rotation, playerData.speed, playerData.speedV);
    }

    public override void ForceSetPosition(Vector3 pos)
    {
        skipMoveUpdate = true;
        Transform.LocalPosition = pos;
        // Restarts the remote motion from the new place, so that it doesn't continue from the old
        // one.
        remoteMotion.Begin(pos);
        SetSpeed(0);
    }

    protected override void OnCreate()
    {
        isSelf = false;
        base.OnCreate();
        AgentInit();
    }

    protected override void Rotate()
    {
        // The agent has already turned the object, so the target angle just follows it.
        if (ControlBySelf()) _targetRotation = Transform.LocalAngles.Y;
        else if (SyncWithServer() && remoteMotion.IsTurning)
            Transform.LocalRotation = remoteMotion.Turn(Transform.LocalRotation, World.Time.Delta);
    }

    protected override void Move()
    {
        if (skipMoveUpdate || ControlBySelf() || !SyncWithServer() || controller is null) return;
        // Skips the controller for a racer at rest in the right place. One who isn't grounded
        // still goes through Walk, which receives the vertical velocity.
        if (!remoteMotion.IsMoving && _speed == 0 && grounded && Maths.AreClose(Transform.LocalPosition, playerData.position)) return;
        remoteMotion.Walk(controller, _verticalVelocity, World.Time.Delta);
        SetSpeed(remoteMotion.IsMoving ? playerData.speed : 0);
    }
}
