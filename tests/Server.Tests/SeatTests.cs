using DefProto;
using GameType = DefProto.HouseGame.Types.Type;
using Place = DefProto.SCHouseGuestAnswer.Types.Place;

namespace Server.Tests;

/// <summary>Tests which players share a lobby. Each letter stands for a player.</summary>
public sealed class SeatTests : IDisposable
{
    private readonly TestServer test = new(residents: 12);
    private readonly Dictionary<char, (TestPlayer Line, long Uid)> players = [];

    /// <summary>The last update of their lobby that each player has received.</summary>
    private readonly Dictionary<char, SCHouseGameUpdate> lobbies = [];

    private readonly Dictionary<char, List<SCGameMsgPush>> news = [];

    public void Dispose() => test.Dispose();

    [Theory]
    [InlineData(GameType.Parkour, "ab", "", "ab")]
    [InlineData(GameType.Parkour, "acbd", "ab,cd", "ab cd")]
    [InlineData(GameType.Parkour, "acb", "ab", "ab c")]
    [InlineData(GameType.BridgeRace, "acbd", "ab,cd", "ab cd")]
    [InlineData(GameType.Billiards, "abcd", "ab,cd", "ab cd")]
    [InlineData(GameType.Billiards, "abcd", "ab,ac,bd,bc", "ab cd")]
    public void Those_who_belong_together_play_on_one_side(GameType game, string who, string ties, string sides)
    {
        Enter(who, ties);
        foreach (var one in who)
        {
            Sit(one, game);
            if (game == GameType.Billiards && one == who[0])
            {
                players[one].Line.Ask<SCHouseGameChangeModel>(
                    "house.game.changeModel", new CSHouseGameChangeModel { ModeType = HouseGame.Types.ModeType.Mt2V2 });
            }
        }
        var seated = lobbies[who[0]].Players.Where(seat => seat.IsAi == 0)
            .GroupBy(seat => game == GameType.BridgeRace ? seat.SlotId / 2 : seat.SlotId % 2, seat => seat.User.Nickname)
            .Select(side => string.Concat(side.Order())).Order();
        Assert.Equal(sides, string.Join(' ', seated));
    }

    [Fact]
    public void Friends_for_whom_a_table_is_too_small_leave_it_to_the_stranger()
    {
        Enter("zabcd", "");
        foreach (var one in "za") Sit(one, GameType.BombCat);
        foreach (var (host, guest) in new[] { ('a', 'b'), ('b', 'c'), ('a', 'd') })
        {
            Call(host, guest);
            Assert.Equal(Place.Free, Agree(guest, host));
            Sit(guest, GameType.BombCat);
        }
        Assert.Equal(("abcd", "z"), (Table('a'), Table('z')));
        // Only the stranger, who stays behind, is told why the others have left.
        Assert.Equal("z", string.Concat("abcdz".Where(one => Reads(one, "另开了一局"))));
    }

    [Theory]
    [InlineData(false, "a那桌坐满了")]
    [InlineData(true, "a那桌已经开始了")]
    public void Who_finds_no_place_beside_a_friend_reads_why(bool plays, string why)
    {
        Enter("axb", "ab");
        foreach (var one in "ax") Sit(one, GameType.Gobang);
        foreach (var one in "xa") players[one].Line.Ask<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        if (plays) players['a'].Line.Ask<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        Sit('b', GameType.Gobang);
        Assert.Equal(("ax", "b"), (Table('a'), Table('b')));
        Assert.True(Reads('b', why));
    }

    /// <summary>
    /// In the order of events, a capital letter is a player who invites a friend, and a small letter is a friend who accepts.
    /// </summary>
    [Theory]
    [InlineData("AcBd", false)]
    [InlineData("ABcd", true)]
    [InlineData("BAdc", true)]
    public void Two_who_were_put_together_play_with_whom_they_have_called(string order, bool areFriends)
    {
        Enter("abcd", areFriends ? "ab" : "cd,ab");
        test.Run(60);
        foreach (var one in "ab") Sit(one, GameType.Billiards);
        Assert.Equal("ab", Table('a'));
        foreach (var one in order)
        {
            if (char.IsUpper(one)) Call(char.ToLower(one), (char)(char.ToLower(one) + 2));
            else
            {
                Assert.Equal(Place.Free, Agree(one, (char)(one - 2)));
                Sit(one, GameType.Billiards);
            }
        }
        Assert.Equal(("ac", "bd"), (Table('a'), Table('b')));
    }

    [Fact]
    public void A_couple_at_a_table_for_two_stays_there_whomever_they_call()
    {
        Enter("abcd", "");
        Join("ab", Relationship.Partners);
        foreach (var one in "ab") Sit(one, GameType.Billiards);
        Call('a', 'c');
        Call('b', 'd');
        Assert.Equal(Place.Watch, Agree('c', 'a'));
        Assert.Equal("ab", Table('b'));
    }

    [Fact]
    public void Three_couples_who_come_at_once_to_a_game_for_four_are_not_torn()
    {
        Enter("abcdef", "");
        foreach (var pair in new[] { "ab", "cd", "ef" }) Join(pair, Relationship.Partners);
        foreach (var one in "acefbd") Sit(one, GameType.BombCat);
        Assert.Equal(("ab", "cdef"), (Table('a'), Table('c')));
    }

    /// <summary>G has invited D before, and sits with X, a stranger, or with A, who is D's partner.</summary>
    [Theory]
    [InlineData("xgad")]
    [InlineData("xgayd")]
    [InlineData("gadx")]
    public void Who_comes_to_their_partner_tears_nobody_else_away(string who)
    {
        Enter(who, "gd");
        Join("ad", Relationship.Partners);
        foreach (var one in who) Sit(one, GameType.Gobang);
        Assert.Equal(("ad", "gx"), (Table('a'), Table('g')));
    }

    /// <summary>A and B are a couple. X either waits in the lobby of the next game, or follows A there before B does.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_couple_that_goes_on_to_a_game_for_two_plays_it_together(bool isOtherQuicker)
    {
        Enter("xab", "");
        Join("ab", Relationship.Partners);
        Sit('x', isOtherQuicker ? GameType.BombCat : GameType.Gobang);
        foreach (var one in "ab") Sit(one, GameType.BombCat);
        players['a'].Line.Ask<SCHouseGameChange>("house.game.change", new CSHouseGameChange { NewGameId = (long)GameType.Gobang });
        Sit('a', GameType.Gobang);
        test.Run(2);
        var called = isOtherQuicker ? "xb" : "b";
        foreach (var one in called) Assert.Equal(Place.Free, Agree(one, 'a'));
        foreach (var one in called) Sit(one, GameType.Gobang);
        Assert.Equal("ab", Table('a'));
    }

    [Fact]
    public void Of_two_who_follow_each_other_at_once_one_stays()
    {
        Enter("ab", "");
        Sit('a', GameType.Gobang);
        Sit('b', GameType.BombCat);
        Call('a', 'b');
        Call('b', 'a');
        Assert.Equal((Place.Free, Place.WithYou), (Agree('a', 'b'), Agree('b', 'a')));
    }

    /// <summary>
    /// The lobby has one seat left, but two invitees have accepted. A and their invitees therefore move to a lobby of their own.
    /// </summary>
    [Theory]
    [InlineData('y', "cxy", "ab")]
    [InlineData('a', "xy", "abc")]
    public void Two_who_follow_a_call_at_once_both_sit_beside_who_has_called(char host, string table, string other)
    {
        Enter("xyabc", "");
        foreach (var one in "xya") Sit(one, GameType.BombCat);
        foreach (var (caller, guest) in new[] { (host, 'c'), ('a', 'b') })
        {
            Call(caller, guest);
            Assert.Equal(Place.Free, Agree(guest, caller));
        }
        foreach (var one in "bc") Sit(one, GameType.BombCat);
        Assert.Equal((table, other), (Table('x'), Table('a')));
    }

    /// <summary>A and B are friends, and A invites C although their lobby is full.</summary>
    [Theory]
    [InlineData("ab", GameType.Gobang, Place.Watch)]
    [InlineData("xaby", GameType.BombCat, Place.Free)]
    public void Who_calls_another_friend_to_a_full_table_does_not_leave_the_one_beside_them(string table, GameType game, Place place)
    {
        Enter("xabcy", "ab");
        test.Run(60);
        foreach (var one in table) Sit(one, game);
        Call('a', 'c');
        Assert.Equal(place, Agree('c', 'a'));
        Assert.Contains("ab", Table('a'));
    }

    /// <summary>Z has invited other players before being kicked, and tries to invite one afterwards.</summary>
    [Fact]
    public void Who_is_sent_off_keeps_no_seats_for_others()
    {
        Enter("azbcdf", "");
        foreach (var one in "az") Sit(one, GameType.BombCat);
        foreach (var one in "cd")
        {
            Call('z', one);
            Agree(one, 'z');
        }
        players['a'].Line.Ask<SCHouseGameKick>("house.game.kick", new CSHouseGameKick { PlayerUid = players['z'].Uid });
        Assert.False(Call('z', 'f'));
        Call('a', 'b');
        Assert.Equal(Place.Free, Agree('b', 'a'));
    }

    /// <summary>Playing with someone just once must not be enough to draw them away from their friends.</summary>
    [Fact]
    public void Who_answers_no_call_of_a_stranger_comes_to_their_friend()
    {
        Enter("xab", "ab,xb");
        test.Park.Invoke(() => test.Park.Get<Relationships>().KeepApart(players['x'].Uid, players['a'].Uid));
        foreach (var one in "xa") Sit(one, GameType.BombCat);
        Assert.True(Call('x', 'b'));
        Sit('b', GameType.BombCat);
        Assert.Equal("ab", Table('b'));
    }

    /// <summary>A friend gives way only to the player's partner.</summary>
    [Theory]
    [InlineData(Relationship.Invited, "ab")]
    [InlineData(Relationship.Partners, "ax")]
    public void Friends_at_a_table_for_two_are_not_torn_by_who_has_called_one_of_them_before(Relationship relationship, string table)
    {
        Enter("abx", "");
        Join("ab", Relationship.Friends);
        Join("ax", relationship);
        foreach (var one in "abx") Sit(one, GameType.Gobang);
        Assert.Equal(table, Table('a'));
    }

    /// <summary>A has invited both B and C before, but B and C have only played together.</summary>
    [Fact]
    public void Two_players_stay_at_their_table_when_a_friend_of_both_opens_the_game()
    {
        Enter("abc", "");
        foreach (var pair in new[] { "ab", "ac" }) Join(pair, Relationship.Invited);
        Join("bc", Relationship.Played);
        foreach (var one in "bca") Sit(one, GameType.Gobang);
        Assert.Equal("bc", Table('b'));
    }

    [Fact]
    public void Inviter_stays_with_those_they_have_played_with_when_the_table_is_full()
    {
        Enter("abcde", "");
        foreach (var one in "abcd") Sit(one, GameType.BombCat);
        Play("abcd", GameType.BombCat);
        Call('a', 'e');
        Assert.Equal(Place.Watch, Agree('e', 'a'));
        Assert.Equal("abcd", Table('a'));
    }

    /// <summary>B has answered "wait a moment" to A, who sits in another lobby.</summary>
    [Fact]
    public void Invitee_who_comes_back_from_a_round_stays_with_the_player_of_that_round()
    {
        Enter("bca", "");
        foreach (var one in "bca") Sit(one, GameType.Gobang);
        Call('a', 'b');
        PutOff('b', 'a');
        Play("bc", GameType.Gobang);
        Assert.Equal("bc", Table('b'));
    }

    [Theory]
    [InlineData(false, 10, "ab")]
    [InlineData(false, 130, "b")]
    [InlineData(true, 130, "ab")]
    public void Invitation_that_was_put_off_ends_after_two_minutes_unless_a_friend_has_sent_it(bool areFriends, int seconds, string table)
    {
        Enter("axb", "");
        if (areFriends) Join("ab", Relationship.Friends);
        foreach (var one in "ax") Sit(one, GameType.Gobang);
        Call('a', 'b');
        PutOff('b', 'a');
        Wait(seconds);
        Sit('b', GameType.Gobang);
        Assert.Equal(table, Table('b'));
    }

    [Fact]
    public void Two_friends_stay_at_a_table_for_two_when_both_have_invited_the_same_friend()
    {
        Enter("abc", "");
        Join("ab", Relationship.Friends);
        foreach (var one in "ab") Sit(one, GameType.Gobang);
        foreach (var one in "ab") Call(one, 'c');
        Assert.Equal(Place.Watch, Agree('c', 'a'));
        Assert.Equal("ab", Table('a'));
    }

    /// <summary>A is the master of the lobby, and kicks B.</summary>
    [Theory]
    [InlineData(Relationship.Friends, "abc")]
    [InlineData(Relationship.Invited, "abc")]
    [InlineData(Relationship.Played, "ac")]
    public void Player_who_was_kicked_meets_the_master_again_only_as_a_friend_or_invitee(Relationship relationship, string table)
    {
        Enter("abc", "");
        Join("ab", relationship);
        foreach (var one in "abc") Sit(one, GameType.BombCat);
        players['a'].Line.Ask<SCHouseGameKick>("house.game.kick", new CSHouseGameKick { PlayerUid = players['b'].Uid });
        players['b'].Line.Ask<SCHouseExit>("house.house.exit", new CSHouseExit());
        players['b'].Line.Join();
        Sit('b', GameType.BombCat);
        Assert.Equal(table, Table('a'));
    }

    /// <summary>B gives up their seat and watches the round. In the second case, C takes the seat, but leaves after the round.</summary>
    [Theory]
    [InlineData("ab", "a")]
    [InlineData("abc", "ab")]
    public void Spectator_gets_a_seat_after_a_round_only_if_they_have_made_room_for_a_player(string who, string table)
    {
        Enter(who, "");
        foreach (var one in "ab") Sit(one, GameType.Gobang);
        players['b'].Line.Ask<SCHouseGameExit>("house.game.exit", new CSHouseGameExit());
        if (who == "abc") Sit('c', GameType.Gobang);
        Play(who.Replace("b", ""), GameType.Gobang, watchers: "b");
        if (who == "abc") players['c'].Line.Ask<SCHouseExit>("house.house.exit", new CSHouseExit());
        test.Run(1);
        Assert.Equal(table, Table('a'));
    }

    /// <summary>A waits for C. B, a stranger, has been ready for half a minute, and starts the game without waiting any longer.</summary>
    [Fact]
    public void Player_who_waits_for_a_friend_keeps_a_seat_when_a_stranger_begins_without_them()
    {
        Enter("abc", "");
        foreach (var one in "ab") Sit(one, GameType.Gobang);
        Call('a', 'c');
        players['b'].Line.Ask<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        Wait(30);
        players['b'].Line.Ask<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        Assert.Equal(Place.Free, Agree('c', 'a'));
        Sit('c', GameType.Gobang);
        Assert.Equal("ac", Table('a'));
    }

    /// <summary>C enters a full lobby for two as a spectator, and then B loses their seat.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Spectator_gets_the_seat_that_a_player_gives_up(bool isKicked)
    {
        Enter("abc", "");
        foreach (var one in "ab") Sit(one, GameType.Gobang);
        Play("ab", GameType.Gobang);
        Call('a', 'c');
        Assert.Equal(Place.Watch, Agree('c', 'a'));
        players['c'].Line.Ask<SCHouseGuestAnswer>(
            "house.guest.answer", new CSHouseGuestAnswer { InviterUid = players['a'].Uid, IsAgree = true, Watches = true });
        Sit('c', GameType.Gobang);
        Assert.Equal("ab", Table('a'));
        if (isKicked) players['a'].Line.Ask<SCHouseGameKick>("house.game.kick", new CSHouseGameKick { PlayerUid = players['b'].Uid });
        else players['b'].Line.Ask<SCHouseGameExit>("house.game.exit", new CSHouseGameExit());
        test.Run(10);
        Assert.Equal("ac", Table('a'));
    }

    /// <summary>Connects some players to the park.</summary>
    /// <param name="ties">Pairs of players who know each other. The first pair is the closest.</param>
    private void Enter(string who, string ties)
    {
        foreach (var one in who)
        {
            var line = test.Connect();
            line.Link.On<SCHouseGameUpdate>("house.game.update", update => lobbies[one] = update);
            news[one] = line.Hear<SCGameMsgPush>("game.msg.push");
            players[one] = (line, line.Enter($"{one}").User.Uid);
            line.Join();
        }
        foreach (var (number, pair) in ties.Split(',', StringSplitOptions.RemoveEmptyEntries).Index())
            Join(pair, number == 0 ? Relationship.Invited : Relationship.Played);
    }

    private void Join(string pair, Relationship relationship)
    {
        foreach (var (one, other) in new[] { (pair[0], pair[1]), (pair[1], pair[0]) })
        {
            var uid = players[other].Uid;
            if (relationship == Relationship.Friends) players[one].Line.Ask<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
            else if (relationship != Relationship.Partners)
                test.Park.Invoke(() => test.Park.Get<Relationships>().Strengthen(players[one].Uid, uid, relationship));
            else test.Park.Invoke(
                () => test.Park.Accounts.Save(players[one].Uid, "couple", new DefProto.Player.Types.Couple { Uid = uid }));
        }
    }

    private void Sit(char one, GameType game)
    {
        players[one].Line.Ask<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = (long)game });
        test.Run(0.1);
    }

    private bool Call(char host, char guest) => players[host].Line.Ask<SCHouseGuestInvite>(
        "house.guest.invite", new CSHouseGuestInvite { PlayerUid = players[guest].Uid }).IsInvited;

    private Place Agree(char guest, char host) => players[guest].Line.Ask<SCHouseGuestAnswer>(
        "house.guest.answer", new CSHouseGuestAnswer { InviterUid = players[host].Uid, IsAgree = true }).Place;

    private void PutOff(char guest, char host) => players[guest].Line.Ask<SCHouseGuestAnswer>(
        "house.guest.answer", new CSHouseGuestAnswer { InviterUid = players[host].Uid });

    /// <summary>Has the players of a lobby play a round and return to the lobby one after the other.</summary>
    /// <param name="who">The players, beginning with the master of the lobby.</param>
    private void Play(string who, GameType game, string watchers = "")
    {
        foreach (var one in who) players[one].Line.Ask<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        players[who[0]].Line.Ask<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        var round = lobbies[who[0]].GameData;
        foreach (var one in who + watchers)
            players[one].Line.Ask<SCRoomSceneJoin>(
                "game.scene.join", new CSRoomSceneJoin { SceneUid = round.SceneUid, SceneType = round.SceneType });
        test.Run(1);
        foreach (var one in who + watchers)
        {
            players[one].Line.Ask<SCHouseExit>("house.house.exit", new CSHouseExit { Force = true });
            Sit(one, game);
        }
    }

    private void Wait(int seconds)
    {
        for (var left = seconds; left > 0; left -= 10)
        {
            test.Run(10);
            foreach (var (line, _) in players.Values) line.Ask<SCPing>("gateway.connector.ping", new CSPing());
        }
    }

    private bool Reads(char one, string text) => news[one].Exists(word => word.Content.Contains(text, StringComparison.Ordinal));

    private string Table(char one) =>
        string.Concat(lobbies[one].Players.Where(seat => seat.IsAi == 0).Select(seat => seat.User.Nickname).Order());
}
