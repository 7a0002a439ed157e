namespace Tables;

/// <summary>The look of a weapon at a level.</summary>
public sealed class TableFishIO_Weapon
{
    public const string FILE_PATH = "FishIO_Weapon";

    public int ID;
    public int WeaponType;
    public int Level;
    [Asset] public string? Prefab;
}
