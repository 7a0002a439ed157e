using System.Numerics;

namespace Engine;

/// <summary>
/// Creates simple solids for meshes. They are one unit wide. Most have their centre at the origin, but cylinders, cones and domes stand on
/// it.
/// </summary>
public static class Solids
{
    /// <summary>The number of sides of a round solid that is seen up close.</summary>
    public const int Fine = 24;

    /// <summary>The number of sides of a round solid that is small or far away.</summary>
    public const int Coarse = 12;

    private const uint White = uint.MaxValue;

    /// <summary>Creates a ball.</summary>
    /// <param name="maxSteps">The maximum number of steps from pole to pole. There may be fewer if the ball has few sides.</param>
    public static Mesh Ball(int sides = Fine, int? maxSteps = null)
    {
        var usual = Math.Max(sides / 2, 3);
        var rings = new Ring[Math.Min(maxSteps ?? usual, usual) + 1];
        for (var i = 0; i < rings.Length; i++) rings[i] = Ring.On(0.5f, 0, 0, MathF.PI * (i / (rings.Length - 1f) - 0.5f));
        return Turn(rings, sides);
    }

    /// <summary>Creates the upper half of a ball, with a flat bottom.</summary>
    public static Mesh Dome(int sides = Fine)
    {
        var steps = Math.Max(sides / 4, 2);
        var rings = new Ring[steps + 3];
        (rings[0], rings[1]) = (new Ring(0, 0, 0, -1), new Ring(0.5f, 0, 0, -1));
        for (var i = 0; i <= steps; i++) rings[i + 2] = Ring.On(0.5f, 0, 0, MathF.PI / 2 * i / steps);
        return Turn(rings, sides);
    }

    /// <summary>Creates a cylinder or a cone.</summary>
    /// <param name="top">The width of the upper end, or 0 for a cone.</param>
    /// <param name="hasEnds">Whether the ends are closed.</param>
    public static Mesh Cylinder(int sides = Fine, float top = 1, bool hasEnds = true)
    {
        var slope = Vector2.Normalize(new Vector2(1, (1 - top) / 2));
        ReadOnlySpan<Ring> rings =
        [
            new(0, 0, 0, -1), new(0.5f, 0, 0, -1),
            new(0.5f, 0, slope.X, slope.Y), new(top / 2, 1, slope.X, slope.Y),
            new(top / 2, 1, 0, 1), new(0, 1, 0, 1),
        ];
        return Turn(hasEnds ? top > 0 ? rings : rings[..4] : rings[2..4], sides);
    }

    /// <summary>Creates a cylinder with round ends, which is one unit wide.</summary>
    /// <param name="height">The total height, which is at least 1.</param>
    /// <param name="maxSteps">The maximum number of steps from the centre of a round end to its edge. There may be fewer if the capsule has
    /// few sides.</param>
    public static Mesh Capsule(float height = 2, int sides = Fine, int? maxSteps = null)
    {
        var half = Math.Min(maxSteps ?? int.MaxValue, Math.Max(sides / 4, 2));
        var rings = new Ring[2 * (half + 1)];
        var middle = Math.Max(height - 1, 0) / 2;
        for (var i = 0; i <= half; i++)
        {
            var angle = MathF.PI / 2 * i / half;
            rings[i] = Ring.On(0.5f, 0, -middle, angle - MathF.PI / 2);
            rings[half + 1 + i] = Ring.On(0.5f, 0, middle, angle);
        }
        return Turn(rings, sides);
    }

    /// <summary>Creates a ring that lies flat.</summary>
    /// <param name="thickness">The thickness of the ring, as a fraction of its total width.</param>
    /// <param name="maxSteps">The maximum number of steps around the ring's cross-section. There may be fewer if the ring has few
    /// sides.</param>
    public static Mesh Torus(float thickness = 0.2f, int sides = Fine, int? maxSteps = null)
    {
        var rings = new Ring[Math.Min(maxSteps ?? int.MaxValue, Math.Max(sides / 2, 5)) + 1];
        for (var i = 0; i < rings.Length; i++)
            rings[i] = Ring.On(thickness / 2, 0.5f - thickness / 2, 0, MathF.Tau * i / (rings.Length - 1));
        return Turn(rings, sides);
    }

    /// <summary>Creates a flat disc that faces upwards.</summary>
    public static Mesh Disc(int sides = Fine) => Turn([new(0.5f, 0, 0, 1), new(0, 0, 0, 1)], sides);

    /// <summary>Creates a flat disc whose colour changes towards the edge.</summary>
    public static Mesh Disc(int sides, Color middleColor, Color rimColor)
    {
        var disc = Disc(sides);
        for (var i = 0; i < disc.Vertices.Length; i++)
            disc.Vertices[i] = disc.Vertices[i] with { Rgba = (disc.Vertices[i].Position == default ? middleColor : rimColor).Rgba };
        return disc;
    }

    /// <summary>Creates a flat square that faces upwards.</summary>
    public static Mesh Sheet() => new(
        [CreateSheetCorner(-1, -1), CreateSheetCorner(-1, 1), CreateSheetCorner(1, 1), CreateSheetCorner(1, -1)],
        [0, 1, 2, 0, 2, 3]);

    public static Mesh Box()
    {
        var vertices = new Vertex[24];
        var indices = new ushort[36];
        ReadOnlySpan<Vector3> normals = [Vector3.UnitZ, -Vector3.UnitZ, Vector3.UnitX, -Vector3.UnitX, Vector3.UnitY, -Vector3.UnitY];
        for (var face = 0; face < 6; face++)
        {
            var normal = normals[face];
            var up = normal.Y == 0 ? Vector3.UnitY : Vector3.UnitZ * normal.Y;
            // The direction to the right, as seen from outside the box.
            var right = Vector3.Cross(normal, up);
            for (var i = 0; i < 4; i++)
            {
                var uv = new Vector2(i & 1, i >> 1);
                vertices[face * 4 + i] = new Vertex((normal + right * (2 * uv.X - 1) + up * (1 - 2 * uv.Y)) / 2, normal, uv, White);
            }
            ReadOnlySpan<int> corners = [0, 1, 2, 1, 3, 2];
            for (var i = 0; i < 6; i++) indices[face * 6 + i] = (ushort)(face * 4 + corners[i]);
        }
        return new Mesh(vertices, indices);
    }

    /// <summary>Creates a box with round edges.</summary>
    /// <param name="bevel">The radius of the round edges along each axis, as a fraction of the box's size.</param>
    public static Mesh RoundedBox(Vector3 bevel, int sides = Fine)
    {
        bevel = Vector3.Clamp(bevel, new Vector3(0.001f), new Vector3(0.5f));
        // Build the box from eight pieces of a ball, one for each corner.
        var steps = Math.Max(sides / 8, 1);
        var columns = 4 * (steps + 1);
        var rows = 2 * (steps + 1);
        var vertices = new Vertex[rows * columns];
        for (var row = 0; row < rows; row++)
        {
            var (upper, up) = Math.DivRem(row, steps + 1);
            var (height, width) = MathF.SinCos(MathF.PI / 2 * ((float)up / steps + upper - 1));
            for (var column = 0; column < columns; column++)
            {
                var (quarter, turn) = Math.DivRem(column, steps + 1);
                var (x, z) = MathF.SinCos(MathF.PI / 2 * ((float)turn / steps + quarter));
                var way = new Vector3(x * width, height, z * width);
                var corner = new Vector3(quarter < 2 ? 1 : -1, upper == 1 ? 1 : -1, quarter is 0 or 3 ? 1 : -1);
                var position = corner * (new Vector3(0.5f) - bevel) + way * bevel;
                vertices[row * columns + column] = new Vertex(
                    position, Vector3.Normalize(way / bevel), new Vector2(0.5f + position.X, 0.5f - position.Y), White);
            }
        }
        var indices = new List<ushort>();
        for (var row = 0; row < rows - 1; row++)
            for (var column = 0; column < columns; column++)
                AddQuad(indices, vertices, row * columns + column, row * columns + (column + 1) % columns, columns);
        var quarterTurn = steps + 1;
        var top = (rows - 1) * columns;
        AddQuad(indices, vertices, top, top + quarterTurn, top + 3 * quarterTurn, top + 2 * quarterTurn);
        AddQuad(indices, vertices, quarterTurn, 0, 2 * quarterTurn, 3 * quarterTurn);
        return new Mesh(vertices, [.. indices]);
    }

    /// <summary>
    /// Creates a flat plate from its outline, which must not cross itself. If the depth is 0, the plate has only a front and a back.
    /// </summary>
    public static Mesh Plate(ReadOnlySpan<Vector2> outlinePoints, float depth)
    {
        Vector2[] outline = [.. outlinePoints];
        if (Outlines.IsClockwise(outline)) Array.Reverse(outline);
        var count = outline.Length;
        var vertices = new Vertex[count * 6];
        var indices = new List<ushort>();
        for (var i = 0; i < count; i++)
        {
            var (here, next) = (outline[i], outline[(i + 1) % count]);
            var side = Maths.Normalize(new Vector3(next.Y - here.Y, here.X - next.X, 0));
            var (near, far) = (-depth / 2, depth / 2);
            vertices[i] = At(here, near, -Vector3.UnitZ);
            vertices[count + i] = At(here, far, Vector3.UnitZ);
            vertices[count * 2 + i * 4] = At(here, near, side);
            vertices[count * 2 + i * 4 + 1] = At(next, near, side);
            vertices[count * 2 + i * 4 + 2] = At(here, far, side);
            vertices[count * 2 + i * 4 + 3] = At(next, far, side);
        }
        for (var i = 0; i < count; i++)
        {
            var edge = count * 2 + i * 4;
            AddQuad(indices, vertices, edge, edge + 1, edge + 2, edge + 3);
        }
        foreach (var (a, b, c) in Outlines.DivideIntoTriangles(outline))
        {
            AddTriangle(indices, vertices, a, c, b);
            AddTriangle(indices, vertices, count + a, count + b, count + c);
        }
        return new Mesh(vertices, [.. indices]);

        static Vertex At(Vector2 point, float z, Vector3 normal) =>
            new(new Vector3(point, z), normal, new Vector2(0.5f + point.X, 0.5f - point.Y), White);
    }

    /// <summary>Bends a solid forwards, like a banana. Its centre stays in place.</summary>
    /// <param name="size">The size to which the solid will be stretched later.</param>
    /// <param name="degrees">The angle between the two ends.</param>
    public static Mesh Bend(Mesh solid, Vector3 size, float degrees)
    {
        if (degrees == 0) return solid;
        var hub = new Vector3(0, 0, (solid.Max.Y - solid.Min.Y) * size.Y / (degrees * Angle.ToRadians));
        var vertices = Array.ConvertAll(solid.Vertices, vertex =>
        {
            var place = vertex.Position * size;
            var turn = Quaternion.CreateFromAxisAngle(Vector3.UnitX, place.Y / hub.Z);
            return vertex with
            {
                Position = (hub + Vector3.Transform(place with { Y = 0 } - hub, turn)) / size,
                Normal = Vector3.Normalize(Vector3.Transform(vertex.Normal / size, turn) * size),
            };
        });
        return new Mesh(vertices, solid.Indices);
    }

    private static Vertex CreateSheetCorner(int x, int z) =>
        new(new Vector3(x, 0, z) / 2, Vector3.UnitY, new Vector2(1 + x, 1 - z) / 2, White);

    /// <summary>
    /// Creates a round solid by rotating an outline around the y axis. The points on the outside of the solid must be listed from bottom to
    /// top.
    /// </summary>
    private static Mesh Turn(ReadOnlySpan<Ring> outlinePoints, int sideCount)
    {
        var vertices = new Vertex[outlinePoints.Length * (sideCount + 1)];
        for (var i = 0; i < outlinePoints.Length; i++)
        {
            var ring = outlinePoints[i];
            for (var side = 0; side <= sideCount; side++)
            {
                var (x, z) = MathF.SinCos(MathF.Tau * side / sideCount);
                vertices[i * (sideCount + 1) + side] = new Vertex(
                    new Vector3(x * ring.Radius, ring.Y, z * ring.Radius),
                    new Vector3(x * ring.Out, ring.Up, z * ring.Out),
                    new Vector2(1 - (float)side / sideCount, 1 - i / (outlinePoints.Length - 1f)),
                    White);
            }
        }
        var indices = new List<ushort>(outlinePoints.Length * sideCount * 6);
        for (var i = 0; i < outlinePoints.Length - 1; i++)
            for (var side = 0; side < sideCount; side++)
                AddQuad(indices, vertices, i * (sideCount + 1) + side, i * (sideCount + 1) + side + 1, sideCount + 1);
        return new Mesh(vertices, [.. indices]);
    }

    private static void AddQuad(List<ushort> indices, Vertex[] vertices, int corner, int nextCorner, int offsetToAbove) =>
        AddQuad(indices, vertices, corner, nextCorner, corner + offsetToAbove, nextCorner + offsetToAbove);

    private static void AddQuad(List<ushort> indices, Vertex[] vertices, int corner, int nextCorner, int aboveCorner, int aboveNextCorner)
    {
        AddTriangle(indices, vertices, corner, nextCorner, aboveCorner);
        AddTriangle(indices, vertices, nextCorner, aboveNextCorner, aboveCorner);
    }

    /// <summary>Adds a triangle, unless it has no area, like those at the poles of a ball.</summary>
    private static void AddTriangle(List<ushort> indices, Vertex[] vertices, int a, int b, int c)
    {
        var (p, q, r) = (vertices[a].Position, vertices[b].Position, vertices[c].Position);
        if (Vector3.Cross(q - p, r - p).LengthSquared() < 1e-14f) return;
        indices.Add((ushort)a);
        indices.Add((ushort)b);
        indices.Add((ushort)c);
    }

    /// <summary>A point on the outline of a round solid. Out and Up are the direction in which the surface faces.</summary>
    private readonly record struct Ring(float Radius, float Y, float Out, float Up)
    {
        public static Ring On(float radius, float centerX, float centerY, float angle)
        {
            var (sin, cos) = MathF.SinCos(angle);
            return new Ring(centerX + radius * cos, centerY + radius * sin, cos, sin);
        }
    }
}
