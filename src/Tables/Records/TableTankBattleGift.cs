namespace Tables;

/// <summary>A gift that the two players of a tank battle can buy for each other.</summary>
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
