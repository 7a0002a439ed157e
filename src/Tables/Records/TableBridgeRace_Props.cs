namespace Tables;

/// <summary>The look of a door and the buff behind it.</summary>
public sealed class TableBridgeRace_Props
{
    public const string FILE_PATH = "BridgeRace_Props";

    public int ID;
    [RowOf<TableBridgeRace_Buff>(nameof(TableBridgeRace_Buff.Type))] public int Buff;
    public int Weight;
}
