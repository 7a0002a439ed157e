using Tables;

namespace Server;

/// <summary>What the skills of a round do, and what a resident would choose.</summary>
internal static class DuelRules
{
    private const int Collect = 1;
    private const int Much = 3;

    /// <summary>Lets both skills work: first what each does for its owner, then the blows, both at once.</summary>
    public static void Play(Duellist one, Duellist other, IReadOnlyDictionary<int, TableDuelSkill> skills, int maxBalloons, int maxCoins)
    {
        var (mine, theirs) = (skills[one.Skill], skills[other.Skill]);
        Prepare(one, mine, maxBalloons, maxCoins);
        Prepare(other, theirs, maxBalloons, maxCoins);
        Strike(one, other, mine, theirs);
        Strike(other, one, theirs, mine);
        (one.Balloons, other.Balloons) = (Math.Max(one.Balloons, 0), Math.Max(other.Balloons, 0));
    }

    /// <summary>How long players watch a round, in seconds.</summary>
    public static double Length(params IEnumerable<TableDuelSkill> skills) =>
        skills.Max(skill => skill.Rebound > 0 ? 6 : skill.Damage > 0 ? 5 : 3.5);

    /// <summary>Chooses by chance among what there are coins for, and what is useful rather than not.</summary>
    public static int Choose(Duellist self, Duellist other, IEnumerable<TableDuelSkill> skills, int maxBalloons, Random random) =>
        Pick(skills.Where(skill => skill.ConsumeCoin <= self.Coins).ToList(), skill => Weigh(skill, self, other, maxBalloons), random)?.ID
            ?? Collect;

    /// <summary>One of several by chance, heavier ones more often; none when there is none that weighs anything.</summary>
    public static T? Pick<T>(IReadOnlyList<T> choices, Func<T, int> weigh, Random random) where T : class
    {
        var left = random.Next(Math.Max(choices.Sum(weigh), 1));
        foreach (var choice in choices)
            if ((left -= weigh(choice)) < 0) return choice;
        return null;
    }

    private static int Weigh(TableDuelSkill skill, Duellist self, Duellist other, int maxBalloons) =>
        skill.Damage > 0 ? 1 + skill.Damage
        : skill.Restore > 0 ? self.Balloons <= maxBalloons / 2 ? Much : 0
        : skill.Produce > 0 ? self.Coins < Much ? 2 * Much : 1
        : other.Coins >= Much ? Much : 1;

    private static void Prepare(Duellist one, TableDuelSkill skill, int maxBalloons, int maxCoins)
    {
        one.Coins = Math.Min(one.Coins - skill.ConsumeCoin + skill.Produce, maxCoins);
        var balloons = Math.Min(one.Balloons + skill.Restore, maxBalloons);
        (one.Target, one.Change) = (one.Player.Uid, balloons - one.Balloons);
        one.Balloons = balloons;
    }

    private static void Strike(Duellist one, Duellist other, TableDuelSkill blow, TableDuelSkill guard)
    {
        if (blow.Damage <= 0) return;
        (one.Target, one.Change) = (other.Player.Uid, -(blow.Damage * (100 - guard.Reduction) / 100));
        other.Balloons += one.Change;
        if (guard.Rebound <= 0) return;
        (other.Target, other.Change) = (one.Player.Uid, -(blow.Damage * guard.Rebound / 100));
        one.Balloons += other.Change;
    }
}
