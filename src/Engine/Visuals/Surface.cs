using System.Numerics;

namespace Engine;

/// <summary>
/// The area on which the game draws. Its size is measured in surface units instead of pixels, so that code doesn't depend on the size of
/// the window.
/// </summary>
public sealed class Surface
{
    private const float LandscapeHeight = 1440;
    private const float PortraitHeight = 1920;

    /// <summary>
    /// The smallest aspect ratio for which games for wide screens are designed. In a narrower window, the surface gets taller.
    /// </summary>
    private const float MinLandscapeAspectRatio = 4 / 3f;

    /// <summary>The smallest aspect ratio of the surface. A narrower window has margins above and below it.</summary>
    private const float MinAspectRatio = 9 / 16f;

    /// <summary>The window height, in pixels, above which the UI grows more slowly than the window.</summary>
    private const float NormalWindowHeight = 720;

    private Vector2 window = new(1280, 720);
    private float letters = 1;

    public Surface() => UpdateSize();

    /// <summary>Raised when the size of the surface has changed.</summary>
    public event Action? Changed;

    public float Width { get; private set; }

    public float Height { get; private set; }

    public Vector2 Size => new(Width, Height);

    /// <summary>How many times taller the surface is than a game for wide screens expects. It is above 1 only in a narrow window.</summary>
    public float Growth { get; private set; }

    /// <summary>Whether the surface is wider than it is tall. This is possible even in a game for upright screens.</summary>
    public bool IsWide => Width > Height;

    /// <summary>Surface units per inch, to calculate how far a finger has moved.</summary>
    public float Dpi => 400;

    /// <summary>Whether the current game is designed for upright screens. In a wide window, it has free space on both sides.</summary>
    public bool IsPortrait
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            UpdateSize();
        }
    }

    /// <summary>The factor by which UI for wide screens is scaled in a game for upright screens, so that it keeps its usual size.</summary>
    public float WideScale { get; private set; } = 1;

    /// <summary>Window pixels per surface unit.</summary>
    public float PixelsPerUnit { get; private set; }

    /// <summary>
    /// The position of the surface's upper left corner in the window, in pixels. There can be a margin around the surface.
    /// </summary>
    public Vector2 Corner { get; private set; }

    /// <summary>
    /// The size of the surface in the window. It is rounded to whole pixels, because a fraction would leave a thin line at the edge.
    /// </summary>
    public Vector2 Pixels { get; private set; }

    /// <summary>Adapts the surface to a new window size in pixels.</summary>
    /// <param name="textScale">The text size in the player's system settings, where 1 is normal.</param>
    public void Resize(int windowWidth, int windowHeight, float textScale = 1)
    {
        if (window == new Vector2(windowWidth, windowHeight) && letters == textScale || windowWidth < 1 || windowHeight < 1) return;
        (window, letters) = (new Vector2(windowWidth, windowHeight), textScale);
        UpdateSize();
    }

    /// <summary>Converts a position in the window to a point on the surface. In the window, y points down.</summary>
    public Vector2 FromWindow(Vector2 windowPosition)
    {
        var inside = (windowPosition - Corner) / PixelsPerUnit;
        return new Vector2(inside.X, Height - inside.Y);
    }

    /// <summary>Converts a point on the surface to a position in the window.</summary>
    public Vector2 ToWindow(Vector2 surfacePoint) => new Vector2(surfacePoint.X, Height - surfacePoint.Y) * PixelsPerUnit + Corner;

    private void UpdateSize()
    {
        var shape = MathF.Max(MinAspectRatio, window.X / window.Y);
        var wideGrowth = MathF.Max(MinLandscapeAspectRatio / shape, 1);
        var shown = MathF.Min(window.Y, window.X / MinLandscapeAspectRatio) / letters;
        var wideHeight = MathF.Round(LandscapeHeight * MathF.Sqrt(MathF.Max(shown / NormalWindowHeight, 1)) * wideGrowth);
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
