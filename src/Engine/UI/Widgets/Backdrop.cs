using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>
/// Carries the colours of the box on its object on over the whole window, or a picture: a window of another shape than
/// the surface has margins beside it.
/// </summary>
public sealed class Backdrop : UIVisual
{
    /// <summary>As high as the surface, with its middle in the middle; to both sides it goes on mirrored.</summary>
    public Sprite? Picture { get; set; }

    internal string Style => Object.Get<Image>()?.Style ?? "";

    internal override void Paint(UiPainter painter, SKCanvas canvas, Vector2 size, float alpha)
    {
        if (Picture is not { } picture) return;
        var scale = size.Y / picture.Height;
        var place = SKMatrix.CreateScaleTranslation(scale, scale, (size.X - picture.Width * scale) / 2, 0);
        using var shader = picture.Image.ToShader(
            SKShaderTileMode.Mirror, SKShaderTileMode.Clamp, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), place);
        painter.Fill.Shader = shader;
        painter.Fill.Color = SKColors.White.WithAlpha((byte)(255 * alpha));
        canvas.DrawPaint(painter.Fill);
        painter.Fill.Shader = null;
    }

    protected override void OnEnable() => World.Ui.Backdrops.Add(this);

    protected override void OnDisable() => World.Ui.Backdrops.Remove(this);
}
