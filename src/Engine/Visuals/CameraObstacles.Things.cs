using System.Numerics;

namespace Engine;

public readonly partial struct CameraObstacles
{
    /// <summary>
    /// The radius of a sphere right in front of the camera, in units. Everything in it is faded out, because it would fill the picture.
    /// </summary>
    private const float Lens = 1.5f;

    /// <summary>The distance from the camera within which clicks go through everything, in units.</summary>
    private const float ClickThroughDistance = 1.6f;

    /// <summary>
    /// The radius above which a thing is faded out in parts instead of as a whole, in units. An example is a Ferris wheel.
    /// </summary>
    private const float House = 8;

    // The length above which a part of a thing is never faded out, in units. Such parts belong to the ground or to a bridge.
    private const float MaxPartLength = 40;

    /// <summary>
    /// The radius above which a thing must also leave some space beside the subject, in units. Otherwise, a treetop could hide half of the
    /// picture.
    /// </summary>
    private const float LargeRadius = 2;
    private const float SideSpaceFactor = 3;

    /// <summary>
    /// How close to the subject a thing in front of them can be without being faded out, in units. It is usually something that they hold
    /// or lean on.
    /// </summary>
    private const float HeldObjectDistance = 0.35f;

    /// <summary>
    /// The width below which a thing counts as thin, in units. A string, for example, could hide a face without crossing any of the lines
    /// that are checked.
    /// </summary>
    private const float ThinWidth = 0.5f;

    /// <summary>
    /// How many times farther from the line of sight a thing must be before it becomes visible again. Otherwise, it would flicker at the
    /// limit.
    /// </summary>
    private const float ReturnFactor = 1.3f;

    /// <summary>
    /// The points of a person that must be visible, as distances to the right of their feet and above them. The feet themselves can be
    /// hidden.
    /// </summary>
    private static readonly Vector2[] Figure = [new(0, 1.55f), new(-0.5f, 1.2f), new(0.5f, 1.2f), new(-0.2f, 0.7f), new(0.2f, 0.7f)];

    /// <summary>Returns whether a click goes through a thing at a certain point, because the thing is faded out there.</summary>
    public bool LetsClickThrough(SceneObject thing, Vector3 point)
    {
        if (Vector3.Distance(eye, point) < ClickThroughDistance) return true;
        if (FindModel(thing) is not { Mesh: { } mesh } model || GetOwnerOpacity(thing) is not null) return false;
        if (!FadesInParts(model)) return IsObstacle(model, mesh.Parts, false);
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
    public bool Hides(SceneObject thing, Vector3 point)
    {
        if (FindModel(thing) is not { Mesh: { } mesh } model || !Matrix4x4.Invert(model.Transform.Matrix, out var inside)) return false;
        var (from, way) = (Vector3.Transform(eye, inside), Vector3.TransformNormal(point - eye, inside));
        foreach (var part in mesh.Parts)
            if (CrossesBox(from, way, part) && CrossesAnyTriangle(from, way, mesh.Vertices, mesh.Indices.AsSpan(part.Indices))) return true;
        return false;
    }

    /// <summary>
    /// Returns whether a thing is faded out in parts instead of as a whole. This is the case for houses. It also applies to what a ride
    /// hangs on, because its riders would otherwise seem to float in the air.
    /// </summary>
    internal bool FadesInParts(Model model)
    {
        if (HoldsRide(model)) return true;
        model.GetBounds(model.Mesh!, out _, out var radius);
        return radius > House;
    }

    /// <summary>Returns whether the subject's ride hangs on this model, like a swing on its frame.</summary>
    internal bool HoldsRide(Model model) => carrier is not null && carrier.Parent == model.Object;

    /// <summary>Returns whether a thing, or some of its parts, hides the subject or is right in front of the camera.</summary>
    /// <param name="isFadedOut">Whether the thing is already faded out.</param>
    internal bool IsObstacle(Model model, ReadOnlySpan<MeshPart> parts, bool isFadedOut)
    {
        model.GetBounds(model.Mesh!, out var center, out var radius);
        // On a ride, don't check the space beside the subject. What is there belongs to the ride, such as its engine.
        var room = carrier is null && radius > LargeRadius ? SideSpaceFactor : 1;
        if (GetSightDistance(center) > radius + SubjectWidth * room && Vector3.Distance(lens, center) > radius + Lens * ReturnFactor)
            return false;
        ref readonly var world = ref model.Transform.Matrix;
        if (!Matrix4x4.Invert(world, out var inside)) return false;
        var scale = MathF.Cbrt(MathF.Abs(world.GetDeterminant()));
        var returnFactor = isFadedOut ? ReturnFactor : 1;
        var from = Vector3.Transform(eye, inside);
        // Check lines at several distances from the subject. Lines far to the left and right alone could miss a tree trunk between them.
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
                if (CrossesBox(from, way, part) && (isThin || CrossesAnyTriangle(from, way, mesh.Vertices, corners))) return true;
        }
        return false;
    }

    private static Model? FindModel(SceneObject thing)
    {
        Model? model = null;
        for (var at = thing; at is not null && model is null; at = at.Parent) model = at.GetBelow<Model>();
        return model;
    }

    private static bool CrossesBox(Vector3 from, Vector3 direction, in MeshPart box)
    {
        var (a, b) = ((box.Min - from) / direction, (box.Max - from) / direction);
        var (enter, leave) = (Vector3.Min(a, b), Vector3.Max(a, b));
        return MathF.Max(MathF.Max(enter.X, enter.Y), MathF.Max(enter.Z, 0))
            <= MathF.Min(MathF.Min(leave.X, leave.Y), MathF.Min(leave.Z, 1));
    }

    private static bool CrossesAnyTriangle(Vector3 from, Vector3 direction, Vertex[] vertices, ReadOnlySpan<ushort> corners)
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
