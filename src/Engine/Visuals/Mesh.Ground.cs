using System.Numerics;

namespace Engine;

public sealed partial class Mesh
{
    /// <summary>
    /// Returns the colour of the highest surface directly above or below a point, within a range of heights. Returns null if there is none,
    /// or if the mesh is tilted.
    /// </summary>
    internal Color? FindGroundColor(Vector3 point, in Matrix4x4 transform, float minHeight, float maxHeight, out float height)
    {
        height = minHeight;
        if (MathF.Abs(transform.M12) + MathF.Abs(transform.M32) > 0.01f || !Matrix4x4.Invert(transform, out var inverse)) return null;
        var at = Vector3.Transform(point, inverse);
        if (at.X < Min.X || at.Z < Min.Z || at.X > Max.X || at.Z > Max.Z) return null;
        Color? found = null;
        var shape = Coarse ?? this;
        for (var i = 0; i < shape.Indices.Length; i += 3)
        {
            ref readonly var corner = ref shape.Vertices[shape.Indices[i]];
            Vector3 a = corner.Position - at,
                b = shape.Vertices[shape.Indices[i + 1]].Position - at,
                c = shape.Vertices[shape.Indices[i + 2]].Position - at;
            // The point is inside a triangle if it is on the same side of all three edges.
            float ab = a.X * b.Z - a.Z * b.X, bc = b.X * c.Z - b.Z * c.X, ca = c.X * a.Z - c.Z * a.X, all = ab + bc + ca;
            if (ab * all < 0 || bc * all < 0 || ca * all < 0 || MathF.Abs(all) < 1e-9f) continue;
            var spot = point.Y + (a.Y * bc + b.Y * ca + c.Y * ab) / all * transform.M22;
            if (spot < height || spot > maxHeight) continue;
            height = spot;
            found = Color.FromRgba(corner.Rgba);
        }
        return found;
    }
}
