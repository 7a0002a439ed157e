/*
 * Keeps the settings of a round as plain fields without logic. Energy points and props each have a
 * refresh interval, a batch count and a maximum, while NPCs have only an interval and a maximum.
 */
namespace Tables;

/// <summary>The rules of the fish arena mini-game. Times are in seconds. The table has only one row.</summary>
public sealed class TableFishIO_Config
{
    public const string FILE_PATH = "FishIO_Config";

    public int ID;
    public float EnergyBarCapacity;
    public float EnergyConsumeSpeed;
    public int GameTime;
    public int MaxHeadCount;
    public int NpcRefreshInterval;
    public int MaxNpcCount;
    /// <summary>
    /// Only for the first boss. The delay after a kill is in TableFishIO_BossRefresh.
    /// </summary>
    public int BossFirstRefreshInterval;
    public int BornProtectDuration;
    public float MapSizeHeight;
    public float MapSizeWidth;
    public int EnergyPointRefreshInterval;
    public int EnergyPointMaxCount;
    public int EnergyPointBatchCount;
    public int SwitchHostDuration;
    public int BossNoticeAhead;
    public int PropRefreshMaxCount;
    public int PropRefreshInterval;
    public int PropBatchCount;
    public float FishMeatRange;
    public int ScenePlayerCount;
    public int PlayerRebornDuration;
}
