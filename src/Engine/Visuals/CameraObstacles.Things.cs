using System.Numerics;

namespace Engine;

public readonly partial struct CameraObstacles
{
    /// <summary>The radius of the ball right before the eye in which nothing stands: it would fill the picture.</summary>
    private const float Lens = 1.5f;

    /// <summary>No click is meant for what lies nearer.</summary>
    private const float Nearest = 1.6f;

    /// <summary>What is larger, such as a ferris wheel, makes way in parts.</summary>
    private const float House = 8;

    // The ground hides nobody, nor does a bridge.
    private const float Longest = 40;

    /// <summary>What is larger than a person, such as the crown of a tree, would hide half of the picture beside them.</summary>
    private const float Large = 2;
    private const float RoomBeside = 3;

    /// <summary>What stands so near before somebody belongs to them: what they hold, or lean on.</summary>
    private const float Reach = 0.35f;

    /// <summary>What is thinner, such as a string, covers a face beside the ways that are looked along, too.</summary>
    private const float Thin = 0.5f;

    /// <summary>What has made way comes back only when it is so much farther aside, or it would flicker at the edge.</summary>
    private const float Patience = 1.3f;

    /// <summary>Where a figure has to be seen, to the right and up. What hides no more than their feet is no hindrance.</summary>
    private static readonly Vector2[] Figure = [new(0, 1.55f), new(-0.5f, 1.2f), new(0.5f, 1.2f), new(-0.2f, 0.7f), new(0.2f, 0.7f)];

    /// <summary>Whether a click goes through a thing that it meets at a point.</summary>
    public bool GoesThrough(SceneObject thing, Vector3 point)
    {
        if (Vector3.Distance(eye, point) < Nearest) return true;
        if (FindModel(thing) is not { Mesh: { } mesh } model || ShareOfOwner(thing) is not null) return false;
        if (!GoesInParts(model)) return IsInTheWay(model, mesh.Parts, false);
        Matrix4x4.Invert(model.Transform.Matrix, out var inside);
        var spot = Vector3.Transform(point, inside);
        for (var i = 0; i < mesh.Parts.Length; i++)
        {
            var part = mesh.Parts[i];
            var isThere = Vector3.Distance(spot, Vector3.Clamp(spot, part.Min, part.Max)) < 0.1f;
            if (isThere && IsInTheWay(model, mesh.Parts.AsSpan(i, 1), false)) return true;
        }
        return false;
    }

    /// <summary>Whether a thing as it is seen stands before a point: through it, or past its edge, the point may still be seen.</summary>
    public bool Hides(SceneObject thing, Vector3 point)
    {
        if (FindModel(thing) is not { Mesh: { } mesh } model || !Matrix4x4.Invert(model.Transform.Matrix, out var inside)) return false;
        var (from, way) = (Vector3.Transform(eye, inside), Vector3.TransformNormal(point - eye, inside));
        foreach (var part in mesh.Parts)
            if (MeetsBox(from, way, part) && MeetsAny(from, way, mesh.Vertices, mesh.Indices.AsSpan(part.Indices))) return true;
        return false;
    }

    /// <summary>Whether a thing makes way in parts: a house does, and what a ride hangs on, or its riders would hang in the air.</summary>
    internal bool GoesInParts(Model model)
    {
        if (HangsOn(model)) return true;
        model.GetBounds(model.Mesh!, out _, out var radius);
        return radius > House;
    }

    /// <summary>Whether the ride hangs on a thing, as a swing does on its frame.</summary>
    internal bool HangsOn(Model model) => carrier is not null && carrier.Parent == model.Object;

    /// <summary>Whether a thing, or some parts of it, cover the figure or come right before the lens.</summary>
    /// <param name="wasHindrance">It has made way already.</param>
    internal bool IsInTheWay(Model model, ReadOnlySpan<MeshPart> parts, bool wasHindrance)
    {
        model.GetBounds(model.Mesh!, out var center, out var radius);
        // The view of a ride is chosen: what stands beside its riders, such as their engine, belongs to it.
        var room = carrier is null && radius > Large ? RoomBeside : 1;
        if (DistanceTo(center) > radius + Width * room && Vector3.Distance(lens, center) > radius + Lens * Patience) return false;
        ref readonly var world = ref model.Transform.Matrix;
        if (!Matrix4x4.Invert(world, out var inside)) return false;
        var scale = MathF.Cbrt(MathF.Abs(world.GetDeterminant()));
        var patience = wasHindrance ? Patience : 1;
        var from = Vector3.Transform(eye, inside);
        // The farther aside they look, the more would slip through between them: a trunk right before somebody, for one.
        ReadOnlySpan<float> asides = [1, room, patience * room];
        Span<Vector3> ways = stackalloc Vector3[Figure.Length * asides.Length];
        var count = 0;
        for (var n = 0; n < asides.Length; n++)
        {
            if (n > 0 && asides[n] == asides[n - 1]) continue;
            foreach (var spot in Figure)
            {
                var way = place + right * (spot.X * asides[n]) + Vector3.UnitY * spot.Y - eye;
                way *= MathF.Max(1 - Reach / way.Length(), 0);
                ways[count++] = Vector3.TransformNormal(way, inside);
            }
        }
        var up = Maths.Normalize(Vector3.TransformNormal(Vector3.UnitY, inside));
        var ball = new Ball(Vector3.Transform(lens, inside), Lens * patience / scale, up);
        var mesh = model.Mesh!;
        foreach (var part in parts)
        {
            if (Vector3.Distance(part.Min, part.Max) * scale > Longest) continue;
            var corners = mesh.Indices.AsSpan(part.Indices);
            if (ball.Meets(part) && ball.MeetsAny(mesh.Vertices, corners)) return true;
            var size = part.Max - part.Min;
            var isThin = MathF.Max(size.X, size.Z) * scale < Thin;
            foreach (var way in ways[..count])
                if (MeetsBox(from, way, part) && (isThin || MeetsAny(from, way, mesh.Vertices, corners))) return true;
        }
        return false;
    }

    private static Model? FindModel(SceneObject thing)
    {
        Model? model = null;
        for (var at = thing; at is not null && model is null; at = at.Parent) model = at.GetBelow<Model>();
        return model;
    }

    private static bool MeetsBox(Vector3 from, Vector3 way, in MeshPart box)
    {
        var (a, b) = ((box.Min - from) / way, (box.Max - from) / way);
        var (enter, leave) = (Vector3.Min(a, b), Vector3.Max(a, b));
        return MathF.Max(MathF.Max(enter.X, enter.Y), MathF.Max(enter.Z, 0))
            <= MathF.Min(MathF.Min(leave.X, leave.Y), MathF.Min(leave.Z, 1));
    }

    private static bool MeetsAny(Vector3 from, Vector3 way, Vertex[] vertices, ReadOnlySpan<ushort> corners)
    {
        for (var i = 0; i < corners.Length; i += 3)
        {
            var a = vertices[corners[i]].Position;
            var (ab, ac) = (vertices[corners[i + 1]].Position - a, vertices[corners[i + 2]].Position - a);
            var across = Vector3.Cross(way, ac);
            var size = Vector3.Dot(ab, across);
            if (MathF.Abs(size) < 1e-9f) continue;
            var u = Vector3.Dot(from - a, across) / size;
            if (u is < 0 or > 1) continue;
            var turned = Vector3.Cross(from - a, ab);
            var v = Vector3.Dot(way, turned) / size;
            if (v >= 0 && u + v <= 1 && Vector3.Dot(ac, turned) / size is >= 0 and <= 1) return true;
        }
        return false;
    }

    /// <summary>The room before the lens as a mesh sees it.</summary>
    private readonly record struct Ball(Vector3 Center, float Radius, Vector3 Up)
    {
        public bool Meets(in MeshPart box) => Vector3.Distance(Center, Vector3.Clamp(Center, box.Min, box.Max)) < Radius;

        public bool MeetsAny(Vertex[] vertices, ReadOnlySpan<ushort> corners)
        {
            for (var i = 0; i < corners.Length; i += 3)
            {
                var (a, b, c) = (vertices[corners[i]].Position, vertices[corners[i + 1]].Position, vertices[corners[i + 2]].Position);
                // Over a floor the camera may stand as low as it likes.
                var normal = Maths.Normalize(Vector3.Cross(b - a, c - a));
                if (Vector3.Dot(normal, Up) < 0.7f && Vector3.DistanceSquared(Center, Nearest(a, b, c, normal)) < Radius * Radius)
                    return true;
            }
            return false;
        }

        /// <summary>The point of a triangle that is nearest to the middle of the ball.</summary>
        private Vector3 Nearest(Vector3 a, Vector3 b, Vector3 c, Vector3 normal)
        {
            var on = Center - normal * Vector3.Dot(Center - a, normal);
            var isInside = IsLeft(a, b) && IsLeft(b, c) && IsLeft(c, a);
            if (isInside) return on;
            var (ab, bc, ca) = (OnEdge(a, b), OnEdge(b, c), OnEdge(c, a));
            var nearest = Vector3.DistanceSquared(ab, on) < Vector3.DistanceSquared(bc, on) ? ab : bc;
            return Vector3.DistanceSquared(ca, on) < Vector3.DistanceSquared(nearest, on) ? ca : nearest;

            bool IsLeft(Vector3 start, Vector3 end) => Vector3.Dot(Vector3.Cross(end - start, on - start), normal) >= 0;

            Vector3 OnEdge(Vector3 start, Vector3 end)
            {
                var edge = end - start;
                return start + edge * Math.Clamp(Vector3.Dot(on - start, edge) / MathF.Max(edge.LengthSquared(), 1e-12f), 0, 1);
            }
        }
    }
}
