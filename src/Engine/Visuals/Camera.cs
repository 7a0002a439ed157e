using System.Numerics;

namespace Engine;

/// <summary>
/// Looks along its object's forward axis and draws what it sees: on the screen, or into a picture. Points of the screen
/// are in surface units, y from the bottom.
/// </summary>
public sealed class Camera : Component
{
    /// <summary>The upright angle of view in degrees. On a surface that is higher than usual the camera sees more than that.</summary>
    public float FieldOfView { get; set; } = 48;

    /// <summary>Draws without perspective; half the height that it sees. 0 for perspective.</summary>
    public float HalfHeight { get; set; }

    /// <summary>How far the picture is turned about the line of sight, in degrees: at 90 what was up points to the right.</summary>
    public float Roll { get; set; }

    public float Near { get; set; } = 0.1f;

    public float Far { get; set; } = 400;

    /// <summary>What the camera draws.</summary>
    public LayerMask Layers { get; set; } = new LayerMask(uint.MaxValue & ~(1u << Layer.UI.Index));

    /// <summary>Higher ones draw over lower ones.</summary>
    public int Depth { get; set; }

    /// <summary>Draws over what is there instead of a sky.</summary>
    public bool IsOverlay { get; set; }

    /// <summary>The scene's sky behind everything; else <see cref="Background"/>, which may be clear.</summary>
    public bool HasSky { get; set; } = true;

    /// <summary>A single colour behind everything instead of the sky.</summary>
    public Color Background { get; set; } = Color.Clear;

    /// <summary>The camera that "the camera" means.</summary>
    public bool IsMain { get; set; } = true;

    /// <summary>Somebody who has to stay in sight: what comes between them and the camera makes way.</summary>
    [NotASetting]
    public SceneObject? Subject { get; set; }

    /// <summary>What carries <see cref="Subject"/>. It never makes way, nor does anybody who rides along.</summary>
    [NotASetting]
    public SceneObject? Carrier { get; set; }

    public CameraObstacles? Sight => Subject is { IsAlive: true } subject ? new CameraObstacles(this, subject) : null;

    /// <summary>Draws here instead of on the screen.</summary>
    [NotASetting]
    public CameraPicture? Target { get; set; }

    /// <summary>How the picture lies in the world.</summary>
    internal Quaternion Turn =>
        Roll == 0 ? Transform.Rotation : Transform.Rotation * Quaternion.CreateFromAxisAngle(Vector3.UnitZ, Roll * Angle.ToRadians);

    public bool IsOrthographic => HalfHeight > 0;

    public Vector2 ScreenSize => Target is { } target ? new Vector2(target.Width, target.Height) : World.Surface.Size;

    /// <summary>Width by height of the view.</summary>
    public float Aspect => ScreenSize.X / ScreenSize.Y;

    /// <summary>Takes points of the world to the camera's own space: x right, y up, z forward.</summary>
    public Matrix4x4 View => Matrix4x4.Invert(Place, out var view) ? view : Matrix4x4.Identity;

    /// <summary>Takes points of the camera's space to the picture: -1 to 1 from left to right, bottom to top, near to far.</summary>
    public Matrix4x4 Projection
    {
        get
        {
            var depth = Far - Near;
            var scale = 1 / HalfHeightAt(1);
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

    /// <summary>Where a point of the world is seen; z is its distance along the view, negative behind the camera.</summary>
    public Vector3 ToScreen(Vector3 point)
    {
        var seen = Vector3.Transform(point, View);
        // A point in the camera's own plane lies nowhere on the picture; far outside is as good as any.
        var half = MathF.Max(HalfHeightAt(MathF.Abs(seen.Z)), 1e-6f);
        var share = new Vector2(seen.X / (half * Aspect), seen.Y / half);
        return new Vector3((share + Vector2.One) / 2 * ScreenSize, seen.Z);
    }

    /// <summary>Whether a point of the world lies within the picture, in front of the camera.</summary>
    public bool Sees(Vector3 point)
    {
        var seen = ToScreen(point);
        return seen.Z > 0 && seen.X >= 0 && seen.Y >= 0 && seen.X <= ScreenSize.X && seen.Y <= ScreenSize.Y;
    }

    public bool IsInFront(Vector3 point) => Vector3.Dot(point - Transform.Position, Transform.Forward) > 0;

    /// <summary>The point of the world that is seen at a place of the screen, at a distance along the view.</summary>
    public Vector3 ToWorld(Vector2 screen, float distance)
    {
        var at = screen / ScreenSize * 2 - Vector2.One;
        var half = HalfHeightAt(distance);
        return Vector3.Transform(new Vector3(at.X * half * Aspect, at.Y * half, distance), Place);
    }

    /// <summary>The line of sight through a place of the screen.</summary>
    public (Vector3 Origin, Vector3 Direction) RayThrough(Vector2 screen)
    {
        var origin = ToWorld(screen, Near);
        return (origin, Maths.Normalize(ToWorld(screen, Far) - origin));
    }

    /// <summary>Half of what is seen from top to bottom at a distance along the view.</summary>
    public float HalfHeightAt(float distance) =>
        IsOrthographic ? HalfHeight : distance * MathF.Tan(FieldOfView / 2 * Angle.ToRadians) * Widening;

    /// <summary>The <see cref="FieldOfView"/> with which so much is seen from the middle to the top, as a share of the distance.</summary>
    public float ViewOf(float halfHeight) => 2 * MathF.Atan(halfHeight / Widening) * Angle.ToDegrees;

    /// <summary>
    /// Draws now, in the middle of a frame, into the target; also while the camera or its object is switched off. Without
    /// a window the picture shows the background alone.
    /// </summary>
    public void Draw()
    {
        if (World.Visuals.Drawer is { } drawer) drawer(this);
        else if (!IsOverlay) Target?.Fill(Background);
    }

    protected override void OnEnable() => World.Visuals.Add(this);

    protected override void OnDisable() => World.Visuals.Remove(this);

    /// <summary>The camera's pose; a scale on its object or above doesn't change what it sees.</summary>
    private Matrix4x4 Place
    {
        get
        {
            var place = Matrix4x4.CreateFromQuaternion(Turn);
            place.Translation = Transform.Position;
            return place;
        }
    }

    /// <summary>More is seen above and below, and somewhat less to the sides, or people would be tiny.</summary>
    private float Widening => Target is null ? MathF.Sqrt(World.Surface.Growth) : 1;
}
