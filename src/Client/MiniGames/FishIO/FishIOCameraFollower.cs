namespace Client;

/// <summary>Carries the camera after a fish, and keeps it from looking far past the arena's edges.</summary>
public sealed class FishIOCameraFollower : Component
{
    private const float SmoothTime = 0.03f;

    /// <summary>Above the water there is something to see.</summary>
    private const float RoomAbove = 15;

    /// <summary>How far the camera looks past the sides, in units, so that a fish at the edge is seen with its name and its spear.</summary>
    private const float RoomBeside = 10;

    private Vector3 velocity;
    private float gameWidth;
    private float gameHeight;

    /// <summary>Whom it follows.</summary>
    [NotASetting]
    public SceneObject? reference { get; set; }

    public void SetGameInfo(float width, float height) => (gameWidth, gameHeight) = (width, height);

    /// <summary>The window may have got another shape since the last time.</summary>
    public Vector3 ClampViewInGameRange(float x, float y, float z)
    {
        if (World.Visuals.Main is not { } camera) return new(x, y, z);
        var halfHeight = camera.HalfHeightAt(MathF.Abs(camera.Transform.Position.Z));
        var halfWidth = halfHeight * camera.Aspect;
        return new(
            Clamp(x, halfWidth - RoomBeside, gameWidth - halfWidth + RoomBeside),
            Clamp(y, halfHeight, gameHeight - halfHeight + RoomAbove), z);
    }

    protected override void OnStep()
    {
        if (!reference.IsAlive()) return;
        var place = Maths.SmoothDamp(Transform.Position, reference.Transform.Position, ref velocity, SmoothTime, World.Time.Delta);
        Transform.Position = ClampViewInGameRange(place.X, place.Y, place.Z);
    }

    /// <summary>A window wider than the arena shows its middle.</summary>
    private static float Clamp(float value, float least, float most) => least > most ? (least + most) / 2 : Math.Clamp(value, least, most);
}
