using SkiaSharp;

namespace Engine;

/// <summary>The default picture of a particle. It is a white dot with a soft edge.</summary>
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
