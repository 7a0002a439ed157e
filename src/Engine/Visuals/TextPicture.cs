using System.Text;
using SkiaSharp;

namespace Engine;

/// <summary>Draws a line of white text with a rim to a picture, each sign in a font that has it.</summary>
internal static class TextPicture
{
    public static Sprite Draw(string text, int height, bool bold, Color outline)
    {
        var style = bold ? SKFontStyle.Bold : SKFontStyle.Normal;
        using var main = SKFontManager.Default.MatchFamily("Noto Sans CJK SC", style) ?? SKTypeface.FromFamilyName(null, style);
        var pieces = Split(text, main, style);
        var rim = height / 9f;
        var width = rim * 2;
        foreach (var (piece, face) in pieces) width += Measure(piece, face, height);

        using var surface = SKSurface.Create(new SKImageInfo(Math.Clamp((int)width + 1, 1, 4096), (int)(height * 1.4f), SKColorType.Rgba8888));
        using var under = new SKPaint { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeWidth = rim, StrokeJoin = SKStrokeJoin.Round };
        under.ColorF = new SKColorF(outline.R, outline.G, outline.B, outline.A);
        using var over = new SKPaint { IsAntialias = true, Color = SKColors.White };
        foreach (var paint in outline.A > 0 ? new[] { under, over } : [over])
        {
            var x = rim;
            foreach (var (piece, face) in pieces)
            {
                using var font = new SKFont(face, height);
                surface.Canvas.DrawText(piece, x, height * 1.05f, SKTextAlign.Left, font, paint);
                x += font.MeasureText(piece);
            }
        }
        return new Sprite(surface.Snapshot());
    }

    private static float Measure(string piece, SKTypeface face, int height)
    {
        using var font = new SKFont(face, height);
        return font.MeasureText(piece);
    }

    private static List<(string Text, SKTypeface Face)> Split(string text, SKTypeface main, SKFontStyle style)
    {
        var pieces = new List<(string, SKTypeface)>();
        using var mainFont = new SKFont(main);
        var piece = new StringBuilder();
        var current = main;
        foreach (var sign in text.EnumerateRunes())
        {
            // Joiners and selectors belong to the sign before them.
            var joins = sign.Value is 0x200d or (>= 0xfe00 and <= 0xfe0f);
            var face = joins ? current : mainFont.ContainsGlyph(sign.Value) ? main : SKFontManager.Default.MatchCharacter(null, style, null, sign.Value) ?? main;
            if (face != current && piece.Length > 0)
            {
                pieces.Add((piece.ToString(), current));
                piece.Clear();
            }
            current = face;
            piece.Append(sign);
        }
        if (piece.Length > 0) pieces.Add((piece.ToString(), current));
        return pieces;
    }
}
