namespace Tables;

/// <summary>A game that can be played in the ranked mode, with the points for a victory and a defeat.</summary>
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
