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
    /// Divides a shape into triangles, by cutting off one corner after the other. The corners must be in counter-clockwise order.
    /// </summary>
    public static List<(int A, int B, int C)> Cut(Vector2[] outline)
    {
        var left = Enumerable.Range(0, outline.Length).ToList();
        var triangles = new List<(int, int, int)>();
        while (left.Count > 2)
        {
            // If the outline crosses itself, there may be no corner that can be cut off properly. Use any corner then.
            var ear = Math.Max(left.FindIndex(corner => IsEar(outline, left, left.IndexOf(corner))), 0);
            triangles.Add(Around(left, ear));
            left.RemoveAt(ear);
        }
        return triangles;
    }

    private static (int A, int B, int C) Around(List<int> left, int at) =>
        (left[(at + left.Count - 1) % left.Count], left[at], left[(at + 1) % left.Count]);

    private static bool IsEar(Vector2[] outline, List<int> left, int at)
    {
        var (before, here, after) = Around(left, at);
        var (a, b, c) = (outline[before], outline[here], outline[after]);
        return Cross(b - a, c - b) > 0
            && left.TrueForAll(other => other == before || other == here || other == after || !Holds(a, b, c, outline[other]));
    }

    private static bool Holds(Vector2 a, Vector2 b, Vector2 c, Vector2 point) =>
        Cross(b - a, point - a) >= 0 && Cross(c - b, point - b) >= 0 && Cross(a - c, point - c) >= 0;

    private static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;
}
