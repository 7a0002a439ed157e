/*
 * Collects encoded pictures through AddWindow and arranges them in a captioned grid when Save is
 * called. Save splits them into pages of up to 20 in the order they were added, and DrawSheet
 * turns a page into one PNG. Save runs lazily: a sheet is drawn and written when the caller asks
 * for its path, so the result has to be enumerated.
 */
using SkiaSharp;

namespace Gallery;

/// <summary>Draws pictures of many game windows side by side, so that they can be compared at a glance.</summary>
public sealed class ContactSheet
{
    private const int Columns = 4;
    private const int RowsPerSheet = 5;
    private const int CellWidth = 480;
    private const int CellHeight = 270;
    private const int CaptionHeight = 28;

    private readonly List<(string Name, byte[] Picture)> windows = [];

    public void AddWindow(string windowName, byte[] picture) => windows.Add((windowName, picture));

    /// <summary>Saves the sheets and returns their paths. A single window gets no sheet.</summary>
    public IEnumerable<string> Save(string folder)
    {
        if (windows.Count < 2) yield break;
        var number = 0;
        foreach (var page in windows.Chunk(Columns * RowsPerSheet))
        {
            var file = Path.Combine(folder, $"sheet-{++number}.png");
            File.WriteAllBytes(file, DrawSheet(page));
            yield return file;
        }
    }

    private static byte[] DrawSheet((string Name, byte[] Picture)[] pictures)
    {
        // Round the number of rows up, so that the last page is no higher than needed: 5 pictures
        // give (5 + 3) / 4 = 2 rows, or 596 pixels.
        using var paper = SKSurface.Create(
            new SKImageInfo(Columns * CellWidth, (pictures.Length + Columns - 1) / Columns * (CellHeight + CaptionHeight)));
        using var font = new SKFont(SKTypeface.Default, 18);
        using var ink = new SKPaint { Color = SKColors.White, IsAntialias = true };
        paper.Canvas.Clear(new SKColor(40, 44, 60));
        for (var i = 0; i < pictures.Length; i++)
        {
            using var window = SKImage.FromEncodedData(pictures[i].Picture);
            // Fill the grid row by row. Picture 6, for example, is in column 2 of row 1, at (960,
            // 298).
            var (x, y) = (i % Columns * CellWidth, i / Columns * (CellHeight + CaptionHeight));
            // Scale width and height equally, so that portrait windows keep their shape.
            var scale = Math.Min((CellWidth - 8f) / window.Width, (CellHeight - 4f) / window.Height);
            var (width, height) = (window.Width * scale, window.Height * scale);
            // Centre the picture across the cell, below its caption. A picture of 1280x720 is
            // scaled by 0.36875 to 472x265.5, which leaves 4 pixels on either side.
            paper.Canvas.DrawImage(
                window, SKRect.Create(x + (CellWidth - width) / 2, y + CaptionHeight, width, height),
                new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
            paper.Canvas.DrawText(pictures[i].Name, x + 8, y + 20, SKTextAlign.Left, font, ink);
        }
        using var image = paper.Snapshot();
        using var png = image.Encode(SKEncodedImageFormat.Png, 100);
        return png.ToArray();
    }
}
