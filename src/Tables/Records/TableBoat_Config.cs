namespace Tables;

/// <summary>The rules of the sea battle. The table has only one row.</summary>
public sealed class TableBoat_Config
{
    public const string FILE_PATH = "Boat_Config";

    public int ID;
    public int PropsRefreshTime;
    public int KillNoticeTime;
    public int[]? ShieldPlusTimeByLv;
    public string[]? UpgradeTips; // Messages for reaching levels 1, 2, and so on.
    public int PentaKillCondition;
}
