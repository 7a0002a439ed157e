namespace Client;

/// <summary>How racers move in each physics step, and how others get to know where they are.</summary>
public abstract partial class BridgeRacePlayer
{
    protected const float SpeedChangeRate = 10;
    private const float gravity = -15;
    private const float initVerticalVelocity = -4;
    private const float FastestFall = -50;

    protected CapsuleCharacter? controller;
    protected float _speed;

    /// <summary>Where the racer heads, in degrees.</summary>
    protected float _targetRotation;
    protected float _verticalVelocity;
    protected bool grounded = true;

    /// <summary>After a leap, one move is left out.</summary>
    protected bool skipMoveUpdate;

    private float syncDelta;

    protected virtual bool IsOnGround => controller?.IsGrounded != false;

    public abstract void ForceSetPosition(Vector3 pos);

    public virtual void ForceSetRotation(float yaw)
    {
        Transform.Rotation = Angle.Yaw(yaw);
        _targetRotation = yaw;
    }

    public void SetSpeed(float speed)
    {
        _speed = speed;
        _anim?.SetFloat("MoveSpeed", speed * 0.5f);
    }

    /// <summary>Where the server says that the racer is.</summary>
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
        // What was not told during a pause is not made up for afterwards.
        syncDelta = SyncWithServer() ? syncDelta + World.Time.Step : 0;
        if (syncDelta < syncInterval) return;
        syncDelta -= syncInterval;
        var place = Transform.LocalPosition;
        var sent = playerData;
        // Others would see who runs against something run on behind it.
        var speed = isSelf && controller?.IsHeldUp == true ? 0 : _speed;
        if (Maths.Near(place, sent.position)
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
            _verticalVelocity = _verticalVelocity > FastestFall
                ? Math.Max(_verticalVelocity + gravity * World.Time.Step, FastestFall)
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
