namespace Tables;

/// <summary>Gifts that two partners can give each other when they reach a grade in the ranked mode.</summary>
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
