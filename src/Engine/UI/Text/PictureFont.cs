using System.Buffers.Binary;
using System.Collections.Concurrent;
using SkiaSharp;

namespace Engine;

/// <summary>
/// A font whose characters are pictures, such as emoji. The pictures are read from the font's file, because some systems can't draw them.
/// </summary>
internal sealed class PictureFont
{
    private const uint Places = 0x43424C43;
    private const uint Pictures = 0x43424454;
    private const int HeaderSize = 9;

    private readonly ConcurrentDictionary<ushort, Letter?> letters = new();
    private readonly byte[] places;

    private PictureFont(SKTypeface face, byte[] places) => (Face, this.places) = (face, places);

    public SKTypeface Face { get; }

    public static PictureFont? TryCreate(SKTypeface? face) =>
        face is not null && face.TryGetTableData(Places, out var places) ? new PictureFont(face, places) : null;

    /// <summary>Returns the picture for a character, or null if the font has none.</summary>
    public Letter? FindPicture(ushort glyph) => letters.GetOrAdd(glyph, ReadPicture);

    private Letter? ReadPicture(ushort glyph)
    {
        var list = ReadInt(8);
        for (var entry = list; entry < list + 8 * ReadInt(16); entry += 8)
        {
            var (first, last) = (ReadShort(entry), ReadShort(entry + 2));
            if (glyph < first || glyph > last) continue;
            var part = list + ReadInt(entry + 4);
            // Only this format is supported, because emoji fonts store their large pictures in it.
            if ((ReadShort(part), ReadShort(part + 2)) != (1, 17)) return null;
            var place = part + 8 + 4 * (glyph - first);
            return ReadPicture(ReadInt(part + 4) + ReadInt(place), ReadInt(place + 4) - ReadInt(place));
        }
        return null;
    }

    private unsafe Letter? ReadPicture(int start, int length)
    {
        var bytes = new byte[length];
        fixed (byte* target = bytes)
            if (length <= HeaderSize || !Face.TryGetTableData(Pictures, start, length, (nint)target)) return null;
        float size = places[52];
        var (height, width, left, top, advance) =
            (bytes[0] / size, bytes[1] / size, (sbyte)bytes[2] / size, (sbyte)bytes[3] / size, bytes[4] / size);
        return SKImage.FromEncodedData(bytes.AsSpan(HeaderSize)) is { } picture
            ? new Letter(picture, SKRect.Create(left, -top, width, height), advance)
            : null;
    }

    private int ReadShort(int offset) => BinaryPrimitives.ReadUInt16BigEndian(places.AsSpan(offset));

    private int ReadInt(int offset) => BinaryPrimitives.ReadInt32BigEndian(places.AsSpan(offset));

    /// <param name="Box">The picture's position and size at a text size of 1, relative to where the character starts on the line.</param>
    internal sealed record Letter(SKImage Picture, SKRect Box, float Width)
    {
        private static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear, SKMipmapMode.Nearest);

        public void Paint(SKCanvas canvas, float x, float y, float size, SKPaint paint) =>
            canvas.DrawImage(
                Picture, SKRect.Create(x + Box.Left * size, y + Box.Top * size, Box.Width * size, Box.Height * size), Smooth, paint);
    }
}
