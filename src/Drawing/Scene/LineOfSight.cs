using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>What lies between a camera and the one whom it follows.</summary>
/// <param name="Place">Where they stand.</param>
internal readonly record struct LineOfSight(Vector3 Eye, SceneObject Subject, Vector3 Place)
{
    // The shader knows the exact shape of the gap; it is no wider than this.
    private const float Width = 1;

    // Whoever stands beside or before them is no hindrance; who runs at their heels is.
    private const float ArmLength = 0.3f;

    // So near, a head would fill the picture; half a metre farther away it is all there. Others stand before all else, too,
    // unless it is their friend who came nearer.
    private const float TooNear = 1.9f;
    private const float OthersTooNear = 2.9f;
    private const float Fading = 0.5f;
    private const float HeadHeight = 1.5f;

    // Whoever looks up past their own head sees no grain of it over the sky. 0 would be a gap.
    private const float Nothing = 1e-5f;

    // A dog at their heels hides nobody.
    private const float Small = 0.8f;

    // Of somebody who fades not even the eyes or the shoes stay behind, far as they may be from the rest.
    private const float Limbs = 2;

    // The ground hides nobody.
    private const float Largest = 30;

    /// <summary>Whether something in a ball may hide them.</summary>
    public bool Meets(Vector3 center, float radius) =>
        radius <= Largest && (DistanceTo(center) < radius + Width || Vector3.Distance(Eye, center) < radius + OthersTooNear);

    /// <summary>
    /// How much is shown of a part: all, or with a gap where it hides them, which is 0. Other people get no gap: they fade
    /// as a whole, and so does anybody to whom the camera comes too near.
    /// </summary>
    public float ShareOf(SceneObject part, Vector3 center, float radius)
    {
        if (!Meets(center, radius + Limbs)) return 1;
        for (var thing = part; thing is not null; thing = thing.Parent)
        {
            if (thing == Subject) return ShareFrom(Place, TooNear);
            if (thing.Get<CapsuleCharacter>() is not { } other) continue;
            var place = thing.Transform.Position;
            if (MathF.Max(other.Height, 2 * other.Radius) < Small) return ShareFrom(place, TooNear);
            // Seen from above, who runs behind them hides them with their head.
            var aside = MathF.Min(DistanceTo(place + Vector3.UnitY, ArmLength), DistanceTo(place + Vector3.UnitY * HeadHeight, ArmLength));
            var tooNear = Math.Clamp(HeadDistance(Place) - Fading, TooNear, OthersTooNear);
            return MathF.Min(ShareFrom(place, tooNear), Math.Clamp((aside - 0.25f) * 4, 0.25f, 1));
        }
        return 0;
    }

    /// <summary>How much is shown of somebody by their distance alone.</summary>
    private float ShareFrom(Vector3 place, float tooNear) =>
        Math.Clamp((HeadDistance(place) - tooNear) / Fading, Nothing, 1);

    private float HeadDistance(Vector3 place) => Vector3.Distance(Eye, place + Vector3.UnitY * HeadHeight);

    /// <param name="end">So far before them the line ends.</param>
    private float DistanceTo(Vector3 point, float end = 0)
    {
        var way = Place + Vector3.UnitY - Eye;
        way *= MathF.Max(1 - end / MathF.Max(way.Length(), 1e-3f), 0);
        var share = Math.Clamp(Vector3.Dot(point - Eye, way) / MathF.Max(way.LengthSquared(), 1e-6f), 0, 1);
        return Vector3.Distance(point, Eye + way * share);
    }
}
