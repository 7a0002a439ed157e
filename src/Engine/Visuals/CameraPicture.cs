using SkiaSharp;

namespace Engine;

/// <summary>A picture that a camera draws into and that windows show.</summary>
public sealed class CameraPicture(int width, int height)
{
    public int Width => width;

    public int Height => height;

    /// <summary>What was drawn last; none before the first time.</summary>
    public SKImage? Image { get; set; }
}
