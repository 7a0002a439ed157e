using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>A picture for the UI or for the world.</summary>
public sealed partial class Sprite(SKImage image)
{
    public SKImage Image => image;

    public int Width => image.Width;

    public int Height => image.Height;

    /// <summary>
    /// The point of the sprite that is placed at its object's position, from 0 at the lower left to 1 at the upper right.
    /// </summary>
    public Vector2 Pivot { get; init; } = new(0.5f);

    /// <summary>The widths of the left, top, right and bottom border, in pixels. Borders aren't stretched when the picture is.</summary>
    public Vector4 Border { get; init; }
}
