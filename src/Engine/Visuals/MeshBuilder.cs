using System.Numerics;

namespace Engine;

/// <summary>
/// Puts a mesh together from solids: each is placed, turned, scaled and coloured on its own. Neighbouring triangles share
/// their corners wherever the surface is smooth.
/// </summary>
public sealed class MeshBuilder
{
    private readonly List<Vertex> vertices = [];
    private readonly List<ushort> indices = [];

    /// <summary>Applied to all that is added from now on.</summary>
    public Matrix4x4 Place { get; set; } = Matrix4x4.Identity;

    public Color Color { get; set; } = Color.White;

    public int VertexCount => vertices.Count;

    public Mesh Build() => new([.. vertices], [.. indices]);

    /// <summary>Adds the parts of another mesh, tinted.</summary>
    public void Add(Mesh mesh)
    {
        var first = vertices.Count;
        foreach (var vertex in mesh.Vertices)
        {
            var own = new Color((vertex.Rgba & 0xff) / 255f, (vertex.Rgba >> 8 & 0xff) / 255f, (vertex.Rgba >> 16 & 0xff) / 255f, (vertex.Rgba >> 24) / 255f);
            Corner(vertex.Position, vertex.Normal, vertex.Uv, own * Color);
        }
        for (var i = 0; i < mesh.Indices.Length; i += 3) Triangle(first + mesh.Indices[i], first + mesh.Indices[i + 1], first + mesh.Indices[i + 2]);
    }

    /// <summary>A ball of diameter 1.</summary>
    public void Ball(int around = 14, int rings = 9) => Lathe(around, Arc(-90, 90, rings, 0.5f, 0, 0), smooth: true);

    /// <summary>Half a ball of diameter 1, lying on its flat side.</summary>
    public void Dome(int around = 14, int rings = 5)
    {
        Lathe(around, Arc(0, 90, rings, 0.5f, 0, 0), smooth: true);
        Disc(around, 0.5f, 0, up: false);
    }

    /// <summary>An upright cylinder or, with another top, a cone; its foot is at the origin, height and lower diameter 1.</summary>
    public void Cylinder(int around = 14, float top = 1)
    {
        Lathe(around, [(0.5f, 0), (0.5f * top, 1)], smooth: false);
        Disc(around, 0.5f, 0, up: false);
        if (top > 0) Disc(around, 0.5f * top, 1, up: true);
    }

    /// <summary>An upright capsule of width 1 and a height that counts the ends; its middle is at the origin.</summary>
    public void Capsule(float height = 2, int around = 12, int rings = 4)
    {
        var half = MathF.Max(height / 2 - 0.5f, 0);
        Lathe(around, [.. Arc(-90, 0, rings, 0.5f, 0, -half), .. Arc(0, 90, rings, 0.5f, 0, half)], smooth: true);
    }

    /// <summary>A lying ring of outer diameter 1.</summary>
    public void Torus(float thickness = 0.2f, int around = 24, int rings = 8)
    {
        var tube = thickness / 2;
        Lathe(around, Arc(0, 360, rings + 1, tube, 0.5f - tube, 0), smooth: true);
    }

    /// <summary>A flat round plate at a height.</summary>
    public void Disc(int around = 20, float radius = 0.5f, float height = 0, bool up = true)
    {
        var normal = up ? Vector3.UnitY : -Vector3.UnitY;
        var middle = Corner(new Vector3(0, height, 0), normal, new Vector2(0.5f), Color);
        for (var i = 0; i <= around; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / around);
            var corner = Corner(new Vector3(cos * radius, height, sin * radius), normal, new Vector2(cos, sin) * 0.5f + new Vector2(0.5f), Color);
            if (i > 0) Triangle(middle, corner - 1, corner);
        }
    }

    /// <summary>A box of size 1 about the origin. With a bevel its edges are rounded off, as a share of the size.</summary>
    public void Box(Vector3 bevel = default)
    {
        for (var face = 0; face < 6; face++)
        {
            var normal = face switch { 0 => Vector3.UnitX, 1 => -Vector3.UnitX, 2 => Vector3.UnitY, 3 => -Vector3.UnitY, 4 => Vector3.UnitZ, _ => -Vector3.UnitZ };
            var side = face < 2 ? Vector3.UnitZ : Vector3.UnitX;
            var up = Vector3.Cross(normal, side);
            if (bevel == default) Quad(normal * 0.5f, side * 0.5f, up * 0.5f, normal);
            else BevelledFace(normal, side, up, bevel);
        }
    }

    /// <summary>A flat rectangle, given by its middle and half its sides.</summary>
    public void Quad(Vector3 middle, Vector3 side, Vector3 up, Vector3 normal)
    {
        var first = Corner(middle - side - up, normal, new Vector2(0, 0), Color);
        Corner(middle + side - up, normal, new Vector2(1, 0), Color);
        Corner(middle + side + up, normal, new Vector2(1, 1), Color);
        Corner(middle - side + up, normal, new Vector2(0, 1), Color);
        Triangle(first, first + 1, first + 2);
        Triangle(first, first + 2, first + 3);
    }

    /// <summary>What a profile of radius and height, bottom first, sweeps when it turns about the upright axis.</summary>
    public void Lathe(int around, ReadOnlySpan<(float Radius, float Height)> profile, bool smooth)
    {
        for (var ring = 0; ring + 1 < profile.Length; ring++)
        {
            var (from, to) = (profile[ring], profile[ring + 1]);
            var first = vertices.Count;
            for (var i = 0; i <= around; i++)
            {
                var (sin, cos) = MathF.SinCos(i * MathF.Tau / around);
                Around(from, Slope(profile, ring, smooth, atEnd: false), ring);
                Around(to, Slope(profile, ring, smooth, atEnd: true), ring + 1);
                if (i == 0) continue;
                var at = first + i * 2;
                if (from.Radius > 0) Triangle(at - 2, at, at - 1);
                if (to.Radius > 0) Triangle(at - 1, at, at + 1);

                void Around((float Radius, float Height) point, Vector2 slope, int row) =>
                    Corner(new Vector3(cos * point.Radius, point.Height, sin * point.Radius), new Vector3(cos * slope.X, slope.Y, sin * slope.X), new Vector2((float)i / around, (float)row), Color);
            }
        }
    }

    /// <summary>Adds an outline, drawn counter-clockwise in x and y, as a plate of a depth about z = 0.</summary>
    public void Plate(ReadOnlySpan<Vector2> outline, float depth)
    {
        foreach (var front in (ReadOnlySpan<bool>)[true, false])
        {
            var z = front ? -depth / 2 : depth / 2;
            var normal = front ? -Vector3.UnitZ : Vector3.UnitZ;
            var middle = Vector2.Zero;
            foreach (var point in outline) middle += point / outline.Length;
            var center = Corner(new Vector3(middle, z), normal, default, Color);
            foreach (var point in outline) Corner(new Vector3(point, z), normal, default, Color);
            for (var i = 0; i < outline.Length; i++) Triangle(center, center + 1 + i, center + 1 + (i + 1) % outline.Length);
        }
        for (var i = 0; i < outline.Length; i++)
        {
            var (a, b) = (outline[i], outline[(i + 1) % outline.Length]);
            var side = new Vector3(b - a, 0) / 2;
            Quad(new Vector3((a + b) / 2, 0), side, new Vector3(0, 0, depth / 2), Maths.Normalize(new Vector3(side.Y, -side.X, 0)));
        }
    }

    private static (float, float)[] Arc(float from, float to, int points, float radius, float middle, float height)
    {
        var arc = new (float, float)[points];
        for (var i = 0; i < points; i++)
        {
            var (sin, cos) = MathF.SinCos((from + (to - from) * i / (points - 1)) * Angle.ToRadians);
            arc[i] = (MathF.Max(middle + cos * radius, 0), height + sin * radius);
        }
        return arc;
    }

    /// <summary>Which way the surface looks at a profile's point: outward and upward.</summary>
    private static Vector2 Slope(ReadOnlySpan<(float Radius, float Height)> profile, int ring, bool smooth, bool atEnd)
    {
        var own = Face(profile[ring], profile[ring + 1]);
        if (!smooth) return own;
        var other = atEnd ? ring + 1 : ring - 1;
        var isRing = profile[0] == profile[^1] || MathF.Abs(profile[0].Radius - profile[^1].Radius) + MathF.Abs(profile[0].Height - profile[^1].Height) < 1e-4f;
        if (isRing) other = (other + profile.Length - 1) % (profile.Length - 1);
        if (other < 0) return profile[0].Radius < 1e-4f ? new Vector2(0, -1) : own;
        if (other + 1 >= profile.Length) return profile[^1].Radius < 1e-4f ? new Vector2(0, 1) : own;
        return Maths.Normalize(own + Face(profile[other], profile[other + 1]));

        static Vector2 Face((float Radius, float Height) a, (float Radius, float Height) b) => Maths.Normalize(new Vector2(b.Height - a.Height, a.Radius - b.Radius));
    }

    private void BevelledFace(Vector3 normal, Vector3 side, Vector3 up, Vector3 bevel)
    {
        // Three strips each way; the outer ones bend round to the neighbouring faces.
        var first = vertices.Count;
        for (var row = 0; row < 4; row++)
        {
            for (var column = 0; column < 4; column++)
            {
                var x = column is 0 or 3 ? MathF.Sign(column - 1.5f) : 0;
                var y = row is 0 or 3 ? MathF.Sign(row - 1.5f) : 0;
                var core = normal + side * MathF.Sign(column - 1.5f) + up * MathF.Sign(row - 1.5f);
                var facing = Maths.Normalize(normal + side * x + up * y);
                Corner(core * (new Vector3(0.5f) - bevel) + facing * bevel, facing, default, Color);
            }
        }
        for (var row = 0; row < 3; row++)
            for (var column = 0; column < 3; column++)
            {
                var at = first + row * 4 + column;
                Triangle(at, at + 1, at + 5);
                Triangle(at, at + 5, at + 4);
            }
    }

    private int Corner(Vector3 position, Vector3 normal, Vector2 uv, Color color)
    {
        if (vertices.Count > ushort.MaxValue) throw new InvalidOperationException("A mesh has room for 65,536 corners.");
        Matrix4x4.Invert(Place, out var inverse);
        var turned = Vector3.TransformNormal(normal, Matrix4x4.Transpose(inverse));
        vertices.Add(new Vertex(Vector3.Transform(position, Place), Maths.Normalize(turned), uv, color.Rgba));
        return vertices.Count - 1;
    }

    /// <summary>Adds a triangle, turned so that it faces the way its corners look.</summary>
    private void Triangle(int a, int b, int c)
    {
        var face = Vector3.Cross(vertices[b].Position - vertices[a].Position, vertices[c].Position - vertices[a].Position);
        if (face.LengthSquared() < 1e-14f) return;
        if (Vector3.Dot(face, vertices[a].Normal + vertices[b].Normal + vertices[c].Normal) < 0) (b, c) = (c, b);
        indices.Add((ushort)a);
        indices.Add((ushort)b);
        indices.Add((ushort)c);
    }
}
