namespace Tables;

/// <summary>An appearance that the loser of a duel gets as a punishment.</summary>
public sealed class TableDuelPunishAvatar
{
    public const string FILE_PATH = "DuelPunishAvatar";

    public int ID;
    [Asset] public string? Prefab;
    public float Radius;
    [Asset] public string? Sound;
    public int Weight;
}
