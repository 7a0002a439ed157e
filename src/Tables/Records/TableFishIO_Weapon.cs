namespace Tables;

/// <summary>The appearance of a fish's weapon in the fish arena, at a certain level.</summary>
public sealed class TableFishIO_Weapon
{
    public const string FILE_PATH = "FishIO_Weapon";

    public int ID;
    public int WeaponType;
    public int Level;
    [Asset] public string? Prefab;
}
