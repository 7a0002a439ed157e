namespace App;

/// <summary>Whether the player had the whole screen when they last played: a file is there for it.</summary>
internal sealed class FullScreenChoice(string dataFolder)
{
    private readonly string file = Path.Combine(dataFolder, "full-screen");

    public bool WasChosen => File.Exists(file);

    public void Keep(bool isChosen)
    {
        try
        {
            if (isChosen) File.WriteAllBytes(file, []);
            else File.Delete(file);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // F11 is near.
        }
    }
}
