namespace Tables;

/// <summary>A gift that a couple can find in a lucky bag.</summary>
public sealed class TableBlindBox
{
    public const string FILE_PATH = "BlindBox";

    public int ID;
    public int Group;
    public int Weight;
    [RowOf<TableGift>] public int GiftID;
}
