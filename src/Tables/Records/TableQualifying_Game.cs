namespace Tables;

/// <summary>A ranked game: what winning and losing are worth.</summary>
public sealed class TableQualifying_Game
{
    public const string FILE_PATH = "Qualifying_Game";

    public int ID;
    public int WinScore;
    public int LoseScore;
    public int[]? RankScore;
    public int Weight;
    public int Version;
}
