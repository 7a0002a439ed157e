namespace Tables;

/// <summary>A prop that players can buy in the shop.</summary>
public sealed class TableShop_Props
{
    public const string FILE_PATH = "Shop_Props";

    public int ID;
    public int Type;
    [RowOf<TableProps>] public int GoodsID;
    public int TargetType;
    public int Price;
    public int ValidTime;
}
