namespace Client;

/// <summary>Makes the camera follow a fish, and limits how far it can look past the edges of the arena.</summary>
public sealed class FishIOCameraFollower : Component
{
    private const float SmoothTime = 0.03f;

    /// <summary>How far the camera can look past the upper edge of the arena, in world units.</summary>
    private const float RoomAbove = 15;

    /// <summary>
    /// How far the camera can look past the sides of the arena, in world units. Otherwise, the names of fish at the edge would be cut off.
    /// </summary>
    private const float RoomBeside = 10;

    private Vector3 velocity;
    private float gameWidth;
    private float gameHeight;

    /// <summary>The fish that the camera follows.</summary>
    [NotASetting]
    public SceneObject? reference { get; set; }

    public void SetGameInfo(float arenaWidth, float arenaHeight) => (gameWidth, gameHeight) = (arenaWidth, arenaHeight);

    /// <summary>Returns the nearest position at which the camera doesn't look too far past the edges of the arena.</summary>
    public Vector3 ClampViewInGameRange(float x, float y, float z)
    {
        if (World.Visuals.MainCamera is not { } camera) return new(x, y, z);
        var halfHeight = camera.GetHalfHeightAt(MathF.Abs(camera.Transform.Position.Z));
        var halfWidth = halfHeight * camera.Aspect;
        return new(
            ClampOrCenter(x, halfWidth - RoomBeside, gameWidth - halfWidth + RoomBeside),
            ClampOrCenter(y, halfHeight, gameHeight - halfHeight + RoomAbove), z);
    }

    protected override void OnStep()
    {
        if (!reference.IsAlive()) return;
        var position = Maths.SmoothDamp(Transform.Position, reference.Transform.Position, ref velocity, SmoothTime, World.Time.Delta);
        Transform.Position = ClampViewInGameRange(position.X, position.Y, position.Z);
    }

    /// <summary>Limits a camera coordinate to a range, or returns the middle if the view is larger than the arena.</summary>
    private static float ClampOrCenter(float value, float min, float max) => min > max ? (min + max) / 2 : Math.Clamp(value, min, max);
}
