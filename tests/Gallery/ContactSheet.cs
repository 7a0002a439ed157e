using SkiaSharp;

namespace Gallery;

/// <summary>Draws pictures of many game windows side by side, so that they can be compared at a glance.</summary>
public sealed class ContactSheet
{
    private const int Across = 4;
    private const int Down = 5;
    private const int Width = 480;
    private const int Height = 270;
    private const int Caption = 28;

    private readonly List<(string Name, byte[] Picture)> windows = [];

    public void Add(string name, byte[] picture) => windows.Add((name, picture));

    /// <summary>Saves the sheets and returns their paths. A single window gets no sheet.</summary>
    public IEnumerable<string> Save(string folder)
    {
        if (windows.Count < 2) yield break;
        var number = 0;
        foreach (var page in windows.Chunk(Across * Down))
        {
            var file = Path.Combine(folder, $"sheet-{++number}.png");
            File.WriteAllBytes(file, Draw(page));
            yield return file;
        }
    }

    private static byte[] Draw((string Name, byte[] Picture)[] page)
    {
        using var paper = SKSurface.Create(new SKImageInfo(Across * Width, (page.Length + Across - 1) / Across * (Height + Caption)));
        using var font = new SKFont(SKTypeface.Default, 18);
        using var ink = new SKPaint { Color = SKColors.White, IsAntialias = true };
        paper.Canvas.Clear(new SKColor(40, 44, 60));
        for (var i = 0; i < page.Length; i++)
        {
            using var window = SKImage.FromEncodedData(page[i].Picture);
            var (x, y) = (i % Across * Width, i / Across * (Height + Caption));
            // Scale width and height equally, so that portrait windows keep their shape.
            var scale = Math.Min((Width - 8f) / window.Width, (Height - 4f) / window.Height);
            var (width, height) = (window.Width * scale, window.Height * scale);
            paper.Canvas.DrawImage(
                window, SKRect.Create(x + (Width - width) / 2, y + Caption, width, height),
                new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
            paper.Canvas.DrawText(page[i].Name, x + 8, y + 20, SKTextAlign.Left, font, ink);
        }
        using var image = paper.Snapshot();
        using var png = image.Encode(SKEncodedImageFormat.Png, 100);
        return png.ToArray();
    }
}
