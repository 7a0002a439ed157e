using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>A picture for windows and for the world.</summary>
public sealed partial class Sprite(SKImage image)
{
    public SKImage Image => image;

    public int Width => image.Width;

    public int Height => image.Height;

    /// <summary>The point that a sprite in the world is placed by, as a share of its size from the lower left.</summary>
    public Vector2 Pivot { get; init; } = new(0.5f);

    /// <summary>The widths of the edges that keep their size when the picture is stretched: left, top, right, bottom.</summary>
    public Vector4 Border { get; init; }
}
