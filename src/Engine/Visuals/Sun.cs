using System.Numerics;

namespace Engine;

/// <summary>A scene's light and air. The sun shines along its object's forward axis.</summary>
public sealed class Sun : Component
{
    public Color Light { get; set; } = new(1.05f, 0.98f, 0.84f);

    /// <summary>The light from above, and what the ground throws back.</summary>
    public Color Sky { get; set; } = new(0.62f, 0.74f, 0.95f);

    public Color Ground { get; set; } = new(0.52f, 0.46f, 0.40f);

    public float Ambient { get; set; } = 0.62f;

    public Color SkyTop { get; set; } = new(0.47f, 0.71f, 0.98f);

    public Color Horizon { get; set; } = new(0.84f, 0.93f, 1f);

    /// <summary>Where distance begins to fade, and by how much each unit fades more.</summary>
    public Vector2 Fog { get; set; } = new(45, 0.008f);

    public bool HasShadows { get; set; } = true;

    protected override void OnEnable() => World.Visuals.Add(this);

    protected override void OnDisable() => World.Visuals.Remove(this);
}
