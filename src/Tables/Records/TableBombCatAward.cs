namespace Tables;

/// <summary>The coins that each rank wins in the card game Bomb Cat. There is a row for each number of players.</summary>
public sealed class TableBombCatAward
{
    public const string FILE_PATH = "BombCatAward";

    public int ID;
    public int[]? Award;
}
