namespace Tables;

/// <summary>A gift that billiards players can buy for each other after a special achievement, such as five balls in a row.</summary>
public sealed class TableBilliards_Gift
{
    public const string FILE_PATH = "Billiards_Gift";

    public int ID;
    [RowOf<TableGift>] public int GiftID;
    public string? Group;
    public int GiftType; // The reason for the offer: 3 for three scoring shots in a row, 4 for five, 5 for winning in one turn.
    public int Discount; // Percentage of the normal price that is left to pay.
    public int DayTimes;
}
