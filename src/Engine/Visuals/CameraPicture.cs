using SkiaSharp;

namespace Engine;

/// <summary>A picture that a camera draws into, instead of drawing on the screen. It can be shown in the UI or saved as a photo.</summary>
public sealed class CameraPicture(int width, int height) : IDisposable
{
    public int Width => width;

    public int Height => height;

    /// <summary>The last picture that the camera has drawn, or null if there is none yet.</summary>
    public SKImage? Image { get; set; }

    /// <summary>Returns the pixels of the picture, or null if nothing was drawn. The renderer provides this function.</summary>
    public Func<SKBitmap?>? ReadPixels { get; set; }

    /// <summary>Called when the picture is no longer needed, so that the renderer can free its memory.</summary>
    public Action? FreeMemory { get; set; }

    /// <summary>Fills the picture with a colour. It is used when the game runs without a renderer.</summary>
    internal void Fill(Color color)
    {
        using var surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888));
        surface.Canvas.Clear(new SKColorF(color.R, color.G, color.B, color.A));
        var image = surface.Snapshot();
        Image = image;
        ReadPixels = () => SKBitmap.FromImage(image);
    }

    public void Dispose()
    {
        FreeMemory?.Invoke();
        FreeMemory = null;
        Image = null;
        ReadPixels = null;
    }
}
