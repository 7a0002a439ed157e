/*
 * Checks the lobby in which players gather before a mini game: how long they wait, who is master,
 * who gets a seat and how invitations work. Each test builds its own TestPark, joins clients to it
 * and moves the simulated time forward with Run, Wait or RunUntil. Code that uses client
 * singletons such as FormTeamDataManager.Instance goes through player.Do, so that it acts for that
 * player. EnterLobby brings a player to a seat, and GetSeats and FindLobbyPanel then read the
 * lobby as that player's client knows it.
 */
using Client.Tests.Social;

namespace Client.Tests.MiniGames;

/// <summary>Tests how long players in a lobby wait for each other.</summary>
public sealed class WaitingTests
{
    /// <summary>The master keeps changing seats instead of starting the game.</summary>
    /// <param name="isReady">Whether the master has pressed the ready button.</param>
    [Theory]
    [InlineData(SubGameType.Gobang, false)]
    [InlineData(SubGameType.BombCat, true)]
    public void Ready_player_can_start_without_the_master_after_half_a_minute(SubGameType game, bool isReady)
    {
        using var park = new TestPark(residents: 12);
        // Ben's connection is slow, so what he sees of the lobby lags behind Anna's actions.
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.4));
        foreach (var player in new[] { anna, ben }) EnterLobby(park, player, game);
        ben.Press("准备");
        if (isReady) anna.Press("准备");
        // The 26 rounds and the Run(3) below add up to 29 seconds. During the rounds Ben's button
        // for going on must stay hidden; after them he can press it.
        for (var second = 0; second < 26; second++)
        {
            park.Run(1);
            // The remainder alternates between 0 and 1, so Anna moves in every round. These moves
            // must not start Ben's wait anew, or the button would still be missing when he presses
            // it.
            anna.Do(() => GameService.Instance.OnCSHouseGameJoin(second % 2));
            Assert.False(FindLobbyPanel(ben).goOn.IsActiveInTree);
        }
        park.Run(3);
        ben.Press("不等了");
        park.RunUntil(() => ben.Do(TestPark.IsInMiniGame) && anna.Do(TestPark.IsInMiniGame));
        // Both players reach the game, but Anna belongs to the team only if she was ready.
        // Otherwise she watches this round, and a text tells her so.
        Assert.Equal(isReady, anna.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
        if (!isReady) park.RunUntil(() => anna.ReadTexts().Contains("大家等了你一会儿，这一局你先观战吧"));
        // Ben returns to the lobby first. The check below therefore shows that Anna is master
        // again although she comes back second.
        foreach (var player in new[] { ben, anna })
        {
            player.Do(App.ForceQuitSubGame);
            park.WaitForLobby(player);
            park.Run(1);
        }
        Assert.True(anna.Do(() => FormTeamDataManager.Instance is { SelfIsInTeam: true, SelfIsMaster: true }));
        // Residents can fill seats too, so only seats with IsAi == 0 are counted.
        Assert.Equal(2, GetSeats(ben).Count(seat => seat.IsAi == 0));
    }

    /// <summary>A late message from the old lobby must not prevent the invitation from appearing.</summary>
    [Fact]
    public void Player_who_has_left_a_running_game_can_be_invited_to_another_game()
    {
        // Anna's delay lets messages from the lobby she has left reach her after she is back in
        // the park.
        using var park = new TestPark(residents: 6);
        var (anna, ben) = (park.Join("anna", delay: 0.4), park.Join("ben"));
        park.Play(SubGameType.FishIO, anna, ben);
        anna.Do(SubGameNavigation.ReturnToPark);
        // Anna needs a figure in the park again before Ben invites her, otherwise the test would
        // cover an invitation during loading.
        park.RunUntil(() => anna.Self is not null);
        EnterLobby(park, ben, SubGameType.Tank);
        ben.Do(() => GameService.Instance.InviteToLobby(anna.Uid, _ => { }));
        park.Run(4);
        // This press is the check: it needs the button of the invitation on Anna's screen.
        anna.Press("立即前往");
    }

    [Fact]
    public void Master_who_waits_for_invited_friends_can_still_start_the_game()
    {
        using var park = new TestPark(residents: 12);
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        EnterLobby(park, anna, SubGameType.BombCat);
        anna.Press("准备");
        foreach (var friend in new[] { ben, carl }) anna.Do(() => GameService.Instance.InviteToLobby(friend.Uid, _ => { }));
        // The friends leave their invitations unanswered for far longer than the half minute after
        // which ready players can go on without a master.
        park.Wait(100);
        foreach (var friend in new[] { ben, carl })
        {
            friend.AnswerQuestion("立即前往");
            park.RunUntil(() => GetSeats(anna).Any(seat => seat.User.Uid == friend.Uid));
            friend.Press("准备");
            // These seconds give a wrong change of master, or a wrongly shown button, time to
            // appear before the checks.
            park.Run(5);
            Assert.True(anna.Do(() => FormTeamDataManager.Instance.SelfIsMaster));
            Assert.False(FindLobbyPanel(friend).goOn.IsActiveInTree);
        }
        anna.Press("开始游戏");
        park.RunUntil(() => new[] { anna, ben, carl }.All(player => player.Do(TestPark.IsInMiniGame)));
    }

    [Fact]
    public void Players_keep_their_seats_when_all_connections_are_interrupted()
    {
        using var park = new TestPark(residents: 12);
        // ToList is essential. Without it, each loop over friends would run the query again and
        // join three more players.
        var friends = new[] { 0.05, 0.2, 0.4 }.Select((delay, number) => park.Join($"friend{number}", delay)).ToList();
        foreach (var player in friends) EnterLobby(park, player, SubGameType.BombCat);
        friends[0].Press("准备");
        foreach (var player in friends) player.Connection!.Interrupt(25);
        // The connections are still interrupted here, so these presses can reach the server only
        // after the interruption of 25 seconds. Waiting for 35 leaves about ten seconds to
        // reconnect.
        foreach (var player in friends.Skip(1)) player.Press("准备");
        park.Wait(35);
        var ready = GetSeats(friends[1]).Where(seat => seat is { IsAi: 0, IsReady: true });
        // The sequences are compared in order, so the friends must be ready and also still sit in
        // the order in which they entered.
        Assert.Equal(friends.Select(player => player.Uid), ready.Select(seat => seat.User.Uid));
        Assert.True(friends[0].Do(() => FormTeamDataManager.Instance.SelfIsMaster));
    }

    [Fact]
    public void Player_is_told_when_they_become_the_master_or_get_no_seat()
    {
        using var park = new TestPark();
        List<ParkPlayer> players = [park.Join("anna"), park.Join("ben"), park.Join("carl")];
        foreach (var player in players) EnterLobby(park, player, SubGameType.BombCat);
        // The first player leaves for Gobang (五子棋), which makes the second player master of the
        // old lobby.
        players[0].Press("换个游戏");
        players[0].Press("五子棋");
        park.RunUntil(() => players[1].ReadTexts().Contains("现在由你来决定什么时候开始"));
        // The friends follow one after the other. The first of them takes the second of Gobang's
        // two seats, which leaves none for the last.
        foreach (var friend in players[1..])
        {
            friend.AnswerQuestion("立即前往");
            park.RunUntil(() => friend.Do(() => FormTeamDataManager.Instance.GetHouseGameData()?.GameData.Type == (int)SubGameType.Gobang));
        }
        park.RunUntil(() => players[2].ReadTexts().Contains("这个玩法只有2个位置，有人让座你就能玩"));
    }

    [Fact]
    public void Player_can_be_invited_again_after_postponing_an_invitation()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        EnterLobby(park, carl, SubGameType.Gobang);
        EnterLobby(park, anna, SubGameType.BombCat);
        // Four rounds show that an earlier postponement doesn't block the next invitation. The
        // flag starts as false in each round, so an old answer can't satisfy the check.
        for (var i = 0; i < 4; i++)
        {
            var isAsked = false;
            anna.Do(() => GameService.Instance.InviteToLobby(ben.Uid, answer => isAsked = answer));
            ben.AnswerQuestion("稍等一下");
            park.Run(10);
            Assert.True(isAsked);
        }
        // Ben now goes to the lobby by himself and must still end up in Anna's.
        EnterLobby(park, ben, SubGameType.BombCat);
        Assert.Contains(GetSeats(anna), seat => seat.User.Uid == ben.Uid);
    }

    [Fact]
    public void Invitee_who_arrives_too_late_can_watch_and_hear_the_inviter()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        EnterLobby(park, anna, SubGameType.BombCat);
        anna.Do(() => GameService.Instance.InviteToLobby(ben.Uid, _ => { }));
        ben.AnswerQuestion("稍等一下");
        // Anna starts without Ben, so the game is already running when he follows the invitation.
        park.Play(SubGameType.BombCat, anna);
        ben.Do(() => SubGameNavigation.GoToLobby(SubGameType.BombCat));
        park.RunUntil(() => ben.Do(TestPark.IsInMiniGame));
        // Both must be in the very same scene on the server, because two separate rounds of
        // BombCat would also satisfy the wait above.
        Assert.Same(park.Server.Find(anna.Uid)!.Scene, park.Server.Find(ben.Uid)!.Scene);
        anna.Press(anna.World.FindAll<GameMicButton>().Single().OnClickMic);
        park.RunUntil(() => ben.Do(() => SubGameVoice.IsPlayerMicrophoneOn(anna.Uid)));
    }

    /// <summary>The test also checks that friends are at the top of the list.</summary>
    [Fact]
    public void Invitation_list_stays_open_until_all_seats_are_taken()
    {
        using var park = new TestPark(residents: 12);
        // Dora joins first but isn't a friend, so her place at the end of the list doesn't follow
        // the order of joining.
        var (dora, ben, carl, anna) = (park.Join("dora"), park.Join("ben"), park.Join("carl"), park.Join("anna"));
        foreach (var friend in new[] { ben, carl }) Partners.MakeFriends(park, anna, friend);
        EnterLobby(park, anna, SubGameType.BombCat);
        anna.Press("邀请好友");
        // The two friends may come in either order, hence the sorting before the comparison.
        park.RunUntil(() => GetNames().Take(2).Order().SequenceEqual(["ben", "carl"]) && GetNames().Last() == "dora");
        foreach (var friend in new[] { ben, carl, dora })
        {
            var name = friend.Do(() => DataManager.Instance.nickName);
            anna.Press(anna.World.FindAll<LobbyGuestItem>().Single(row => row.called.Value == name).ask);
            friend.AnswerQuestion("立即前往");
            park.RunUntil(() => GetSeats(anna).Any(seat => seat.User.Uid == friend.Uid));
        }
        // Nobody closes the window here; it must disappear by itself once the last guest is
        // seated.
        park.RunUntil(() => anna.Window is null);

        List<string> GetNames() => [.. anna.World.FindAll<LobbyGuestItem>().Select(row => row.called.Value)];
    }

    [Fact]
    public void Invited_resident_takes_the_seat_of_another_resident()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var friend = park.Server.Get<Server.Residents>().All[3];
        // Having met Anna puts this resident on her invitation list, where the test expects a
        // single row.
        anna.Do(() => ImManager.Instance.Meet(friend.Uid));
        EnterLobby(park, anna, SubGameType.Gobang);
        // Gobang has two seats. Waiting until both are taken ensures that the invited resident
        // can't simply use an empty one.
        park.RunUntil(() => GetSeats(anna).Count == 2);
        anna.Press("邀请好友");
        park.RunUntil(() => anna.World.FindAll<LobbyGuestItem>().Any(row => row.called.Value == friend.Account.User.NickName));
        anna.Press(anna.World.FindAll<LobbyGuestItem>().Single().ask);
        park.RunUntil(() => GetSeats(anna).Any(seat => seat.User.Uid == friend.Uid && seat.IsReady));
        park.RunUntil(() => anna.Window is null);
    }

    private static LobbyCompany FindLobbyPanel(ParkPlayer player) => player.World.FindFirst<LobbyCompany>()!;

    /// <summary>
    /// Without lobby data the result is an empty list, so conditions polled by RunUntil are false
    /// instead of throwing.
    /// </summary>
    private static IList<DefProto.HouseGamePlayer> GetSeats(ParkPlayer player) =>
        player.Do(() => FormTeamDataManager.Instance.GetHouseGameData())?.Players ?? (IList<DefProto.HouseGamePlayer>)[];

    private static void EnterLobby(TestPark park, ParkPlayer player, SubGameType game)
    {
        player.Do(() => SubGameNavigation.GoToLobby(game));
        park.WaitForLobby(player);
        // Being in the lobby isn't enough: the callers go on to press buttons and compare seats,
        // which needs a place in the team.
        park.RunUntil(() => player.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
    }
}
