/*
 * Keeps the settings of the game as plain fields without logic. The first part refers to rows of
 * TableProps and TableGift, and some of the gifts have their own CD or discount value beside them.
 * The second part holds the durations of the steps in a game.
 */
namespace Tables;

/// <summary>The rules of the card game Bomb Cat. Durations are in seconds, and discounts are percentages.</summary>
public sealed class TableBombCatConfig
{
    public const string FILE_PATH = "BombCatConfig";

    public int ID;
    [RowOf<TableProps>] public int RedealPropsID;
    [RowOf<TableGift>] public int GiftId1;
    public int GiftId1CD;
    [RowOf<TableGift>] public int GiftId2;
    public int GiftId2CD;
    [RowOf<TableGift>] public int GiftId3;
    public int GiftId3CD;
    /// <summary>
    /// Each element is the ID of a gift, whereas the other gift fields hold one ID.
    /// </summary>
    [RowOf<TableGift>] public int[]? NormalGiftID;
    [RowOf<TableGift>] public int SpecialGiftID;
    [RowOf<TableGift>] public int Plus4GiftID;
    public int Plus4GiftDiscount;
    [RowOf<TableGift>] public int TheOneGiftID;
    public int TheOneGiftDiscount;
    public float TheOneGiftCondition;
    [RowOf<TableGift>] public int ChampionGiftID;
    public int ChampionGiftDiscount;
    public int StartCountDownDuration;
    public int TurnStartDuration;
    public int WaitNextOperationDuration;
    public int DrawBombWithDefuseDuration;
    public int DrawBombWithoutDefuseDuration;
    public int RestoreBombDuration;
    public int RobChooseDuration;
    /// <summary>
    /// Four durations have an Offline twin. WaitNextOperationDuration and RobChooseDuration have
    /// none.
    /// </summary>
    public int OfflineTurnStartDuration;
    public int OfflineDrawBombWithDefuseDuration;
    public int OfflineDrawBombWithoutDefuseDuration;
    public int OfflineRestoreBombDuration;
}
