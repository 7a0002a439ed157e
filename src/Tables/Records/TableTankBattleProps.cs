namespace Tables;

/// <summary>An object that tanks can pick up, and its effect.</summary>
public sealed class TableTankBattleProps
{
    public const string FILE_PATH = "TankBattleProps";

    public int ID;
    public int Weight;
    public int EffectDuration; // Seconds.
    public int LiveDuration; // Seconds.
    public bool Vertigo;
    public bool LevelUp;
    public bool DestroyEnemy;
    public bool ProtectPlayer;
    public bool ProtectBase;
    public bool FreezeTime;
    [Asset] public string? TemplatePath;
    public int Version;
}
