/*
 * Plays lobby scenarios from end to end: simulated players join a TestPark, press buttons or call
 * the client's managers, and the park's clock is advanced until the expected state shows up. The
 * managers are singletons per client, so the tests reach them inside a player's Do, which decides
 * whose state an Instance call sees. EnterLobby brings a player to a seat and GetSeatedUids reads
 * the seats as that player's client knows them. Actions take effect only while the park runs, so a
 * check needs a Run, Wait or RunUntil after the action. Free seats may be filled by residents,
 * which is why many checks allow for extra players.
 */
using Client.Tests.Social;

namespace Client.Tests.MiniGames;

public sealed class LobbyTests
{
    /// <summary>
    /// Each press of Escape must undo just one step. With the help window open it may close that
    /// window but not the lobby beneath it, and only the next press leads to the park.
    /// </summary>
    [Fact]
    public void Escape_key_leads_from_a_game_to_the_lobby_and_back_to_the_park()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.Play(SubGameType.Gobang, anna);
        Assert.True(anna.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>()) is { GobangInfo: not null });

        // Each press toggles the exit prompt, so an odd number of them leaves it open for the
        // button that follows.
        PressEscape();
        // Close the exit prompt, and then open it again.
        PressEscape();
        PressEscape();
        anna.Press("离开");
        park.WaitForLobby(anna);
        park.Run(1);
        // Quitting the game must not cost anna her seat: she is in the team, but no game is
        // running.
        Assert.True(anna.Do(() => FormTeamDataManager.Instance.SelfIsInTeam && !FormTeamDataManager.Instance.IsInGame));
        anna.Press(anna.World.FindAll<UIFormTeam>()[0].OnClickInfo);
        PressEscape();
        Assert.Empty(anna.World.FindAll<UIFormTeamHelp>());
        Assert.NotEmpty(anna.World.FindAll<UIFormTeam>());
        PressEscape();
        // Self is null until the player's character exists in the scene, so this wait marks her
        // arrival before the scene type is read.
        park.RunUntil(() => anna.Self is not null);
        Assert.Equal(SceneType.ParkScene, anna.Do(() => SceneMan.Instance.GetCurrentSceneType()));

        // Holds the key for a tenth of a second and then releases it, because a key that stayed in
        // HeldKeys would not count as a new press in the next call. The second that follows gives
        // windows time to open or close.
        void PressEscape()
        {
            anna.Do(() => anna.World.Input.Frame.HeldKeys.Add(Key.Escape));
            park.Run(0.1);
            anna.Do(() => anna.World.Input.Frame.HeldKeys.Clear());
            park.Run(1);
        }
    }

    /// <summary>
    /// A Gobang lobby has two seats. A resident takes the one beside anna, and must give it up when
    /// ben arrives.
    /// </summary>
    [Fact]
    public void Residents_make_room_for_players_and_the_master_can_kick_players()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var annasLobby = EnterLobby(park, anna);
        // Without this wait ben might find a free seat, and the test would not show that a
        // resident makes room.
        park.RunUntil(() => GetSeatedUids(anna).Count == 2);
        var bensLobby = EnterLobby(park, ben);
        // SequenceEqual also rules out a third entry, so the resident must be gone and not merely
        // joined by ben.
        park.RunUntil(() => GetSeatedUids(anna).SequenceEqual([anna.Uid, ben.Uid]));

        // The player of an empty seat is null, hence the conditional access.
        anna.Press(anna.World.FindAll<UIFormTeamPlayer>().Last(seat => seat.player?.User.Uid == ben.Uid).OnClickKick);
        park.RunUntil(() => ben.World.FindAll<UIFormTeamTip>().Count > 0);
        Assert.Equal("您已被房主移出队伍", ben.World.FindAll<UIFormTeamTip>()[0].TipContent.Value);
        // A kicked player stays in the lobby without a seat: the join button takes the place of
        // the ready button. Joining again swaps them back, which the wait below relies on.
        Assert.True(bensLobby.m_JoinObj!.IsActive && !bensLobby.m_PrepareObj!.IsActive);
        ben.Press("好的");
        ben.Press(bensLobby.OnClickJoinGame);
        park.RunUntil(() => bensLobby.m_PrepareObj!.IsActive);

        // Open the exit prompt for both players, and then let one of them leave.
        anna.Press(annasLobby.OnClickReturn);
        ben.Press(bensLobby.OnClickReturn);
        park.Run(0.5);
        anna.Press("离开");
        // Ben's prompt is already open when anna leaves, so its text has to change in place. The
        // test waits for the plain question that suits a player who leaves nobody behind.
        park.RunUntil(() => ben.World.FindAll<UIMsgBox>()[0].txtContent.Value == "要离开大厅吗？");
        ben.Press("留下");
        ben.Press(bensLobby.OnClickPrepare);
        // The start button shows that ben, who stayed, can now run the lobby himself.
        park.RunUntil(() => bensLobby.m_StartObj!.IsActive);
    }

    /// <summary>
    /// Three ready players are already seated when ben enters, and their state reaches him at once.
    /// He must hear one sound, not three.
    /// </summary>
    [Fact]
    public void New_player_in_a_lobby_hears_one_sound_for_all_ready_players()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        EnterLobby(park, anna, SubGameType.Parkour);
        // Parkour has four seats. Anna has not pressed the ready button, so three ready players
        // means that the residents in the other seats have finished.
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData())!.Players.Count(player => player.IsReady) == 3);
        var heard = 0;
        // The listener is attached before ben enters, so that sounds played while the lobby opens
        // are counted too. Clips whose names do not end in "/ready" add zero.
        ben.World.Sounds.SoundStarted += source => heard += source.Clip!.Name.EndsWith("/ready", StringComparison.Ordinal) ? 1 : 0;
        EnterLobby(park, ben, SubGameType.Parkour);
        Assert.Equal(1, heard);
    }

    [Fact]
    public void Lobby_music_can_be_switched_off_and_on()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        EnterLobby(park, anna);
        var sound = anna.World.FindFirst<UIFormTeamAudio>()!;
        for (var times = 0; times < 3; times++)
        {
            // Music plays at first, the press in round 0 turns it off, and the press in round 1
            // turns it on again. So it is silent only when times is 1.
            Assert.Equal(times != 1, sound.m_AudioSource!.IsPlaying);
            anna.Press(sound._muteToggle!);
        }
    }

    [Theory]
    [InlineData(SubGameType.Billiard)]
    [InlineData(SubGameType.Eliminate)]
    [InlineData(SubGameType.Qualifying)]
    public void Lobby_shows_no_wrong_texts_while_loading_on_a_slow_connection(SubGameType game)
    {
        using var park = new TestPark();
        var anna = park.Join("anna", delay: 0.3);
        // EnterLobby is not used here, because it would wait for a seat. The texts have to be
        // examined as soon as the form appears, while the slow connection still holds back the
        // data.
        anna.Do(() => SubGameNavigation.GoToLobby(game));
        park.WaitForLobby(anna);
        // Texts in hidden objects are allowed, so only those active in the tree count. The four
        // texts speak of a running search, its cancel button, a missing rank and an empty ranking,
        // none of which is known before the data arrives.
        Assert.DoesNotContain(
            anna.World.FindAll<Text>(),
            text => text.Object.IsActiveInTree && text.Value is ("正在寻找对手……" or "取消匹配" or "还没有段位" or "还没有人上榜"));
    }

    /// <summary>The first click replaces the ready button with the start button.</summary>
    [Fact]
    public void Double_click_on_the_ready_button_does_not_start_the_game()
    {
        using var park = new TestPark();
        var anna = park.Join("anna", delay: 0.02);
        var lobby = EnterLobby(park, anna);
        anna.Hand.PressTwice(lobby.OnClickPrepare);
        // Two seconds are enough for a wrongly started game to show up before the checks.
        park.Run(2);
        Assert.True(lobby.m_StartObj!.IsActive);
        Assert.False(anna.Do(() => FormTeamDataManager.Instance.IsInGame));
        // A separate, later click must still start the game, so the protection against double
        // clicks may not block the button for good.
        anna.Press(lobby.OnClickStart);
        park.RunUntil(() => anna.Do(TestPark.IsInMiniGame));
    }

    /// <summary>
    /// Covers two windows: the help window, opened directly by a click, and the tip that appears
    /// when the start is refused. Single is the actual check in both cases, because it throws when
    /// a second copy exists.
    /// </summary>
    [Fact]
    public void Double_click_in_the_lobby_opens_a_window_only_once()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var lobby = EnterLobby(park, anna);
        EnterLobby(park, ben);
        anna.Hand.PressTwice(lobby.OnClickInfo);
        park.Run(0.5);
        anna.Press(anna.World.FindAll<UIFormTeamHelp>().Single().Close);
        anna.Press(lobby.OnClickPrepare);
        park.RunUntil(() => lobby.m_StartObj!.IsActive);
        // Ben has a seat but has not pressed the ready button, so the start is refused with a tip.
        anna.Hand.PressTwice(lobby.OnClickStart);
        park.Run(0.5);
        Assert.Equal("当前房间中有人没有准备", anna.World.FindAll<UIFormTeamTip>().Single().TipContent.Value);
    }

    /// <summary>
    /// Follows one invitation from the park through lobby, game and lobby again, and checks at each
    /// stage that both friends can hear each other. A microphone turned on earlier must survive
    /// every change of scene, but not a change of the person who listens.
    /// </summary>
    [Fact]
    public void Friend_invited_from_the_park_can_talk_in_the_lobby_and_the_game()
    {
        using var park = new TestPark();
        var (carl, dora, anna, ben) = (park.Join("carl"), park.Join("dora"), park.Join("anna"), park.Join("ben"));
        // Two seats per lobby: carl and dora fill the first one, so anna gets another. Dora's
        // departure then leaves a tempting free seat beside carl.
        foreach (var player in new[] { carl, dora, anna }) EnterLobby(park, player);
        // Free a seat in another lobby, which the invited friend must not join.
        dora.Press("‹ 返回");
        park.Run(0.5);
        dora.Press("离开");
        // Dora has to be back in the park before the story goes on, because she is invited from
        // there at the end.
        park.RunUntil(() => dora.Self is not null && GetSeatedUids(anna).Contains(anna.Uid));

        // Ben is choosing a mini-game when the invitation arrives.
        ben.Press("小游戏");
        anna.Press("邀请好友");
        park.RunUntil(() => anna.World.FindAll<LobbyGuestItem>().Any(item => item.called.Value == "ben"));
        anna.Press(anna.World.FindAll<LobbyGuestItem>().First(item => item.called.Value == "ben").OnClickAsk);
        park.RunUntil(() => ben.World.FindAll<UIMsgSecondaryBtnItem>().Any());
        // Ben turns his microphone on in the park, before he accepts. The wait after his arrival
        // checks that anna's client learns of it in the lobby.
        ben.Do(() => VoiceRoomManager.Instance.MainMicOn(true));
        ben.Press("立即前往");
        park.WaitForLobby(ben);
        park.RunUntil(() => GetSeatedUids(anna).Contains(ben.Uid));
        park.RunUntil(() => anna.Do(() => SubGameVoice.IsPlayerMicrophoneOn(ben.Uid)));

        // The window for inviting friends has to be gone before anna uses the microphone button of
        // the lobby.
        park.RunUntil(() => anna.Window is null);
        anna.Press(anna.World.FindAll<GameMicButton>().Single().OnClickMic);
        park.RunUntil(() => ben.Do(() => SubGameVoice.IsPlayerMicrophoneOn(anna.Uid)));
        ben.Press("准备");
        anna.Press("准备");
        anna.Press("开始游戏");
        // CheckNull is asked first, so that Instance is used only once the manager exists.
        park.RunUntil(() => ben.Do(() => !SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame() is not null));
        park.Run(1);
        Assert.True(ben.Do(() => SubGameVoice.IsPlayerMicrophoneOn(anna.Uid)));

        // Return to the lobby. Anna's microphone must stay on until another player takes Ben's seat.
        foreach (var player in new[] { ben, anna })
        {
            player.Do(App.ForceQuitSubGame);
            park.WaitForLobby(player);
        }
        // Both directions are checked, since each client keeps its own record of who is talking.
        park.RunUntil(
            () => ben.Do(() => SubGameVoice.IsPlayerMicrophoneOn(anna.Uid)) && anna.Do(() => SubGameVoice.IsPlayerMicrophoneOn(ben.Uid)));
        // Empties ben's seat, so that dora can take it in the next step.
        ben.Do(SubGameNavigation.ReturnToPark);
        park.Run(1);
        anna.Do(() => GameService.Instance.InviteToLobby(dora.Uid, _ => { }));
        dora.AnswerQuestion("立即前往");
        park.RunUntil(() => GetSeatedUids(anna).Contains(dora.Uid));
        park.Run(1);
        // Anna spoke to ben, not to dora, so her microphone must be off once dora sits there.
        Assert.False(anna.Do(() => SubGameVoice.IsMicOn));
    }

    /// <summary>
    /// The list of friends stays open during the whole test, so its rows have to follow what ben
    /// does without being opened again.
    /// </summary>
    [Fact]
    public void Busy_friend_can_be_invited_as_soon_as_they_are_available()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Gobang, ben);
        EnterLobby(park, anna, SubGameType.Billiard);
        anna.Press("邀请好友");
        // While ben plays, his row names the game he is in.
        park.RunUntil(() => anna.World.FindAll<LobbyGuestItem>().Any(item => item.busy.Value == "正在玩五子棋"));
        // Quitting takes ben to the lobby of his game rather than to the park, and that is already
        // enough to make him available.
        ben.Do(App.ForceQuitSubGame);
        park.RunUntil(() => anna.World.FindAll<LobbyGuestItem>().Any(item => item.ask.Object.IsActive));

        // The invite button in this row must stay disabled until the friend answers.
        var row = anna.World.FindAll<LobbyGuestItem>().Single();
        anna.Press(row.OnClickAsk);
        // Five seconds leave time for the list to update itself, which must not enable the button
        // again while the question is open.
        park.Run(5);
        Assert.False(row.ask.IsInteractable);
        // Postponing is an answer too, so anna may ask again afterwards.
        ben.AnswerQuestion("稍等一下");
        park.RunUntil(() => row.ask.IsInteractable);
    }

    [Fact]
    public void Player_in_a_lobby_can_talk_with_a_spectator()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.MakeFriends(park, anna, ben);
        foreach (var player in new[] { anna, ben }) EnterLobby(park, player);
        // Gives up the seat but keeps ben in the lobby, where he goes on as a spectator. Anna
        // therefore still has someone to talk to, and her button must stay.
        ben.Press("离开座位");
        park.Run(1);
        var microphone = anna.World.FindAll<GameMicButton>().Single();
        Assert.True(microphone.button.IsActive);
        anna.Press(microphone.OnClickMic);
        park.RunUntil(() => ben.Do(() => SubGameVoice.IsPlayerMicrophoneOn(anna.Uid)));

        ben.Press("‹ 返回");
        park.Run(0.5);
        ben.Press("离开");
        // Leaving the lobby is different from leaving the seat: now the button has to disappear.
        park.RunUntil(() => !microphone.button.IsActive);
    }

    /// <summary>
    /// The microphone is switched on in the lobby and never touched again, so the race has to take
    /// over its state.
    /// </summary>
    [Fact]
    public void Player_who_talks_in_the_lobby_is_still_heard_in_a_parkour_race()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben }) EnterLobby(park, player, SubGameType.Parkour);
        anna.Press(anna.World.FindAll<GameMicButton>().Single().OnClickMic);
        park.Play(SubGameType.Parkour, anna, ben);
        park.RunUntil(() => ben.Do(() => SubGameVoice.IsPlayerMicrophoneOn(anna.Uid)));
        // The race marks a speaker by a symbol before the name. This checks the label on ben's
        // screen in addition to the state behind it.
        Assert.Contains(ben.World.FindAll<Text>(), text => text.Value == "🎤anna");
    }

    /// <summary>A parkour race takes place in another scene, which needs a new voice connection.</summary>
    [Fact]
    public void Player_who_talks_in_the_park_is_still_heard_in_a_parkour_race_and_afterwards()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Anna's microphone is turned on once, in the park. It must last through the race, the
        // lobby and the way back.
        anna.Do(() => VoiceRoomManager.Instance.MainMicOn(true));
        park.Play(SubGameType.Parkour, anna, ben);
        park.RunUntil(() => ben.Do(() => SubGameVoice.IsPlayerMicrophoneOn(anna.Uid)));
        // Ben turns on his microphone only for the race, so it must be off when he is back in the park.
        ben.Press(ben.World.FindAll<GameMicButton>().Single().OnClickMic);
        park.RunUntil(() => anna.Do(() => SubGameVoice.IsPlayerMicrophoneOn(ben.Uid)));
        // Let Ben leave the lobby before Anna gets there.
        foreach (var player in new[] { ben, anna })
        {
            // The way back has two steps, from the race to the lobby and from there to the park.
            // Waiting for Self completes them for ben before anna starts.
            player.Do(() => App.QuitToGameEntry());
            park.WaitForLobby(player);
            player.Do(SubGameNavigation.ReturnToPark);
            park.RunUntil(() => player.Self is not null);
        }
        // In the park the voice room is asked instead of SubGameVoice, because the players are no
        // longer in a mini-game or lobby.
        park.RunUntil(() => ben.Do(() => VoiceRoomManager.Instance.HasMicrophoneOn(anna.Uid)));
        Assert.False(ben.Do(() => VoiceRoomManager.Instance.IsMainMicOn));
    }

    /// <summary>
    /// The second friend quits at least five seconds after the first has reached the lobby. The
    /// later arrival must still be led to the lobby that the earlier one is in.
    /// </summary>
    [Fact]
    public void Friends_who_leave_a_game_at_different_times_meet_in_the_same_lobby()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.BombCat, anna, ben);
        foreach (var player in new[] { anna, ben })
        {
            player.Do(App.ForceQuitSubGame);
            // Only the friend who is still playing can see this message, so it is checked for
            // anna's departure and not for ben's.
            if (player == anna) park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "anna离开了游戏"));
            park.WaitForLobby(player);
            park.Run(5);
        }
        // Superset requires both friends but allows more, because residents may sit in the
        // remaining seats.
        Assert.Superset(new HashSet<long> { anna.Uid, ben.Uid }, GetSeatedUids(anna).ToHashSet());
    }

    /// <summary>
    /// When one friend really leaves first, the other is told so. Here both quit in the same
    /// moment, and that message would be wrong.
    /// </summary>
    [Fact]
    public void Friends_who_leave_a_game_together_are_not_told_that_the_other_has_left()
    {
        using var park = new TestPark();
        // Ben's delay makes his request reach the server after anna's although they quit together,
        // so for a short time it looks as if only she had left.
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.2));
        park.Play(SubGameType.Gobang, anna, ben);
        foreach (var player in new[] { anna, ben }) player.Do(App.ForceQuitSubGame);
        park.RunUntil(() => GetSeatedUids(anna).Contains(ben.Uid) && park.WaitForLobby(anna).m_PrepareObj!.IsActive);
        Assert.DoesNotContain(anna.World.FindAll<Text>(), text => text.Value == "ben离开了游戏");
    }

    [Fact]
    public void Player_who_left_a_game_early_meets_the_others_in_the_lobby()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        park.Play(SubGameType.BombCat, anna, ben, carl);
        carl.Do(App.ForceQuitSubGame);
        // Carl is in the lobby long before the match ends, so the others have to be led to the
        // place where he waits.
        park.WaitForLobby(carl);
        // Wait until bombs have eliminated all players but one.
        for (var i = 0; i < 500 && anna.Window is not SubGameBombCatEndGift; i++) park.Wait(1);
        // Only anna presses a button. Ben has to reach the lobby without one, which his
        // WaitForLobby call below checks.
        anna.Press("不玩了");
        park.WaitForLobby(anna);
        park.WaitForLobby(ben);
        park.Run(1);
        // BombCat has a fourth seat, which a resident may hold, so the check asks only that the
        // three friends are among the seated players.
        Assert.Superset(new HashSet<long> { anna.Uid, ben.Uid, carl.Uid }, GetSeatedUids(carl).ToHashSet());
        // The master must not change when another player returns to the lobby first.
        Assert.Equal(
            [true, false, false], new[] { anna, ben, carl }.Select(player => player.Do(() => FormTeamDataManager.Instance.SelfIsMaster)));
    }

    /// <summary>The search must stop, because the player would otherwise get a stranger as their partner.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Search_for_opponents_stops_when_a_partner_leaves_the_lobby(bool isKicked)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        EnterLobby(park, anna, SubGameType.Billiard);
        // The mode is chosen while anna is alone, so that ben enters a lobby that already has a
        // place for a partner.
        anna.Do(() => GameService.Instance.CSHouseGameChangeModel(DefProto.HouseGame.Types.ModeType.Mt2V2FreeMatch, null, null));
        EnterLobby(park, ben, SubGameType.Billiard);
        foreach (var player in new[] { ben, anna }) player.Press("准备");
        park.Run(0.5);
        anna.Press(park.WaitForLobby(anna).OnClickStart);
        // The partner must leave during the search, not before it, so the test waits for the flag.
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.IsSearching));
        // The partner is lost in two ways: the master kicks him with the button, or his client
        // simply goes away. Both have to end with the same message and a stopped search. Single
        // holds because only ben's seat shows an active kick button.
        if (isKicked)
            anna.Press(anna.World.FindAll<UIFormTeamPlayer>().Single(seat => seat.m_KickObj is { IsActiveInTree: true }).OnClickKick);
        else park.CloseClient(ben);
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben离开了队伍"));
        Assert.False(anna.Do(() => FormTeamDataManager.Instance.IsSearching));
        // The flag alone would not reveal a match that was already being arranged, so seven more
        // seconds have to pass without a game.
        park.Run(7);
        Assert.False(anna.Do(TestPark.IsInMiniGame));
    }

    /// <summary>
    /// Carl comes too late for the round of anna and ben. In the first case he waits in the lobby,
    /// in the second he plays a round of his own in the meantime and is connected to the others by
    /// his friendship with anna.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Player_who_arrives_during_a_game_gets_a_seat_with_their_friends_afterwards(bool playsAnotherGame)
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        if (playsAnotherGame) Partners.MakeFriends(park, anna, carl);
        park.Play(SubGameType.BombCat, anna, ben);
        EnterLobby(park, carl, SubGameType.BombCat);
        if (playsAnotherGame)
        {
            park.Play(SubGameType.BombCat, carl);
            carl.Do(App.ForceQuitSubGame);
            park.WaitForLobby(carl);
        }
        // Carl is ready before the others return and does not press the button again. His state
        // must therefore survive their arrival, or the start below would be refused.
        carl.Press("准备");
        // Waits for the end of the match as anna sees it. The limit of 500 steps keeps the loop
        // finite if the window never opens.
        for (var i = 0; i < 500 && anna.Window is not SubGameBombCatEndGift; i++) park.Wait(1);
        anna.Press("不玩了");
        park.WaitForLobby(anna);
        park.WaitForLobby(ben);
        park.RunUntil(() => GetSeatedUids(carl).Contains(anna.Uid));
        // Anna and ben get the first seats although carl was in the lobby before them. Take(3)
        // leaves out a resident who may have the fourth seat.
        Assert.Equal([anna.Uid, ben.Uid, carl.Uid], GetSeatedUids(carl).Take(3));
        foreach (var player in new[] { ben, anna }) player.Press("准备");
        // Gives a resident in the fourth seat time to get ready, because the start is refused
        // while anyone is not.
        park.Run(4);
        anna.Press("开始游戏");
        park.RunUntil(() => carl.Do(TestPark.IsInMiniGame));
    }

    /// <summary>
    /// Walks through the possible answers to an invitation: postponed, accepted, refused because
    /// the lobby is full, and accepted as a spectator. The theory varies the lobby ben sits in,
    /// since he has to leave that game for Gobang.
    /// </summary>
    [Theory]
    [InlineData(SubGameType.Billiard)]
    [InlineData(SubGameType.Eliminate)]
    [InlineData(SubGameType.Qualifying)]
    public void Invited_friends_can_join_the_lobby_until_it_is_full(SubGameType otherGame)
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        EnterLobby(park, anna, SubGameType.Gobang);
        EnterLobby(park, ben, otherGame);
        foreach (var friend in (ParkPlayer[])[ben, carl]) anna.Do(() => GameService.Instance.InviteToLobby(friend.Uid, _ => { }));
        // After this answer the first invitation is settled, so ben can accept only because anna
        // invites him again.
        ben.AnswerQuestion("稍等一下");
        park.RunUntil(() => anna.ReadTexts().Contains("ben说稍等一下"));

        anna.Do(() => GameService.Instance.InviteToLobby(ben.Uid, _ => { }));
        ben.AnswerQuestion("立即前往");
        // Ben takes the second and last Gobang seat. Carl's older invitation is still open, but
        // there is no place left for him when he accepts.
        park.RunUntil(() => GetSeatedUids(anna).Contains(ben.Uid));
        carl.AnswerQuestion("立即前往");
        park.RunUntil(() => carl.World.FindAll<Text>().Any(text => text.Value == "anna那里已经坐满了，要去观战吗？"));
        // Carl declines to watch, which counts as a refusal: anna is told, and he stays in the
        // park.
        carl.AnswerQuestion("留在这里");
        park.RunUntil(() => anna.ReadTexts().Contains("carl现在来不了，等会儿再叫TA吧"));
        Assert.Equal(SceneType.ParkScene, carl.Do(() => SceneMan.Instance.GetCurrentSceneType()));

        anna.Do(() => GameService.Instance.InviteToLobby(carl.Uid, _ => { }));
        carl.AnswerQuestion("立即前往");
        carl.AnswerQuestion("去观战");
        // The lobby data may still be null, which makes the result a nullable bool, hence the
        // comparison with true.
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()?.WatcherUids.Contains(carl.Uid)) == true);
        ben.Press("‹ 返回");
        ben.Press("离开");
        // Carl presses nothing here. A spectator who came for a seat gets it as soon as one is
        // free.
        park.RunUntil(() => GetSeatedUids(anna).Contains(carl.Uid));
    }

    [Fact]
    public void Invitee_who_accepts_after_the_start_of_a_round_can_watch_it()
    {
        // One resident is enough to be anna's opponent in Gobang, so that her round can start
        // while ben has not answered.
        using var park = new TestPark(residents: 1);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        EnterLobby(park, anna);
        anna.Do(() => GameService.Instance.InviteToLobby(ben.Uid, _ => { }));
        // Lets the invitation go out before the round begins.
        park.Run(0.5);
        park.Play(SubGameType.Gobang, anna);
        ben.AnswerQuestion("立即前往");
        // The first answer accepts the invitation, the second one agrees to watch, because the
        // round is already running.
        ben.AnswerQuestion("去观战");
        park.RunUntil(() => ben.Do(TestPark.IsInMiniGame));
        // The arrival of a spectator must not end anna's round.
        Assert.True(anna.Do(TestPark.IsInMiniGame));
    }

    /// <summary>
    /// Ben is seated and ready in carl's lobby when anna's invitation reaches him. Once carl
    /// starts, ben can no longer follow it, so the question has to vanish and anna has to get an
    /// answer in his name.
    /// </summary>
    [Fact]
    public void Invitation_ends_when_the_invitees_own_lobby_starts_a_game()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        EnterLobby(park, anna, SubGameType.Gobang);
        var lobby = EnterLobby(park, carl, SubGameType.Billiard);
        // As in the search test, the mode is set before the second player enters.
        carl.Do(() => GameService.Instance.CSHouseGameChangeModel(DefProto.HouseGame.Types.ModeType.Mt2V2FreeMatch, null, null));
        // Ben enters and gets ready first, then carl, whose seat dates from before. The start
        // needs both to be ready.
        foreach (var player in (ParkPlayer[])[ben, carl])
        {
            if (player == ben) EnterLobby(park, ben, SubGameType.Billiard);
            player.Press("准备");
        }
        anna.Do(() => GameService.Instance.InviteToLobby(ben.Uid, _ => { }));
        // The prompt must be visible before carl starts, or its removal would prove nothing.
        park.RunUntil(() => ben.World.FindAll<UIMsgSecondaryConfirm>().Any());
        carl.Press(lobby.OnClickStart);
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben现在来不了，等会儿再叫TA吧"));
        park.RunUntil(() => ben.World.FindFirst<UIMsgSecondaryConfirm>() is null);
        // Ben stays with his own lobby, which is now looking for opponents.
        Assert.True(ben.Do(() => FormTeamDataManager.Instance.IsSearching));
    }

    [Fact]
    public void Invitation_to_a_lobby_is_shown_after_the_invitees_duel()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        EnterLobby(park, anna);
        ben.Do(() => DuelDataManager.Instance.InvitePlayerDuel(carl.Uid));
        // Carl has the request for the duel on his screen, so ben is committed to it when anna's
        // invitation is sent.
        park.RunUntil(() => carl.Window is DuelInviteeController);
        anna.Do(() => GameService.Instance.InviteToLobby(ben.Uid, _ => { }));
        park.Run(1);
        carl.Do(((DuelInviteeController)carl.Window!).Agree);
        // The invitation was sent before the duel began, so it has to be held back for as long as
        // the duel lasts.
        park.RunUntil(() => ben.Self!.IsInDuel);
        park.Run(1);
        // Takes ben's opponent away and thereby ends the duel. Only now does ben have to see the
        // question.
        carl.Do(() => GameService.Instance.TearDown());
        ben.AnswerQuestion("立即前往");
        park.RunUntil(() => GetSeatedUids(anna).Contains(ben.Uid));
    }

    /// <summary>
    /// The first half has two hosts accept each other's invitations, which must neither swap them
    /// nor leave one alone. The second half follows what becomes of an invitation when its sender
    /// moves on.
    /// </summary>
    [Fact]
    public void Friends_meet_in_one_lobby_when_they_invite_each_other()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        Partners.MakeFriends(park, anna, carl);
        foreach (var (player, game) in new[] { (anna, SubGameType.BombCat), (ben, SubGameType.Tank) })
        {
            EnterLobby(park, player, game);
            player.Press("邀请好友");
        }
        // Both invitations are sent before either is answered, so they cross.
        foreach (var (inviter, friend) in new[] { (anna, ben), (ben, anna) })
            inviter.Do(() => GameService.Instance.InviteToLobby(friend.Uid, _ => { }));
        foreach (var player in new[] { anna, ben }) player.AnswerQuestion("立即前往");
        // The test leaves open whose lobby they meet in. It reads the seats from both clients, and
        // each must list the other friend.
        park.RunUntil(() => GetSeatedUids(ben).Contains(anna.Uid));
        park.Run(1);
        Assert.Contains(ben.Uid, GetSeatedUids(anna));
        // Once they are together, a question that is left over would be pointless.
        foreach (var player in new[] { anna, ben }) Assert.Empty(player.World.FindAll<UIMsgSecondaryConfirm>());

        ben.Do(() => GameService.Instance.InviteToLobby(carl.Uid, _ => { }));
        // Ben leaves after inviting carl, so there is no lobby to go to when carl accepts. Carl is
        // asked whether he wants a new round instead.
        ben.Do(SubGameNavigation.ReturnToPark);
        carl.AnswerQuestion("立即前往");
        park.RunUntil(() => carl.World.FindAll<Text>().Any(text => text.Value == "ben已经不在那里了，要另开一局吗？"));
        carl.Press("留在这里");

        anna.Do(() => GameService.Instance.InviteToLobby(carl.Uid, _ => { }));
        park.Run(1);
        // Anna changes to a Gobang lobby after sending the invitation. Carl must arrive where she
        // is now, not where she was when she invited him.
        EnterLobby(park, anna);
        carl.AnswerQuestion("立即前往");
        park.RunUntil(() => GetSeatedUids(anna).Contains(carl.Uid));
    }

    /// <summary>
    /// If seats went by order of arrival alone, anna and carl would fill the first two-seat lobby
    /// and both couples would be split.
    /// </summary>
    [Fact]
    public void Couples_who_arrive_at_the_same_time_get_a_lobby_each()
    {
        using var park = new TestPark();
        var (anna, ben, carl, dora) = (park.Join("anna"), park.Join("ben"), park.Join("carl"), park.Join("dora"));
        Partners.MakeCouple(park, anna, ben);
        Partners.MakeCouple(park, carl, dora);
        // The couples enter alternately, so a stranger arrives before each second partner.
        foreach (var player in new[] { anna, carl, ben, dora }) EnterLobby(park, player);
        park.RunUntil(() => GetSeatedUids(anna).Contains(ben.Uid) && GetSeatedUids(carl).Contains(dora.Uid));
        // Ben must get his seat directly, without first being told that the lobby is full.
        Assert.DoesNotContain(ben.ReadTexts(), words => words.Contains("坐满了"));
    }

    [Fact]
    public void Player_can_accept_an_invitation_to_another_lobby_of_the_same_game()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        // Ben and carl fill the first Gobang lobby, which leaves anna in another. The next check
        // confirms this, because the invitation would otherwise have nothing to change.
        foreach (var player in (ParkPlayer[])[ben, carl, anna]) EnterLobby(park, player);
        Assert.DoesNotContain(ben.Uid, GetSeatedUids(anna));
        anna.Do(() => GameService.Instance.InviteToLobby(ben.Uid, _ => { }));
        ben.AnswerQuestion("立即前往");
        // Ben has to appear in the new lobby and disappear from the old one, as carl's client sees
        // it.
        park.RunUntil(() => GetSeatedUids(anna).Contains(ben.Uid) && !GetSeatedUids(carl).Contains(ben.Uid));
    }

    [Fact]
    public void Inviter_is_told_when_the_invitee_joins_another_friend()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        foreach (var (player, game) in new[] { (anna, SubGameType.BombCat), (ben, SubGameType.Tank) })
        {
            EnterLobby(park, player, game);
            player.Do(() => GameService.Instance.InviteToLobby(carl.Uid, _ => { }));
            // The pause fixes the order of the invitations: anna's arrives first, so it is the one
            // that carl answers.
            park.Run(0.5);
        }
        carl.AnswerQuestion("立即前往");
        // Ben's invitation is settled by carl's answer to anna, and the message says that he went
        // to another friend rather than that he refused.
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "carl去找别的朋友玩了"));
        park.RunUntil(() => GetSeatedUids(anna).Contains(carl.Uid));
    }

    /// <summary>
    /// Both inviters sit in the same lobby, so one acceptance fulfils both invitations. Neither of
    /// them may get a message that carl went elsewhere or cannot come.
    /// </summary>
    [Fact]
    public void Invitee_who_joins_a_lobby_is_not_reported_as_declining()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        foreach (var player in new[] { anna, ben }) EnterLobby(park, player, SubGameType.BombCat);
        foreach (var player in new[] { anna, ben })
        {
            player.Do(() => GameService.Instance.InviteToLobby(carl.Uid, _ => { }));
            park.Run(0.5);
        }
        carl.AnswerQuestion("立即前往");
        // Runs at least 50 steps of a tenth of a second, and longer if carl is not seated by then.
        // The texts are checked after every step, because a message might be visible only for a
        // moment.
        for (var i = 0; i < 50 || !GetSeatedUids(anna).Contains(carl.Uid); i++)
        {
            park.Run(0.1);
            // Carl's bare name, four letters long, may appear as a label. Longer texts that begin
            // with it, such as "carl去找别的朋友玩了", are the messages that must not appear.
            foreach (var player in new[] { anna, ben })
                Assert.DoesNotContain(
                    player.World.FindAll<Text>(), text => text.Value.Length > 4 && text.Value.StartsWith("carl", StringComparison.Ordinal));
        }
        // The second invitation must not leave a question on carl's screen.
        Assert.Empty(carl.World.FindAll<UIMsgSecondaryConfirm>());
    }

    /// <summary>
    /// The players share a lobby, and anna picks another game. Her friends are invited to follow
    /// her without any further action on her part.
    /// </summary>
    [Fact]
    public void Friends_are_invited_only_once_when_a_player_chooses_another_game()
    {
        using var park = new TestPark();
        List<ParkPlayer> players = [park.Join("anna"), park.Join("ben"), park.Join("carl")];
        foreach (var player in players)
        {
            player.Do(() => SubGameNavigation.GoToLobby(SubGameType.BombCat));
            park.WaitForLobby(player);
        }
        park.Run(1);
        players[0].Press("换个游戏");
        players[0].Press("搭桥竞速");
        foreach (var friend in players[1..]) friend.AnswerQuestion("立即前往");
        // Compares the type of the game and not the seats, because the friends have to end up in a
        // lobby for the new game. The null check covers the time in which a client has no lobby
        // data.
        park.RunUntil(() => players.TrueForAll(
            player => player.Do(() => FormTeamDataManager.Instance.GetHouseGameData()?.GameData.Type == (int)SubGameType.BridgeRace)));
        park.Run(3);
        // A repeated invitation would appear as a window in front, so after three seconds nobody
        // may have one.
        Assert.All(players, player => Assert.Null(player.Do(() => UIRoot.Front)));
    }

    /// <summary>
    /// Repeats the change of game three times, each time with something else going on at the
    /// invited friend's side: the selection of games is open, nothing is open, and the list of past
    /// seasons is open.
    /// </summary>
    [Fact]
    public void Invitation_to_a_friends_next_game_arrives_even_when_another_window_is_open()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben }) EnterLobby(park, player, SubGameType.BombCat);
        park.Run(1);
        // Ben opens his selection first, so it is already on his screen when anna's choice sends
        // the invitation.
        foreach (var player in new[] { ben, anna }) player.Press("换个游戏");
        anna.Press("搭桥竞速");
        ben.AnswerQuestion("立即前往");
        park.RunUntil(() => GetSeatedUids(ben).Contains(anna.Uid));
        ben.Press("换个游戏");
        park.RunUntil(() => ben.Window is UISubGameSelect);
        // The game whose lobby ben is in must not be offered as another game.
        Assert.DoesNotContain(ben.World.FindAll<SubGameSelectItem>(), game => game.gameName.Value == "搭桥竞速");

        ben.Press("CP排位赛");
        anna.AnswerQuestion("立即前往");
        park.RunUntil(() => GetSeatedUids(ben).Contains(anna.Uid));
        ben.Press("上赛季");
        park.RunUntil(() => ben.Window is UIRankHistoryList);
        anna.Press("换个游戏");
        anna.Press("台球");
        // The invitation has to be visible although the list of past seasons was opened before it.
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value.StartsWith("anna邀请你一起玩", StringComparison.Ordinal)));
        // Escape must not discard the invitation, which ben still has to be able to answer
        // afterwards.
        ben.Hand.Press(Key.Escape);
        ben.AnswerQuestion("立即前往");
    }

    /// <summary>
    /// The invitation is sent while ben has the exit prompt open. He then leaves for the park, and
    /// the question has to be waiting for him there.
    /// </summary>
    [Fact]
    public void Player_who_is_leaving_a_lobby_gets_the_invitation_in_the_park()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        EnterLobby(park, anna, SubGameType.BombCat);
        // Carl sits in the lobby with ben, so ben leaves a game with company, not an empty lobby.
        foreach (var player in (ParkPlayer[])[carl, ben]) EnterLobby(park, player);
        ben.Press("‹ 返回");
        park.Run(1);
        anna.Do(() => GameService.Instance.InviteToLobby(ben.Uid, _ => { }));
        park.Run(1);
        ben.Press("离开");
        ben.AnswerQuestion("立即前往");
        park.RunUntil(() => GetSeatedUids(anna).Contains(ben.Uid));
    }

    [Fact]
    public void Friend_who_is_invited_from_the_friend_list_comes_to_the_lobby()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.MakeFriends(park, anna, ben);
        EnterLobby(park, anna);
        anna.Do(() => UISocialize.Open());
        // The rows are filled some time after the window opens. The pattern waits for the window
        // and its single row together, since Rows[0] is read next.
        park.RunUntil(() => anna.Window is UISocialize { sessionList.Rows.Count: 1 });
        anna.Do(() =>
        {
            var window = (UISocialize)anna.Window!;
            // The row has to show its tip first, because the invite button of the tip needs to
            // know which friend is meant.
            window.sessionList.Rows[0].Get<SessionItem>()!.ShowTip();
            window.sessionTip.OnClickInvite();
        });
        ben.AnswerQuestion("立即前往");
        park.RunUntil(() => GetSeatedUids(anna).Contains(ben.Uid));
    }

    /// <summary>
    /// Two time limits are kept apart here: the inviter is told that nobody answered, but the
    /// invitee's question stays open and still works.
    /// </summary>
    [Fact]
    public void Invitation_can_still_be_accepted_after_two_minutes()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        EnterLobby(park, anna);
        anna.Do(() => GameService.Instance.InviteToLobby(ben.Uid, _ => { }));
        // Stops just short of two minutes, and the following wait covers the moment when the
        // message appears.
        park.Wait(119);
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben没有回应"));
        ben.AnswerQuestion("立即前往");
        park.RunUntil(() => GetSeatedUids(anna).Contains(ben.Uid));
    }

    /// <summary>
    /// Both friends are invited while one Gobang seat is available to them. Ben answers first and
    /// gets it, and carl is offered to watch instead.
    /// </summary>
    [Fact]
    public void Invitee_is_told_when_another_player_has_taken_the_last_seat()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        EnterLobby(park, anna);
        foreach (var friend in (ParkPlayer[])[ben, carl]) anna.Do(() => GameService.Instance.InviteToLobby(friend.Uid, _ => { }));
        ben.AnswerQuestion("立即前往");
        carl.AnswerQuestion("立即前往");
        park.RunUntil(() => carl.World.FindAll<Text>().Any(text => text.Value == "anna那里已经坐满了，要去观战吗？"));
        park.RunUntil(() => GetSeatedUids(anna).Contains(ben.Uid));
    }

    /// <summary>Late messages from the old lobby must not affect a player who has already left it.</summary>
    [Fact]
    public void Player_who_accepts_an_invitation_is_not_sent_into_the_game_of_their_old_lobby()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        // Carl and ben share the first Gobang lobby, and anna opens another. Carl and ben then get
        // ready, so carl's start can succeed at once.
        foreach (var player in (ParkPlayer[])[carl, ben, anna]) EnterLobby(park, player);
        foreach (var player in (ParkPlayer[])[carl, ben]) player.Press("准备");
        park.Run(0.5);
        anna.Do(() => GameService.Instance.InviteToLobby(ben.Uid, _ => { }));
        ben.AnswerQuestion("立即前往");
        // Carl starts right after ben has accepted, so the start of the old lobby overlaps with
        // ben's move to the new one.
        carl.Press("开始游戏");
        // A second invitation must succeed while the player is already on the way.
        var isInvited = false;
        anna.Do(() => GameService.Instance.InviteToLobby(ben.Uid, answer => isInvited = answer));
        park.RunUntil(() => GetSeatedUids(anna).Contains(ben.Uid));
        // The callback sets the flag when the answer comes back, so it is read only after ben has
        // arrived.
        Assert.True(isInvited);
        // Allows time for a late message from the old lobby to pull ben into its game.
        park.Run(2);
        Assert.False(ben.Do(TestPark.IsInMiniGame));
    }

    /// <summary>
    /// Two invitations wait at the same time. Postponing the first may not discard the second,
    /// which has to come up afterwards.
    /// </summary>
    [Fact]
    public void Player_can_postpone_one_invitation_and_accept_another()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        EnterLobby(park, anna, SubGameType.Billiard);
        EnterLobby(park, carl, SubGameType.BombCat);
        EnterLobby(park, ben);
        foreach (var friend in (ParkPlayer[])[anna, carl]) friend.Do(() => GameService.Instance.InviteToLobby(ben.Uid, _ => { }));
        ben.AnswerQuestion("稍等一下");
        park.Run(1);
        ben.AnswerQuestion("立即前往");
        // The invitations are sent without a pause, so the test does not depend on which one ben
        // sees first and accepts a seat beside either friend.
        park.RunUntil(() => new[] { anna, carl }.Any(friend => GetSeatedUids(friend).Contains(ben.Uid)));
    }

    /// <summary>
    /// Ben meets no other player in his first lobby, so nobody hears him there. The microphone he
    /// turned on in the park must nevertheless still be on when he reaches anna.
    /// </summary>
    [Fact]
    public void Microphone_stays_on_when_a_player_goes_from_an_empty_lobby_to_a_friend()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => VoiceRoomManager.Instance.MainMicOn(true));
        EnterLobby(park, ben, SubGameType.Billiard);
        EnterLobby(park, anna);
        anna.Do(() => GameService.Instance.InviteToLobby(ben.Uid, _ => { }));
        ben.AnswerQuestion("立即前往");
        park.RunUntil(() => anna.Do(() => SubGameVoice.IsPlayerMicrophoneOn(ben.Uid)));
    }

    /// <summary>
    /// Three friends play in a mode that anna chose. They return in the reverse order, while dora
    /// is already looking for a place, and must find the same mode and the same order of seats.
    /// </summary>
    [Fact]
    public void Friends_keep_their_mode_and_seats_after_a_game()
    {
        using var park = new TestPark();
        var (anna, ben, carl, dora) = (park.Join("anna"), park.Join("ben"), park.Join("carl"), park.Join("dora"));
        foreach (var player in (ParkPlayer[])[anna, ben, carl])
        {
            EnterLobby(park, player, SubGameType.Billiard);
            // Only anna, who enters first, changes the mode. This has to happen before the others
            // come, because the seats for three friends depend on it.
            if (player != anna) continue;
            anna.Do(() => GameService.Instance.CSHouseGameChangeModel(DefProto.HouseGame.Types.ModeType.Mt2V2, null, null));
            park.Run(0.5);
        }
        foreach (var player in (ParkPlayer[])[ben, carl, anna]) player.Press("准备");
        // A resident in the fourth seat needs some time to get ready.
        park.Run(4);
        anna.Press("开始游戏");
        park.RunUntil(() => anna.Do(TestPark.IsInMiniGame) && ben.Do(TestPark.IsInMiniGame) && carl.Do(TestPark.IsInMiniGame));
        // Dora looks for a Billiard seat during the match. The check at the end shows that she
        // does not get one of the friends' seats.
        EnterLobby(park, dora, SubGameType.Billiard);
        foreach (var player in (ParkPlayer[])[carl, ben, anna])
        {
            // Some windows use QuitToGameEntry, which sends the server no request to leave the game.
            player.Do(player == carl ? () => App.QuitToGameEntry() : App.ForceQuitSubGame);
            // Don't wait here, so that the last two players leave at the same time.
            if (player == ben) continue;
            park.WaitForLobby(player);
            park.Run(5);
        }
        // Carl comes back first and anna last, yet the seats must be in the order from before the
        // match.
        Assert.Equal([anna.Uid, ben.Uid, carl.Uid], GetSeatedUids(anna).Take(3));
        Assert.Equal(
            DefProto.HouseGame.Types.ModeType.Mt2V2, anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.GameData.ModeType));
    }

    [Fact]
    public void Master_keeps_their_seat_when_they_choose_a_mode_with_fewer_seats()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        EnterLobby(park, anna, SubGameType.Billiard);
        SwitchMode(DefProto.HouseGame.Types.ModeType.Mt2V2);
        // Seats are counted from 0, so anna now has the last of four. Seat 3 does not exist in a
        // mode with two seats, and she has to be moved instead of dropped.
        anna.Do(() => GameService.Instance.OnCSHouseGameJoin(3));
        park.Run(0.5);
        EnterLobby(park, ben, SubGameType.Billiard);
        EnterLobby(park, carl, SubGameType.Billiard);
        SwitchMode(DefProto.HouseGame.Types.ModeType.Mt1V1);
        // Ben came before carl, so he keeps a seat and carl loses his. Order sorts the uids, which
        // makes the result independent of the seats but relies on anna's uid being lower than
        // ben's.
        Assert.Equal([anna.Uid, ben.Uid], GetSeatedUids(carl).Order());
        park.RunUntil(() => carl.World.FindAll<Text>().Any(text => text.Value == "这个玩法只有2个位置，有人让座你就能玩"));

        // The half second after the request lets the new mode take effect before the next player
        // enters or the seats are read.
        void SwitchMode(DefProto.HouseGame.Types.ModeType mode)
        {
            anna.Do(() => GameService.Instance.CSHouseGameChangeModel(mode, null, null));
            park.Run(0.5);
        }
    }

    /// <summary>The game has only two seats, so one of the three friends has to watch.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Spectator_returns_to_the_same_lobby_as_their_friends(bool leavesEarly)
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        EnterLobby(park, anna);
        EnterLobby(park, ben);
        // Ben gives his seat up of his own accord, and the pause makes it free before carl enters.
        ben.Press("离开座位");
        park.Run(0.5);
        EnterLobby(park, carl);
        foreach (var player in (ParkPlayer[])[anna, carl]) player.Press("准备");
        anna.Press("开始游戏");
        park.RunUntil(() => new[] { anna, ben, carl }.All(player => player.Do(TestPark.IsInMiniGame)));
        park.Run(1);
        // In both cases ben, the spectator, leaves last. The theory changes only how anna, the
        // first one, leaves: by quitting the running game or through the way back that the windows
        // use.
        foreach (var player in (ParkPlayer[])[anna, carl, ben])
        {
            player.Do(leavesEarly && player == anna ? App.ForceQuitSubGame : () => App.QuitToGameEntry());
            park.WaitForLobby(player);
            park.Run(1);
        }
        // One distinct HouseId for three players means that they are in the same lobby.
        Assert.Single(new[] { anna, ben, carl }.Select(player => player.Do(() => HostAppInfo.Instance.HouseId)).Distinct());

        anna.Do(SubGameNavigation.ReturnToPark);
        // Anna's seat is free now, and ben gets it without pressing anything.
        park.RunUntil(() => GetSeatedUids(ben).Contains(ben.Uid));
        // This time ben gives up a seat he was given. When carl leaves and frees another one, ben
        // must not be seated again against his choice.
        ben.Press("离开座位");
        park.Run(0.5);
        carl.Do(SubGameNavigation.ReturnToPark);
        park.Run(1);
        Assert.DoesNotContain(ben.Uid, GetSeatedUids(ben));
    }

    /// <summary>
    /// Carl joins a running match as a spectator and returns to the lobby before ben does. Ben's
    /// seat has to be kept for him during that time.
    /// </summary>
    [Fact]
    public void Spectator_does_not_take_a_players_seat_after_a_round()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        // The shared room id links the three, so that carl is led into the running game of the
        // other two when he asks for a lobby.
        foreach (var player in new[] { anna, ben, carl }) player.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
        park.Play(SubGameType.FindSomething, anna, ben);
        carl.Do(() => SubGameNavigation.GoToLobby(SubGameType.FindSomething));
        park.RunUntil(() => carl.Do(TestPark.IsInMiniGame));
        // Waits up to 200 steps for the end of the round as the spectator sees it.
        for (var i = 0; i < 200 && carl.Window is not UISeekLose; i++) park.Wait(1);
        foreach (var player in new[] { anna, carl, ben })
        {
            player.Do(() => App.QuitToGameEntry());
            park.WaitForLobby(player);
            park.Run(1);
        }
        // Compares the complete list, so carl must be without a seat although he was there before
        // ben.
        Assert.Equal([anna.Uid, ben.Uid], GetSeatedUids(anna));
    }

    /// <summary>
    /// With four seats, partners sit two seats apart. The server has to place the friends
    /// accordingly, and the pair is broken up only when ben moves himself.
    /// </summary>
    [Fact]
    public void Friends_are_partners_in_a_parkour_lobby_until_one_takes_another_seat()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => GameManager.Instance.ChangeAvatar(300004));
        foreach (var player in new[] { anna, ben }) EnterLobby(park, player, SubGameType.Parkour);
        park.RunUntil(() => GetSeatedUids(anna).Count == 4);
        Assert.Equal(ben.Uid, anna.Do(() => FormTeamDataManager.Instance.PartnerUid));
        // Four different pictures for four players, so no resident looks like one of the friends
        // or like another resident.
        Assert.Equal(
            4, anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players.DistinctBy(player => player.User.PhotoUrl).Count()));

        // IsAi is 1 for a resident, so ben takes over the seat of a resident, who has to make
        // room. He then sits apart from anna but remains in her lobby.
        ben.Press(ben.World.FindAll<UIFormTeamPlayer>().First(seat => seat.player?.IsAi == 1).OnClickAddPlayer);
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.PartnerUid) != ben.Uid);
        Assert.Contains(ben.Uid, GetSeatedUids(anna));
    }

    /// <summary>
    /// Three lobbies with four seats each hold twelve people, three of whom are the friends. The
    /// other nine must be nine different residents.
    /// </summary>
    [Fact]
    public void Resident_is_never_in_two_lobbies_at_the_same_time()
    {
        using var park = new TestPark();
        SubGameType[] games = [SubGameType.Parkour, SubGameType.BombCat, SubGameType.BridgeRace];
        var friends = games.Select((game, index) => (Player: park.Join($"friend{index}"), Game: game)).ToList();
        foreach (var (player, game) in friends) EnterLobby(park, player, game);
        park.RunUntil(() => friends.TrueForAll(friend => GetSeatedUids(friend.Player).Count == 4));
        var names = friends.SelectMany(
            friend => friend.Player.Do(
                () => FormTeamDataManager.Instance.GetHouseGameData()!.Players.Select(seated => seated.User.Nickname).ToList())).ToList();
        // The nickname serves as identity. If one occurred twice, Distinct would return a shorter
        // list and the comparison would fail.
        Assert.Equal(names.Distinct(), names);
    }

    [Fact]
    public void Resident_is_never_in_a_game_and_in_the_woods_at_the_same_time()
    {
        // With only eight residents for two places, a resident who is counted twice is likely to
        // be noticed.
        using var park = new TestPark(residents: 8);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.FishIO, anna);
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.RunUntil(() => ben.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.MainScene && ben.Self is not null);
        // The collection is fetched once, and the next wait relies on its Count growing as fish
        // appear.
        var fish = anna.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>())!.FishDict.Values;
        park.RunUntil(() => fish.Count > 10);
        // The names in the woods come from the server's scene, those of the fish from anna's
        // client.
        var people = park.Server.Find(ben.Uid)!.Scene!.Players.Select(player => player.Account.User.NickName).ToList();
        // Without enough people in the woods, the empty intersection below would prove nothing.
        Assert.True(people.Count > 5);
        Assert.Empty(people.Intersect(fish.Select(one => one.fishData.PlayerName)));
    }

    [Fact]
    public void Friends_can_watch_a_game_as_spectators()
    {
        using var park = new TestPark();
        var players = new[] { "anna", "ben", "carl" }.Select(name => park.Join(name)).ToArray();
        foreach (var player in players) player.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
        park.Play(SubGameType.Gobang, players[..2]);
        var carl = players[2];
        carl.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
        // GobangInfo has to be present as well, so carl must have received the state of the round
        // and not merely have opened the game.
        park.RunUntil(
            () =>
                carl.Do(
                    () =>
                        !SubGameManager.CheckNull()
                            && SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>() is { GobangInfo: not null, IsSpectator: true }));
        // One of the two players quits, and the spectator has to come back to the lobby without
        // pressing anything.
        players[0].Do(App.ForceQuitSubGame);
        park.WaitForLobby(carl);
    }

    /// <summary>
    /// MemberData needs a public static member. Every entry of SubGames.All becomes a case of its
    /// own, so a game added there is covered by the tests that use this list.
    /// </summary>
    public static TheoryData<SubGameType> GamesWithSpectators => [.. SubGames.All];

    /// <summary>
    /// Anna is the only friend who plays, and her opponents, if any, are residents. When she quits,
    /// the game has no reason to go on, and ben must not be left in it.
    /// </summary>
    [Theory, MemberData(nameof(GamesWithSpectators))]
    public void Spectator_returns_to_the_lobby_when_the_last_player_leaves(SubGameType game)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben })
        {
            player.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
            player.Do(() => SubGameNavigation.GoToLobby(game));
            park.WaitForLobby(player);
        }
        // Ben has to free his seat before the start in order to come along as a spectator.
        ben.Press("离开座位");
        anna.Press("准备");
        // Residents in the other seats need time to get ready.
        park.Run(4);
        anna.Press("开始游戏");
        park.RunUntil(
            () =>
                new[] { anna, ben }.All(
                    player => player.Do(() => !SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame() is not null)));
        park.Run(3);
        anna.Do(App.ForceQuitSubGame);
        park.WaitForLobby(ben);
    }

    [Theory]
    [InlineData(SubGameType.Billiard)]
    [InlineData(SubGameType.Gobang)]
    public void Spectator_returns_to_the_lobby_when_the_round_ends_before_they_arrive(SubGameType game)
    {
        using var park = new TestPark();
        // The long delay gives anna time to quit while ben is still on the way.
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.5));
        foreach (var player in new[] { anna, ben }) player.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
        park.Play(game, anna);
        ben.Do(() => SubGameNavigation.GoToLobby(game));
        // Asks the server, not ben's client: as soon as he is assigned to a lobby there, the round
        // is ended, before the slow client can have followed.
        park.RunUntil(() => park.Server.Get<Server.Lobbies>().Find(park.Server.Find(ben.Uid)!) is not null);
        anna.Do(App.ForceQuitSubGame);
        park.Run(5);
        park.WaitForLobby(ben);
    }

    /// <summary>Two friends play while the third one watches. In each round, a different friend leaves first.</summary>
    [Theory, MemberData(nameof(GamesWithSpectators))]
    public void Friends_return_to_the_same_lobby_in_any_order(SubGameType game)
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        EnterLobby(park, anna, game);
        // Carl enters before ben and gives up his seat, so that ben can take it and carl is the
        // one who watches.
        EnterLobby(park, carl, game);
        carl.Press("离开座位");
        park.Run(0.5);
        EnterLobby(park, ben, game);
        // In the three rounds anna, carl and ben take turns at leaving first. The lobby is used
        // again for the next round, so a friend who strays in one round would also spoil the
        // following one.
        foreach (var order in (ParkPlayer[][])[[anna, ben, carl], [carl, anna, ben], [ben, carl, anna]])
        {
            // Carl may have been given a seat when he came back. He has to free it, because anna
            // and ben need both seats in games for two.
            if (GetSeatedUids(anna).Contains(carl.Uid)) carl.Press("离开座位");
            park.Run(0.5);
            // A player who returned without a seat has to join again before the ready button is of
            // use.
            foreach (var player in (ParkPlayer[])[anna, ben])
                if (!player.Do(() => FormTeamDataManager.Instance.SelfIsInTeam)) player.Press(park.WaitForLobby(player).OnClickJoinGame);
            foreach (var player in (ParkPlayer[])[anna, ben]) player.Press(park.WaitForLobby(player).OnClickPrepare);
            park.Run(4);
            // The role of master may pass to the other player between rounds, so the one who can
            // press start is looked up each time.
            var master = anna.Do(() => FormTeamDataManager.Instance.SelfIsMaster) ? anna : ben;
            master.Press(park.WaitForLobby(master).OnClickStart);
            park.RunUntil(() => Array.TrueForAll(order, player => player.Do(TestPark.IsInMiniGame)));
            park.Run(1);
            foreach (var player in order)
            {
                // The first to leave quits a running game, while the others go back the way the
                // windows do.
                player.Do(player == order[0] ? App.ForceQuitSubGame : () => App.QuitToGameEntry());
                park.WaitForLobby(player);
                park.Run(1.5);
            }
            Assert.Single(order.Select(player => player.Do(() => HostAppInfo.Instance.HouseId)).Distinct());
        }
    }

    /// <summary>
    /// Adds parkour to the games from SubGames.All.
    /// </summary>
    public static TheoryData<SubGameType> AllGames => [SubGameType.Parkour, .. SubGames.All];

    [Theory, MemberData(nameof(AllGames))]
    public void Player_stays_in_the_match_when_the_network_fails_for_half_a_minute(SubGameType game)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0.02), park.Join("ben"));
        park.Play(game, anna, ben);
        // Gives the match time to get going before the connection fails.
        park.Run(6);
        var scene = park.Server.Find(anna.Uid)!.Scene;
        // The connection is gone for 30 seconds. The message is checked after 25 of them, and the
        // following 11 seconds reach past the end of the failure, to 36.
        anna.Connection!.Interrupt(30);
        park.Wait(25);
        Assert.Contains(anna.World.FindAll<Text>(), text => text.Value == "网络断了，正在重新连接……");
        park.Run(11);
        Assert.True(anna.Do(() => GameService.Instance.IsLogin));
        Assert.Empty(anna.World.FindAll<UIMsgBox>());
        // Same compares references, so the server must have kept anna in the very scene she was
        // in, not put her into a new one.
        Assert.Same(scene, park.Server.Find(anna.Uid)!.Scene);
        Assert.Contains(scene!.Players, player => player.Uid == ben.Uid);
        Assert.True(anna.Do(TestPark.IsInMiniGame));
    }

    [Theory]
    [InlineData(SubGameType.Gobang)]
    [InlineData(SubGameType.Parkour)]
    public void Player_sees_one_error_message_when_the_connection_fails_on_the_way_into_a_game(SubGameType game)
    {
        using var park = new TestPark();
        var anna = park.Join("anna", delay: 0.02);
        var lobby = EnterLobby(park, anna, game);
        anna.Press(lobby.OnClickPrepare);
        // The start would be refused while someone is not ready, so the wait covers anna's own
        // flag and the residents as well.
        park.RunUntil(
            () =>
                anna.Do(
                    () =>
                        FormTeamDataManager.Instance.ParkourIsReady
                            && FormTeamDataManager.Instance.GetHouseGameData()!.Players.All(player => player.IsReady)));
        anna.Press(lobby.OnClickStart);
        // The form has closed but the game is not yet checked for, which places the failure on the
        // way between the two.
        park.RunUntil(() => anna.World.FindFirst<UIFormTeam>() is null);
        // The failure lasts longer than the 90 seconds of the wait, so the connection does not
        // come back during the test. Comparing the whole list of boxes makes a second message fail
        // the test.
        anna.Connection!.Interrupt(120);
        park.Wait(90);
        Assert.Equal(["网络异常，请保持网络通畅后重新进入。"], anna.World.FindAll<UIMsgBox>().Select(box => box.txtContent.Value));
        // Ignore the error about entering the scene, because it is expected without a connection.
        anna.Errors.Clear();
    }

    [Fact]
    public void Player_sees_one_error_message_when_the_connection_fails_on_the_way_into_a_lobby()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // EnterLobby would wait for a seat, but the connection has to fail directly after the
        // request.
        anna.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
        anna.Connection!.Interrupt(60);
        park.Wait(55);
        // On the way into a lobby the message comes as a UIFormTeamTip, not as the UIMsgBox used
        // on the way into a game. The failure still has five seconds to run at this point.
        Assert.Equal(["网络异常，请保持网络通畅后重新进入。"], anna.World.FindAll<UIFormTeamTip>().Select(tip => tip.TipContent.Value));
    }

    [Fact]
    public void Player_in_a_lobby_sees_only_one_message_when_the_park_closes()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        EnterLobby(park, anna);
        // The argument names someone other than anna, so she is among those who are disconnected.
        park.Server.DisconnectOthers("ben");
        park.RunUntil(() => anna.World.FindFirst<UIMsgBox>()?.txtContent.Value.Contains("关闭了乐园", StringComparison.Ordinal) == true);
        // The lobby has its own tip for a lost connection, which must not appear in addition to
        // the box about the closed park.
        Assert.Empty(anna.World.FindAll<UIFormTeamTip>());
    }

    [Fact]
    public void Player_can_return_to_the_lobby_after_their_account_was_used_elsewhere()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Gobang, anna, ben);
        // A second connection under the same name pushes out the client that is in the game.
        park.Connect("anna");
        park.RunUntil(() => anna.World.FindAll<UIMsgBox>().Count > 0);
        // Ben's game ends because his opponent is gone, so anna cannot simply return to the round.
        park.RunUntil(() => ben.Window is SubGameGobangExit);
        var box = anna.World.FindAll<UIMsgBox>().Single();
        Assert.Equal("你的账号已在别处登录。", box.txtContent.Value);
        // Answering the box must connect anna again and lead her to a lobby, where the last wait
        // also demands a seat.
        anna.Do(() => box.OnBtnClick(0));
        park.WaitForLobby(anna);
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
    }

    /// <summary>
    /// Lists the seated players in the order of the lobby data, residents included, as the given
    /// player's client knows them. The result is empty while that client has no lobby data, so the
    /// waits can call it at any time. Two clients may differ for a moment, which is why some tests
    /// ask more than one.
    /// </summary>
    private static List<long> GetSeatedUids(ParkPlayer player) =>
        [.. player.Do(() => FormTeamDataManager.Instance.GetHouseGameData())?.Players.Select(seat => seat.User.Uid) ?? []];

    /// <summary>
    /// Waits twice, because the form appears before the server's data has given the player a seat.
    /// It is therefore unsuitable for a player who is only going to watch; those tests call
    /// GoToLobby themselves. The default game has two seats, and several tests rely on two players
    /// filling such a lobby.
    /// </summary>
    private static UIFormTeam EnterLobby(TestPark park, ParkPlayer player, SubGameType game = SubGameType.Gobang)
    {
        player.Do(() => SubGameNavigation.GoToLobby(game));
        var lobby = park.WaitForLobby(player);
        park.RunUntil(() => player.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
        return lobby;
    }
}
