using Tables;

namespace Server;

/// <summary>Applies the skills that players use in a duel, and chooses skills for residents.</summary>
internal static class DuelRules
{
    private const int CollectSkill = 1;
    private const int Much = 3;

    /// <summary>Applies the skills that both players have chosen for a round.</summary>
    public static void PlayRound(
        Duellist first, Duellist second, IReadOnlyDictionary<int, TableDuelSkill> skills, int maxBalloons, int maxCoins)
    {
        var (mine, theirs) = (skills[first.Skill], skills[second.Skill]);
        ApplyOwnEffects(first, mine, maxBalloons, maxCoins);
        ApplyOwnEffects(second, theirs, maxBalloons, maxCoins);
        ApplyAttack(first, second, mine, theirs);
        ApplyAttack(second, first, theirs, mine);
        (first.Balloons, second.Balloons) = (Math.Max(first.Balloons, 0), Math.Max(second.Balloons, 0));
    }

    /// <summary>Returns how many seconds clients take to show a round with these skills.</summary>
    public static double GetRoundLength(params IEnumerable<TableDuelSkill> skills) =>
        skills.Max(skill => skill.Rebound > 0 ? 6 : skill.Damage > 0 ? 5 : 3.5);

    /// <summary>Chooses a random skill that a resident can afford. Useful skills are more likely.</summary>
    public static int ChooseSkill(Duellist self, Duellist opponent, IEnumerable<TableDuelSkill> skills, int maxBalloons, Random random) =>
        PickRandomByWeight(skills.Where(skill => skill.ConsumeCoin <= self.Coins).ToList(),
            skill => RateSkill(skill, self, opponent, maxBalloons), random)?.ID
            ?? CollectSkill;

    /// <summary>Returns a random item, or null if all weights are zero. Items with a higher weight are more likely.</summary>
    public static T? PickRandomByWeight<T>(IReadOnlyList<T> choices, Func<T, int> getWeight, Random random) where T : class
    {
        var left = random.Next(Math.Max(choices.Sum(getWeight), 1));
        foreach (var choice in choices)
            if ((left -= getWeight(choice)) < 0) return choice;
        return null;
    }

    private static int RateSkill(TableDuelSkill skill, Duellist self, Duellist opponent, int maxBalloons) =>
        skill.Damage > 0 ? 1 + skill.Damage
        : skill.Restore > 0 ? self.Balloons <= maxBalloons / 2 ? Much : 0
        : skill.Produce > 0 ? self.Coins < Much ? 2 * Much : 1
        : opponent.Coins >= Much ? Much : 1;

    private static void ApplyOwnEffects(Duellist duellist, TableDuelSkill skill, int maxBalloons, int maxCoins)
    {
        duellist.Coins = Math.Min(duellist.Coins - skill.ConsumeCoin + skill.Produce, maxCoins);
        var balloons = Math.Min(duellist.Balloons + skill.Restore, maxBalloons);
        (duellist.TargetUid, duellist.BalloonChange) = (duellist.Player.Uid, balloons - duellist.Balloons);
        duellist.Balloons = balloons;
    }

    private static void ApplyAttack(Duellist attacker, Duellist defender, TableDuelSkill attackSkill, TableDuelSkill defenceSkill)
    {
        if (attackSkill.Damage <= 0) return;
        (attacker.TargetUid, attacker.BalloonChange) = (defender.Player.Uid, -(attackSkill.Damage * (100 - defenceSkill.Reduction) / 100));
        defender.Balloons += attacker.BalloonChange;
        if (defenceSkill.Rebound <= 0) return;
        (defender.TargetUid, defender.BalloonChange) = (attacker.Player.Uid, -(attackSkill.Damage * defenceSkill.Rebound / 100));
        attacker.Balloons += defender.BalloonChange;
    }
}
