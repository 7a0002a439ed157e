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
    public int Rebound; // Percent of the damage that goes back.
    public int Reduction; // Percent of the damage that is kept off.
    public string? Describe;
    [Asset] public string? Icon;
}
