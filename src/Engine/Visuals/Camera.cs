using System.Numerics;

namespace Engine;

/// <summary>
/// Draws what is in front of its object, on the screen or into a picture. Screen positions are in surface units, with y pointing up.
/// </summary>
public sealed class Camera : Component
{
    /// <summary>The vertical field of view in degrees. In an unusually tall window, the camera sees more.</summary>
    public float FieldOfView { get; set; } = 48;

    /// <summary>Half the height of the view of a camera without perspective, in units. If it is 0, the camera has perspective.</summary>
    public float HalfHeight { get; set; }

    /// <summary>How far the picture is rotated, in degrees. At 90, the upper end of the scene points to the right.</summary>
    public float Roll { get; set; }

    public float Near { get; set; } = 0.1f;

    public float Far { get; set; } = 400;

    /// <summary>The layers whose objects the camera draws.</summary>
    public LayerMask Layers { get; set; } = new LayerMask(uint.MaxValue & ~(1u << Layer.UI.Index));

    /// <summary>The drawing order. Cameras with higher numbers draw over those with lower ones.</summary>
    public int Depth { get; set; }

    /// <summary>Whether the camera draws over the pictures of other cameras, without a sky or a background of its own.</summary>
    public bool IsOverlay { get; set; }

    /// <summary>Whether the sky is visible behind everything, instead of the <see cref="Background"/> colour.</summary>
    public bool HasSky { get; set; } = true;

    /// <summary>The colour behind everything if there is no sky. It can be transparent.</summary>
    public Color Background { get; set; } = Color.Clear;

    /// <summary>Whether this is the main camera, which shows the world to the player.</summary>
    public bool IsMain { get; set; } = true;

    /// <summary>The person or object that must stay visible. Anyone or anything that hides it from the camera is faded out.</summary>
    [NotASetting]
    public SceneObject? Subject { get; set; }

    /// <summary>The vehicle in which the <see cref="Subject"/> rides. The vehicle and its other passengers are never faded out.</summary>
    [NotASetting]
    public SceneObject? Carrier { get; set; }

    public CameraObstacles? Obstacles => Subject is { IsAlive: true } subject ? new CameraObstacles(this, subject) : null;

    /// <summary>The picture into which the camera draws, or null for the screen.</summary>
    [NotASetting]
    public CameraPicture? Target { get; set; }

    /// <summary>The camera's rotation in the world, including its <see cref="Roll"/>.</summary>
    internal Quaternion Turn =>
        Roll == 0 ? Transform.Rotation : Transform.Rotation * Quaternion.CreateFromAxisAngle(Vector3.UnitZ, Roll * Angle.ToRadians);

    public bool IsOrthographic => HalfHeight > 0;

    public Vector2 ScreenSize => Target is { } target ? new Vector2(target.Width, target.Height) : World.Surface.Size;

    /// <summary>The width of the view divided by its height.</summary>
    public float Aspect => ScreenSize.X / ScreenSize.Y;

    /// <summary>The matrix that converts world coordinates to those of the camera, where x points right, y up and z forward.</summary>
    public Matrix4x4 View => Matrix4x4.Invert(Place, out var view) ? view : Matrix4x4.Identity;

    /// <summary>
    /// The matrix that converts the camera's coordinates to positions in the picture, which are from -1 to 1 on each axis.
    /// </summary>
    public Matrix4x4 Projection
    {
        get
        {
            var depth = Far - Near;
            var scale = 1 / GetHalfHeightAt(1);
            if (IsOrthographic)
            {
                return new Matrix4x4(
                    scale / Aspect, 0, 0, 0,
                    0, scale, 0, 0,
                    0, 0, 2 / depth, 0,
                    0, 0, -(Far + Near) / depth, 1);
            }
            return new Matrix4x4(
                scale / Aspect, 0, 0, 0,
                0, scale, 0, 0,
                0, 0, (Far + Near) / depth, 1,
                0, 0, -2 * Far * Near / depth, 0);
        }
    }

    /// <summary>
    /// Converts a point in the world to a position on the screen. Z is the distance in front of the camera, and is negative for points
    /// behind it.
    /// </summary>
    public Vector3 ToScreen(Vector3 point)
    {
        var seen = Vector3.Transform(point, View);
        // Avoid a division by zero for a point directly beside the camera, which isn't visible anyway.
        var half = MathF.Max(GetHalfHeightAt(MathF.Abs(seen.Z)), 1e-6f);
        var share = new Vector2(seen.X / (half * Aspect), seen.Y / half);
        return new Vector3((share + Vector2.One) / 2 * ScreenSize, seen.Z);
    }

    /// <summary>Returns whether a point in the world is within the camera's view, ignoring obstacles.</summary>
    public bool IsInView(Vector3 point)
    {
        var seen = ToScreen(point);
        return seen.Z > 0 && seen.X >= 0 && seen.Y >= 0 && seen.X <= ScreenSize.X && seen.Y <= ScreenSize.Y;
    }

    public bool IsPointInFront(Vector3 point) => Vector3.Dot(point - Transform.Position, Transform.Forward) > 0;

    /// <summary>Returns the point in the world that is at a position on the screen.</summary>
    /// <param name="distance">The distance from the camera, in the viewing direction.</param>
    public Vector3 ToWorld(Vector2 screenPoint, float distance)
    {
        var at = screenPoint / ScreenSize * 2 - Vector2.One;
        var half = GetHalfHeightAt(distance);
        return Vector3.Transform(new Vector3(at.X * half * Aspect, at.Y * half, distance), Place);
    }

    /// <summary>Returns the ray from the camera through a position on the screen.</summary>
    public (Vector3 Origin, Vector3 Direction) GetRayThrough(Vector2 screenPoint)
    {
        var origin = ToWorld(screenPoint, Near);
        return (origin, Maths.Normalize(ToWorld(screenPoint, Far) - origin));
    }

    /// <summary>Returns half the height of the camera's view at a certain distance.</summary>
    public float GetHalfHeightAt(float distance) =>
        IsOrthographic ? HalfHeight : distance * MathF.Tan(FieldOfView / 2 * Angle.ToRadians) * ViewEnlargement;

    /// <summary>Returns the <see cref="FieldOfView"/> at which the camera sees a certain height.</summary>
    /// <param name="halfHeightPerDistance">Half the height, divided by its distance from the camera.</param>
    public float GetFieldOfView(float halfHeightPerDistance) => 2 * MathF.Atan(halfHeightPerDistance / ViewEnlargement) * Angle.ToDegrees;

    /// <summary>
    /// Draws a picture immediately, even if the camera is disabled. If the game runs without a window, the picture contains only the
    /// background colour.
    /// </summary>
    public void Draw()
    {
        if (World.Visuals.DrawCamera is { } drawer) drawer(this);
        else if (!IsOverlay) Target?.Fill(Background);
    }

    protected override void OnEnable() => World.Visuals.Add(this);

    protected override void OnDisable() => World.Visuals.Remove(this);

    /// <summary>The camera's position and rotation, without the scale of its object.</summary>
    private Matrix4x4 Place
    {
        get
        {
            var place = Matrix4x4.CreateFromQuaternion(Turn);
            place.Translation = Transform.Position;
            return place;
        }
    }

    /// <summary>
    /// The factor by which the camera sees more in an unusually tall window. Otherwise, it would see too little at the sides.
    /// </summary>
    private float ViewEnlargement => Target is null ? MathF.Sqrt(World.Surface.Growth) : 1;
}
