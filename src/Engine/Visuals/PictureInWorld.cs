using System.Numerics;

namespace Engine;

/// <summary>A flat picture in the object's place, as sprites and texts share it.</summary>
public abstract class PictureInWorld : FlatVisual
{
    public Color Color { get; set; } = Color.White;

    /// <summary>Always turned toward the camera.</summary>
    public bool IsBillboard { get; set; }

    /// <summary>Nothing of the picture is seen above this height in the world.</summary>
    [NotASetting]
    public float Ceiling { get; set; } = float.PositiveInfinity;

    /// <summary>What is shown now.</summary>
    private protected abstract Sprite? Shown { get; }

    /// <summary>Pixels of the picture for one unit of the world.</summary>
    private protected abstract float Density { get; }

    internal override (Vector3 Center, float Radius) Bounds
    {
        get
        {
            if (Shown is not { } sprite) return (Transform.Position, 0);
            var scale = Transform.Scale;
            return (Transform.Position, new Vector2(sprite.Width, sprite.Height).Length() / Density * MathF.Max(scale.X, scale.Y));
        }
    }

    internal override void Write(QuadList quads, in Viewpoint view)
    {
        if (Shown is not { } sprite || Color.A <= 0) return;
        var (center, right, up) = Lay(sprite, view);
        // The picture's share that stands out above the ceiling.
        var cut = up.Y > 0 && center.Y + up.Y / 2 > Ceiling ? (center.Y + up.Y / 2 - Ceiling) / up.Y : 0;
        if (cut < 1)
            quads.Add(sprite, center - up * (cut / 2), right / 2, up * ((1 - cut) / 2), new Vector4(0, cut, 1, 1), QuadList.Pack(Color));
    }

    /// <summary>Where a camera sees it, upright as the screen: the middle and the way to the corner. None behind the camera.</summary>
    internal (Vector2 Middle, Vector2 Half)? SeenBy(Camera camera)
    {
        if (Shown is not { } sprite || Color.A <= 0) return null;
        var (center, right, up) = Lay(sprite, Viewpoint.Of(camera));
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

    /// <summary>The middle of the picture in the world, its width and its height.</summary>
    private (Vector3 Center, Vector3 Right, Vector3 Up) Lay(Sprite sprite, in Viewpoint view)
    {
        ref readonly var matrix = ref Transform.Matrix;
        var right = new Vector3(matrix.M11, matrix.M12, matrix.M13);
        var up = new Vector3(matrix.M21, matrix.M22, matrix.M23);
        if (IsBillboard) (right, up) = (view.Right * right.Length(), view.Up * up.Length());
        right *= sprite.Width / Density;
        up *= sprite.Height / Density;
        return (matrix.Translation + right * (0.5f - sprite.Pivot.X) + up * (0.5f - sprite.Pivot.Y), right, up);
    }
}
