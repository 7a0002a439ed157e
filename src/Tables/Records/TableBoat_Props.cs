namespace Tables;

/// <summary>An object that floats in the sea battle, such as a weapon or a mine.</summary>
public sealed class TableBoat_Props
{
    public const string FILE_PATH = "Boat_Props";

    public int ID;
    public string? Name;
    public int LiveTime; // Seconds.
    public int Type; // 1 gives a buff, 2 gives a weapon, 3 hurts.
    public int SubID; // The buff or the weapon.
    [Asset] public string? Prefab;
}
