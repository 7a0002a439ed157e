namespace Tables;

/// <summary>A gift that billiards players can buy for each other after a special success, such as five balls in a row.</summary>
public sealed class TableBilliards_Gift
{
    public const string FILE_PATH = "Billiards_Gift";

    public int ID;
    [RowOf<TableGift>] public int GiftID;
    public string? Group;
    public int GiftType; // 3 three balls in a row, 4 five in a row, 5 all in one turn.
    public int Discount; // Percent of the price.
    public int DayTimes;
}
