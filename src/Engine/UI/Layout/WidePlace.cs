using System.Numerics;

namespace Engine;

/// <summary>
/// Adapts a UI rectangle to the shape of the surface. The position and size apply only while the surface is wider than it is tall.
/// </summary>
public sealed class WidePlace : Component
{
    private const float NarrowAspectRatio = 4 / 3f;
    private const float WideAspectRatio = 16 / 9f;

    public Anchor? At { get; set; }

    public Vector2? Size { get; set; }

    public Vector2? Offset { get; set; }

    /// <summary>The scale on surfaces of 16:9 or wider, where there is plenty of room beside the game.</summary>
    public float Scale { get; set; } = 1;

    /// <summary>The scale on surfaces of 4:3 or narrower, where there is the least room beside the game.</summary>
    public float LeastScale { get; set; } = 1;

    /// <summary>The largest factor by which the rectangle grows when a game for wide screens is running in an upright window.</summary>
    public float MostGrowth { get; set; } = 1;

    protected override void OnEnable()
    {
        World.Surface.Changed += UpdatePlaceAndScale;
        UpdatePlaceAndScale();
    }

    protected override void OnDisable() => World.Surface.Changed -= UpdatePlaceAndScale;

    private void UpdatePlaceAndScale()
    {
        var surface = World.Surface;
        Get<UIRect>()?.Wide = surface.IsWide ? this : null;
        if (Scale == LeastScale && MostGrowth == 1) return;
        var room = Math.Clamp((surface.Width / surface.Height - NarrowAspectRatio) / (WideAspectRatio - NarrowAspectRatio), 0, 1);
        Transform.LocalScale = new Vector3(
            float.Lerp(LeastScale, Scale, room) * Math.Clamp(surface.Growth / NarrowAspectRatio, 1, MostGrowth));
    }
}
