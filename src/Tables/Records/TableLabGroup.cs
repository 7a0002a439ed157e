namespace Tables;

/// <summary>A group of players in an A/B test. The game loads this table but doesn't use it.</summary>
public sealed class TableLabGroup
{
    public const string FILE_PATH = "LabGroup";

    public string? ID;
    public string? BlindBoxGroup;
    public string? BilliardsGroup;
    public string? FindSomethingGift;
    public string? TankBattleGift;
    public string? QualifyingDanReward;
    public string? BilliardsNewGroup;
    public int QualifyingShowEntry;
}
