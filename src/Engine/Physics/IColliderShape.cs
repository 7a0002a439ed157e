using Jitter2.Collision;

namespace Engine;

/// <summary>A physics shape that is part of a <see cref="Collider"/>.</summary>
internal interface IColliderShape : IDynamicTreeProxy
{
    Collider Owner { get; }
}
