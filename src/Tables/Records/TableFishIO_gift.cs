namespace Tables;

/// <summary>A gift that players can buy for their teammate after a round in the fish arena.</summary>
public sealed class TableFishIO_gift
{
    public const string FILE_PATH = "FishIO_gift";

    public int ID;
    public int Group;
    public int Weight;
    public int ConditionInt32;
    public int ConditionTime;
    [RowOf<TableGift>] public int GiftID;
    public int Discount;
}
