namespace Tables;

/// <summary>The appearance of a fish's weapon at a certain level, in the fish arena.</summary>
public sealed class TableFishIO_Weapon
{
    public const string FILE_PATH = "FishIO_Weapon";

    public int ID;
    public int WeaponType;
    public int Level;
    [Asset] public string? Prefab;
}
