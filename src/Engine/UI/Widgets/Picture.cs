using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>Shows what a camera sees, or a photo that a camera has taken.</summary>
public sealed class Picture : UIVisual
{
    [NotASetting]
    public CameraPicture? Source { get; set; }

    internal override void Paint(UiPainter painter, SKCanvas canvas, Vector2 size, float alpha)
    {
        if (Source?.Image is not { } image) return;
        painter.Fill.Color = SKColors.White.WithAlpha((byte)(255 * Color.A * alpha));
        canvas.DrawImage(image, SKRect.Create(size.X, size.Y), new SKSamplingOptions(SKFilterMode.Linear), painter.Fill);
    }
}
