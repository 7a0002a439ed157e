namespace Tables;

/// <summary>A tile of the tank maps.</summary>
public sealed class TableTankMapItem
{
    public const string FILE_PATH = "TankMapItem";

    public int ID;
    public string? Name;
    [Asset] public string? Prefab;
}
