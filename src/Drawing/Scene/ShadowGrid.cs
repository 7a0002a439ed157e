using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>A coarse grid over a shadow map that records which squares contain shadows.</summary>
internal sealed class ShadowGrid
{
    private const int Side = 64;

    /// <summary>Extra space around each shadow, because leaves sway and shadows have soft edges.</summary>
    private const float Margin = 0.4f;

    private readonly bool[] marks = new bool[Side * Side];
    private Matrix4x4 toMap;
    private float scale;

    /// <param name="worldToMap">Converts positions in the world into positions on the map, from 0 to 1.</param>
    /// <param name="halfMapWidth">Half the width of the area that the map covers.</param>
    public void Begin(in Matrix4x4 worldToMap, float halfMapWidth)
    {
        Array.Clear(marks);
        (toMap, scale) = (worldToMap, Side / (2 * halfMapWidth));
    }

    public void AddShadow(Vector3 center, float radius)
    {
        var (left, top, right, bottom) = GetSquares(center, radius + Margin);
        for (var y = top; y <= bottom; y++)
            for (var x = left; x <= right; x++) marks[y * Side + x] = true;
    }

    /// <summary>Returns whether there may be a shadow on some part of a sphere.</summary>
    public bool MayHaveShadow(Vector3 center, float radius) => MayHaveShadow(GetSquares(center, radius));

    /// <summary>Returns whether there may be a shadow on some part of a box.</summary>
    public bool MayHaveShadow(Vector3 min, Vector3 max, in Matrix4x4 transform)
    {
        var (least, most) = (new Vector3(float.MaxValue), new Vector3(float.MinValue));
        for (var i = 0; i < 8; i++)
        {
            var corner = new Vector3((i & 1) == 0 ? min.X : max.X, (i & 2) == 0 ? min.Y : max.Y, (i & 4) == 0 ? min.Z : max.Z);
            var at = Vector3.Transform(Vector3.Transform(corner, transform), toMap) * Side;
            (least, most) = (Vector3.Min(least, at), Vector3.Max(most, at));
        }
        return MayHaveShadow(GetSquares(least, most));
    }

    private bool MayHaveShadow((int Left, int Top, int Right, int Bottom) squares)
    {
        var (left, top, right, bottom) = squares;
        for (var y = top; y <= bottom; y++)
            if (left <= right && marks.AsSpan(y * Side + left, right - left + 1).Contains(true)) return true;
        return false;
    }

    private (int Left, int Top, int Right, int Bottom) GetSquares(Vector3 center, float radius)
    {
        var at = Vector3.Transform(center, toMap) * Side;
        var half = new Vector3(radius * scale);
        return GetSquares(at - half, at + half);
    }

    private static (int Left, int Top, int Right, int Bottom) GetSquares(Vector3 min, Vector3 max) =>
        ((int)Math.Clamp(min.X, 0, Side), (int)Math.Clamp(min.Y, 0, Side),
            (int)Math.Clamp(MathF.Floor(max.X), -1, Side - 1), (int)Math.Clamp(MathF.Floor(max.Y), -1, Side - 1));
}
