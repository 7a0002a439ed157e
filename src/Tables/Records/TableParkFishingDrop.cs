namespace Tables;

/// <summary>An item that players can catch while fishing.</summary>
public sealed class TableParkFishingDrop
{
    public const string FILE_PATH = "ParkFishingDrop";

    [RowOf<TableItem>] public int ID;
    public int Weight;
    public int Amount;
    public int Broadcast; // 1 if all players in the park are told about the catch.
}
