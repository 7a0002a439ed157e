/*
 * Keeps the durations, team health, damage factors and gift conditions of the mini-game as plain
 * fields.
 */
namespace Tables;

/// <summary>The rules of the match-three mini-game. Durations are in seconds.</summary>
public sealed class TableMatchThree_Config
{
    public const string FILE_PATH = "MatchThree_Config";

    public int ID;
    public int WaitOperationEndDuration;
    public int ShareNeedWinningStreak;
    public int DamageToScore;
    public int StepDuration;
    public float TeamHP;
    /// <summary>
    /// Stored separately from TeamHP, so changing one value leaves the other as it is.
    /// </summary>
    public float TeamHP2v2;
    public int BeginAnimationDuration;
    public float CombinDamageRate;
    public int SpecialEliminateGiftTimes;
    public float HugeDamageGiftDamage;
    public float DamageProportionGift;
}
