namespace Tables;

/// <summary>A gift that players can buy for each other after a round of match-three.</summary>
public sealed class TableMatchThree_Gift
{
    public const string FILE_PATH = "MatchThree_Gift";

    public int ID;
    [RowOf<TableGift>] public int GiftID;
    public string? Group;
    public int GiftType;
    public int Discount;
    public int Priority;
    public int DayTimes;
}
