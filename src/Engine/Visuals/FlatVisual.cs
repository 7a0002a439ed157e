using System.Numerics;

namespace Engine;

/// <summary>
/// A flat or transparent object in the world, such as a sprite, text or a line. All of these are drawn after the solid models.
/// </summary>
public abstract class FlatVisual : Component
{
    /// <summary>
    /// The drawing order. Objects with higher numbers are drawn over those with lower ones, even if they are farther away.
    /// </summary>
    public int Order { get; set; }

    /// <summary>A sphere around everything that is drawn. It is used to sort the objects, and to skip those that aren't visible.</summary>
    internal abstract (Vector3 Center, float Radius) Bounds { get; }

    internal abstract void AddQuads(QuadList quads, in Viewpoint view);

    /// <summary>Called once per frame, even if the object isn't visible.</summary>
    internal virtual void Run(float deltaSeconds) { }

    protected override void OnEnable() => World.Visuals.Flat.Add(this);

    protected override void OnDisable() => World.Visuals.Flat.Remove(this);
}
