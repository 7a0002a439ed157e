namespace Tables;

/// <summary>A type of tile on the maps of the tank battle.</summary>
public sealed class TableTankMapItem
{
    public const string FILE_PATH = "TankMapItem";

    public int ID;
    public string? Name;
    [Asset] public string? Prefab;
}
