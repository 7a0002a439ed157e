/*
 * Turns a list of points into a strip of quads, one for each pair of neighbours, and appends them
 * to a QuadList. AddQuads walks the points in order and GetSideVector gives the direction of the
 * strip's edge at each. No state is kept between calls.
 */
using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Draws a ribbon through several points. Its flat side always faces the camera.</summary>
internal static class Ribbon
{
    public static void AddQuads(QuadList quads, in Viewpoint view, Sprite? picture, List<Point> points, bool isClosed)
    {
        var all = CollectionsMarshal.AsSpan(points);
        // A single point has no direction, and would make the division by last below a division by
        // zero.
        if (all.Length < 2) return;
        var last = all.Length - 1;
        var before = GetSideVector(all, 0, view, isClosed);
        // A closed ribbon gets one more quad, from the last point back to point 0.
        for (var i = 0; i < last + (isClosed ? 1 : 0); i++)
        {
            var to = i == last ? 0 : i + 1;
            var after = GetSideVector(all, to, view, isClosed);
            var (from, next) = (all[i], all[to]);
            var (start, end) = ((float)i / last, (float)(i + 1) / last);
            quads.Add(
                picture,
                new FlatVertex(from.Position + before * from.Width, new Vector2(start, 0), from.Rgba),
                new FlatVertex(next.Position + after * next.Width, new Vector2(end, 0), next.Rgba),
                new FlatVertex(from.Position - before * from.Width, new Vector2(start, 1), from.Rgba),
                new FlatVertex(next.Position - after * next.Width, new Vector2(end, 1), next.Rgba));
            // Neighbouring quads share this edge, so no gap opens at bends.
            before = after;
        }
    }

    /// <summary>Returns a vector across the ribbon, at right angles to the line of sight. It is half a unit long.</summary>
    private static Vector3 GetSideVector(ReadOnlySpan<Point> points, int index, in Viewpoint view, bool isClosed)
    {
        var last = points.Length - 1;
        // An open ribbon's end has one neighbour, so the point itself stands in for the other.
        var before = index > 0 ? index - 1 : isClosed ? last : 0;
        var after = index < last ? index + 1 : isClosed ? 0 : last;
        var side = Vector3.Cross(points[after].Position - points[before].Position, view.GetDirectionFrom(points[index].Position));
        var length = side.Length();
        // The cross product vanishes if the neighbours coincide or the path runs along the line of
        // sight.
        return length < 1e-6f ? view.Up / 2 : side / (2 * length);
    }

    public readonly record struct Point(Vector3 Position, float Width, uint Rgba);
}
