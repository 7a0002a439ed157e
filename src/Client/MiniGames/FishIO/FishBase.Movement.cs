namespace Client;

/// <summary>How a fish gets along: where its client wants it to, or where the others' news lead it.</summary>
public abstract partial class FishBase
{
    private const float SyncInterval = 0.1f;

    /// <summary>One aims at a fish where it is by now: its news are moved on by so much, at most.</summary>
    private const float LongestWay = 0.3f;

    private readonly RemoteMotion pursuit = new();
    private float _syncTimer = SyncInterval;

    /// <summary>Where the fish is steered to, of length 1; zero to stand still.</summary>
    [NotASetting]
    public Vector2 moveDirection { get; private protected set; }

    [NotASetting]
    public bool turboIsOn { get; private set; }

    /// <summary>The border has stopped the last step.</summary>
    [NotASetting]
    public bool HasTouchEdge { get; set; }

    /// <summary>The fish has moved since the server was last told.</summary>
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
        var step = World.Time.Delta;
        fishData.Direction = new Vector3(moveDirection, 0);
        if (trailGo.IsAlive()) trailGo.IsActive = true;
        fishData.CurrentSpeed = UseTurbo(step) ? fishData.TurboSpeed : fishData.MaxSpeed;
        Transform.Rotation = Angle.TurnTowards(Transform.Rotation, Toward(moveDirection), fishData.TurnSpeed * step);
        var way = fishData.Direction * (fishData.CurrentSpeed * (HasSpeedUpBuff ? speedUpFactor : 1) * step);
        HasTouchEdge = ClampPositionInGameRange(Transform.Position + way, out var place);
        Transform.Position = place;
    }

    private protected virtual void MoveByNet()
    {
        Transform.Rotation = pursuit.Turn(Transform.Rotation, World.Time.Delta);
        ClampPositionInGameRange(pursuit.Move(Transform.Position, World.Time.Delta), out var place);
        Transform.Position = place;
    }

    /// <summary>Takes where another client has moved the fish.</summary>
    private void Hear()
    {
        var age = (TimeUtil.GetServerTimeStampToMilliseconds() - fishData.SyncTimeStamp) / 1000f;
        var turned = fishData.Direction == default ? fishData.Rotation : Toward(fishData.Direction.Flat());
        // At the border it gets on along it alone.
        ClampPositionInGameRange(fishData.Position + fishData.Direction * (fishData.CurrentSpeed * SyncInterval), out var next);
        pursuit.Hear(fishData.Position, turned, (next - fishData.Position) / SyncInterval, Math.Clamp(age, 0, LongestWay));
    }

    /// <summary>Keeps all of the fish within the arena.</summary>
    /// <returns>Whether the position had to change for that.</returns>
    internal bool ClampPositionInGameRange(Vector3 position, out Vector3 newPosition)
    {
        var half = basicSize * fishData.FishScale * 0.5f;
        newPosition = new Vector3(
            Math.Clamp(position.X, half, subGame.GameWidth - half), Math.Clamp(position.Y, half, subGame.GameHeight - half), position.Z);
        return newPosition != position;
    }

    private static Quaternion Turned(float degrees) => Angle.ToRotation(0, 0, degrees);

    private static Quaternion Toward(Vector2 way) => Turned(MathF.Atan2(way.Y, way.X) * Angle.ToDegrees + 180);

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

    /// <summary>Spends energy while the fish hurries; false when it can't, or doesn't.</summary>
    private bool UseTurbo(float step)
    {
        if (!turboIsOn || fishData.Energy <= 0) return false;
        fishData.Energy = Math.Clamp(fishData.Energy - subGame.EnergyConsumeSpeed * step, 0, subGame.EnergyCapacity);
        if (fishData.Energy == 0) OnEnergyUseOut();
        return true;
    }

    private void SyncPosition()
    {
        _syncTimer += World.Time.Delta;
        if (_syncTimer < SyncInterval) return;
        _syncTimer = 0;
        var (position, rotation) = (Transform.Position, Transform.Rotation);
        if (Util.Vector3Equals(position, fishData.Position, 3) && Util.Vector3Equals(Angle.Of(rotation), Angle.Of(fishData.Rotation), 3))
            return;
        (fishData.Position, fishData.Rotation, fishData.Direction) = (position, rotation, new Vector3(moveDirection, 0));
        fishData.SyncTimeStamp = TimeUtil.GetServerTimeStampToMilliseconds();
        NeedSync = true;
    }
}
