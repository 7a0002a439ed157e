namespace Tables;

/// <summary>A temporary effect on a boat in the sea battle, such as a higher speed.</summary>
public sealed class TableBoat_Buffer
{
    public const string FILE_PATH = "Boat_Buffer";

    public int ID;
    public string? Name;
    public int Type;
    public int DurationTime; // Seconds.
    public int AddShield;
    public float AddSpeedFactor;
    public int AddHp;
    public int AddLv;
    public int IsUnAttackable;
}
