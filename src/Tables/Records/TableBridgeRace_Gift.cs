namespace Tables;

/// <summary>A gift that players can buy for their teammate after a bridge race.</summary>
public sealed class TableBridgeRace_Gift
{
    public const string FILE_PATH = "BridgeRace_Gift";

    public int ID;
    [RowOf<TableGift>] public int GiftID;
    public int GiftType;
    public int Discount;
}
