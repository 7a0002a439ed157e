namespace Tables;

/// <summary>How soon the boss fish returns, by how fast it was killed. Seconds.</summary>
public sealed class TableFishIO_BossRefresh
{
    public const string FILE_PATH = "FishIO_BossRefresh";

    public int ID;
    public int MaxDeathTime;
    public int NextRefreshDelay;
}
