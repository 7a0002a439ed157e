using System.Numerics;

namespace Engine;

/// <summary>The light of a scene. The one that was switched on last counts.</summary>
public sealed class Sky : Component
{
    /// <summary>Where the sunlight goes.</summary>
    public Vector3 SunDirection { get; set; } = new(-0.55f, -1, -0.45f);

    public Color SunColor { get; set; } = new(1.05f, 0.98f, 0.84f);

    /// <summary>Light from above, also on what lies in the shade.</summary>
    public Color SkyLight { get; set; } = new(0.385f, 0.46f, 0.59f);

    /// <summary>Light that the ground throws back.</summary>
    public Color GroundLight { get; set; } = new(0.32f, 0.285f, 0.25f);

    /// <summary>A shine along the edges of things.</summary>
    public Color Rim { get; set; } = new(0.112f, 0.133f, 0.171f);

    /// <summary>How dark the shade is: 1 keeps all sunlight out.</summary>
    public float Shade { get; set; } = 1;

    public Color FogColor { get; set; } = new(0.78f, 0.89f, 1);

    /// <summary>The distance at which fog begins.</summary>
    public float FogStart { get; set; } = 35;

    /// <summary>How fast things fade beyond that; 0 for clear air.</summary>
    public float FogDensity { get; set; } = 0.012f;

    /// <summary>The colour of the sky straight ahead, where it meets the ground.</summary>
    public Color Horizon { get; set; } = new(0.76f, 0.88f, 1);

    /// <summary>The colour of the sky high above.</summary>
    public Color Top { get; set; } = new(0.38f, 0.64f, 0.98f);

    protected override void OnEnable() => World.Visuals.Add(this);

    protected override void OnDisable() => World.Visuals.Remove(this);
}
