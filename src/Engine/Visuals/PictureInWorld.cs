using System.Numerics;

namespace Engine;

/// <summary>The base class of sprites and text in the world. It shows a flat picture at the position of its object.</summary>
public abstract class PictureInWorld : FlatVisual
{
    public Color Color { get; set; } = Color.White;

    /// <summary>Whether the picture always faces the camera.</summary>
    public bool IsBillboard { get; set; }

    /// <summary>The height in the world above which the picture is cut off, in units.</summary>
    [NotASetting]
    public float Ceiling { get; set; } = float.PositiveInfinity;

    /// <summary>The picture that is currently being shown, or null if there is none.</summary>
    private protected abstract Sprite? CurrentSprite { get; }

    /// <summary>The number of pixels of the picture per unit in the world.</summary>
    private protected abstract float PixelsPerUnit { get; }

    internal override (Vector3 Center, float Radius) Bounds
    {
        get
        {
            if (CurrentSprite is not { } sprite) return (Transform.Position, 0);
            var scale = Transform.Scale;
            return (Transform.Position, new Vector2(sprite.Width, sprite.Height).Length() / PixelsPerUnit * MathF.Max(scale.X, scale.Y));
        }
    }

    internal override void AddQuads(QuadList quads, in Viewpoint view)
    {
        if (CurrentSprite is not { } sprite || Color.A <= 0) return;
        var (center, right, up) = GetPlacement(sprite, view);
        // The part of the picture that is above the ceiling, as a fraction of its height.
        var cut = up.Y > 0 && center.Y + up.Y / 2 > Ceiling ? (center.Y + up.Y / 2 - Ceiling) / up.Y : 0;
        if (cut < 1)
            quads.Add(sprite, center - up * (cut / 2), right / 2, up * ((1 - cut) / 2), new Vector4(0, cut, 1, 1),
                QuadList.PackColor(Color));
    }

    /// <summary>
    /// Returns the centre and half the size of the picture on a camera's screen, or null if the picture is invisible or behind the camera.
    /// </summary>
    internal (Vector2 Middle, Vector2 Half)? GetScreenArea(Camera camera)
    {
        if (CurrentSprite is not { } sprite || Color.A <= 0) return null;
        var (center, right, up) = GetPlacement(sprite, Viewpoint.FromCamera(camera));
        var (low, high) = (new Vector2(float.PositiveInfinity), new Vector2(float.NegativeInfinity));
        foreach (var corner in (ReadOnlySpan<Vector3>)[right + up, right - up, up - right, -right - up])
        {
            var seen = camera.ToScreen(center + corner / 2);
            if (seen.Z <= 0) return null;
            var place = new Vector2(seen.X, seen.Y);
            (low, high) = (Vector2.Min(low, place), Vector2.Max(high, place));
        }
        return ((low + high) / 2, (high - low) / 2);
    }

    /// <summary>Returns the picture's centre in the world, and vectors along its full width and height.</summary>
    private (Vector3 Center, Vector3 Right, Vector3 Up) GetPlacement(Sprite sprite, in Viewpoint view)
    {
        ref readonly var matrix = ref Transform.Matrix;
        var right = new Vector3(matrix.M11, matrix.M12, matrix.M13);
        var up = new Vector3(matrix.M21, matrix.M22, matrix.M23);
        if (IsBillboard) (right, up) = (view.Right * right.Length(), view.Up * up.Length());
        right *= sprite.Width / PixelsPerUnit;
        up *= sprite.Height / PixelsPerUnit;
        return (matrix.Translation + right * (0.5f - sprite.Pivot.X) + up * (0.5f - sprite.Pivot.Y), right, up);
    }
}
