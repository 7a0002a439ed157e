using SkiaSharp;

namespace Engine;

/// <summary>The picture of a particle that has none: white, fading toward its edge.</summary>
internal static class SoftDot
{
    public static Sprite Sprite { get; } = Draw();

    private static Sprite Draw()
    {
        const int Size = 64;
        using var surface = SKSurface.Create(new SKImageInfo(Size, Size, SKColorType.Rgba8888));
        using var shader = SKShader.CreateRadialGradient(
            new SKPoint(Size / 2, Size / 2), Size / 2, [SKColors.White, SKColors.White.WithAlpha(160), SKColors.White.WithAlpha(0)],
            [0, 0.5f, 1], SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader };
        surface.Canvas.DrawPaint(paint);
        return new Sprite(surface.Snapshot());
    }
}
