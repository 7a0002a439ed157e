/*
 * Starts a park server in the test process, connects simulated clients to it and checks that odd,
 * hostile or excessive requests are limited without getting in the way of ordinary play. A typical
 * test logs clients in, lets them join a scene, starts recording pushes, sends requests, lets time
 * pass with Run and then looks at error codes, pushes or the server's own state. SendRequest is
 * used where a request should succeed, GetRequestError where the code matters (an empty string
 * means success), and Link.Notify or Link.Request where the test must not wait for an answer.
 * Handlers and recordings have to be in place before the action they observe. Tests share no
 * state: each builds its own server, and those about restarts pass a temporary folder from one
 * server to the next.
 */
using System.Runtime.CompilerServices;
using DefProto;
using Google.Protobuf;
using Platform;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server.Tests;

/// <summary>Tests that players can't disturb others by sending requests that the game itself would never send.</summary>
public class UnusualRequestTests
{
    /// <summary>
    /// Repeats the same series of grabs in three situations: close together, too far apart, and
    /// close together again after a block. Misses are pushed as well, with target 0, so the
    /// expected lists show both the outcome and how many grabs got through.
    /// </summary>
    [Fact]
    public void Player_can_grab_only_nearby_players_who_have_not_blocked_them()
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        var (badUid, uid) = (bad.LogIn("坏").User.Uid, victim.LogIn("阿星").User.Uid);
        foreach (var player in new[] { bad, victim }) player.JoinScene();
        // This one list receives the pushes of all three series, which is why TryToGrab clears it
        // first.
        var grabs = victim.RecordPushes<SCScenePlayerCatch>("room.player.catch_push");
        Assert.Equal([uid, uid, uid], TryToGrab());

        // The victim hasn't moved, so a reported position ten units away is enough to put them out
        // of reach.
        bad.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new Vector3 { X = 10 } } });
        Assert.Equal([0, 0], TryToGrab());

        // Coming back to X = 1 rules out distance as the reason for the next misses, so they can
        // only come from the block.
        bad.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new Vector3 { X = 1 } } });
        victim.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = badUid });
        Assert.Equal([0, 0], TryToGrab());

        // Tries to grab the victim many times. Returns the uid of the player caught by each grab, or 0 for each miss.
        List<long> TryToGrab()
        {
            // Without this, the results of an earlier series would be counted again.
            grabs.Clear();
            // 36 tries, 0.04 seconds apart, take 1.44 seconds. The server answers far fewer: three
            // hits or two misses.
            for (var i = 0; i < 36; i++)
            {
                bad.Link.Notify("room.player.catch", new CSScenePlayerCatch { TargetPlayerId = uid });
                test.Run(0.04);
            }
            // ConvertAll builds a new list, so clearing the recording later doesn't change a
            // result that was already returned.
            return grabs.ConvertAll(grab => grab.TargetPlayerId);
        }
    }

    /// <summary>Three players grab another one as often as they can for 20 seconds.</summary>
    [Theory]
    [InlineData("strangers", 30, 40)]
    [InlineData("friends", 70, 80)]
    [InlineData("ghosts", 70, 80)]
    public void Strangers_cannot_hold_a_player_by_grabbing_them_except_in_the_ghost_chase(string grabbers, int minGrabs, int maxGrabs)
    {
        // The same three grabbers play all three roles. Strangers get no preparation, friends are
        // confirmed by the victim first, and ghosts face the victim in a running chase.
        using var test = new TestServer(residents: 12);
        var (victim, others) = (test.Connect(), Enumerable.Range(0, 3).Select(_ => test.Connect()).ToList());
        var uid = victim.LogIn("阿星").User.Uid;
        foreach (var (i, other) in others.Index())
        {
            var otherUid = other.LogIn($"{i}").User.Uid;
            // Strangers and ghosts only log in. The friend request and its answer below are for
            // the "friends" case.
            if (grabbers != "friends") continue;
            other.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
            victim.SendRequest<ImDone>("im.friend.answer", new ImAnswerFriend { Uid = otherUid, Accepts = true });
        }
        foreach (var player in others.Append(victim)) player.JoinScene("main");
        if (grabbers == "ghosts") StartGhostChase();
        // All four stand on the same spot, so distance can't cause a miss. This comes after the
        // chase has begun, right before the grabs are counted.
        foreach (var player in others.Append(victim))
            player.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new Vector3() } });
        var grabs = victim.RecordPushes<SCScenePlayerCatch>("room.player.catch_push");
        // 200 rounds of 0.1 seconds make up the 20 seconds. With three grabbers that is 600
        // attempts, of which strangers may land at most 40 and the other groups at most 80.
        for (var i = 0; i < 200; i++)
        {
            foreach (var other in others) other.Link.Notify("room.player.catch", new CSScenePlayerCatch { TargetPlayerId = uid });
            test.Run(0.1);
        }
        // Pushes with another target, such as 0 for a miss, are left out of the count.
        Assert.InRange(grabs.Count(grab => grab.TargetPlayerId == uid), minGrabs, maxGrabs);

        void StartGhostChase()
        {
            // The host is an extra client who takes no part in the grabbing, so the number of
            // grabbers stays at three in all cases.
            var host = test.Connect();
            host.LogIn("主持");
            host.JoinScene("main");
            // Recorded before the contest is announced, because the loop below reads the last
            // entry and would throw on an empty list.
            var phases = host.RecordPushes<SCGameUpdate>("room.game.update_push");
            host.SendRequest<SCSceneChat>("room.chat.text", new CSSceneChat { Text = "我来主持", Type = CSSceneChat.Types.Type.Scene });
            test.Run(1);
            host.SendRequest<SCGameControl>(
                "room.game.control", new CSGameControl { GameEvent = Game.Types.Event.Ready, GameType = Game.Types.Type.Ghost });
            // The victim joins team 1 and the grabbers team 2, so that they are on opposite sides
            // of the chase.
            victim.SendRequest<SCTeamJoin>("room.team.join", new CSTeamJoin { Id = 1 });
            foreach (var other in others) other.SendRequest<SCTeamJoin>("room.team.join", new CSTeamJoin { Id = 2 });
            test.Run(20);
            host.SendRequest<SCGameControl>("room.game.control", new CSGameControl { GameEvent = Game.Types.Event.Start });
            // Waits up to 100 seconds for the chase to begin. Running out of time raises no error
            // here, but the grabbers would then still be treated as strangers and miss the
            // expected 70 grabs.
            for (var i = 0; i < 100 && phases[^1].GameEvent != Game.Types.Event.Gaming; i++)
            {
                foreach (var player in others.Append(victim)) player.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
                test.Run(1);
            }
        }
    }

    /// <summary>Clients only know the names of players who are in the scene.</summary>
    [Fact]
    public void Player_learns_about_a_hit_before_the_attacker_has_left()
    {
        // The order of two pushes is tested: if the exit came first, the victim's client would no
        // longer know the attacker's name when the hit arrives.
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        bad.LogIn("坏");
        var uid = victim.LogIn("阿星").User.Uid;
        foreach (var player in new[] { bad, victim }) player.JoinScene();
        // Lets the pushes caused by joining arrive before the handlers are set, so they don't end
        // up in the news.
        test.Run(1);
        var news = new List<string>();
        // Adds one "hit" per event, not per update, so a second event in the same frame would make
        // the final comparison fail.
        victim.Link.SetHandler<SCSceneUpdate>("room.scene.update", update => news.AddRange(update.Frame.Events.Select(_ => "hit")));
        victim.Link.SetHandler<SCPlayerExit>("room.player.exit", _ => news.Add("exit"));
        // Sent as a notification, so the attacker changes scenes straight afterwards without
        // letting time pass in between.
        bad.Link.Notify(
            "room.goods.use", new CSGoodsBuyAndUse { Id = 200001, Amount = 1, Type = DefProto.Type.Eprops, TargetPlayerId = uid });
        // Going to another scene makes the attacker leave the victim's scene, which causes the
        // exit push.
        bad.JoinScene("main");
        test.Run(1);
        Assert.Equal(["hit", "exit"], news);
    }

    /// <summary>
    /// The same hammer request is sent before and after the block. The second one must fail, cost
    /// nothing and leave no trace on the victim.
    /// </summary>
    [Fact]
    public void Player_cannot_hit_someone_who_has_blocked_them()
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        var (badUid, uid) = (bad.LogIn("坏").User.Uid, victim.LogIn("阿星").User.Uid);
        foreach (var player in new[] { bad, victim }) player.JoinScene();
        var hammer = new CSGoodsBuyAndUse { Id = 200001, Amount = 1, Type = DefProto.Type.Eprops, TargetPlayerId = uid };
        // The first blow succeeds, and its reply tells how many coins are left after paying for
        // it.
        var coinsLeft = bad.SendRequest<SCGoodsBuyAndUse>("room.goods.use", hammer).GoldCoin;
        victim.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = badUid });
        Assert.Equal("OBE-103", bad.GetRequestError<SCGoodsBuyAndUse>("room.goods.use", hammer));
        // The balance is read from the server, because a refused request has no reply that could
        // show a wrongly charged price.
        Assert.Equal(coinsLeft, (ulong)test.Park.Find(badUid)!.Account.Gold);
        // The one prop comes from the first blow. Single fails on none as well as on two, so it
        // also proves that the first blow took effect.
        Assert.Single(test.Park.Find(uid)!.State.Props);
    }

    /// <summary>
    /// Covers two ways to start a game from outside: asking directly, and having a partner accept
    /// an invitation that was sent before the inviter gave up their seat.
    /// </summary>
    [Fact]
    public void Player_who_does_not_sit_at_a_barrel_cannot_start_a_game_there()
    {
        using var test = new TestServer();
        var (anna, ben, bad, mate) = (test.Connect(), test.Connect(), test.Connect(), test.Connect());
        foreach (var (player, name) in new[] { (anna, "anna"), (ben, "ben"), (bad, "坏") }) player.LogIn(name);
        // The partner logs in inside this initializer, so it has to run before the loop that lets
        // all four join the scene.
        var request = new CSFacilityStart
        {
            Type = FacilityType.TpopUpBucket,
            Id = 6001,
            ModelType = ModelType.MtpopUpBucket2,
            InviteUid = mate.LogIn("同伙").User.Uid,
        };
        foreach (var player in new[] { anna, ben, bad, mate }) player.JoinScene();
        foreach (var player in new[] { bad, ben }) TakeSeat(player);
        // This invitation is allowed, but the inviter leaves the barrel before it's accepted.
        bad.SendRequest<SCFacilityStart>("room.facility.start", request);
        // Frees the seat that anna takes next. The invitation sent just before is still unanswered
        // at this point.
        bad.SendRequest<SCFacilityExit>("room.facility.exit", new CSFacilityExit { Type = request.Type, Id = request.Id });
        TakeSeat(anna);
        // The request that worked a moment ago is refused now that the sender has no seat.
        Assert.Equal("OBE-313", bad.GetRequestError<SCFacilityStart>("room.facility.start", request));
        var answer = new CSFacilityReply { Type = request.Type, Id = request.Id, InviterUid = GetUid("坏"), IsAgree = true };
        // Accepting the old invitation must not start a game either, since anna and ben now sit at
        // the barrel.
        Assert.Equal("OBE-313", mate.GetRequestError<SCFacilityReply>("room.facility.reply", answer));
        // Without an invitee this is a plain start. It must succeed for anna, which shows that the
        // attempts before haven't disturbed the barrel.
        request.InviteUid = 0;
        anna.SendRequest<SCFacilityStart>("room.facility.start", request);

        void TakeSeat(TestPlayer player) => player.SendRequest<SCFacilityReady>(
            "room.facility.ready", new CSFacilityReady { Type = request.Type, Id = request.Id });

        // The uids from the login loop weren't kept, so this looks them up by name. Single throws
        // if the name is missing or appears twice.
        long GetUid(string name) => test.Park.Players.Single(player => player.Name == name).Uid;
    }

    /// <summary>
    /// The request claims eight slots, yet just the first of three players gets a seat. The number
    /// of places must therefore come from the server and not from the client.
    /// </summary>
    [Fact]
    public void Only_as_many_players_can_sit_on_a_swing_as_it_has_places()
    {
        using var test = new TestServer();
        var players = Enumerable.Range(0, 3).Select(_ => test.Connect()).ToList();
        foreach (var (i, player) in players.Index())
        {
            player.LogIn($"{i}");
            player.JoinScene();
        }
        var request = new CSFacilityStart { Type = FacilityType.Tbench, Id = 7021, MaxSlotsCount = 8 };
        // The players ask in the order of the list, so the first gets the seat and the other two
        // find it taken.
        Assert.Equal(["", "OBE-310", "OBE-310"], players.Select(TryToSitDown));

        string TryToSitDown(TestPlayer player) => player.GetRequestError<SCFacilityStart>("room.facility.start", request);
    }

    /// <summary>
    /// The cheat reports a position right beside each box in turn. The first box opens, but the
    /// others have to wait until a player could really have got there.
    /// </summary>
    [Fact]
    public void Player_cannot_open_all_treasure_boxes_at_once()
    {
        using var test = new TestServer();
        var bad = test.Connect();
        bad.LogIn("坏");
        bad.JoinScene();
        var states = bad.RecordPushes<SCFacilityStatePush>("room.facility.state_push");
        // Sends the plane directly, so the test doesn't depend on when one would come by itself.
        // Single works because this player is the only one in the park.
        test.Park.Invoke(() => test.Park.Get<Airdrop>().SendPlane(test.Park.Players.Single().Scene!));
        test.Run(0.1);
        var boxes = states[^1].Airdrop.Planes[0].Boxes;
        // Waits until the last box in the list has landed. The timestamps are in milliseconds and
        // Run takes seconds: a box due in 12,500 ms gives 12.5 seconds, with 1000.0 keeping the
        // fraction.
        test.Run((boxes[^1].FallTimestamp - test.Park.Clock.Milliseconds) / 1000.0);
        // No waiting happens between the boxes, so the second and third are refused. The list has
        // three entries, so the plane must drop exactly three boxes.
        Assert.Equal(["", "OBE-313", "OBE-313"], boxes.Select(OpenBox));
        // Running to the next box takes a few seconds.
        test.Run(8);
        // The same box that was refused before now opens, so the refusal was a matter of time and
        // not of the box.
        Assert.Equal("", OpenBox(boxes[1]));

        string OpenBox(AirdropState.Types.Box box)
        {
            // The reported position is exactly that of the box, so the refusal can't be explained
            // by the distance from the claimed place.
            bad.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = box.DropFallPos } });
            return bad.GetRequestError<SCFacilityStart>(
                "room.facility.start", new CSFacilityStart { Type = FacilityType.Tairdrop, Id = 17001, AirdropBoxId = box.Id });
        }
    }

    /// <summary>
    /// The victim sits down first and blocks the other player afterwards. The seat beside them must
    /// then be refused with the same code as an occupied place.
    /// </summary>
    [Fact]
    public void Player_cannot_join_a_bucket_game_with_someone_who_has_blocked_them()
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        var badUid = bad.LogIn("坏").User.Uid;
        victim.LogIn("阿星");
        foreach (var player in new[] { bad, victim }) player.JoinScene();
        var request = new CSFacilityReady { Type = FacilityType.TpopUpBucket, Id = 6001 };
        victim.SendRequest<SCFacilityReady>("room.facility.ready", request);
        victim.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = badUid });
        Assert.Equal("OBE-310", bad.GetRequestError<SCFacilityReady>("room.facility.ready", request));
    }

    /// <summary>
    /// Checks two separate limits on ride invitations: a flood leads to a single one, and after a
    /// block none arrives.
    /// </summary>
    [Fact]
    public void Player_receives_few_invitations_from_one_inviter_and_none_after_blocking_them()
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        var (badUid, uid) = (bad.LogIn("坏").User.Uid, victim.LogIn("阿星").User.Uid);
        foreach (var player in new[] { bad, victim }) player.JoinScene();
        var invitations = victim.RecordPushes<SCFacilityInvitePush>("room.facility.invite_push");
        Invite(100);
        // Pushes that cancel an invitation are ignored here, since they may come in addition to
        // the real one.
        Assert.Single(invitations, invitation => !invitation.Cancel);

        victim.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = badUid });
        // Whatever is still on its way from the first flood arrives during these seconds and is
        // then cleared with the rest.
        test.Run(3);
        invitations.Clear();
        Invite(1);
        Assert.DoesNotContain(invitations, invitation => !invitation.Cancel);

        void Invite(int times)
        {
            var invitation = new CSFacilityStart { Type = Facility.Types.Type.TferrisWheel, Id = 2001, InviteUid = uid };
            // The null callback means that answers aren't looked at, so refused invitations don't
            // stop the loop.
            for (var i = 0; i < times; i++) bad.Link.Request<SCFacilityStart>("room.facility.start", invitation, null);
            test.Run(0.1);
        }
    }

    /// <summary>
    /// An invited guest could be told about each new game in the lobby. The host invites once and
    /// then changes the game three times, and that must still give a single invitation.
    /// </summary>
    [Fact]
    public void Player_is_invited_only_once_when_a_stranger_keeps_changing_games()
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        bad.LogIn("坏");
        var uid = victim.LogIn("阿星").User.Uid;
        foreach (var player in new[] { bad, victim }) player.JoinScene();
        var invitations = victim.RecordPushes<SCUserSceneInvite>("room.user.scene_invite_push");
        EnterLobby(GameType.Gobang);
        bad.SendRequest<SCHouseGuestInvite>("house.guest.invite", new CSHouseGuestInvite { PlayerUid = uid });
        foreach (var next in new[] { GameType.BombCat, GameType.Gobang, GameType.BombCat })
        {
            bad.SendRequest<SCHouseGameChange>("house.game.change", new CSHouseGameChange { NewGameId = (long)next });
            // The host enters the lobby of the new game after each change, as the change request
            // alone doesn't do that here.
            EnterLobby(next);
        }
        // Pushes with IsOver announce the end of an invitation and are not counted.
        Assert.Single(invitations, invitation => !invitation.IsOver);

        void EnterLobby(GameType game)
        {
            bad.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = (long)game });
            // Two seconds per lobby give a repeated invitation time to arrive, so that it would be
            // noticed.
            test.Run(2);
        }
    }

    /// <summary>
    /// Requests beyond the tenth are held back, not lost: each answer makes room for the next one,
    /// until all 29 have been accepted.
    /// </summary>
    [Fact]
    public void Player_sees_ten_friend_requests_at_a_time_and_can_accept_them_all()
    {
        const int ClassSize = 29;
        using var test = new TestServer();
        var star = test.Connect();
        var uid = star.LogIn("阿星").User.Uid;
        star.JoinScene();
        var friendRequests = star.RecordPushes<ImFriendRequest>("im.friend.asked");
        for (var i = 1; i <= ClassSize; i++)
        {
            var other = test.Connect();
            other.LogIn($"{i}");
            other.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
        }
        test.Run(0.1);
        Assert.Equal(10, friendRequests.Count);

        // The player logs in to the same account over a new connection. The recording starts
        // before they join the scene, because the waiting requests are pushed at that point.
        star = test.Connect();
        star.LogIn("阿星");
        friendRequests = star.RecordPushes<ImFriendRequest>("im.friend.asked");
        star.JoinScene();
        for (var i = 0; i < ClassSize; i++)
        {
            test.Run(0.1);
            // With i requests answered, i + 10 have been shown, up to the class size: 10 at the
            // start, 29 when i is 19, and 29 from then on.
            Assert.Equal(Math.Min(i + 10, ClassSize), friendRequests.Count);
            // Answers in order of arrival. The index is in range because at least one more request
            // than the i answered ones has been shown, as checked above.
            star.SendRequest<ImDone>("im.friend.answer", new ImAnswerFriend { Uid = friendRequests[i].Uid, Accepts = true });
        }
        // Every accepted request has to appear as a session, so none of the 29 was dropped while
        // it was waiting.
        Assert.Equal(ClassSize, star.SendRequest<ImSessions>("im.session.list", new ImFetchSessions()).Sessions.Count);
    }

    /// <summary>
    /// The request is sent either before or after the block. In both cases it must stay hidden,
    /// even when the victim enters the scene again.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Player_sees_no_friend_request_from_someone_they_have_blocked(bool askedBeforeBlock)
    {
        using var test = new TestServer();
        var (victim, bad) = (test.Connect(), test.Connect());
        var uid = victim.LogIn("阿星").User.Uid;
        var badUid = bad.LogIn("坏人").User.Uid;
        victim.JoinScene();
        if (askedBeforeBlock) SendFriendRequest();
        victim.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { Operate = CSBlockUser.Types.Operate.Add, PlayerUid = badUid });
        // Recording starts after the block, so a request that was rightly shown before it doesn't
        // count.
        var friendRequests = victim.RecordPushes<ImFriendRequest>("im.friend.asked");
        if (!askedBeforeBlock) SendFriendRequest();
        // Waiting requests are pushed when a player joins, so leaving and returning would bring up
        // one that is merely stored.
        victim.SendRequest<SCRoomSceneExit>("room.scene.exit", new CSRoomSceneExit());
        victim.JoinScene();
        test.Run(0.1);
        Assert.Empty(friendRequests);

        void SendFriendRequest() => bad.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
    }

    /// <summary>
    /// Five new accounts are allowed on one connection and the sixth is refused. Existing accounts
    /// and other connections must keep working.
    /// </summary>
    [Fact]
    public void Number_of_new_accounts_from_one_connection_is_limited()
    {
        using var test = new TestServer();
        var (bad, good) = (test.Connect(), test.Connect());
        for (var i = 0; i < 5; i++) bad.LogIn($"坏{i}");
        Assert.Equal(
            "OBE-011", bad.GetRequestError<SCLogin>(
                "gateway.connector.login", new CSLogin { Version = 25, Account = "坏5", Password = "x" }));
        // The client has to wait before it can log in again.
        var isIn = false;
        // This account exists already, so the limit on new ones doesn't apply. The raw request is
        // used because the test has to look at the state before the answer comes.
        bad.Link.Request<SCLogin>(
            "gateway.connector.login", new CSLogin { Version = 25, Account = "坏1", Password = "secret" }, _ => isIn = true);
        test.Run(0.1);
        Assert.False(isIn);
        // Together with the 0.1 seconds above, 0.3 seconds have now passed, so the delay must lie
        // between these two values.
        test.Run(0.2);
        Assert.True(isIn);
        good.LogIn("阿星");
    }

    /// <summary>
    /// Two separate limits on one client: payments, which become possible again with time, and
    /// changes of name.
    /// </summary>
    [Fact]
    public void Payments_and_new_names_are_rejected_when_a_client_sends_too_many()
    {
        using var test = new TestServer();
        var bad = test.Connect(isOwn: false, address: "school");
        bad.LogIn("坏");
        // The tuple is evaluated from left to right, so the 105 payments come first. 100 of them
        // pass, and the next five are all refused.
        Assert.Equal((100, 5), (Pay(105).Count(code => code.Length == 0), Pay(5).Count(code => code == "OBE-009")));
        test.Run(10);
        // Ten seconds give back room for one payment but not for two.
        Assert.Equal(["", "OBE-009"], Pay(2));

        // Select is lazy, so these requests are sent when the assertion below reads the results.
        // Three new names are accepted and the fourth is refused.
        var names = Enumerable.Range(1, 4).Select(
            number => bad.GetRequestError<SCRoleCreate>(
                "login.role.create", new CSRoleCreate { Avatar = 300001, NickName = $"名字{number}" }));
        Assert.Equal(["", "", "", "OBE-012"], names);

        List<string> Pay(int times)
        {
            var payment = new Payment { Account = "坏", Secret = "secret", Product = 1001 };
            // The payment is copied for each request so that just the number differs. ToList sends
            // the requests at once and exactly one time, however often the result is read.
            return Enumerable.Range(1, times).Select(
                number => bad.GetRequestError<PaymentReceipt>("host.payment.done", new Payment(payment) { Uuid = number })).ToList();
        }
    }

    /// <summary>All guests come from the same network address, as in a school.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void New_guests_cannot_enter_for_a_while_after_someone_from_their_address_is_blocked(bool isUnblocked)
    {
        // After the block, a newcomer from the same address is turned away. The two cases check
        // the two ways in which this ends: the owner lifts the block, or enough hours pass.
        using var test = new TestServer();
        var (anna, bad) = (test.Connect(), test.Connect(isOwn: false, address: "school"));
        var (ownerUid, uid) = (anna.LogIn("anna").User.Uid, bad.LogIn("坏").User.Uid);
        foreach (var (one, other) in new[] { (anna, uid), (bad, ownerUid) })
            one.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = other });
        // From here on anna counts as the owner of the park, so her blocks affect who may enter
        // and not just who may contact her.
        test.Park.Invoke(() => test.Park.Get<ParkOwner>().IdentifyOwner(new Login("anna", "secret"), new Login("1", "secret")));
        // The guest is blocked twice, by account in the chat and by uid in the game.
        anna.SendRequest<ImDone>("im.friend.block", new ImBlock { Account = "坏" });
        anna.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = uid });
        var friend = new CSLogin { Version = 25, Account = "阿星", Password = "secret" };
        // The newcomer has done nothing wrong and shares just the address. The exact code doesn't
        // matter here.
        Assert.NotEqual("", ConnectFromSchool().GetRequestError<SCLogin>("gateway.connector.login", friend));
        // Unblocking has to work at once, while an untouched block must have stopped affecting
        // newcomers after 13 hours.
        if (isUnblocked) anna.SendRequest<SCBlockUser>(
            "game.user.block", new CSBlockUser { PlayerUid = uid, Operate = CSBlockUser.Types.Operate.Remove });
        else test.Time.Advance(TimeSpan.FromHours(13));
        ConnectFromSchool().SendRequest<SCLogin>("gateway.connector.login", friend);
        // The rest of the test applies only to a guest who has been unblocked.
        if (!isUnblocked) return;
        bad = ConnectFromSchool();
        bad.LogIn("坏");
        // Removing the block in the game was the only step taken, so this message shows that the
        // chat block has gone with it.
        bad.SendRequest<ImSent>("im.message.send", new ImSend { Account = "anna", Kind = ImMessage.Types.Kind.Text, Text = "对不起" });

        TestPlayer ConnectFromSchool() => test.Connect(isOwn: false, address: "school");
    }

    /// <summary>
    /// The guest enters and is blocked during the first run. During the second, another account
    /// from the same address is refused, so the block must have been stored in the folder.
    /// </summary>
    [Fact]
    public void Blocked_guest_cannot_return_with_a_new_account_after_a_restart()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        for (var start = 0; start < 2; start++)
        {
            // Declared inside the loop, so the server is disposed at the end of each round, before
            // the next one opens the same folder.
            using var test = new TestServer(folder);
            var anna = test.Connect();
            anna.LogIn("anna");
            test.Park.Invoke(() => test.Park.Get<ParkOwner>().IdentifyOwner(new Login("anna", "secret"), new Login("1", "secret")));
            var login = new CSLogin { Version = 25, Account = $"坏{start}", Password = "secret" };
            var refusal = test.Connect(isOwn: false, address: "school").GetRequestError<SCLogin>("gateway.connector.login", login);
            // The first guest must get in, or there would be nobody to block.
            Assert.Equal(start == 0 ? "" : "OBE-014", refusal);
            // In the second round the login was refused, so there is no player to look up below.
            if (start > 0) continue;
            var uid = test.Park.Players.Single(player => player.Account.Name == login.Account).Uid;
            anna.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = uid });
        }
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>Otherwise, guests could fill the memory by logging in again and again.</summary>
    [Fact]
    public void Memory_of_a_player_is_freed_after_they_have_invited_someone_and_left()
    {
        // A weak reference to the guest's player object shows whether the server still holds on to
        // it after the guest has gone. The invitation matters, as it could leave a reference with
        // the other player.
        using var test = new TestServer();
        var uid = test.Connect().LogIn("安娜").User.Uid;
        var guest = InviteAndLeave();
        // Gives the server a minute to let go of the disconnected guest. The collection below
        // can't free the object earlier.
        test.Run(60);
        Assert.Single(test.Park.Players);
        GC.Collect();
        Assert.False(guest.IsAlive);

        // If this method were inlined, a local variable could keep the guest reachable from the
        // calling method during the collection, and the test would fail for no good reason.
        [MethodImpl(MethodImplOptions.NoInlining)]
        WeakReference InviteAndLeave()
        {
            var line = test.Connect(isOwn: false, address: "school");
            line.LogIn("客");
            line.JoinScene();
            // The invitation must succeed, or the test wouldn't cover the case it is meant for.
            Assert.Equal("", line.GetRequestError<SCUserSceneInvite>("room.user.sceneinvite", new CSUserSceneInvite { InviteeUid = uid }));
            // The guest logged in after the other player and is therefore expected last in the
            // list. Just a weak reference leaves this method.
            var player = new WeakReference(test.Park.Players.Last());
            line.Link.Disconnect();
            return player;
        }
    }

    /// <summary>
    /// Guests who came on the first evening are known to the park. One ban doesn't keep the others
    /// out, but after two bans on the next evening even a known guest is refused.
    /// </summary>
    [Fact]
    public void Guests_of_an_earlier_evening_need_permission_after_two_bans()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        for (var evening = 0; evening < 2; evening++)
        {
            // The second server continues with the same folder, one day later.
            using var test = new TestServer(folder, TestServer.DefaultTime.AddDays(evening));
            var anna = test.Connect();
            anna.LogIn("anna");
            test.Park.Invoke(() => test.Park.Get<ParkOwner>().IdentifyOwner(new Login("anna", "secret"), new Login("1", "secret")));
            // The condition on the evening makes this loop run on the first evening only, when 客0
            // to 客3 come in.
            for (var i = 0; i < 4 && evening == 0; i++) Assert.Equal("", Enter($"客{i}"));
            // On evening 0, i runs from 0 to 0, so 客0 is banned. On evening 1 it runs from 1 to 2,
            // so 客1 and 客2 are.
            for (var i = evening; i <= evening * 2; i++)
            {
                // The guest has to be let in right before their own ban. On the second evening
                // this also shows that 客2 can still enter after the ban of 客1.
                Assert.Equal("", Enter($"客{i}"));
                var uid = test.Park.Players.Single(player => player.Account.Name == $"客{i}").Uid;
                anna.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = uid });
                test.Run(1);
            }
            // 客3 was never banned. They can enter after the one ban of the first evening, but not
            // after the two of the second.
            Assert.Equal(evening == 0 ? "" : "OBE-014", Enter("客3"));

            string Enter(string name) => test.Connect(isOwn: false, address: "school").GetRequestError<SCLogin>(
                "gateway.connector.login", new CSLogin { Version = 25, Account = name, Password = "secret" });
        }
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>
    /// Goes through a whole evening: friends arrive until the address is full, one decision by the
    /// owner admits the rest, and three bans then close the address again.
    /// </summary>
    [Fact]
    public void Owner_is_asked_only_once_when_many_friends_come_from_one_address()
    {
        using var test = new TestServer();
        // Taken from the server's options, so the test follows the setting. It has to be smaller
        // than 30, or nobody would be left waiting.
        var limit = test.Park.Options.StrangersPerAddress;
        var anna = test.Connect();
        anna.LogIn("anna");
        test.Park.Invoke(() => test.Park.Get<ParkOwner>().IdentifyOwner(new Login("anna", "secret"), new Login("1", "secret")));
        var friends = Enumerable.Range(1, 30).Select(i => $"同学{i}").ToList();
        foreach (var name in friends[..limit]) Assert.Equal("", GetRefusal(name, "school"));
        foreach (var name in friends[limit..]) Assert.Equal("OBE-014", GetRefusal(name, "school"));
        // A friend who was admitted before isn't counted as a new stranger when they log in again.
        Assert.Equal("", GetRefusal(friends[0], "school"));
        // The limit applies per address, so a player from elsewhere still gets in.
        Assert.Equal("", GetRefusal("阿星", "home"));

        // A refused login leaves an account behind, so the owner has a uid by which to let the
        // person in.
        var waiting = test.Park.Accounts.FindAccount(friends[^1])!.Uid;
        // Removing a block from someone who was merely waiting lets them in. As the next line
        // shows, it opens the address to all 30 friends.
        anna.SendRequest<SCBlockUser>(
            "game.user.block", new CSBlockUser { PlayerUid = waiting, Operate = CSBlockUser.Types.Operate.Remove });
        foreach (var name in friends) Assert.Equal("", GetRefusal(name, "school"));

        // After several bans, only players whom the owner has let in by name can stay.
        var troublemakers = test.Park.Players.Where(player => player.Name.StartsWith("同学", StringComparison.Ordinal)).Take(3).ToList();
        // The three were copied to a list beforehand, because each ban changes the players in the
        // park.
        foreach (var player in troublemakers)
        {
            // 32 people are present at first: anna, 阿星 and the 30 friends. The first two bans
            // remove one each, giving 31 and 30, so nobody else may be sent away before the third.
            Assert.InRange(test.Park.Players.Count, 30, 32);
            anna.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = player.Uid });
        }
        // The third ban removes everyone from the school whom the owner hadn't let in by name.
        // Ordinal order puts Latin letters first, then 同, then 阿.
        Assert.Equal(["anna", friends[^1], "阿星"], test.Park.Players.Select(player => player.Name).Order(StringComparer.Ordinal));
        // This friend was admitted earlier but not by name, so they can't return.
        Assert.Equal("OBE-014", GetRefusal(friends[^2], "school"));

        string GetRefusal(string name, string address) => test.Connect(isOwn: false, address).GetRequestError<SCLogin>(
            "gateway.connector.login", new CSLogin { Version = 25, Account = name, Password = "secret", NickName = name });
    }

    /// <summary>
    /// Three players from one address read the same board. The owner and their friend must see the
    /// line about the open park, and the third player must not. This test runs in real time, so it
    /// waits for conditions and doesn't move a test clock.
    /// </summary>
    [Fact]
    public async Task Notice_board_shows_the_address_of_the_park_only_to_the_owner_and_their_friends()
    {
        // Port 0 lets the system choose a free port, so the test can't clash with another server.
        await using var host = await ParkListenerTests.StartListener(new ParkServerOptions { Port = 0, IsOpen = true });
        var (links, uids) = (new Dictionary<string, GameLink>(), new Dictionary<string, long>());
        foreach (var name in new[] { "anna", "ben", "阿星" })
        {
            // The players are connected through memory but are presented to the park as not local,
            // all from the same address. Serve isn't awaited, so that the client can go on
            // connecting.
            links[name] = new GameLink(
                new MemoryConnector(line => _ = host.Park.Serve(line, isLocal: false, "school")), TimeProvider.System);
            links[name].Connect("test", 0);
            await ParkListenerTests.WaitUntil(links[name], () => links[name].IsConnected);
            var login = new CSLogin { Version = 25, Account = name, Password = "secret", NickName = name };
            uids[name] = (await SendRequest<SCLogin>(name, "gateway.connector.login", login)).User.Uid;
            await SendRequest<SCRoleCreate>(name, "login.role.create", new CSRoleCreate { Avatar = 300001, NickName = name });
        }
        // Comes after the logins, when the owner's account exists. Then ben becomes a friend,
        // while 阿星 stays a stranger.
        host.Park.Invoke(() => host.Park.Get<ParkOwner>().IdentifyOwner(new Login("anna", "secret"), new Login("1", "secret")));
        await SendRequest<ImFriendAsked>("ben", "im.friend.ask", new ImAskFriend { Uid = uids["anna"] });
        await SendRequest<ImDone>("anna", "im.friend.answer", new ImAnswerFriend { Uid = uids["ben"], Accepts = true });
        foreach (var (name, link) in links)
        {
            var board = await SendRequest<SCRoomSceneNotice>(name, "room.scene.notice", new CSRoomSceneNotice());
            // 阿星 is the one player for whom the text must be missing.
            Assert.Equal(name != "阿星", board.Content.Contains("乐园已开放", StringComparison.Ordinal));
            link.Dispose();
        }

        async Task<TReply> SendRequest<TReply>(string name, string route, IMessage message) where TReply : class, IMessage<TReply>, new()
        {
            // Null means that no answer has come yet, which is why the reply type has to be a
            // class.
            TReply? reply = null;
            links[name].Request<TReply>(route, message, answer => reply = answer);
            await ParkListenerTests.WaitUntil(links[name], () => reply is not null);
            return reply!;
        }
    }

    /// <summary>
    /// A blocked guest could flood the owner with notices by trying to enter over and over. The
    /// notices are limited, but whoever is waiting stays visible in the list of sessions.
    /// </summary>
    [Fact]
    public void Owner_receives_few_notices_when_a_blocked_guest_keeps_coming_back_under_a_new_name()
    {
        using var test = new TestServer();
        var (anna, bad) = (test.Connect(), test.Connect(isOwn: false, address: "school"));
        anna.LogIn("anna");
        var uid = bad.LogIn("坏").User.Uid;
        test.Park.Invoke(() => test.Park.Get<ParkOwner>().IdentifyOwner(new Login("anna", "secret"), new Login("1", "secret")));
        anna.JoinScene();
        anna.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = uid });
        var notices = anna.RecordPushes<SCGameMsgPush>("game.msg.push");
        // 25 attempts, 24 seconds apart, are spread over ten minutes. Each uses a new connection
        // but the same new name.
        for (var i = 0; i < 25; i++)
        {
            TryToEnter("讨厌你");
            test.Run(24);
            anna.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
        }
        // The text is matched by the guest's name, so other messages from the game don't count.
        // Four notices for 25 attempts is the exact number expected.
        Assert.Equal(4, notices.Count(notice => notice.Content.Contains("讨厌你在门外", StringComparison.Ordinal)));

        TryToEnter("阿星");
        var sessions = anna.SendRequest<ImSessions>("im.session.list", new ImFetchSessions()).Sessions;
        // Both refused guests appear as sessions, so the owner can still find them when no further
        // notice is shown.
        Assert.All(["讨厌你", "阿星"], name => Assert.Contains(sessions, session => session.Name == name));

        void TryToEnter(string name) => test.Connect(isOwn: false, address: "school").GetRequestError<SCLogin>(
            "gateway.connector.login", new CSLogin { Version = 25, Account = name, Password = "secret", NickName = name });
    }

    /// <summary>
    /// Sends numbers and texts that no real client would send. Bad positions must leave the
    /// player's state unchanged, and long texts must be refused on each route that is tried.
    /// </summary>
    [Fact]
    public void Impossible_positions_and_overlong_texts_are_rejected()
    {
        using var test = new TestServer();
        var (bad, good) = (test.Connect(), test.Connect());
        var uid = bad.LogIn("坏").User.Uid;
        foreach (var player in new[] { bad, good })
        {
            // The first player is logged in already, as their uid was needed above.
            if (player == good) player.LogIn("阿星");
            player.JoinScene();
        }
        // Each number is used once as a height and once as a speed, which makes eight
        // notifications in all.
        foreach (var number in (float[])[1e30f, -1e30f, float.NaN, float.PositiveInfinity])
            foreach (var moved in (PlayerTransform[])[
                new() { Position = new Vector3 { Y = number } }, new() { Position = new Vector3(), SpeedV = number }])
                bad.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = moved });
        // Protobuf messages are compared by value, so a single bad field that was accepted would
        // make this fail.
        Assert.Equal(new PlayerTransform { Position = new Vector3() }, test.Park.Find(uid)!.Transform);

        // Spaces after an "x" make a text of 1,001 characters that would be harmless once trimmed.
        // It must be refused for its full length.
        var text = new string(' ', 1000);
        // Each route reads the text from a different field, so each needs its own check. The reply
        // type doesn't matter, because all four are expected to fail with the same code.
        foreach (var (route, request) in new (string, Google.Protobuf.IMessage)[]
        {
            ("room.chat.text", new CSSceneChat { Text = "x" + text }),
            ("im.message.send", new ImSend { Account = "阿星", Kind = ImMessage.Types.Kind.Text, Text = "x" + text }),
            ("login.role.update", new CSRoleUpdate { Role = new Role { NickName = "x" + text } }),
            ("gateway.connector.login", new CSLogin { Version = 25, Account = "x" + text, Password = "x" }),
        })
            Assert.Equal("OBE-002", bad.GetRequestError<VoiceDone>(route, request));
    }

    /// <summary>If a name were invisible, others couldn't tell who has sent a message.</summary>
    [Theory]
    [InlineData("\u3164", "游客")]
    [InlineData("\u200B\u200D\u2800", "游客")]
    [InlineData("去死吧", "游客")]
    [InlineData("去\u200D死\uFE0F吧", "游客")]
    [InlineData("星\u202E屿", "星屿")]
    [InlineData("👨\u200D👩\u200D👧", "👨\u200D👩\u200D👧")]
    [InlineData("阿星", "阿星2")]
    [InlineData("阿\u034F星\uFE0F", "阿\u034F星\uFE0F2")]
    [InlineData("阿\u3164星", "阿星2")]
    [InlineData("阿\uFFFC星", "阿星2")]
    [InlineData("⼩星", "星")]
    [InlineData("anna", "anna2")]
    [InlineData("Iily", "Iily2")]
    public void Player_gets_a_readable_and_unique_name_whatever_they_enter(string enteredName, string expectedName)
    {
        using var test = new TestServer();
        var (star, other) = (test.Connect(), test.Connect());
        star.LogIn("阿星");
        test.Connect().LogIn("Anna");
        test.Connect().LogIn("lily");
        other.LogIn("1");
        other.SendRequest<CSRoleUpdate>("login.role.update", new CSRoleUpdate { Role = new Role { NickName = enteredName } });
        // Finds the player by account name, since the nickname is the very thing that changes, and
        // reads the name that the server has stored.
        Assert.Equal(expectedName, test.Park.Players.Single(player => player.Account.Name == "1").Account.User.NickName);
    }

    /// <summary>The server adds a number to a name that another player already has.</summary>
    [Fact]
    public void Players_with_the_same_name_keep_their_numbers_when_they_return()
    {
        const int ClassSize = 40;
        using var test = new TestServer();
        // The pupils come in ascending order first and in reverse afterwards. If numbers depended
        // on the order of arrival, the second round would give different names.
        foreach (var order in new[] { Enumerable.Range(0, ClassSize), Enumerable.Range(0, ClassSize).Reverse() })
        {
            // ToList is needed because the connections are used twice, for the logins and for
            // leaving, and would otherwise be made anew.
            var pupils = order.Select(_ => test.Connect()).ToList();
            foreach (var (number, pupil) in order.Zip(pupils))
            {
                var login = new CSLogin { Version = 25, Account = $"{number}", Password = "secret",
                    NickName = number % 2 == 0 ? "小明" : "小红" };
                // Each name is shared by 20 pupils. Numbers 0 and 1 get the plain names, 2 becomes
                // 小明2, and 39 becomes 小红20, since 39 / 2 + 1 is 20.
                var expectedName = number / 2 == 0 ? login.NickName : $"{login.NickName}{number / 2 + 1}";
                Assert.Equal(expectedName, pupil.SendRequest<SCLogin>("gateway.connector.login", login).User.NickName);
            }
            // Everyone leaves before the second round, so the plain names aren't in use when pupil
            // 39 returns first and must still be 小红20.
            foreach (var pupil in pupils) pupil.Link.Disconnect();
            test.Run(0.1);
        }
    }

    /// <summary>
    /// The victim stands at X = -5. A duel at 5 is ten units away and starts, while 60 or 9000 is
    /// too far. In the last case the duel position is fine, but the inviter has just reported being
    /// at 9000.
    /// </summary>
    [Theory]
    [InlineData(5, 0, true)]
    [InlineData(9000, 0, false)]
    [InlineData(60, 0, false)]
    [InlineData(5, 9000, false)]
    public void Duel_starts_only_when_the_inviter_is_near_the_invitee(float duelX, float inviterX, bool isStarted)
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        bad.LogIn("坏");
        var uid = victim.LogIn("阿星").User.Uid;
        foreach (var player in new[] { bad, victim }) player.JoinScene();
        var states = victim.RecordPushes<SCDuelStatePush>("room.duel.state_push");
        var duel = bad.SendRequest<SCDuelInvite>("room.duel.invite", new CSDuelInvite { InviteUid = uid }).Id;
        victim.SendRequest<SCDuelInviteReply>("room.duel.inviteReply", new CSDuelInviteReply { Id = duel, IsAgree = true });
        // The inviter moves after the invitation was accepted, so the check has to happen when the
        // duel is about to start.
        bad.Link.Notify(
            "room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new Vector3 { X = inviterX } } });
        foreach (var (player, x) in new[] { (victim, -5), (bad, duelX) })
            player.Link.Request<SCDuelReady>(
                "room.duel.ready", new CSDuelReady { GameId = duel, IsReady = true, Position = new Vector3 { X = x } }, null);
        test.Run(0.1);
        // There must be exactly one state push, either for the start or for the return to "not
        // ready".
        Assert.Equal(
            isStarted ? SCDuelStatePush.Types.DuelState.Dsinit : SCDuelStatePush.Types.DuelState.DsnotReady, Assert.Single(states).State);
    }

    /// <summary>
    /// One team always confirms its matches, and three others never do. The guests must not be able
    /// to keep the friends from racing.
    /// </summary>
    [Fact]
    public void Friends_can_race_although_guests_never_confirm_a_match()
    {
        using var test = new TestServer(residents: 12);
        var (friend, guests) = (FormTeam("友"), (string[])["客1", "客2", "客3"]);
        var races = friend.RecordPushes<SCMatchEnterPush>("game.match.enter_push");
        // Select is lazy, so each guest team is formed when the loop reaches it, and the friends
        // face one new team per round.
        foreach (var guest in guests.Select(FormTeam))
        {
            foreach (var player in (TestPlayer[])[guest, friend]) player.SendRequest<SCMatchBegin>("game.match.begin", new CSMatchBegin());
            test.Run(8);
            // Just the friends confirm. The 15 seconds that follow let the guests' time to answer
            // run out.
            friend.SendRequest<SCMatchReady>("game.match.ready", new CSMatchReady());
            test.Run(15);
        }
        // Exactly one race begins for the friends in the three rounds.
        Assert.Single(races);

        TestPlayer FormTeam(string name)
        {
            var player = test.Connect();
            player.LogIn(name);
            player.JoinScene();
            var group = new CSGroupNew { Type = Game.Types.Type.ParkourFree };
            var team = player.SendRequest<SCGroupNew>("game.group.new", group).TeamId.Single();
            // Picks a resident who is free at this moment, so the teams don't compete for the same
            // partner.
            var mate = test.Park.Get<Residents>().All.First(resident => test.Park.Get<Residents>().IsAvailable(resident));
            player.SendRequest<SCGameTeamInvite>("game.team.invite", new CSGameTeamInvite { TeamId = team, InviteeId = mate.Uid });
            test.Run(5);
            return player;
        }
    }

    /// <summary>The park owner's disk keeps all pictures forever, so the total size from one address is limited.</summary>
    [Fact]
    public void Player_cannot_fill_the_disk_with_pictures_by_changing_their_name()
    {
        // 239 << 10 is 244,736 bytes, or 239 KiB per picture.
        const int Size = 239 << 10;
        using var test = new TestServer(residents: 12);
        var resident = new ImSend { Account = "resident:小满", Kind = ImMessage.Types.Kind.Picture,
            Media = Google.Protobuf.ByteString.CopyFrom(new byte[Size]) };
        var friend = test.Connect(isOwn: false, address: "10.0.0.3");
        friend.LogIn("小屿");
        // The sender first makes friends with the resident who will get the pictures, and the five
        // seconds leave time for the answer.
        friend.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = 800_001 });
        test.Run(5);
        var friendsPictures = new List<long>();
        // These 20 pictures come from another address. Their ids are kept to check later that the
        // flood hasn't pushed them out.
        for (var i = 0; i < 20; i++)
        {
            test.Time.Advance(TimeSpan.FromSeconds(1));
            friendsPictures.Add(long.Parse(friend.SendRequest<ImSent>("im.message.send", resident).Message.Id));
        }
        var ids = new List<long>();
        // Six accounts from one address try to send 110 pictures each. All 660 would take about
        // 154 MiB, so a limit per account alone wouldn't be enough.
        for (var guest = 0; guest < 6; guest++)
        {
            var bad = test.Connect(isOwn: false, address: "10.0.0.1");
            bad.LogIn($"坏{guest}");
            bad.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = 800_001 });
            test.Run(5);
            for (var i = 0; i < 110; i++)
            {
                test.Time.Advance(TimeSpan.FromSeconds(1));
                // The callback adds an id when a picture is accepted. Refusals add nothing, so the
                // list holds what was stored.
                bad.Link.Request<ImSent>("im.message.send", resident, sent => ids.Add(long.Parse(sent.Message.Id)));
                // Time is moved directly here and not with Run, so messages have to be delivered
                // by hand.
                bad.Link.DeliverMessages();
            }
        }
        // The product is computed before the shift, which turns bytes into whole MiB. For example,
        // 428 pictures are 104,747,008 bytes, which gives 99.
        Assert.InRange(ids.Count * (long)Size >> 20, 90, 110);
        Assert.All(friendsPictures, id => Assert.NotNull(test.Park.Accounts.GetMessageMedia(id)));

        // A guest from the same address can still send text messages.
        var last = test.Connect(isOwn: false, address: "10.0.0.1");
        last.LogIn("坏5");
        last.SendRequest<ImSent>("im.message.send", new ImSend { Account = "resident:小满", Kind = ImMessage.Types.Kind.Text, Text = "你好" });

        // Pictures are refused when the disk is nearly full.
        test.Park.Accounts.GetFreeSpace = () => 100 << 20;
        // This player has stored less than 5 MiB so far, so the refusal comes from the 100 MiB of
        // free space reported above.
        Assert.NotEqual("", friend.GetRequestError<ImSent>("im.message.send", resident));
        // Reports plenty of space again, so that the last check depends on the sender's address
        // alone.
        test.Park.Accounts.GetFreeSpace = () => long.MaxValue;

        // Players from another address can still send pictures.
        var good = test.Connect(isOwn: false, address: "10.0.0.2");
        good.LogIn("阿星");
        good.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = 800_001 });
        test.Run(5);
        good.SendRequest<ImSent>("im.message.send", resident);
    }

    /// <summary>Chinese has no spaces, so a harmless sentence can contain the characters of a rude word.</summary>
    [Theory]
    [InlineData(false, "明天是我妈妈的生日", "我妈的包", "你妈妈的手艺真好", "没妈的孩子像根草", "我爸妈的家", "想去死海漂一漂", "今晚去死党家", "我去死记硬背了", "这是翻滚蛋糕")]
    [InlineData(true, "妈的，又输了", "他妈的", "你妈的包", "真妈的烦", "去死", "你去死吧", "大家去死！", "滚蛋", "FUCK you", "傻逼")]
    public void Chat_rejects_rude_texts_but_not_harmless_ones_that_look_similar(bool isRude, params string[] lines)
    {
        // Rude and harmless lines differ by their surroundings: 你妈的包 is refused but 我妈的包 is not,
        // and 去死 is refused but 想去死海漂一漂 is not.
        using var test = new TestServer();
        var player = test.Connect();
        player.LogIn("阿星");
        player.JoinScene();
        // Harmless lines must give no error at all, so a refusal for another reason, such as
        // sending too many, would fail as well.
        Assert.All(lines,
            line => Assert.Equal(
                isRude ? "OBE-019" : "", player.GetRequestError<SCSceneChat>("room.chat.text", new CSSceneChat { Text = line })));
    }

    /// <summary>
    /// The same rule is tested for four kinds of invitation. Each has its own route and its own way
    /// to decline, but they are counted together.
    /// </summary>
    [Theory]
    [InlineData("a ride")]
    [InlineData("a duel")]
    [InlineData("a friendship")]
    [InlineData("a lobby")]
    public void Player_is_not_invited_again_for_a_while_after_declining(string invitation)
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        var (badUid, uid) = (bad.LogIn("坏").User.Uid, victim.LogIn("阿星").User.Uid);
        foreach (var player in new[] { bad, victim }) player.JoinScene();
        var invitationCount = 0;
        // The victim declines at once whenever an invitation arrives. Handlers for all four kinds
        // are set, although a test run uses one of them.
        victim.Link.SetHandler<SCFacilityInvitePush>("room.facility.invite_push", push => Decline(push.Cancel, "room.facility.reply",
            new CSFacilityReply { Type = push.Type, Id = push.Id, InviterUid = badUid }));
        victim.Link.SetHandler<SCDuelInvitePush>(
            "room.duel.invite_push", push => Decline(push.Cancel, "room.duel.inviteReply", new CSDuelInviteReply { Id = push.Id }));
        // Friend requests have no flag for being cancelled, so each one counts.
        victim.Link.SetHandler<ImFriendRequest>(
            "im.friend.asked", _ => Decline(false, "im.friend.answer", new ImAnswerFriend { Uid = badUid }));
        victim.Link.SetHandler<SCUserSceneInvite>("room.user.scene_invite_push",
            push => Decline(push.IsOver, "house.guest.answer", new CSHouseGuestAnswer { InviterUid = badUid }));
        // A player can invite someone to a lobby only from inside one.
        if (invitation == "a lobby") bad.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = 10006 });
        // The cast in the first arm gives all arms a common type, as the requests are different
        // message classes.
        var (route, request) = invitation switch
        {
            "a ride" => ("room.facility.start",
                (Google.Protobuf.IMessage)new CSFacilityStart { Type = FacilityType.TferrisWheel, Id = 2001, InviteUid = uid }),
            "a duel" => ("room.duel.invite", new CSDuelInvite { InviteUid = uid }),
            "a friendship" => ("im.friend.ask", new ImAskFriend { Uid = uid }),
            _ => ("house.guest.invite", new CSHouseGuestInvite { PlayerUid = uid }),
        };
        for (var second = 0; second < 60; second++)
        {
            // One invitation per second for a minute. Refusals are expected and ignored.
            bad.Link.Request<VoiceDone>(route, request, null);
            test.Run(1);
        }
        // At least two of the 60 must arrive, because declining once isn't a block. The upper
        // bound shows that the pauses between them are long.
        Assert.InRange(invitationCount, 2, invitation == "a lobby" ? 7 : 5);

        void Decline(bool isOver, string route, Google.Protobuf.IMessage answer)
        {
            if (isOver) return;
            // Counted after the check for ended invitations, so that a cancellation isn't taken
            // for a new one.
            invitationCount++;
            // This runs inside a handler, so it sends the answer without waiting for a reply.
            victim.Link.Request<VoiceDone>(route, answer, null);
        }
    }

    /// <summary>
    /// Checks gifts, hammers and a block in turn. Hammers are measured by how long the victim is
    /// stunned, not by how many are thrown.
    /// </summary>
    [Fact]
    public void Player_can_give_someone_only_a_few_gifts_and_none_after_being_blocked()
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        var (badUid, uid) = (bad.LogIn("坏").User.Uid, victim.LogIn("阿星").User.Uid);
        foreach (var player in new[] { bad, victim }) player.JoinScene();
        // One message object is reused, and just its target changes.
        var flower = new CSGoodsBuyAndUse { Id = 100001, Amount = 1, Type = DefProto.Type.Egift };
        // Everyone in the scene sees the gifts, even if players give them to themselves.
        foreach (var targetUid in new[] { badUid, uid })
        {
            flower.TargetPlayerId = targetUid;
            var given = 0;
            for (var i = 0; i < 100; i++) if (bad.GetRequestError<SCGoodsBuyAndUse>("room.goods.use", flower) == "") given++;
            // Between 8 and 20 of the 100 gifts may get through, enough for normal play. The same
            // limit applies when players give flowers to themselves.
            Assert.InRange(given, 8, 20);
        }

        // A player who is hit by a hammer can't move for three seconds.
        var (hammer, secondsStunned) = (
            new CSGoodsBuyAndUse { Id = 200001, Amount = 1, Type = DefProto.Type.Eprops, TargetPlayerId = uid }, 0);
        // Gives the attacker plenty of coins, so that a lack of money can't be what limits the
        // hammers.
        test.Park.Invoke(
            () => test.Park.Accounts.Change(test.Park.Find(badUid)!.Account, user => user.AddMoney(Money.Types.Type.GoldCoin, 10_000)));
        for (var second = 0; second < 180; second++)
        {
            bad.GetRequestError<SCGoodsBuyAndUse>("room.goods.use", hammer);
            victim.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
            test.Run(1);
            // Samples once per second whether an effect is still running. A stun that ends three
            // seconds from now is therefore counted about three times.
            if (test.Park.Find(uid)!.State.Props.Any(effect => effect.Deadline > test.Park.Clock.Milliseconds)) secondsStunned++;
        }
        // The victim is stunned for at least 40 and at most 100 of the 180 seconds, so hammers
        // work but can't hold someone all the time.
        Assert.InRange(secondsStunned, 40, 100);
        victim.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = badUid });
        Assert.Equal("OBE-103", bad.GetRequestError<SCGoodsBuyAndUse>("room.goods.use", flower));
    }

    /// <summary>
    /// Complements the limit per receiver: giving a few flowers to each of many residents must also
    /// come to an end.
    /// </summary>
    [Fact]
    public void Player_can_send_only_a_limited_number_of_gifts_to_all_others_together()
    {
        using var test = new TestServer(residents: 12);
        var player = test.Connect(isOwn: false, "home");
        var account = test.Park.Find(player.LogIn("阿星").User.Uid)!.Account;
        // With 10,000 extra coins, money isn't meant to be the limit.
        test.Park.Invoke(() => test.Park.Accounts.Change(account, user => user.AddMoney(Money.Types.Type.GoldCoin, 10_000)));
        player.JoinScene();
        var given = 0;
        // Goes round all residents ten times and doesn't give ten flowers to one of them, so that
        // the limit per receiver isn't what stops the player.
        for (var i = 0; i < 10; i++)
            foreach (var resident in test.Park.Players.Single().Scene!.Players.OfType<Resident>())
                if (player.GetRequestError<SCGoodsBuyAndUse>("room.goods.use", new CSGoodsBuyAndUse
                    {
                        Id = 100001, Amount = 1, Type = DefProto.Type.Egift, TargetPlayerId = resident.Uid
                    }) == "") given++;
        // The total is exact: refused gifts aren't counted, and exactly 80 pass.
        Assert.Equal(80, given);
    }

    /// <summary>
    /// Follows one machine through several games. Being refused puts a player in line, the last
    /// user then has to let them go first, and the claim ends after some seconds or through a
    /// block.
    /// </summary>
    [Fact]
    public void Player_who_uses_a_ride_again_and_again_lets_a_waiting_player_go_first()
    {
        using var test = new TestServer();
        var (anna, ben) = (test.Connect(), test.Connect());
        var annaUid = anna.LogIn("阿星").User.Uid;
        ben.LogIn("小屿");
        foreach (var player in new[] { anna, ben }) player.JoinScene();
        // As long as no one waits, a player can play again at once.
        for (var i = 0; i < 2; i++)
        {
            // In the first round there is nothing to leave yet. Leave ignores the error code, so
            // this does no harm.
            Leave(anna);
            Assert.Equal("", TryToStart(anna));
            WaitForEndOfGame();
        }
        Assert.Equal("", TryToStart(anna));
        // The machine is busy, so ben is refused, but the server remembers that he is waiting.
        Assert.Equal("OBE-310", TryToStart(ben, isWaiting: true));
        WaitForEndOfGame();
        // The order matters: anna tries first and is refused although the machine is free, and
        // then ben gets it.
        Assert.Equal(["OBE-310", ""], new[] { anna, ben }.Select(player => TryToStart(player)));

        // The ride isn't kept free for long if the waiting player doesn't come.
        Assert.Equal("OBE-310", TryToStart(anna));
        Leave(ben);
        // The machine is free again, but anna was refused while ben was playing, so she now has
        // the first claim, even without the waiting flag.
        Assert.Equal("OBE-310", TryToStart(ben));
        // After nine seconds without a try by anna, ben may play again.
        test.Run(9);
        Assert.Equal("", TryToStart(ben));

        // Players don't let someone go first whom they have blocked.
        Assert.Equal("OBE-310", TryToStart(anna));
        // Anna has just been refused and would have the first claim. The block cancels it, so ben
        // can start right after his game.
        ben.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = annaUid });
        WaitForEndOfGame();
        Assert.Equal("", TryToStart(ben));

        void WaitForEndOfGame()
        {
            // Eight steps of nine seconds make 72 seconds, with a ping from both players at each
            // step.
            for (var i = 0; i < 8; i++)
            {
                foreach (var player in new[] { anna, ben }) player.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
                test.Run(9);
            }
        }

        // Uses GetRequestError so that leaving without being on the ride doesn't fail the test.
        static void Leave(TestPlayer player) => player.GetRequestError<SCFacilityExit>(
            "room.facility.exit", new CSFacilityExit { Type = FacilityType.TbasketballMachine, Id = 12001 });

        static string TryToStart(TestPlayer player, bool isWaiting = false) => player.GetRequestError<SCFacilityStart>(
            "room.facility.start", new CSFacilityStart { Type = FacilityType.TbasketballMachine, Id = 12001, IsWaiting = isWaiting });
    }

    /// <summary>
    /// Two players take turns getting on and off. If each change started the countdown anew, the
    /// third player would never leave.
    /// </summary>
    [Theory]
    [InlineData(FacilityType.TmanCannon, 16001)]
    [InlineData(FacilityType.TtrainStation, 0)]
    public void Player_does_not_wait_for_others_who_get_on_and_off_a_ride(FacilityType kind, int id)
    {
        using var test = new TestServer();
        var (bad, good) = (new[] { test.Connect(), test.Connect() }, test.Connect());
        foreach (var (number, player) in bad.Index()) player.LogIn($"坏{number}");
        var uid = good.LogIn("阿星").User.Uid;
        foreach (var player in bad.Append(good)) player.JoinScene();
        for (var i = 0; i < 20; i++)
        {
            // Leaving comes before getting on, so that from the third turn on the player really
            // gives up their place and takes it again.
            bad[i % 2].SendRequest<SCFacilityExit>("room.facility.exit", new CSFacilityExit { Type = kind, Id = id });
            bad[i % 2].SendRequest<SCFacilityStart>("room.facility.start", new CSFacilityStart { Type = kind, Id = id });
        }
        // Both values are in milliseconds. If no departure is ever pushed, leaves stays 0, the
        // difference is negative and the test fails.
        var (leaves, began) = (0L, test.Park.Clock.Milliseconds);
        // For the cannon it takes the shot of this player, for the station the start of a train. A
        // push with neither keeps the former value, because that is the default for
        // FirstOrDefault.
        good.Link.SetHandler<SCFacilityStatePush>(
            "room.facility.state_push", push => leaves = push.ManCannon.Values.Where(shot => shot.PlayerUid == uid)
            .Select(shot => shot.SendTimestamp)
            .Concat(push.TrainStations.Values.SelectMany(station => station.Trains.Values).Select(train => train.BeginTimestamp))
            .FirstOrDefault(leaves));
        good.SendRequest<SCFacilityStart>("room.facility.start", new CSFacilityStart { Type = kind, Id = id });
        test.Run(15);
        // The player must leave between 1 and 12 seconds after getting on, whatever the others did
        // before.
        Assert.InRange(leaves - began, 1000, 12000);
    }

    /// <summary>
    /// The client claims two points more than the best score so far, again and again. The record
    /// may grow as fast as a good player could score, and no faster.
    /// </summary>
    [Fact]
    public void Impossible_basketball_score_does_not_become_the_record()
    {
        using var test = new TestServer();
        var bad = test.Connect();
        bad.LogIn("坏");
        bad.JoinScene();
        var best = 0;
        // Appending the former best keeps the highest value and also prevents Max from throwing
        // when a push contains no machine.
        bad.Link.SetHandler<SCFacilityStatePush>(
            "room.facility.state_push", push => best = push.Basketballs.Values.Select(machine => machine.BestScore).Append(best).Max());
        bad.SendRequest<SCFacilityStart>("room.facility.start", new CSFacilityStart { Type = FacilityType.TbasketballMachine, Id = 12001 });
        // 720 reports in 72 seconds. If all were believed, the score could climb to 1,440.
        for (var i = 0; i < 720; i++)
        {
            bad.Link.Request<SCFacilityAction>("room.facility.action", new CSFacilityAction
            {
                Type = FacilityType.TbasketballMachine, Id = 12001, BasketballShot = new(), BasketballResult = new() { Scores = best + 2 },
            }, null);
            test.Run(0.1);
        }
        // The lower bound shows that plausible scores still count.
        Assert.InRange(best, 50, 84);
    }

    /// <summary>
    /// Two actions that need the player to be in the right place: starting a game at a barrel where
    /// others sit, and shaking a tree from far away.
    /// </summary>
    [Fact]
    public void Player_cannot_shake_a_tree_or_start_other_players_games_from_afar()
    {
        using var test = new TestServer();
        var players = new[] { test.Connect(), test.Connect(), test.Connect() };
        foreach (var (number, player) in players.Index())
        {
            player.LogIn($"{number}");
            player.JoinScene();
        }
        // Takes a barrel from the map of the scene, so the id is sure to exist there.
        var bucketId = test.Park.Players.First().Scene!.Map.FindNumberedObjects("PopUpBucketItem", "m_BuildingId").Keys.First();
        var game = new CSFacilityStart { Type = FacilityType.TpopUpBucket, Id = bucketId,
            ModelType = Facility.Types.ModelType.MtpopUpBucket1 };
        foreach (var player in players[1..])
            player.SendRequest<SCFacilityReady>(
                "room.facility.ready", new CSFacilityReady { Type = FacilityType.TpopUpBucket, Id = bucketId });
        // The outsider sends the same message that works for a seated player on the next line, so
        // the seat makes the difference.
        Assert.Equal("OBE-313", players[0].GetRequestError<SCFacilityStart>("room.facility.start", game));
        players[1].SendRequest<SCFacilityStart>("room.facility.start", game);

        players[0].JoinScene("main");
        players[0].Link.Notify(
            "room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new Vector3 { X = 500 } } });
        Assert.Equal(
            "OBE-313", players[0].GetRequestError<SCScenePlayerAction>("room.player.action", new CSScenePlayerAction { TargetUid = 1 }));
    }

    /// <summary>
    /// The cheating boat jumps between the weapons and its target by reporting false positions.
    /// Some of it may work, as it does for an honest crew, but most attempts must fail.
    /// </summary>
    [Fact]
    public void Boat_can_neither_collect_everything_nor_sink_another_by_reporting_false_positions()
    {
        using var test = new TestServer();
        // ToList keeps the connections. Without it, each pass over the crews would connect new
        // clients.
        var crews = Enumerable.Range(1, 2).Select(boat => (Boat: boat, One: test.Connect(), Mate: test.Connect())).ToList();
        foreach (var (boat, one, mate) in crews)
        {
            var (from, to) = (one.LogIn($"{boat}a").User.Uid, mate.LogIn($"{boat}b").User.Uid);
            foreach (var player in new[] { one, mate }) player.JoinScene();
            // A boat needs a crew of two here: one player invites and the mate accepts.
            one.SendRequest<SCFacilityStart>(
                "room.facility.start", new CSFacilityStart { Type = FacilityType.Tboat, Id = boat, InviteUid = to });
            mate.SendRequest<SCFacilityReply>(
                "room.facility.reply", new CSFacilityReply { Type = FacilityType.Tboat, Id = boat, InviterUid = from, IsAgree = true });
        }
        var bad = crews[1].One;
        var (things, hits, pickups, targetPosition) = (
            new Dictionary<long, BoatProps>(), 0, 0, new Transform { Position = new Vector3 { X = 170, Z = -100 } });
        bad.Link.SetHandler<SCBoatPush>("room.boat.push", push =>
        {
            // Keyed by uid, so an object that is pushed again replaces its older state.
            foreach (var thing in push.Props) things[thing.Uid] = thing;
            // Counts the events that name boat 1 as a target, which means hits that the server has
            // accepted and announced.
            hits += push.Events.Count(what => what.AttackResultParam?.TargetBoatId.Contains(1) == true);
        });
        crews[0].One.Link.Notify("room.boat.update", new CSBoatUpdate { Transform = targetPosition });
        test.Run(16);
        // Copied to a list, because the handler adds to the dictionary while the loop sends
        // requests, and that would break the enumeration.
        foreach (var thing in things.Values.Where(thing => thing.Type == BoatDef.Types.EObjectType.Weapon).Take(10).ToList())
        {
            bad.Link.Notify("room.boat.update", new CSBoatUpdate { Transform = thing.Transform });
            if (bad.GetRequestError<SCBoatPickup>("room.boat.pickup", new CSBoatPickup { PropsUid = thing.Uid }) == "") pickups++;
            // From the place of the weapon, an attack on the distant target must be refused.
            Assert.Equal("OBE-303", bad.GetRequestError<SCBoatAttack>("room.boat.attack", new CSBoatAttack { TargetPos = targetPosition }));
            // Jumps straight to the target, attacks from there and claims a hit. The two answers
            // are ignored, as the pushes show what really counted.
            bad.Link.Notify("room.boat.update", new CSBoatUpdate { Transform = targetPosition });
            bad.GetRequestError<SCBoatAttack>("room.boat.attack", new CSBoatAttack { TargetPos = targetPosition });
            bad.GetRequestError<SCBoatAttackResult>(
                "room.boat.attackresult", new CSBoatAttackResult { TargetPos = targetPosition, TargetBoatId = { 1 } });
        }
        test.Run(0.2);
        Assert.InRange(hits, 1, 3);
        // At least one weapon is collected, so the pickups do work, but at most five of up to ten.
        Assert.InRange(pickups, 1, 5);
    }

    /// <summary>
    /// Someone without a seat must not stop the search, neither by cancelling nor by leaving. A
    /// player with a seat may cancel, but can't put the game off forever.
    /// </summary>
    [Fact]
    public void Spectator_cannot_cancel_a_lobbys_search_for_opponents()
    {
        using var test = new TestServer(residents: 12);
        var (anna, ben, bad) = (test.Connect(), test.Connect(), test.Connect());
        foreach (var (player, name) in new[] { (anna, "Anna"), (ben, "Ben"), (bad, "坏") })
        {
            player.LogIn(name);
            player.JoinScene();
        }
        var phase = HouseGame.Types.Phase.Ready;
        // Follows the phase as anna's client sees it, so the checks cover what is really sent to
        // the players.
        anna.Link.SetHandler<SCHouseGameUpdate>("house.game.update", update => phase = update.GameData.Phase);
        foreach (var player in new[] { anna, ben }) player.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = 10003 });
        ChangeMode(HouseGame.Types.ModeType.Mt2V2);
        // 坏 joins after anna and ben and before the next change of mode, so the search begins with
        // a third person in the lobby.
        bad.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = 10003 });
        ChangeMode(HouseGame.Types.ModeType.Mt2V2FreeMatch);
        foreach (var player in new[] { anna, ben }) player.SendRequest<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        anna.SendRequest<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        test.Run(0.1);
        Assert.Equal(HouseGame.Types.Phase.Matching, phase);
        Assert.NotEqual("", bad.GetRequestError<SCHouseGameCancelMatch>("house.game.cancelMatch", new CSHouseGameCancelMatch()));
        // Leaving the lobby is the second way in which the spectator might disturb the search.
        bad.SendRequest<SCHouseExit>("house.house.exit", new CSHouseExit { Force = true });
        test.Run(0.1);
        Assert.Equal(HouseGame.Types.Phase.Matching, phase);

        // A player with a seat can delay the game a few times, but not forever.
        for (var i = 0; i < 5; i++)
        {
            // Codes are ignored, because the server refuses some of these requests once ben has
            // cancelled too often. Each round ends with a start, so a search is on when the
            // waiting begins.
            ben.GetRequestError<SCHouseGameCancelMatch>("house.game.cancelMatch", new CSHouseGameCancelMatch());
            anna.GetRequestError<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        }
        test.Run(6);
        Assert.Equal(HouseGame.Types.Phase.Gaming, phase);

        void ChangeMode(HouseGame.Types.ModeType mode) =>
            anna.SendRequest<SCHouseGameChangeModel>("house.game.changeModel", new CSHouseGameChangeModel { ModeType = mode });
    }

    /// <summary>
    /// Lobbies are told apart by their uid. After being kicked, anna is sent to another lobby even
    /// though she has a new invitation, until she accepts it.
    /// </summary>
    [Fact]
    public void Kicked_player_returns_to_the_same_lobby_only_when_they_accept_an_invitation()
    {
        using var test = new TestServer(residents: 12);
        var (bad, anna) = (test.Connect(), test.Connect());
        // The order fixes the indexes: uids[0] is the host and uids[1] is anna.
        var uids = new[] { (bad, "坏"), (anna, "Anna") }.Select(player => player.Item1.LogIn(player.Item2).User.Uid).ToArray();
        foreach (var player in new[] { bad, anna }) player.JoinScene();
        var lobbyUid = EnterLobby(bad);
        Invite();
        Assert.Equal(lobbyUid, EnterLobby(anna));
        // Slot 1 is the seat of anna, who came in second.
        bad.SendRequest<SCHouseGameKick>("house.game.kick", new CSHouseGameKick { SlotId = 1 });
        anna.SendRequest<SCHouseExit>("house.house.exit", new CSHouseExit());
        Invite();
        // An invitation that is merely pending must not lift the effect of the kick.
        Assert.NotEqual(lobbyUid, EnterLobby(anna));
        anna.SendRequest<SCHouseGuestAnswer>("house.guest.answer", new CSHouseGuestAnswer { InviterUid = uids[0], IsAgree = true });
        Assert.Equal(lobbyUid, EnterLobby(anna));

        void Invite()
        {
            // Leaves two seconds before each invitation. The assertion makes sure that it was
            // really sent, as the later checks rely on it.
            test.Run(2);
            Assert.True(bad.SendRequest<SCHouseGuestInvite>(
                "house.guest.invite", new CSHouseGuestInvite { PlayerUid = uids[1] }).IsInvited);
        }

        static long EnterLobby(TestPlayer player) =>
            player.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = 10007 }).GameData.HouseUid;
    }

    /// <summary>
    /// A spectator's block must not decide who may play with whom, since the players can't even see
    /// that person.
    /// </summary>
    [Fact]
    public void Spectator_who_is_not_shown_cannot_keep_two_players_apart()
    {
        using var test = new TestServer();
        var (anna, ben, bad) = (test.Connect(), test.Connect(), test.Connect());
        anna.LogIn("anna");
        var benUid = ben.LogIn("ben").User.Uid;
        bad.LogIn("坏");
        var house = JoinLobby(anna);
        Assert.Equal(house, JoinLobby(bad));
        // Gives up the seat but doesn't leave the lobby, which would take a different request.
        bad.SendRequest<SCHouseGameExit>("house.game.exit", new CSHouseGameExit());
        bad.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = benUid });
        // Ben is blocked by the spectator but still gets into anna's lobby.
        Assert.Equal(house, JoinLobby(ben));

        static long JoinLobby(TestPlayer player) =>
            player.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = 10007 }).GameData.HouseUid;
    }

    /// <summary>When a player takes a resident's name, the resident leaves the park, so that others don't confuse the two.</summary>
    [Fact]
    public void Most_residents_stay_when_a_player_takes_their_names_one_by_one()
    {
        using var test = new TestServer(residents: 12);
        var bad = test.Connect();
        bad.LogIn("坏");
        bad.JoinScene();
        test.Run(1);
        var scene = test.Park.Players.Single().Scene!;
        // Copied before the loop, because residents leave the scene while their names are being
        // taken.
        var names = scene.Players.Select(player => player.Account.User.NickName).Where(name => name != "坏").ToList();
        foreach (var name in names)
        {
            // Tries both ways to change a name, by updating the role and by logging in again.
            // Either may be refused, so the codes are ignored.
            bad.GetRequestError<CSRoleUpdate>("login.role.update", new CSRoleUpdate { Role = new Role { NickName = name } });
            bad.GetRequestError<SCLogin>(
                "gateway.connector.login", new CSLogin { Version = 25, Account = "坏", Password = "secret", NickName = name });
            bad.JoinScene();
        }
        // The count includes the player, while the names don't. With 12 names, 7 to 12 people may
        // be left, which means that 6 to 11 residents stay and at least one has gone.
        Assert.InRange(scene.Players.Count, names.Count - 5, names.Count);
    }

    /// <summary>
    /// The resident 阿福 has to leave while a friend owns that name, even when the friend is offline,
    /// and comes back once the owner blocks the friend.
    /// </summary>
    [Fact]
    public void Resident_returns_when_the_owner_blocks_the_friend_who_has_the_same_name()
    {
        using var test = new TestServer(residents: 12);
        var (player, friend) = (test.Connect(), test.Connect());
        var (uid, friendUid) = (player.LogIn("阿星").User.Uid, friend.LogIn("朋友").User.Uid);
        test.Park.Invoke(() => test.Park.Get<ParkOwner>().IdentifyOwner(new Login("阿星", "secret"), new Login("1", "secret")));
        player.JoinScene();
        friend.SendRequest<CSRoleUpdate>("login.role.update", new CSRoleUpdate { Role = new Role { NickName = "阿福" } });
        friend.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
        player.SendRequest<ImDone>("im.friend.answer", new ImAnswerFriend { Uid = friendUid, Accepts = true });
        // The friend logs out first, so the name is reserved by the account and not by someone
        // present in the park.
        friend.SendRequest<SCLogin>("login.user.logout", new CSLogout());
        WaitForResident(isHere: false);
        player.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = friendUid });
        WaitForResident(isHere: true);

        // Waits up to five minutes, because busy residents don't leave at once.
        void WaitForResident(bool isHere)
        {
            // 60 steps of five seconds make up the five minutes. The loop ends early as soon as
            // the resident is where they should be.
            for (var i = 0; i < 60 && IsResidentHere() != isHere; i++)
            {
                player.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
                test.Run(5);
            }
            // Checked again, because the loop also ends when the time is up.
            Assert.Equal(isHere, IsResidentHere());
        }

        bool IsResidentHere() => test.Park.Find(uid)!.Scene!.Players.Any(resident => resident.Name == "阿福");
    }

    /// <summary>The resident who hosts the contests follows players' requests, so a player could delay a contest again and again.</summary>
    [Theory]
    [InlineData("换个玩法", "换个玩法")]
    [InlineData("我来主持", "我不想主持")]
    [InlineData("我来主持", "大家好")]
    [InlineData("上舞台", "关舞台")]
    public void Contests_take_place_even_when_a_player_keeps_changing_their_request(string firstRequest, string secondRequest)
    {
        // One player alternates between two requests every four seconds, while another one just
        // wants to play. Contests must still begin, and the stage must not open and close all the
        // time.
        using var test = new TestServer(residents: 12);
        var (bad, good) = (test.Connect(), test.Connect());
        foreach (var (player, name) in new[] { (bad, "坏"), (good, "阿星") })
        {
            player.LogIn(name);
            player.JoinScene("main");
        }
        var (contests, stageChanges, phase, stage) = (0, 0, Game.Types.Event.End, Stage.Types.State.Close);
        good.Link.SetHandler<SCGameUpdate>("room.game.update_push", update =>
        {
            // Several updates can arrive during one contest, so just the change to Gaming counts.
            // The old phase has to be compared before it is overwritten below.
            if (update.GameEvent == Game.Types.Event.Gaming && phase != update.GameEvent) contests++;
            phase = update.GameEvent;
        });
        good.Link.SetHandler<SCSceneUpdate>("room.scene.update", update =>
        {
            // Updates that repeat the known state of the stage aren't counted.
            if (update.StageState != stage) (stage, stageChanges) = (update.StageState, stageChanges + 1);
        });
        // The well-behaved player accepts each team invitation, so a contest has someone to take
        // part.
        good.Link.SetHandler<SCTeamInvite>("room.team.invite_push",
            invitation => good.Link.Request<SCTeamJoin>("room.team.join", new CSTeamJoin { Id = invitation.TeamId }, null));
        // 150 messages, four seconds apart, last ten minutes.
        for (var i = 0; i < 150; i++)
        {
            // Even turns send the first request and odd turns the second. Answers are ignored, as
            // the chat may refuse some messages.
            bad.Link.Request<SCSceneChat>(
                "room.chat.text", new CSSceneChat { Text = i % 2 == 0 ? firstRequest : secondRequest, Type = CSSceneChat.Types.Type.Scene },
                null);
            good.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
            test.Run(4);
        }
        // At least two contests must have begun in the ten minutes. The message shows the real
        // number on failure.
        Assert.True(contests > 1, $"{contests} contests");
        Assert.InRange(stageChanges, 0, 25);
    }

    /// <summary>
    /// The request to close the stage comes right after another guest has left that scene. The
    /// server must cope with this and keep both guests connected.
    /// </summary>
    [Fact]
    public void Guest_can_ask_the_host_to_close_the_stage_while_another_guest_changes_scenes()
    {
        using var test = new TestServer(residents: 12);
        var guests = new[] { "客", "外" }.Select(name =>
        {
            var guest = test.Connect(isOwn: false, "school");
            guest.LogIn(name);
            guest.JoinScene("main");
            return guest;
        }).ToList();
        test.Run(40);
        Say("上舞台");
        test.Run(3);
        foreach (var guest in guests) guest.JoinScene("stage");
        // No time passes between this exit and the next chat message, so the server handles the
        // request while the change is still fresh.
        guests[1].SendRequest<SCRoomSceneExit>("room.scene.exit", new CSRoomSceneExit());
        Say("关舞台");
        // Residents aren't part of this count, so 2 means that both guests are still in the park.
        Assert.Equal(2, test.Park.Players.Count());

        void Say(string text) => guests[0].SendRequest<SCSceneChat>(
            "room.chat.text", new CSSceneChat { Text = text, Type = CSSceneChat.Types.Type.Scene });
    }

    /// <summary>
    /// The counterpart to the limits above: nine guests greet one bride with gifts, hammers,
    /// messages and invitations, and not a single request may be refused.
    /// </summary>
    [Fact]
    public void Ten_friends_can_celebrate_without_reaching_any_limit()
    {
        using var test = new TestServer();
        var friends = Enumerable.Range(1, 10).Select(number => (Line: test.Connect(isOwn: false), Name: $"朋友{number}")).ToList();
        var uids = friends.ConvertAll(friend => friend.Line.LogIn(friend.Name).User.Uid);
        foreach (var (line, _) in friends) line.JoinScene();
        var (bride, brideUid) = (friends[0].Line, uids[0]);
        var (gifts, messages, rejectedRequests) = (0, 0, new List<string>());
        // Counts hammers as well as flowers, since both arrive as events of the scene.
        bride.Link.SetHandler<SCSceneUpdate>("room.scene.update", update => gifts += update.Frame.Events.Count);
        bride.Link.SetHandler<ImMessage>("im.message.coming", _ => messages++);
        // The bride accepts friends and voice calls by herself. These handlers send without
        // waiting, because they run while messages are being delivered.
        bride.Link.SetHandler<ImFriendRequest>("im.friend.asked",
            push => bride.Link.Request<ImDone>("im.friend.answer", new ImAnswerFriend { Uid = push.Uid, Accepts = true }, null));
        bride.Link.SetHandler<SCSceneVoiceJoin>("room.voice.join_push",
            push => bride.Link.Request<SCSceneVoiceJoin>(
                "room.voice.join", new CSSceneVoiceJoin { ChannelUid = push.Channel.ChannelUid }, null));
        foreach (var (guest, _) in friends.Skip(1))
        {
            SendRequest<ImFriendAsked>(guest, "im.friend.ask", new ImAskFriend { Uid = brideUid });
            // Leaves time for the bride to accept the friendship before the guest goes on.
            test.Run(0.2);
            for (var i = 0; i < 12; i++)
            {
                SendRequest<SCGoodsBuyAndUse>(
                    guest, "room.goods.use",
                    new CSGoodsBuyAndUse { Id = 100001, Amount = 1, Type = DefProto.Type.Egift, TargetPlayerId = brideUid });
            }
            for (var i = 0; i < 5; i++)
            {
                SendRequest<SCGoodsBuyAndUse>(
                    guest, "room.goods.use",
                    new CSGoodsBuyAndUse { Id = 200001, Amount = 1, Type = DefProto.Type.Eprops, TargetPlayerId = brideUid });
            }
            // A text of 500 characters has to pass, in contrast to the 1,001 that are refused
            // elsewhere.
            SendRequest<ImSent>(guest, "im.message.send",
                new ImSend { Account = friends[0].Name, Kind = ImMessage.Types.Kind.Text, Text = new string('祝', 500) });
            SendRequest<SCFacilityStart>(
                guest, "room.facility.start", new CSFacilityStart { Type = FacilityType.TferrisWheel, Id = 2001, InviteUid = brideUid });
            SendRequest<SCSceneVoiceJoin>(guest, "room.voice.join", new CSSceneVoiceJoin { PlayerUid = brideUid });
            test.Run(0.2);
        }
        // Checked first, because it names the refused routes, which explains more than a wrong
        // count would.
        Assert.Empty(rejectedRequests);
        // Each guest causes 12 gifts and 5 hammer blows, or 17 events, which makes 153 in all. The
        // 13 messages per guest fit one for each gift and one for the text, 117 in all.
        Assert.Equal((9 * 17, 9 * 13), (gifts, messages));
        // The bride asks for the channel through one of the guests and finds all ten in the same
        // call.
        Assert.Equal(
            10, bride.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { PlayerUid = uids[1] }).Channel.Users.Count);

        void SendRequest<TReply>(TestPlayer player, string route, Google.Protobuf.IMessage request) where TReply : class,
        Google.Protobuf.IMessage<TReply>, new()
        {
            // Collects the codes and doesn't stop at the first one, so a failure lists everything
            // that was refused.
            if (player.GetRequestError<TReply>(route, request) is { Length: > 0 } code) rejectedRequests.Add($"{route} {code}");
        }
    }
}
