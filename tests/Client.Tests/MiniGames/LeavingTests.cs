/*
 * Checks what the remaining players see when others leave a mini game, lose their connection, or
 * want another round or another game. A test joins players to a park with residents, starts a
 * round through the lobby, lets it end, and then presses result buttons or answers invitations on
 * single clients. StartGame or park.Play must come first, since FinishRound expects a running
 * round and drives it until the settlement. Where a round would take too long, table values are
 * lowered before it starts.
 */
using System.Numerics;
using Client.Tests.Social;
using Client.Tests.Wandering;
using ModeType = DefProto.HouseGame.Types.ModeType;
using State = DefProto.Billiards.Types.State;

namespace Client.Tests.MiniGames;

public sealed class LeavingTests : IDisposable
{
    public enum Moment
    {
        /// <summary>
        /// The others go 0.3 seconds after the start was pressed, without waiting for anyone to
        /// arrive in the game.
        /// </summary>
        OnTheWay,
        Playing,

        /// <summary>The players disconnect instead of leaving the game properly.</summary>
        CutOff,
        /// <summary>
        /// The round has been played out, and the players have chosen nothing for 9 seconds.
        /// </summary>
        Result,
    }

    private readonly TestPark park = new(residents: 3, frameRate: 30);

    /// <summary>
    /// Combines each game, with Parkour added, with each moment. A new Moment value becomes a case
    /// by itself, and is treated like Playing unless the test names it.
    /// </summary>
    public static IEnumerable<object[]> Cases =>
        from game in SubGames.All.Append(SubGameType.Parkour)
        from moment in Enum.GetValues<Moment>()
        select new object[] { game, moment };

    public void Dispose() => park.Dispose();

    [Theory, MemberData(nameof(Cases))]
    public void Remaining_player_is_told_who_left_and_does_not_get_stuck(SubGameType game, Moment moment)
    {
        // Give each team only one health point, so that the first move ends the game.
        park.Server.Tables.Get<Tables.TableMatchThree_Config>()!.Rows[0].TeamHP2v2 = 1;
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Five games get a third player, so Ben has to cope with two departures in a row, first
        // Anna's and then Carl's.
        List<ParkPlayer> players = game is SubGameType.BombCat or SubGameType.BridgeRace or SubGameType.Billiard
            or SubGameType.Eliminate or SubGameType.Parkour
            ? [anna, ben, park.Join("carl")]
            : [anna, ben];
        StartGame(game, players);
        if (moment == Moment.OnTheWay) park.Run(0.3);
        else park.RunUntil(() => players.TrueForAll(player => player.Do(TestPark.IsInMiniGame)));
        if (moment == Moment.Result)
        {
            FinishRound(game, players);
            // Wait until the residents want to play another round.
            park.Wait(9);
        }
        else if (moment != Moment.OnTheWay) park.Wait(12);

        foreach (var gone in players.Where(player => player != ben))
        {
            // The name is read before the player goes, because it comes from their own client,
            // which may be closed next.
            var message = $"{gone.Do(() => DataManager.Instance.nickName)}离开了游戏";
            // On the way to a race, there is no exit button, so the players close the whole game.
            if (moment == Moment.CutOff || (game, moment) == (SubGameType.Parkour, Moment.OnTheWay)) park.CloseClient(gone);
            else gone.Do(App.ForceQuitSubGame);
            // Wait up to 150 seconds, because the server keeps a disconnected player's seat for a while.
            for (var i = 0; i < 300 && !IsTold() && ben.Do(IsGameInProgress); i++)
                park.Wait(0.5);
            // The loop above also stops once Ben's game is no longer in progress. This wait still
            // demands the message, so in the Playing and Result cases it is not enough that the
            // game just ends.
            park.RunUntil(IsTold);

            // The pattern binds tighter than &&, so for both CutOff and OnTheWay it is enough that
            // Ben's game has ended. In the other cases he needs a text with the leaver's name, or
            // the general one that the other side has left and the round ends here.
            bool IsTold() => ben.World.FindAll<Text>().Any(text => text.Value == message || text.Value == "对方已经离开，这局就到这里啦。")
                || (moment is Moment.CutOff or Moment.OnTheWay && ben.Do(() => !IsGameInProgress()));
        }
        park.Run(6);
        // After a result, Ben must still have a window in front of him from which he can go on.
        if (moment == Moment.Result) Assert.True(ben.Do(() => TestPark.IsInMiniGame() && UIRoot.Front is not null));
        // Null means that the random player got Ben out without a problem. The fixed seed makes
        // its choices repeatable.
        Assert.Null(new RandomPlayer(park, "ben", new Random(1), ben).LeaveActivityOrGetProblem());
    }

    [Fact]
    public void Player_is_told_when_their_opponent_loses_the_connection()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.02));
        park.Play(SubGameType.Gobang, anna, ben);
        // The cut lasts 25 seconds. The waits below add up to at least 12 + 20 = 32, so the gap is
        // over when both players must still be in the round.
        ben.Connection!.Interrupt(25);
        park.Wait(12);
        WaitForLostConnectionMessage(anna);
        park.Wait(20);
        Assert.True(anna.Do(TestPark.IsInMiniGame) && ben.Do(TestPark.IsInMiniGame));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Message_about_an_opponents_lost_connection_is_repeated(bool hasQuit)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.02));
        park.Play(SubGameType.Billiard, anna, ben);
        // A closed client and a cut of 50 seconds must look the same to Anna. The fixed waits add
        // up to 12 + 3 * 4 = 24 seconds, which the cut outlasts.
        if (hasQuit) park.CloseClient(ben);
        else ben.Connection!.Interrupt(50);
        park.Wait(12);
        for (var i = 0; i < 3; i++)
        {
            WaitForLostConnectionMessage(anna);
            // Gives the message time to disappear, so that one shown a single time does not
            // satisfy the next check as well.
            park.Wait(4);
        }
    }

    /// <summary>
    /// The text contains Ben's name, so this works for tests in which he is the one who drops out.
    /// </summary>
    private void WaitForLostConnectionMessage(ParkPlayer player) =>
        park.RunUntil(() => player.World.FindAll<Text>().Any(text => text.Value == "ben的网络断了，等TA回来……"));

    [Theory]
    [InlineData(SubGameType.Eliminate)]
    [InlineData(SubGameType.FindSomething)]
    public void Player_is_told_why_there_is_no_next_round_when_the_opponent_leaves(SubGameType game)
    {
        // StartGame switches Eliminate to two against two, so TeamHP2v2 is the value to lower.
        park.Server.Tables.Get<Tables.TableMatchThree_Config>()!.Rows[0].TeamHP2v2 = 1;
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        StartGame(game, [anna, ben]);
        park.RunUntil(() => ben.Do(TestPark.IsInMiniGame));
        FinishRound(game, [anna, ben]);
        // Ben must ask for the next round before Anna quits. His wish then fails for lack of
        // players, and the text has to tell him so.
        ben.Do(() =>
        {
            if (game == SubGameType.Eliminate) GameService.Instance.OnCSMatchThreeAgain(true);
            else GameService.Instance.OnCSFindSomethingNext(true);
        });
        park.Run(0.5);
        anna.Do(App.ForceQuitSubGame);
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "人不够了，先回到大厅"));
    }

    [Theory]
    [InlineData(SubGameType.Gobang)]
    [InlineData(SubGameType.FindSomething)]
    public void Exit_prompt_closes_when_the_round_ends(SubGameType game)
    {
        List<ParkPlayer> players = [park.Join("anna"), park.Join("ben")];
        park.Play(game, [.. players]);
        // Ben opens the exit question and does not answer it. The end of the round must close it
        // for him and leave him in the game.
        players[1].Hand.Press(Key.Escape);
        park.RunUntil(IsAsked);
        FinishRound(game, players);
        park.RunUntil(() => !IsAsked());
        Assert.True(players[1].Do(TestPark.IsInMiniGame));

        bool IsAsked() => players[1].Do(() => UIRoot.Front) is UIMsgBox or UISeekExit;
    }

    [Theory]
    [InlineData(SubGameType.Gobang, false, false)]
    [InlineData(SubGameType.BombCat, true, false)]
    [InlineData(SubGameType.BombCat, false, true)]
    [InlineData(SubGameType.FishIO, false, true)]
    [InlineData(SubGameType.BridgeRace, true, false)]
    public void Friends_can_switch_to_another_game_together_after_a_round(SubGameType game, bool bothChoose, bool wantAnotherRound)
    {
        List<ParkPlayer> players = [park.Join("anna", delay: 0.2), park.Join("ben"), park.Join("carl")];
        // Gobang and FishIO are played by Anna and Ben alone; in the other games Carl stays as a
        // third player, who may want a rematch.
        if (game is SubGameType.Gobang or SubGameType.FishIO) players.RemoveAt(2);
        PlayUntilResult(game, players);
        if (wantAnotherRound) players[1..].ForEach(player => player.Press("再来一局"));
        players[0].Press("换个游戏");
        if (bothChoose) players[1].Press("换个游戏");
        players[0].Press("坦克大战");
        // If both choose, they pick different games, and either of them may become the one who is
        // asked. Anna's delay of 0.2 lets the two choices cross on their way.
        if (bothChoose) players[1].Press("火眼金睛");
        // Finds the player who is being asked to follow the other one to a new game.
        ParkPlayer? FindAsked() => players.Take(2).FirstOrDefault(player => player.World.FindAll<UIMsgSecondaryBtnItem>().Count > 0);
        park.RunUntil(() => FindAsked() is not null);
        FindAsked()!.AnswerQuestion("立即前往");
        // Both must end up in a lobby with at least two humans (IsAi == 0), with the old
        // settlement gone and the team window present.
        park.RunUntil(() => players.Take(2).All(player => player.Do(
            () => FormTeamDataManager.Instance.GetHouseGameData()?.Players.Count(other => other.IsAi == 0) >= 2
                && !FormTeamDataManager.Instance.IsSettlement && player.World.FindFirst<UIFormTeam>() is not null)));
        // Carl wanted a rematch and must be asked to come along too. With two players the range is
        // empty, and nothing happens.
        if (wantAnotherRound) players[2..].ForEach(player => player.AnswerQuestion("立即前往"));
    }

    [Fact]
    public void Friend_who_is_back_in_the_lobby_is_invited_to_the_next_game()
    {
        List<ParkPlayer> players = [park.Join("anna"), park.Join("ben")];
        PlayUntilResult(SubGameType.FindSomething, players);
        players[0].Press("换个游戏");
        // Ben chooses nothing and is back in the lobby before Anna picks a game, so the invitation
        // has to reach him there and not in the result window.
        park.WaitForLobby(players[1]);
        park.Wait(10);
        players[0].Press("坦克大战");
        players[1].AnswerQuestion("立即前往");
        park.RunUntil(() => players[1].Do(() => FormTeamDataManager.Instance.GetPlayerDataByUid(players[0].Uid)) is not null);
        Assert.Equal((int)SubGameType.Tank, players[1].Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.GameData.Type));
    }

    [Fact]
    public void Players_can_start_the_next_round_without_an_unresponsive_player()
    {
        List<ParkPlayer> players = [park.Join("anna"), park.Join("ben"), park.Join("carl")];
        PlayUntilResult(SubGameType.BombCat, players);
        foreach (var player in players[..2]) player.Press("再来一局");
        // Carl gives no answer. The other two must not be stuck with the result, so all three are
        // expected in the lobby after about a minute.
        park.Wait(58);
        foreach (var player in players) park.WaitForLobby(player);
        park.Run(2);
        // Ben presses "not waiting any longer", which starts the round although Carl has not
        // reacted.
        players[1].Press("不等了");
        park.RunUntil(() => players.TrueForAll(player => player.Do(TestPark.IsInMiniGame)));
        // All three are in the game, but Carl has no seat in it and just watches.
        Assert.Equal([true, true, false], players.Select(player => player.Do(() => FormTeamDataManager.Instance.SelfIsInTeam)));
    }

    /// <param name="isInvited">Whether the latecomer watches the round, because a player has invited them. Otherwise, they are only a
    /// friend, and wait in another lobby.</param>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Latecomer_gets_a_seat_in_the_next_round(bool isInvited)
    {
        List<ParkPlayer> players = [park.Join("anna"), park.Join("ben"), park.Join("carl", delay: 0.6)];
        if (isInvited)
        {
            players[0].Do(() => SubGameNavigation.GoToLobby(SubGameType.BombCat));
            park.WaitForLobby(players[0]);
            park.RunUntil(() => players[0].Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
            players[0].Do(() => GameService.Instance.InviteToLobby(players[2].Uid, _ => { }));
            // Carl postpones, so the round starts without him and he arrives in the middle of it.
            players[2].AnswerQuestion("稍等一下");
        }
        else Partners.MakeFriends(park, players[0], players[2]);
        park.Play(SubGameType.BombCat, [.. players[..2]]);
        players[2].Do(() => SubGameNavigation.GoToLobby(SubGameType.BombCat));
        park.RunUntil(() => isInvited ? players[2].Do(TestPark.IsInMiniGame) : players[2].World.FindFirst<UIFormTeam>() is not null);
        FinishRoundAndAskForRematch(SubGameType.BombCat, players[..2]);
        // The game returns to the lobby, because a third player wants to join.
        park.WaitForLobby(players[0]);
        // Carl has to be in Anna's lobby in both cases, even if he waited in another one before.
        Assert.NotNull(players[0].Do(() => FormTeamDataManager.Instance.GetPlayerDataByUid(players[2].Uid)));
        park.RunUntil(() => players[0].ReadTexts().Contains("carl也想玩，先回到大厅"));
        park.WaitForLobby(players[2]);
        players[2].Press("准备");
        park.Run(1);
        players[0].Press("开始游戏");
        // Being in the game is not enough, since a spectator is there too; SelfIsInTeam shows that
        // Carl has a seat.
        park.RunUntil(
            () => players.TrueForAll(player => player.Do(() => TestPark.IsInMiniGame() && FormTeamDataManager.Instance.SelfIsInTeam)));
    }

    [Fact]
    public void Latecomer_gets_a_seat_after_a_minute_if_their_friend_has_left_the_computer()
    {
        List<ParkPlayer> players = [park.Join("anna"), park.Join("ben")];
        park.Play(SubGameType.BombCat, players[0]);
        players[0].Do(() => GameService.Instance.InviteToLobby(players[1].Uid, _ => { }));
        players[1].AnswerQuestion("稍等一下");
        players[1].Do(() => SubGameNavigation.GoToLobby(SubGameType.BombCat));
        park.RunUntil(() => players[1].Do(TestPark.IsInMiniGame));
        // The list holds just Anna, so FinishRound takes her as both first and last player. She
        // chooses nothing afterwards.
        FinishRound(SubGameType.BombCat, players[..1]);
        // After a minute without a choice by Anna, Ben must be taken from watching to the lobby
        // and get a seat.
        park.Wait(61);
        park.WaitForLobby(players[1]);
        park.RunUntil(() => players[1].Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
    }

    [Fact]
    public void Latecomer_who_has_played_alone_joins_their_friends_for_the_next_round()
    {
        List<ParkPlayer> players = [park.Join("anna"), park.Join("ben"), park.Join("carl")];
        Partners.MakeFriends(park, players[0], players[2]);
        park.Play(SubGameType.BombCat, [.. players[..2]]);
        // Carl's round has to end while Anna's is still running, or he would not be told below to
        // watch her table.
        PlayUntilResult(SubGameType.BombCat, players[2..]);
        players[2].Press("再来一局");
        park.RunUntil(() => players[2].ReadTexts().Contains("anna那桌已经开始了，你先观战吧"));
        FinishRoundAndAskForRematch(SubGameType.BombCat, players[..2]);
        park.WaitForLobby(players[0]);
        Assert.NotNull(players[0].Do(() => FormTeamDataManager.Instance.GetPlayerDataByUid(players[2].Uid)));
    }

    /// <summary>The player asks for another round before the invitation to another game arrives.</summary>
    [Fact]
    public void Player_who_postpones_an_invitation_is_not_sent_into_another_round()
    {
        List<ParkPlayer> players = [park.Join("anna"), park.Join("ben")];
        PlayUntilResult(SubGameType.BombCat, players);
        players[1].Press("再来一局");
        players[0].Press("换个游戏");
        players[0].Press("坦克大战");
        players[1].AnswerQuestion("稍等一下");
        // Gives the rematch that Ben asked for time to begin if his wish still counted. Postponing
        // the invitation must have withdrawn it, so that he can follow the second invitation.
        park.Run(25);
        players[0].Do(() => GameService.Instance.InviteToLobby(players[1].Uid, _ => { }));
        players[1].AnswerQuestion("立即前往");
        park.RunUntil(() => players[1].Do(() => FormTeamDataManager.Instance.GetPlayerDataByUid(players[0].Uid)) is not null);
    }

    /// <summary>With three names, the third player leaves just before the next round.</summary>
    [Theory]
    [InlineData("anna", "ben")]
    [InlineData("anna", "ben", "carl")]
    public void Player_can_play_another_round_before_following_a_friend_to_the_next_game(params string[] names)
    {
        var players = names.Select(name => park.Join(name)).ToList();
        PlayUntilResult(SubGameType.BombCat, players);
        players[0].Press("换个游戏");
        players[0].Press("坦克大战");
        players[1].AnswerQuestion("稍等一下");
        // Here Ben asks for the rematch after postponing the invitation, so, unlike in the test
        // above, his wish must count.
        players[1].Press("再来一局");
        // The range is empty for two names. A third player goes back to the park a second later,
        // and the round must begin without them.
        foreach (var other in players[2..])
        {
            park.Run(1);
            other.Do(SubGameNavigation.ReturnToPark);
        }
        park.RunUntil(() => !players[1].Do(() => FormTeamDataManager.Instance.IsSettlement));
        // The settlement might also end with a return to the lobby, so this makes sure that Ben is
        // in a round.
        Assert.True(players[1].Do(TestPark.IsInMiniGame));
    }

    [Fact]
    public void Message_window_stays_open_while_a_round_starts_and_ends()
    {
        List<ParkPlayer> players = [park.Join("anna"), park.Join("ben")];
        var (anna, ben) = (players[0], players[1]);
        anna.Do(() => ImManager.Instance.Meet(ben.Uid));
        ben.AnswerQuestion("接受");
        foreach (var player in players)
        {
            player.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
            player.Press(park.WaitForLobby(player).OnClickPrepare);
        }
        ben.Press(ben.World.FindFirst<LetterButton>()!.OnClickLetters);
        park.RunUntil(() => ben.Window is UISocialize { sessionList.Rows.Count: > 0 });
        var window = (UISocialize)ben.Window!;
        ben.Do(() => window.SelectFriend("anna"));
        // One character is typed in each phase: in the lobby, in the round, after its end, and
        // once Anna is back in the lobby. "等我写完" arrives whole only if the window has kept its
        // draft and the keyboard all along.
        ben.Hand.TypeText("等");
        anna.Press(park.WaitForLobby(anna).OnClickStart);
        park.RunUntil(() => players.TrueForAll(player => player.Do(TestPark.IsInMiniGame)));
        ben.Hand.TypeText("我");
        FinishRound(SubGameType.Gobang, players);
        park.Run(4);
        ben.Hand.TypeText("写");
        anna.Do(() => GameService.Instance.CSGobangAgain(false));
        park.WaitForLobby(anna);
        ben.Hand.TypeText("完");
        ben.Hand.Press(Key.Enter);
        park.RunUntil(() => anna.Do(() => SocialChatMsgDataManager.Instance.GetData("ben").Any(letter => letter.textMsgInfo == "等我写完")));
        // Ben stays in the game while he is writing, although Anna has declined another round;
        // closing the window lets him go to the lobby.
        Assert.True(ben.Do(TestPark.IsInMiniGame));
        // The search is limited to the message window, because another open window may have such a
        // button too.
        ben.Press("close", inside: window);
        park.WaitForLobby(ben);
    }

    [Theory]
    [InlineData(SubGameType.BombCat)]
    [InlineData(SubGameType.FishIO)]
    public void Gift_offer_disappears_when_the_recipient_leaves(SubGameType game)
    {
        List<ParkPlayer> players = [park.Join("anna"), park.Join("ben")];
        park.Play(game, [.. players]);
        FinishRound(game, players);
        park.RunUntil(IsOffered);
        players[0].Do(App.ForceQuitSubGame);
        park.RunUntil(() => !IsOffered());

        // An offer counts while a gift window shows Anna's name in an active text, so a window
        // that is merely hidden is not an offer.
        bool IsOffered() => players[1].World.FindAll<UIPopWindow>()
            .Where(window => window is SubGameGiftOffer or SubGameBombCatGiftWindow)
            .Any(window => window.Object.GetAllBelow<Text>().Any(text => text.Value == "anna" && text.Object.IsActiveInTree));
    }

    [Theory]
    [InlineData(SubGameType.Gobang)]
    [InlineData(SubGameType.BombCat)]
    [InlineData(SubGameType.BridgeRace)]
    [InlineData(SubGameType.FishIO)]
    [InlineData(SubGameType.Eliminate)]
    public void Player_is_offered_no_gifts_after_a_round_with_residents_only(SubGameType game)
    {
        // This round starts through park.Play and not through StartGame, which does the switch to
        // two against two, so TeamHP is lowered instead of TeamHP2v2.
        park.Server.Tables.Get<Tables.TableMatchThree_Config>()!.Rows[0].TeamHP = 1;
        var anna = park.Join("anna");
        park.Play(game, anna);
        FinishRound(game, [anna]);
        // Wait, because gifts are offered only a few seconds after the result.
        park.Run(8);
        var words = anna.World.FindAll<Text>().Where(text => text.Object.IsActiveInTree).Select(text => text.Value).ToList();
        // Looks for the word for giving and for amounts of coins among the visible texts, so no
        // kind of gift window has to be named.
        Assert.DoesNotContain(words, word => word.Contains('送') || word.EndsWith("金币", StringComparison.Ordinal));
        anna.Press(game == SubGameType.BridgeRace ? "返回" : "再来一局");
    }

    [Theory]
    [InlineData(SubGameType.BridgeRace, "返回")]
    [InlineData(SubGameType.FishIO, "再来一局")]
    public void Result_window_button_does_not_move_when_a_gift_is_offered(SubGameType game, string button)
    {
        // The players stand idle, so the bridge race's gift condition is set to 0; the wait for an
        // offer below depends on one appearing.
        park.Server.Tables.Get<Tables.TableBridgeRace_Config>()!.Rows[0].BricksGiftCondition = 0;
        List<ParkPlayer> players = [park.Join("anna"), park.Join("ben")];
        park.Play(game, [.. players]);
        FinishRound(game, players);
        // The button's place is measured once the ending's show is over, so that its own animation
        // is not mistaken for a shift.
        park.RunUntil(() => players[0].Window is { } window && window.Get<RoundEnding>() is not null && window.IsShowOver());
        var position = FindButton();
        // The first position must be taken before the offer appears, or the comparison would prove
        // nothing.
        Assert.Null(players[0].World.FindFirst<SubGameGiftOffer>());
        park.RunUntil(() => players[0].World.FindFirst<SubGameGiftOffer>() is not null);
        park.Run(1);
        Assert.Equal(position, FindButton());
        players[0].Press(button);
        park.Run(1);
        // The button must still work beside the offer: pressing it removes the ending.
        Assert.Null(players[0].World.FindFirst<RoundEnding>());

        Vector2 FindButton() => players[0].Do(() => ButtonSearch.Middle(ButtonSearch.Find(players[0].World, button)!));
    }

    private void StartGame(SubGameType game, List<ParkPlayer> players)
    {
        foreach (var player in players)
        {
            player.Do(() => SubGameNavigation.GoToLobby(game));
            var lobby = park.WaitForLobby(player);
            park.RunUntil(() => player.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
            // The first player sets the mode before the others join and before anyone is ready.
            if (player == players[0] && game is SubGameType.Billiard or SubGameType.Eliminate)
            {
                player.Do(() => GameService.Instance.CSHouseGameChangeModel(ModeType.Mt2V2, null, null));
                park.Run(0.5);
            }
            player.Press(lobby.OnClickPrepare);
        }
        // Start is pressed once the lobby is full, residents included, and all are ready. The "is
        // var house" pattern just names the value, so that both conditions look at the same state.
        var first = players[0];
        park.RunUntil(
            () =>
                first.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!) is var house
                    && house.Players.Count == house.GameData.SlotNum
                    && house.Players.All(player => player.IsReady));
        first.Press(park.WaitForLobby(first).OnClickStart);
    }

    /// <summary>Returns whether the lobby's game is running, or its result is still being shown.</summary>
    private static bool IsGameInProgress() => FormTeamDataManager.Instance is { IsInGame: true } or { IsSettlement: true };

    /// <summary>Plays a round, and waits until every player can choose what to do next.</summary>
    private void PlayUntilResult(SubGameType game, List<ParkPlayer> players)
    {
        park.Play(game, [.. players]);
        FinishRound(game, players);
        // The settlement can begin before the result window offers a choice, so this waits for the
        // button that changes the game, on each client.
        foreach (var player in players)
            park.RunUntil(() => player.World.FindFirst<RoundEnding>() is { change.Object.IsActiveInTree: true });
    }

    private void FinishRoundAndAskForRematch(SubGameType game, List<ParkPlayer> players)
    {
        // Expects a round that is already running, unlike PlayUntilResult, which starts one. The
        // players then answer in list order, each once their own buttons show.
        FinishRound(game, players);
        foreach (var player in players)
        {
            park.RunUntil(() => player.World.FindFirst<RoundEnding>() is { change.Object.IsActiveInTree: true });
            player.Press("再来一局");
        }
    }

    /// <summary>Plays a round to its end. Most games end even if the players do nothing.</summary>
    private void FinishRound(SubGameType game, List<ParkPlayer> players)
    {
        // With one player, both names mean the same client. Parkour needs at least three players,
        // because its runner is players[2].
        var (anna, ben) = (players[0], players[^1]);
        // Let the third player run to the finish, because their resident teammate can't finish alone.
        if (game == SubGameType.Parkour) for (var runner = new Sprinter(players[2]); runner.SteerUnlessFinished();) park.Run();
        // Polls about once a second, at most 500 times, and asks the last player's client alone.
        // Another client may learn of the settlement a little later.
        for (var i = 0; i < 500 && !ben.Do(() => FormTeamDataManager.Instance.IsSettlement); i++)
        {
            park.Wait(1);
            // Anna fills row 3 and Ben row 9, so they do not block each other.
            if (game == SubGameType.Gobang)
                foreach (var (player, row) in new[] { (anna, 3), (ben, 9) }) player.Do(() => PutGobangPiece(row));
            if (game == SubGameType.Billiard) players.ForEach(player => player.Do(PlayWinningShot));
        }
        // Names the game in the failure, so that a newly added one that needs moves is easy to
        // recognise.
        Assert.True(
            ben.Do(() => FormTeamDataManager.Instance.IsSettlement),
            $"A round of {game} does not end by itself: its players have to play it here.");
    }

    private static void PutGobangPiece(int row)
    {
        // The players take turns, so half the piece count is the next free column in the player's
        // row: 0 and 1 pieces give column 0, 2 and 3 give column 1. With 8 pieces on the board,
        // the first player puts a fifth one in column 4 and has five in a row. Out of turn or
        // without a board, nothing happens.
        if (SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>() is { IsSelfTurn: true, GobangInfo: { } board })
            GameService.Instance.CSGobangPutPiece(board.Pieces.Count / 2, row);
    }

    /// <summary>Strikes the ball if it is the player's turn, and then reports that the player has won.</summary>
    private static void PlayWinningShot()
    {
        // Takes at most one step per call and relies on FinishRound to repeat it: strike, report
        // that the ball has stopped, then report the win for the round's current team. Without a
        // billiard round it does nothing.
        if (SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is not { CurrentRoundState: { } round }) return;
        if (round.State == State.Sstarting) GameService.Instance.StartShotBall(round.RoundId, DataManager.Instance.uid);
        else if (round.State == State.Sshotting) GameService.Instance.BallMoveEnd(round.RoundId);
        else GameService.Instance.BilliardWin(round.CurTeamId);
    }
}
