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
        ref readonly var matrix = ref Transform.Matrix;
        var right = new Vector3(matrix.M11, matrix.M12, matrix.M13);
        var up = new Vector3(matrix.M21, matrix.M22, matrix.M23);
        if (IsBillboard) (right, up) = (view.Right * right.Length(), view.Up * up.Length());
        right *= sprite.Width / Density;
        up *= sprite.Height / Density;
        var center = matrix.Translation + right * (0.5f - sprite.Pivot.X) + up * (0.5f - sprite.Pivot.Y);
        // The picture's share that stands out above the ceiling.
        var cut = up.Y > 0 && center.Y + up.Y / 2 > Ceiling ? (center.Y + up.Y / 2 - Ceiling) / up.Y : 0;
        if (cut < 1)
            quads.Add(sprite, center - up * (cut / 2), right / 2, up * ((1 - cut) / 2), new Vector4(0, cut, 1, 1), QuadList.Pack(Color));
    }
}
