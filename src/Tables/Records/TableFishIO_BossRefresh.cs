namespace Tables;

/// <summary>How long the boss fish stays away from the fish arena, in seconds. It depends on how quickly players killed it.</summary>
public sealed class TableFishIO_BossRefresh
{
    public const string FILE_PATH = "FishIO_BossRefresh";

    public int ID;
    public int MaxDeathTime;
    public int NextRefreshDelay;
}
