/*
 * Lets scripted clients take part in contests, stage shows and chats, and checks teams, apples,
 * hosts and what blocked players can see. ContestPlayer follows the phase and the teams through
 * pushes and accepts invitations; LetTimePass first lets such players answer and then runs the
 * server for some seconds. Other tests drive plain clients and call Run themselves, with pings in
 * between where a client has to stay for long. Loops that wait for something have an upper limit,
 * so the assertion after them decides whether it has happened. Handlers and recorders are set up
 * before the action whose pushes they should catch.
 */
using DefProto;
using Phase = DefProto.Game.Types.Event;

namespace Server.Tests;

public sealed class WoodsTests
{
    private const int AppleCount = 3;

    /// <param name="idleCount">How many friends ignore the invitations to a team.</param>
    /// <param name="pause">Seconds between two arrivals.</param>
    [Theory]
    [InlineData(1)]
    [InlineData(6)]
    [InlineData(7, 0, 6)]
    [InlineData(10)]
    [InlineData(13, 1)]
    [InlineData(37)]
    public void Friends_who_arrive_together_play_in_the_same_team(int friendCount, int idleCount = 0, double pause = 0.1)
    {
        using var test = new TestServer(residents: 12);
        var friends = new List<ContestPlayer>();
        for (var place = 0; place < friendCount; place++)
        {
            // The idle ones are the last to arrive: with 13 friends and one idle, only place 12.
            // The assertions below leave them out with SkipLast.
            friends.Add(new ContestPlayer(test, $"f{place}", isIdle: place >= friendCount - idleCount));
            // Every second arrival is tied to the one before, which makes the pairs 0 and 1, 2 and
            // 3, and so on. With an odd number, the last friend has no partner.
            if (place % 2 == 1)
                test.Park.Invoke(
                    () => test.Park.Get<Relationships>().StrengthenRelationship(friends[^1].Uid, friends[^2].Uid, Relationship.Invited));
            LetTimePass(test, friends, pause);
        }
        // Waits for at most 60 seconds, one at a time, so that the friends can answer invitations
        // in between.
        for (var i = 0; i < 60 && friends[0].Phase != Phase.Gaming; i++) LetTimePass(test, friends, 1);

        Assert.Equal(Phase.Gaming, friends[0].Phase);
        // Team is 0 for a player without a team.
        Assert.DoesNotContain(0, friends.SkipLast(idleCount).Select(friend => friend.Team));
        // Chunk makes the same pairs as above. A single friend at the end is compared with
        // themselves.
        Assert.All(friends.SkipLast(idleCount).Chunk(2), pair => Assert.Equal(pair[0].Team, pair[^1].Team));
        var sizes = friends[0].Teams.Values.Select(team => team.Players.Count).ToList();
        // Sizes of 7 and 6 would pass, 7 and 5 would not.
        Assert.InRange(sizes.Max() - sizes.Min(), 0, 1);
    }

    /// <param name="parkCloses">Whether the park closes during the contest.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Players_get_their_own_apples_back_after_a_contest(bool parkCloses)
    {
        var folder = Directory.CreateTempSubdirectory();
        string[] names = ["anna", "ben", "carl"];
        // Without using, because the variable may get a second server halfway. Both are disposed
        // by hand, the last one before the folder is deleted.
        var test = new TestServer(folder.FullName, residents: 12);
        var friends = names.SkipLast(1).Select(name => new ContestPlayer(test, name, isIdle: name == "ben")).ToList();
        // Carl logs in now but enters the woods only when the contest is running, so he tests the
        // case of somebody who comes in the middle.
        var latecomer = test.Connect();
        long[] uids = [.. friends.Select(friend => friend.Uid), latecomer.LogIn("carl").User.Uid];
        // Has to be done before the contest starts, so that there are apples to put aside and give
        // back.
        foreach (var uid in uids) test.Park.Find(uid)!.Item.AppleNum = AppleCount;
        WaitForPhase(Phase.Gaming);
        latecomer.JoinScene("main");
        // During the contest nobody has apples of their own, not even the latecomer.
        Assert.All(uids, uid => Assert.Equal(0, test.Park.Find(uid)!.Item.AppleNum));
        if (parkCloses)
        {
            test.Dispose();
            test = new TestServer(folder.FullName, residents: 12);
            // Logging in brings the players back into the new server, where Find has to return
            // them below.
            foreach (var name in names) test.Connect().LogIn(name);
        }
        else WaitForPhase(Phase.Result);
        Assert.All(uids, uid => Assert.Equal(AppleCount, test.Park.Find(uid)!.Item.AppleNum));
        test.Dispose();
        folder.Delete(recursive: true);

        void WaitForPhase(Phase phase)
        {
            for (var i = 0; i < 200 && friends[0].Phase != phase; i++)
            {
                // The latecomer is a plain client that LetTimePass does not know, so its
                // connection is kept alive here.
                latecomer.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
                LetTimePass(test, friends, 1);
            }
        }
    }

    [Fact]
    public void Master_and_kicked_player_are_kept_apart_even_after_playing_in_the_same_team()
    {
        using var test = new TestServer(residents: 12);
        var friends = new[] { "anna", "ben" }.Select(name => new ContestPlayer(test, name, isIdle: false)).ToList();
        test.Park.Invoke(() => test.Park.Get<Relationships>().KeepApart(friends[0].Uid, friends[1].Uid));
        for (var i = 0; i < 300 && friends[0].Phase != Phase.Result; i++) LetTimePass(test, friends, 1);
        Assert.Equal(Phase.Result, friends[0].Phase);
        // Makes sure that the two did play together; otherwise the next assertion would not show
        // that the separation outlasts a common team.
        Assert.Equal(friends[0].Team, friends[1].Team);
        Assert.True(test.Park.Get<Relationships>().AreKeptApart(test.Park.Find(friends[0].Uid)!, test.Park.Find(friends[1].Uid)!));
    }

    [Fact]
    public void Ten_friends_can_sing_when_residents_are_already_on_the_stage()
    {
        using var test = new TestServer(residents: 12);
        var friends = Enumerable.Range(0, 11).Select(place => test.Connect()).ToList();
        var logins = friends.Select((friend, place) => friend.LogIn($"f{place}")).ToList();
        // The first friend goes to the woods alone and asks in the chat to be the host, before
        // opening the stage with a control request.
        friends[0].JoinScene("main");
        test.Run(1);
        friends[0].SendRequest<SCSceneChat>("room.chat.text", new CSSceneChat { Text = "我来主持", Type = CSSceneChat.Types.Type.Scene });
        test.Run(1);
        friends[0].SendRequest<SCStageControl>("room.stage.control", new CSStageControl { Action = CSStageControl.Types.Action.Open });
        var singers = friends[0].RecordPushes<SCStageUpdate>("room.stage.update");
        foreach (var friend in friends) friend.JoinScene("stage");
        // Waits up to 30 seconds for three performers. No friend has asked to enter yet, so these
        // are residents.
        for (var i = 0; i < 60 && singers.LastOrDefault()?.Players.Count != 3; i++) test.Run(0.5);
        Assert.Equal(3, singers[^1].Players.Count);
        foreach (var friend in friends.Take(10)) friend.SendRequest<SCStageEnter>("room.stage.enter", new CSStageEnter());
        // Ten friends have been let in although three residents were there, and now the stage is
        // full for the eleventh.
        Assert.NotEqual("", friends[10].GetRequestError<SCStageEnter>("room.stage.enter", new CSStageEnter()));

        // After a while, the friend who has been on the stage for the longest time makes room.
        for (var i = 0; i < 37; i++)
        {
            foreach (var friend in friends) friend.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
            test.Run(10);
        }
        friends[10].SendRequest<SCStageEnter>("room.stage.enter", new CSStageEnter());
        test.Run(0.1);
        // The order counts too: f0, who entered first, is gone, f1 to f9 have moved up, and f10 is
        // at the end.
        Assert.Equal(logins.Where((_, place) => place != 0).Select(login => login.User.Uid), singers[^1].Players);
    }

    [Fact]
    public void Residents_of_the_woods_are_available_elsewhere_before_a_contest()
    {
        using var test = new TestServer(residents: 40);
        // Only the effect of the constructor is needed: anna logs in and enters the woods. She
        // sends nothing afterwards.
        _ = new ContestPlayer(test, "anna", isIdle: true);
        var ben = test.Connect();
        ben.LogIn("ben");
        ben.JoinScene();
        test.Run(10);
        var friend = test.Park.Players.Single(player => player.Account.Name == "ben");
        var residents = test.Park.Get<Residents>();
        // Looks at the residents who are in the woods at this moment, and asks for each whether
        // ben could have them.
        Assert.All(
            residents.All.Where(resident => resident.Scene?.Type == "main"), resident => Assert.True(residents.IsAvailable(resident, friend)));
    }

    /// <param name="disturbance">How the two players try to prevent the contest.</param>
    [Theory]
    [InlineData("part the teams")]
    [InlineData("talk")]
    [InlineData("sing")]
    [InlineData("change teams")]
    [InlineData("come and go", 60)]
    public void Contest_starts_even_when_two_players_try_to_prevent_it(string disturbance, int maxSeconds = 420)
    {
        using var test = new TestServer(residents: 12);
        var friend = new ContestPlayer(test, "anna", isIdle: false);
        var bad = new[] { "x", "y" }.Select(name => (Line: test.Connect(), Name: name)).ToList();
        foreach (var (line, name) in bad)
        {
            line.LogIn(name);
            line.JoinScene("main");
        }
        // Here all three go to the stage before the waiting begins, so the contest has to start
        // although they are not in the woods.
        if (disturbance == "sing")
        {
            Say(bad[0].Line, "上舞台");
            test.Run(4);
            friend.JoinScene("stage");
            foreach (var (line, _) in bad) line.JoinScene("stage");
        }
        var seconds = 0;
        // One round takes 2 seconds, made of the ten steps of 0.2 seconds below.
        for (; seconds < maxSeconds && friend.Phase != Phase.Gaming; seconds += 2)
        {
            foreach (var (line, _) in bad)
            {
                // The order of the branches matters. Changing teams is done in the steps below, so
                // it skips the rest. The request to be host, every 20 seconds, is reached only by
                // "talk" and "part the teams", and the last branch only by the latter.
                if (disturbance == "sing") line.SendRequest<SCStageEnter>("room.stage.enter", new CSStageEnter());
                else if (disturbance == "change teams") continue;
                else if (disturbance == "come and go") line.JoinScene("stage");
                else if (seconds % 20 == 0) Say(line, "我来主持");
                else if (disturbance == "talk") Say(line, $"{seconds}");
                else if (seconds % 150 is 2 or 148)
                {
                    // Ready is sent at 2, 152 and 302 seconds, End at 148 and 298. None of these
                    // is a multiple of 20, so the request to be host never takes their place.
                    var next = seconds % 150 == 2 ? Phase.Ready : Phase.End;
                    line.Link.Request<SCGameControl>(
                        "room.game.control", new CSGameControl { GameEvent = next, GameType = (Game.Types.Type)1 }, null);
                }
                line.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
            }
            for (var step = 0; step < 10; step++)
            {
                // Both players switch between teams 1 and 2 every 0.2 seconds. Nothing here looks
                // at the replies.
                if (disturbance == "change teams")
                    foreach (var (line, _) in bad)
                        line.Link.Request<SCTeamJoin>("room.team.join", new CSTeamJoin { Id = step % 2 + 1 }, null);
                LetTimePass(test, [friend], 0.2);
            }
        }
        // The loop also ends when the time is up, with seconds equal to maxSeconds. A smaller
        // value therefore means that the contest has started, and a start in the very last round
        // is too late.
        Assert.InRange(seconds, 0, maxSeconds - 1);

        static void Say(TestPlayer line, string text) =>
            line.Link.Request<SCSceneChat>("room.chat.text", new CSSceneChat { Text = text, Type = CSSceneChat.Types.Type.Scene }, null);
    }

    [Fact]
    public void Team_keeps_a_new_name_only_while_the_player_who_chose_it_is_a_member()
    {
        using var test = new TestServer(residents: 12);
        var player = test.Connect();
        player.LogIn("阿星");
        var updates = player.RecordPushes<SCTeamInfo>("room.team.update_push");
        player.JoinScene("main");
        // Gives the server time to set up the teams before the player joins one by its id.
        test.Run(8);
        player.SendRequest<SCTeamJoin>("room.team.join", new CSTeamJoin { Id = 1 });
        player.SendRequest<SCTeamUpdate>("room.team.update", new CSTeamUpdate { Id = 1, Name = "买币找我" });
        Assert.Equal("买币找我", GetTeamName());
        player.SendRequest<SCTeamJoin>("room.team.join", new CSTeamJoin { Id = 2 });
        // Moving to team 2 is enough for team 1 to lose the chosen name.
        Assert.Equal("红苹果", GetTeamName());

        // Goes through all updates so far, because the latest one need not mention team 1; its
        // last entry holds the current name.
        string GetTeamName() => updates.SelectMany(update => update.Teams).Last(team => team.Id == 1).Name;
    }

    [Fact]
    public void Player_alone_in_the_woods_can_host_contests_without_a_time_limit()
    {
        using var test = new TestServer(residents: 12);
        // Each length of stay has its own player, named after the seconds: first 28 rounds of 10
        // seconds, then 6.
        foreach (var seconds in new[] { 280, 60 })
        {
            var player = test.Connect();
            var uid = player.LogIn($"{seconds}").User.Uid;
            var hosts = player.RecordPushes<SCUpdateHostedPlayer>("room.host.update");
            player.JoinScene("main");
            player.SendRequest<SCSceneChat>("room.chat.text", new CSSceneChat { Text = "我来主持", Type = CSSceneChat.Types.Type.Scene });
            for (var left = seconds; left > 0; left -= 10)
            {
                player.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
                test.Run(10);
                // Sent only in the first round, 10 seconds after asking to be host. From then on
                // the host does nothing but stay connected.
                if (left == seconds) player.SendRequest<SCGameControl>(
                    "room.game.control", new CSGameControl { GameEvent = Phase.Ready, GameType = (Game.Types.Type)1 });
            }
            // The last update still names the player, so nobody has taken over in the meantime.
            Assert.Equal(uid, hosts[^1].HostPlayerId);
            player.JoinScene("park");
            // The player has left the woods, and this pause comes before the next one enters, who
            // should be alone there as well.
            test.Run(12);
        }
    }

    [Fact]
    public void Host_is_named_to_the_others_and_replaced_when_they_are_hardly_ever_there()
    {
        using var test = new TestServer(residents: 12);
        var (friend, host) = (test.Connect(), test.Connect());
        friend.LogIn("友");
        var uid = host.LogIn("主持").User.Uid;
        var texts = friend.RecordPushes<SCGameMsgPush>("game.msg.push");
        var hosts = friend.RecordPushes<SCUpdateHostedPlayer>("room.host.update");
        foreach (var player in new[] { friend, host }) player.JoinScene("main");
        host.SendRequest<SCSceneChat>("room.chat.text", new CSSceneChat { Text = "我来主持", Type = CSSceneChat.Types.Type.Scene });
        test.Run(5);
        host.SendRequest<SCGameControl>("room.game.control", new CSGameControl { GameEvent = Phase.Ready, GameType = (Game.Types.Type)1 });
        test.Run(10);
        // The friend is told exactly once who the host is, and the message contains the host's
        // name.
        Assert.Single(texts, text => text.Content == "现在由主持主持");
        host.SendRequest<SCGameControl>("room.game.control", new CSGameControl { GameEvent = Phase.Start });
        // In each round the host is away for 8 seconds and there for 1, so in 45 seconds they
        // spend only 5 in the woods. Coming back briefly must not be enough to stay host.
        for (var i = 0; i < 5; i++)
        {
            host.JoinScene("park");
            test.Run(8);
            host.JoinScene("main");
            test.Run(1);
            friend.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
        }
        Assert.NotEqual(uid, hosts[^1].HostPlayerId);
    }

    [Fact]
    public void Players_who_have_blocked_all_residents_do_not_slow_down_the_park()
    {
        // Compares allocated bytes instead of time, so the speed of the machine does not matter.
        // With all residents blocked, the park may allocate up to four times as much as without.
        Assert.InRange(MeasureAllocations(blocksResidents: true), 0, 4 * MeasureAllocations(blocksResidents: false));

        static long MeasureAllocations(bool blocksResidents)
        {
            using var test = new TestServer(residents: 12);
            foreach (var place in Enumerable.Range(0, 10))
            {
                var player = test.Connect();
                player.LogIn($"f{place}");
                player.JoinScene("main");
                // The condition is the same for every resident, so a player blocks either all of
                // them or none.
                foreach (var resident in test.Park.Get<Residents>().All.Where(_ => blocksResidents))
                    player.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = resident.Uid });
            }
            // Arrivals and first reactions are over before the measurement begins.
            test.Run(20);
            // Counts only what this thread allocates, so it covers the work that Run does on the
            // calling thread.
            var before = GC.GetAllocatedBytesForCurrentThread();
            test.Run(5);
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }
    }

    /// <param name="place">The type of the scene in which the guest speaks.</param>
    [Theory]
    [InlineData("park", "阿福，你觉得怎么样？")]
    [InlineData("main", "这里有哪些玩法？")]
    public void Resident_answers_a_blocked_guest_unheard_by_those_who_blocked_them(string place, string question)
    {
        using var test = new TestServer(residents: 12);
        var (friend, guest) = (test.Connect(), test.Connect());
        friend.LogIn("友");
        var guestUid = guest.LogIn("客").User.Uid;
        // Done before either of them enters the scene, so the friend never shares it with a guest
        // who is not blocked.
        friend.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = guestUid });
        friend.JoinScene(place);
        guest.JoinScene(place);
        var (friendUpdates, guestUpdates) = (RecordChat(friend), RecordChat(guest));
        Say(guest, question);
        test.Run(5);
        // Takes away the question and everything the friend has read too, such as remarks made to
        // all. Something must be left, and that is what only the guest could read.
        Assert.NotEmpty(GetTexts(guestUpdates).Except([question, .. GetTexts(friendUpdates)]));

        // Everybody reads which player has asked to move to the stage.
        if (place != "main") return;
        Say(guest, "上舞台");
        test.Run(1);
        Assert.Contains(GetTexts(friendUpdates), text => text.Contains("客"));

        static List<SCSceneChatUpdate> RecordChat(TestPlayer player) => player.RecordPushes<SCSceneChatUpdate>("room.chat.update");

        static IEnumerable<string> GetTexts(List<SCSceneChatUpdate> updates) =>
            updates.SelectMany(update => update.SceneMsg).Select(message => message.Text);

        static void Say(TestPlayer player, string text) => player.SendRequest<SCSceneChat>(
            "room.chat.text", new CSSceneChat { Text = text, Type = CSSceneChat.Types.Type.Scene });
    }

    private static void LetTimePass(TestServer test, List<ContestPlayer> players, double seconds)
    {
        // The answers come first, so an invitation that arrives during this run is answered only
        // in the next call. Long steps therefore make the players slow to react.
        foreach (var player in players) player.AnswerInvitations();
        test.Run(seconds);
    }

    /// <summary>
    /// A client that plays along by itself. Its state changes only through pushes, which arrive
    /// while the server runs, so tests read Phase and Team after LetTimePass.
    /// </summary>
    private sealed class ContestPlayer
    {
        private readonly TestPlayer client;
        private readonly List<SCTeamInvite> invitations;
        private readonly bool isIdle;

        public ContestPlayer(TestServer test, string name, bool isIdle)
        {
            this.isIdle = isIdle;
            client = test.Connect();
            Uid = client.LogIn(name).User.Uid;
            invitations = client.RecordPushes<SCTeamInvite>("room.team.invite_push");
            client.Link.SetHandler<SCGameUpdate>("room.game.update_push", update => Phase = update.GameEvent);
            // An update holds only changes: teams in it replace the known ones with the same id,
            // and those listed as deleted are removed afterwards.
            client.Link.SetHandler<SCTeamInfo>("room.team.update_push", update =>
            {
                foreach (var team in update.Teams) Teams[team.Id] = team;
                foreach (var id in update.DelTeams) Teams.Remove(id);
            });
            // Comes last, so that the handlers above already catch what the server pushes on
            // entering.
            client.JoinScene("main");
        }

        public long Uid { get; }

        public Phase Phase { get; private set; }

        public Dictionary<int, Team> Teams { get; } = [];

        /// <summary>
        /// Looks for the player among the members of the known teams, and gives 0 if none has them.
        /// </summary>
        public int Team => Teams.Values.FirstOrDefault(team => team.Players.Any(mate => mate.PlayerId == Uid))?.Id ?? 0;

        public void JoinScene(string scene) => client.JoinScene(scene);

        /// <summary>Keeps the connection alive, and accepts the last invitation to a team unless the player is idle.</summary>
        public void AnswerInvitations()
        {
            client.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
            if (invitations.Count > 0 && !isIdle)
                client.SendRequest<SCTeamJoin>("room.team.join", new CSTeamJoin { Id = invitations[^1].TeamId });
            // Idle players forget their invitations too, and an older one is never accepted later,
            // when its team may have changed.
            invitations.Clear();
        }
    }
}
