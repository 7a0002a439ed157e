namespace Client;

/// <summary>Moves a fish. One client steers it, and the other clients follow the positions that they receive.</summary>
public abstract partial class FishBase
{
    private const float SyncInterval = 0.1f;

    /// <summary>How far ahead of its last report a fish's movement is predicted, in seconds.</summary>
    private const float MaxPredictionTime = 0.3f;

    private readonly RemoteMotion remoteMotion = new();
    private float _syncTimer = SyncInterval;

    /// <summary>Direction in which the fish is steered, with a length of 1, or zero if it has to stop.</summary>
    [NotASetting]
    public Vector2 moveDirection { get; private protected set; }

    [NotASetting]
    public bool turboIsOn { get; private set; }

    /// <summary>Whether the edge of the arena stopped the fish when it last moved.</summary>
    [NotASetting]
    public bool HasTouchEdge { get; set; }

    /// <summary>Whether the fish has moved since its position was last sent to the server.</summary>
    [NotASetting]
    public bool NeedSync { get; set; }

    private protected virtual bool CanTurbo => false;

    public void Turbo(bool isOn)
    {
        if (CanTurbo) turboIsOn = isOn;
    }

    private protected virtual void OnEnergyUseOut() { }

    private protected virtual void MoveByLocal()
    {
        if (moveDirection.LengthSquared() < 1e-10f) return;
        var deltaTime = World.Time.Delta;
        fishData.Direction = new Vector3(moveDirection, 0);
        if (trailGo.IsAlive()) trailGo.IsActive = true;
        fishData.CurrentSpeed = TryUseTurbo(deltaTime) ? fishData.TurboSpeed : fishData.MaxSpeed;
        Transform.Rotation = Angle.TurnTowards(Transform.Rotation, GetRotationTowards(moveDirection), fishData.TurnSpeed * deltaTime);
        var offset = fishData.Direction * (fishData.CurrentSpeed * (HasSpeedUpBuff ? speedUpFactor : 1) * deltaTime);
        HasTouchEdge = ClampPositionInGameRange(Transform.Position + offset, out var position);
        Transform.Position = position;
    }

    private protected virtual void MoveByNet()
    {
        Transform.Rotation = remoteMotion.Turn(Transform.Rotation, World.Time.Delta);
        ClampPositionInGameRange(remoteMotion.GetNextPosition(Transform.Position, World.Time.Delta), out var position);
        Transform.Position = position;
    }

    /// <summary>Starts to move the fish towards the position that another client has sent.</summary>
    private void FollowRemotePosition()
    {
        var age = (TimeUtil.GetServerTimeStampToMilliseconds() - fishData.SyncTimeStamp) / 1000f;
        var turned = fishData.Direction == default ? fishData.Rotation : GetRotationTowards(fishData.Direction.DropZ());
        // Without this limit, the predicted movement could take the fish out of the arena.
        ClampPositionInGameRange(fishData.Position + fishData.Direction * (fishData.CurrentSpeed * SyncInterval), out var next);
        remoteMotion.ApplyUpdate(
            fishData.Position, turned, (next - fishData.Position) / SyncInterval, Math.Clamp(age, 0, MaxPredictionTime));
    }

    /// <summary>
    /// Finds the nearest position at which the whole fish is inside the arena. Returns whether this differs from the given position.
    /// </summary>
    internal bool ClampPositionInGameRange(Vector3 position, out Vector3 newPosition)
    {
        var half = basicSize * fishData.FishScale * 0.5f;
        newPosition = new Vector3(
            Math.Clamp(position.X, half, subGame.GameWidth - half), Math.Clamp(position.Y, half, subGame.GameHeight - half), position.Z);
        return newPosition != position;
    }

    private static Quaternion Turned(float degreesAroundZ) => Angle.ToRotation(0, 0, degreesAroundZ);

    private static Quaternion GetRotationTowards(Vector2 direction) =>
        Turned(MathF.Atan2(direction.Y, direction.X) * Angle.ToDegrees + 180);

    private void Move()
    {
        if (!ControlBySelf())
        {
            MoveByNet();
            return;
        }
        MoveByLocal();
        SyncPosition();
    }

    /// <summary>Uses up energy while the fish swims faster. Returns false if the fish swims at normal speed.</summary>
    private bool TryUseTurbo(float deltaTime)
    {
        if (!turboIsOn || fishData.Energy <= 0) return false;
        fishData.Energy = Math.Clamp(fishData.Energy - subGame.EnergyConsumeSpeed * deltaTime, 0, subGame.EnergyCapacity);
        if (fishData.Energy == 0) OnEnergyUseOut();
        return true;
    }

    private void SyncPosition()
    {
        _syncTimer += World.Time.Delta;
        if (_syncTimer < SyncInterval) return;
        _syncTimer = 0;
        var (position, rotation) = (Transform.Position, Transform.Rotation);
        if (Util.Vector3Equals(position, fishData.Position, 3)
            && Util.Vector3Equals(Angle.ToAngles(rotation), Angle.ToAngles(fishData.Rotation), 3))
            return;
        (fishData.Position, fishData.Rotation, fishData.Direction) = (position, rotation, new Vector3(moveDirection, 0));
        fishData.SyncTimeStamp = TimeUtil.GetServerTimeStampToMilliseconds();
        NeedSync = true;
    }
}
