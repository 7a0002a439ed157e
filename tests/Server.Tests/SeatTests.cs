/*
 * Checks, against an in-process server, who ends up sharing a lobby when players arrive, invite,
 * kick, block, watch, play and come back. A test first connects its players by letter and sets how
 * well they know each other, then drives them with small helpers that send client requests. Server
 * pushes fill two shared tables, the last lobby update and the notices of each player, and the
 * assertions read mostly from these. The server's clock advances through explicit runs, so a push
 * or a timed decision can be asserted once the test has run the server long enough.
 */
using DefProto;
using GameType = DefProto.HouseGame.Types.Type;
using Place = DefProto.SCHouseGuestAnswer.Types.Place;

namespace Server.Tests;

/// <summary>Tests which players share a lobby. Each letter stands for a player.</summary>
public sealed class SeatTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so the server and the tables
    /// below start empty in each one, and letters can be reused between tests.
    /// </summary>
    private readonly TestServer test = new(residents: 12);
    /// <summary>
    /// Filled by ConnectPlayers, which must run before any helper is given a letter. A player who
    /// logs in again on a second connection is not updated here, so such a test has to use the new
    /// connection directly.
    /// </summary>
    private readonly Dictionary<char, (TestPlayer Line, long Uid)> players = [];

    /// <summary>The last lobby update that each player has received.</summary>
    private readonly Dictionary<char, SCHouseGameUpdate> lobbies = [];

    /// <summary>
    /// The lists grow as pushes arrive and are not cleared, so a search covers everything a player
    /// was told since connecting.
    /// </summary>
    private readonly Dictionary<char, List<SCGameMsgPush>> notices = [];

    /// <summary>
    /// xUnit calls this after each test case, which shuts down that case's server.
    /// </summary>
    public void Dispose() => test.Dispose();

    /// <summary>
    /// The arrivals are mixed so that seating by order of arrival would give the wrong teams. With
    /// "acbd", A and C come first, yet the expected sides are "ab" and "cd". In the last case A
    /// also knows C, and B also knows C and D, but "ab" is listed first and so is the stronger
    /// relationship, which leaves C and D together.
    /// </summary>
    [Theory]
    [InlineData(GameType.Parkour, "ab", "", "ab")]
    [InlineData(GameType.Parkour, "acbd", "ab,cd", "ab cd")]
    [InlineData(GameType.Parkour, "acb", "ab", "ab c")]
    [InlineData(GameType.BridgeRace, "acbd", "ab,cd", "ab cd")]
    [InlineData(GameType.Billiards, "abcd", "ab,cd", "ab cd")]
    [InlineData(GameType.Billiards, "abcd", "ab,ac,bd,bc", "ab cd")]
    public void Players_who_know_each_other_play_on_the_same_side(GameType game, string arrivals, string pairs, string sides)
    {
        // The position in the pair list matters: the first pair becomes Invited, the later ones
        // Played.
        ConnectPlayers(arrivals, pairs);
        foreach (var one in arrivals)
        {
            EnterLobby(one, game);
            // The first arrival chooses two against two before anyone else enters, so that the
            // later players come to a lobby that already has this mode.
            if (game == GameType.Billiards && one == arrivals[0]) ChooseMode(one, HouseGame.Types.ModeType.Mt2V2);
        }
        // Slots map to sides differently per game. In the bridge race, slots 0 and 1 form one side
        // and 2 and 3 the other; elsewhere the even slots face the odd ones. Residents are left
        // out, and both the letters and the sides are sorted, so it does not matter which side a
        // pair gets.
        var seated = lobbies[arrivals[0]].Players.Where(seat => seat.IsAi == 0)
            .GroupBy(seat => game == GameType.BridgeRace ? seat.SlotId / 2 : seat.SlotId % 2, seat => seat.User.Nickname)
            .Select(side => string.Concat(side.Order())).Order();
        Assert.Equal(sides, string.Join(' ', seated));
    }

    /// <summary>
    /// Z, A, B and C fill the four seats, so D can be seated with the others only if Z's seat is
    /// not needed. D is still offered a free place, and the four friends end up in a lobby without
    /// Z.
    /// </summary>
    [Fact]
    public void Friends_move_to_a_new_lobby_when_a_stranger_has_a_seat_that_they_need()
    {
        ConnectPlayers("zabcd", "");
        foreach (var one in "za") EnterLobby(one, GameType.BombCat);
        foreach (var (inviter, invitee) in new[] { ('a', 'b'), ('b', 'c'), ('a', 'd') })
        {
            // Accepting only reports which place is offered. The invitee moves with the separate
            // request to enter, so the three steps have to come in this order.
            TryInvite(inviter, invitee);
            Assert.Equal(Place.Free, AcceptInvitation(invitee, inviter));
            EnterLobby(invitee, GameType.BombCat);
        }
        Assert.Equal(("abcd", "z"), (GetLobbyMembers('a'), GetLobbyMembers('z')));
        // Only player Z, who stays behind, is told why the others have left.
        Assert.Equal("z", string.Concat("abcdz".Where(one => HasReceivedNotice(one, "另开了一局"))));
    }

    /// <summary>Players A and W are friends, and W watches. The others are strangers, and V watches, too.</summary>
    [Fact]
    public void Watching_friend_comes_along_to_a_new_lobby_and_everyone_is_told_why()
    {
        ConnectPlayers("awvxc", "");
        SetRelationship("aw", Relationship.Friends);
        foreach (var one in "awvx")
        {
            EnterLobby(one, GameType.Gobang);
            // The request "house.game.exit" gives up the seat but leaves the player in the lobby
            // as a spectator, whereas "house.house.exit" leaves the lobby. W and V do so at once,
            // which frees a seat of this game for two for X.
            if (one is 'w' or 'v') players[one].Line.SendRequest<SCHouseGameExit>("house.game.exit", new CSHouseGameExit());
        }
        TryInvite('a', 'c');
        // Both seats are taken by A and X, but they are strangers, so C is offered a seat and not
        // a place to watch.
        Assert.Equal(Place.Free, AcceptInvitation('c', 'a'));
        EnterLobby('c', GameType.Gobang);
        // W and V have no seat and are therefore missing from the member lists. Their letters are
        // used to see which lobby they are watching: W has followed A, and V has remained with X.
        Assert.Equal(("ac", "x"), (GetLobbyMembers('w'), GetLobbyMembers('v')));
        Assert.Equal("aw", string.Concat("awvxc".Where(one => HasReceivedNotice(one, "c来了，你们换到了新的一桌"))));
        Assert.Equal("vx", string.Concat("awvxc".Where(one => HasReceivedNotice(one, "a和c另开了一局")).Order()));
    }

    /// <summary>Player A is a friend of both B and C, who are strangers to each other.</summary>
    [Theory]
    [InlineData(Relationship.Invited, false)]
    [InlineData(Relationship.Friends, true)]
    public void Players_stay_together_when_a_friend_of_both_comes_to_their_full_lobby(Relationship relationship, bool isInvited)
    {
        // The lobby for two is filled by B and C before A comes. Seating A with either of them
        // would leave the other alone, so A may at most watch, whether they come uninvited or
        // through B's invitation.
        ConnectPlayers("bca", "");
        foreach (var pair in new[] { "ab", "ac" }) SetRelationship(pair, relationship);
        foreach (var one in "bc") EnterLobby(one, GameType.Gobang);
        if (isInvited)
        {
            TryInvite('b', 'a');
            Assert.Equal(Place.Watch, AcceptInvitation('a', 'b'));
        }
        else EnterLobby('a', GameType.Gobang);
        Assert.Equal("bc", GetLobbyMembers('b'));
    }

    /// <summary>Player A opens the game while X is playing and Y is watching, and waits in another lobby.</summary>
    [Theory]
    [InlineData(GameType.BombCat, false, false, "ax")]
    [InlineData(GameType.BombCat, true, false, "a")]
    [InlineData(GameType.Billiards, false, false, "a")]
    [InlineData(GameType.Billiards, false, true, "ax")]
    public void Waiting_player_joins_returning_players_unless_this_costs_them_an_invited_resident_or_their_mode(
        GameType game, bool hasInvitedResident, bool areFriends, string expectedLobby)
    {
        // X's round is under way when A arrives, so A waits elsewhere until X and Y return. A
        // moves over in the plain case, but stays if this would lose an invited resident or, for a
        // stranger, the mode. With X as a friend, the last case shows that friendship outweighs
        // the mode.
        ConnectPlayers("xya", areFriends ? "xa" : "");
        foreach (var one in "xy")
        {
            EnterLobby(one, game);
            if (game == GameType.Billiards && one == 'x') ChooseMode(one, HouseGame.Types.ModeType.Mt2V2);
        }
        // Y gives up the seat before the round starts, so that X plays without Y and Y enters the
        // round as a spectator.
        players['y'].Line.SendRequest<SCHouseGameExit>("house.game.exit", new CSHouseGameExit());
        StartRound("x", spectators: "y");
        EnterLobby('a', game);
        if (hasInvitedResident)
        {
            // Ask all residents, because some of them are playing with X.
            var residents = test.Park.Get<Residents>().All;
            foreach (var resident in residents)
                players['a'].Line.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = resident.Uid });
            // The requests for friendship need some time to be answered before the residents can
            // be invited.
            test.Run(5);
            // The search stops at the first resident who accepts, so A has one invited resident
            // and not a whole lobby full of them.
            Assert.Contains(residents, resident => players['a'].Line.SendRequest<SCHouseGuestInvite>(
                "house.guest.invite", new CSHouseGuestInvite { PlayerUid = resident.Uid }).IsInvited);
        }
        foreach (var one in "xy") ReturnToLobby(one, game);
        // A is not moved at the moment of the return, so the server needs a few seconds before the
        // lobby is checked.
        test.Run(6);
        Assert.Equal(expectedLobby, GetLobbyMembers('a'));
        Assert.Equal(expectedLobby == "ax", HasReceivedNotice('a', "x那桌有空位，你们坐到了一起"));
    }

    /// <summary>
    /// The lobby for two is full in all three cases, so the cases also show which reason takes
    /// precedence: a running game or a block is named instead of the lack of seats.
    /// </summary>
    [Theory]
    [InlineData(false, false, "a那桌坐满了")]
    [InlineData(true, false, "a那桌已经开始了")]
    [InlineData(false, true, "x也在a那桌，你们俩不能坐在一起")]
    public void Player_is_told_why_they_cannot_join_a_friends_lobby(bool isPlaying, bool isBlocked, string reason)
    {
        ConnectPlayers("axb", "ab");
        // X blocks B, not A, so the obstacle is a third person in the friend's lobby.
        if (isBlocked) players['x'].Line.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = players['b'].Uid });
        foreach (var one in "ax") EnterLobby(one, GameType.Gobang);
        // Both are ready in each case, so the start request is the only difference between a full
        // lobby and a running game.
        foreach (var one in "xa") players[one].Line.SendRequest<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        if (isPlaying) players['a'].Line.SendRequest<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        EnterLobby('b', GameType.Gobang);
        Assert.Equal(("ax", "b"), (GetLobbyMembers('a'), GetLobbyMembers('b')));
        Assert.True(HasReceivedNotice('b', reason));
    }

    /// <param name="order">The order in which players A and B invite (capital letters), and players C and D accept (small letters).</param>
    [Theory]
    [InlineData("AcBd", false)]
    [InlineData("ABcd", true)]
    [InlineData("BAdc", true)]
    public void Players_from_one_lobby_each_play_with_the_friend_that_they_have_invited(string order, bool areFriends)
    {
        // When A and B are to be friends, theirs is the first and so the Invited pair. Otherwise C
        // and D take that rank, and A and B merely know each other from a game.
        ConnectPlayers("abcd", areFriends ? "ab" : "cd,ab");
        test.Run(60);
        foreach (var one in "ab") EnterLobby(one, GameType.Billiards);
        // Confirms the starting point: the inviters must share the lobby, or the final separation
        // would prove nothing.
        Assert.Equal("ab", GetLobbyMembers('a'));
        foreach (var one in order)
        {
            // The letters are shifted by two: A invites C, and B invites D. In reverse, C answers
            // A and D answers B. "AcBd" thus lets C move in before B invites, while "ABcd" has
            // both invitations open at once.
            if (char.IsUpper(one)) TryInvite(char.ToLower(one), (char)(char.ToLower(one) + 2));
            else
            {
                Assert.Equal(Place.Free, AcceptInvitation(one, (char)(one - 2)));
                EnterLobby(one, GameType.Billiards);
            }
        }
        Assert.Equal(("ac", "bd"), (GetLobbyMembers('a'), GetLobbyMembers('b')));
    }

    /// <summary>
    /// Unlike mere friends who invite different players, partners are not split up. C may therefore
    /// only watch, although D has been invited by B as well and both seats would be in demand.
    /// </summary>
    [Fact]
    public void Couple_in_a_lobby_for_two_stays_together_when_they_invite_others()
    {
        ConnectPlayers("abcd", "");
        SetRelationship("ab", Relationship.Partners);
        foreach (var one in "ab") EnterLobby(one, GameType.Billiards);
        TryInvite('a', 'c');
        TryInvite('b', 'd');
        Assert.Equal(Place.Watch, AcceptInvitation('c', 'a'));
        Assert.Equal("ab", GetLobbyMembers('b'));
    }

    /// <summary>
    /// By order of arrival, A, C, E and F would take the four seats, and B and D would be cut off
    /// from their partners. The expected result puts two whole couples together and leaves the
    /// third on its own, although A came first.
    /// </summary>
    [Fact]
    public void No_couple_is_separated_when_three_couples_enter_a_game_for_four()
    {
        ConnectPlayers("abcdef", "");
        foreach (var pair in new[] { "ab", "cd", "ef" }) SetRelationship(pair, Relationship.Partners);
        foreach (var one in "acefbd") EnterLobby(one, GameType.BombCat);
        Assert.Equal(("ab", "cdef"), (GetLobbyMembers('a'), GetLobbyMembers('c')));
    }

    /// <summary>Players A and D are a couple. Player G has invited D earlier.</summary>
    [Theory]
    [InlineData("xgad")]
    [InlineData("xgayd")]
    [InlineData("gadx")]
    public void Player_sits_with_their_partner_instead_of_an_earlier_inviter(string arrivals)
    {
        // G and D get the Invited relationship, which competes with the couple. In "xgad" A is
        // alone when D comes, in "xgayd" the stranger Y has come before D, and in "gadx" A sits
        // with G at first, so that D's arrival must separate those two.
        ConnectPlayers(arrivals, "gd");
        SetRelationship("ad", Relationship.Partners);
        foreach (var one in arrivals) EnterLobby(one, GameType.Gobang);
        Assert.Equal(("ad", "gx"), (GetLobbyMembers('a'), GetLobbyMembers('g')));
    }

    /// <summary>Players A and B are a couple, and player X is a stranger.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Couple_stays_together_when_switching_to_a_game_for_two(bool isOtherQuicker)
    {
        // X is either waiting in Gobang before the couple switches, or comes along from the shared
        // lobby and is quicker than B. Neither may cost B the one seat beside A.
        ConnectPlayers("xab", "");
        SetRelationship("ab", Relationship.Partners);
        EnterLobby('x', isOtherQuicker ? GameType.BombCat : GameType.Gobang);
        foreach (var one in "ab") EnterLobby(one, GameType.BombCat);
        // There is no separate invitation in this test: the change of game is what lets the others
        // answer A's call afterwards.
        players['a'].Line.SendRequest<SCHouseGameChange>("house.game.change", new CSHouseGameChange { NewGameId = (long)GameType.Gobang });
        EnterLobby('a', GameType.Gobang);
        test.Run(2);
        var called = isOtherQuicker ? "xb" : "b";
        // Everyone who was called accepts before anyone enters, so X, too, holds an acceptance
        // when B arrives. X enters first, and B must still get the seat.
        foreach (var one in called) Assert.Equal(Place.Free, AcceptInvitation(one, 'a'));
        foreach (var one in called) EnterLobby(one, GameType.Gobang);
        Assert.Equal("ab", GetLobbyMembers('a'));
    }

    [Fact]
    public void Only_one_player_changes_lobbies_when_two_accept_each_others_invitations()
    {
        ConnectPlayers("ab", "");
        EnterLobby('a', GameType.Gobang);
        EnterLobby('b', GameType.BombCat);
        TryInvite('a', 'b');
        TryInvite('b', 'a');
        // The tuple is evaluated from left to right, so A answers first and is on the way to B.
        // When B then accepts A's invitation, the answer is WithYou, which keeps the two from
        // swapping lobbies and missing each other.
        Assert.Equal((Place.Free, Place.WithYou), (AcceptInvitation('a', 'b'), AcceptInvitation('b', 'a')));
    }

    /// <summary>Two players accept invitations to a lobby in which only one seat is free.</summary>
    [Theory]
    [InlineData('y', "cxy", "ab")]
    [InlineData('a', "xy", "abc")]
    public void Invitees_sit_with_their_inviter_when_two_accept_at_once(char inviterOfC, string lobbyOfX, string lobbyOfA)
    {
        // X, Y and A leave one of four seats free. If Y has invited C, A and B have to go
        // elsewhere so that both pairs fit. If A has invited both guests, A takes them along and X
        // and Y remain.
        ConnectPlayers("xyabc", "");
        foreach (var one in "xya") EnterLobby(one, GameType.BombCat);
        foreach (var (caller, guest) in new[] { (inviterOfC, 'c'), ('a', 'b') })
        {
            TryInvite(caller, guest);
            // Both guests accept before either enters, so the second acceptance comes while the
            // first guest is still on the way.
            Assert.Equal(Place.Free, AcceptInvitation(guest, caller));
        }
        // B enters before C, the reverse of the order in which they accepted, so the result cannot
        // come from the first acceptance being served first.
        foreach (var one in "bc") EnterLobby(one, GameType.BombCat);
        Assert.Equal((lobbyOfX, lobbyOfA), (GetLobbyMembers('x'), GetLobbyMembers('a')));
    }

    /// <summary>
    /// Two friends fill the lobby for two, so C may only watch. In the game for four, X and Y are
    /// strangers to A, who can leave them behind, so C is offered a seat in spite of the full
    /// lobby.
    /// </summary>
    [Theory]
    [InlineData("ab", GameType.Gobang, Place.Watch)]
    [InlineData("xaby", GameType.BombCat, Place.Free)]
    public void Player_stays_with_their_friend_when_they_invite_another_to_a_full_lobby(string arrivals, GameType game, Place offeredPlace)
    {
        ConnectPlayers("xabcy", "ab");
        test.Run(60);
        foreach (var one in arrivals) EnterLobby(one, game);
        TryInvite('a', 'c');
        Assert.Equal(offeredPlace, AcceptInvitation('c', 'a'));
        // C has not entered, and X and Y may or may not be there, so the check looks just for the
        // two letters. They are adjacent because the members are sorted.
        Assert.Contains("ab", GetLobbyMembers('a'));
    }

    /// <summary>
    /// C and D accept Z's invitations but do not enter, so any claim they have to a seat rests on Z
    /// being in the lobby. After the kick, Z cannot invite F, and A can offer B a seat.
    /// </summary>
    [Fact]
    public void Kicked_player_cannot_reserve_seats_for_their_invitees()
    {
        ConnectPlayers("azbcdf", "");
        foreach (var one in "az") EnterLobby(one, GameType.BombCat);
        foreach (var one in "cd")
        {
            TryInvite('z', one);
            AcceptInvitation(one, 'z');
        }
        players['a'].Line.SendRequest<SCHouseGameKick>("house.game.kick", new CSHouseGameKick { PlayerUid = players['z'].Uid });
        Assert.False(TryInvite('z', 'f'));
        TryInvite('a', 'b');
        Assert.Equal(Place.Free, AcceptInvitation('b', 'a'));
    }

    [Fact]
    public void Player_joins_their_friend_when_they_ignore_a_strangers_invitation()
    {
        ConnectPlayers("xab", "ab,xb");
        // Strangers can be put in the same lobby, so X and A are kept apart to make B choose
        // between two lobbies. B knows A better than X, because "ab" is the first pair.
        test.Park.Invoke(() => test.Park.Get<Relationships>().KeepApart(players['x'].Uid, players['a'].Uid));
        foreach (var one in "xa") EnterLobby(one, GameType.BombCat);
        // The invitation must have gone out, or B would have nothing to ignore. B does not answer
        // it and simply opens the game.
        Assert.True(TryInvite('x', 'b'));
        EnterLobby('b', GameType.BombCat);
        Assert.Equal("ab", GetLobbyMembers('b'));
    }

    /// <summary>
    /// A and B are friends in both cases and fill the lobby. A stranger whom A once invited does
    /// not outrank B, but a partner does, and B then has to give way.
    /// </summary>
    [Theory]
    [InlineData(Relationship.Invited, "ab")]
    [InlineData(Relationship.Partners, "ax")]
    public void Friends_in_a_lobby_for_two_are_separated_only_when_the_partner_of_one_arrives(
        Relationship relationship, string expectedLobby)
    {
        ConnectPlayers("abx", "");
        SetRelationship("ab", Relationship.Friends);
        SetRelationship("ax", relationship);
        foreach (var one in "abx") EnterLobby(one, GameType.Gobang);
        Assert.Equal(expectedLobby, GetLobbyMembers('a'));
    }

    /// <summary>The two players know the arriving friend better than each other.</summary>
    [Fact]
    public void Two_players_stay_in_their_lobby_when_a_friend_of_both_arrives()
    {
        ConnectPlayers("abc", "");
        foreach (var pair in new[] { "ab", "ac" }) SetRelationship(pair, Relationship.Invited);
        SetRelationship("bc", Relationship.Played);
        // B and C sit down first, so A's arrival is the only thing that could separate them.
        foreach (var one in "bca") EnterLobby(one, GameType.Gobang);
        Assert.Equal("bc", GetLobbyMembers('b'));
    }

    /// <summary>
    /// The round together makes the difference. Strangers who have not played could be left behind
    /// for an invitee, but after the round E is offered only a place to watch.
    /// </summary>
    [Fact]
    public void Inviter_stays_with_the_players_of_their_last_round_when_the_lobby_is_full()
    {
        ConnectPlayers("abcde", "");
        foreach (var one in "abcd") EnterLobby(one, GameType.BombCat);
        PlayRound("abcd", GameType.BombCat);
        TryInvite('a', 'e');
        Assert.Equal(Place.Watch, AcceptInvitation('e', 'a'));
        Assert.Equal("abcd", GetLobbyMembers('a'));
    }

    /// <summary>
    /// B and C fill the lobby for two, so A waits in another. B answers A's invitation with a
    /// postponement, and returning from the round must not be taken as a late acceptance.
    /// </summary>
    [Fact]
    public void Player_stays_with_their_opponent_after_a_round_despite_a_postponed_invitation()
    {
        ConnectPlayers("bca", "");
        foreach (var one in "bca") EnterLobby(one, GameType.Gobang);
        TryInvite('a', 'b');
        PostponeInvitation('b', 'a');
        PlayRound("bc", GameType.Gobang);
        Assert.Equal("bc", GetLobbyMembers('b'));
    }

    [Fact]
    public void Next_round_does_not_wait_for_ever_for_a_friend_who_never_arrives_in_another_game()
    {
        ConnectPlayers("cab", "");
        SetRelationship("ac", Relationship.Friends);
        // C takes the seat beside A and leaves again, so that B can sit there while A still has a
        // friend who may come back.
        foreach (var one in "ca") EnterLobby(one, GameType.Gobang);
        players['c'].Line.SendRequest<SCHouseExit>("house.house.exit", new CSHouseExit { Force = true });
        EnterLobby('b', GameType.Gobang);
        StartRound("ab");
        Wait(10);
        // Who moves first is not known, so both players try twice per column. Whoever is out of
        // turn is refused, and so is a repeated square, which leaves one stone per player and
        // column. After columns 0 to 4, one of them has five in a row, which ends the round.
        for (var i = 0; i < 5; i++)
            foreach (var one in "abab") TryPlaceStone(one, i);
        test.Run(5);
        // C keeps entering Gobang and switching to another game, so C seems to be on the way again
        // and again. Each Wait(4) runs a full ten seconds, so the loop covers 70 seconds.
        for (var i = 0; i < 7; i++)
        {
            EnterLobby('c', GameType.Gobang);
            players['c'].Line.SendRequest<SCHouseGameChange>("house.game.change", new CSHouseGameChange { NewGameId = 10007 });
            Wait(4);
            if (i > 0) continue;
            // A and B ask for another round once, during C's first visit. The later passes merely
            // let time go by while C comes and goes.
            foreach (var one in "ab") players[one].Line.SendRequest<SCGobangAgain>("room.gobang.again", new CSGobangAgain { IsAgree = true });
        }
        // Column 9 was not used before, and a stone is accepted only from the player whose turn it
        // is. One accepted stone therefore proves that the next round is running.
        Assert.True(TryPlaceStone('a', 9) || TryPlaceStone('b', 9));

        // An empty error text means that the move was accepted. A plays in row 1 and B in row 2,
        // so the two do not take each other's squares.
        bool TryPlaceStone(char player, int x) => players[player].Line.GetRequestError<SCGobangPutPiece>("room.gobang.putPiece",
            new CSGobangPutPiece { Position = new() { X = x, Y = player == 'a' ? 1 : 2 } }).Length == 0;
    }

    /// <summary>Players see only the latest invitation from each friend, so the next round may not wait for an earlier one.</summary>
    [Fact]
    public void Invitation_to_the_park_replaces_the_same_players_invitation_to_a_lobby()
    {
        // The second invitation leads to the park scene and comes from the same player. It
        // displaces the one to the lobby, so accepting with A's uid finds the place gone.
        ConnectPlayers("ab", "");
        EnterLobby('a', GameType.Gobang);
        TryInvite('a', 'b');
        players['a'].Line.SendRequest<SCUserSceneInvite>("room.user.sceneinvite",
            new CSUserSceneInvite { InviteeUid = players['b'].Uid, Scene = new DefProto.Scene { SceneType = "park" } });
        Assert.Equal(Place.Gone, AcceptInvitation('b', 'a'));
    }

    [Fact]
    public void Match_ends_when_a_player_who_lost_the_connection_comes_back_only_to_the_lobby_and_leaves()
    {
        ConnectPlayers("ab", "");
        foreach (var one in "ab") EnterLobby(one, GameType.Billiards);
        StartRound("ab");
        // The connection is cut without a request to leave, so the match still counts B as a
        // player who may return.
        players['b'].Line.Link.Disconnect();
        test.Run(1);
        var line = test.Connect();
        line.LogIn("b");
        // B goes to the lobby and not into the running scene, and then leaves for good. That must
        // release A from the match within the ten seconds that follow.
        line.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = (long)GameType.Billiards });
        line.SendRequest<SCHouseExit>("house.house.exit", new CSHouseExit { Force = true });
        test.Run(10);
        Assert.NotEqual(HouseGame.Types.Phase.Gaming, lobbies['a'].GameData.Phase);
    }

    /// <summary>
    /// The waits lie on either side of the limit: after 10 seconds a stranger's invitation still
    /// brings B to A, and after 130 it does not. A friend's relationship leads B there even then. X
    /// sits beside A, so "ab" also means that X was left behind.
    /// </summary>
    [Theory]
    [InlineData(false, 10, "ab")]
    [InlineData(false, 130, "b")]
    [InlineData(true, 130, "ab")]
    public void Postponed_invitation_expires_after_two_minutes_unless_it_is_from_a_friend(
        bool areFriends, int seconds, string expectedLobby)
    {
        ConnectPlayers("axb", "");
        if (areFriends) SetRelationship("ab", Relationship.Friends);
        foreach (var one in "ax") EnterLobby(one, GameType.Gobang);
        TryInvite('a', 'b');
        PostponeInvitation('b', 'a');
        Wait(seconds);
        EnterLobby('b', GameType.Gobang);
        Assert.Equal(expectedLobby, GetLobbyMembers('b'));
    }

    /// <param name="inviteeOfB">Whom player B has invited. Player A is already there.</param>
    [Theory]
    [InlineData('c')]
    [InlineData('a')]
    public void Two_friends_stay_in_a_lobby_for_two_unless_they_are_waiting_for_different_players(char inviteeOfB)
    {
        // B's invitation goes either to C, whom A has invited as well, or to A, who is already
        // there. In both cases the friends are not waiting for different players, so they stay and
        // C may watch.
        ConnectPlayers("abc", "");
        SetRelationship("ab", Relationship.Friends);
        foreach (var one in "ab") EnterLobby(one, GameType.Gobang);
        TryInvite('a', 'c');
        TryInvite('b', inviteeOfB);
        Assert.Equal(Place.Watch, AcceptInvitation('c', 'a'));
        Assert.Equal("ab", GetLobbyMembers('a'));
    }

    /// <summary>
    /// Being a friend or having been invited outweighs the kick, so B returns to A. Having merely
    /// played together does not, and B is then kept out of the lobby.
    /// </summary>
    [Theory]
    [InlineData(Relationship.Friends, "abc")]
    [InlineData(Relationship.Invited, "abc")]
    [InlineData(Relationship.Played, "ac")]
    public void Kicked_player_returns_to_the_masters_lobby_only_as_a_friend_or_invitee(Relationship relationship, string expectedLobby)
    {
        ConnectPlayers("abc", "");
        SetRelationship("ab", relationship);
        foreach (var one in "abc") EnterLobby(one, GameType.BombCat);
        players['a'].Line.SendRequest<SCHouseGameKick>("house.game.kick", new CSHouseGameKick { PlayerUid = players['b'].Uid });
        players['b'].Line.SendRequest<SCHouseExit>("house.house.exit", new CSHouseExit());
        // B goes back to the park before opening the game again, so that the return is a new
        // arrival and not a leftover of the old visit.
        players['b'].Line.JoinScene();
        EnterLobby('b', GameType.BombCat);
        Assert.Equal(expectedLobby, GetLobbyMembers('a'));
    }

    [Fact]
    public void Kick_does_not_separate_a_player_from_their_friend()
    {
        ConnectPlayers("axb", "");
        SetRelationship("ab", Relationship.Friends);
        foreach (var one in "ax") EnterLobby(one, GameType.BombCat);
        players['a'].Line.SendRequest<SCHouseGameKick>("house.game.kick", new CSHouseGameKick { PlayerUid = players['x'].Uid });
        foreach (var one in "ax") players[one].Line.SendRequest<SCHouseExit>("house.house.exit", new CSHouseExit());
        // B opens a lobby, X joins it, and A comes last. A must accept X's company there, because
        // avoiding X would mean being without the friend B.
        foreach (var one in "bxa") EnterLobby(one, GameType.BombCat);
        Assert.Equal("abx", GetLobbyMembers('a'));
    }

    /// <summary>
    /// With "ab", A plays and B watches, and afterwards B still has no seat although no other
    /// player has taken it. With "abc", C takes the seat and leaves after the round, and this is
    /// what gives B a seat.
    /// </summary>
    [Theory]
    [InlineData("ab", "a")]
    [InlineData("abc", "ab")]
    public void Spectator_gets_a_seat_only_when_another_player_leaves(string arrivals, string expectedLobby)
    {
        ConnectPlayers(arrivals, "");
        foreach (var one in "ab") EnterLobby(one, GameType.Gobang);
        players['b'].Line.SendRequest<SCHouseGameExit>("house.game.exit", new CSHouseGameExit());
        if (arrivals == "abc") EnterLobby('c', GameType.Gobang);
        PlayRound(arrivals.Replace("b", ""), GameType.Gobang, spectators: "b");
        if (arrivals == "abc") players['c'].Line.SendRequest<SCHouseExit>("house.house.exit", new CSHouseExit());
        test.Run(1);
        Assert.Equal(expectedLobby, GetLobbyMembers('a'));
    }

    /// <summary>
    /// The start is written out because StartRound lets the seated players enter first. Here the
    /// spectator B must enter and leave while A and C are still missing, and the round must survive
    /// that.
    /// </summary>
    [Fact]
    public void Spectator_can_leave_before_the_players_have_arrived()
    {
        ConnectPlayers("abc", "");
        foreach (var one in "ab") EnterLobby(one, GameType.Gobang);
        players['b'].Line.SendRequest<SCHouseGameExit>("house.game.exit", new CSHouseGameExit());
        EnterLobby('c', GameType.Gobang);
        foreach (var one in "ac") players[one].Line.SendRequest<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        players['a'].Line.SendRequest<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        test.Run(0.1);
        EnterRound('b');
        players['b'].Line.SendRequest<SCGobangExit>("room.gobang.exit", new CSGobangExit());
        foreach (var one in "ac") EnterRound(one);
        test.Run(1);
        Assert.Equal("ac", GetLobbyMembers('a'));
    }

    [Theory]
    [InlineData("a", GameType.Gobang)]
    [InlineData("ad", GameType.BombCat)]
    public void Invited_friend_still_gets_a_seat_when_a_stranger_starts_the_game_without_them(string waitingFriends, GameType game)
    {
        // B is the only one who gets ready and starts after half a minute. A, and D if present,
        // are still waiting for C and must get a new lobby in which C's accepted seat exists.
        ConnectPlayers("abcd", "");
        SetRelationship("ad", Relationship.Friends);
        foreach (var one in waitingFriends + "b") EnterLobby(one, game);
        TryInvite('a', 'c');
        players['b'].Line.SendRequest<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        Wait(30);
        players['b'].Line.SendRequest<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        Assert.Equal(Place.Free, AcceptInvitation('c', 'a'));
        EnterLobby('c', game);
        Assert.Equal(string.Concat((waitingFriends + "c").Order()), GetLobbyMembers('a'));
        Assert.All(waitingFriends, one => Assert.True(HasReceivedNotice(one, "大家先开始了，你们换到了新的一桌等c")));
    }

    /// <summary>
    /// A starts without B and C, who watch. During the round A is the only member, and afterwards
    /// all three are members again. The second pass checks that the first has not cost B or C their
    /// seats for later.
    /// </summary>
    [Fact]
    public void Unready_players_do_not_get_each_others_seats_when_the_game_starts_without_them()
    {
        ConnectPlayers("abc", "");
        foreach (var one in "abc") EnterLobby(one, GameType.BombCat);
        for (var round = 0; round < 2; round++)
        {
            players['a'].Line.SendRequest<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
            Wait(30);
            StartRound("a", spectators: "bc");
            Assert.Equal("a", GetLobbyMembers('a'));
            foreach (var one in "abc") ReturnToLobby(one, GameType.BombCat);
            Assert.Equal("abc", GetLobbyMembers('a'));
        }
    }

    /// <param name="hasBegun">Whether the inviter has begun to play, instead of leaving.</param>
    [Theory]
    [InlineData(false, "a已经不在那里了，你先在这里玩一局吧")]
    [InlineData(true, "a那桌已经开始了，你先观战吧")]
    public void Invitee_is_told_when_the_inviter_has_left_or_begun_in_the_meantime(bool hasBegun, string reason)
    {
        // B must accept while A is still waiting, so that the promise of a free seat is already
        // made when A leaves or begins. B then enters and learns from the notice why things are
        // different.
        ConnectPlayers("abx", "");
        foreach (var one in "ax") EnterLobby(one, GameType.BombCat);
        TryInvite('a', 'b');
        Assert.Equal(Place.Free, AcceptInvitation('b', 'a'));
        if (hasBegun) StartRound("ax");
        else players['a'].Line.SendRequest<SCHouseExit>("house.house.exit", new CSHouseExit());
        EnterLobby('b', GameType.BombCat);
        // The spectator's notice concerns the running round, so B enters that as well before the
        // notices are checked.
        if (hasBegun) EnterRound('b');
        test.Run(3);
        Assert.True(HasReceivedNotice('b', reason));
    }

    /// <summary>
    /// B leaves the round and joins another scene, which shows that B is not on the way back. C can
    /// take the seat as soon as A has returned, without the wait that the next test needs.
    /// </summary>
    [Fact]
    public void No_seat_is_reserved_for_a_player_who_has_gone_to_their_dogs_home()
    {
        ConnectPlayers("abc", "");
        foreach (var one in "ab") EnterLobby(one, GameType.Gobang);
        StartRound("ab");
        players['b'].Line.SendRequest<SCHouseExit>("house.house.exit", new CSHouseExit { Force = true });
        players['b'].Line.JoinScene();
        players['b'].Line.SendRequest<SCRoomSceneJoin>("game.scene.join", new CSRoomSceneJoin { SceneType = "pet_home" });
        ReturnToLobby('a', GameType.Gobang);
        EnterLobby('c', GameType.Gobang);
        Assert.Equal("ac", GetLobbyMembers('a'));
    }

    /// <summary>
    /// B has left the round but has gone nowhere else, so the seat is kept for B at first. After 60
    /// seconds C, a stranger, gets it.
    /// </summary>
    [Fact]
    public void Seat_is_reserved_for_a_player_on_the_way_back_for_only_a_minute()
    {
        ConnectPlayers("abc", "");
        foreach (var one in "ab") EnterLobby(one, GameType.Gobang);
        StartRound("ab");
        players['b'].Line.SendRequest<SCHouseExit>("house.house.exit", new CSHouseExit { Force = true });
        ReturnToLobby('a', GameType.Gobang);
        Wait(60);
        EnterLobby('c', GameType.Gobang);
        Assert.Equal("ac", GetLobbyMembers('a'));
    }

    /// <summary>
    /// B has a seat and is merely late, while X has given theirs up. Both ask for the same scene
    /// after 40 seconds, and only X is refused.
    /// </summary>
    [Theory]
    [InlineData('b', false)]
    [InlineData('x', true)]
    public void Only_late_players_may_enter_a_race_that_has_begun(char late, bool isRefused)
    {
        ConnectPlayers("abx", "");
        foreach (var one in "abx") EnterLobby(one, GameType.Parkour);
        players['x'].Line.SendRequest<SCHouseGameExit>("house.game.exit", new CSHouseGameExit());
        foreach (var one in "ab") players[one].Line.SendRequest<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        players['a'].Line.SendRequest<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        test.Run(0.1);
        EnterRound('a');
        Wait(40);
        // The scene is taken from A's lobby update, so both cases request the very place in which
        // A is racing.
        var place = new CSRoomSceneJoin { SceneUid = lobbies['a'].GameData.SceneUid, SceneType = lobbies['a'].GameData.SceneType };
        Assert.Equal(isRefused, players[late].Line.GetRequestError<SCRoomSceneJoin>("game.scene.join", place) != "");
    }

    [Fact]
    public void Residents_in_a_race_are_moved_by_a_friend_even_if_a_stranger_sat_down_first()
    {
        // X connects from another address, which also makes the connection count as not one's own,
        // and A connects without one. X sits down first and starts the race, yet the residents'
        // host must be A.
        ConnectPlayers("x", "", address: "school");
        ConnectPlayers("a", "");
        // Recording begins before the race, so that the first updates are caught as well. The last
        // one is compared, after the host has been settled.
        var updates = players['a'].Line.RecordPushes<SCBridgeRaceUpdate>("room.bridgerace.update_push");
        foreach (var one in "xa")
        {
            EnterLobby(one, GameType.BridgeRace);
            players[one].Line.SendRequest<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        }
        players['x'].Line.SendRequest<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        test.Run(0.1);
        foreach (var one in "xa") EnterRound(one);
        test.Run(0.1);
        Assert.Equal(players['a'].Uid, updates[^1].HostPlayerUid);
    }

    /// <summary>
    /// X has no seat and gets the error code for a present to A. The player A may fail for another
    /// reason when giving B the same present, so the second check excludes that one code and does
    /// not demand success.
    /// </summary>
    [Fact]
    public void Unseen_spectator_cannot_give_presents()
    {
        ConnectPlayers("abx", "");
        foreach (var one in "axb") EnterLobby(one, GameType.BombCat);
        players['x'].Line.SendRequest<SCHouseGameExit>("house.game.exit", new CSHouseGameExit());
        StartRound("ab", spectators: "x");
        var present = new CSGoodsBuyAndUse { Id = 100001, Amount = 1, Type = DefProto.Type.Egift, TargetPlayerId = players['a'].Uid };
        Assert.Equal("OBE-103", players['x'].Line.GetRequestError<SCGoodsBuyAndUse>("room.goods.use", present));
        present.TargetPlayerId = players['b'].Uid;
        Assert.NotEqual("OBE-103", players['a'].Line.GetRequestError<SCGoodsBuyAndUse>("room.goods.use", present));
    }

    [Fact]
    public void Friend_joins_a_player_who_has_given_up_their_seat()
    {
        ConnectPlayers("ab", "");
        SetRelationship("ab", Relationship.Friends);
        EnterLobby('a', GameType.Gobang);
        players['a'].Line.SendRequest<SCHouseGameExit>("house.game.exit", new CSHouseGameExit());
        EnterLobby('b', GameType.Gobang);
        // A has no seat and so does not appear among the members. The lobbies are therefore
        // compared by their uid.
        Assert.Equal(lobbies['a'].GameData.HouseUid, lobbies['b'].GameData.HouseUid);
    }

    /// <summary>
    /// X is a friend of A but a stranger to B, and only watches. X's presence must not keep B from
    /// taking the free seat beside A.
    /// </summary>
    [Fact]
    public void Friend_joins_a_ranked_player_although_a_stranger_watches()
    {
        ConnectPlayers("axb", "");
        foreach (var pair in new[] { "ax", "ab" }) SetRelationship(pair, Relationship.Friends);
        foreach (var one in "ax") EnterLobby(one, GameType.Qualifying);
        players['x'].Line.SendRequest<SCHouseGameExit>("house.game.exit", new CSHouseGameExit());
        EnterLobby('b', GameType.Qualifying);
        Assert.Equal("ab", GetLobbyMembers('a'));
    }

    /// <param name="room">The host app's room in which guest X has opened their lobby.</param>
    [Theory]
    [InlineData("")]
    [InlineData("room")]
    public void Player_whose_inviter_has_left_joins_their_two_friends_in_another_lobby(string room)
    {
        ConnectPlayers("xabc", "");
        foreach (var pair in new[] { "xc", "ab", "ac", "bc" }) SetRelationship(pair, Relationship.Friends);
        // Sent directly because EnterLobby has no parameter for the room.
        players['x'].Line.SendRequest<SCHouseJoin>(
            "house.house.join", new CSHouseJoin { GameId = (long)GameType.Parkour, ChannelId = room });
        TryInvite('x', 'c');
        // The block keeps A out of X's lobby, so C has to choose between the inviter X and the
        // friends A and B.
        players['a'].Line.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = players['x'].Uid });
        foreach (var one in "abc") EnterLobby(one, GameType.Parkour);
        // C follows the invitation at first. This must hold, or the later move to A and B would
        // not be tested.
        Assert.Equal("cx", GetLobbyMembers('c'));
        players['x'].Line.SendRequest<SCHouseExit>("house.house.exit", new CSHouseExit { Force = true });
        // C is alone after X has left, and the server moves C to the friends by itself, without
        // another request from C.
        Wait(20);
        Assert.Equal("abc", GetLobbyMembers('a'));
    }

    /// <summary>Guest X opens a game, gives up their seat, and then does nothing, so that nobody sees them.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Unseen_guest_neither_separates_two_friends_nor_sets_their_level(bool hasPlayed)
    {
        ConnectPlayers("xab", "");
        // The saved level belongs to A, so the lobby shows level 12 only if A and not the unseen X
        // determines it.
        test.Park.Invoke(() => test.Park.Accounts.Save(players['a'].Uid, "level FindSomething", new { Level = 12 }));
        // FindSomething must come last, because the level is read after the loop from the most
        // recent lobby update.
        foreach (var game in new[] { GameType.Gobang, GameType.FindSomething })
        {
            EnterLobby('x', game);
            if (hasPlayed)
            {
                StartRound("x");
                players['x'].Line.JoinScene("pet_home");
            }
            players['x'].Line.SendRequest<SCHouseGameExit>("house.game.exit", new CSHouseGameExit());
            foreach (var one in "ab") EnterLobby(one, game);
            Assert.Equal("ab", GetLobbyMembers('a'));
        }
        Assert.Equal(12, lobbies['a'].GameData.FindsomethingParam.LevelId);
    }

    /// <summary>
    /// A was the first to enter and so the master. B returns a second earlier and is alone for that
    /// time, but nobody may be told who decides about the start, neither then nor in the seconds
    /// after A's return.
    /// </summary>
    [Fact]
    public void Master_is_not_announced_while_friends_return_one_after_the_other()
    {
        ConnectPlayers("ab", "");
        foreach (var one in "ab") EnterLobby(one, GameType.BombCat);
        StartRound("ab");
        foreach (var one in "ba")
        {
            ReturnToLobby(one, GameType.BombCat);
            test.Run(1);
        }
        test.Run(3);
        Assert.DoesNotContain("ab", one => HasReceivedNotice(one, "决定什么时候开始"));
    }

    /// <param name="isMaster">Whether the player who wants opponents is the lobby's master at first.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Only_the_masters_wish_for_opponents_counts(bool isMaster)
    {
        ConnectPlayers("abx", "");
        foreach (var one in isMaster ? "xab" : "abx") EnterLobby(one, GameType.BombCat);
        players['x'].Line.SendRequest<SCHouseChangeMatchMode>(
            "house.game.changeMatchMode", new CSHouseChangeMatchMode { Mode = CSHouseChangeMatchMode.Types.Mode.Match });
        foreach (var one in "abx") players[one].Line.SendRequest<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        if (isMaster)
        {
            players['x'].Line.SendRequest<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
            test.Run(0.1);
            Assert.Equal(HouseGame.Types.Phase.Matching, lobbies['a'].GameData.Phase);
            players['x'].Line.SendRequest<SCHouseExit>("house.house.exit", new CSHouseExit { Force = true });
            EnterLobby('x', GameType.BombCat);
            players['x'].Line.SendRequest<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        }
        players['a'].Line.SendRequest<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        Assert.Equal(HouseGame.Types.Phase.Gaming, lobbies['a'].GameData.Phase);
    }

    /// <summary>
    /// The two teams start separately and are matched into one lobby of four. After they all leave,
    /// E chooses the same mode, and a leftover team would show up beside E within the 20 seconds.
    /// </summary>
    [Fact]
    public void Nobody_remains_in_the_lobby_of_a_team_that_leaves_during_a_match()
    {
        ConnectPlayers("abcde", "");
        foreach (var team in new[] { "ab", "cd" })
        {
            foreach (var one in team) EnterLobby(one, GameType.Billiards);
            ChooseMode(team[0], HouseGame.Types.ModeType.Mt2V2FreeMatch);
            foreach (var one in team) players[one].Line.SendRequest<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
            players[team[0]].Line.SendRequest<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        }
        Wait(10);
        Assert.Equal("abcd", GetLobbyMembers('a'));
        foreach (var one in "abcd") EnterRound(one);
        test.Run(1);
        foreach (var one in "abcd") players[one].Line.SendRequest<SCHouseExit>("house.house.exit", new CSHouseExit { Force = true });
        EnterLobby('e', GameType.Billiards);
        ChooseMode('e', HouseGame.Types.ModeType.Mt2V2FreeMatch);
        Wait(20);
        Assert.Equal("e", GetLobbyMembers('e'));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Spectator_gets_the_seat_that_a_player_gives_up(bool isKicked)
    {
        ConnectPlayers("abc", "");
        foreach (var one in "ab") EnterLobby(one, GameType.Gobang);
        // The round together binds A and B, so C is offered a place to watch instead of B's seat.
        PlayRound("ab", GameType.Gobang);
        TryInvite('a', 'c');
        Assert.Equal(Place.Watch, AcceptInvitation('c', 'a'));
        // The second answer, with Watches set, accepts that place. Without it, C would have agreed
        // only to an invitation that has no seat to offer.
        players['c'].Line.SendRequest<SCHouseGuestAnswer>(
            "house.guest.answer", new CSHouseGuestAnswer { InviterUid = players['a'].Uid, IsAgree = true, Watches = true });
        EnterLobby('c', GameType.Gobang);
        Assert.Equal("ab", GetLobbyMembers('a'));
        if (isKicked)
            players['a'].Line.SendRequest<SCHouseGameKick>("house.game.kick", new CSHouseGameKick { PlayerUid = players['b'].Uid });
        else players['b'].Line.SendRequest<SCHouseGameExit>("house.game.exit", new CSHouseGameExit());
        // The seat passes to the spectator after some time and without a request from C.
        test.Run(10);
        Assert.Equal("ac", GetLobbyMembers('a'));
    }

    /// <summary>Connects some players to the park.</summary>
    /// <param name="acquaintedPairs">Pairs of players who know each other: the first from an invitation, the others from a game.</param>
    private void ConnectPlayers(string playerLetters, string acquaintedPairs, string? address = null)
    {
        foreach (var one in playerLetters)
        {
            // A connection without an address counts as one's own; one with an address does not.
            // The handlers are set before the login, so that no push is missed.
            var client = test.Connect(isOwn: address is null, address);
            client.Link.SetHandler<SCHouseGameUpdate>("house.game.update", update => lobbies[one] = update);
            notices[one] = client.RecordPushes<SCGameMsgPush>("game.msg.push");
            // The letter serves as the nickname, too, which is why member lists can be compared
            // with strings such as "ab".
            players[one] = (client, client.LogIn($"{one}").User.Uid);
            client.JoinScene();
        }
        // Relationships need the uids of both players, so they follow after all logins. "ab,cd"
        // makes A and B Invited and C and D Played, and an empty string yields no pair.
        foreach (var (number, pair) in acquaintedPairs.Split(',', StringSplitOptions.RemoveEmptyEntries).Index())
            SetRelationship(pair, number == 0 ? Relationship.Invited : Relationship.Played);
    }

    /// <summary>
    /// Sets the relationship in both directions: "ab" is handled as A to B and then as B to A. Both
    /// players must be connected.
    /// </summary>
    private void SetRelationship(string pair, Relationship relationship)
    {
        foreach (var (one, other) in new[] { (pair[0], pair[1]), (pair[1], pair[0]) })
        {
            var uid = players[other].Uid;
            // Friendship goes through the client's own request, sent by both sides. The park's own
            // objects are changed directly for the rest: partners by saving a couple entry for
            // each account, and the weaker ranks through the relationships.
            if (relationship == Relationship.Friends)
                players[one].Line.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
            else if (relationship != Relationship.Partners)
                test.Park.Invoke(() => test.Park.Get<Relationships>().StrengthenRelationship(players[one].Uid, uid, relationship));
            else test.Park.Invoke(
                () => test.Park.Accounts.Save(players[one].Uid, "couple", new DefProto.Player.Types.Couple { Uid = uid }));
        }
    }

    /// <summary>
    /// The short run lets the lobby update arrive, because tests often read the lobby straight
    /// afterwards.
    /// </summary>
    private void EnterLobby(char player, GameType game)
    {
        players[player].Line.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = (long)game });
        test.Run(0.1);
    }

    private void ChooseMode(char master, HouseGame.Types.ModeType mode) => players[master].Line.SendRequest<SCHouseGameChangeModel>(
        "house.game.changeModel", new CSHouseGameChangeModel { ModeType = mode });

    /// <summary>
    /// Returns whether the server let the invitation go out. Callers that only need the invitation
    /// ignore the result.
    /// </summary>
    private bool TryInvite(char inviter, char invitee) => players[inviter].Line.SendRequest<SCHouseGuestInvite>(
        "house.guest.invite", new CSHouseGuestInvite { PlayerUid = players[invitee].Uid }).IsInvited;

    /// <summary>
    /// Agrees to the invitation and returns the offered place without entering the lobby. The place
    /// is a snapshot: the inviter may leave or begin before the invitee enters.
    /// </summary>
    private Place AcceptInvitation(char invitee, char inviter) => players[invitee].Line.SendRequest<SCHouseGuestAnswer>(
        "house.guest.answer", new CSHouseGuestAnswer { InviterUid = players[inviter].Uid, IsAgree = true }).Place;

    /// <summary>
    /// The agreement is left unset and so is false, which the server treats as a postponed answer.
    /// </summary>
    private void PostponeInvitation(char invitee, char inviter) => players[invitee].Line.SendRequest<SCHouseGuestAnswer>(
        "house.guest.answer", new CSHouseGuestAnswer { InviterUid = players[inviter].Uid });

    /// <summary>Makes the players of a lobby play a round, after which they return one after the other.</summary>
    /// <param name="seatedPlayers">The players, beginning with the master of the lobby.</param>
    private void PlayRound(string seatedPlayers, GameType game, string spectators = "")
    {
        StartRound(seatedPlayers, spectators);
        // Returns follow the order of the letters, players first and spectators last, so the
        // master is the first one back. The round is not played to its end; everyone leaves it by
        // force.
        foreach (var one in seatedPlayers + spectators) ReturnToLobby(one, game);
    }

    /// <summary>
    /// The first letter must be the master, who sends the start, so the string may not be empty.
    /// Spectators do not report ready but enter the round after the players.
    /// </summary>
    private void StartRound(string seatedPlayers, string spectators = "")
    {
        foreach (var one in seatedPlayers) players[one].Line.SendRequest<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        players[seatedPlayers[0]].Line.SendRequest<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        // Entering needs the scene from the lobby update that follows the start, so the update has
        // to arrive first.
        test.Run(0.1);
        foreach (var one in seatedPlayers + spectators) EnterRound(one);
        test.Run(1);
    }

    /// <summary>
    /// Uses the scene from the player's own last lobby update. Before the start, or without any
    /// update, there is no round to enter.
    /// </summary>
    private void EnterRound(char player) => players[player].Line.SendRequest<SCRoomSceneJoin>("game.scene.join", new CSRoomSceneJoin
    {
        SceneUid = lobbies[player].GameData.SceneUid,
        SceneType = lobbies[player].GameData.SceneType,
    });

    /// <summary>
    /// The lobby is left by force and then entered like a new arrival, so the seat depends on what
    /// the server remembers of the player.
    /// </summary>
    private void ReturnToLobby(char player, GameType game)
    {
        players[player].Line.SendRequest<SCHouseExit>("house.house.exit", new CSHouseExit { Force = true });
        EnterLobby(player, game);
    }

    /// <summary>
    /// Time passes in steps of ten seconds and is rounded up: Wait(4) runs 10 seconds and Wait(130)
    /// runs 130. After each step, all connected letters send a ping, which a plain Run does not do.
    /// </summary>
    private void Wait(int seconds)
    {
        for (var left = seconds; left > 0; left -= 10)
        {
            test.Run(10);
            foreach (var (line, _) in players.Values) line.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
        }
    }

    /// <summary>
    /// Looks for part of the text, so a name or ending around it does not matter, and compares it
    /// exactly, without regard to the culture.
    /// </summary>
    private bool HasReceivedNotice(char player, string text) =>
        notices[player].Exists(word => word.Content.Contains(text, StringComparison.Ordinal));

    /// <summary>
    /// Reads the last update that this player has received, so it is only as fresh as the last run.
    /// Residents are left out, spectators are not listed, and the letters are sorted, so "ab" says
    /// nothing about seats or arrival.
    /// </summary>
    private string GetLobbyMembers(char player) =>
        string.Concat(lobbies[player].Players.Where(seat => seat.IsAi == 0).Select(seat => seat.User.Nickname).Order());
}
