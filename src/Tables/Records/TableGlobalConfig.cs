namespace Tables;

/// <summary>General settings of the park. The table has only one row.</summary>
public sealed class TableGlobalConfig
{
    public const string FILE_PATH = "GlobalConfig";

    public int ID;
    [RowOf<TableGift>] public int BecomeCoupleGiftID;
    public float GiftHideDistance;
    [RowOf<TableProps>] public int ParkMazePrizePropsID;
    public int BoatMaxHp;
    public string[]? BlindBoxContentIntroduction;
    public int ChatCacheMax;
    public int WorldChatLimitCount;
    public int DuelInviteDuration; // In seconds, like all durations of duels.
    public int DuelMaxHp;
    public int DuelInitCoin;
    public int DuelTurnDuration;
    public int DuelDuration;
    public int DuelMaxCoin;
    public int DuelPunishDuration;
}
