namespace Server;

/// <summary>How far somebody has come with the puzzles.</summary>
internal sealed class PuzzleProgress
{
    public int Level = 1;
}
