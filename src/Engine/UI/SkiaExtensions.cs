/*
 * Unpacks a colour for Skia, with red in the lowest byte and alpha in the highest.
 */
using SkiaSharp;

namespace Engine;

internal static class SkiaExtensions
{
    public static SKColor ToSkia(this Color color)
    {
        var bits = color.Rgba;
        return new SKColor((byte)bits, (byte)(bits >> 8), (byte)(bits >> 16), (byte)(bits >> 24));
    }
}
