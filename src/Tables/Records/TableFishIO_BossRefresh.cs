namespace Tables;

/// <summary>Seconds until the boss fish returns to the arena, depending on how quickly players have killed it.</summary>
public sealed class TableFishIO_BossRefresh
{
    public const string FILE_PATH = "FishIO_BossRefresh";

    public int ID;
    public int MaxDeathTime;
    public int NextRefreshDelay;
}
