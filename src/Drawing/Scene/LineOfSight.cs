using System.Numerics;

namespace Drawing;

/// <summary>What lies between a camera and the one whom it follows.</summary>
/// <param name="Subject">Where they stand.</param>
internal readonly record struct LineOfSight(Vector3 Eye, Vector3 Subject)
{
    // The shader knows the exact shape of the gap; it is no wider than this.
    private const float Width = 1;

    // The ground hides nobody.
    private const float Largest = 30;

    /// <summary>Whether something in a ball may hide them.</summary>
    public bool Meets(Vector3 center, float radius)
    {
        if (radius > Largest) return false;
        var way = Subject + Vector3.UnitY - Eye;
        var share = Math.Clamp(Vector3.Dot(center - Eye, way) / MathF.Max(way.LengthSquared(), 1e-6f), 0, 1);
        return Vector3.DistanceSquared(center, Eye + way * share) < (radius + Width) * (radius + Width);
    }
}
