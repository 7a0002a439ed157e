namespace App;

/// <summary>Remembers whether the game was in full-screen mode when it was last closed.</summary>
internal sealed class FullScreenChoice(string dataFolder)
{
    private readonly string file = Path.Combine(dataFolder, "full-screen");

    public bool WasFullScreen => File.Exists(file);

    public void Save(bool isFullScreen)
    {
        try
        {
            if (isFullScreen) File.WriteAllBytes(file, []);
            else File.Delete(file);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // Ignore the error, because the player can switch to full-screen mode with F11.
        }
    }
}
