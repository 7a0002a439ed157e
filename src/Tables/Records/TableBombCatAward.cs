namespace Tables;

/// <summary>The coins for each place in the card game Bomb Cat. The row's ID is the number of players.</summary>
public sealed class TableBombCatAward
{
    public const string FILE_PATH = "BombCatAward";

    public int ID;
    public int[]? Award;
}
