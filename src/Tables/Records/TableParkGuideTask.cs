namespace Tables;

/// <summary>A task in the guide book. Players who collect enough stamps get a prize.</summary>
public sealed class TableParkGuideTask
{
    public const string FILE_PATH = "ParkGuideTask";

    public int ID;
    public int Sort;
    public int Version;
    public string? Describe;
    public int Type; // 1 to collect silver stamps, 2 to collect golden ones.
    public int CompleteNum;
    public int RewardType;
    [RowOf<TableItem>, RowOf<TableAvatar>] public int[]? RewardSkin;
    [Asset] public string? IconRes;
}
