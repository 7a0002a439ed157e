using DefProto;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server.Tests;

/// <summary>Tests that players can't disturb others by sending requests that the game itself would never send.</summary>
public class UnusualRequestTests
{
    [Fact]
    public void Nobody_is_held_from_afar_or_without_a_pause_or_by_whom_they_have_blocked()
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        var (badUid, uid) = (bad.Enter("坏").User.Uid, victim.Enter("阿星").User.Uid);
        foreach (var player in new[] { bad, victim }) player.Join();
        var grabs = victim.Hear<SCScenePlayerCatch>("room.player.catch_push");
        Assert.Equal([uid, uid, uid], Try());

        bad.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new Vector3 { X = 10 } } });
        Assert.Equal([0, 0], Try());

        bad.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new Vector3 { X = 1 } } });
        victim.Ask<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = badUid });
        Assert.Equal([0, 0], Try());

        // Tries to grab the victim 25 times a second for a second and a half, and returns the uids of all grabbed players.
        List<long> Try()
        {
            grabs.Clear();
            for (var i = 0; i < 36; i++)
            {
                bad.Link.Notify("room.player.catch", new CSScenePlayerCatch { TargetPlayerId = uid });
                test.Run(0.04);
            }
            return grabs.ConvertAll(grab => grab.TargetPlayerId);
        }
    }

    [Fact]
    public void Nobody_is_struck_by_whom_they_have_blocked_and_nobody_pays_for_it()
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        var (badUid, uid) = (bad.Enter("坏").User.Uid, victim.Enter("阿星").User.Uid);
        foreach (var player in new[] { bad, victim }) player.Join();
        var hammer = new CSGoodsBuyAndUse { Id = 200001, Amount = 1, Type = DefProto.Type.Eprops, TargetPlayerId = uid };
        var left = bad.Ask<SCGoodsBuyAndUse>("room.goods.use", hammer).GoldCoin;
        victim.Ask<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = badUid });
        Assert.Equal("OBE-103", bad.Refused<SCGoodsBuyAndUse>("room.goods.use", hammer));
        Assert.Equal(left, (ulong)test.Park.Find(badUid)!.Account.Gold);
        Assert.Single(test.Park.Find(uid)!.State.Props);
    }

    [Fact]
    public void Nobody_sits_down_in_a_barrel_with_whom_they_have_blocked()
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        var badUid = bad.Enter("坏").User.Uid;
        victim.Enter("阿星");
        foreach (var player in new[] { bad, victim }) player.Join();
        var barrel = new CSFacilityReady { Type = FacilityType.TpopUpBucket, Id = 6001 };
        victim.Ask<SCFacilityReady>("room.facility.ready", barrel);
        victim.Ask<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = badUid });
        Assert.Equal("OBE-310", bad.Refused<SCFacilityReady>("room.facility.ready", barrel));
    }

    /// <summary>Each invitation opens a window on the invitee's screen, so there must not be too many of them.</summary>
    [Fact]
    public void Nobody_is_invited_without_a_pause_or_by_whom_they_have_blocked()
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        var (badUid, uid) = (bad.Enter("坏").User.Uid, victim.Enter("阿星").User.Uid);
        foreach (var player in new[] { bad, victim }) player.Join();
        var invitations = victim.Hear<SCFacilityInvitePush>("room.facility.invite_push");
        Ask(100);
        Assert.Single(invitations, invitation => !invitation.Cancel);

        victim.Ask<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = badUid });
        test.Run(3);
        invitations.Clear();
        Ask(1);
        Assert.DoesNotContain(invitations, invitation => !invitation.Cancel);

        void Ask(int times)
        {
            var invitation = new CSFacilityStart { Type = Facility.Types.Type.TferrisWheel, Id = 2001, InviteUid = uid };
            for (var i = 0; i < times; i++) bad.Link.Request<SCFacilityStart>("room.facility.start", invitation, null);
            test.Run(0.1);
        }
    }

    [Fact]
    public void A_stranger_who_goes_from_game_to_game_does_not_ask_again_each_time()
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        bad.Enter("坏");
        var uid = victim.Enter("阿星").User.Uid;
        foreach (var player in new[] { bad, victim }) player.Join();
        var calls = victim.Hear<SCUserSceneInvite>("room.user.scene_invite_push");
        Play(GameType.Gobang);
        bad.Ask<SCHouseGuestInvite>("house.guest.invite", new CSHouseGuestInvite { PlayerUid = uid });
        foreach (var next in new[] { GameType.BombCat, GameType.Gobang, GameType.BombCat })
        {
            bad.Ask<SCHouseGameChange>("house.game.change", new CSHouseGameChange { NewGameId = (long)next });
            Play(next);
        }
        Assert.Single(calls, call => !call.IsOver);

        void Play(GameType game)
        {
            bad.Ask<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = (long)game });
            test.Run(2);
        }
    }

    [Fact]
    public void Of_a_class_that_asks_for_friendship_ten_are_heard_at_once_and_all_become_friends()
    {
        const int Class = 29;
        using var test = new TestServer();
        var star = test.Connect();
        var uid = star.Enter("阿星").User.Uid;
        star.Join();
        var asked = star.Hear<ImFriendRequest>("im.friend.asked");
        for (var i = 1; i <= Class; i++)
        {
            var other = test.Connect();
            other.Enter($"{i}");
            other.Ask<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
        }
        test.Run(0.1);
        Assert.Equal(10, asked.Count);

        star = test.Connect();
        star.Enter("阿星");
        asked = star.Hear<ImFriendRequest>("im.friend.asked");
        star.Join();
        for (var i = 0; i < Class; i++)
        {
            test.Run(0.1);
            Assert.Equal(Math.Min(i + 10, Class), asked.Count);
            star.Ask<ImDone>("im.friend.answer", new ImAnswerFriend { Uid = asked[i].Uid, Accepts = true });
        }
        Assert.Equal(Class, star.Ask<ImSessions>("im.session.list", new ImFetchSessions()).Sessions.Count);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Nobody_is_asked_for_a_friendship_by_whom_they_have_blocked(bool hasAsked)
    {
        using var test = new TestServer();
        var (victim, bad) = (test.Connect(), test.Connect());
        var uid = victim.Enter("阿星").User.Uid;
        var badUid = bad.Enter("坏人").User.Uid;
        victim.Join();
        if (hasAsked) Ask();
        victim.Ask<SCBlockUser>("game.user.block", new CSBlockUser { Operate = CSBlockUser.Types.Operate.Add, PlayerUid = badUid });
        var asked = victim.Hear<ImFriendRequest>("im.friend.asked");
        if (!hasAsked) Ask();
        victim.Ask<SCRoomSceneExit>("room.scene.exit", new CSRoomSceneExit());
        victim.Join();
        test.Run(0.1);
        Assert.Empty(asked);

        void Ask() => bad.Ask<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
    }

    [Fact]
    public void One_line_does_not_fill_the_park_with_new_players()
    {
        using var test = new TestServer();
        var (bad, good) = (test.Connect(), test.Connect());
        for (var i = 0; i < 5; i++) bad.Enter($"坏{i}");
        Assert.Equal(
            "OBE-011", bad.Refused<SCLogin>("gateway.connector.login", new CSLogin { Version = 25, Account = "坏5", Password = "x" }));
        bad.Enter("坏1");
        good.Enter("阿星");
    }

    [Fact]
    public void Payments_and_new_names_are_refused_when_a_client_sends_them_without_end()
    {
        using var test = new TestServer();
        var bad = test.Connect(isOwn: false, address: "school");
        bad.Enter("坏");
        Assert.Equal((1000, 5), (Pay(1005).Count(code => code.Length == 0), Pay(5).Count(code => code == "OBE-009")));
        test.Run(1);
        Assert.Equal(["", "OBE-009"], Pay(2));

        var names = Enumerable.Range(1, 6).Select(
            number => bad.Refused<SCRoleCreate>("login.role.create", new CSRoleCreate { Avatar = 300001, NickName = $"名字{number}" }));
        Assert.Equal(["", "", "", "", "", "OBE-012"], names);

        List<string> Pay(int times)
        {
            var payment = new Payment { Account = "坏", Secret = "secret", Product = 1001 };
            return Enumerable.Range(1, times).Select(
                number => bad.Refused<PaymentReceipt>("host.payment.done", new Payment(payment) { Uuid = number })).ToList();
        }
    }

    /// <summary>All guests come from the same network address, as in a school.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_is_new_waits_outside_only_while_somebody_from_there_has_just_been_blocked(bool isLetIn)
    {
        using var test = new TestServer();
        var (anna, bad) = (test.Connect(), test.Connect(isOwn: false, address: "school"));
        var (host, uid) = (anna.Enter("anna").User.Uid, bad.Enter("坏").User.Uid);
        foreach (var (one, other) in new[] { (anna, uid), (bad, host) })
            one.Ask<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = other });
        test.Park.Invoke(() => test.Park.Get<ParkOwner>().IdentifyOwner(new Login("anna", "secret"), new Login("1", "secret")));
        anna.Ask<ImDone>("im.friend.block", new ImBlock { Account = "坏" });
        anna.Ask<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = uid });
        var friend = new CSLogin { Version = 25, Account = "阿星", Password = "secret" };
        Assert.NotEqual("", Come().Refused<SCLogin>("gateway.connector.login", friend));
        if (isLetIn) anna.Ask<SCBlockUser>(
            "game.user.block", new CSBlockUser { PlayerUid = uid, Operate = CSBlockUser.Types.Operate.Remove });
        else test.Time.Advance(TimeSpan.FromHours(13));
        Come().Ask<SCLogin>("gateway.connector.login", friend);
        // A guest who has been unblocked can also send messages again.
        if (!isLetIn) return;
        bad = Come();
        bad.Enter("坏");
        bad.Ask<ImSent>("im.message.send", new ImSend { Account = "anna", Kind = ImMessage.Types.Kind.Text, Text = "对不起" });

        TestPlayer Come() => test.Connect(isOwn: false, address: "school");
    }

    [Fact]
    public void Owner_reads_few_notices_when_a_blocked_guest_keeps_coming_back_under_a_new_name()
    {
        using var test = new TestServer();
        var (anna, bad) = (test.Connect(), test.Connect(isOwn: false, address: "school"));
        anna.Enter("anna");
        var uid = bad.Enter("坏").User.Uid;
        test.Park.Invoke(() => test.Park.Get<ParkOwner>().IdentifyOwner(new Login("anna", "secret"), new Login("1", "secret")));
        anna.Join();
        anna.Ask<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = uid });
        var notices = anna.Hear<SCGameMsgPush>("game.msg.push");
        // The blocked guest tries to enter 25 times in ten minutes.
        for (var i = 0; i < 25; i++)
        {
            Knock("讨厌你");
            test.Run(24);
            anna.Ask<SCPing>("gateway.connector.ping", new CSPing());
        }
        Assert.Equal(4, notices.Count(notice => notice.Content.Contains("讨厌你在门外", StringComparison.Ordinal)));

        Knock("阿星");
        var sessions = anna.Ask<ImSessions>("im.session.list", new ImFetchSessions()).Sessions;
        Assert.All(["讨厌你", "阿星"], name => Assert.Contains(sessions, session => session.Name == name));

        void Knock(string name) => test.Connect(isOwn: false, address: "school").Refused<SCLogin>(
            "gateway.connector.login", new CSLogin { Version = 25, Account = name, Password = "secret", NickName = name });
    }

    /// <summary>The server would save impossible values, send them to other players or calculate with them.</summary>
    [Fact]
    public void What_no_game_has_is_not_let_in()
    {
        using var test = new TestServer();
        var (bad, good) = (test.Connect(), test.Connect());
        var uid = bad.Enter("坏").User.Uid;
        foreach (var player in new[] { bad, good })
        {
            if (player == good) player.Enter("阿星");
            player.Join();
        }
        foreach (var number in (float[])[1e30f, -1e30f, float.NaN, float.PositiveInfinity])
            foreach (var moved in (PlayerTransform[])[
                new() { Position = new Vector3 { Y = number } }, new() { Position = new Vector3(), SpeedV = number }])
                bad.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = moved });
        Assert.Equal(new PlayerTransform { Position = new Vector3() }, test.Park.Find(uid)!.Transform);

        var text = new string(' ', 1000);
        foreach (var (route, request) in new (string, Google.Protobuf.IMessage)[]
        {
            ("room.chat.text", new CSSceneChat { Text = "x" + text }),
            ("im.message.send", new ImSend { Account = "阿星", Kind = ImMessage.Types.Kind.Text, Text = "x" + text }),
            ("login.role.update", new CSRoleUpdate { Role = new Role { NickName = "x" + text } }),
            ("gateway.connector.login", new CSLogin { Version = 25, Account = "x" + text, Password = "x" }),
        })
            Assert.Equal("OBE-002", bad.Refused<VoiceDone>(route, request));
    }

    /// <summary>If a name were invisible, others couldn't tell who has sent a message.</summary>
    [Theory]
    [InlineData("\u3164", "游客")]
    [InlineData("\u200B\u200D\u2800", "游客")]
    [InlineData("去死吧", "游客")]
    [InlineData("星\u202E屿", "星屿")]
    [InlineData("👨\u200D👩\u200D👧", "👨\u200D👩\u200D👧")]
    [InlineData("阿星", "阿星2")]
    [InlineData("阿\u034F星\uFE0F", "阿\u034F星\uFE0F2")]
    [InlineData("阿\u3164星", "阿\u3164星2")]
    [InlineData("⼩星", "星")]
    [InlineData("anna", "anna2")]
    public void Everybody_has_a_name_that_others_can_read_and_that_is_nobody_elses(string wanted, string given)
    {
        using var test = new TestServer();
        var (star, other) = (test.Connect(), test.Connect());
        star.Enter("阿星");
        test.Connect().Enter("Anna");
        other.Enter("1");
        other.Ask<CSRoleUpdate>("login.role.update", new CSRoleUpdate { Role = new Role { NickName = wanted } });
        Assert.Equal(given, test.Park.Players.Single(player => player.Account.Name == "1").Account.User.NickName);
    }

    /// <summary>On the second day, the players arrive in reverse order, but must keep their numbers.</summary>
    [Fact]
    public void In_a_class_everybody_keeps_the_number_behind_their_name()
    {
        const int Class = 40;
        using var test = new TestServer();
        foreach (var order in new[] { Enumerable.Range(0, Class), Enumerable.Range(0, Class).Reverse() })
        {
            var pupils = order.Select(_ => test.Connect()).ToList();
            foreach (var (number, pupil) in order.Zip(pupils))
            {
                var login = new CSLogin { Version = 25, Account = $"{number}", Password = "secret",
                    NickName = number % 2 == 0 ? "小明" : "小红" };
                var called = number / 2 == 0 ? login.NickName : $"{login.NickName}{number / 2 + 1}";
                Assert.Equal(called, pupil.Ask<SCLogin>("gateway.connector.login", login).User.NickName);
            }
            foreach (var pupil in pupils) pupil.Link.Disconnect();
            test.Run(0.1);
        }
    }

    [Theory]
    [InlineData(5, 0, true)]
    [InlineData(9000, 0, false)]
    [InlineData(5, 9000, false)]
    public void Nobody_is_taken_to_the_end_of_the_world_for_a_duel(float place, float other, bool begins)
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        bad.Enter("坏");
        var uid = victim.Enter("阿星").User.Uid;
        foreach (var player in new[] { bad, victim }) player.Join();
        var states = victim.Hear<SCDuelStatePush>("room.duel.state_push");
        var duel = bad.Ask<SCDuelInvite>("room.duel.invite", new CSDuelInvite { InviteUid = uid }).Id;
        victim.Ask<SCDuelInviteReply>("room.duel.inviteReply", new CSDuelInviteReply { Id = duel, IsAgree = true });
        bad.Link.Notify(
            "room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new Vector3 { X = other } } });
        foreach (var (player, x) in new[] { (victim, -5), (bad, place) })
            player.Link.Request<SCDuelReady>(
                "room.duel.ready", new CSDuelReady { GameId = duel, IsReady = true, Position = new Vector3 { X = x } }, null);
        test.Run(0.1);
        Assert.Equal(
            begins ? SCDuelStatePush.Types.DuelState.Dsinit : SCDuelStatePush.Types.DuelState.DsnotReady, Assert.Single(states).State);
    }

    /// <summary>The park owner's disk keeps all pictures forever, so the total size from one address is limited.</summary>
    [Fact]
    public void One_who_is_always_somebody_else_fills_no_disk_with_pictures()
    {
        const int Size = 239 << 10;
        using var test = new TestServer(residents: 12);
        var resident = new ImSend { Account = "resident:小满", Kind = ImMessage.Types.Kind.Picture,
            Media = Google.Protobuf.ByteString.CopyFrom(new byte[Size]) };
        var ids = new List<long>();
        for (var guest = 0; guest < 6; guest++)
        {
            var bad = test.Connect(isOwn: false, address: "10.0.0.1");
            bad.Enter($"坏{guest}");
            bad.Ask<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = 800_001 });
            test.Run(5);
            for (var i = 0; i < 110; i++)
            {
                test.Time.Advance(TimeSpan.FromSeconds(1));
                bad.Link.Request<ImSent>("im.message.send", resident, sent => ids.Add(long.Parse(sent.Message.Id)));
                bad.Link.Deliver();
            }
        }
        Assert.InRange(ids.Count * (long)Size >> 20, 90, 110);
        Assert.Equal(100, ids.Count(id => test.Park.Accounts.GetMedia(id) is not null));

        // Text messages are still accepted, because they have a limit of their own.
        var last = test.Connect(isOwn: false, address: "10.0.0.1");
        last.Enter("坏5");
        last.Ask<ImSent>("im.message.send", new ImSend { Account = "resident:小满", Kind = ImMessage.Types.Kind.Text, Text = "你好" });

        // Players from another address can still send pictures.
        var good = test.Connect(isOwn: false, address: "10.0.0.2");
        good.Enter("阿星");
        good.Ask<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = 800_001 });
        test.Run(5);
        good.Ask<ImSent>("im.message.send", resident);
    }

    /// <summary>Chinese has no spaces, so a harmless sentence can contain the characters of a rude word.</summary>
    [Theory]
    [InlineData(false, "明天是我妈妈的生日", "我妈的包", "你妈妈的手艺真好", "没妈的孩子像根草", "我爸妈的家", "想去死海漂一漂", "今晚去死党家", "我去死记硬背了", "这是翻滚蛋糕")]
    [InlineData(true, "妈的，又输了", "他妈的", "你妈的包", "真妈的烦", "去死", "你去死吧", "大家去死！", "滚蛋", "FUCK you", "傻逼")]
    public void A_word_is_rude_only_where_it_is_meant(bool isRude, params string[] lines)
    {
        using var test = new TestServer();
        var player = test.Connect();
        player.Enter("阿星");
        player.Join();
        Assert.All(lines,
            line => Assert.Equal(isRude ? "OBE-019" : "", player.Refused<SCSceneChat>("room.chat.text", new CSSceneChat { Text = line })));
    }

    /// <summary>The victim declines each invitation, but the other player invites them again every second.</summary>
    [Theory]
    [InlineData("a ride")]
    [InlineData("a duel")]
    [InlineData("a friendship")]
    [InlineData("a lobby")]
    public void Who_says_no_is_left_alone_for_a_while(string what)
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        var (badUid, uid) = (bad.Enter("坏").User.Uid, victim.Enter("阿星").User.Uid);
        foreach (var player in new[] { bad, victim }) player.Join();
        var asked = 0;
        victim.Link.On<SCFacilityInvitePush>("room.facility.invite_push", push => Refuse(push.Cancel, "room.facility.reply",
            new CSFacilityReply { Type = push.Type, Id = push.Id, InviterUid = badUid }));
        victim.Link.On<SCDuelInvitePush>(
            "room.duel.invite_push", push => Refuse(push.Cancel, "room.duel.inviteReply", new CSDuelInviteReply { Id = push.Id }));
        victim.Link.On<ImFriendRequest>("im.friend.asked", _ => Refuse(false, "im.friend.answer", new ImAnswerFriend { Uid = badUid }));
        victim.Link.On<SCUserSceneInvite>("room.user.scene_invite_push",
            push => Refuse(push.IsOver, "house.guest.answer", new CSHouseGuestAnswer { InviterUid = badUid }));
        if (what == "a lobby") bad.Ask<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = 10006 });
        var (route, request) = what switch
        {
            "a ride" => ("room.facility.start",
                (Google.Protobuf.IMessage)new CSFacilityStart { Type = FacilityType.TferrisWheel, Id = 2001, InviteUid = uid }),
            "a duel" => ("room.duel.invite", new CSDuelInvite { InviteUid = uid }),
            "a friendship" => ("im.friend.ask", new ImAskFriend { Uid = uid }),
            _ => ("house.guest.invite", new CSHouseGuestInvite { PlayerUid = uid }),
        };
        for (var second = 0; second < 60; second++)
        {
            bad.Link.Request<VoiceDone>(route, request, null);
            test.Run(1);
        }
        Assert.InRange(asked, 2, what == "a lobby" ? 7 : 5);

        void Refuse(bool isOver, string route, Google.Protobuf.IMessage answer)
        {
            if (isOver) return;
            asked++;
            victim.Link.Request<VoiceDone>(route, answer, null);
        }
    }

    [Fact]
    public void Presents_come_as_fast_as_they_can_be_looked_at_and_not_from_whom_one_has_blocked()
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        var (badUid, uid) = (bad.Enter("坏").User.Uid, victim.Enter("阿星").User.Uid);
        foreach (var player in new[] { bad, victim }) player.Join();
        var flower = new CSGoodsBuyAndUse { Id = 100001, Amount = 1, Type = DefProto.Type.Egift, TargetPlayerId = uid };
        var given = 0;
        for (var i = 0; i < 100; i++) if (bad.Refused<SCGoodsBuyAndUse>("room.goods.use", flower) == "") given++;
        Assert.InRange(given, 8, 20);

        // A player who is hit by a hammer can't move for three seconds.
        var (hammer, held) = (new CSGoodsBuyAndUse { Id = 200001, Amount = 1, Type = DefProto.Type.Eprops, TargetPlayerId = uid }, 0);
        test.Park.Invoke(
            () => test.Park.Accounts.Change(test.Park.Find(badUid)!.Account, user => user.AddMoney(Money.Types.Type.GoldCoin, 10_000)));
        for (var second = 0; second < 180; second++)
        {
            bad.Refused<SCGoodsBuyAndUse>("room.goods.use", hammer);
            victim.Ask<SCPing>("gateway.connector.ping", new CSPing());
            test.Run(1);
            if (test.Park.Find(uid)!.State.Props.Any(effect => effect.Deadline > test.Park.Clock.Milliseconds)) held++;
        }
        Assert.InRange(held, 40, 100);
        victim.Ask<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = badUid });
        Assert.Equal("OBE-103", bad.Refused<SCGoodsBuyAndUse>("room.goods.use", flower));
    }

    [Theory]
    [InlineData(FacilityType.TmanCannon, 16001)]
    [InlineData(FacilityType.TtrainStation, 0)]
    public void Nobody_waits_for_who_has_left_the_queue(FacilityType kind, int id)
    {
        using var test = new TestServer();
        var (bad, good) = (test.Connect(), test.Connect());
        bad.Enter("坏");
        var uid = good.Enter("阿星").User.Uid;
        foreach (var player in new[] { bad, good }) player.Join();
        for (var i = 0; i < 20; i++)
        {
            bad.Ask<SCFacilityStart>("room.facility.start", new CSFacilityStart { Type = kind, Id = id });
            bad.Ask<SCFacilityExit>("room.facility.exit", new CSFacilityExit { Type = kind, Id = id });
        }
        var (leaves, began) = (0L, test.Park.Clock.Milliseconds);
        good.Link.On<SCFacilityStatePush>(
            "room.facility.state_push", push => leaves = push.ManCannon.Values.Where(shot => shot.PlayerUid == uid)
            .Select(shot => shot.SendTimestamp)
            .Concat(push.TrainStations.Values.SelectMany(station => station.Trains.Values).Select(train => train.BeginTimestamp))
            .FirstOrDefault(leaves));
        good.Ask<SCFacilityStart>("room.facility.start", new CSFacilityStart { Type = kind, Id = id });
        test.Run(10);
        Assert.InRange(leaves - began, 1000, 8000);
    }

    [Fact]
    public void The_best_score_that_stands_there_for_good_is_one_that_can_be_thrown()
    {
        using var test = new TestServer();
        var bad = test.Connect();
        bad.Enter("坏");
        bad.Join();
        var best = 0;
        bad.Link.On<SCFacilityStatePush>(
            "room.facility.state_push", push => best = push.Basketballs.Values.Select(machine => machine.BestScore).Append(best).Max());
        bad.Ask<SCFacilityStart>("room.facility.start", new CSFacilityStart { Type = FacilityType.TbasketballMachine, Id = 12001 });
        for (var i = 0; i < 600; i++)
        {
            bad.Link.Request<SCFacilityAction>("room.facility.action", new CSFacilityAction
            {
                Type = FacilityType.TbasketballMachine, Id = 12001, BasketballShot = new(), BasketballResult = new() { Scores = best + 2 },
            }, null);
            test.Run(0.1);
        }
        Assert.InRange(best, 50, 90);
    }

    [Fact]
    public void From_afar_nobody_shakes_a_tree_or_begins_what_others_sit_at()
    {
        using var test = new TestServer();
        var players = new[] { test.Connect(), test.Connect(), test.Connect() };
        foreach (var (number, player) in players.Index())
        {
            player.Enter($"{number}");
            player.Join();
        }
        var barrel = test.Park.Players.First().Scene!.Map.FindNumberedObjects("PopUpBucketItem", "m_BuildingId").Keys.First();
        var game = new CSFacilityStart { Type = FacilityType.TpopUpBucket, Id = barrel,
            ModelType = Facility.Types.ModelType.MtpopUpBucket1 };
        foreach (var player in players[1..])
            player.Ask<SCFacilityReady>("room.facility.ready", new CSFacilityReady { Type = FacilityType.TpopUpBucket, Id = barrel });
        Assert.Equal("OBE-313", players[0].Refused<SCFacilityStart>("room.facility.start", game));
        players[1].Ask<SCFacilityStart>("room.facility.start", game);

        players[0].Join("main");
        players[0].Link.Notify(
            "room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new Vector3 { X = 500 } } });
        Assert.Equal("OBE-313", players[0].Refused<SCScenePlayerAction>("room.player.action", new CSScenePlayerAction { TargetUid = 1 }));
    }

    [Fact]
    public void A_boat_that_is_everywhere_at_once_sinks_nobody_at_once()
    {
        using var test = new TestServer();
        var crews = Enumerable.Range(1, 2).Select(boat => (Boat: boat, One: test.Connect(), Mate: test.Connect())).ToList();
        foreach (var (boat, one, mate) in crews)
        {
            var (from, to) = (one.Enter($"{boat}a").User.Uid, mate.Enter($"{boat}b").User.Uid);
            foreach (var player in new[] { one, mate }) player.Join();
            one.Ask<SCFacilityStart>("room.facility.start", new CSFacilityStart { Type = FacilityType.Tboat, Id = boat, InviteUid = to });
            mate.Ask<SCFacilityReply>(
                "room.facility.reply", new CSFacilityReply { Type = FacilityType.Tboat, Id = boat, InviterUid = from, IsAgree = true });
        }
        var bad = crews[1].One;
        var (things, hits, there) = (new Dictionary<long, BoatProps>(), 0, new Transform { Position = new Vector3 { X = 200, Z = 200 } });
        bad.Link.On<SCBoatPush>("room.boat.push", push =>
        {
            foreach (var thing in push.Props) things[thing.Uid] = thing;
            hits += push.Events.Count(what => what.AttackResultParam?.TargetBoatId.Contains(1) == true);
        });
        crews[0].One.Link.Notify("room.boat.update", new CSBoatUpdate { Transform = there });
        test.Run(16);
        foreach (var thing in things.Values.Where(thing => thing.Type == BoatDef.Types.EObjectType.Weapon).Take(10).ToList())
        {
            bad.Link.Notify("room.boat.update", new CSBoatUpdate { Transform = thing.Transform });
            bad.Ask<SCBoatPickup>("room.boat.pickup", new CSBoatPickup { PropsUid = thing.Uid });
            bad.Refused<SCBoatAttack>("room.boat.attack", new CSBoatAttack { TargetPos = there });
            bad.Refused<SCBoatAttackResult>("room.boat.attackresult", new CSBoatAttackResult { TargetPos = there, TargetBoatId = { 1 } });
        }
        test.Run(0.2);
        Assert.InRange(hits, 1, 3);
    }

    [Fact]
    public void Who_watches_in_a_lobby_ends_no_search()
    {
        using var test = new TestServer(residents: 12);
        var (anna, ben, bad) = (test.Connect(), test.Connect(), test.Connect());
        foreach (var (player, name) in new[] { (anna, "Anna"), (ben, "Ben"), (bad, "坏") })
        {
            player.Enter(name);
            player.Join();
        }
        var phase = HouseGame.Types.Phase.Ready;
        anna.Link.On<SCHouseGameUpdate>("house.game.update", update => phase = update.GameData.Phase);
        foreach (var player in new[] { anna, ben }) player.Ask<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = 10003 });
        Choose(HouseGame.Types.ModeType.Mt2V2);
        bad.Ask<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = 10003 });
        Choose(HouseGame.Types.ModeType.Mt2V2FreeMatch);
        foreach (var player in new[] { anna, ben }) player.Ask<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        anna.Ask<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        test.Run(0.1);
        Assert.Equal(HouseGame.Types.Phase.Matching, phase);
        Assert.NotEqual("", bad.Refused<SCHouseGameCancelMatch>("house.game.cancelMatch", new CSHouseGameCancelMatch()));
        bad.Ask<SCHouseExit>("house.house.exit", new CSHouseExit { Force = true });
        test.Run(0.1);
        Assert.Equal(HouseGame.Types.Phase.Matching, phase);

        // A player with a seat can cancel the search a few times, but can't prevent the game forever.
        for (var i = 0; i < 5; i++)
        {
            ben.Refused<SCHouseGameCancelMatch>("house.game.cancelMatch", new CSHouseGameCancelMatch());
            anna.Refused<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        }
        test.Run(6);
        Assert.Equal(HouseGame.Types.Phase.Gaming, phase);

        void Choose(HouseGame.Types.ModeType mode) =>
            anna.Ask<SCHouseGameChangeModel>("house.game.changeModel", new CSHouseGameChangeModel { ModeType = mode });
    }

    /// <summary>
    /// One player must not be able to invite and kick the other again and again, and the other must not keep coming back.
    /// </summary>
    [Fact]
    public void Who_was_sent_off_comes_back_to_the_same_table_only_when_they_say_yes()
    {
        using var test = new TestServer(residents: 12);
        var (bad, anna) = (test.Connect(), test.Connect());
        var uids = new[] { (bad, "坏"), (anna, "Anna") }.Select(player => player.Item1.Enter(player.Item2).User.Uid).ToArray();
        foreach (var player in new[] { bad, anna }) player.Join();
        var table = Enter(bad);
        Call();
        Assert.Equal(table, Enter(anna));
        bad.Ask<SCHouseGameKick>("house.game.kick", new CSHouseGameKick { SlotId = 1 });
        anna.Ask<SCHouseExit>("house.house.exit", new CSHouseExit());
        Call();
        Assert.NotEqual(table, Enter(anna));
        anna.Ask<SCHouseGuestAnswer>("house.guest.answer", new CSHouseGuestAnswer { InviterUid = uids[0], IsAgree = true });
        Assert.Equal(table, Enter(anna));

        void Call()
        {
            test.Run(2);
            Assert.True(bad.Ask<SCHouseGuestInvite>("house.guest.invite", new CSHouseGuestInvite { PlayerUid = uids[1] }).IsInvited);
        }

        static long Enter(TestPlayer player) =>
            player.Ask<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = 10007 }).GameData.HouseUid;
    }

    /// <summary>When a player takes a resident's name, the resident leaves the park, because others could confuse the two.</summary>
    [Fact]
    public void One_who_takes_name_after_name_empties_no_park()
    {
        using var test = new TestServer(residents: 12);
        var bad = test.Connect();
        bad.Enter("坏");
        bad.Join();
        test.Run(1);
        var scene = test.Park.Players.Single().Scene!;
        var names = scene.Players.Select(player => player.Account.User.NickName).Where(name => name != "坏").ToList();
        foreach (var name in names)
        {
            bad.Refused<CSRoleUpdate>("login.role.update", new CSRoleUpdate { Role = new Role { NickName = name } });
            bad.Refused<SCLogin>(
                "gateway.connector.login", new CSLogin { Version = 25, Account = "坏", Password = "secret", NickName = name });
            bad.Join();
        }
        Assert.InRange(scene.Players.Count, names.Count - 5, names.Count);
    }

    /// <summary>In the woods, the resident who hosts the contests does what players ask for.</summary>
    [Theory]
    [InlineData("换个玩法", "换个玩法")]
    [InlineData("我来主持", "我不想主持")]
    [InlineData("我来主持", "大家好")]
    [InlineData("上舞台", "关舞台")]
    public void One_who_asks_for_something_else_all_the_time_keeps_nobody_from_playing(string wish, string other)
    {
        using var test = new TestServer(residents: 12);
        var (bad, good) = (test.Connect(), test.Connect());
        foreach (var (player, name) in new[] { (bad, "坏"), (good, "阿星") })
        {
            player.Enter(name);
            player.Join("main");
        }
        var (contests, moves, phase, stage) = (0, 0, Game.Types.Event.End, Stage.Types.State.Close);
        good.Link.On<SCGameUpdate>("room.game.update_push", update =>
        {
            if (update.GameEvent == Game.Types.Event.Gaming && phase != update.GameEvent) contests++;
            phase = update.GameEvent;
        });
        good.Link.On<SCSceneUpdate>("room.scene.update", update =>
        {
            if (update.StageState != stage) (stage, moves) = (update.StageState, moves + 1);
        });
        good.Link.On<SCTeamInvite>("room.team.invite_push",
            invitation => good.Link.Request<SCTeamJoin>("room.team.join", new CSTeamJoin { Id = invitation.TeamId }, null));
        for (var i = 0; i < 150; i++)
        {
            bad.Link.Request<SCSceneChat>(
                "room.chat.text", new CSSceneChat { Text = i % 2 == 0 ? wish : other, Type = CSSceneChat.Types.Type.Scene }, null);
            good.Ask<SCPing>("gateway.connector.ping", new CSPing());
            test.Run(4);
        }
        Assert.True(contests > 1, $"{contests} contests");
        Assert.InRange(moves, 0, 25);
    }

    /// <summary>The limits that protect players from disturbances must be high enough for a real party.</summary>
    [Fact]
    public void Ten_friends_feast_without_meeting_a_limit()
    {
        using var test = new TestServer();
        var friends = Enumerable.Range(1, 10).Select(number => (Line: test.Connect(isOwn: false), Name: $"朋友{number}")).ToList();
        var uids = friends.ConvertAll(friend => friend.Line.Enter(friend.Name).User.Uid);
        foreach (var (line, _) in friends) line.Join();
        var (bride, bound) = (friends[0].Line, uids[0]);
        var (presents, letters, refused) = (0, 0, new List<string>());
        bride.Link.On<SCSceneUpdate>("room.scene.update", update => presents += update.Frame.Events.Count);
        bride.Link.On<ImMessage>("im.message.coming", _ => letters++);
        bride.Link.On<ImFriendRequest>("im.friend.asked",
            push => bride.Link.Request<ImDone>("im.friend.answer", new ImAnswerFriend { Uid = push.Uid, Accepts = true }, null));
        bride.Link.On<SCSceneVoiceJoin>("room.voice.join_push",
            push => bride.Link.Request<SCSceneVoiceJoin>(
                "room.voice.join", new CSSceneVoiceJoin { ChannelUid = push.Channel.ChannelUid }, null));
        foreach (var (guest, _) in friends.Skip(1))
        {
            Do<ImFriendAsked>(guest, "im.friend.ask", new ImAskFriend { Uid = bound });
            test.Run(0.2);
            for (var i = 0; i < 12; i++)
            {
                Do<SCGoodsBuyAndUse>(
                    guest, "room.goods.use",
                    new CSGoodsBuyAndUse { Id = 100001, Amount = 1, Type = DefProto.Type.Egift, TargetPlayerId = bound });
            }
            for (var i = 0; i < 5; i++)
            {
                Do<SCGoodsBuyAndUse>(
                    guest, "room.goods.use",
                    new CSGoodsBuyAndUse { Id = 200001, Amount = 1, Type = DefProto.Type.Eprops, TargetPlayerId = bound });
            }
            Do<ImSent>(guest, "im.message.send",
                new ImSend { Account = friends[0].Name, Kind = ImMessage.Types.Kind.Text, Text = new string('祝', 500) });
            Do<SCFacilityStart>(
                guest, "room.facility.start", new CSFacilityStart { Type = FacilityType.TferrisWheel, Id = 2001, InviteUid = bound });
            Do<SCSceneVoiceJoin>(guest, "room.voice.join", new CSSceneVoiceJoin { PlayerUid = bound });
            test.Run(0.2);
        }
        Assert.Empty(refused);
        Assert.Equal((9 * 17, 9 * 13), (presents, letters));
        Assert.Equal(10, bride.Ask<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { PlayerUid = uids[1] }).Channel.Users.Count);

        void Do<TReply>(TestPlayer player, string route, Google.Protobuf.IMessage request) where TReply : class,
        Google.Protobuf.IMessage<TReply>, new()
        {
            if (player.Refused<TReply>(route, request) is { Length: > 0 } code) refused.Add($"{route} {code}");
        }
    }
}
