namespace Tables;

/// <summary>The rules of the tank battle mini-game. Delays and durations are in seconds.</summary>
public sealed class TableTankBattleConfig
{
    public const string FILE_PATH = "TankBattleConfig";

    public int ID;
    public int EnemyFlushDelay;
    public int EnemySameTimeLimit;
    public int[]? EnemyWithPropsIndex;
    [RowOf<TableTankBattleTanks>(nameof(TableTankBattleTanks.TankType))] public int Player1TankType;
    [RowOf<TableTankBattleTanks>(nameof(TableTankBattleTanks.TankType))] public int Player2TankType;
    public int PlayerLives;
    [RowOf<TableTankBattleTanks>] public int[][]? UnlimitedEnemyTankIDList; // [tank, weight], where higher weights are more likely.
    public int ShareNeedWinningStreak;
    public int ScoreForOneAward;
    public int ProtectTankBornBuffDuration;
    public int SwitchRoomOwnerDuration;
    public int BestPartnerScoreGap;
    public float UnlimitedEnemyTankMoveSpeedDelta;
    public float UnlimitedEnemyTankAttackIntervalMinDelta;
    public float UnlimitedEnemyTankAttackIntervalMaxDelta;
}
