namespace Client;

/// <summary>Moves racers in every physics step, and sends their positions to the server.</summary>
public abstract partial class BridgeRacePlayer
{
    protected const float SpeedChangeRate = 10;
    private const float gravity = -15;
    private const float initVerticalVelocity = -4;
    private const float MaxFallSpeed = -50;

    protected CapsuleCharacter? controller;
    protected float _speed;

    /// <summary>The direction that the racer is turning to face, in degrees.</summary>
    protected float _targetRotation;
    protected float _verticalVelocity;
    protected bool grounded = true;

    /// <summary>Whether to skip the next movement, because the racer has just been teleported.</summary>
    protected bool skipMoveUpdate;

    private float syncDelta;

    protected virtual bool IsOnGround => controller?.IsGrounded != false;

    public abstract void ForceSetPosition(Vector3 pos);

    public virtual void ForceSetRotation(float yaw)
    {
        Transform.Rotation = Angle.YawToRotation(yaw);
        _targetRotation = yaw;
    }

    public void SetSpeed(float speed)
    {
        _speed = speed;
        _anim?.SetFloat("MoveSpeed", speed * 0.5f);
    }

    /// <summary>Stores a racer's position and speed that the server has sent.</summary>
    public virtual void UpdateData(DefProto.SyncPlayer dat)
    {
        if (!SyncWithServer() || dat.Transform is not { Position: not null } place || dat.Uid == DataManager.Instance.uid) return;
        playerData.position = place.Position;
        (playerData.rotation, playerData.speed, playerData.speedV) = (place.Rotation, place.Speed, place.SpeedV);
    }

    protected override void OnStep()
    {
        JumpAndGravity();
        GroundedCheck();
        Rotate();
        Move();
        skipMoveUpdate = false;
        if (ControlBySelf()) SyncPosition();
    }

    protected virtual void Rotate() { }

    protected virtual void Move() { }

    protected virtual void SyncPosition()
    {
        // Don't count the time of a pause. Otherwise, many updates would be sent at once afterwards.
        syncDelta = SyncWithServer() ? syncDelta + World.Time.Step : 0;
        if (syncDelta < syncInterval) return;
        syncDelta -= syncInterval;
        var place = Transform.LocalPosition;
        var sent = playerData;
        // Send a speed of 0 for a blocked player. Otherwise, other clients would show them running through the obstacle.
        var speed = isSelf && controller?.IsBlocked == true ? 0 : _speed;
        if (Maths.AreClose(place, sent.position)
            && _targetRotation == sent.rotation
            && speed == sent.speed
            && _verticalVelocity == sent.speedV)
            return;
        GameService.Instance.SyncSelfPlayer(place, _targetRotation, speed, _verticalVelocity, isSelf ? 0 : sent.uid);
        (sent.position, sent.rotation, sent.speed, sent.speedV) = (place, _targetRotation, speed, _verticalVelocity);
    }

    private void JumpAndGravity()
    {
        if (!grounded)
        {
            _verticalVelocity = _verticalVelocity > MaxFallSpeed
                ? Math.Max(_verticalVelocity + gravity * World.Time.Step, MaxFallSpeed)
                : _verticalVelocity;
        }
        else if (_verticalVelocity <= 0) _verticalVelocity = initVerticalVelocity;
    }

    private void GroundedCheck()
    {
        grounded = (isAI == 1 && ControlBySelf()) || inFreeze() || IsOnGround;
        _anim?.SetBool("Grounded", grounded);
    }
}
