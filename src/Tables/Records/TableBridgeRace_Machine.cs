namespace Tables;

/// <summary>An obstacle in the bridge race, such as a bomb or spikes.</summary>
public sealed class TableBridgeRace_Machine
{
    public const string FILE_PATH = "BridgeRace_Machine";

    public int ID;
    public int Type;
    public int LiveDuration; // Seconds.
    public float SwitchTime; // Seconds for which spikes stay down, and then up.
    public float BricksLostPercent;
    [RowOf<TableBridgeRace_Buff>(nameof(TableBridgeRace_Buff.Type))] public int[]? Buffs;
    public int RefreshTime;
    public float MinGap;
    public int RefreshAmount;
    [Asset] public string? TemplatePath; // "{subtype}" is replaced by the number of the kind of marsh.
}
