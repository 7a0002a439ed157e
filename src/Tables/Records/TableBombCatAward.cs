namespace Tables;

/// <summary>Coins by place, for a number of players.</summary>
public sealed class TableBombCatAward
{
    public const string FILE_PATH = "BombCatAward";

    public int ID;
    public int[]? Award;
}
