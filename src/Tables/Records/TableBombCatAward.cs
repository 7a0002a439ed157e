namespace Tables;

/// <summary>The coins that players win in the card game Bomb Cat, by final rank. The row's ID is the number of players.</summary>
public sealed class TableBombCatAward
{
    public const string FILE_PATH = "BombCatAward";

    public int ID;
    public int[]? Award;
}
