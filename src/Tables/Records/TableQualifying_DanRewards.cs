namespace Tables;

/// <summary>A grade in the ranked mode, and the reward for reaching it. Grades have consecutive IDs.</summary>
public sealed class TableQualifying_DanRewards
{
    public const string FILE_PATH = "Qualifying_DanRewards";

    public int ID;
    public int DanBegin; // Minimum score for this grade.
    public int RewardCoins;
    public int RewardCardType;
    public int RewardCardAmount;
    public int DanType;
    public string? DanName;
    public int StarNum;
    [Asset] public string? DanIcon;
    [Asset] public string? RewardIcon;
    public string? RewardName;
    [Asset] public string? HeadFrame;
}
