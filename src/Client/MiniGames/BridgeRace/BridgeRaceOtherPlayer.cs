namespace Client;

/// <summary>
/// Another racer in the bridge race. It's either a resident that this client moves, or a racer whose movements come from the server.
/// </summary>
public sealed partial class BridgeRaceOtherPlayer : BridgeRacePlayer
{
    private readonly RemoteMotion pursuit = new();

    protected override bool IsOnGround => ControlBySelf() ? base.IsOnGround : pursuit.IsOnFeet;

    public override void InitData(DefProto.Player dat)
    {
        base.InitData(dat);
        pursuit.Begin(playerData.position);
    }

    public override void UpdateData(DefProto.SyncPlayer dat)
    {
        base.UpdateData(dat);
        if (!SyncWithServer() || dat.Transform is null) return;
        _verticalVelocity = playerData.speedV;
        pursuit.Hear(playerData.position, playerData.rotation, playerData.speed, playerData.speedV);
    }

    public override void ForceSetPosition(Vector3 pos)
    {
        skipMoveUpdate = true;
        Transform.LocalPosition = pos;
        pursuit.Begin(pos);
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
        if (ControlBySelf()) _targetRotation = Transform.LocalAngles.Y;
        else if (SyncWithServer() && pursuit.IsTurning) Transform.LocalRotation = pursuit.Turn(Transform.LocalRotation, World.Time.Delta);
    }

    protected override void Move()
    {
        if (skipMoveUpdate || ControlBySelf() || !SyncWithServer() || controller is null) return;
        if (!pursuit.IsMoving && _speed == 0 && grounded && Maths.Near(Transform.LocalPosition, playerData.position)) return;
        pursuit.Walk(controller, _verticalVelocity, World.Time.Delta);
        SetSpeed(pursuit.IsMoving ? playerData.speed : 0);
    }
}
