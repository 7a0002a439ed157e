namespace Tables;

/// <summary>An item that can be in a treasure box.</summary>
public sealed class TableParkAirdropDrop
{
    public const string FILE_PATH = "ParkAirdropDrop";

    [RowOf<TableItem>] public int ID;
    public int Weight;
    public int Amount;
}
