using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>
/// Fills the margins around the surface with a colour or a picture. There are margins only if the window has an unusual shape.
/// </summary>
public sealed class Backdrop : UIVisual
{
    /// <summary>The background picture. It is as high as the surface, and continues to the left and right as a mirror image.</summary>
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
