using System.Numerics;

namespace Engine;

/// <summary>
/// The picture that game code knows, as wide as the window asks. A game for upright screens has 1920 units of height, the
/// others 1440 and more on large displays. The window's own pixels appear in the last drawing step alone.
/// </summary>
public sealed class Surface
{
    private const float LandscapeHeight = 1440;
    private const float PortraitHeight = 1920;

    /// <summary>
    /// The least width for a height of 1 that games for wide screens are made for; in a narrower window they get more height.
    /// </summary>
    private const float NarrowestLandscape = 4 / 3f;

    /// <summary>A window that is narrower still has margins above and below.</summary>
    private const float Narrowest = 9 / 16f;

    /// <summary>
    /// A window of this height shows everything as large as it is meant; in a higher one all grows more slowly than the
    /// window.
    /// </summary>
    private const float UsualWindow = 720;

    private Vector2 window = new(1280, 720);
    private float letters = 1;

    public Surface() => Fit();

    /// <summary>Raised when the measures have changed.</summary>
    public event Action? Changed;

    public float Width { get; private set; }

    public float Height { get; private set; }

    public Vector2 Size => new(Width, Height);

    /// <summary>How much higher it is than what is shown was made for: 1, but for a wide game in a narrow window.</summary>
    public float Growth { get; private set; }

    /// <summary>Wider than high, whatever the game was made for.</summary>
    public bool IsWide => Width > Height;

    /// <summary>Units to the inch, for thresholds that mean a finger's width.</summary>
    public float Dpi => 400;

    /// <summary>What is shown was made for an upright screen. In a wide window it has room at both sides.</summary>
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

    /// <summary>By how much what was made for wide screens has to be scaled to be as large here as it is among its like.</summary>
    public float WideScale { get; private set; } = 1;

    /// <summary>Window pixels for one unit.</summary>
    public float PixelsPerUnit { get; private set; }

    /// <summary>The surface's upper left corner in the window, in whole pixels; the rest of the window is calm margin.</summary>
    public Vector2 Corner { get; private set; }

    /// <summary>How much of the window the surface takes, in whole pixels: half ones would leave a thin line beside it.</summary>
    public Vector2 Pixels { get; private set; }

    /// <summary>Takes the measures of a window that has changed.</summary>
    /// <param name="letterScale">How much larger than usual the player's system writes.</param>
    public void Resize(int width, int height, float letterScale = 1)
    {
        if (window == new Vector2(width, height) && letters == letterScale || width < 1 || height < 1) return;
        (window, letters) = (new Vector2(width, height), letterScale);
        Fit();
    }

    /// <summary>A point of the window, y from the top, as one of the surface, y from the bottom.</summary>
    public Vector2 FromWindow(Vector2 pixels)
    {
        var inside = (pixels - Corner) / PixelsPerUnit;
        return new Vector2(inside.X, Height - inside.Y);
    }

    /// <summary>A point of the surface as one of the window.</summary>
    public Vector2 ToWindow(Vector2 point) => new Vector2(point.X, Height - point.Y) * PixelsPerUnit + Corner;

    private void Fit()
    {
        var shape = MathF.Max(Narrowest, window.X / window.Y);
        var wideGrowth = MathF.Max(NarrowestLandscape / shape, 1);
        var shown = MathF.Min(window.Y, window.X / NarrowestLandscape) / letters;
        var wideHeight = MathF.Round(LandscapeHeight * MathF.Sqrt(MathF.Max(shown / UsualWindow, 1)) * wideGrowth);
        Growth = IsPortrait ? 1 : wideGrowth;
        Height = IsPortrait ? PortraitHeight : wideHeight;
        WideScale = Height / wideHeight;
        Width = MathF.Round(Height * shape);
        PixelsPerUnit = MathF.Min(window.X / Width, window.Y / Height);
        Pixels = new Vector2(MathF.Round(Width * PixelsPerUnit), MathF.Round(Height * PixelsPerUnit));
        Corner = new Vector2(MathF.Floor((window.X - Pixels.X) / 2), MathF.Floor((window.Y - Pixels.Y) / 2));
        Changed?.Invoke();
    }
}
