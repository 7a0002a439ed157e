namespace Drawing;

/// <summary>Keeps a window open while one world follows another in it: as large as the player has made it, and where they put it.</summary>
public sealed class WindowFrame : IDisposable
{
    internal GlWindow? Window { get; set; }

    public void Dispose()
    {
        Window?.Dispose();
        Window = null;
    }
}
