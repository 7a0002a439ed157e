namespace Client;

/// <summary>The local player's character. It walks where the player steers it, or by itself to what they clicked.</summary>
public sealed partial class SelfPlayer : Player
{
    private const float syncInterval = 0.1f;
    private const float Bottom = -50;

    private readonly GameManager manager = GameManager.Instance;
    private float syncDelta;
    private double freezeTime;
    private bool freezeMove;

    /// <summary>
    /// Whether to send the character's position even if it hasn't changed, because the server may have a different one after a ride.
    /// </summary>
    private bool mustSendPosition;

    /// <summary>Whether this client sends the character's position to the server.</summary>
    [NotASetting]
    public bool needUploadStatus { get; set; }

    public override bool IsFrozen => freezeMove || manager.HasTask;

    /// <summary>Players can be knocked back even while a window is open, because other clients don't know about the window.</summary>
    protected override bool IsImmovable => freezeMove || base.IsImmovable;

    /// <summary>Whether the character is walking, either steered by the player or by itself.</summary>
    public bool IsWalking => _speed > 0 || IsFollowing();

    public void Freeze() => freezeMove = true;

    public void UnFreeze() => freezeMove = false;

    public void FreezeMoveInSeconds(float durationSeconds) => freezeTime = Math.Max(freezeTime, World.Time.RealNow) + durationSeconds;

    public bool IsInTimeFreeze() => freezeTime >= World.Time.RealNow;

    public override void InitData(bool ctrlByNet, DefProto.Player dat)
    {
        isSelf = true;
        base.InitData(ctrlByNet, dat);
    }

    protected override void OnSyncContinued() => mustSendPosition = true;

    public override void ForceSetPosition(Vector3 pos)
    {
        ClearTarget();
        TeleportTo(pos);
    }

    public override void ForceSetRotation(float rotation)
    {
        Transform.Rotation = Angle.YawToRotation(rotation);
        _targetRotation = rotation;
    }

    /// <summary>Moves the character off a seat without cancelling its walk to a destination.</summary>
    protected override void StandAt(Vector3 place)
    {
        TeleportTo(place);
        ForceSetRotation(0);
    }

    /// <summary>Moves the player back to the place where everyone starts.</summary>
    public void FixedMove() => StandAmongOthers(Vector3.Zero);

    /// <summary>
    /// Moves the player near a position where many players arrive at once. The exact place depends on the uid, so that they don't overlap.
    /// </summary>
    public void StandAmongOthers(Vector3 position) => ForceSetPosition(FindStandingPlace(position + StepAsideDirection * 1.5f));

    /// <summary>
    /// Reports the seat's exit as the player's position. Otherwise, residents who come to talk would stand inside the seat.
    /// </summary>
    public void ReportSeatedPosition(Vector3 seatPosition, Vector3 exitPosition) =>
        SendTransform(exitPosition, Angle.GetYaw(seatPosition - exitPosition), 0, 0);

    public override bool CanGrab() =>
        base.CanGrab() && CanJump() && !IsInTimeFreeze() && World.Time.RealNow - lastGrabTime >= Grab_Action_Time_Seconds;

    public bool CanJump() => !InGloveDizz && !inHammerDizz && !IsFrozen && !IsCarried;

    protected override void OnStart()
    {
        base.OnStart();
        isSelf = true;
        World.Sounds.Listener = Transform;
    }

    protected override void OnStep()
    {
        skipMoveUpdate = false;
        // Don't make up for updates that were skipped during a pause.
        syncDelta = syncWithService && needUploadStatus ? syncDelta + World.Time.Step : 0;
        if (syncDelta < syncInterval) return;
        syncDelta -= syncInterval;
        var place = Transform.LocalPosition;
        var data = playerData;
        // Report a player who is blocked by a wall as standing. Otherwise, other clients would let them walk through the wall.
        var speed = _controller.IsBlocked ? 0 : _speed;
        if (!mustSendPosition
            && Maths.AreClose(place, data.position)
            && _targetRotation == data.rotation
            && speed == data.speed
            && _verticalVelocity == data.speedV)
            return;
        mustSendPosition = false;
        SendTransform(place, _targetRotation, speed, _verticalVelocity);
    }

    private void SendTransform(Vector3 position, float rotation, float speed, float verticalSpeed)
    {
        GameService.Instance.SyncSelfPlayer(position, rotation, speed, verticalSpeed, 0);
        (playerData.position, playerData.rotation, playerData.speed, playerData.speedV) = (position, rotation, speed, verticalSpeed);
    }

    protected override void OnFrame()
    {
        // Forget a jump that isn't possible now. Otherwise, the player would jump as soon as they are free.
        jumpFlag &= CanJump();
        TriggerChosenZone();
        ChoosePathOrStraightLine();
        base.OnFrame();
        StopIfStuck();
        StepAsideIfCrowded();
        AimGuideArrow();
    }

    protected override void rotate()
    {
        if (IsCarried || IsFrozen || inHammerDizz || InGloveDizz || IsInTimeFreeze()) return;
        if (moveVector.LengthSquared() < 1e-10f)
        {
            CameraController.Instance?.ResetGiftTurnAngle();
            if (!followByAgent && FindTargetPoint() is { } point) TurnSmoothlyTo(GetYawTo(point));
            return;
        }
        // Stop turning the camera automatically when the player steers. Otherwise, they would walk in a curve.
        if (IsFollowing()) CameraController.Instance?.StopTurning();
        ClearTarget();
        var camera = (World.Visuals.MainCamera?.Transform.Angles.Y ?? 0) - (CameraController.Instance?.GiftTurnAngle ?? 0);
        TurnSmoothlyTo(MathF.Atan2(moveVector.X, moveVector.Y) * Angle.ToDegrees + camera);
    }

    protected override void move()
    {
        if (skipMoveUpdate) return;
        if (IsCarried)
        {
            Stand();
        }
        else if (Transform.LocalPosition.Y < Bottom)
        {
            FixedMove();
        }
        else if (IsFrozen || inHammerDizz || InGloveDizz || IsInTimeFreeze())
        {
            // A player who is frozen in the middle of a jump must still come down.
            Stand();
            if (!grounded && syncWithService) _controller.Move(new Vector3(0, _verticalVelocity * World.Time.Delta, 0));
        }
        else if (walk is FriendWalk { IsWaiting: true })
        {
            Walk(0, 1, World.Time.Delta);
        }
        else if (IsFollowing() && WalkAroundObstacle())
        {
            SetWalkAnimationSpeed(_speed);
        }
        else if (followByAgent)
        {
            WalkAlongPath();
        }
        else if (IsFollowing())
        {
            WalkToTarget();
        }
        else
        {
            var length = Math.Min(moveVector.Length(), 1);
            Walk(length == 0 ? 0 : GetCurrentMaxSpeed(), length, World.Time.Delta);
        }
    }

    private void TeleportTo(Vector3 position)
    {
        skipMoveUpdate = true;
        _controller.Teleport(Transform.Parent?.ToWorld(position) ?? position);
        Stand();
    }

    private void Stand()
    {
        _speed = 0;
        SetWalkAnimationSpeed(0);
    }

    /// <summary>Turns the character on the spot, with a smooth movement.</summary>
    public void TurnToDirection(Vector3 direction)
    {
        var from = FigurePose;
        ForceSetRotation(Angle.GetYaw(direction));
        AnimateFigureFrom(from);
    }

    private void TurnSmoothlyTo(float yaw)
    {
        _targetRotation = yaw;
        var now = Maths.SmoothDampAngle(Transform.Angles.Y, yaw, ref _rotationVelocity, RotationSmoothTime, World.Time.Delta);
        Transform.Rotation = Angle.YawToRotation(now);
    }

    /// <summary>Moves the character forward for one step.</summary>
    /// <param name="strength">How far the player pushes the joystick, from 0 to 1.</param>
    private void Walk(float targetSpeed, float strength, float deltaSeconds)
    {
        _speed = Math.Abs(_speed - targetSpeed) <= 0.1f
            ? targetSpeed
            : MathF.Round(Maths.Lerp(_speed, targetSpeed * strength, deltaSeconds * SpeedChangeRate), 3);
        var ahead = Vector3.Transform(Vector3.UnitZ, Angle.YawToRotation(_targetRotation));
        _controller.Move(ahead * (_speed * deltaSeconds) + new Vector3(0, _verticalVelocity * deltaSeconds, 0));
        SetWalkAnimationSpeed(_speed);
    }
}
