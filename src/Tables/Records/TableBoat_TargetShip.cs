namespace Tables;

/// <summary>An unmanned ship that players can sink in the sea battle.</summary>
public sealed class TableBoat_TargetShip
{
    public const string FILE_PATH = "Boat_TargetShip";

    public int ID;
    public string? Name;
    [Asset] public string? ResourcePath;
    public string? Color;
    public int RebornDuration; // Seconds.
    public float[]? StartPos;
    public float Speed;
    public float MovingRange;
    [RowOf<TableBoat_Buffer>] public int DefeatEffect; // Buff of the boat that sinks it.
}
