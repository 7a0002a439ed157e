namespace Tables;

/// <summary>What the loser of a duel is turned into.</summary>
public sealed class TableDuelPunishAvatar
{
    public const string FILE_PATH = "DuelPunishAvatar";

    public int ID;
    [Asset] public string? Prefab;
    public float Radius;
    [Asset] public string? Sound;
    public int Weight;
}
