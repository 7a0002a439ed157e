/*
 * Turns the bytes of a content file into a sprite and packs a finished sprite for faster reading.
 * Read looks at the first bytes to choose between packed data, a plain picture and a drawing in
 * markup. Drawings and icons are painted on a temporary canvas in DrawImage, which DrawIcon,
 * DrawShape and DrawText fill. Pack and Unpack share one byte layout, so they must change
 * together. Errors in markup are reported to the file, and a bad shape doesn't stop the others.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Engine;

/// <summary>Reads sprites from content files. A sprite is a PNG or JPEG picture, an emoji, or a drawing of shapes and text.</summary>
public sealed partial class Sprite : IAsset<Sprite>, IPackable
{
    /// <summary>
    /// Read tests for these four bytes first. PNG, JPEG and markup all begin with other bytes, so
    /// packed data can't be confused with them.
    /// </summary>
    private static ReadOnlySpan<byte> Magic => "SPRT"u8;

    private const int IconSize = 160;

    /// <summary>The maximum width and height of a picture, in pixels. Larger pictures can't be loaded.</summary>
    private const int MaxSideLength = 4096;

    public static Sprite? Read(AssetFile file)
    {
        if (file.Bytes.Span.StartsWith(Magic)) return Unpack(file.Bytes.Span[Magic.Length..]);
        // Anything that doesn't start with "<" after white space and a byte order mark is treated
        // as a picture. An empty file goes on to the parser instead.
        if (file.Bytes.Length > 0 && file.Bytes.Span.TrimStart(" \t\r\n\uFEFF"u8) is not [(byte)'<', ..]) return Decode(file);
        if (ContentNode.Parse(file) is not { } root) return null;
        if (root.Name == "icon") return new Sprite(DrawIcon(root, file));
        var size = root.Read(file, "size", new Vector2(IconSize));
        var image = DrawImage((int)size.X, (int)size.Y, canvas =>
        {
            // Shapes are painted in the order of the file, so later ones cover earlier ones.
            foreach (var node in root.Children) DrawShape(canvas, node, size, file);
        });
        return new Sprite(image) { Border = root.Read(file, "border", Vector4.Zero), Pivot = root.Read(file, "pivot", new Vector2(0.5f)) };
    }

    /// <summary>
    /// The layout is the mark, then six floats (24 bytes) for border and pivot, then the PNG, which
    /// takes up the rest and so needs no length.
    /// </summary>
    public byte[] Pack()
    {
        using var png = Image.Encode(SKEncodedImageFormat.Png, 100);
        ReadOnlySpan<float> shape = [Border.X, Border.Y, Border.Z, Border.W, Pivot.X, Pivot.Y];
        return [.. Magic, .. MemoryMarshal.AsBytes(shape), .. png.AsSpan()];
    }

    /// <summary>Decodes a PNG or JPEG picture. Returns null if the data is invalid, or if the picture is too large to load.</summary>
    /// <param name="maxSideLength">A picture that is wider or higher than this, in pixels, is scaled down.</param>
    public static SKImage? Decode(ReadOnlySpan<byte> bytes, int maxSideLength = int.MaxValue)
    {
        // Check the size before decoding, because a huge picture could fill the memory.
        using var data = SKData.CreateCopy(bytes);
        using var codec = SKCodec.Create(data);
        // The pattern also fails when the codec is null, which is how unknown data ends up here.
        if (codec is not { Info: { Width: <= MaxSideLength, Height: <= MaxSideLength } }) return null;
        // Decode the picture now. Otherwise, this would delay the first frame in which it is drawn.
        using var bitmap = SKBitmap.Decode(codec);
        if (bitmap is null) return null;
        var image = SKImage.FromBitmap(bitmap);
        if (Math.Max(image.Width, image.Height) <= maxSideLength) return image;
        // The full picture is released once the smaller copy exists. The caller owns whichever
        // image is returned.
        using (image) return Shrink(image, maxSideLength);
    }

    /// <summary>Returns a copy of the picture that is at most this many pixels wide and high.</summary>
    public static SKImage Shrink(SKImage image, int maxSideLength)
    {
        // One factor for both sides keeps the proportions: 2048 x 1024 with a limit of 512 gives
        // 0.25, so 512 x 256. The cap of 1 means that small pictures are never enlarged.
        var share = Math.Min(1f, (float)maxSideLength / Math.Max(image.Width, image.Height));
        return DrawImage((int)(image.Width * share), (int)(image.Height * share), canvas => canvas.DrawImage(
            image, canvas.DeviceClipBounds, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear)));
    }

    private static Sprite? Unpack(ReadOnlySpan<byte> bytes)
    {
        // The mark is already cut off here, and at least 24 bytes must follow it. Floats 0 to 3
        // are the border, 4 and 5 the pivot.
        var shape = MemoryMarshal.Cast<byte, float>(bytes[..24]);
        return Decode(bytes[24..]) is { } image ? new Sprite(image) { Border = new Vector4(shape), Pivot = new Vector2(shape[4..]) } : null;
    }

    private static Sprite? Decode(AssetFile file)
    {
        if (Decode(file.Bytes.Span) is { } image) return new Sprite(image);
        file.ReportError(1, "expected a PNG or JPEG picture, or a drawing.");
        return null;
    }

    private static SKImage DrawImage(int width, int height, Action<SKCanvas> draw)
    {
        // A surface needs at least one pixel on each side. Shrinking 4000 x 2 to a limit of 1000
        // would otherwise give a height of 0.
        using var surface = SKSurface.Create(new SKImageInfo(Math.Max(width, 1), Math.Max(height, 1)));
        draw(surface.Canvas);
        return surface.Snapshot();
    }

    private static SKImage DrawIcon(ContentNode node, AssetFile file) => DrawImage(IconSize, IconSize, canvas =>
    {
        var text = node["value"] ?? "";
        using var paint = new SKPaint { IsAntialias = true };
        if (node["fill"] is not null)
        {
            paint.Color = node.Read(file, "fill", Color.White).ToSkia();
            canvas.DrawRoundRect(6, 6, IconSize - 12, IconSize - 12, 40, 40, paint);
        }
        if (node["ring"] is not null)
        {
            using var ring = new SKPaint
            {
                IsAntialias = true, IsStroke = true, StrokeWidth = 12, Color = node.Read(file, "ring", Color.White).ToSkia()
            };
            // The radius is 72 and the line is 12 wide, so the ring covers 66 to 78 pixels from
            // the centre and stays inside the 80 available.
            canvas.DrawCircle(IconSize / 2, IconSize / 2, IconSize / 2 - 8, ring);
        }
        // The first test applies to both ranges: a rune counts from 0x2601 to 0x2E7F or above
        // 0x1F000. Chinese characters such as 0x4E00 lie between them and get the smaller text
        // size.
        var isEmoji = text.EnumerateRunes().Any(rune => rune.Value > 0x2600 && rune.Value is < 0x2E80 or > 0x1F000);
        DrawText(
            canvas, text, new Vector2(IconSize), isEmoji ? 124 : 92,
            node.Read(file, "ink", node["fill"] is null ? ParseColor("#5B4550") : Color.White), paint);
    });

    /// <summary>Draws text in the centre of a box. Text that is too wide is drawn smaller.</summary>
    private static void DrawText(SKCanvas canvas, string text, Vector2 box, float size, Color color, SKPaint paint)
    {
        if (text.Length == 0) return;
        var layout = TextLayout.Create(text, size, bold: true, float.PositiveInfinity, 0, null);
        // Text may fill 92% of the width. In an icon that is 147.2 pixels, so text that is 294.4
        // wide at size 92 is laid out again at 46.
        if (layout.Size.X > box.X * 0.92f)
        {
            size *= box.X * 0.92f / layout.Size.X;
            layout.Dispose();
            layout = TextLayout.Create(text, size, bold: true, float.PositiveInfinity, 0, null);
        }
        using (layout) layout.Paint(canvas, box, new Vector2(0.5f), paint, color.ToSkia(), useTagColors: false);
    }

    private static Color ParseColor(string text) => Color.Parse(text, null);

    private static void DrawShape(SKCanvas canvas, ContentNode node, Vector2 pictureSize, AssetFile file)
    {
        var at = node.Read(file, "at", Vector2.Zero);
        // Without a size, the shape reaches to the lower right corner of the picture: at 20,30 in
        // a 160 x 160 picture, it is 140 x 130.
        var size = node.Read(file, "size", pictureSize - at);
        using var paint = new SKPaint { IsAntialias = true, Color = node.Read(file, "fill", Color.Clear).ToSkia() };
        using var shader = node["fillEnd"] is null ? null : SKShader.CreateLinearGradient(
            new SKPoint(0, at.Y), new SKPoint(0, at.Y + size.Y), [paint.Color, node.Read(file, "fillEnd", Color.White).ToSkia()],
            SKShaderTileMode.Clamp);
        paint.Shader = shader;
        using var line = new SKPaint
        {
            IsAntialias = true,
            IsStroke = true,
            StrokeCap = SKStrokeCap.Round,
            StrokeJoin = SKStrokeJoin.Round,
            StrokeWidth = node.Read(file, "width", 6f),
            Color = node.Read(file, "line", Color.Clear).ToSkia(),
        };
        // All shapes share one canvas, so the rotation and translation below must be undone by
        // Restore. Each case therefore leaves through break, even after an error, and never
        // returns.
        canvas.Save();
        canvas.RotateDegrees(node.Read(file, "turn", 0f), at.X + size.X / 2, at.Y + size.Y / 2);
        switch (node.Name)
        {
            case "box":
                var round = node.Read(file, "radius", 0f);
                canvas.DrawRoundRect(at.X, at.Y, size.X, size.Y, round, round, paint);
                canvas.DrawRoundRect(at.X, at.Y, size.X, size.Y, round, round, line);
                break;
            case "circle":
                canvas.DrawOval(SKRect.Create(at.X, at.Y, size.X, size.Y), paint);
                canvas.DrawOval(SKRect.Create(at.X, at.Y, size.X, size.Y), line);
                break;
            case "path":
                using (var path = SKPath.ParseSvgPathData(node["d"] ?? ""))
                {
                    if (path is null)
                    {
                        file.ReportError(node, "the path can't be read.");
                        break;
                    }
                    // Path coordinates are relative to "at". The size doesn't scale the path.
                    canvas.Translate(at.X, at.Y);
                    canvas.DrawPath(path, paint);
                    canvas.DrawPath(path, line);
                }
                break;
            case "text":
                canvas.Translate(at.X, at.Y);
                // The fill is read again because its default differs: text without one is black,
                // while other shapes stay transparent.
                DrawText(
                    canvas, node["value"] ?? "", size, node.Read(file, "letters", size.Y * 0.7f), node.Read(file, "fill", Color.Black),
                    paint);
                break;
            default:
                file.ReportError(node, $"there is no shape \"{node.Name}\".");
                break;
        }
        canvas.Restore();
    }
}
