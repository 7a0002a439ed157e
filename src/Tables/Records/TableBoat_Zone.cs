namespace Tables;

/// <summary>An area of water in the sea battle, and the objects that float there.</summary>
public sealed class TableBoat_Zone
{
    public const string FILE_PATH = "Boat_Zone";

    public int ID;
    public string? Name;
    [RowOf<TableBoat_Props>] public Dictionary<int, int>? PropsDrop; // The weight of each prop. Higher weights are more likely.
    public string? ZoneRange; // The area as "x,z,width,depth".
}
