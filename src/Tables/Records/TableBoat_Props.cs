namespace Tables;

/// <summary>An object that floats in the sea battle, such as a weapon or a mine.</summary>
public sealed class TableBoat_Props
{
    public const string FILE_PATH = "Boat_Props";

    public int ID;
    public string? Name;
    public int LiveTime; // How long it floats, in seconds.
    public int Type; // 1 for a buff, 2 for a weapon, 3 for a mine.
    public int SubID; // ID of the buff, or number of the weapon.
    [Asset] public string? Prefab;
}
