using System.Numerics;

namespace Engine;

public readonly partial struct CameraObstacles
{
    /// <summary>The radius of the sphere in front of the camera in which things are faded out, in units.</summary>
    private const float Lens = 1.5f;

    /// <summary>The distance from the camera within which clicks go through everything, in units.</summary>
    private const float ClickThroughDistance = 1.6f;

    /// <summary>Things with a larger radius than this, in units, are faded out in parts. They are usually buildings.</summary>
    private const float House = 8;

    // Parts that are longer than this, in units, are never faded out. They belong to the ground or to a bridge.
    private const float MaxPartLength = 40;

    /// <summary>
    /// The radius, in units, above which things such as treetops are also faded out if they hide the space beside the subject.
    /// </summary>
    private const float LargeRadius = 2;
    private const float SideSpaceFactor = 3;

    /// <summary>
    /// Things within this distance in front of the subject, in units, aren't faded out. The subject usually holds them or leans on them.
    /// </summary>
    private const float HeldObjectDistance = 0.35f;

    /// <summary>
    /// Parts that are narrower than this, in units, are checked as boxes. Otherwise, a string could fit between the checked lines of sight.
    /// </summary>
    private const float ThinWidth = 0.5f;

    /// <summary>
    /// How much larger the checked area is for a thing that is already faded out. Otherwise, the thing could flicker at the edge.
    /// </summary>
    private const float ReturnFactor = 1.3f;

    /// <summary>
    /// The points of the subject that must be visible. X is the distance to the right of the feet, and Y the height above them, in units.
    /// </summary>
    private static readonly Vector2[] Figure = [new(0, 1.55f), new(-0.5f, 1.2f), new(0.5f, 1.2f), new(-0.2f, 0.7f), new(0.2f, 0.7f)];

    /// <summary>Returns whether a click goes through a thing at a certain point, because the thing is faded out there.</summary>
    public bool LetsClickThrough(SceneObject thing, Vector3 point)
    {
        if (Vector3.Distance(eye, point) < ClickThroughDistance) return true;
        if (FindModel(thing) is not { Mesh: { } mesh } model || GetOwnerOpacity(thing) is not null) return false;
        if (!IsFadedInParts(model)) return IsObstacle(model, mesh.Parts, false);
        Matrix4x4.Invert(model.Transform.Matrix, out var inside);
        var spot = Vector3.Transform(point, inside);
        for (var i = 0; i < mesh.Parts.Length; i++)
        {
            var part = mesh.Parts[i];
            var isThere = Vector3.Distance(spot, Vector3.Clamp(spot, part.Min, part.Max)) < 0.1f;
            if (isThere && IsObstacle(model, mesh.Parts.AsSpan(i, 1), false)) return true;
        }
        return false;
    }

    /// <summary>
    /// Returns whether a thing is between the camera and a point. It checks the visible shape, because the thing's collider can be larger.
    /// </summary>
    public bool IsPointHiddenBy(SceneObject thing, Vector3 point)
    {
        if (FindModel(thing) is not { Mesh: { } mesh } model || !Matrix4x4.Invert(model.Transform.Matrix, out var inside)) return false;
        var (from, way) = (Vector3.Transform(eye, inside), Vector3.TransformNormal(point - eye, inside));
        foreach (var part in mesh.Parts)
            if (LineCrossesBox(from, way, part) && LineCrossesAnyTriangle(from, way, mesh.Vertices, mesh.Indices.AsSpan(part.Indices)))
                return true;
        return false;
    }

    /// <summary>Returns whether a thing is faded out in parts. This applies to buildings, and to the frame of the subject's ride.</summary>
    internal bool IsFadedInParts(Model model)
    {
        if (HoldsRideOfSubject(model)) return true;
        model.GetBounds(model.Mesh!, out _, out var radius);
        return radius > House;
    }

    /// <summary>Returns whether the subject's ride hangs on this model, like a swing on its frame.</summary>
    internal bool HoldsRideOfSubject(Model model) => carrier is not null && carrier.Parent == model.Object;

    /// <summary>Returns whether a thing, or some of its parts, hides the subject or is right in front of the camera.</summary>
    /// <param name="isFadedOut">Whether the thing is already faded out.</param>
    internal bool IsObstacle(Model model, ReadOnlySpan<MeshPart> parts, bool isFadedOut)
    {
        model.GetBounds(model.Mesh!, out var center, out var radius);
        // On a ride, ignore the space beside the subject. Things there, such as the engine, belong to the ride.
        var room = carrier is null && radius > LargeRadius ? SideSpaceFactor : 1;
        if (GetDistanceFromSightLine(center) > radius + SubjectWidth * room
            && Vector3.Distance(lens, center) > radius + Lens * ReturnFactor)
            return false;
        ref readonly var world = ref model.Transform.Matrix;
        if (!Matrix4x4.Invert(world, out var inside)) return false;
        var scale = MathF.Cbrt(MathF.Abs(world.GetDeterminant()));
        var returnFactor = isFadedOut ? ReturnFactor : 1;
        var from = Vector3.Transform(eye, inside);
        // Check lines at several distances from the subject. Otherwise, a tree trunk could fit between two lines.
        ReadOnlySpan<float> asides = [1, room, returnFactor * room];
        Span<Vector3> ways = stackalloc Vector3[Figure.Length * asides.Length];
        var count = 0;
        for (var n = 0; n < asides.Length; n++)
        {
            if (n > 0 && asides[n] == asides[n - 1]) continue;
            foreach (var spot in Figure)
            {
                var way = place + right * (spot.X * asides[n]) + Vector3.UnitY * spot.Y - eye;
                way *= MathF.Max(1 - HeldObjectDistance / way.Length(), 0);
                ways[count++] = Vector3.TransformNormal(way, inside);
            }
        }
        var up = Maths.Normalize(Vector3.TransformNormal(Vector3.UnitY, inside));
        var ball = new Ball(Vector3.Transform(lens, inside), Lens * returnFactor / scale, up);
        var mesh = model.Mesh!;
        foreach (var part in parts)
        {
            if (Vector3.Distance(part.Min, part.Max) * scale > MaxPartLength) continue;
            var corners = mesh.Indices.AsSpan(part.Indices);
            if (ball.TouchesBox(part) && ball.TouchesAnyTriangle(mesh.Vertices, corners)) return true;
            var size = part.Max - part.Min;
            var isThin = MathF.Max(size.X, size.Z) * scale < ThinWidth;
            foreach (var way in ways[..count])
                if (LineCrossesBox(from, way, part) && (isThin || LineCrossesAnyTriangle(from, way, mesh.Vertices, corners))) return true;
        }
        return false;
    }

    private static Model? FindModel(SceneObject thing)
    {
        Model? model = null;
        for (var at = thing; at is not null && model is null; at = at.Parent) model = at.GetBelow<Model>();
        return model;
    }

    private static bool LineCrossesBox(Vector3 from, Vector3 direction, in MeshPart box)
    {
        var (a, b) = ((box.Min - from) / direction, (box.Max - from) / direction);
        var (enter, leave) = (Vector3.Min(a, b), Vector3.Max(a, b));
        return MathF.Max(MathF.Max(enter.X, enter.Y), MathF.Max(enter.Z, 0))
            <= MathF.Min(MathF.Min(leave.X, leave.Y), MathF.Min(leave.Z, 1));
    }

    private static bool LineCrossesAnyTriangle(Vector3 from, Vector3 direction, Vertex[] vertices, ReadOnlySpan<ushort> corners)
    {
        for (var i = 0; i < corners.Length; i += 3)
        {
            var a = vertices[corners[i]].Position;
            var (ab, ac) = (vertices[corners[i + 1]].Position - a, vertices[corners[i + 2]].Position - a);
            var across = Vector3.Cross(direction, ac);
            var size = Vector3.Dot(ab, across);
            if (MathF.Abs(size) < 1e-9f) continue;
            var u = Vector3.Dot(from - a, across) / size;
            if (u is < 0 or > 1) continue;
            var turned = Vector3.Cross(from - a, ab);
            var v = Vector3.Dot(direction, turned) / size;
            if (v >= 0 && u + v <= 1 && Vector3.Dot(ac, turned) / size is >= 0 and <= 1) return true;
        }
        return false;
    }

    /// <summary>The sphere right in front of the camera, in the coordinates of a mesh.</summary>
    private readonly record struct Ball(Vector3 Center, float Radius, Vector3 Up)
    {
        public bool TouchesBox(in MeshPart box) => Vector3.Distance(Center, Vector3.Clamp(Center, box.Min, box.Max)) < Radius;

        public bool TouchesAnyTriangle(Vertex[] vertices, ReadOnlySpan<ushort> corners)
        {
            for (var i = 0; i < corners.Length; i += 3)
            {
                var (a, b, c) = (vertices[corners[i]].Position, vertices[corners[i + 1]].Position, vertices[corners[i + 2]].Position);
                // Ignore floors, because the camera may be just above one.
                var normal = Maths.Normalize(Vector3.Cross(b - a, c - a));
                if (Vector3.Dot(normal, Up) < 0.7f && Vector3.DistanceSquared(Center, GetClosestPoint(a, b, c, normal)) < Radius * Radius)
                    return true;
            }
            return false;
        }

        /// <summary>Returns the point of a triangle that is closest to the centre of the sphere.</summary>
        private Vector3 GetClosestPoint(Vector3 a, Vector3 b, Vector3 c, Vector3 normal)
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
