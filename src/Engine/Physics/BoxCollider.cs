/*
 * Builds a box shape from a size and scale, and rebuilds it when the size changes.
 */
using System.Numerics;
using Jitter2.Collision.Shapes;

namespace Engine;

public sealed class BoxCollider : Collider
{
    public Vector3 Size
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            RebuildShapes();
        }
    } = Vector3.One;

    private protected override RigidBodyShape CreateShape(Vector3 scale, out Vector3 center)
    {
        center = Center * scale;
        // Zero or negative sides become 0.001, so (2, 0, 1) at scale 1 gives (2, 0.001, 1).
        return new BoxShape(Vector3.Max(Size * scale, new Vector3(0.001f)));
    }
}
