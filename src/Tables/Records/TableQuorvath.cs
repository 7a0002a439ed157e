namespace Tables;

/// <summary>A gift that players can buy for each other in the game Quorvath.</summary>
public sealed class TableQuorvath
{
    public const string FILE_PATH = "Quorvath";

    public int ID;
    [RowOf<TableGift>] public int GiftID;
    public string? Group;
    public int GiftType;
    public int Condition;
    public int Discount;
}
