/*
 * Gives one row per tank type and level; other tank battle tables refer to a row by its ID or, for
 * the players' tanks, by its TankType.
 */
namespace Tables;

/// <summary>A type of tank at a certain level.</summary>
public sealed class TableTankBattleTanks
{
    public const string FILE_PATH = "TankBattleTanks";

    public int ID;
    public int TankType;
    public int Level;
    public int BulletCount;
    public float BulletSpeed;
    public int BulletPower;
    public float MoveSpeed;
    public int Hp;
    public int Score;
    public float AttackIntervalMin; // Seconds.
    public float AttackIntervalMax;
    [Asset] public string? Icon;
    [Asset] public string? PrefabPath;
}
