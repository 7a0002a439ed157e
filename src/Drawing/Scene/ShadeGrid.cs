using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>Tells where on a shadow map nothing throws a shadow, in coarse squares.</summary>
internal sealed class ShadeGrid
{
    private const int Side = 64;

    /// <summary>Leaves sway, and the edge of a shadow is soft.</summary>
    private const float Margin = 0.4f;

    private readonly bool[] marks = new bool[Side * Side];
    private Matrix4x4 toMap;
    private float scale;

    /// <param name="matrix">From the world to places on the map, 0 to 1.</param>
    /// <param name="reach">Half the width of the ground that the map covers.</param>
    public void Begin(in Matrix4x4 matrix, float reach)
    {
        Array.Clear(marks);
        (toMap, scale) = (matrix, Side / (2 * reach));
    }

    public void Mark(Vector3 center, float radius)
    {
        var (left, top, right, bottom) = Squares(center, radius + Margin);
        for (var y = top; y <= bottom; y++)
            for (var x = left; x <= right; x++) marks[y * Side + x] = true;
    }

    /// <summary>Whether a shadow may lie on some of a ball: whatever throws one has its own on it, and none lies beyond the map.</summary>
    public bool Meets(Vector3 center, float radius) => Meets(Squares(center, radius));

    /// <summary>The same for a box.</summary>
    public bool Meets(Vector3 min, Vector3 max, in Matrix4x4 place)
    {
        var (least, most) = (new Vector3(float.MaxValue), new Vector3(float.MinValue));
        for (var i = 0; i < 8; i++)
        {
            var corner = new Vector3((i & 1) == 0 ? min.X : max.X, (i & 2) == 0 ? min.Y : max.Y, (i & 4) == 0 ? min.Z : max.Z);
            var at = Vector3.Transform(Vector3.Transform(corner, place), toMap) * Side;
            (least, most) = (Vector3.Min(least, at), Vector3.Max(most, at));
        }
        return Meets(Squares(least, most));
    }

    private bool Meets((int Left, int Top, int Right, int Bottom) squares)
    {
        var (left, top, right, bottom) = squares;
        for (var y = top; y <= bottom; y++)
            if (left <= right && marks.AsSpan(y * Side + left, right - left + 1).Contains(true)) return true;
        return false;
    }

    private (int Left, int Top, int Right, int Bottom) Squares(Vector3 center, float radius)
    {
        var at = Vector3.Transform(center, toMap) * Side;
        var half = new Vector3(radius * scale);
        return Squares(at - half, at + half);
    }

    private static (int Left, int Top, int Right, int Bottom) Squares(Vector3 min, Vector3 max) =>
        ((int)Math.Clamp(min.X, 0, Side), (int)Math.Clamp(min.Y, 0, Side),
            (int)Math.Clamp(MathF.Floor(max.X), -1, Side - 1), (int)Math.Clamp(MathF.Floor(max.Y), -1, Side - 1));
}
