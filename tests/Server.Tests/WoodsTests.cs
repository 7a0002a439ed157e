using DefProto;
using Phase = DefProto.Game.Types.Event;

namespace Server.Tests;

public sealed class WoodsTests
{
    private const int Apples = 3;

    /// <summary>Pairs of friends enter the woods, where contests take place, and accept every invitation to a team.</summary>
    /// <param name="idle">How many of them ignore all invitations.</param>
    /// <param name="pause">Seconds between two arrivals.</param>
    [Theory]
    [InlineData(1)]
    [InlineData(6)]
    [InlineData(7, 0, 6)]
    [InlineData(10)]
    [InlineData(13, 1)]
    [InlineData(37)]
    public void Everybody_plays_beside_whom_they_have_come_with(int count, int idle = 0, double pause = 0.1)
    {
        using var test = new TestServer(residents: 12);
        var friends = new List<Guest>();
        for (var place = 0; place < count; place++)
        {
            friends.Add(new Guest(test, $"f{place}", isIdle: place >= count - idle));
            if (place % 2 == 1)
                test.Park.Invoke(() => test.Park.Get<Relationships>().Strengthen(friends[^1].Uid, friends[^2].Uid, Relationship.Invited));
            Live(test, friends, pause);
        }
        for (var i = 0; i < 60 && friends[0].Phase != Phase.Gaming; i++) Live(test, friends, 1);

        Assert.Equal(Phase.Gaming, friends[0].Phase);
        Assert.DoesNotContain(0, friends.SkipLast(idle).Select(friend => friend.Team));
        Assert.All(friends.SkipLast(idle).Chunk(2), pair => Assert.Equal(pair[0].Team, pair[^1].Team));
        // The teams must have almost the same size. Otherwise, the contest would be unfair.
        var sizes = friends[0].Teams.Values.Select(team => team.Players.Count).ToList();
        Assert.InRange(sizes.Max() - sizes.Min(), 0, 1);
    }

    /// <summary>Ben takes no part in the contest, and Carl arrives late, but both must keep their apples.</summary>
    /// <param name="parkCloses">Whether the park closes during the contest.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void What_players_have_picked_is_theirs_after_a_contest(bool parkCloses)
    {
        var folder = Directory.CreateTempSubdirectory();
        string[] names = ["anna", "ben", "carl"];
        var test = new TestServer(folder.FullName, residents: 12);
        var friends = names.SkipLast(1).Select(name => new Guest(test, name, isIdle: name == "ben")).ToList();
        var late = test.Connect();
        long[] all = [.. friends.Select(friend => friend.Uid), late.Enter("carl").User.Uid];
        foreach (var uid in all) test.Park.Find(uid)!.Item.AppleNum = Apples;
        Await(Phase.Gaming);
        late.Join("main");
        Assert.All(all, uid => Assert.Equal(0, test.Park.Find(uid)!.Item.AppleNum));
        if (parkCloses)
        {
            test.Dispose();
            test = new TestServer(folder.FullName, residents: 12);
            foreach (var name in names) test.Connect().Enter(name);
        }
        else Await(Phase.Result);
        Assert.All(all, uid => Assert.Equal(Apples, test.Park.Find(uid)!.Item.AppleNum));
        test.Dispose();
        folder.Delete(recursive: true);

        void Await(Phase phase)
        {
            for (var i = 0; i < 200 && friends[0].Phase != phase; i++)
            {
                late.Ask<SCPing>("gateway.connector.ping", new CSPing());
                Live(test, friends, 1);
            }
        }
    }

    /// <summary>A player who has kicked another from their lobby must not meet them there again after a contest.</summary>
    [Fact]
    public void Who_was_sent_off_has_not_made_up_by_being_put_into_the_same_team()
    {
        using var test = new TestServer(residents: 12);
        var friends = new[] { "anna", "ben" }.Select(name => new Guest(test, name, isIdle: false)).ToList();
        test.Park.Invoke(() => test.Park.Get<Relationships>().KeepApart(friends[0].Uid, friends[1].Uid));
        for (var i = 0; i < 300 && friends[0].Phase != Phase.Result; i++) Live(test, friends, 1);
        Assert.Equal(Phase.Result, friends[0].Phase);
        Assert.Equal(friends[0].Team, friends[1].Team);
        Assert.True(test.Park.Get<Relationships>().AreKeptApart(test.Park.Find(friends[0].Uid)!, test.Park.Find(friends[1].Uid)!));
    }

    [Fact]
    public void Ten_friends_sing_though_residents_were_on_the_stage_before()
    {
        using var test = new TestServer(residents: 12);
        var friends = Enumerable.Range(0, 11).Select(place => test.Connect()).ToList();
        foreach (var (place, friend) in friends.Index()) friend.Enter($"f{place}");
        friends[0].Join("main");
        test.Run(1);
        friends[0].Ask<SCSceneChat>("room.chat.text", new CSSceneChat { Text = "我来主持", Type = CSSceneChat.Types.Type.Scene });
        test.Run(1);
        friends[0].Ask<SCStageControl>("room.stage.control", new CSStageControl { Action = CSStageControl.Types.Action.Open });
        var singers = friends[0].Hear<SCStageUpdate>("room.stage.update");
        foreach (var friend in friends) friend.Join("stage");
        for (var i = 0; i < 60 && singers.LastOrDefault()?.Players.Count != 3; i++) test.Run(0.5);
        Assert.Equal(3, singers[^1].Players.Count);
        foreach (var friend in friends.Take(10)) friend.Ask<SCStageEnter>("room.stage.enter", new CSStageEnter());
        Assert.NotEqual("", friends[10].Refused<SCStageEnter>("room.stage.enter", new CSStageEnter()));
    }

    /// <summary>Two players take turns trying to prevent a contest.</summary>
    /// <param name="deed">How they try to prevent it.</param>
    [Theory]
    [InlineData("part the teams")]
    [InlineData("talk")]
    [InlineData("sing")]
    public void Nobody_keeps_the_others_from_a_contest_for_long(string deed)
    {
        const int Most = 420;
        using var test = new TestServer(residents: 12);
        var friend = new Guest(test, "anna", isIdle: false);
        var bad = new[] { "x", "y" }.Select(name => (Line: test.Connect(), Name: name)).ToList();
        foreach (var (line, name) in bad)
        {
            line.Enter(name);
            line.Join("main");
        }
        if (deed == "sing")
        {
            Say(bad[0].Line, "上舞台");
            test.Run(4);
            friend.Join("stage");
            foreach (var (line, _) in bad) line.Join("stage");
        }
        var seconds = 0;
        for (; seconds < Most && friend.Phase != Phase.Gaming; seconds += 2)
        {
            foreach (var (line, _) in bad)
            {
                if (deed == "sing") line.Ask<SCStageEnter>("room.stage.enter", new CSStageEnter());
                else if (seconds % 20 == 0) Say(line, "我来主持");
                else if (deed == "talk") Say(line, $"{seconds}");
                else if (seconds % 150 is 2 or 148)
                {
                    var next = seconds % 150 == 2 ? Phase.Ready : Phase.End;
                    line.Link.Request<SCGameControl>(
                        "room.game.control", new CSGameControl { GameEvent = next, GameType = (Game.Types.Type)1 }, null);
                }
                line.Ask<SCPing>("gateway.connector.ping", new CSPing());
            }
            Live(test, [friend], 2);
        }
        Assert.InRange(seconds, 0, Most - 1);

        static void Say(TestPlayer line, string text) =>
            line.Link.Request<SCSceneChat>("room.chat.text", new CSSceneChat { Text = text, Type = CSSceneChat.Types.Type.Scene }, null);
    }

    [Fact]
    public void Who_finds_nobody_in_the_woods_hosts_however_long_others_did_before()
    {
        using var test = new TestServer(residents: 12);
        foreach (var seconds in new[] { 280, 60 })
        {
            var player = test.Connect();
            var uid = player.Enter($"{seconds}").User.Uid;
            var hosts = player.Hear<SCUpdateHostedPlayer>("room.host.update");
            player.Join("main");
            player.Ask<SCSceneChat>("room.chat.text", new CSSceneChat { Text = "我来主持", Type = CSSceneChat.Types.Type.Scene });
            for (var left = seconds; left > 0; left -= 10)
            {
                player.Ask<SCPing>("gateway.connector.ping", new CSPing());
                test.Run(10);
                if (left == seconds) player.Ask<SCGameControl>(
                    "room.game.control", new CSGameControl { GameEvent = Phase.Ready, GameType = (Game.Types.Type)1 });
            }
            Assert.Equal(uid, hosts[^1].HostPlayerId);
            player.Join("park");
            test.Run(12);
        }
    }

    private static void Live(TestServer test, List<Guest> guests, double seconds)
    {
        foreach (var guest in guests) guest.Live();
        test.Run(seconds);
    }

    private sealed class Guest
    {
        private readonly TestPlayer line;
        private readonly List<SCTeamInvite> calls;
        private readonly bool isIdle;

        public Guest(TestServer test, string name, bool isIdle)
        {
            this.isIdle = isIdle;
            line = test.Connect();
            Uid = line.Enter(name).User.Uid;
            calls = line.Hear<SCTeamInvite>("room.team.invite_push");
            line.Link.On<SCGameUpdate>("room.game.update_push", update => Phase = update.GameEvent);
            line.Link.On<SCTeamInfo>("room.team.update_push", update =>
            {
                foreach (var team in update.Teams) Teams[team.Id] = team;
                foreach (var id in update.DelTeams) Teams.Remove(id);
            });
            line.Join("main");
        }

        public long Uid { get; }

        public Phase Phase { get; private set; }

        public Dictionary<int, Team> Teams { get; } = [];

        public int Team => Teams.Values.FirstOrDefault(team => team.Players.Any(mate => mate.PlayerId == Uid))?.Id ?? 0;

        public void Join(string scene) => line.Join(scene);

        /// <summary>Keeps the connection alive, and accepts the last invitation to a team unless the player is idle.</summary>
        public void Live()
        {
            line.Ask<SCPing>("gateway.connector.ping", new CSPing());
            if (calls.Count > 0 && !isIdle) line.Ask<SCTeamJoin>("room.team.join", new CSTeamJoin { Id = calls[^1].TeamId });
            calls.Clear();
        }
    }
}
