using System.Numerics;

namespace Engine;

/// <summary>
/// Looks along its object's forward axis and draws what it sees: on the screen, or into a picture. Points of the screen
/// are in surface units, y from the bottom.
/// </summary>
public sealed class Camera : Component
{
    /// <summary>The upright angle of view in degrees.</summary>
    public float FieldOfView { get; set; } = 55;

    /// <summary>Draws without perspective; half the height that it sees. 0 for perspective.</summary>
    public float HalfHeight { get; set; }

    public float Near { get; set; } = 0.1f;

    public float Far { get; set; } = 400;

    public LayerMask Layers { get; set; } = new LayerMask(uint.MaxValue & ~(1u << Layer.UI.Index));

    /// <summary>Higher ones draw over lower ones.</summary>
    public int Depth { get; set; }

    /// <summary>Draws over what is there instead of a sky.</summary>
    public bool IsOverlay { get; set; }

    /// <summary>A single colour behind everything instead of the sky.</summary>
    public Color Background { get; set; } = Color.Clear;

    /// <summary>The camera that "the camera" means.</summary>
    public bool IsMain { get; set; } = true;

    /// <summary>Draws here instead of on the screen.</summary>
    [NotASetting]
    public CameraPicture? Target { get; set; }

    public bool IsOrthographic => HalfHeight > 0;

    public Vector2 ScreenSize => Target is { } target ? new Vector2(target.Width, target.Height) : World.Surface.Size;

    public float Aspect => ScreenSize.X / ScreenSize.Y;

    /// <summary>Takes points of the world to the camera's own space, z forward.</summary>
    public Matrix4x4 View
    {
        get
        {
            var back = Quaternion.Inverse(Transform.Rotation);
            return Matrix4x4.CreateTranslation(-Transform.Position) * Matrix4x4.CreateFromQuaternion(back);
        }
    }

    /// <summary>Takes the camera's space to the screen, all of it from -1 to 1. This is where z forward meets GL.</summary>
    public Matrix4x4 Projection
    {
        get
        {
            var depth = Far - Near;
            if (IsOrthographic)
            {
                return new Matrix4x4(
                    1 / (HalfHeight * Aspect), 0, 0, 0,
                    0, 1 / HalfHeight, 0, 0,
                    0, 0, 2 / depth, 0,
                    0, 0, -(Far + Near) / depth, 1);
            }
            var height = 1 / MathF.Tan(FieldOfView / 2 * Angle.ToRadians);
            return new Matrix4x4(
                height / Aspect, 0, 0, 0,
                0, height, 0, 0,
                0, 0, (Far + Near) / depth, 1,
                0, 0, -2 * Far * Near / depth, 0);
        }
    }

    /// <summary>Where a point of the world is seen; z is its distance along the view, negative behind the camera.</summary>
    public Vector3 ToScreen(Vector3 point)
    {
        var seen = Vector3.Transform(point, View);
        var clip = Vector4.Transform(new Vector4(seen, 1), Projection);
        var w = IsOrthographic ? 1 : MathF.Abs(clip.W) < 1e-6f ? 1e-6f : MathF.Abs(clip.W);
        return new Vector3((clip.X / w + 1) / 2 * ScreenSize.X, (clip.Y / w + 1) / 2 * ScreenSize.Y, seen.Z);
    }

    /// <summary>Whether a point of the world lies within the picture, in front of the camera.</summary>
    public bool Sees(Vector3 point)
    {
        var seen = ToScreen(point);
        return seen.Z > 0 && seen.X >= 0 && seen.Y >= 0 && seen.X <= ScreenSize.X && seen.Y <= ScreenSize.Y;
    }

    /// <summary>The point of the world that is seen at a place of the screen, at a distance along the view.</summary>
    public Vector3 ToWorld(Vector2 screen, float distance)
    {
        var at = screen / ScreenSize * 2 - Vector2.One;
        var height = IsOrthographic ? HalfHeight : MathF.Tan(FieldOfView / 2 * Angle.ToRadians) * distance;
        return Transform.Position + Vector3.Transform(new Vector3(at.X * height * Aspect, at.Y * height, distance), Transform.Rotation);
    }

    /// <summary>The line of sight through a place of the screen.</summary>
    public (Vector3 Origin, Vector3 Direction) RayThrough(Vector2 screen)
    {
        var origin = ToWorld(screen, Near);
        return (origin, Maths.Normalize(ToWorld(screen, Far) - origin));
    }

    /// <summary>Draws now, in the middle of a frame, into the target; nothing happens without a window.</summary>
    public void Draw() => World.Visuals.Drawer?.Invoke(this);

    protected override void OnEnable()
    {
        var cameras = World.Visuals.Cameras;
        var place = cameras.FindIndex(other => other.Depth > Depth);
        cameras.Insert(place < 0 ? cameras.Count : place, this);
    }

    protected override void OnDisable() => World.Visuals.Cameras.Remove(this);
}
