using System.Numerics;

namespace Engine;

/// <summary>
/// The picture that game code knows: always 1440 units high in landscape and as wide as the window asks, always
/// 1080 × 1920 upright. The window's own pixels appear in the last drawing step alone.
/// </summary>
public sealed class Surface
{
    private const float LandscapeHeight = 1440;
    private const float LeastLandscapeWidth = 1920;

    private Vector2 window = new(1280, 720);

    public Surface() => Fit();

    /// <summary>Raised when the measures have changed.</summary>
    public event Action? Changed;

    public float Width { get; private set; }

    public float Height { get; private set; }

    public Vector2 Size => new(Width, Height);

    /// <summary>Units to the inch, for thresholds that mean a finger's width.</summary>
    public float Dpi => 400;

    public bool IsPortrait
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Fit();
        }
    }

    /// <summary>Window pixels for one unit.</summary>
    public float PixelsPerUnit { get; private set; }

    /// <summary>The surface's upper left corner in the window, in pixels; the rest of the window is calm margin.</summary>
    public Vector2 Corner { get; private set; }

    /// <summary>Takes the measures of a window that has changed.</summary>
    public void Resize(int width, int height)
    {
        if (window == new Vector2(width, height) || width < 1 || height < 1) return;
        window = new Vector2(width, height);
        Fit();
    }

    /// <summary>A point of the window, y from the top, as one of the surface, y from the bottom.</summary>
    public Vector2 FromWindow(Vector2 pixels)
    {
        var inside = (pixels - Corner) / PixelsPerUnit;
        return new Vector2(inside.X, Height - inside.Y);
    }

    private void Fit()
    {
        if (IsPortrait)
        {
            (Width, Height) = (1080, 1920);
        }
        else
        {
            Height = LandscapeHeight;
            Width = MathF.Max(LeastLandscapeWidth, MathF.Round(LandscapeHeight * window.X / window.Y));
        }
        PixelsPerUnit = MathF.Min(window.X / Width, window.Y / Height);
        Corner = (window - Size * PixelsPerUnit) / 2;
        Changed?.Invoke();
    }
}
