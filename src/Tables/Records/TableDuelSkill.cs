namespace Tables;

/// <summary>A skill that players can use in a duel, with its price and its effect.</summary>
public sealed class TableDuelSkill
{
    public const string FILE_PATH = "DuelSkill";

    public int ID;
    public int ConsumeCoin;
    public int Damage;
    public int Produce;
    public int Restore;
    public int Rebound; // Percentage of the damage that hits the attacker instead.
    public int Reduction; // Percentage of the damage that is blocked.
    public string? Describe;
    [Asset] public string? Icon;
}
