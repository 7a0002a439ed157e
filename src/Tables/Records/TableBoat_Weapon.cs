namespace Tables;

/// <summary>A weapon of a boat in the sea battle.</summary>
public sealed class TableBoat_Weapon
{
    public const string FILE_PATH = "Boat_Weapon";

    public int ID;
    public string? Name;
    public int Type;
    public float AttackRange;
    public float DamageRange;
    [RowOf<TableBoat_Props>] public int GenerateProps;
    [Asset] public string? AttackRangeEffect;
    [Asset] public string? WeaponIcon;
}
