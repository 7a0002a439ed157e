using System.Numerics;

namespace Engine;

public sealed partial class Mesh
{
    /// <summary>The colour of the highest spot above or below a point that lies between two heights.</summary>
    internal Color? FindTop(Vector3 point, in Matrix4x4 place, float lowest, float highest, out float height)
    {
        Color? found = null;
        height = lowest;
        var shape = Coarse ?? this;
        for (var i = 0; i < shape.Indices.Length; i += 3)
        {
            ref readonly var corner = ref shape.Vertices[shape.Indices[i]];
            var a = Vector3.Transform(corner.Position, place) - point;
            var b = Vector3.Transform(shape.Vertices[shape.Indices[i + 1]].Position, place) - point;
            var c = Vector3.Transform(shape.Vertices[shape.Indices[i + 2]].Position, place) - point;
            // The point lies within a triangle when it lies on the same side of all three edges.
            float ab = a.X * b.Z - a.Z * b.X, bc = b.X * c.Z - b.Z * c.X, ca = c.X * a.Z - c.Z * a.X, all = ab + bc + ca;
            if (MathF.Abs(all) < 1e-9f || ab * all < 0 || bc * all < 0 || ca * all < 0) continue;
            var at = point.Y + (a.Y * bc + b.Y * ca + c.Y * ab) / all;
            if (at < height || at > highest) continue;
            height = at;
            found = Color.Of(corner.Rgba);
        }
        return found;
    }
}
