/*
 * Lays out the text once and paints it twice into a picture just large enough for the letters and
 * their outline.
 */
using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>Draws white text with an outline into a new picture.</summary>
internal static class TextPicture
{
    public static Sprite Draw(string text, float letterHeight, bool isBold, Color outlineColor)
    {
        using var layout = TextLayout.Create(text, letterHeight, isBold, float.PositiveInfinity, 0, null);
        // The stroke is centred on the edge of the letters, so half of it lies outside. Letters 48
        // high get a rim of 6, which adds 3 pixels on each side.
        var rim = letterHeight / 8;
        var size = layout.Size + new Vector2(rim);
        using var surface = SKSurface.Create(
            new SKImageInfo(Math.Clamp((int)size.X + 1, 1, 4096), Math.Clamp((int)size.Y + 1, 1, 4096), SKColorType.Rgba8888));
        using var paint = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = rim, StrokeJoin = SKStrokeJoin.Round };
        // The outline comes first, so that the white letters cover its inner half.
        if (outlineColor.A > 0) layout.Paint(surface.Canvas, size, new Vector2(0.5f), paint, outlineColor.ToSkia(), useTagColors: false);
        paint.IsStroke = false;
        layout.Paint(surface.Canvas, size, new Vector2(0.5f), paint, SKColors.White, useTagColors: false);
        return new Sprite(surface.Snapshot());
    }
}
