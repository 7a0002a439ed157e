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
    /// The point of the sprite that is placed at the position of its object. It is a fraction of the sprite's size, measured from the lower
    /// left.
    /// </summary>
    public Vector2 Pivot { get; init; } = new(0.5f);

    /// <summary>
    /// The widths of the left, top, right and bottom border, in pixels. The borders keep their size when the picture is stretched.
    /// </summary>
    public Vector4 Border { get; init; }
}
