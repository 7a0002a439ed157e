using Client.Tests.Social;

namespace Client.Tests.MiniGames;

public sealed class LobbyTests
{
    [Fact]
    public void From_the_park_into_a_game_and_back_by_the_Escape_key()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.Play(SubGameType.Gobang, anna);
        Assert.True(anna.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>()) is { GobangInfo: not null });

        Escape();
        // The second press closes the question about leaving, and the third one opens it again.
        Escape();
        Escape();
        anna.Press("离开");
        park.FindLobby(anna);
        park.Run(1);
        Assert.True(anna.Do(() => FormTeamDataManager.Instance.SelfIsInTeam && !FormTeamDataManager.Instance.IsInGame));
        anna.Press(anna.World.FindAll<UIFormTeam>()[0].OnClickInfo);
        Escape();
        Assert.Empty(anna.World.FindAll<UIFormTeamHelp>());
        Assert.NotEmpty(anna.World.FindAll<UIFormTeam>());
        Escape();
        park.RunUntil(() => anna.Self is not null);
        Assert.Equal(SceneType.ParkScene, anna.Do(() => SceneMan.Instance.GetCurrentSceneType()));

        void Escape()
        {
            anna.Do(() => anna.World.Input.Frame.Keys.Add(Key.Escape));
            park.Run(0.1);
            anna.Do(() => anna.World.Input.Frame.Keys.Clear());
            park.Run(1);
        }
    }

    [Fact]
    public void Residents_make_room_for_players_and_the_master_decides_who_stays()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var annas = Enter(park, anna);
        park.RunUntil(() => Seated(anna).Count == 2);
        var bens = Enter(park, ben);
        park.RunUntil(() => Seated(anna).SequenceEqual([anna.Uid, ben.Uid]));

        anna.Press(anna.World.FindAll<UIFormTeamPlayer>().Last(seat => seat.player?.User.Uid == ben.Uid).OnClickKick);
        park.RunUntil(() => ben.World.FindAll<UIFormTeamTip>().Count > 0);
        Assert.Equal("您已被房主移出队伍", ben.World.FindAll<UIFormTeamTip>()[0].TipContent.Value);
        Assert.True(bens.m_JoinObj!.IsActive && !bens.m_PrepareObj!.IsActive);
        ben.Press("好的");
        ben.Press(bens.OnClickJoinGame);
        park.RunUntil(() => bens.m_PrepareObj!.IsActive);

        // A player who leaves others behind is asked for confirmation. After Anna has left, Ben's question must no longer mention her.
        anna.Press(annas.OnClickReturn);
        ben.Press(bens.OnClickReturn);
        park.Run(0.5);
        anna.Press("离开");
        park.RunUntil(() => ben.World.FindAll<UIMsgBox>()[0].txtContent.Value == "要离开大厅吗？");
        ben.Press("留下");
        ben.Press(bens.OnClickPrepare);
        park.RunUntil(() => bens.m_StartObj!.IsActive);
    }

    [Fact]
    public void Whoever_comes_in_hears_all_who_are_ready_as_one()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Enter(park, anna, SubGameType.Parkour);
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData())!.Players.Count(player => player.IsReady) == 3);
        var heard = 0;
        ben.World.Sounds.Began += source => heard += source.Clip!.Name.EndsWith("/ready", StringComparison.Ordinal) ? 1 : 0;
        Enter(park, ben, SubGameType.Parkour);
        Assert.Equal(1, heard);
    }

    [Fact]
    public void The_lobby_plays_music_until_it_is_switched_off()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        Enter(park, anna);
        var sound = anna.World.FindFirst<UIFormTeamAudio>()!;
        for (var times = 0; times < 3; times++)
        {
            Assert.Equal(times != 1, sound.m_AudioSource!.IsPlaying);
            anna.Press(sound._muteToggle!);
        }
    }

    [Theory]
    [InlineData(SubGameType.Billiard)]
    [InlineData(SubGameType.Eliminate)]
    [InlineData(SubGameType.Qualifying)]
    public void Who_comes_in_on_a_slow_line_reads_nothing_that_is_not_so(SubGameType game)
    {
        using var park = new TestPark();
        var anna = park.Join("anna", delay: 0.3);
        anna.Do(() => SubGameNavigation.GoTo(game));
        park.FindLobby(anna);
        Assert.DoesNotContain(
            anna.World.FindAll<Text>(),
            text => text.Object.IsActiveInTree && text.Value is ("正在寻找对手……" or "取消匹配" or "还没有段位" or "还没有人上榜"));
    }

    /// <summary>After the first click, the button that starts the game appears in the same place.</summary>
    [Fact]
    public void A_double_click_makes_a_player_ready_and_no_more()
    {
        using var park = new TestPark();
        var anna = park.Join("anna", delay: 0.02);
        var lobby = Enter(park, anna);
        anna.Hand.PressTwice(lobby.OnClickPrepare);
        park.Run(2);
        Assert.True(lobby.m_StartObj!.IsActive);
        Assert.False(anna.Do(() => FormTeamDataManager.Instance.IsInGame));
        anna.Press(lobby.OnClickStart);
        park.RunUntil(() => anna.Do(TestPark.IsPlaying));
    }

    [Fact]
    public void A_double_click_opens_the_rules_once_and_says_once_who_is_missing()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var lobby = Enter(park, anna);
        Enter(park, ben);
        anna.Hand.PressTwice(lobby.OnClickInfo);
        park.Run(0.5);
        anna.Press(anna.World.FindAll<UIFormTeamHelp>().Single().Close);
        anna.Press(lobby.OnClickPrepare);
        park.RunUntil(() => lobby.m_StartObj!.IsActive);
        anna.Hand.PressTwice(lobby.OnClickStart);
        park.Run(0.5);
        Assert.Equal("当前房间中有人没有准备", anna.World.FindAll<UIFormTeamTip>().Single().TipContent.Value);
    }

    [Fact]
    public void A_friend_is_asked_from_the_park_into_the_lobby_and_hears_the_player_from_there_on()
    {
        using var park = new TestPark();
        var (carl, dora, anna, ben) = (park.Join("carl"), park.Join("dora"), park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { carl, dora, anna }) Enter(park, player);
        // Dora leaves, so that an older lobby has a free seat, too.
        dora.Press("‹ 返回");
        park.Run(0.5);
        dora.Press("离开");
        park.RunUntil(() => dora.Self is not null && Seated(anna).Contains(anna.Uid));

        // Ben is choosing a mini-game when the invitation arrives.
        ben.Press("小游戏");
        anna.Press("邀请好友");
        park.RunUntil(() => anna.World.FindAll<LobbyGuestItem>().Any(item => item.called.Value == "ben"));
        anna.Press(anna.World.FindAll<LobbyGuestItem>().First(item => item.called.Value == "ben").OnClickAsk);
        park.RunUntil(() => ben.World.FindAll<UIMsgSecondaryBtnItem>().Any());
        ben.Do(() => VoiceRoomManager.Instance.MainMicOn(true));
        ben.Press("立即前往");
        park.FindLobby(ben);
        park.RunUntil(() => Seated(anna).Contains(ben.Uid));
        park.RunUntil(() => anna.Do(() => SubGameVoice.IsAudible(ben.Uid)));

        park.RunUntil(() => anna.Window is null);
        anna.Press(anna.World.FindAll<GameMicButton>().Single().OnClickMic);
        park.RunUntil(() => ben.Do(() => SubGameVoice.IsAudible(anna.Uid)));
        ben.Press("准备");
        anna.Press("准备");
        anna.Press("开始游戏");
        park.RunUntil(() => ben.Do(() => !SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame() is not null));
        park.Run(1);
        Assert.True(ben.Do(() => SubGameVoice.IsAudible(anna.Uid)));

        // The two players still hear each other after the game. When Ben has left, Anna's microphone is turned off, so that a new player
        // doesn't hear her.
        foreach (var player in new[] { ben, anna })
        {
            player.Do(App.ForceQuitSubGame);
            park.FindLobby(player);
        }
        park.RunUntil(() => ben.Do(() => SubGameVoice.IsAudible(anna.Uid)) && anna.Do(() => SubGameVoice.IsAudible(ben.Uid)));
        ben.Do(SubGameNavigation.ReturnToPark);
        park.Run(1);
        anna.Do(() => GameService.Instance.InviteHouseGuest(dora.Uid, _ => { }));
        dora.Answer("立即前往");
        park.RunUntil(() => Seated(anna).Contains(dora.Uid));
        park.Run(1);
        Assert.False(anna.Do(() => SubGameVoice.IsMicOn));
    }

    [Fact]
    public void Who_waits_for_a_friend_s_game_to_end_sees_when_they_can_come()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Gobang, ben);
        Enter(park, anna, SubGameType.Billiard);
        anna.Press("邀请好友");
        park.RunUntil(() => anna.World.FindAll<LobbyGuestItem>().Any(item => item.busy.Value == "正在玩五子棋"));
        ben.Do(App.ForceQuitSubGame);
        park.RunUntil(() => anna.World.FindAll<LobbyGuestItem>().Any(item => item.ask.Object.IsActive));

        // Ben answers "稍等一下", which means that he is busy. The button is disabled until then, and works again afterwards.
        var row = anna.World.FindAll<LobbyGuestItem>().Single();
        anna.Press(row.OnClickAsk);
        park.Run(5);
        Assert.False(row.ask.IsInteractable);
        ben.Answer("稍等一下");
        park.RunUntil(() => row.ask.IsInteractable);
    }

    [Fact]
    public void Who_plays_can_talk_with_a_friend_who_watches()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.Befriend(park, anna, ben);
        foreach (var player in new[] { anna, ben }) Enter(park, player);
        ben.Press("离开座位");
        park.Run(1);
        var microphone = anna.World.FindAll<GameMicButton>().Single();
        Assert.True(microphone.button.IsActive);
        anna.Press(microphone.OnClickMic);
        park.RunUntil(() => ben.Do(() => SubGameVoice.IsAudible(anna.Uid)));

        ben.Press("‹ 返回");
        park.Run(0.5);
        ben.Press("离开");
        park.RunUntil(() => !microphone.button.IsActive);
    }

    /// <summary>A parkour race starts with the park's voice channels, so the client has to return to the lobby's voice room.</summary>
    [Fact]
    public void Who_talks_in_the_lobby_is_heard_in_the_race()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben }) Enter(park, player, SubGameType.Parkour);
        anna.Press(anna.World.FindAll<GameMicButton>().Single().OnClickMic);
        park.Play(SubGameType.Parkour, anna, ben);
        park.RunUntil(() => ben.Do(() => SubGameVoice.IsAudible(anna.Uid)));
    }

    /// <summary>A parkour race takes place in another scene, which needs a new voice connection.</summary>
    [Fact]
    public void Who_talks_is_heard_in_a_race_and_back_in_the_park()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => VoiceRoomManager.Instance.MainMicOn(true));
        park.Play(SubGameType.Parkour, anna, ben);
        park.RunUntil(() => ben.Do(() => SubGameVoice.IsAudible(anna.Uid)));
        // Ben turns on his microphone only for the race, so it must be off when he is back in the park.
        ben.Press(ben.World.FindAll<GameMicButton>().Single().OnClickMic);
        park.RunUntil(() => anna.Do(() => SubGameVoice.IsAudible(ben.Uid)));
        // Ben has already left the lobby when Anna gets there.
        foreach (var player in new[] { ben, anna })
        {
            player.Do(() => App.QuitToGameEntry());
            park.FindLobby(player);
            player.Do(SubGameNavigation.ReturnToPark);
            park.RunUntil(() => player.Self is not null);
        }
        park.RunUntil(() => ben.Do(() => VoiceRoomManager.Instance.IsAudible(anna.Uid)));
        Assert.False(ben.Do(() => VoiceRoomManager.Instance.IsMainMicOn));
    }

    [Fact]
    public void Friends_who_leave_a_game_one_by_one_meet_again()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.BombCat, anna, ben);
        foreach (var player in new[] { anna, ben })
        {
            player.Do(App.ForceQuitSubGame);
            if (player == anna) park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "anna离开了游戏"));
            park.FindLobby(player);
            park.Run(5);
        }
        Assert.Superset(new HashSet<long> { anna.Uid, ben.Uid }, Seated(anna).ToHashSet());
    }

    [Fact]
    public void Friends_who_leave_a_game_together_do_not_miss_each_other_in_the_lobby()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.2));
        park.Play(SubGameType.Gobang, anna, ben);
        foreach (var player in new[] { anna, ben }) player.Do(App.ForceQuitSubGame);
        park.RunUntil(() => Seated(anna).Contains(ben.Uid) && park.FindLobby(anna).m_PrepareObj!.IsActive);
        Assert.DoesNotContain(anna.World.FindAll<Text>(), text => text.Value == "ben离开了游戏");
    }

    [Fact]
    public void Those_who_play_to_the_end_come_to_whoever_has_left_early()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        park.Play(SubGameType.BombCat, anna, ben, carl);
        carl.Do(App.ForceQuitSubGame);
        park.FindLobby(carl);
        // Wait without making any moves, until bombs have eliminated all players but one.
        for (var i = 0; i < 500 && anna.Window is not SubGameBombCatEndGift; i++) park.Wait(1);
        anna.Press("不玩了");
        park.FindLobby(anna);
        park.FindLobby(ben);
        park.Run(1);
        Assert.Superset(new HashSet<long> { anna.Uid, ben.Uid, carl.Uid }, Seated(carl).ToHashSet());
        // Anna is still the master, although Carl was the first to return to the lobby.
        Assert.Equal(
            [true, false, false], new[] { anna, ben, carl }.Select(player => player.Do(() => FormTeamDataManager.Instance.SelfIsMaster)));
    }

    /// <summary>The search must stop, because the player would otherwise get a stranger as their partner.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_loses_their_friend_while_they_look_for_opponents_reads_it_in_the_lobby(bool isSentOff)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Enter(park, anna, SubGameType.Billiard);
        anna.Do(() => GameService.Instance.CSHouseGameChangeModel(DefProto.HouseGame.Types.ModeType.Mt2V2FreeMatch, null, null));
        Enter(park, ben, SubGameType.Billiard);
        foreach (var player in new[] { ben, anna }) player.Press("准备");
        park.Run(0.5);
        anna.Press(park.FindLobby(anna).OnClickStart);
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.IsSearching));
        if (isSentOff)
            anna.Press(anna.World.FindAll<UIFormTeamPlayer>().Single(seat => seat.m_KickObj is { IsActiveInTree: true }).OnClickKick);
        else park.Leave(ben);
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben离开了队伍"));
        Assert.False(anna.Do(() => FormTeamDataManager.Instance.IsSearching));
        park.Run(7);
        Assert.False(anna.Do(TestPark.IsPlaying));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_comes_while_friends_play_sits_with_them_afterwards_and_is_still_ready(bool playsMeanwhile)
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        if (playsMeanwhile) Partners.Befriend(park, anna, carl);
        park.Play(SubGameType.BombCat, anna, ben);
        Enter(park, carl, SubGameType.BombCat);
        if (playsMeanwhile)
        {
            park.Play(SubGameType.BombCat, carl);
            carl.Do(App.ForceQuitSubGame);
            park.FindLobby(carl);
        }
        carl.Press("准备");
        for (var i = 0; i < 500 && anna.Window is not SubGameBombCatEndGift; i++) park.Wait(1);
        anna.Press("不玩了");
        park.FindLobby(anna);
        park.FindLobby(ben);
        park.RunUntil(() => Seated(carl).Contains(anna.Uid));
        Assert.Equal([anna.Uid, ben.Uid, carl.Uid], Seated(carl).Take(3));
        foreach (var player in new[] { ben, anna }) player.Press("准备");
        park.Run(4);
        anna.Press("开始游戏");
        park.RunUntil(() => carl.Do(TestPark.IsPlaying));
    }

    /// <summary>Both players are always told what has happened to the invitation.</summary>
    [Theory]
    [InlineData(SubGameType.Billiard)]
    [InlineData(SubGameType.Eliminate)]
    [InlineData(SubGameType.Qualifying)]
    public void A_friend_is_asked_from_another_lobby_and_learns_when_there_is_no_place_left(SubGameType other)
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        Enter(park, anna, SubGameType.Gobang);
        Enter(park, ben, other);
        foreach (var friend in (ParkPlayer[])[ben, carl]) anna.Do(() => GameService.Instance.InviteHouseGuest(friend.Uid, _ => { }));
        ben.Answer("稍等一下");
        park.RunUntil(() => anna.Read().Contains("ben说稍等一下"));

        anna.Do(() => GameService.Instance.InviteHouseGuest(ben.Uid, _ => { }));
        ben.Answer("立即前往");
        park.RunUntil(() => Seated(anna).Contains(ben.Uid));
        carl.Answer("立即前往");
        park.RunUntil(() => carl.World.FindAll<Text>().Any(text => text.Value == "anna那里已经坐满了，要去观战吗？"));
        carl.Answer("留在这里");
        park.RunUntil(() => anna.Read().Contains("carl现在来不了，等会儿再叫TA吧"));
        Assert.Equal(SceneType.ParkScene, carl.Do(() => SceneMan.Instance.GetCurrentSceneType()));

        anna.Do(() => GameService.Instance.InviteHouseGuest(carl.Uid, _ => { }));
        carl.Answer("立即前往");
        carl.Answer("去观战");
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()?.WatcherUids.Contains(carl.Uid)) == true);
        ben.Press("‹ 返回");
        ben.Press("离开");
        park.RunUntil(() => Seated(anna).Contains(carl.Uid));
    }

    [Fact]
    public void Who_answers_after_the_round_has_begun_may_watch_it()
    {
        using var park = new TestPark(residents: 1);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Enter(park, anna);
        anna.Do(() => GameService.Instance.InviteHouseGuest(ben.Uid, _ => { }));
        park.Run(0.5);
        park.Play(SubGameType.Gobang, anna);
        ben.Answer("立即前往");
        ben.Answer("去观战");
        park.RunUntil(() => ben.Do(TestPark.IsPlaying));
        Assert.True(anna.Do(TestPark.IsPlaying));
    }

    [Fact]
    public void Whose_game_begins_before_they_have_answered_cannot_come()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        Enter(park, anna, SubGameType.Gobang);
        var lobby = Enter(park, carl, SubGameType.Billiard);
        carl.Do(() => GameService.Instance.CSHouseGameChangeModel(DefProto.HouseGame.Types.ModeType.Mt2V2FreeMatch, null, null));
        foreach (var player in (ParkPlayer[])[ben, carl])
        {
            if (player == ben) Enter(park, ben, SubGameType.Billiard);
            player.Press("准备");
        }
        anna.Do(() => GameService.Instance.InviteHouseGuest(ben.Uid, _ => { }));
        park.RunUntil(() => ben.World.FindAll<UIMsgSecondaryConfirm>().Any());
        carl.Press(lobby.OnClickStart);
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben现在来不了，等会儿再叫TA吧"));
        park.RunUntil(() => ben.World.FindFirst<UIMsgSecondaryConfirm>() is null);
        Assert.True(ben.Do(() => FormTeamDataManager.Instance.IsSearching));
    }

    /// <summary>The invitation isn't shown while Ben waits for an answer to his challenge, or fights the duel.</summary>
    [Fact]
    public void Who_is_asked_into_a_lobby_as_a_duel_begins_comes_after_it()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        Enter(park, anna);
        ben.Do(() => DuelDataManager.Instance.InvitePlayerDuel(carl.Uid));
        park.RunUntil(() => carl.Window is DuelInviteeController);
        anna.Do(() => GameService.Instance.InviteHouseGuest(ben.Uid, _ => { }));
        park.Run(1);
        carl.Do(((DuelInviteeController)carl.Window!).Agree);
        park.RunUntil(() => ben.Self!.IsInDuel);
        park.Run(1);
        carl.Do(() => GameService.Instance.TearDown());
        ben.Answer("立即前往");
        park.RunUntil(() => Seated(anna).Contains(ben.Uid));
    }

    [Fact]
    public void Two_who_ask_each_other_meet_and_who_was_asked_before_they_went_on_comes_along()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        Partners.Befriend(park, anna, carl);
        foreach (var (player, game) in new[] { (anna, SubGameType.BombCat), (ben, SubGameType.Tank) })
        {
            Enter(park, player, game);
            player.Press("邀请好友");
        }
        foreach (var (asker, friend) in new[] { (anna, ben), (ben, anna) })
            asker.Do(() => GameService.Instance.InviteHouseGuest(friend.Uid, _ => { }));
        foreach (var player in new[] { anna, ben }) player.Answer("立即前往");
        park.RunUntil(() => Seated(ben).Contains(anna.Uid));
        park.Run(1);
        Assert.Contains(ben.Uid, Seated(anna));
        foreach (var player in new[] { anna, ben }) Assert.Empty(player.World.FindAll<UIMsgSecondaryConfirm>());

        ben.Do(() => GameService.Instance.InviteHouseGuest(carl.Uid, _ => { }));
        ben.Do(SubGameNavigation.ReturnToPark);
        carl.Answer("立即前往");
        park.RunUntil(() => carl.World.FindAll<Text>().Any(text => text.Value == "ben已经不在那里了，要另开一局吗？"));
        carl.Press("留在这里");

        anna.Do(() => GameService.Instance.InviteHouseGuest(carl.Uid, _ => { }));
        park.Run(1);
        Enter(park, anna);
        carl.Answer("立即前往");
        park.RunUntil(() => Seated(anna).Contains(carl.Uid));
    }

    [Fact]
    public void Two_couples_who_come_at_once_to_a_game_for_two_are_not_torn()
    {
        using var park = new TestPark();
        var (anna, ben, carl, dora) = (park.Join("anna"), park.Join("ben"), park.Join("carl"), park.Join("dora"));
        Partners.Pair(park, anna, ben);
        Partners.Pair(park, carl, dora);
        foreach (var player in new[] { anna, carl, ben, dora }) Enter(park, player);
        park.RunUntil(() => Seated(anna).Contains(ben.Uid) && Seated(carl).Contains(dora.Uid));
        Assert.DoesNotContain(ben.Read(), words => words.Contains("坐满了"));
    }

    [Fact]
    public void Who_sits_with_one_friend_follows_another_to_a_lobby_of_the_same_game()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        foreach (var player in (ParkPlayer[])[ben, carl, anna]) Enter(park, player);
        Assert.DoesNotContain(ben.Uid, Seated(anna));
        anna.Do(() => GameService.Instance.InviteHouseGuest(ben.Uid, _ => { }));
        ben.Answer("立即前往");
        park.RunUntil(() => Seated(anna).Contains(ben.Uid) && !Seated(carl).Contains(ben.Uid));
    }

    [Fact]
    public void When_two_call_a_friend_the_other_learns_at_once_that_they_went_elsewhere()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        foreach (var (player, game) in new[] { (anna, SubGameType.BombCat), (ben, SubGameType.Tank) })
        {
            Enter(park, player, game);
            player.Do(() => GameService.Instance.InviteHouseGuest(carl.Uid, _ => { }));
            park.Run(0.5);
        }
        carl.Answer("立即前往");
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "carl去找别的朋友玩了"));
        park.RunUntil(() => Seated(anna).Contains(carl.Uid));
    }

    [Fact]
    public void Of_two_in_a_lobby_who_call_the_same_friend_nobody_reads_that_they_do_not_come()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        foreach (var player in new[] { anna, ben }) Enter(park, player, SubGameType.BombCat);
        foreach (var player in new[] { anna, ben })
        {
            player.Do(() => GameService.Instance.InviteHouseGuest(carl.Uid, _ => { }));
            park.Run(0.5);
        }
        carl.Answer("立即前往");
        for (var i = 0; i < 50 || !Seated(anna).Contains(carl.Uid); i++)
        {
            park.Run(0.1);
            foreach (var player in new[] { anna, ben })
                Assert.DoesNotContain(
                    player.World.FindAll<Text>(), text => text.Value.Length > 4 && text.Value.StartsWith("carl", StringComparison.Ordinal));
        }
        Assert.Empty(carl.World.FindAll<UIMsgSecondaryConfirm>());
    }

    [Fact]
    public void Who_goes_on_to_another_game_has_their_friend_asked_along_and_nobody_twice()
    {
        using var park = new TestPark();
        List<ParkPlayer> all = [park.Join("anna"), park.Join("ben"), park.Join("carl")];
        foreach (var player in all)
        {
            player.Do(() => SubGameNavigation.GoTo(SubGameType.BombCat));
            park.FindLobby(player);
        }
        park.Run(1);
        all[0].Press("换个游戏");
        all[0].Press("搭桥竞速");
        foreach (var friend in all[1..]) friend.Answer("立即前往");
        park.RunUntil(() => all.TrueForAll(
            player => player.Do(() => FormTeamDataManager.Instance.GetHouseGameData()?.GameData.Type == (int)SubGameType.BridgeRace)));
        park.Run(3);
        Assert.All(all, player => Assert.Null(player.Do(() => UIRoot.Front)));
    }

    [Fact]
    public void Who_looks_for_a_game_or_reads_hears_at_once_of_the_one_that_their_friend_has_chosen()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben }) Enter(park, player, SubGameType.BombCat);
        park.Run(1);
        foreach (var player in new[] { ben, anna }) player.Press("换个游戏");
        anna.Press("搭桥竞速");
        ben.Answer("立即前往");
        park.RunUntil(() => Seated(ben).Contains(anna.Uid));
        ben.Press("换个游戏");
        park.RunUntil(() => ben.Window is UISubGameSelect);
        Assert.DoesNotContain(ben.World.FindAll<SubGameSelectItem>(), game => game.gameName.Value == "搭桥竞速");

        ben.Press("CP排位赛");
        anna.Answer("立即前往");
        park.RunUntil(() => Seated(ben).Contains(anna.Uid));
        ben.Press("上赛季");
        park.RunUntil(() => ben.Window is UIRankHistoryList);
        anna.Press("换个游戏");
        anna.Press("台球");
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value.StartsWith("anna邀请你一起玩", StringComparison.Ordinal)));
        ben.Hand.Press(Key.Escape);
        ben.Answer("立即前往");
    }

    [Fact]
    public void Who_is_called_while_they_leave_a_lobby_is_asked_in_the_park()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        Enter(park, anna, SubGameType.BombCat);
        foreach (var player in (ParkPlayer[])[carl, ben]) Enter(park, player);
        ben.Press("‹ 返回");
        park.Run(1);
        anna.Do(() => GameService.Instance.InviteHouseGuest(ben.Uid, _ => { }));
        park.Run(1);
        ben.Press("离开");
        ben.Answer("立即前往");
        park.RunUntil(() => Seated(anna).Contains(ben.Uid));
    }

    [Fact]
    public void Who_comes_back_to_a_call_after_minutes_still_finds_the_friend()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Enter(park, anna);
        anna.Do(() => GameService.Instance.InviteHouseGuest(ben.Uid, _ => { }));
        park.Wait(119);
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben没有回应"));
        ben.Answer("立即前往");
        park.RunUntil(() => Seated(anna).Contains(ben.Uid));
    }

    [Fact]
    public void Of_two_who_follow_a_call_to_the_last_seat_one_learns_that_it_is_taken()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        Enter(park, anna);
        foreach (var friend in (ParkPlayer[])[ben, carl]) anna.Do(() => GameService.Instance.InviteHouseGuest(friend.Uid, _ => { }));
        ben.Answer("立即前往");
        carl.Answer("立即前往");
        park.RunUntil(() => carl.World.FindAll<Text>().Any(text => text.Value == "anna那里已经坐满了，要去观战吗？"));
        park.RunUntil(() => Seated(anna).Contains(ben.Uid));
    }

    /// <summary>Late messages from the old lobby must not affect a player who has already left it.</summary>
    [Fact]
    public void Who_follows_a_friend_as_their_lobby_begins_comes_to_the_friend()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        foreach (var player in (ParkPlayer[])[carl, ben, anna]) Enter(park, player);
        foreach (var player in (ParkPlayer[])[carl, ben]) player.Press("准备");
        park.Run(0.5);
        anna.Do(() => GameService.Instance.InviteHouseGuest(ben.Uid, _ => { }));
        ben.Answer("立即前往");
        carl.Press("开始游戏");
        // Ben is still on his way, but another invitation to him must not fail.
        var isInvited = false;
        anna.Do(() => GameService.Instance.InviteHouseGuest(ben.Uid, answer => isInvited = answer));
        park.RunUntil(() => Seated(anna).Contains(ben.Uid));
        Assert.True(isInvited);
        park.Run(2);
        Assert.False(ben.Do(TestPark.IsPlaying));
    }

    [Fact]
    public void Of_two_friends_who_call_somebody_both_are_heard()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        Enter(park, anna, SubGameType.Billiard);
        Enter(park, carl, SubGameType.BombCat);
        Enter(park, ben);
        foreach (var friend in (ParkPlayer[])[anna, carl]) friend.Do(() => GameService.Instance.InviteHouseGuest(ben.Uid, _ => { }));
        ben.Answer("稍等一下");
        park.Run(1);
        ben.Answer("立即前往");
        park.RunUntil(() => new[] { anna, carl }.Any(friend => Seated(friend).Contains(ben.Uid)));
    }

    [Fact]
    public void Who_talks_is_heard_by_the_friend_who_calls_them_from_a_lobby_where_they_were_alone()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => VoiceRoomManager.Instance.MainMicOn(true));
        Enter(park, ben, SubGameType.Billiard);
        Enter(park, anna);
        anna.Do(() => GameService.Instance.InviteHouseGuest(ben.Uid, _ => { }));
        ben.Answer("立即前往");
        park.RunUntil(() => anna.Do(() => SubGameVoice.IsAudible(ben.Uid)));
    }

    [Fact]
    public void Three_who_leave_one_by_one_meet_in_the_same_mode_and_seats_though_a_stranger_waits_elsewhere()
    {
        using var park = new TestPark();
        var (anna, ben, carl, dora) = (park.Join("anna"), park.Join("ben"), park.Join("carl"), park.Join("dora"));
        foreach (var player in (ParkPlayer[])[anna, ben, carl])
        {
            Enter(park, player, SubGameType.Billiard);
            if (player != anna) continue;
            anna.Do(() => GameService.Instance.CSHouseGameChangeModel(DefProto.HouseGame.Types.ModeType.Mt2V2, null, null));
            park.Run(0.5);
        }
        foreach (var player in (ParkPlayer[])[ben, carl, anna]) player.Press("准备");
        park.Run(4);
        anna.Press("开始游戏");
        park.RunUntil(() => anna.Do(TestPark.IsPlaying) && ben.Do(TestPark.IsPlaying) && carl.Do(TestPark.IsPlaying));
        Enter(park, dora, SubGameType.Billiard);
        foreach (var player in (ParkPlayer[])[carl, ben, anna])
        {
            // Some windows return to the lobby without leaving the game on the server first.
            player.Do(player == carl ? () => App.QuitToGameEntry() : App.ForceQuitSubGame);
            // Don't wait here, so that the last two players leave at the same time.
            if (player == ben) continue;
            park.FindLobby(player);
            park.Run(5);
        }
        Assert.Equal([anna.Uid, ben.Uid, carl.Uid], Seated(anna).Take(3));
        Assert.Equal(
            DefProto.HouseGame.Types.ModeType.Mt2V2, anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.GameData.ModeType));
    }

    [Fact]
    public void Who_switches_to_a_mode_with_too_few_seats_for_all_friends_keeps_one()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        Enter(park, anna, SubGameType.Billiard);
        Switch(DefProto.HouseGame.Types.ModeType.Mt2V2);
        anna.Do(() => GameService.Instance.OnCSHouseGameJoin(3));
        park.Run(0.5);
        Enter(park, ben, SubGameType.Billiard);
        Enter(park, carl, SubGameType.Billiard);
        Switch(DefProto.HouseGame.Types.ModeType.Mt1V1);
        Assert.Equal([anna.Uid, ben.Uid], Seated(carl).Order());
        park.RunUntil(() => carl.World.FindAll<Text>().Any(text => text.Value == "这个玩法只有2个位置，有人让座你就能玩"));

        void Switch(DefProto.HouseGame.Types.ModeType mode)
        {
            anna.Do(() => GameService.Instance.CSHouseGameChangeModel(mode, null, null));
            park.Run(0.5);
        }
    }

    /// <summary>The game has only two seats, so one of the three friends has to watch.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_has_watched_friends_stays_with_them(bool leavesEarly)
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        Enter(park, anna);
        Enter(park, ben);
        ben.Press("离开座位");
        park.Run(0.5);
        Enter(park, carl);
        foreach (var player in (ParkPlayer[])[anna, carl]) player.Press("准备");
        anna.Press("开始游戏");
        park.RunUntil(() => new[] { anna, ben, carl }.All(player => player.Do(TestPark.IsPlaying)));
        park.Run(1);
        foreach (var player in (ParkPlayer[])[anna, carl, ben])
        {
            player.Do(leavesEarly && player == anna ? App.ForceQuitSubGame : () => App.QuitToGameEntry());
            park.FindLobby(player);
            park.Run(1);
        }
        Assert.Single(new[] { anna, ben, carl }.Select(player => player.Do(() => HostAppInfo.Instance.HouseId)).Distinct());

        // A free seat goes to a spectator who couldn't get one before, but not to one who has chosen to watch.
        anna.Do(SubGameNavigation.ReturnToPark);
        park.RunUntil(() => Seated(ben).Contains(ben.Uid));
        ben.Press("离开座位");
        park.Run(0.5);
        carl.Do(SubGameNavigation.ReturnToPark);
        park.Run(1);
        Assert.DoesNotContain(ben.Uid, Seated(ben));
    }

    [Fact]
    public void Who_has_watched_leaves_the_players_their_seats()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        foreach (var player in new[] { anna, ben, carl }) player.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
        park.Play(SubGameType.FindSomething, anna, ben);
        carl.Do(() => SubGameNavigation.GoTo(SubGameType.FindSomething));
        park.RunUntil(() => carl.Do(TestPark.IsPlaying));
        for (var i = 0; i < 200 && carl.Window is not UISeekLose; i++) park.Wait(1);
        foreach (var player in new[] { anna, carl, ben })
        {
            player.Do(() => App.QuitToGameEntry());
            park.FindLobby(player);
            park.Run(1);
        }
        Assert.Equal([anna.Uid, ben.Uid], Seated(anna));
    }

    [Fact]
    public void Friends_run_together_unless_one_takes_a_residents_seat_and_all_look_different()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => GameManager.Instance.ChangeAvatar(300004));
        foreach (var player in new[] { anna, ben }) Enter(park, player, SubGameType.Parkour);
        park.RunUntil(() => Seated(anna).Count == 4);
        Assert.Equal(ben.Uid, anna.Do(() => FormTeamDataManager.Instance.PartnerUid));
        Assert.Equal(
            4, anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players.DistinctBy(player => player.User.PhotoUrl).Count()));

        ben.Press(ben.World.FindAll<UIFormTeamPlayer>().First(seat => seat.player?.IsAi == 1).OnClickAddPlayer);
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.PartnerUid) != ben.Uid);
        Assert.Contains(ben.Uid, Seated(anna));
    }

    [Fact]
    public void Nobody_sits_in_the_lobbies_of_two_friends_at_once()
    {
        using var park = new TestPark();
        SubGameType[] games = [SubGameType.Parkour, SubGameType.BombCat, SubGameType.BridgeRace];
        var friends = games.Select((game, index) => (Player: park.Join($"friend{index}"), Game: game)).ToList();
        foreach (var (player, game) in friends) Enter(park, player, game);
        park.RunUntil(() => friends.TrueForAll(friend => Seated(friend.Player).Count == 4));
        var names = friends.SelectMany(
            friend => friend.Player.Do(
                () => FormTeamDataManager.Instance.GetHouseGameData()!.Players.Select(seated => seated.User.Nickname).ToList())).ToList();
        Assert.Equal(names.Distinct(), names);
    }

    [Fact]
    public void Nobody_swims_as_a_fish_and_stands_in_the_woods()
    {
        using var park = new TestPark(residents: 8);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.FishIO, anna);
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.RunUntil(() => ben.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.MainScene && ben.Self is not null);
        var fish = anna.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>())!.FishDict.Values;
        park.RunUntil(() => fish.Count > 10);
        var people = park.Server.Find(ben.Uid)!.Scene!.Players.Select(player => player.Account.User.NickName).ToList();
        Assert.True(people.Count > 5);
        Assert.Empty(people.Intersect(fish.Select(one => one.fishData.PlayerName)));
    }

    [Fact]
    public void Friends_of_the_players_may_watch()
    {
        using var park = new TestPark();
        var players = new[] { "anna", "ben", "carl" }.Select(name => park.Join(name)).ToArray();
        foreach (var player in players) player.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
        park.Play(SubGameType.Gobang, players[..2]);
        var carl = players[2];
        carl.Do(() => SubGameNavigation.GoTo(SubGameType.Gobang));
        park.RunUntil(
            () =>
                carl.Do(
                    () =>
                        !SubGameManager.CheckNull()
                            && SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>() is { GobangInfo: not null, IsSpectator: true }));
        players[0].Do(App.ForceQuitSubGame);
        park.FindLobby(carl);
    }

    public static TheoryData<SubGameType> Watched => [.. SubGames.All];

    [Theory, MemberData(nameof(Watched))]
    public void Who_watches_comes_back_when_the_last_player_leaves(SubGameType game)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben })
        {
            player.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
            player.Do(() => SubGameNavigation.GoTo(game));
            park.FindLobby(player);
        }
        ben.Press("离开座位");
        anna.Press("准备");
        park.Run(4);
        anna.Press("开始游戏");
        park.RunUntil(
            () =>
                new[] { anna, ben }.All(
                    player => player.Do(() => !SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame() is not null)));
        park.Run(3);
        anna.Do(App.ForceQuitSubGame);
        park.FindLobby(ben);
    }

    /// <summary>Two friends play and the third one watches. In each round, a different one of them leaves first.</summary>
    [Theory, MemberData(nameof(Watched))]
    public void Three_friends_meet_again_after_each_game_in_whatever_order_they_leave_it(SubGameType game)
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        Enter(park, anna, game);
        Enter(park, carl, game);
        carl.Press("离开座位");
        park.Run(0.5);
        Enter(park, ben, game);
        foreach (var order in (ParkPlayer[][])[[anna, ben, carl], [carl, anna, ben], [ben, carl, anna]])
        {
            if (Seated(anna).Contains(carl.Uid)) carl.Press("离开座位");
            park.Run(0.5);
            foreach (var player in (ParkPlayer[])[anna, ben])
                if (!player.Do(() => FormTeamDataManager.Instance.SelfIsInTeam)) player.Press(park.FindLobby(player).OnClickJoinGame);
            foreach (var player in (ParkPlayer[])[anna, ben]) player.Press(park.FindLobby(player).OnClickPrepare);
            park.Run(4);
            var master = anna.Do(() => FormTeamDataManager.Instance.SelfIsMaster) ? anna : ben;
            master.Press(park.FindLobby(master).OnClickStart);
            park.RunUntil(() => Array.TrueForAll(order, player => player.Do(TestPark.IsPlaying)));
            park.Run(1);
            foreach (var player in order)
            {
                player.Do(player == order[0] ? App.ForceQuitSubGame : () => App.QuitToGameEntry());
                park.FindLobby(player);
                park.Run(1.5);
            }
            Assert.Single(order.Select(player => player.Do(() => HostAppInfo.Instance.HouseId)).Distinct());
        }
    }

    public static TheoryData<SubGameType> Played => [SubGameType.Parkour, .. SubGames.All];

    [Theory, MemberData(nameof(Played))]
    public void A_network_that_is_gone_for_half_a_minute_costs_no_match(SubGameType game)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0.02), park.Join("ben"));
        park.Play(game, anna, ben);
        park.Run(6);
        var scene = park.Server.Find(anna.Uid)!.Scene;
        anna.Road!.Cut(30);
        park.Wait(25);
        Assert.Contains(anna.World.FindAll<Text>(), text => text.Value == "网络断了，正在重新连接……");
        park.Run(11);
        Assert.True(anna.Do(() => GameService.Instance.IsLogin));
        Assert.Empty(anna.World.FindAll<UIMsgBox>());
        Assert.Same(scene, park.Server.Find(anna.Uid)!.Scene);
        Assert.Contains(scene!.Players, player => player.Uid == ben.Uid);
        Assert.True(anna.Do(TestPark.IsPlaying));
    }

    [Theory]
    [InlineData(SubGameType.Gobang)]
    [InlineData(SubGameType.Parkour)]
    public void Who_loses_the_line_on_the_way_into_a_game_is_asked_once(SubGameType game)
    {
        using var park = new TestPark();
        var anna = park.Join("anna", delay: 0.02);
        var lobby = Enter(park, anna, game);
        anna.Press(lobby.OnClickPrepare);
        park.RunUntil(
            () =>
                anna.Do(
                    () =>
                        FormTeamDataManager.Instance.ParkourIsReady
                            && FormTeamDataManager.Instance.GetHouseGameData()!.Players.All(player => player.IsReady)));
        anna.Press(lobby.OnClickStart);
        park.RunUntil(() => anna.World.FindFirst<UIFormTeam>() is null);
        anna.Road!.Cut(120);
        park.Wait(90);
        Assert.Equal(["网络异常，请保持网络通畅后重新进入。"], anna.World.FindAll<UIMsgBox>().Select(box => box.txtContent.Value));
        // Ignore the error about the scene, because the player couldn't enter it without a connection.
        anna.Errors.Clear();
    }

    [Fact]
    public void Who_loses_the_line_on_the_way_into_a_lobby_reads_it_once()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => SubGameNavigation.GoTo(SubGameType.Gobang));
        anna.Road!.Cut(60);
        park.Wait(55);
        Assert.Equal(["网络异常，请保持网络通畅后重新进入。"], anna.World.FindAll<UIFormTeamTip>().Select(tip => tip.TipContent.Value));
    }

    /// <summary>The question about the closed park also leads the player back, so the lobby must not show a message of its own.</summary>
    [Fact]
    public void Who_is_in_a_lobby_when_the_park_closes_is_asked_where_to_go()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        Enter(park, anna);
        park.Server.DisconnectOthers("ben");
        park.RunUntil(() => anna.World.FindFirst<UIMsgBox>()?.txtContent.Value.Contains("关闭了乐园", StringComparison.Ordinal) == true);
        Assert.Empty(anna.World.FindAll<UIFormTeamTip>());
    }

    [Fact]
    public void Who_loses_the_line_comes_back_to_the_lobby_and_the_other_is_told()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Gobang, anna, ben);
        park.Connect("anna");
        park.RunUntil(() => anna.World.FindAll<UIMsgBox>().Count > 0);
        park.RunUntil(() => ben.Window is SubGameGobangExit);
        var box = anna.World.FindAll<UIMsgBox>().Single();
        Assert.Equal("你的账号已在别处登录。", box.txtContent.Value);
        anna.Do(() => box.OnBtnClick(0));
        park.FindLobby(anna);
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
    }

    private static List<long> Seated(ParkPlayer player) =>
        [.. player.Do(() => FormTeamDataManager.Instance.GetHouseGameData())?.Players.Select(seat => seat.User.Uid) ?? []];

    private static UIFormTeam Enter(TestPark park, ParkPlayer player, SubGameType game = SubGameType.Gobang)
    {
        player.Do(() => SubGameNavigation.GoTo(game));
        var lobby = park.FindLobby(player);
        park.RunUntil(() => player.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
        return lobby;
    }
}
