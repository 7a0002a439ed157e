namespace Drawing;

/// <summary>The settings with which the game's window opens.</summary>
public sealed record WindowSettings
{
    public string Title { get; init; } = "";

    /// <summary>The window's icon, as the content of an image file. Windows usually shows the program's own icon instead.</summary>
    public byte[]? Icon { get; init; }

    /// <summary>The window's size in screen pixels, or null to choose it automatically.</summary>
    public (int Width, int Height)? Size { get; init; }

    public bool IsFullScreen { get; init; }

    /// <summary>The quality level from 0 to 5, or null to choose it automatically.</summary>
    public int? Quality { get; init; }
}
