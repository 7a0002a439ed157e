namespace Tables;

/// <summary>A gift that the tank battle offers.</summary>
public sealed class TableTankBattleGift
{
    public const string FILE_PATH = "TankBattleGift";

    public int ID;
    [RowOf<TableGift>] public int GiftID;
    public string? Group;
    public int GiftCondition;
    public int GiftType;
    public int Weight;
    public int Discount;
}
