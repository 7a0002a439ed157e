namespace Tables;

/// <summary>An item that players can buy in the shop.</summary>
public sealed class TableShop_Item
{
    public const string FILE_PATH = "Shop_Item";

    public int ID;
    public int Type;
    [RowOf<TableItem>] public int GoodsID;
    public int TargetType;
    public int Price;
    public int ValidTime;
}
