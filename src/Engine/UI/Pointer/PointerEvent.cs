using System.Numerics;

namespace Engine;

/// <summary>Describes what the pointer is doing. Don't keep a reference to this object, because it is reused for later events.</summary>
public sealed class PointerEvent
{
    /// <summary>The number of the finger. It is 0 for the first finger and for the left mouse button.</summary>
    public int Touch { get; internal set; }

    public Vector2 Position { get; internal set; }

    /// <summary>The pointer's movement since the last frame, in surface units.</summary>
    public Vector2 Delta { get; internal set; }

    /// <summary>The pointer's speed in surface units per second.</summary>
    public Vector2 Speed { get; internal set; }

    public Vector2 Start { get; internal set; }

    /// <summary>How far the mouse wheel was turned. Positive values mean that it was turned away from the player.</summary>
    public float Wheel { get; internal set; }

    /// <summary>The point at which the pointer hits the collider of an object in the world.</summary>
    public Vector3 WorldPoint { get; internal set; }
}
