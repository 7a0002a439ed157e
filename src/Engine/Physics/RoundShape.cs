using System.Numerics;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>A capsule that finds ray hits with a formula. This is several times as fast as the physics library's general search.</summary>
internal sealed class RoundShape(float radius, float length) : CapsuleShape(radius, length)
{
    public override bool LocalRayCast(in JVector origin, in JVector direction, out JVector normal, out float lambda)
    {
        normal = default;
        lambda = 0;
        Vector3 start = origin;
        Vector3 way = direction;
        var half = Length / 2;
        if ((start - new Vector3(0, Math.Clamp(start.Y, -half, half), 0)).LengthSquared() <= Radius * Radius) return true;

        lambda = float.MaxValue;
        // The ray can hit the side of the capsule or one of its round ends. Take the nearest hit.
        var first = GetSphereEntry(start with { Y = 0 }, way with { Y = 0 });
        if (MathF.Abs(start.Y + first * way.Y) <= half) lambda = first;
        lambda = MathF.Min(lambda, GetSphereEntry(start - new Vector3(0, half, 0), way));
        lambda = MathF.Min(lambda, GetSphereEntry(start + new Vector3(0, half, 0), way));
        if (lambda == float.MaxValue) return false;
        var at = start + way * lambda;
        normal = (at - new Vector3(0, Math.Clamp(at.Y, -half, half), 0)) / Radius;
        return true;
    }

    /// <summary>
    /// Returns where a ray enters the sphere around the origin, as a multiple of its direction, or float.MaxValue if it misses.
    /// </summary>
    private float GetSphereEntry(Vector3 start, Vector3 direction)
    {
        var speed = direction.LengthSquared();
        var nearing = -Vector3.Dot(start, direction);
        var root = nearing * nearing - speed * (start.LengthSquared() - Radius * Radius);
        if (speed < 1e-12f || root < 0) return float.MaxValue;
        var entry = (nearing - MathF.Sqrt(root)) / speed;
        return entry >= 0 ? entry : float.MaxValue;
    }
}
