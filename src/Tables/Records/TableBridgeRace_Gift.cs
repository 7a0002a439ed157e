namespace Tables;

/// <summary>A gift that the bridge race offers.</summary>
public sealed class TableBridgeRace_Gift
{
    public const string FILE_PATH = "BridgeRace_Gift";

    public int ID;
    [RowOf<TableGift>] public int GiftID;
    public int GiftType;
    public int Discount;
}
