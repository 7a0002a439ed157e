using SkiaSharp;

namespace Engine;

/// <summary>What a camera draws instead of the screen, for windows to show and photos to keep.</summary>
public sealed class CameraPicture(int width, int height) : IDisposable
{
    public int Width => width;

    public int Height => height;

    /// <summary>The picture as it was drawn last; none before.</summary>
    public SKImage? Image { get; set; }

    /// <summary>Reads the picture back from wherever it was drawn; none when nothing was.</summary>
    public Func<SKBitmap?>? Read { get; set; }

    /// <summary>Frees what the drawing side keeps for the picture.</summary>
    public Action? Freed { get; set; }

    /// <summary>Fills the picture with a colour, where nothing draws.</summary>
    internal void Fill(Color color)
    {
        using var surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888));
        surface.Canvas.Clear(new SKColorF(color.R, color.G, color.B, color.A));
        var image = surface.Snapshot();
        Image = image;
        Read = () => SKBitmap.FromImage(image);
    }

    public void Dispose()
    {
        Freed?.Invoke();
        Freed = null;
        Image = null;
        Read = null;
    }
}
