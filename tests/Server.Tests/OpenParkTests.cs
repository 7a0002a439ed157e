/*
 * Runs an open park in memory and checks how it treats strangers, friends and bans when guests
 * misbehave. The constructor logs anna in and makes her the owner, so a block sent by her shuts a
 * guest out of the park, and its removal lets them in; Ban and Admit wrap these two requests.
 * Enter tries a login and returns the error code, which is empty on success, while Reconnect is
 * for logins that should succeed and returns the player. Both come from the address "school"
 * unless Enter is given another, because many rules count guests by address. Tests let time pass
 * with Run or Time.Advance, and change the park's own objects directly where no request would do.
 */
using DefProto;

namespace Server.Tests;

/// <summary>Checks that unpleasant guests can't spoil the evening of the owner's friends and other players in an open park.</summary>
public sealed class OpenParkTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance for each test case, so players, bans and the clock don't carry
    /// over from one to the next.
    /// </summary>
    private readonly TestServer test = new();
    private readonly TestPlayer anna;

    public OpenParkTests()
    {
        anna = test.Connect();
        anna.LogIn("anna");
        // Until this has run, anna is a player like others, and Ban and Admit would have no power
        // over the park.
        test.Park.Invoke(() => test.Park.Get<ParkOwner>().IdentifyOwner(new Login("anna", "secret"), new Login("1", "secret")));
    }

    public void Dispose() => test.Dispose();

    [Fact]
    public void Strangers_who_take_turns_neither_keep_others_out_nor_become_a_crowd()
    {
        var limit = test.Park.Options.StrangersPerAddress;
        var all = new List<string>();
        // Each turn fills the address up to its limit with new names, who stay eleven minutes,
        // leave, and are gone for two more before the next turn. Reconnect needs them to be let
        // in, so earlier turns must not use up the places of later ones.
        for (var turn = 0; turn < 4; turn++)
        {
            var guests = Enumerable.Range(0, limit).Select(i => $"客{turn} {i}").ToList();
            var players = guests.Select(Reconnect).ToList();
            test.Time.Advance(TimeSpan.FromMinutes(11));
            foreach (var player in players) player.SendRequest<SCLogin>("login.user.logout", new CSLogout());
            test.Time.Advance(TimeSpan.FromMinutes(2));
            // After four turns there are 4 * limit known names. They come back one after the other
            // without leaving, so the count below shows how many may be inside at once.
            all.AddRange(guests);
        }
        // The server lets in only twice the usual number of returning players, because they would otherwise become a crowd.
        Assert.Equal(2 * limit, all.Count(name => Enter(name).Length == 0));
    }

    [Fact]
    public void Owner_can_find_and_ban_guests_who_hide()
    {
        var (hiding, leaving) = (Reconnect("躲"), Reconnect("走"));
        var ownerUid = test.Park.Players.Single(player => player.Name == "anna").Uid;
        // One guest hides by blocking the owner, the other by logging out. Neither may disappear
        // from the owner's list, because that is where she finds the uid for a ban.
        hiding.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = ownerUid });
        leaving.SendRequest<SCLogin>("login.user.logout", new CSLogout());
        var guests = anna.SendRequest<SCHouseGuestList>("park.guest.list", new CSHouseGuestList()).Guests;
        Assert.Equal(["躲", "走"], guests.Select(guest => guest.Nickname));
        // The same request from a guest gets an empty list, so the names are for the owner only.
        Assert.Empty(hiding.SendRequest<SCHouseGuestList>("park.guest.list", new CSHouseGuestList()).Guests);
        foreach (var guest in guests) Ban(guest.Uid);
        Assert.All(guests, guest => Assert.Equal("OBE-014", Enter(guest.Nickname)));
    }

    [Fact]
    public void Owner_can_still_ban_guests_and_see_who_is_waiting_after_hundreds_of_bans()
    {
        test.Park.Invoke(() =>
        {
            // These accounts are opened directly in the store, without logins, so that the limit
            // for strangers from one address doesn't matter here.
            for (var i = 0; i < 500; i++) test.Park.Accounts.OpenAccount($"旧{i}", "secret", () => new User { NickName = $"旧{i}" });
        });
        for (var i = 0; i < 500; i++) Ban(test.Park.Accounts.FindAccount($"旧{i}")!.Uid);
        Enter("客");
        // The 500 banned accounts have never entered, so the only guest in the park is the one who
        // has just come.
        Ban(FindGuests()[0].Uid);
        Assert.Equal("OBE-014", Enter("客"));
        // This name is new and not banned itself. It is refused because a guest from the same
        // address has just been banned, and so has to wait for permission.
        Assert.Equal("OBE-014", Enter("朋友"));
        // The newest person waiting comes first, ahead of whatever 500 earlier bans have left in
        // the list.
        Assert.Equal("朋友", GetWaitingNames()[0]);
    }

    /// <param name="startsWithOldest">Whether the guest who came first is banned first.</param>
    /// <param name="pause">Seconds between two arrivals.</param>
    [Theory]
    [InlineData(true, 60, 5)]
    [InlineData(false, 60, 5)]
    [InlineData(false, 1, 0)]
    public void Third_ban_removes_all_strangers_who_came_at_the_same_time_as_the_banned_ones(bool startsWithOldest, int pause, int remainingCount)
    {
        for (var i = 0; i < 8; i++)
        {
            Enter($"客{i}");
            test.Time.Advance(TimeSpan.FromSeconds(pause));
        }
        for (var i = 0; i < 3; i++)
        {
            // The first two bans remove nobody but the banned: 8, 7 and then 6 guests are found
            // before the three bans.
            Assert.Equal(8 - i, FindGuests().Count);
            // Uids rise in the order of arrival here, so the first is the oldest guest and the
            // last the newest.
            var guests = FindGuests().OrderBy(player => player.Uid);
            Ban((startsWithOldest ? guests.First() : guests.Last()).Uid);
        }
        // With a minute between arrivals only the three banned are gone, and 8 - 3 = 5 stay. With
        // a second between them all eight came together, so the third ban takes the other five
        // too.
        Assert.Equal(remainingCount, FindGuests().Count);
    }

    [Fact]
    public void Friends_with_the_same_address_as_a_banned_player_can_come_back()
    {
        for (var i = 0; i < 30; i++)
        {
            if (Enter($"同学{i}").Length == 0) continue;
            // The address is full for strangers by now, so the owner has to let this one in. Admit
            // finds the uid by name, which works because the refused login has left an account
            // behind.
            Admit($"同学{i}");
            Assert.Equal("", Enter($"同学{i}"));
        }
        Ban(FindGuests()[0].Uid);
        // The names are copied first, because the loop changes who is in the park.
        foreach (var name in FindGuests().Select(player => player.Name).ToList())
        {
            Reconnect(name).SendRequest<SCLogin>("login.user.logout", new CSLogout());
            test.Time.Advance(TimeSpan.FromSeconds(3));
            // Whoever has been inside may return, although a ban now weighs on their address and a
            // new name would be refused.
            Assert.Equal("", Enter(name));
        }
    }

    [Fact]
    public void Strangers_need_permission_while_the_owner_admits_only_friends()
    {
        foreach (var name in new[] { "客", "陌" }) Reconnect(name);
        var (friend, mate) = (Reconnect("友"), Reconnect("友的友"));
        MakeFriends(friend, "友", anna, "anna");
        // A friend of a friend is no friend of the owner, so this player has to leave with the
        // strangers below.
        MakeFriends(mate, "友的友", friend, "友");
        test.Park.Invoke(() => test.Park.Get<Admission>().AdmitsOnlyFriends = true);
        Assert.Equal(["友"], FindGuests().Select(player => player.Name));
        // It makes no difference whether a stranger has been inside before or is new.
        Assert.All(["客", "新"], name => Assert.Equal("OBE-014", Enter(name)));
        Admit("客");
        Assert.Equal("", Enter("客"));
        test.Park.Invoke(() => test.Park.Get<Admission>().AdmitsOnlyFriends = false);
        Assert.All(["陌", "新"], name => Assert.Equal("", Enter(name)));
        // Of those who were sent out or refused, this is the only one who hasn't come in again.
        // They are waiting without having asked a second time.
        Assert.Equal("友的友", Assert.Single(GetWaitingNames()));
    }

    [Fact]
    public void Friends_can_come_back_after_guests_from_their_address_were_banned_while_waiting()
    {
        Reconnect("友");
        // The friend came two minutes before the others, so the three bans below don't take them
        // for one of the same group.
        test.Time.Advance(TimeSpan.FromMinutes(2));
        foreach (var name in new[] { "客1", "客2", "客3" }) Reconnect(name);
        test.Park.Invoke(() => test.Park.Get<Admission>().AdmitsOnlyFriends = true);
        foreach (var name in new[] { "客1", "客2", "客3" })
        {
            test.Time.Advance(TimeSpan.FromSeconds(5));
            // The login is refused, as only friends are admitted, and the ban then hits somebody
            // who is waiting outside. Ban works with the uid of the account, so the guest needn't
            // be in the park.
            Enter(name);
            Ban(test.Park.Accounts.FindAccount(name)!.Uid);
        }
        test.Park.Invoke(() => test.Park.Get<Admission>().AdmitsOnlyFriends = false);
        Assert.Equal("", Enter("友"));
    }

    [Theory]
    [InlineData("home", false)]
    [InlineData("school", true)]
    public void Waiting_friend_stays_on_the_list_when_hundreds_of_others_come_from_the_school(string address, bool hasBeenInside)
    {
        // Two things can keep a place on the list: coming from another address than the crowd, or
        // having been inside before. Each case has just one of them.
        if (hasBeenInside) Enter("友", address);
        test.Park.Invoke(() => test.Park.Get<Admission>().AdmitsOnlyFriends = true);
        Enter("友", address);
        // All of them come from "school" and are refused, so each is a candidate for the waiting
        // list.
        for (var i = 0; i < 250; i++) Enter($"客{i}");
        Assert.Contains("友", GetWaitingNames());
    }

    [Theory]
    [InlineData("a stranger", true)]
    [InlineData("a friend", false)]
    [InlineData("a singer who isn't on the stage", false)]
    public void Contest_host_can_only_send_off_strangers_who_are_singing(string singer, bool isSentOff)
    {
        var uid = Reconnect("客").LogIn("客").User.Uid;
        // Being let in by the owner is what makes this guest a friend here; no friend request is
        // involved.
        if (singer == "a friend") Admit("客");
        var (singing, hosting) = (Reconnect("客"), Reconnect("主持"));
        foreach (var player in new[] { singing, hosting }) player.JoinScene("main");
        test.Run(1);
        // The player says that they will host, and the server gets a second to take note before
        // the stage is opened.
        hosting.SendRequest<SCSceneChat>("room.chat.text", new CSSceneChat { Text = "我来主持", Type = CSSceneChat.Types.Type.Scene });
        test.Run(1);
        hosting.SendRequest<SCStageControl>("room.stage.control", new CSStageControl { Action = CSStageControl.Types.Action.Open });
        foreach (var player in new[] { singing, hosting }) player.JoinScene("stage");
        // One kick might not be enough to keep a singer away, so they enter and are kicked three
        // times. Errors are ignored in these rounds, because in two of the three cases the kicks
        // should fail.
        for (var i = 0; i < 3; i++)
        {
            if (singer != "a singer who isn't on the stage") singing.GetRequestError<SCStageEnter>("room.stage.enter", new CSStageEnter());
            hosting.GetRequestError<SCStageKick>("room.stage.kick", new CSStageKick { KickedPlayerId = uid });
        }
        // Only the stranger who was on the stage stays shut out. The one who never entered can
        // still go on, so kicks sent in advance don't count.
        Assert.Equal(isSentOff ? "OBE-064" : "", singing.GetRequestError<SCStageEnter>("room.stage.enter", new CSStageEnter()));
    }

    [Fact]
    public void Player_keeps_only_the_latest_friend_requests_from_strangers_who_have_left()
    {
        var friend = test.Connect(isOwn: false, "home");
        var uid = friend.LogIn("阿星").User.Uid;
        // The player is away while the requests come, so the server has to keep them until the
        // next login.
        friend.SendRequest<SCLogin>("login.user.logout", new CSLogout());
        for (var i = 0; i < 30; i++)
        {
            var stranger = Reconnect($"客{i}");
            stranger.GetRequestError<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
            stranger.SendRequest<SCLogin>("login.user.logout", new CSLogout());
            test.Time.Advance(TimeSpan.FromSeconds(10));
        }
        friend.LogIn("阿星");
        // The recording starts before the scene is joined, as joining brings the first ten
        // requests. The list then grows while the loop answers, and the loop reads its count anew
        // each time.
        var requests = friend.RecordPushes<ImFriendRequest>("im.friend.asked");
        friend.JoinScene();
        // The player answers each request, because the server shows only ten at once.
        for (var i = 0; i < requests.Count; i++)
            friend.SendRequest<ImDone>("im.friend.answer", new ImAnswerFriend { Uid = requests[i].Uid });
        // Of 30 requests 20 are kept, although each sender has left again.
        Assert.Equal(20, requests.Count);
    }

    [Fact]
    public void Requests_and_records_of_absent_strangers_are_hidden_once_the_owner_has_admitted_only_friends()
    {
        const Facility.Types.Type BasketballMachine = Facility.Types.Type.TbasketballMachine;
        var earlierRecord = new BasketballMachineState { BestScore = 1, BestScoreOwnerName = "阿星" };
        // Machine 12002 gets a record that was saved with no more than a score and a name, so
        // nothing ties it to an account.
        test.Park.Invoke(() => test.Park.Accounts.Save(AccountStore.ParkUid, "basketball 12002", earlierRecord));
        var friend = Reconnect("友");
        MakeFriends(friend, "友", anna, "anna");
        var uid = test.Park.Accounts.FindAccount("友")!.Uid;
        friend.SendRequest<SCLogin>("login.user.logout", new CSLogout());
        var stranger = Reconnect("客");
        foreach (var player in new[] { anna, stranger }) player.JoinScene();
        stranger.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
        var states = anna.RecordPushes<SCFacilityStatePush>("room.facility.state_push");
        PlayBasketball(stranger, 2, 4);
        // The stranger has to leave the machine before anna can play on it.
        stranger.SendRequest<SCFacilityExit>("room.facility.exit", new CSFacilityExit { Type = BasketballMachine, Id = 12001 });
        PlayBasketball(anna, 2);
        Assert.Equal((4, "客"), GetRecord(12001));
        test.Park.Invoke(() => test.Park.Get<Admission>().AdmitsOnlyFriends = true);
        // With the stranger's 4 hidden, anna's 2 takes its place. The server must therefore keep
        // her result even while it isn't the best.
        Assert.Equal((2, "anna"), GetRecord(12001));
        // A record that belongs to no known account stays visible.
        Assert.Equal((1, "阿星"), GetRecord(12002));
        friend.LogIn("友");
        var requests = friend.RecordPushes<ImFriendRequest>("im.friend.asked");
        friend.JoinScene();
        Assert.Empty(requests);

        Admit("客");
        // Once the stranger is let in the 4 is back, so it was hidden and not deleted.
        Assert.Equal((4, "客"), GetRecord(12001));

        void PlayBasketball(TestPlayer player, params int[] scores)
        {
            player.SendRequest<SCFacilityStart>("room.facility.start", new CSFacilityStart { Type = BasketballMachine, Id = 12001 });
            test.Run(5);
            foreach (var score in scores)
                player.SendRequest<SCFacilityAction>("room.facility.action", new CSFacilityAction
                {
                    Type = BasketballMachine, Id = 12001, BasketballShot = new(), BasketballResult = new() { Scores = score },
                });
        }

        (int Score, string Name) GetRecord(int id)
        {
            // The server needs a moment to push the new state. The last push is read, and it has
            // to contain the machine asked for.
            test.Run(0.1);
            return (states[^1].Basketballs[id].BestScore, states[^1].Basketballs[id].BestScoreOwnerName);
        }
    }

    [Fact]
    public void Others_can_still_send_a_friend_request_when_one_guest_repeats_theirs_all_the_time()
    {
        var (guest, newcomer) = (Reconnect("客"), Reconnect("新"));
        anna.JoinScene();
        var requests = anna.RecordPushes<ImFriendRequest>("im.friend.asked");
        var request = new ImAskFriend { Uid = FindUid("anna") };
        for (var i = 0; i < 30; i++)
        {
            // The guest repeats the request every second for half a minute, but anna sees it once,
            // and the newcomer's request still reaches her.
            guest.SendRequest<ImFriendAsked>("im.friend.ask", request);
            test.Run(1);
        }
        newcomer.SendRequest<ImFriendAsked>("im.friend.ask", request);
        test.Run(0.1);
        Assert.Equal(["客", "新"], requests.Select(shown => shown.Name));
    }

    [Fact]
    public void Friends_can_use_a_boat_when_others_have_had_them_all_for_ten_minutes()
    {
        var boats = TestServer.LoadTables().Get<Tables.TableBoat_Ship>()!.Rows.Select(boat => boat.ID).ToList();
        // There is one pair more than there are boats. Zip stops at the shorter list, so the last
        // pair is left without one.
        var pairs = Enumerable.Range(0, boats.Count + 1).Select(i => new[] { LogIn($"左{i}"), LogIn($"右{i}") }).ToList();
        foreach (var (pair, boat) in pairs.Zip(boats)) Assert.True(TrySail(pair, boat));
        Assert.False(TrySail(pairs[^1], boats[0]));
        for (var i = 0; i < 60; i++)
        {
            test.Run(10);
            // Everybody goes on sending pings for 60 * 10 seconds, so the boat must come free
            // although those who have it are still connected.
            foreach (var player in pairs.SelectMany(pair => pair)) player.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
        }
        Assert.True(TrySail(pairs[^1], boats[0]));

        TestPlayer LogIn(string name)
        {
            var player = test.Connect();
            player.LogIn(name);
            player.JoinScene();
            return player;
        }

        bool TrySail(TestPlayer[] pair, int boat)
        {
            // The names are rebuilt from the pair's place in the list, which is how LogIn was
            // given them. One player invites and the other agrees; if the start is refused, the
            // reply isn't sent.
            var (left, right) = ($"左{pairs.IndexOf(pair)}", $"右{pairs.IndexOf(pair)}");
            var request = new CSFacilityStart { Type = Facility.Types.Type.Tboat, Id = boat, InviteUid = FindUid(right) };
            return pair[0].GetRequestError<SCFacilityStart>("room.facility.start", request).Length == 0
                && pair[1].GetRequestError<SCFacilityReply>("room.facility.reply", new CSFacilityReply
                {
                    Type = Facility.Types.Type.Tboat, Id = boat, InviterUid = FindUid(left), IsAgree = true,
                }).Length == 0;
        }
    }

    [Fact]
    public void Strangers_cannot_push_the_owner_out_of_a_full_ranking()
    {
        var guests = new[] { "客", "友" }.Select(Reconnect).ToList();
        MakeFriends(guests[0], "客", guests[1], "友");
        var (pairs, ownerUid) = (test.Park.Get<Seasons>().Current!.Pairs, FindUid("anna"));
        // The owner's pair has the lowest score of all, 1 against 100, and would be the first to
        // go if only the score counted.
        pairs.Add(new RankedPair { Uids = [ownerUid, FindUid("友")], Names = ["anna", "友"], Avatars = [1, 1], Score = 1 });
        for (var i = 0; i < 2000; i++)
            pairs.Add(new RankedPair { Uids = [ownerUid + 1000 + i, 1], Names = ["客", "客"], Avatars = [1, 1], Score = 100 });
        // The two are friends and both join, which gives them a place of their own in a ranking
        // that is already full. Something has to make room for it, but not the owner's pair.
        foreach (var guest in guests)
            guest.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = (int)HouseGame.Types.Type.Qualifying });
        test.Run(0.1);
        Assert.Contains(pairs, pair => pair.ConsistsOf(FindUid("客"), FindUid("友")));
        Assert.Contains(pairs, pair => pair.ConsistsOf(ownerUid, FindUid("友")));
    }

    [Fact]
    public void Banned_players_leave_no_gap_in_the_ranking()
    {
        foreach (var name in new[] { "客", "友" }) Reconnect(name);
        var pairs = test.Park.Get<Seasons>().Current!.Pairs;
        foreach (var (player, score) in new[] { ("客", 9000), ("友", 8000) })
            pairs.Add(new RankedPair { Uids = [FindUid(player), 800_001], Names = [player, "小满"], Avatars = [1, 1], Score = score });
        Assert.Equal([(1, 9000), (2, 8000)], GetBestPairs());
        Ban(FindUid("客"));
        // The second pair moves up to rank 1 instead of staying at 2 below an empty place.
        Assert.Equal((1, 8000), GetBestPairs()[0]);

        List<(int Rank, int Score)> GetBestPairs() => [.. anna.SendRequest<SCGameQualifyingInfo>(
            "game.qualifying.info", new CSGameQualifyingInfo()).Ranks.Take(2).Select(rank => ((int)rank.Rank_, (int)rank.Score))];
    }

    [Fact]
    public void Friend_list_does_not_reveal_the_number_of_a_private_scene()
    {
        var guest = Reconnect("客");
        var annaUid = test.Park.Players.Single(player => player.Name == "anna").Uid;
        guest.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = annaUid });
        anna.SendRequest<ImDone>("im.friend.answer", new ImAnswerFriend { Uid = FindGuests()[0].Uid, Accepts = true });
        // The friend list is fetched only after anna has gone to the private scene, so that it has
        // something to reveal.
        var secret = anna.JoinScene("pet_home").SceneDetail.SceneUid;
        var friends = guest.SendRequest<SCSocialFriendList>("game.social.friendList", new CSSocialFriendList { Accounts = { "anna" } });
        // The number shown must differ from the real one, but it must not be 0 either.
        Assert.DoesNotContain(friends.FriendsList["anna"].SceneId, new[] { 0, secret });
    }

    [Fact]
    public void Friends_can_write_when_another_player_at_their_address_writes_all_the_time()
    {
        var players = new[] { "客", "阿星", "小屿" }.Select(name => test.Connect(isOwn: false, "school")).ToList();
        foreach (var (index, player) in players.Index())
        {
            player.LogIn($"p{index}");
            player.JoinScene();
        }
        for (var second = 0; second < 120; second++)
        {
            // One player writes 600 messages in two minutes, and their refusals are ignored. The
            // friends write every six seconds from the same address, and none of their messages
            // may be refused.
            for (var i = 0; i < 5; i++) Write(players[0]);
            if (second % 6 == 0) Assert.All(players[1..], friend => Assert.Equal("", Write(friend)));
            test.Run(1);
        }

        static string Write(TestPlayer player) => player.GetRequestError<SCSceneChat>(
            "room.chat.text", new CSSceneChat { Text = "你好", Type = CSSceneChat.Types.Type.Scene });
    }

    [Fact]
    public void Player_cannot_send_one_train_after_the_other()
    {
        var bad = test.Connect(isOwn: false, "school");
        bad.LogIn("客");
        bad.JoinScene();
        var rides = 0;
        var station = test.Park.Get<TrainStation>();
        for (var i = 0; i < 100; i++)
        {
            var error = bad.GetRequestError<SCFacilityStart>("room.facility.start", new CSFacilityStart { Type = station.Kind });
            if (error.Length == 0) rides++;
            // The exit follows even a refused start, so that the next attempt isn't turned down
            // merely because the guest is still on a train.
            bad.GetRequestError<SCFacilityExit>("room.facility.exit", new CSFacilityExit { Type = station.Kind });
            test.Run(0.1);
        }
        // The attempts take ten seconds in all. At least one ride must succeed, since a station
        // that refuses everybody would otherwise pass.
        Assert.InRange(rides, 1, 25);
    }

    [Fact]
    public void Block_by_a_player_who_comes_back_still_counts_after_hundreds_of_guests_have_blocked_the_same_person()
    {
        var first = test.Connect(isOwn: false, "home");
        first.LogIn("友");
        var uid = FindUid("anna");
        first.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = uid });
        first.SendRequest<SCLogin>("login.user.logout", new CSLogout());
        var lists = anna.RecordPushes<SCBlockUser>("game.user.block_push");
        for (var i = 0; i < 150; i++)
        {
            // Each guest has an address of their own, so the limit for strangers from one address
            // doesn't stop them.
            var guest = test.Connect(isOwn: false, $"street {i}");
            guest.LogIn($"客{i}");
            guest.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = uid });
            guest.SendRequest<SCLogin>("login.user.logout", new CSLogout());
        }
        test.Run(0.1);
        // 151 players have blocked anna, but the list sent to her holds at most 101 of them.
        Assert.InRange(lists[^1].Blacklist[0].ByOtherBanList.Count, 1, 101);
        first.LogIn("友");
        test.Run(0.1);
        // The first block is the oldest and the likeliest to drop out of a shortened list. It has
        // to be there again as soon as its owner is back.
        Assert.Contains(FindUid("友"), lists[^1].Blacklist[0].ByOtherBanList);
    }

    [Fact]
    public void Player_is_left_alone_by_a_guest_whom_they_have_blocked()
    {
        const int BoardId = 13001;
        const int PierId = 3001;
        var (friend, guest) = (Reconnect("友"), Reconnect("客"));
        friend.JoinScene();
        guest.JoinScene();
        var (friendUid, guestUid) = (FindGuests()[0].Uid, FindGuests()[1].Uid);
        MakeFriends(friend, "友", guest, "客");
        friend.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = guestUid });
        // The two have just become friends, and the block takes the friendship out of the list of
        // conversations.
        Assert.Empty(friend.SendRequest<ImSessions>("im.session.list", new ImFetchSessions()).Sessions);
        var swingId = FindGuests()[0].Scene!.Map.FindNumberedObjects("ParkChairControl", "m_BuildingId")
            .First(chair => chair.Value.Name.Contains("Swing")).Key;
        // On both kinds of seat the player sits down first and the guest is refused the place
        // beside them. The player gets up afterwards, to be free for the next seat.
        foreach (var seat in (CSFacilityStart[])[
            new() { Type = FacilityType.Tchessboard, Id = BoardId }, new() { Type = FacilityType.Tbench, Id = swingId, MaxSlotsCount = 2 }])
        {
            Assert.Equal("", friend.GetRequestError<SCFacilityStart>("room.facility.start", seat));
            Assert.Equal("OBE-313", guest.GetRequestError<SCFacilityStart>("room.facility.start", seat));
            friend.SendRequest<SCFacilityExit>("room.facility.exit", new CSFacilityExit { Type = seat.Type, Id = seat.Id });
        }

        guest.SendRequest<SCFacilityStart>("room.facility.start", new CSFacilityStart { Type = FacilityType.Tfishing, Id = PierId });
        var error = "";
        // The gift is tried every half second, for 50 seconds at most, as long as the answer is
        // empty or OBE-300. Any other code ends the loop, and it must be the refusal because of
        // the block.
        for (var i = 0; i < 100 && error is "" or "OBE-300"; i++)
        {
            test.Run(0.5);
            error = guest.GetRequestError<SCFacilityAction>("room.facility.action", new CSFacilityAction
            {
                Type = FacilityType.Tfishing, Id = PierId, SendGift = new CSFacilityAction.Types.SendGift { TargetUid = friendUid }
            });
        }
        Assert.Equal("OBE-103", error);
    }

    [Fact]
    public void Third_ban_removes_friends_of_the_owners_friends_only_if_these_have_blocked_them()
    {
        var friend = Reconnect("友");
        MakeFriends(friend, "友", anna, "anna");
        var friendUid = FindGuests()[0].Uid;
        for (var i = 0; i < 5; i++) MakeFriends(friend, "友", Reconnect($"客{i}"), $"客{i}");
        // Without the friend these are the five guests in the order in which they came, so
        // guests[3] is 客3.
        var guests = FindGuests().Where(player => player.Uid != friendUid).ToList();
        friend.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = guests[3].Uid });
        foreach (var guest in guests.Take(3)) Ban(guest.Uid);
        // 客0 to 客2 are banned. 客3 goes with them at the third ban, because the friend has blocked
        // them; 客4 is still a friend of the friend and stays.
        Assert.Equal(["友", "客4"], FindGuests().Select(player => player.Name));
    }

    [Fact]
    public void Player_below_the_jumping_course_stays_on_the_ground()
    {
        var guest = Reconnect("客");
        guest.JoinScene();
        var place = new Vector3 { X = 58.6f, Z = 21.6f };
        guest.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = place } });
        test.Run(0.1);
        // Y was left out of the position and so is 0. The server must not lift the player onto the
        // course above them.
        Assert.Equal(0, FindGuests()[0].Position.Y);
    }

    [Theory]
    [InlineData("park", -9)]
    [InlineData("park", 3)]
    [InlineData("main", -9)]
    [InlineData("main", 3)]
    public void Guest_cannot_hide_below_or_above_other_players(string scene, float height)
    {
        var guest = Reconnect("客");
        guest.JoinScene(scene);
        var player = FindGuests()[0];
        // There's no ground in the places where the lamps stand.
        var lamps = player.Scene!.Map.Objects.Where(thing => thing.Name == "Lamp").Select(lamp => lamp.Transform.Position);
        // The default position adds the origin to the places of the lamps.
        foreach (var place in lamps.Append(default))
        {
            var position = new Vector3 { X = place.X, Y = height, Z = place.Z };
            guest.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = position } });
            test.Run(0.1);
            // Whether the guest claims to be nine units below or three above, the server keeps
            // them within half a unit of 0.
            Assert.InRange(player.Position.Y, -0.5f, 0.5f);
        }
    }

    [Fact]
    public void Ban_affects_the_address_from_which_a_guest_has_entered()
    {
        test.Connect(isOwn: false, "tunnel").LogIn("坏");
        Ban(FindUid("坏"));
        Reconnect("客");
        // The guest is already inside from "school", but through the banned tunnel even they are
        // refused.
        Assert.Equal("OBE-014", Enter("客", "tunnel"));
        Ban(FindUid("客"));
        // The attempt through the tunnel failed, so the ban of 客 must count against "school", and
        // a new name from there is refused.
        Assert.Equal("OBE-014", Enter("新"));
    }

    [Fact]
    public void Three_bans_remove_all_guests_from_an_address_even_if_the_banned_ones_have_moved()
    {
        for (var i = 0; i < 6; i++) Reconnect($"客{i}");
        for (var i = 0; i < 3; i++)
        {
            // These three were let in from "school" and then log in from elsewhere. Their bans
            // still count against "school", so the third one also removes the three who never
            // moved.
            test.Connect(isOwn: false, "elsewhere").LogIn($"客{i}");
            Ban(FindUid($"客{i}"));
        }
        Assert.Empty(FindGuests());
    }

    /// <summary>Logs in a guest, and returns the server's error code.</summary>
    private string Enter(string name, string address = "school") => test.Connect(isOwn: false, address).GetRequestError<SCLogin>(
        "gateway.connector.login", new CSLogin { Version = 25, Account = name, Password = "secret", NickName = name });

    private TestPlayer Reconnect(string name)
    {
        var player = test.Connect(isOwn: false, "school");
        player.LogIn(name);
        return player;
    }

    /// <summary>
    /// The list is a new one on each call, in the order of the park's players. Tests that use an
    /// index rely on that order being the one of arrival.
    /// </summary>
    private List<Player> FindGuests() => [.. test.Park.Players.Where(player => player.Name != "anna")];

    /// <summary>
    /// Both players have to be in the park, because FindUid looks only among those present.
    /// </summary>
    private void MakeFriends(TestPlayer player, string name, TestPlayer other, string otherName)
    {
        player.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = FindUid(otherName) });
        other.SendRequest<ImDone>("im.friend.answer", new ImAnswerFriend { Uid = FindUid(name), Accepts = true });
    }

    /// <summary>
    /// Fails if nobody or more than one player of that name is present. For those who are outside,
    /// tests ask Accounts.FindAccount instead.
    /// </summary>
    private long FindUid(string name) => test.Park.Players.Single(player => player.Name == name).Uid;

    /// <summary>Lets a player in by name, as the owner can do with everyone who is waiting.</summary>
    private void Admit(string name) => anna.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser
    {
        PlayerUid = test.Park.Accounts.FindAccount(name)!.Uid, Operate = CSBlockUser.Types.Operate.Remove
    });

    /// <summary>Returns the names of everyone who needs the owner's permission to enter, in the order of the owner's list.</summary>
    private List<string> GetWaitingNames() =>
    [
        .. anna.SendRequest<ImSessions>("im.session.list", new ImFetchSessions()).Sessions
            .Where(session => session.Outside != 0).Select(session => session.Name),
    ];

    /// <summary>
    /// The operation is left at its default, which blocks; Admit sends Remove to undo it. The uid
    /// may belong to somebody who isn't in the park.
    /// </summary>
    private void Ban(long uid) => anna.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = uid });
}
