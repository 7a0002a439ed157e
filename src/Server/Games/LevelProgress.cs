namespace Server;

/// <summary>The level that a player has reached in a mini-game with levels. It's saved with their account.</summary>
internal sealed class LevelProgress
{
    public int Level = 1;
}
