/*
 * Builds one shape from the radius, height and world scale, and rebuilds existing shapes when
 * either size changes.
 */
using System.Numerics;
using Jitter2.Collision.Shapes;

namespace Engine;

/// <summary>An upright capsule. Its height includes the round ends.</summary>
public sealed class CapsuleCollider : Collider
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

    public float Height
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            RebuildShapes();
        }
    } = 2;

    private protected override RigidBodyShape CreateShape(Vector3 scale, out Vector3 center)
    {
        center = Center * scale;
        var radius = MathF.Max(Radius * MathF.Max(scale.X, scale.Z), 0.001f);
        // Height 2 and radius 0.5 leave a straight part of 1; at X scale 3, 2 - 3 is clamped to 0.
        return new RoundShape(radius, MathF.Max(Height * scale.Y - 2 * radius, 0));
    }
}
