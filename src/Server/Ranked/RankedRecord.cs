namespace Server;

/// <summary>One ranked game of a pair.</summary>
public sealed class RankedRecord
{
    public int Game;
    public bool IsWon;
    public int Change;
}
