using System.Numerics;
using Jitter2.Collision;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>Finds colliders with rays and simple shapes. Triggers are only found on request.</summary>
public sealed partial class PhysicsSpace
{
    private const float Far = 10_000;

    private readonly List<IDynamicTreeProxy> candidates = [];

    /// <summary>Finds the nearest collider that a ray hits.</summary>
    public bool Raycast(
        Vector3 origin, Vector3 direction, out Hit hit, float distance = Far, LayerMask? layers = null, bool includeTriggers = false)
    {
        hit = default;
        var nearest = distance;
        direction = Maths.Normalize(direction);
        foreach (var proxy in FindPossibleHits(origin, direction * distance))
        {
            if (!MatchesFilter(proxy, layers, includeTriggers, out var shape, out var collider)) continue;
            if (!shape.RayCast(origin, direction, out var normal, out var lambda) || lambda > nearest) continue;
            nearest = lambda;
            hit = new Hit(collider, origin + direction * lambda, normal, lambda);
        }
        return hit.Collider is not null;
    }

    /// <summary>Finds all colliders that a ray hits. Each is listed once, and the nearest comes first.</summary>
    public void RaycastAll(
        Vector3 origin, Vector3 direction, List<Hit> hits, float distance = Far, LayerMask? layers = null, bool includeTriggers = false)
    {
        hits.Clear();
        direction = Maths.Normalize(direction);
        foreach (var proxy in FindPossibleHits(origin, direction * distance))
        {
            if (!MatchesFilter(proxy, layers, includeTriggers, out var shape, out var collider)) continue;
            if (shape.RayCast(origin, direction, out var normal, out var lambda) && lambda <= distance)
                AddNearestHit(hits, new Hit(collider, origin + direction * lambda, normal, lambda));
        }
        hits.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
    }

    /// <summary>Finds the nearest collider that a moving sphere hits. Colliders that overlap the sphere at the start are ignored.</summary>
    public bool SphereCast(
        Vector3 origin, float radius, Vector3 direction, out Hit hit, float distance = Far, LayerMask? layers = null,
        bool includeTriggers = false)
    {
        hit = default;
        var nearest = distance;
        direction = Maths.Normalize(direction);
        var ball = SupportPrimitives.CreateSphere(radius);
        var way = direction * distance;
        var box = new JBoundingBox(
            Vector3.Min(origin, origin + way) - new Vector3(radius), Vector3.Max(origin, origin + way) + new Vector3(radius));
        foreach (var proxy in FindPossibleHits(box))
        {
            if (!MatchesFilter(proxy, layers, includeTriggers, out var shape, out var collider)) continue;
            if (!shape.Sweep(ball, JQuaternion.Identity, origin, direction, out _, out var point, out var normal, out var lambda)) continue;
            if (lambda <= 0 || lambda > nearest) continue;
            nearest = lambda;
            hit = new Hit(collider, point, Against(normal, direction), lambda);
        }
        return hit.Collider is not null;
    }

    public void FindInSphere(
        Vector3 center, float radius, List<Collider> results, LayerMask? layers = null, bool includeTriggers = false) =>
        FindInShape(SupportPrimitives.CreateSphere(radius), center, new Vector3(radius), results, layers, includeTriggers);

    public void FindInBox(
        Vector3 center, Vector3 halfSize, List<Collider> results, LayerMask? layers = null, bool includeTriggers = false) =>
        FindInShape(SupportPrimitives.CreateBox(Vector3.Max(halfSize, new Vector3(0.0005f))), center, halfSize, results, layers,
            includeTriggers);

    internal List<IDynamicTreeProxy> FindPossibleHits(JBoundingBox box)
    {
        ApplyMovements();
        candidates.Clear();
        space.DynamicTree.Query(candidates, box);
        return candidates;
    }

    private List<IDynamicTreeProxy> FindPossibleHits(Vector3 origin, Vector3 way)
    {
        ApplyMovements();
        candidates.Clear();
        // PERF: Search along the ray, because a box around a long, diagonal ray would contain many more shapes.
        space.DynamicTree.Query(candidates, origin, way);
        return candidates;
    }

    private void FindInShape<T>(T solid, Vector3 center, Vector3 halfSize, List<Collider> results, LayerMask? layers, bool includeTriggers)
        where T : ISupportMappable
    {
        results.Clear();
        foreach (var proxy in FindPossibleHits(new JBoundingBox(center - halfSize, center + halfSize)))
        {
            if (!MatchesFilter(proxy, layers, includeTriggers, out var shape, out var collider) || results.Contains(collider)) continue;
            if (NarrowPhase.Overlap(solid, shape, JQuaternion.Identity, shape.RigidBody!.Orientation, center, shape.RigidBody.Position))
                results.Add(collider);
        }
    }

    private static bool MatchesFilter(
        IDynamicTreeProxy proxy, LayerMask? layers, bool includeTriggers, out RigidBodyShape shape, out Collider collider)
    {
        shape = (RigidBodyShape)proxy;
        collider = ((IColliderShape)proxy).Owner;
        return (includeTriggers || !collider.IsTrigger) && (layers is not { } mask || mask.Has(collider.Object.Layer));
    }

    /// <summary>
    /// Returns the surface normal that points against the movement, because the physics library may return the opposite one.
    /// </summary>
    private static Vector3 Against(Vector3 surfaceNormal, Vector3 movement) =>
        Vector3.Dot(surfaceNormal, movement) > 0 ? -surfaceNormal : surfaceNormal;

    /// <summary>Adds a hit, but keeps only the nearest one for each collider, because a ray can hit many triangles of a mesh.</summary>
    private static void AddNearestHit(List<Hit> hits, Hit hit)
    {
        for (var i = 0; i < hits.Count; i++)
        {
            if (hits[i].Collider != hit.Collider) continue;
            if (hit.Distance < hits[i].Distance) hits[i] = hit;
            return;
        }
        hits.Add(hit);
    }
}
