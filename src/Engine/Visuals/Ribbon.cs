using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Draws a ribbon through several points. Its flat side always faces the camera.</summary>
internal static class Ribbon
{
    public static void Write(QuadList quads, in Viewpoint view, Sprite? picture, List<Point> points, bool closed)
    {
        var all = CollectionsMarshal.AsSpan(points);
        if (all.Length < 2) return;
        var last = all.Length - 1;
        var before = Side(all, 0, view, closed);
        for (var i = 0; i < last + (closed ? 1 : 0); i++)
        {
            var to = i == last ? 0 : i + 1;
            var after = Side(all, to, view, closed);
            var (from, next) = (all[i], all[to]);
            var (start, end) = ((float)i / last, (float)(i + 1) / last);
            quads.Add(
                picture,
                new FlatVertex(from.Position + before * from.Width, new Vector2(start, 0), from.Rgba),
                new FlatVertex(next.Position + after * next.Width, new Vector2(end, 0), next.Rgba),
                new FlatVertex(from.Position - before * from.Width, new Vector2(start, 1), from.Rgba),
                new FlatVertex(next.Position - after * next.Width, new Vector2(end, 1), next.Rgba));
            before = after;
        }
    }

    /// <summary>
    /// Returns a vector from the middle of the ribbon to its edge, for a ribbon that is one unit wide. It is at right angles to the ribbon
    /// and to the line of sight.
    /// </summary>
    private static Vector3 Side(ReadOnlySpan<Point> all, int i, in Viewpoint view, bool closed)
    {
        var last = all.Length - 1;
        var before = i > 0 ? i - 1 : closed ? last : 0;
        var after = i < last ? i + 1 : closed ? 0 : last;
        var side = Vector3.Cross(all[after].Position - all[before].Position, view.From(all[i].Position));
        var length = side.Length();
        return length < 1e-6f ? view.Up / 2 : side / (2 * length);
    }

    public readonly record struct Point(Vector3 Position, float Width, uint Rgba);
}
