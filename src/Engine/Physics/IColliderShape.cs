using Jitter2.Collision;

namespace Engine;

/// <summary>A shape in the physics library's tree that knows which collider it is a part of.</summary>
internal interface IColliderShape : IDynamicTreeProxy
{
    Collider Owner { get; }
}
