using System.Numerics;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>A simple physics shape, such as a box, with its position inside a body.</summary>
internal sealed class SolidShape(Collider owner, RigidBodyShape solid, Vector3 center) : TransformedShape(solid, center), IColliderShape
{
    public Collider Owner => owner;

    public void SetPoseInBody(Vector3 position, Quaternion rotation)
    {
        Translation = position + Vector3.Transform(center, rotation);
        Transformation = JMatrix.CreateFromQuaternion(rotation);
    }

    // PERF: Ask the original shape, because its formula for ray hits is three times as fast as the general search.
    public override bool LocalRayCast(in JVector origin, in JVector direction, out JVector normal, out float lambda)
    {
        var turn = Transformation;
        var hit = OriginalShape.LocalRayCast(
            JVector.TransposedTransform(origin - Translation, turn), JVector.TransposedTransform(direction, turn), out normal, out lambda);
        normal = JVector.Transform(normal, turn);
        return hit;
    }
}
