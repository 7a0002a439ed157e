namespace Tables;

/// <summary>What happens to a boat for a while.</summary>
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
