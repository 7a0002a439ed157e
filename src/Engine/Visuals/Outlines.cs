using System.Numerics;

namespace Engine;

/// <summary>Calculations for flat shapes, which are given by their corners.</summary>
internal static class Outlines
{
    public static bool IsClockwise(ReadOnlySpan<Vector2> outline)
    {
        var area = 0f;
        for (var i = 0; i < outline.Length; i++) area += Cross(outline[i], outline[(i + 1) % outline.Length]);
        return area < 0;
    }

    /// <summary>
    /// Divides a shape into triangles by cutting off one corner after another. The corners must be in counter-clockwise order.
    /// </summary>
    public static List<(int A, int B, int C)> DivideIntoTriangles(Vector2[] outline)
    {
        var remaining = Enumerable.Range(0, outline.Length).ToList();
        var triangles = new List<(int, int, int)>();
        while (remaining.Count > 2)
        {
            // If the outline crosses itself, there may be no corner that can be cut off properly. In this case, use the first one.
            var ear = Math.Max(remaining.FindIndex(corner => CanCutOffCorner(outline, remaining, remaining.IndexOf(corner))), 0);
            triangles.Add(Around(remaining, ear));
            remaining.RemoveAt(ear);
        }
        return triangles;
    }

    private static (int A, int B, int C) Around(List<int> remainingCorners, int index) =>
        (remainingCorners[(index + remainingCorners.Count - 1) % remainingCorners.Count], remainingCorners[index],
            remainingCorners[(index + 1) % remainingCorners.Count]);

    private static bool CanCutOffCorner(Vector2[] outline, List<int> remainingCorners, int index)
    {
        var (before, here, after) = Around(remainingCorners, index);
        var (a, b, c) = (outline[before], outline[here], outline[after]);
        return Cross(b - a, c - b) > 0
            && remainingCorners.TrueForAll(
                other => other == before || other == here || other == after || !IsInTriangle(a, b, c, outline[other]));
    }

    private static bool IsInTriangle(Vector2 a, Vector2 b, Vector2 c, Vector2 point) =>
        Cross(b - a, point - a) >= 0 && Cross(c - b, point - b) >= 0 && Cross(a - c, point - c) >= 0;

    private static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;
}
