using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>What lies between a camera and the one whom it follows.</summary>
/// <param name="Place">Where they stand.</param>
internal readonly record struct LineOfSight(Vector3 Eye, SceneObject Subject, Vector3 Place)
{
    // The shader knows the exact shape of the gap; it is no wider than this.
    private const float Width = 1;

    // The ground hides nobody.
    private const float Largest = 30;

    /// <summary>Whether something in a ball may hide them.</summary>
    public bool Meets(Vector3 center, float radius)
    {
        if (radius > Largest) return false;
        var way = Place + Vector3.UnitY - Eye;
        var share = Math.Clamp(Vector3.Dot(center - Eye, way) / MathF.Max(way.LengthSquared(), 1e-6f), 0, 1);
        return Vector3.DistanceSquared(center, Eye + way * share) < (radius + Width) * (radius + Width);
    }

    /// <summary>Whether something is a part of them.</summary>
    public bool Owns(SceneObject thing)
    {
        for (SceneObject? above = thing; above is not null; above = above.Parent)
            if (above == Subject) return true;
        return false;
    }
}
