namespace Server;

/// <summary>The result of one ranked game that a pair has played.</summary>
public sealed class RankedRecord
{
    public int Game;
    public bool IsWon;
    public int Change;
}
