namespace Drawing;

/// <summary>How the window opens.</summary>
public sealed record WindowSettings
{
    public string Title { get; init; } = "";

    public int Width { get; init; } = 1280;

    public int Height { get; init; } = 720;

    public bool IsFullScreen { get; init; }

    /// <summary>From 0 to 5; chosen by the graphics card when absent.</summary>
    public int? Quality { get; init; }
}
