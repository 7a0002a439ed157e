using System.Numerics;

namespace Engine;

/// <summary>
/// Something flat or see-through in the world: a sprite, a text, a line, particles. These are drawn after all solid
/// things, by order and then from far to near.
/// </summary>
public abstract class FlatVisual : Component
{
    /// <summary>Higher ones are drawn later, however near they are.</summary>
    public int Order { get; set; }

    /// <summary>The ball around what is shown, for leaving it out and for sorting.</summary>
    internal abstract (Vector3 Center, float Radius) Bounds { get; }

    internal abstract void Write(QuadList quads, in Viewpoint view);

    /// <summary>Called once a frame, seen or not.</summary>
    internal virtual void Run(float delta) { }

    protected override void OnEnable() => World.Visuals.Flat.Add(this);

    protected override void OnDisable() => World.Visuals.Flat.Remove(this);
}
