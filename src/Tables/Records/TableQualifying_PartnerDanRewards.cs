namespace Tables;

/// <summary>What a couple gives each other on reaching a dan.</summary>
public sealed class TableQualifying_PartnerDanRewards
{
    public const string FILE_PATH = "Qualifying_PartnerDanRewards";

    [RowOf<TableQualifying_DanRewards>] public int ID;
    [RowOf<TableGift>] public int[]? CRewardGiftID;
    public int CRewardCount;
    [RowOf<TableGift>] public int[]? BRewardGiftID;
    public int BRewardCount;
    public bool IsPaidGift;
    public int CPriceDiscount;
    public int BPriceDiscount;
}
