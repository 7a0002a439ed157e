using DefProto;

namespace Server.Tests;

public sealed class ContestOrderTests
{
    [Theory]
    [InlineData("leaves")]
    [InlineData("resigns")]
    [InlineData("resigns in a punishment")]
    [InlineData("forgets it")]
    public void Who_waits_to_host_does_as_soon_as_the_host_stops(string way)
    {
        using var test = new TestServer(residents: 12);
        var (anna, ben) = (test.Connect(), test.Connect());
        var uids = new[] { (anna, "Anna"), (ben, "Ben") }.Select(one => one.Item1.Enter(one.Item2).User.Uid).ToList();
        var hosts = ben.Hear<SCUpdateHostedPlayer>("room.host.update");
        var phases = ben.Hear<SCGameUpdate>("room.game.update_push");
        foreach (var player in new[] { anna, ben }) player.Join("main");
        Say(anna, "我来主持");
        test.Run(1);
        if (way == "resigns in a punishment")
        {
            Control(anna, Game.Types.Event.Ready, Game.Types.Type.StarLight);
            Pass(20, () => false);
            Control(anna, Game.Types.Event.Start);
            Pass(200, () => phases[^1].GameEvent == Game.Types.Event.Show);
            Say(anna, "我不想主持");
        }
        Say(ben, "我来主持");
        test.Run(1);
        if (way == "leaves") anna.Link.Dispose();
        if (way == "resigns") Say(anna, "我不想主持");
        if (way is "forgets it" or "resigns in a punishment") Pass(100, () => hosts[^1].HostPlayerId == uids[1]);
        test.Run(2);
        Assert.Equal(uids[1], hosts[^1].HostPlayerId);

        void Pass(int seconds, Func<bool> isOver)
        {
            for (var i = 0; i < seconds && !isOver(); i++)
            {
                foreach (var player in new[] { anna, ben }) player.Ask<SCPing>("gateway.connector.ping", new CSPing());
                test.Run(1);
            }
        }
    }

    /// <summary>Each evening, one more contest is played than the evening before, so that any kind of contest may be the last.</summary>
    [Fact]
    public void No_two_evenings_begin_with_the_same_contest()
    {
        var folder = Directory.CreateTempSubdirectory();
        var first = new List<int>();
        for (var evening = 0; evening < 4; evening++)
        {
            using var test = new TestServer(folder.FullName, TestServer.Usual.AddDays(evening));
            var kinds = test.Park.Get<Contests>().Kinds.ToList();
            var anna = test.Connect();
            anna.Enter("Anna");
            anna.Join("main");
            test.Run(0.5);
            Say(anna, "我来主持");
            test.Run(0.5);
            var board = anna.Ask<SCRoomSceneNotice>("room.scene.notice", new CSRoomSceneNotice()).Content;
            first.Add(kinds.FindIndex(kind => board.Contains($"下一场是{kind.Name}", StringComparison.Ordinal)));
            for (var played = 0; played <= evening; played++)
            {
                var kind = kinds[(first[^1] + played) % kinds.Count].Type;
                foreach (var (phase, type) in new[] { (Game.Types.Event.Ready, kind), (Game.Types.Event.End, Game.Types.Type.Unknown) })
                    Control(anna, phase, type);
            }
        }
        folder.Delete(recursive: true);
        Assert.DoesNotContain(-1, first);
        Assert.All(first.Zip(first[1..]), pair => Assert.NotEqual(pair.First, pair.Second));
    }

    private static void Control(TestPlayer player, Game.Types.Event phase, Game.Types.Type type = default) =>
        player.Ask<SCGameControl>("room.game.control", new CSGameControl { GameEvent = phase, GameType = type });

    private static void Say(TestPlayer player, string text) =>
        player.Ask<SCSceneChat>("room.chat.text", new CSSceneChat { Text = text, Type = CSSceneChat.Types.Type.Scene });
}
