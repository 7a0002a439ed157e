namespace Server;

/// <summary>How far somebody has come with a game of levels.</summary>
internal sealed class LevelProgress
{
    public int Level = 1;
}
