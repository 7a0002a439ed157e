namespace Client;

/// <summary>
/// Moves the boat. One player's client calculates the movement, and all other clients follow it. The server moves boats that have only
/// residents.
/// </summary>
public sealed partial class Boat
{
    private const float SyncInterval = 0.1f;
    private const float MinSyncedChange = 0.01f;

    /// <summary>
    /// Seconds between position updates while a boat is being steered, but is stuck. Without updates, the server would let the other
    /// player's client move the boat.
    /// </summary>
    private const float StuckSyncInterval = 1;
    private const float BlockedSpeed = 0.1f;
    private const float MooringRange = 15;
    private const float CornerRange = 2;
    private const float DriveAngle = 45;

    /// <summary>Seconds that a boat may be stuck on its way home before the trip ends.</summary>
    private const float StuckTimeout = 2;

    private float leftAcceleration;
    private float rightAcceleration;
    private float currentSpeed;
    private float syncDelta;
    private float timeSinceSync;
    private readonly RemoteMotion remoteMotion = new();
    private Vector3 lastStepPosition;
    private Vector3 lastProgressPosition;
    private float stuckTime;
    private Animator[] leftEngineAnim = [];
    private Animator[] rightEngineAnim = [];

    /// <summary>Multiplies the boat's speed, acceleration and turning rate. It is 1 without a speed boost.</summary>
    public float UpShiftFactor { get; private set; } = 1;

    public float CurrentSpeed => currentSpeed;

    public float ForwardSpeedMax => GetValueForLevel(boatConfig?.ForwardSpeedMax, 4);

    public float ForwardAcceleration => GetValueForLevel(boatConfig?.ForwardAcceleration, 3.5f);

    public float BackwardSpeedMax => GetValueForLevel(boatConfig?.BackwardSpeedMax, 4);

    public float BackwardAcceleration => GetValueForLevel(boatConfig?.BackwardAcceleration, 3.5f);

    public float RotateSpeed => (boatConfig?.Rotation ?? 10) * UpShiftFactor;

    public float GearDown => (boatConfig?.GearDownAcceleration ?? 1) * UpShiftFactor;

    /// <summary>Whether at least one of the boat's two engines is on.</summary>
    public bool IsSteered => leftAcceleration != 0 || rightAcceleration != 0;

    private bool IsOnWayHome => IsSelfBoat && Sea is { CurrentInGotoBase: true };

    /// <summary>Converts the buttons that the players hold into the power of the boat's two engines.</summary>
    private void DealInput()
    {
        leftAcceleration = Accelerate(leftPlayerForward, leftPlayerBack);
        rightAcceleration = Accelerate(rightPlayerForward, rightPlayerBack);

        float Accelerate(bool forward, bool back) => forward ? ForwardAcceleration : back ? -BackwardAcceleration : 0;
    }

    private void UpdateMovementEffects()
    {
        if (BoatMovePs is { } wake)
        {
            if (currentSpeed == 0 && wake.IsPlaying) wake.Stop();
            else if (currentSpeed != 0 && !wake.IsPlaying) wake.Play();
        }
        AnimateEngine(leftEngineAnim, GetEnginePower(leftAcceleration));
        AnimateEngine(rightEngineAnim, GetEnginePower(rightAcceleration));

        float GetEnginePower(float acceleration) => !IsSelfBoat ? currentSpeed : IsOnWayHome ? ForwardAcceleration : acceleration;
    }

    private static void AnimateEngine(Animator[] engineParts, float power)
    {
        foreach (var part in engineParts)
        {
            part.SetBool("forward", power > 0);
            part.SetBool("back", power < 0);
        }
    }

    private void MoveUpdate()
    {
        if (!IsBoating || IsDeath || CurrentInHitRotateState) return;
        if (!IsSelfController)
        {
            MoveByNet();
            return;
        }
        if (IsOnWayHome)
        {
            MoveGotoBase();
        }
        else
        {
            stuckTime = 0;
            MoveByLocal();
        }
        SyncControllerTransformUpdate();
    }

    private void MoveByLocal()
    {
        var delta = World.Time.Step;
        body.IsKinematic = false;
        var turn = (Math.Sign(leftAcceleration) - Math.Sign(rightAcceleration)) * RotateSpeed;
        Transform.Rotation = Angle.YawToRotation(Transform.Angles.Y + turn * delta);
        body.Spin = default;
        currentSpeed = Math.Clamp(currentSpeed + (leftAcceleration + rightAcceleration) * delta, -BackwardSpeedMax, ForwardSpeedMax);
        if (leftAcceleration == 0 && rightAcceleration == 0) currentSpeed = Maths.MoveTowards(currentSpeed, 0, GearDown * delta);
        // Stop a drifting boat at once when an obstacle blocks it.
        if (body.Velocity.Length() < BlockedSpeed
            && ((currentSpeed > 0 && leftAcceleration <= 0 && rightAcceleration <= 0)
                || (currentSpeed < 0 && leftAcceleration >= 0 && rightAcceleration >= 0)))
            currentSpeed = 0;
        body.Velocity = Transform.Forward * currentSpeed;
    }

    private void SyncControllerTransformUpdate()
    {
        var (place, yaw) = (Transform.Position, Transform.Angles.Y);
        // Send the speed at which the boat really moves. Otherwise, other players would see a blocked boat sail on.
        var most = MathF.Abs(currentSpeed);
        var speed = Math.Clamp(Vector3.Dot(place - lastStepPosition, Transform.Forward) / World.Time.Step, -most, most);
        lastStepPosition = place;
        syncDelta += World.Time.Step;
        if (syncDelta < SyncInterval) return;
        syncDelta -= SyncInterval;
        timeSinceSync += SyncInterval;
        var way = Vector3.Abs(place - boatData.Pos);
        if ((timeSinceSync < StuckSyncInterval || !(IsSteered || IsOnWayHome))
            && MathF.Max(way.X, MathF.Max(way.Y, way.Z)) < MinSyncedChange
            && MathF.Abs(Angle.GetShortestTurn(yaw, Angle.ToAngles(boatData.Rot).Y)) < MinSyncedChange
            && MathF.Abs(speed - boatData.Speed) < MinSyncedChange) return;
        timeSinceSync = 0;
        GameService.Instance.SyncBoatPosition(place, yaw, speed);
        (boatData.Pos, boatData.Rot, boatData.Speed) = (place, Transform.Rotation, speed);
    }

    /// <summary>
    /// Moves the boat to the positions that the server sends. They come from another player's client, or from the server itself if only
    /// residents are on board.
    /// </summary>
    private void MoveByNet()
    {
        body.IsKinematic = true;
        if (!boatData.HasPosition) return;
        currentSpeed = remoteMotion.IsMoving ? boatData.Speed : 0;
        Transform.Rotation = remoteMotion.Turn(Transform.Rotation, World.Time.Step);
        Transform.Position = remoteMotion.GetNextPosition(Transform.Position, World.Time.Step);
    }

    /// <summary>Sails the boat back to its mooring without the players' help, along a path around obstacles.</summary>
    private void MoveGotoBase()
    {
        if (Sea is not { } sea) return;
        if (!sea.HasGotoBasePath) sea.FindGotoBasePath(Transform.Position, originPos);
        body.IsKinematic = false;
        if (Vector3.Distance(Transform.Position, lastProgressPosition) > 1) (lastProgressPosition, stuckTime) = (Transform.Position, 0);
        // End the trip before the mooring is reached, because the pier or other boats may block the last stretch.
        if (Vector3.Distance(Transform.Position, originPos) < MooringRange || stuckTime > StuckTimeout) RequestTripEnd();
        var corner = sea.CurrentPathIndex < sea.GotoBasePath.Count ? sea.GotoBasePath[sea.CurrentPathIndex] : originPos;
        // Navigation paths run along the seabed, but the boat stays at the surface.
        corner.Y = Transform.Position.Y;
        var delta = World.Time.Step;
        var way = corner - Transform.Position;
        body.Spin = body.Velocity = default;
        if (way.LengthSquared() > 1e-6f)
        {
            var heading = Angle.Look(way);
            Transform.Rotation = Angle.TurnTowards(Transform.Rotation, heading, 2 * RotateSpeed * delta);
            if (Angle.GetAngleBetween(Transform.Rotation, heading) <= DriveAngle)
            {
                stuckTime += delta;
                currentSpeed = Math.Clamp(currentSpeed + 2 * ForwardAcceleration * delta, -BackwardSpeedMax, ForwardSpeedMax);
                // Set the velocity instead of the position. Otherwise, the boat would pass through moored boats.
                body.Velocity = Maths.MoveTowards(default, way, currentSpeed * delta) / delta;
            }
        }
        if (Vector3.Distance(Transform.Position, corner) < CornerRange) sea.CurrentPathIndex++;
    }

    private float GetValueForLevel(float[]? valuesByLevel, float defaultValue) =>
        (valuesByLevel is { Length: > 0 } ? valuesByLevel[Math.Clamp(boatData.Level - 1, 0, valuesByLevel.Length - 1)] : defaultValue)
            * UpShiftFactor;
}
