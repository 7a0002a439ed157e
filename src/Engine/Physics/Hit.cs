using System.Numerics;

namespace Engine;

/// <summary>The point at which a ray or a moving shape hits a collider.</summary>
public readonly record struct Hit(Collider Collider, Vector3 Point, Vector3 Normal, float Distance)
{
    public SceneObject Object => Collider.Object;
}
