namespace Engine;

/// <summary>A light source in the world. Only the lamps nearest to the camera give light, and none do without a graphics card.</summary>
public sealed class Lamp : Component
{
    public Color Light { get; set; } = new(1, 0.72f, 0.40f);

    public float Brightness { get; set; } = 1;

    /// <summary>How far the light reaches, in units.</summary>
    public float Reach { get; set; } = 10;

    protected override void OnEnable() => World.Visuals.Lamps.Add(this);

    protected override void OnDisable() => World.Visuals.Lamps.Remove(this);
}
