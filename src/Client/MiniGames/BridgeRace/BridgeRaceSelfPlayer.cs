/*
 * Turns the joystick's MoveVector into rotation and movement in every physics step. Rotate runs
 * first and sets _targetRotation, which Move then uses as the direction. A freeze stops both, but
 * a throw can still push the racer, because it moves the controller directly.
 */
namespace Client;

/// <summary>The local player's racer, who is controlled with the joystick.</summary>
public sealed class BridgeRaceSelfPlayer : BridgeRacePlayer
{
    private const float RotationSmoothTime = 0.12f;
    private const float Bottom = -50;
    private const float MinSquaredInput = 1e-10f;

    private float _rotationVelocity;
    private bool rotationNeedUpdate;

    /// <summary>The direction in which the player wants to move, along the world's x and z axes. Its length is at most 1.</summary>
    [NotASetting]
    public Vector2 MoveVector { get; set; }

    /// <summary>Whether the player is trying to move, but an obstacle blocks them.</summary>
    internal bool IsBlocked => MoveVector.LengthSquared() > MinSquaredInput && controller is { IsBlocked: true };

    /// <summary>
    /// Doesn't depend on the stored flag, which is only set once UpdateControlFlag has run.
    /// </summary>
    public override bool ControlBySelf() => true;

    public override void ForceSetPosition(Vector3 pos)
    {
        skipMoveUpdate = true;
        Transform.LocalPosition = pos;
        SetSpeed(0);
    }

    protected override void OnCreate()
    {
        isSelf = true;
        base.OnCreate();
        World.Sounds.Listener = Transform;
    }

    protected override void Rotate()
    {
        if (inFreeze()) return;
        if (MoveVector.LengthSquared() < MinSquaredInput)
        {
            // When the input ends, stop turning at the current angle. The flag makes this happen
            // once for each movement.
            if (rotationNeedUpdate) _targetRotation = Transform.LocalAngles.Y;
            rotationNeedUpdate = false;
            return;
        }
        // Yaw 0 faces along z, so x comes first: an input of (1, 0) gives 90 degrees.
        _targetRotation = MathF.Atan2(MoveVector.X, MoveVector.Y) * Angle.ToDegrees;
        var yaw = Maths.SmoothDampAngle(
            Transform.LocalAngles.Y, _targetRotation, ref _rotationVelocity, RotationSmoothTime, World.Time.Delta);
        Transform.LocalRotation = Angle.YawToRotation(yaw);
        rotationNeedUpdate = true;
    }

    protected override void Move()
    {
        if (skipMoveUpdate) return;
        if (inFreeze())
        {
            SetSpeed(0);
            return;
        }
        // A racer who has fallen below the course is put back at the local origin.
        if (Transform.LocalPosition.Y < Bottom)
        {
            ForceSetPosition(default);
            return;
        }
        var length = Math.Min(MoveVector.Length(), 1);
        // At rest without input, the target is MaxMoveSpeed, but it is multiplied by a length of
        // almost 0 below, so the racer stays still.
        var target = length * length < MinSquaredInput && _speed != 0 ? 0 : MaxMoveSpeed;
        // With a delta of 0.02, each step covers 0.02 * 10 = 20% of the difference. The last 0.1
        // is skipped, because the interpolation alone would only creep towards the target.
        _speed = MathF.Abs(_speed - target) > 0.1f
            ? MathF.Round(Maths.Lerp(_speed, target * length, World.Time.Delta * SpeedChangeRate), 3)
            : target;
        // The racer moves in the target direction at once, while the visible turn is smoothed.
        var ahead = Vector3.Transform(Vector3.UnitZ, Angle.YawToRotation(_targetRotation));
        controller?.Move((ahead * _speed + new Vector3(0, _verticalVelocity, 0)) * World.Time.Delta);
        SetSpeed(_speed);
    }
}
