namespace Server;

/// <summary>What the residents write to their friends, a letter a day.</summary>
internal static class DailyMessages
{
    /// <summary>So far apart in a resident's letters are two players of one evening.</summary>
    private const int Apart = 7;

    /// <summary>Before a thought that a resident also has when they walk about.</summary>
    private static readonly string[] Openings =
    [
        "{0}，你回来啦！一直想跟你说：", "刚好想到你，{0}。", "{0}，来啦？我正要给你写信呢。", "等到你啦，{0}！", "{0}，今天也要开心哦。", "嘿，{0}，有句话给你留着呢。",
        "{0}，见到你上线真好！", "写给{0}：", "{0}，悄悄告诉你：",
    ];

    private static readonly string[] TerseOpenings = ["写给{0}：", "刚好想到你，{0}。"];

    /// <summary>What a friend writes to a player on a day, when so many take turns. It is told again when they have written all.</summary>
    public static string Write(ResidentProfile profile, long player, int day, int friends)
    {
        var own = profile.Letters;
        var next = (int)((day / friends + player * Apart) % (own.Length + profile.Thoughts.Length));
        var openings = profile.IsTerse ? TerseOpenings : Openings;
        return next < own.Length ? own[next] : openings[day % openings.Length] + profile.Thoughts[next - own.Length];
    }
}
