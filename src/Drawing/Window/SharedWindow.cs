namespace Drawing;

/// <summary>Keeps the game's window open while one world replaces another, so that its size and position stay the same.</summary>
public sealed class SharedWindow : IDisposable
{
    internal GlWindow? Window { get; set; }

    public void Dispose()
    {
        Window?.Dispose();
        Window = null;
    }
}
