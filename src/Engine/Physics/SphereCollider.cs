/*
 * Supplies a sphere as the physics shape, rebuilt when the radius changes.
 */
using System.Numerics;
using Jitter2.Collision.Shapes;

namespace Engine;

public sealed class SphereCollider : Collider
{
    public float Radius
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            RebuildShapes();
        }
    } = 0.5f;

    private protected override RigidBodyShape CreateShape(Vector3 scale, out Vector3 center)
    {
        center = Center * scale;
        // A sphere can't stretch, so the largest scale counts: radius 0.5 at scale (1, 2, 3) gives
        // 1.5.
        return new SphereShape(MathF.Max(Radius * MathF.Max(scale.X, MathF.Max(scale.Y, scale.Z)), 0.001f));
    }
}
