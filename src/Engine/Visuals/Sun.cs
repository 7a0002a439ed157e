using System.Numerics;

namespace Engine;

/// <summary>The sunlight, sky and fog of a scene. The sun shines in the forward direction of its object.</summary>
public sealed class Sun : Component
{
    public Color Light { get; set; } = new(1.02f, 0.85f, 0.61f);

    /// <summary>The factor by which the light is brighter than the <see cref="Light"/> colour.</summary>
    public float Brightness { get; set; } = 1;

    /// <summary>The colour of the indirect light from the sky.</summary>
    public Color Sky { get; set; } = new(0.68f, 0.79f, 1.03f);

    public Color Ground { get; set; } = new(0.81f, 0.74f, 0.65f);

    public float Ambient { get; set; } = 0.62f;

    public Color SkyTop { get; set; } = new(0.28f, 0.58f, 0.98f);

    public Color Horizon { get; set; } = new(0.74f, 0.88f, 1f);

    /// <summary>The colour of the sun itself, and of the sky and the air around it.</summary>
    public Color Glow { get; set; } = new(1, 0.95f, 0.82f);

    /// <summary>X is the distance at which the fog begins, in units. Y is how much denser it gets with each additional unit.</summary>
    public Vector2 Fog { get; set; } = new(45, 0.0035f);

    public bool HasShadows { get; set; } = true;

    protected override void OnEnable() => World.Visuals.Add(this);

    protected override void OnDisable() => World.Visuals.Remove(this);
}
