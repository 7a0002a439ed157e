using System.Numerics;

namespace Engine;

/// <summary>What the pointer does, as its handlers get it. The same object serves every event: keep its values, not it.</summary>
public sealed class PointerEvent
{
    /// <summary>0 for the mouse's first button or the first finger.</summary>
    public int Touch { get; internal set; }

    public Vector2 Position { get; internal set; }

    /// <summary>The way since the last frame.</summary>
    public Vector2 Delta { get; internal set; }

    /// <inheritdoc cref="Touch.Speed"/>
    public Vector2 Speed { get; internal set; }

    public Vector2 Start { get; internal set; }

    /// <summary>Turns of the wheel, away from the player positive.</summary>
    public float Wheel { get; internal set; }

    /// <summary>Where a ray of the main camera met the handler's collider; for things in the world.</summary>
    public Vector3 WorldPoint { get; internal set; }
}
