namespace Tables;

/// <summary>A type of door in the bridge race, and its effect on racers who run through it.</summary>
public sealed class TableBridgeRace_Props
{
    public const string FILE_PATH = "BridgeRace_Props";

    public int ID;
    [RowOf<TableBridgeRace_Buff>(nameof(TableBridgeRace_Buff.Type))] public int Buff;
    public int Weight;
}
