namespace Client;

/// <summary>Another racer: one whom the server tells of, or a bot that this client moves.</summary>
public sealed partial class BridgeRaceOtherPlayer : BridgeRacePlayer
{
    /// <summary>The share of the way left that is covered in a second.</summary>
    private const float MoveChangeRate = 10;
    private const float FarAfterNews = 3;
    private const float TooFar = 5;

    /// <summary>Who moves is heard of ten times a second: after some silence the racer stands, whatever speed they had.</summary>
    private const float LongestGuess = 0.4f;

    private Vector3 moveTargetPosition;
    private float silence;

    public override void ForceSetPosition(Vector3 pos)
    {
        skipMoveUpdate = true;
        Transform.LocalPosition = moveTargetPosition = pos;
        SetSpeed(0);
    }

    public override void PauseSyncWithServer(float seconds)
    {
        base.PauseSyncWithServer(seconds);
        moveTargetPosition = Transform.LocalPosition;
    }

    public override void ContinueSyncWithServer()
    {
        base.ContinueSyncWithServer();
        moveTargetPosition = Transform.LocalPosition;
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
        else if (SyncWithServer() && newUpdate) Transform.LocalRotation = Angle.Yaw(playerData.rotation);
    }

    protected override void Move()
    {
        if (skipMoveUpdate || ControlBySelf()) return;
        var place = Transform.LocalPosition;
        if (!SyncWithServer())
        {
            moveTargetPosition = place;
            return;
        }
        var isFresh = newUpdate;
        if (isFresh)
        {
            newUpdate = false;
            silence = 0;
            moveTargetPosition = playerData.position;
        }
        else
        {
            if (_speed == 0 && playerData.speed == 0 && grounded && Maths.Near(place, playerData.position)) return;
            silence += World.Time.Delta;
            if (silence > LongestGuess) moveTargetPosition = playerData.position;
            else moveTargetPosition += Vector3.Transform(Vector3.UnitZ, Transform.LocalRotation) * (_speed * World.Time.Delta);
        }
        Approach(place, isFresh);
        _verticalVelocity = playerData.speedV;
        SetSpeed(playerData.speed);
    }

    private void Approach(Vector3 place, bool isFresh)
    {
        var offset = moveTargetPosition - place;
        if ((isFresh && offset.Length() > FarAfterNews) || (offset with { Y = 0 }).Length() > TooFar)
        {
            Transform.LocalPosition = moveTargetPosition;
            return;
        }
        var move = offset * Math.Clamp(World.Time.Delta * MoveChangeRate, 0, 1) + new Vector3(0, _verticalVelocity * World.Time.Delta, 0);
        moveController(move);
        // Something here is in the way that isn't where the racer is.
        if (isFresh && move.Length() > 1 && Vector3.Distance(Transform.LocalPosition, place) < 0.2f)
            Transform.LocalPosition = moveTargetPosition;
    }

    private void moveController(Vector3 move) => controller?.Move(move);
}
