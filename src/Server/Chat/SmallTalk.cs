using DefProto;

namespace Server;

/// <summary>Residents answer players who say something near them.</summary>
public sealed class SmallTalk(ParkServer server) : Feature(server)
{
    private const float Earshot = 8;

    private static readonly (string[] Words, string[] Answers)[] Topics =
    [
        (["你好", "大家好", "嗨", "hi", "hello"], ["你好呀，{0}！", "嗨，{0}～", "{0}来啦，今天想玩什么？"]),
        (["再见", "拜拜", "bye"], ["{0}，下次再来玩！", "拜拜～"]),
        (["？", "?", "吗"], ["去乐园的公告栏看看吧，今天有什么好玩的都写着呢", "嗯…我也想知道"]),
    ];

    /// <summary>Lets a resident nearby answer after a moment, if they have something to say about it.</summary>
    internal void Hear(Player player, string text)
    {
        if (player is Resident || player.Scene is not { } scene || Server.Get<Contests>().Hear(player, text)) return;
        if ((Advice.About(text) ?? Array.Find(Topics, topic => Advice.Mentions(text, topic.Words)).Answers) is not { } answers) return;
        var near = scene.Players.OfType<Resident>()
            .Where(resident => Vector3.Distance(resident.Position, player.Position) < Earshot)
            .ToList();
        if (near.Count == 0) return;
        // Whom other guests can hear means them, or calls somebody by name.
        var called = near.Find(resident => text.Contains(resident.Account.User.NickName, StringComparison.Ordinal));
        if (called is null && Server.Get<Chat>().IsInTalk(player)) return;
        var resident = called ?? near[Server.Random.Next(near.Count)];
        Server.Clock.After(TimeSpan.FromSeconds(1.5 + 2 * Server.Random.NextDouble()), () =>
        {
            if (resident.Scene != scene || player.Scene != scene) return;
            var answer = string.Format(answers[Server.Random.Next(answers.Length)], player.Account.User.NickName);
            Server.Get<Chat>().Say(resident, answer, CSSceneChat.Types.Type.Scene);
        });
    }
}
