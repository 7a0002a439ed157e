namespace Tables;

/// <summary>A task in the guide book. Players who collect enough stamps get a prize.</summary>
public sealed class TableParkGuideTask
{
    public const string FILE_PATH = "ParkGuideTask";

    public int ID;
    public int Sort;
    public int Version;
    public string? Describe;
    public int Type; // 1 silver, 2 golden stamps.
    public int CompleteNum;
    public int RewardType;
    [RowOf<TableItem>, RowOf<TableAvatar>] public int[]? RewardSkin;
    [Asset] public string? IconRes; // The server makes a web address of it.
}
