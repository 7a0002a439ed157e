using Jitter2.Collision;

namespace Engine;

/// <summary>A shape in the physics library that knows to which collider it belongs.</summary>
internal interface IColliderShape : IDynamicTreeProxy
{
    Collider Owner { get; }
}
