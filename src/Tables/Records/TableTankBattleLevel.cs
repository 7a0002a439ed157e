namespace Tables;

/// <summary>A level of the tank battle, with its map and its enemies.</summary>
public sealed class TableTankBattleLevel
{
    public const string FILE_PATH = "TankBattleLevel";

    public int ID;
    [RowOf<TableTankBattleTanks>] public int[][]? EnemyTank; // [tank, number of tanks], in order of appearance.
    public int EnemyTankAliveCount;
    public string? MapFile;
    public float MoveSpeedDelta;
    public float AttackIntervalMinDelta;
    public float AttackIntervalMaxDelta;
    public int Version;
}
