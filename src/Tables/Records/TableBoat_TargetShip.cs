namespace Tables;

/// <summary>An unmanned ship that players can sink in the sea battle.</summary>
public sealed class TableBoat_TargetShip
{
    public const string FILE_PATH = "Boat_TargetShip";

    public int ID;
    public string? Name;
    [Asset] public string? ResourcePath;
    public string? Color;
    public int RebornDuration; // Seconds until a new ship replaces a sunk one.
    public float[]? StartPos;
    public float Speed;
    public float MovingRange;
    [RowOf<TableBoat_Buffer>] public int DefeatEffect; // The buff for the boat that sinks this ship.
}
