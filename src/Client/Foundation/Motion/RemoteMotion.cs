namespace Client;

/// <summary>Predicts the movement of a character that another client controls. That client sends ten updates a second.</summary>
public sealed class RemoteMotion
{
    /// <summary>Seconds after which a character stops if no update arrives. Connections can stall for up to 0.6 s.</summary>
    private const float MaxPredictionTime = 0.7f;

    /// <summary>Seconds by which updates about a moving character may arrive early or late.</summary>
    private const float MaxTimingError = 0.25f;
    private const float CorrectionShare = 0.25f;

    /// <summary>Two movements have the same direction if the cosine of the angle between them is greater than this.</summary>
    private const float SameDirection = 0.9f;

    /// <summary>Degrees that a character may turn between two updates and still count as walking straight ahead.</summary>
    private const float MaxStraightTurn = 5;

    /// <summary>Assumed speed in units per second, until an update reports a faster one.</summary>
    private const float WalkingSpeed = 4;

    /// <summary>How quickly a character is moved towards its predicted position. Higher values are faster, but less smooth.</summary>
    private const float CatchUpRate = 10;

    /// <summary>
    /// Seconds that a turn takes. This is slightly longer than the time between two updates, so that characters turn smoothly.
    /// </summary>
    private const float TurnTime = 0.15f;

    /// <summary>Movements below this length, in units, are too short to calculate their direction and slope.</summary>
    private const float MinMovement = 0.05f;

    /// <summary>Characters on the ground report this vertical speed, or 0. Any other speed means a jump or a fall.</summary>
    private const float GroundedFallSpeed = -4;

    /// <summary>Updates with larger positions or speeds are ignored, because they are invalid and could freeze the game.</summary>
    private const float MaxValidValue = 10_000;

    /// <summary>
    /// How far above or below its reported height a character on the ground is shown. Otherwise, a modified client could let its player
    /// sink into the ground.
    /// </summary>
    private const float MaxClimb = 0.25f;

    private Vector3 predictedPosition;
    private Vector3 velocity;
    private Quaternion rotation = Quaternion.Identity;
    private float timeSinceUpdate;
    private float remainingTurnTime;

    /// <summary>The speed of the character's last movement, in units per second, but at least the walking speed.</summary>
    private float lastSpeed = WalkingSpeed;
    private bool mustTeleport;

    /// <summary>The character's position according to the last update.</summary>
    public Vector3 LastKnownPosition { get; private set; }

    /// <summary>Whether the character is still moving, according to the last update.</summary>
    public bool IsMoving => velocity != default && timeSinceUpdate < MaxPredictionTime;

    /// <summary>Whether the character is on the ground, according to its own client.</summary>
    public bool IsOnFeet { get; private set; } = true;

    /// <summary>Whether the character is still turning in the direction of the last update.</summary>
    public bool IsTurning => remainingTurnTime > 0;

    /// <summary>Whether the character was teleported in the last step, instead of moving there.</summary>
    public bool HasTeleported { get; private set; }

    /// <summary>Places the character, and discards all earlier updates.</summary>
    public void Begin(Vector3 startPosition)
    {
        LastKnownPosition = predictedPosition = startPosition;
        velocity = default;
        mustTeleport = false;
        remainingTurnTime = 0;
    }

    /// <summary>Corrects the predicted movement with an update.</summary>
    /// <param name="age">Seconds since the update was sent, or 0 if unknown.</param>
    public void ApplyUpdate(Vector3 position, Quaternion newRotation, Vector3 newVelocity, float age = 0)
    {
        if (!(position.Length() < MaxValidValue && newVelocity.Length() < MaxValidValue)) return;
        mustTeleport |= IsTeleport(position, newVelocity.Length());
        if (newVelocity != default) lastSpeed = MathF.Max(newVelocity.Length(), WalkingSpeed);
        LastKnownPosition = position;
        position += newVelocity * age;
        // If the character has changed direction, use the reported position, because the predicted one is wrong.
        var goesOn = Vector3.Dot(velocity, newVelocity) > SameDirection * velocity.Length() * newVelocity.Length();
        var isOnTheWay = IsMoving && goesOn && Vector3.Distance(position, predictedPosition) < lastSpeed * MaxTimingError;
        predictedPosition = isOnTheWay ? Vector3.Lerp(predictedPosition, position, CorrectionShare) : position;
        (rotation, velocity, timeSinceUpdate, remainingTurnTime) = (newRotation, newVelocity, 0, TurnTime);
    }

    /// <summary>Corrects the predicted movement of a character that moves in the direction it faces.</summary>
    /// <param name="verticalSpeed">Vertical speed while jumping or falling, in units per second.</param>
    public void ApplyUpdate(Vector3 position, float yaw, float speed, float verticalSpeed)
    {
        var (movement, newRotation) = (position - LastKnownPosition, Angle.YawToRotation(yaw));
        IsOnFeet = verticalSpeed is 0 or GroundedFallSpeed;
        var newVelocity = Vector3.Transform(Vector3.UnitZ, newRotation) * speed;
        var horizontalDistance = new Vector2(movement.X, movement.Z).Length();
        if (horizontalDistance > MinMovement && !IsTeleport(position, speed))
        {
            // Use the direction of the real movement, because the character may be sliding along a wall.
            var direction = new Vector3(movement.X, 0, movement.Z) / horizontalDistance;
            if (Angle.GetAngleBetween(rotation, newRotation) < MaxStraightTurn)
                newVelocity = direction * MathF.Max(Vector3.Dot(direction, newVelocity), 0);
            // Keep going up or down at the same angle, because stairs usually continue.
            if (IsOnFeet) newVelocity.Y = Math.Clamp(movement.Y / horizontalDistance, -1, 1) * newVelocity.Length();
        }
        ApplyUpdate(position, newRotation, newVelocity);
        // Jumps are too short for gradual corrections, so use the reported height at once.
        predictedPosition.Y = position.Y;
    }

    /// <summary>
    /// Returns whether the character must have been teleported, because the position is too far away for a single update.
    /// </summary>
    private bool IsTeleport(Vector3 position, float speed) =>
        Vector3.Distance(position, LastKnownPosition) > MathF.Max(lastSpeed, speed) * MaxPredictionTime;

    /// <summary>Returns the position at which to show the character next.</summary>
    /// <param name="shownPosition">The position at which it is shown now.</param>
    /// <param name="maxClimb">How far it may move up or down before the next update.</param>
    public Vector3 GetNextPosition(Vector3 shownPosition, float deltaSeconds, float maxClimb = float.PositiveInfinity)
    {
        if (IsMoving) predictedPosition += velocity * deltaSeconds;
        predictedPosition.Y = Math.Clamp(predictedPosition.Y, LastKnownPosition.Y - maxClimb, LastKnownPosition.Y + maxClimb);
        timeSinceUpdate += deltaSeconds;
        HasTeleported = mustTeleport;
        mustTeleport = false;
        if (HasTeleported) return predictedPosition;
        return Maths.MoveTowards(shownPosition,
            shownPosition + (predictedPosition - shownPosition) * MathF.Min(CatchUpRate * deltaSeconds, 1), 2 * lastSpeed * deltaSeconds);
    }

    /// <summary>
    /// Moves a character to its next position. Ignores obstacles on the ground, because the other client has already avoided them.
    /// </summary>
    /// <param name="verticalSpeed">Vertical speed while jumping or falling, in units per second.</param>
    public void Walk(CapsuleCharacter character, float verticalSpeed, float deltaSeconds)
    {
        var (transform, position) = (character.Transform, character.Transform.LocalPosition);
        var next = GetNextPosition(position, deltaSeconds, MaxClimb);
        if (HasTeleported || IsOnFeet) character.Teleport(transform.Parent?.ToWorld(next) ?? next);
        else character.Move(next - position + new Vector3(0, verticalSpeed * deltaSeconds, 0));
    }

    public Quaternion Turn(Quaternion shownRotation, float deltaSeconds)
    {
        var share = deltaSeconds < remainingTurnTime ? deltaSeconds / remainingTurnTime : 1;
        remainingTurnTime -= deltaSeconds;
        return Quaternion.Slerp(shownRotation, rotation, share);
    }
}
