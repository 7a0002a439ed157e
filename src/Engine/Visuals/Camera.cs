using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>
/// A view of the world from the object's place along its forward axis. Points of the screen are those of
/// <see cref="Surface"/>, y from the bottom, also for a camera that draws into a picture.
/// </summary>
public sealed class Camera : Component
{
    public bool IsOrthographic { get; set; }

    /// <summary>The angle between the upper and the lower edge of a perspective view, in degrees.</summary>
    public float FieldOfView { get; set; } = 48;

    /// <summary>Half the height that an orthographic view shows.</summary>
    public float HalfHeight { get; set; } = 5;

    public float Near { get; set; } = 0.1f;

    public float Far { get; set; } = 300;

    /// <summary>What the camera draws.</summary>
    public LayerMask Layers { get; set; } = LayerMask.All;

    /// <summary>Cameras of higher order draw over lower ones.</summary>
    public int Order { get; set; }

    public CameraBackground Background { get; set; }

    public Color BackgroundColor { get; set; } = new(0.75f, 0.87f, 1);

    /// <summary>The picture that the camera draws each frame instead of the screen.</summary>
    [NotASetting]
    public CameraPicture? Target { get; set; }

    /// <summary>Width by height of the view.</summary>
    public float Aspect => Target is { } target ? (float)target.Width / target.Height : World.Surface.Width / World.Surface.Height;

    /// <summary>Takes points of the world to the camera's own space: x right, y up, z forward.</summary>
    public Matrix4x4 View => Matrix4x4.Invert(Place, out var view) ? view : Matrix4x4.Identity;

    /// <summary>Takes points of the camera's space to the picture: -1 to 1 from left to right, bottom to top, near to far.</summary>
    public Matrix4x4 Projection => GetProjection(Aspect);

    /// <summary>
    /// Where a point of the world lies on the screen; z is how far it lies in front of the camera, negative behind it.
    /// </summary>
    public Vector3 ToSurface(Vector3 point)
    {
        var share = ToShare(point);
        return new Vector3(share.X * World.Surface.Width, share.Y * World.Surface.Height, share.Z);
    }

    /// <summary>Like <see cref="ToSurface"/>, as a share of the view: 0 to 1 from left to right and from bottom to top.</summary>
    public Vector3 ToShare(Vector3 point)
    {
        var seen = Vector3.Transform(point, View);
        var half = HalfHeightAt(seen.Z);
        // A point in the camera's own plane lies nowhere on the picture; the middle is as good as any.
        if (half == 0) return new Vector3(0.5f, 0.5f, seen.Z);
        return new Vector3(0.5f + seen.X / (2 * half * Aspect), 0.5f + seen.Y / (2 * half), seen.Z);
    }

    /// <summary>The point of the world under a point of the screen, at a distance in front of the camera's plane.</summary>
    public Vector3 ToWorld(Vector2 surfacePoint, float distance) => Vector3.Transform(Inside(surfacePoint, distance), Place);

    /// <summary>The ray from the camera through a point of the screen.</summary>
    public Ray RayThrough(Vector2 surfacePoint)
    {
        var origin = ToWorld(surfacePoint, IsOrthographic ? 0 : Near);
        return new Ray(origin, IsOrthographic ? Transform.Forward : Vector3.Normalize(origin - Transform.Position));
    }

    public bool IsInFront(Vector3 point) => Vector3.Dot(point - Transform.Position, Transform.Forward) > 0;

    /// <summary>Whether a point lies inside the picture, between the near and the far end of the view.</summary>
    public bool Sees(Vector3 point)
    {
        var share = ToShare(point);
        return share.Z >= Near && share.Z <= Far && share is { X: >= 0 and <= 1, Y: >= 0 and <= 1 };
    }

    /// <summary>
    /// Draws what the camera sees into a picture, inside this call, also while the camera or its object is switched off.
    /// Without a window the picture shows the background colour.
    /// </summary>
    /// <param name="over">Draw over what the picture shows already, as a second camera does.</param>
    public void DrawInto(CameraPicture picture, bool over = false)
    {
        if (World.Visuals.Painter is { } painter)
        {
            painter.Paint(this, picture, over);
            return;
        }
        if (over && picture.Image is not null) return;
        using var surface = SKSurface.Create(new SKImageInfo(picture.Width, picture.Height, SKColorType.Rgba8888));
        var color = BackgroundColor;
        surface.Canvas.Clear(new SKColorF(color.R, color.G, color.B, color.A));
        picture.Image = surface.Snapshot();
    }

    internal Matrix4x4 GetProjection(float aspect)
    {
        var depth = Far - Near;
        if (IsOrthographic)
        {
            return new Matrix4x4(
                1 / (HalfHeight * aspect), 0, 0, 0,
                0, 1 / HalfHeight, 0, 0,
                0, 0, 2 / depth, 0,
                0, 0, -(Far + Near) / depth, 1);
        }
        var scale = 1 / HalfHeightAt(1);
        return new Matrix4x4(
            scale / aspect, 0, 0, 0,
            0, scale, 0, 0,
            0, 0, (Far + Near) / depth, 1,
            0, 0, -2 * Far * Near / depth, 0);
    }

    protected override void OnEnable() => World.Visuals.Add(this);

    protected override void OnDisable() => World.Visuals.Remove(this);

    /// <summary>The camera's pose; a scale on its object or above doesn't change what it sees.</summary>
    private Matrix4x4 Place
    {
        get
        {
            var place = Matrix4x4.CreateFromQuaternion(Transform.Rotation);
            place.Translation = Transform.Position;
            return place;
        }
    }

    private float HalfHeightAt(float distance) =>
        IsOrthographic ? HalfHeight : MathF.Abs(distance) * MathF.Tan(FieldOfView * MathF.PI / 360);

    private Vector3 Inside(Vector2 surfacePoint, float distance)
    {
        var half = HalfHeightAt(distance);
        var share = surfacePoint / World.Surface.Size * 2 - Vector2.One;
        return new Vector3(share.X * half * Aspect, share.Y * half, distance);
    }
}
