namespace Drawing;

/// <summary>How the window opens.</summary>
public sealed record WindowSettings
{
    public string Title { get; init; } = "";

    /// <summary>What stands for the window in the desktop's bar: a picture file's bytes. Windows takes the program's own.</summary>
    public byte[]? Icon { get; init; }

    /// <summary>In the screen's own pixels; chosen by the screen when absent.</summary>
    public (int Width, int Height)? Size { get; init; }

    public bool IsFullScreen { get; init; }

    /// <summary>From 0 to 5; chosen by the graphics card when absent.</summary>
    public int? Quality { get; init; }
}
