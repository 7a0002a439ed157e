using DefProto;

namespace Server.Tests;

public sealed class ContestOrderTests
{
    [Theory]
    [InlineData("leaves")]
    [InlineData("resigns")]
    [InlineData("resigns in a punishment")]
    [InlineData("forgets it")]
    public void Waiting_player_becomes_contest_host_when_the_current_host_stops(string howHostStops)
    {
        using var test = new TestServer(residents: 12);
        var (anna, ben) = (test.Connect(), test.Connect());
        // ToList logs both players in right here, once and in this order, so uids[1] is Ben below.
        var uids = new[] { (anna, "Anna"), (ben, "Ben") }.Select(entry => entry.Item1.LogIn(entry.Item2).User.Uid).ToList();
        var hosts = ben.RecordPushes<SCUpdateHostedPlayer>("room.host.update");
        var phases = ben.RecordPushes<SCGameUpdate>("room.game.update_push");
        foreach (var player in new[] { anna, ben }) player.JoinScene("main");
        SayInChat(anna, "我来主持");
        test.Run(1);
        // Anna has to resign while the contest is in its Show phase, so this case plays one up to
        // that point before Ben asks to host.
        if (howHostStops == "resigns in a punishment")
        {
            ControlContest(anna, Game.Types.Event.Ready, Game.Types.Type.StarLight);
            RunUntil(20, () => false);
            ControlContest(anna, Game.Types.Event.Start);
            RunUntil(200, () => phases[^1].GameEvent == Game.Types.Event.Show);
            SayInChat(anna, "我不想主持");
        }
        SayInChat(ben, "我来主持");
        test.Run(1);
        if (howHostStops == "leaves") anna.Link.Dispose();
        if (howHostStops == "resigns") SayInChat(anna, "我不想主持");
        // In these two cases nothing more is done by Anna, so the server itself has to pass the
        // role on within 100 seconds.
        if (howHostStops is "forgets it" or "resigns in a punishment") RunUntil(100, () => hosts[^1].HostPlayerId == uids[1]);
        test.Run(2);
        Assert.Equal(uids[1], hosts[^1].HostPlayerId);

        // Both players ping every second, so a host who "forgets it" is still connected. The
        // condition is checked before each step, and running out of time raises no error, so the
        // assertions that follow must notice it.
        void RunUntil(int seconds, Func<bool> isOver)
        {
            for (var i = 0; i < seconds && !isOver(); i++)
            {
                foreach (var player in new[] { anna, ben }) player.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
                test.Run(1);
            }
        }
    }

    [Fact]
    public void Players_host_contests_in_the_order_of_their_requests()
    {
        using var test = new TestServer(residents: 12);
        var players = new[] { "Anna", "Ben", "Carl" }.Select(name => (Client: test.Connect(), Name: name)).ToList();
        var uids = players.Select(player => player.Client.LogIn(player.Name).User.Uid).ToList();
        var hosts = players[2].Client.RecordPushes<SCUpdateHostedPlayer>("room.host.update");
        foreach (var (client, _) in players) client.JoinScene("main");
        foreach (var (client, _) in players) SayInChat(client, "我来主持");
        test.Run(1);
        Assert.Equal(uids[0], hosts[^1].HostPlayerId);
        // Ben and Carl are both waiting now, and Ben asked first.
        SayInChat(players[0].Client, "我不想主持");
        test.Run(1);
        Assert.Equal(uids[1], hosts[^1].HostPlayerId);
    }

    [Fact]
    public void First_contest_is_not_the_same_on_two_evenings_in_a_row()
    {
        var folder = Directory.CreateTempSubdirectory();
        var first = new List<int>();
        for (var evening = 0; evening < 4; evening++)
        {
            using var test = new TestServer(folder.FullName, TestServer.DefaultTime.AddDays(evening));
            var kinds = test.Park.Get<Contests>().AllRules.ToList();
            var anna = test.Connect();
            anna.LogIn("Anna");
            anna.JoinScene("main");
            test.Run(0.5);
            SayInChat(anna, "我来主持");
            test.Run(0.5);
            var board = anna.SendRequest<SCRoomSceneNotice>("room.scene.notice", new CSRoomSceneNotice()).Content;
            first.Add(kinds.FindIndex(kind => board.Contains($"下一场是{kind.Name}", StringComparison.Ordinal)));
            // One contest is played on the first evening and four on the last, so the rule is
            // tested after different numbers of contests. The kinds follow each other in a circle:
            // with 5 kinds and a first index of 3, the third evening would play 3, 4 and 0.
            for (var played = 0; played <= evening; played++)
            {
                var kind = kinds[(first[^1] + played) % kinds.Count].Type;
                foreach (var (phase, type) in new[] { (Game.Types.Event.Ready, kind), (Game.Types.Event.End, Game.Types.Type.Unknown) })
                    ControlContest(anna, phase, type);
            }
        }
        folder.Delete(recursive: true);
        Assert.DoesNotContain(-1, first);
        // Pairs each evening with the next one: four evenings give three pairs.
        Assert.All(first.Zip(first[1..]), pair => Assert.NotEqual(pair.First, pair.Second));
    }

    private static void ControlContest(TestPlayer player, Game.Types.Event phase, Game.Types.Type type = default) =>
        player.SendRequest<SCGameControl>("room.game.control", new CSGameControl { GameEvent = phase, GameType = type });

    private static void SayInChat(TestPlayer player, string text) =>
        player.SendRequest<SCSceneChat>("room.chat.text", new CSSceneChat { Text = text, Type = CSSceneChat.Types.Type.Scene });
}
