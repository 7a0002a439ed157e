namespace Tables;

/// <summary>An avatar that players can buy in the shop.</summary>
public sealed class TableShop_Avatar
{
    public const string FILE_PATH = "Shop_Avatar";

    public int ID;
    public int Type;
    [RowOf<TableAvatar>] public int GoodsID;
    public int TargetType;
    public int Price;
    public int ValidTime;
}
