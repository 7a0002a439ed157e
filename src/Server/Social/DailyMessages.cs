namespace Server;

/// <summary>The private messages that residents write to their friends, one a day.</summary>
internal static class DailyMessages
{
    /// <summary>Makes a resident write different messages to different players on the same day.</summary>
    private const int PlayerOffset = 7;

    /// <summary>Greetings that come before one of the resident's everyday remarks.</summary>
    private static readonly string[] Openings =
    [
        "{0}，你回来啦！一直想跟你说：", "刚好想到你，{0}。", "{0}，来啦？我正要给你写信呢。", "等到你啦，{0}！", "{0}，今天也要开心哦。", "嘿，{0}，有句话给你留着呢。",
        "{0}，见到你上线真好！", "写给{0}：", "{0}，悄悄告诉你：",
    ];

    private static readonly string[] TerseOpenings = ["写给{0}：", "刚好想到你，{0}。"];

    /// <summary>Returns the message that a resident writes to a player on a given day.</summary>
    /// <param name="friendCount">How many residents take turns writing to the player.</param>
    public static string CreateMessage(ResidentProfile profile, long playerUid, int day, int friendCount)
    {
        var own = profile.FriendMessages;
        var next = (int)((day / friendCount + playerUid * PlayerOffset) % (own.Length + profile.Thoughts.Length));
        var openings = profile.IsTerse ? TerseOpenings : Openings;
        return next < own.Length ? own[next] : openings[day % openings.Length] + profile.Thoughts[next - own.Length];
    }
}
