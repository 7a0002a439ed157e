/*
 * Plays billiard matches between simulated players in a TestPark and checks what their clients
 * show and store. A test starts a match with one of the Start helpers, which run the park until a
 * turn has begun; three of them return the players in a known order. Input goes through
 * HoldMouseButtonAt, which only sets the pointer and button, so time has to run before the next
 * change or a client may not notice it. State is read from a client inside player.Do, mostly
 * through small getters such as GetGame and GetCue. Network traffic and rolling balls take time,
 * so tests wait for a condition with RunUntil or RunUpTo90SecondsUntil before they compare two
 * clients.
 */
using State = DefProto.Billiards.Types.State;

namespace Client.Tests.MiniGames;

public sealed class BilliardTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for every test case, so each one gets its own
    /// park, and Dispose ends it even when an assertion fails.
    /// </summary>
    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Players_take_turns_and_see_the_same_table()
    {
        // StartMatch returns the player whose turn it is first, so "first" can strike and "second"
        // can't.
        var (first, second) = StartMatch();
        Assert.Equal(GetBallPositions(first), GetBallPositions(second));
        // The message is read from both clients, because the same turn must show the "your turn"
        // sprite to one player and the "other turn" sprite to the opponent.
        var (own, others) = (first.World.FindFirst<BilliardTurnMessage>()!, second.World.FindFirst<BilliardTurnMessage>()!);
        Assert.Equal((own.YourTurnSpr, others.OtherTurnSpr), (own.turnImg.Sprite, others.turnImg.Sprite));

        // A player can't strike while it is the other player's turn.
        PullPowerBar(second, 1);
        // The state is read from the first player's client. If the strike of the second player had
        // counted, the round would have left Sstarting.
        Assert.Equal(State.Sstarting, GetGame(first).CurrentRoundState!.State);
        // A full pull gives 50 steps. Other tests rely on this scale: a pull of 0.7 is about 35
        // steps.
        Assert.Equal("50", PullPowerBar(first, 1));
        // Waiting for Sshotting first proves that the opponent's client saw the shot itself, and
        // not just the round that follows it.
        park.RunUntil(() => GetGame(second).CurrentRoundState!.State == State.Sshotting);
        RunUpTo90SecondsUntil(() => GetGame(second).CurrentRoundId == 2);
        park.Run(1);
        Assert.Equal(GetBallPositions(first), GetBallPositions(second));
        // The two values must differ, so exactly one of the players has the turn.
        Assert.NotEqual(GetCue(first).isServer, GetCue(second).isServer);
        // This is checked on the client that only watched the shot, which must learn from the
        // network that balls were struck.
        Assert.True(second.Do(() => BilliardGameManager.Instance.ballsStriked));
    }

    /// <summary>
    /// Compares the two elements in surface coordinates, because their own rectangles may have
    /// different parents.
    /// </summary>
    [Fact]
    public void Row_of_remaining_balls_does_not_cover_the_microphone_button()
    {
        var (anna, _) = StartMatch();
        // Assigns the ball types directly, so that the row of balls is filled without a shot being
        // played.
        anna.Do(() => GetCue(anna).checkBallsTypes1(true));
        park.Run(1);
        var ball = PotedBallsGUIController.Find(anna.World)!.balls[0].Get<UIRect>()!;
        var microphone = anna.World.FindFirst<GameMicButton>()!.Get<UIRect>()!;
        // Corner + Actual is the far corner of the button. Its X must not exceed the near corner
        // of the first ball. The lower limit of 1 makes the test fail if the button has no real
        // position or size.
        Assert.InRange(microphone.ToSurface(microphone.Corner + microphone.Actual).X, 1, ball.ToSurface(ball.Corner).X);
    }

    [Fact]
    public void Spectator_sees_the_same_table_as_the_players()
    {
        // Chris joins the park but isn't passed to Play, so he can enter the lobby later as a
        // spectator.
        var chris = park.Join("chris");
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Put all three players in the same room, so that Chris can watch the match.
        foreach (var player in new[] { anna, ben, chris }) player.Do(() => HostAppInfo.Instance.GameRoomId = "room");
        park.Play(SubGameType.Billiard, anna, ben);
        RunUpTo90SecondsUntil(() => GetGame(ben).CurrentRoundState is not null);
        park.Run(1);
        // The order of turns isn't known here, because the match wasn't started by StartMatch. The
        // cue tells which of the two may strike.
        PullPowerBar(GetCue(anna).isServer ? anna : ben, 1);
        RunUpTo90SecondsUntil(() => GetGame(ben).CurrentRoundId == 2);
        // Lets part of the second turn pass before Chris enters. Otherwise, the clock comparison
        // below could succeed just because both clocks are still full.
        park.Wait(20);
        chris.Do(() => SubGameNavigation.GoToLobby(SubGameType.Billiard));
        park.RunUntil(
            () =>
                chris.Do(
                    () =>
                        !SubGameManager.CheckNull()
                            && SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is { IsGameRunning: true }));
        Assert.True(GetGame(chris).IsSpectator);
        Assert.Equal(GetBallPositions(anna), GetBallPositions(chris));

        park.Run(1);
        // The clocks are fractions of a turn, so the tolerance of 0.02 is two percent of the
        // turn's length.
        Assert.Equal(GetTurnTimeLeft(anna), GetTurnTimeLeft(chris), 0.02f);
        // The spectator pulls the bar just before the real player does. The round must still go
        // from 2 to 3, and the balls must match on both screens afterwards.
        PullPowerBar(chris, 1);
        PullPowerBar(GetCue(anna).isServer ? anna : ben, 0.7f);
        RunUpTo90SecondsUntil(() => GetGame(chris).CurrentRoundId == 3);
        park.Run(1);
        Assert.Equal(GetBallPositions(anna), GetBallPositions(chris));
        // When a player quits, the match ends for the spectator too, who must then see the
        // settlement window.
        anna.Do(App.ForceQuitSubGame);
        park.RunUntil(() => chris.Window is UIBilliardSettlement);
    }

    [Fact]
    public void Spectator_sees_whose_turn_it_is_in_a_match_of_four()
    {
        var players = new[] { park.Join("anna"), park.Join("ben"), park.Join("chris") };
        foreach (var player in players) player.Do(() => HostAppInfo.Instance.GameRoomId = "room");
        var chris = players[2];
        // Choosing the mode for four before Play gives Anna and Ben a resident each as partner, so
        // the turn text has to name two people.
        OpenLobbyForFour(players[0]);
        park.Play(SubGameType.Billiard, players[0], players[1]);
        chris.Do(() => SubGameNavigation.GoToLobby(SubGameType.Billiard));
        // The manager and its controller don't exist until Chris has entered the match. The
        // property pattern is false for null, so the wait simply goes on until there is some text.
        park.RunUntil(() => chris.Do(() => BilliardGameManager.Instance?.gameControllerScript?.task.Value is { Length: > 0 }));
        // The text means "the turn of anna (or ben) and somebody". The partner's name can be
        // anything, because it is a resident.
        Assert.Matches("^(anna|ben)和.+的回合$", chris.Do(() => BilliardGameManager.Instance.gameControllerScript!.task.Value));
    }

    /// <summary>
    /// The cases cover a fast connection, a fast connection that is lost twice, and a slow
    /// connection. The second player is disconnected once before moving the ball and once after it.
    /// </summary>
    [Theory]
    [InlineData(0, false)]
    [InlineData(0, true)]
    [InlineData(0.3, false)]
    public void Opponent_can_move_the_white_ball_after_a_foul(double delay, bool losesConnection)
    {
        var (first, second) = StartMatch(delay);
        // Aim so that the white ball hits no other ball, which is a foul.
        ClickTable(first, new Vector3(2, BallTable.BreakLine, 0));
        PullPowerBar(first, 0.1f);
        RunUpTo90SecondsUntil(() => GetGame(second).CurrentRoundId == 2);
        park.Run(1);
        if (losesConnection) DisconnectAndReturn(second, first);
        Assert.True(GetCue(second).isServer);
        // Both clients must agree on who may move the ball: the flag is set for the opponent and
        // not for the player who made the foul.
        Assert.True(second.Do(() => BilliardGameManager.Instance.hasCueInHand));
        Assert.False(first.Do(() => BilliardGameManager.Instance.hasCueInHand));

        // The drag starts at the white ball as the second player sees it, because pressing
        // elsewhere on the table would aim instead of picking up the ball.
        DragMouse(second, second.Do(() => BilliardGameManager.Instance.balls[0].Transform.Position), new Vector3(1, -4.5f, 0));
        // The wait grows with the delay: 1.2 seconds for a delay of 0.3, and nothing for a delay
        // of 0, where the run at the end of DragMouse is enough.
        park.Run(delay * 4);
        if (losesConnection) DisconnectAndReturn(second, first);
        Assert.Equal(GetBallPositions(first), GetBallPositions(second));
        // Ball 0 is the white ball, so it is the first entry of the text. It must lie where the
        // pointer released it, also on the screen of the player who didn't move it.
        Assert.Equal("1.00,-4.50", GetBallPositions(first).Split(' ')[0]);
    }

    [Fact]
    public void Quick_changes_of_aim_and_spin_are_not_lost_on_a_slow_connection()
    {
        var (first, second) = StartMatch(0.3);
        // The first click opens the spin control. The second one lands one unit to the right of
        // its centre, which must give a spin other than zero.
        ClickTable(first, first.World.FindFirst<CueSpinShow>()!.Transform.Position);
        park.Run(1);
        ClickTable(first, first.World.FindFirst<SpinController>()!.Transform.Position + new Vector3(1, 0, 0));
        Assert.NotEqual(default, GetCue(first).trickShotAdd);

        var wheel = first.World.FindFirst<ShotPowerFineTuning>()!.Transform.Position;
        var aim = GetAim(first);
        DragAndWait(wheel, wheel + new Vector3(0, 1, 0));
        // Arguments are evaluated from left to right, so the old aim is passed first and the
        // variable is updated after that. The next check then compares with the new aim.
        Assert.NotEqual(aim, aim = GetAim(first));
        // The aim is changed in a second way, by dragging on the table instead of the wheel. The
        // variable then holds the final aim, which the opponent must have too.
        DragAndWait(new Vector3(2, -4, 0), new Vector3(2, -2, 0));
        Assert.NotEqual(aim, aim = GetAim(first));

        // Give the opponent's client time to receive the new aim and spin.
        park.Run(1);
        Assert.Equal(aim, GetAim(second));
        Assert.Equal(GetCue(first).trickShotAdd, GetCue(second).trickShotAdd);

        // After this shot, the next player must start without spin.
        PullPowerBar(first, 0.1f);
        RunUpTo90SecondsUntil(() => GetGame(second).CurrentRoundId == 2);
        park.Run(1);
        // The second player now has the turn. A spin left over from the first player's shot would
        // change their own shot.
        Assert.Equal(default, GetCue(second).trickShotAdd);

        // Rounds to two decimals, so that tiny differences between the two clients don't fail the
        // test.
        static float GetAim(ParkPlayer player) => MathF.Round(GetCue(player).cue.Transform.Angles.Z, 2);

        // The second after each drag keeps the two changes of aim apart, so that each can be
        // checked by itself.
        void DragAndWait(Vector3 from, Vector3 to)
        {
            DragMouse(first, from, to);
            park.Run(1);
        }
    }

    /// <summary>
    /// Moves the pointer a quarter of a circle around the white ball and expects the cue to turn by
    /// 45 degrees on both screens.
    /// </summary>
    [Fact]
    public void Cue_turns_half_as_far_as_the_pointer()
    {
        const int Steps = 30;
        var (first, second) = StartMatch();
        var ball = first.Do(() => BilliardGameManager.Instance.balls[0].Transform.Position);
        var before = GetCue(first).cue.Transform.Angles.Z;
        // The loop includes both ends, so the pointer takes 31 positions that are 3 degrees apart,
        // from directly right of the ball to directly above it.
        for (var i = 0; i <= Steps; i++)
        {
            // SinCos returns the sine first, so y comes before x. For i = 0 this gives (1, 0), for
            // i = 15 about (0.71, 0.71), and for i = 30 about (0, 1).
            var (y, x) = MathF.SinCos(MathF.PI / 2 * i / Steps);
            HoldMouseButtonAt(first, ball + new Vector3(x, y, 0) * 2);
            park.Run();
        }
        first.World.Input.Frame.IsLeftButtonDown = false;
        park.Run(0.5);
        // The angle is compared with the one from before the button was pressed, so a cue that
        // jumped to the pointer on the first press would fail here as well.
        Assert.All(new[] { first, second }, player => Assert.Equal(before + 45, GetCue(player).cue.Transform.Angles.Z, 0.1f));
    }

    /// <summary>
    /// The whole pull takes 0.15 seconds, which is less than the delay of 0.4. The second click
    /// therefore happens before the opponent's client can know of the shot.
    /// </summary>
    [Fact]
    public void Second_click_on_the_power_bar_does_not_change_the_shot_on_a_slow_connection()
    {
        var (first, second) = StartMatch(0.4);
        // Both ends of the bar are read before the button is pressed, so that the bar's movement
        // during the pull can't affect the target positions.
        var (top, bottom) = (GetPowerBar(first).rest.Transform.Position, GetPowerBar(first).posEnd.Transform.Position);
        HoldMouseButtonAt(first, top);
        park.Run(0.05);
        // The pull isn't done with PullPowerBar, because its longer pauses would use up the time
        // in which the second click has to come.
        HoldMouseButtonAt(first, Vector3.Lerp(top, bottom, 0.7f));
        park.Run(0.05);
        first.World.Input.Frame.IsLeftButtonDown = false;
        park.Run(0.05);
        ClickTable(first, top);
        park.RunUntil(() => GetCue(second).steps > 0);
        // A pull of 0.7 is 0.7 * 50 = 35 steps, and one step less is accepted. A shot changed by
        // the second click would fall outside this range.
        Assert.InRange(GetCue(second).steps, 34, 35);
    }

    [Fact]
    public void Your_turn_message_is_hidden_when_the_player_reconnects_after_their_turn()
    {
        var (first, second) = StartMatch();
        // The second player stays connected, so the remaining time is read from their screen. The
        // first player returns with less than a tenth of the turn left, and the turn then runs out
        // while they are back.
        DisconnectAndReturn(first, second, () => GetTurnTimeLeft(second) < 0.1f);
        park.RunUntil(() => GetGame(first).CurrentRoundId == 2);
        park.Run(0.3);
        var hud = first.Do(() => BilliardGameManager.Instance.gameControllerScript!);
        // The bubble is hidden by its alpha and not by its active flag, so the alpha is what has
        // to be checked.
        Assert.Equal(0, hud.messageBubble.Get<AlphaGroup>()!.Alpha);
    }

    [Fact]
    public void Turn_messages_disappear_when_the_match_ends()
    {
        var (first, second) = StartMatch();
        // The reference is fetched while the match is running, so that the same bubble can still
        // be read after the match has ended.
        var bubble = first.Do(() => BilliardGameManager.Instance.gameControllerScript!.messageBubble.Get<AlphaGroup>()!);
        Assert.Equal(1, bubble.Alpha);
        // Opens the spin control, so that the test can also show that the end of the match closes
        // it.
        ClickTable(first, first.World.FindFirst<CueSpinShow>()!.Transform.Position);
        Assert.True(GetCue(first).spinShowed);
        second.Do(App.ForceQuitSubGame);
        park.RunUntil(() => GetGame(first).CurrentGameEndData is not null);
        Assert.False(GetCue(first).spinShowed);
        // The alpha is read after each of four seconds, because a message that is hidden at first
        // could still fade in later.
        for (var i = 0; i < 4; i++)
        {
            park.Run(1);
            Assert.Equal(0, bubble.Alpha);
        }
    }

    /// <summary>
    /// The power bar is held from shortly before the end of the turn until after it. Releasing it
    /// then must not strike the ball.
    /// </summary>
    [Fact]
    public void Player_loses_their_turn_when_time_runs_out_before_they_release_the_power_bar()
    {
        var (first, second) = StartMatch();
        // After 58 seconds the turn is still running, as the next check shows. The 4.2 seconds for
        // which the bar is held then carry it past the end.
        park.Wait(58);
        Assert.True(GetCue(first).isServer);
        // Each player sees their own clock on the left.
        Assert.Equal([false, true], AreClocksFull(first));
        // On the second player's screen the sides are swapped: their own clock on the left is
        // full, and the one on the right is running down.
        Assert.Equal([true, false], AreClocksFull(second));
        HoldMouseButtonAt(first, GetPowerBar(first).rest.Transform.Position);
        park.Run(0.2);
        HoldMouseButtonAt(first, GetPowerBar(first).posEnd.Transform.Position);
        park.Run(4);
        first.World.Input.Frame.IsLeftButtonDown = false;
        park.Run(1);
        Assert.True(GetCue(second).isServer);
        Assert.False(GetCue(first).isServer);
        // Round 2 must still be in Sstarting. If the late release had counted as a strike, the
        // state would have changed.
        Assert.Equal((State.Sstarting, 2), (GetGame(first).CurrentRoundState!.State, GetGame(first).CurrentRoundId));
    }

    [Fact]
    public void Players_can_buy_discounted_gifts_after_a_match_and_return_to_the_lobby()
    {
        var (first, second) = StartMatch();
        // The argument is about the left side of each screen, and players see themselves on the
        // left. It is therefore true for the first player and false for the second. The first
        // player is left with just the black ball and the second with seven striped ones, which
        // gives the counts 1 and 7 below.
        foreach (var player in new[] { first, second }) player.Do(() => SetUpLastBall(hasSolids: player == first));
        park.Run(0.5);
        // Each player's own balls are on the left side of their screen.
        Assert.Equal([1, 7], new[] { first, second }.Select(player => player.Do(() =>
            PotedBallsGUIController.Find(player.World)!.left.Children.Count(ball => ball.IsActive && ball.Get<Image>() is not null))));
        // The white ball is at (0, 1.7) and the black ball at (-1.9, 3.6). The clicked point lies
        // on the same diagonal, at 2.4 left and 2.4 up from the white ball, so the shot is
        // straight.
        ClickTable(first, new Vector3(-2.4f, 4.1f, 0));
        PullPowerBar(first, 0.5f);
        park.RunUntil(() => GetGame(second).CurrentGameEndData is not null);
        Assert.Equal(
            (true, false), (first.Do(() => BilliardGameManager.Instance.iWon), second.Do(() => BilliardGameManager.Instance.iWon)));

        park.RunUntil(() => first.Window is UIBilliardEndGiftPop && second.Window is UIBilliardEndGiftPop);
        var offers = (UIBilliardEndGiftPop)first.Window!;
        // The gold is read before any gift is requested, so that the later check sees the cost of
        // both requests together.
        var before = first.Do(() => (int)DataManager.Instance.goldCoin);
        var special = offers.GiftItems[1].GiftInfo!;
        Assert.True(special.DiscountPrice < special.OriginPrice);
        // The server must refuse to sell three gifts at the discounted price, because the offer is for only one gift.
        first.Do(() => GameService.Instance.GoodsBuyAndUse((int)special.GiftId, 3, second.Uid, DefProto.Type.Egift, null));
        first.Press(offers.GiftItems[1].SelectToggle!);
        first.Press(offers.OnSendGiftClick);
        park.Run(1);
        // Exactly one discounted price must be missing. If the server had accepted the request for
        // three gifts too, more gold would be gone.
        Assert.Equal(before - (int)special.DiscountPrice, first.Do(() => (int)DataManager.Instance.goldCoin));
        // While the received gift is shown, an empty window replaces the gift offer.
        Assert.IsType<UIEmptyPop>(second.Window);
        // The second player's own offer comes back after the received gift. They continue ("继续")
        // without buying, because the settlement window comes after both players are done with
        // their offers.
        park.RunUntil(() => second.Window is UIBilliardEndGiftPop);
        second.Press("继续");

        park.RunUntil(() => first.Window is UIBilliardSettlement && second.Window is UIBilliardSettlement);
        var winner = first.Do(() => DataManager.Instance.nickName);
        // The star stands for any text. The winner is told of their own victory, while the loser's
        // window names the winner.
        VisibleContent.AssertMatches("head-gold|🏆|*|胜利！|您取得了胜利，即将回到组队界面|*", VisibleContent.Describe(first.World, first.Window));
        VisibleContent.AssertMatches($"head-blue|*|惜败|*{winner}取得了胜利，即将回到组队界面|*", VisibleContent.Describe(second.World, second.Window));
        Assert.False(first.World.FindFirst<GameControllerTarnby>()!.waitOtherChooseGiftGo.IsActive);
        foreach (var player in new[] { first, second })
        {
            // Each player leaves through the button of their own settlement window, and must reach
            // a lobby where time runs at normal speed again.
            player.Press(((UIBilliardSettlement)player.Window!).QuitToFormTeam);
            park.WaitForLobby(player);
            Assert.Equal(1, player.World.Time.Scale);
        }
        // Being back in the lobby isn't enough: the team must still exist and must no longer count
        // as playing or as looking at the settlement.
        park.RunUntil(() => first.Do(() => FormTeamDataManager.Instance is { SelfIsInTeam: true, IsInGame: false, IsSettlement: false }));
    }

    [Fact]
    public void Potted_ball_disappears_from_the_row_of_remaining_balls()
    {
        var (first, second) = StartMatch();
        // Ball 3 takes the place in front of the pocket, so the other solid balls are gone and the
        // black ball lies elsewhere on the table.
        foreach (var player in new[] { first, second }) player.Do(() => SetUpLastBall(hasSolids: player == first, number: 3));
        park.Run(0.5);
        AssertRows("3");
        ClickTable(first, new Vector3(-2.4f, 4.1f, 0));
        PullPowerBar(first, 0.5f);
        // The round number also rises after a successful shot, so it shows that the shot is over,
        // whoever plays next.
        RunUpTo90SecondsUntil(() => GetGame(second).CurrentRoundId == 2);
        park.Run(1);
        AssertRows("");

        // Checks which balls each player sees, with their own on the left.
        void AssertRows(string solids)
        {
            const string Stripes = "9 10 11 12 13 14 15";
            Assert.Equal((solids, Stripes), GetBallRows(first));
            Assert.Equal((Stripes, solids), GetBallRows(second));
        }

        static (string Left, string Right) GetBallRows(ParkPlayer player)
        {
            var panel = PotedBallsGUIController.Find(player.World)!;
            return (Row(panel.left), Row(panel.right));

            // The list of balls starts with ball 1 at index 0, hence the + 1. A ball belongs to
            // the side that is its parent, and hidden balls are left out, so an empty row gives an
            // empty text.
            string Row(SceneObject side) => string.Join(' ', panel.balls.Index()
                .Where(ball => ball.Item.Object.Parent == side && VisibleContent.IsVisible(ball.Item.Object))
                    .Select(ball => ball.Index + 1));
        }
    }

    /// <summary>
    /// The player is disconnected either while the balls are rolling or after the next round has
    /// begun. In the second case the condition for returning is already met, so they come back as
    /// soon as the loss has been noticed.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Player_returns_to_the_same_match_after_losing_the_connection(bool isDuringShot)
    {
        var (first, second) = StartMatch();
        PullPowerBar(first, 0.7f);
        RunUpTo90SecondsUntil(
            () => isDuringShot ? GetGame(second).CurrentRoundState!.State == State.Sshotting : GetGame(second).CurrentRoundId == 2);
        DisconnectAndReturn(first, second, () => GetGame(second).CurrentRoundId == 2);
        // Losing the connection must not count as giving up, so the match must have no result yet.
        Assert.Null(GetGame(second).CurrentGameEndData);
        Assert.Equal(GetBallPositions(second), GetBallPositions(first));
    }

    [Fact]
    public void Everyone_is_told_when_a_player_loses_by_potting_the_black_ball_too_early()
    {
        // Chris must be in the same room before the match starts, and StartMatch puts the two
        // players there too.
        var chris = park.Join("chris");
        chris.Do(() => HostAppInfo.Instance.GameRoomId = "room");
        var (first, second) = StartMatch(room: "room");
        chris.Do(() => SubGameNavigation.GoToLobby(SubGameType.Billiard));
        park.RunUntil(() => chris.Do(
            () => !SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is { IsGameRunning: true }));
        // On a spectator's screen, either of the two players can be on the left.
        var isLeft = GetGame(chris).LeftTeam!.PlayerUids.Contains(first.Uid);
        // The first player must own the striped balls on all three screens, so that potting the
        // black ball loses the match. Their own screen gets false and the second player's gets
        // true. For Chris it depends on the side: if the first player is on his left, the left
        // side gets no solids, otherwise it does.
        foreach (var player in new[] { first, second, chris })
            player.Do(() => SetUpLastBall(hasSolids: player == chris ? !isLeft : player != first));
        ClickTable(first, new Vector3(-2.4f, 4.1f, 0));
        PullPowerBar(first, 0.5f);
        park.RunUntil(() => GetGame(second).CurrentGameEndData is not null);
        park.Run(1);
        Assert.False(first.Do(() => BilliardGameManager.Instance.iWon));
        // The text says that the black ball went in before the player's own balls were finished.
        // The loser sees it without a name, and the others see the loser's name in front.
        Assert.Equal("还没打完自己的球，黑八就进了", GetStatusText(first));
        foreach (var other in new[] { second, chris })
            Assert.Equal($"{first.Do(() => DataManager.Instance.nickName)}还没打完自己的球，黑八就进了", GetStatusText(other));

        static string GetStatusText(ParkPlayer player) => player.World.FindFirst<GameControllerTarnby>()!.task.Value;
    }

    [Fact]
    public void Bought_cue_is_still_selected_after_the_next_login()
    {
        var anna = park.Join("anna");
        var shop = OpenCueShop(anna);
        // Moves on to the next cue. The shop shows the buy button for it once it knows that the
        // player doesn't own it.
        anna.Press("▶", shop);
        park.RunUntil(() => shop.buyBtn.IsActive);
        var cue = shop.currentViewCudId;
        anna.Press(shop.OnClickBuy);
        // "是" means "yes" and confirms the question that the buy button opens.
        anna.Press("是");
        park.RunUntil(() => shop.useBtn.IsActive);
        anna.Press(shop.OnClickUse);
        park.RunUntil(() => shop.usingText.IsActive);

        // Closing the client and joining again under the same name is a new login, so the
        // selection can't come from the old client's memory.
        park.CloseClient(anna);
        shop = OpenCueShop(park.Join("anna"));
        Assert.Equal((cue, true), (shop.currentViewCudId, shop.usingText.IsActive));
    }

    [Fact]
    public void Player_is_not_asked_to_buy_a_cue_again_while_the_purchase_is_in_progress()
    {
        // With a delay of 0.4, the answer to the purchase is still on its way when the buy button
        // is pressed again 0.2 seconds later.
        var anna = park.Join("anna", 0.4);
        var shop = OpenCueShop(anna);
        anna.Press("▶", shop);
        park.RunUntil(() => shop.buyBtn.IsActive);
        anna.Press(shop.OnClickBuy);
        anna.Press("是");
        park.Run(0.2);
        anna.Press(shop.OnClickBuy);
        park.Run(0.1);
        // The buy button is still there, which shows that the purchase hasn't been completed yet.
        // Without this check, the missing question could have the wrong reason.
        Assert.True(shop.buyBtn.IsActive);
        Assert.Empty(anna.World.FindAll<UIMsgBox>());
    }

    [Fact]
    public void Partners_share_the_last_chosen_cue_until_it_expires()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        OpenLobbyForFour(anna);
        ben.Do(() => SubGameNavigation.GoToLobby(SubGameType.Billiard));
        park.WaitForLobby(ben);
        park.RunUntil(() => ben.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
        // Asks for the seat that makes Ben Anna's partner, because the cue is shared within a
        // pair.
        ben.Do(() => UIFormTeam.RequestSeat(2));
        var shop = OpenCueShop(ben);
        // Remembers the cue that is shown before any purchase. Anna must go back to it when the
        // bought one expires.
        var plain = shop.currentViewCudId;
        ben.Press("▶", shop);
        park.RunUntil(() => shop.buyBtn.IsActive);
        var cue = shop.currentViewCudId;
        ben.Press(shop.OnClickBuy);
        ben.Press("是");
        park.RunUntil(() => shop.useBtn.IsActive);
        ben.Press(shop.OnClickUse);
        park.RunUntil(() => shop.usingText.IsActive);
        park.RunUntil(() => anna.Do(() => CueManager.Instance.CurrentSelfCueId) == cue);

        // Let the cue expire while a player is looking at it in the shop.
        park.Server.Invoke(() =>
        {
            // Moves the deadline of the cue to 2 seconds from now on the server's clock and sends
            // the changed belongings to Ben. The run of 3 seconds below then passes the deadline
            // while the shop is open.
            var owner = park.Server.Find(ben.Uid)!;
            park.Server.Accounts.Change(
                owner.Account, user => user.Props.First(props => props.Id == cue).Deadline = park.Server.Clock.Milliseconds + 2000);
            park.Server.Get<Server.Wallet>().PushBelongingsInGame(owner);
        });
        park.Run(3);
        // An expired cue must be offered for sale again, and must be neither usable nor marked as
        // in use.
        Assert.Equal((true, false, false), (shop.buyBtn.IsActive, shop.useBtn.IsActive, shop.usingText.IsActive));
        anna.Press(park.WaitForLobby(anna).OnClickPrepare);
        park.Run(0.5);
        Assert.Equal(plain, anna.Do(() => CueManager.Instance.CurrentSelfCueId));
        ben.Press(shop.OnClickBuy);
        ben.Press("是");
        // After the second purchase, the remaining time must be shown again, so an expired cue can
        // be renewed.
        park.RunUntil(() => shop.msgTimeText.Object.IsActive);
    }

    [Fact]
    public void Cue_is_given_to_the_selected_player()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        OpenLobbyForFour(anna);
        ben.Do(() => SubGameNavigation.GoToLobby(SubGameType.Billiard));
        park.WaitForLobby(ben);
        // Waits until residents have filled the empty seats. With four players, the gift window
        // has more than one person to choose from.
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.GetPlayerCount() == 4));
        var shop = OpenCueShop(anna);
        anna.Press("▶", shop);
        park.RunUntil(() => shop.buyBtn.IsActive);
        anna.Press(shop.OnClickGive);
        park.Run(0.5);
        var gift = anna.World.FindFirst<UIBilliardCueGive>()!;
        // The window first suggests another player, so "ben" must be selected.
        Assert.NotEqual("ben", gift.nameText.Value);
        // Looks for Ben by his id in the strip of players, because the order of the strip isn't
        // known, and presses the button inside his entry.
        anna.Press(gift.strip.Object.GetAllBelow<UIFormTeamPlayer>()
            .First(view => view.player!.User.Uid == ben.Uid).Object.GetBelow<Button>()!);
        park.RunUntil(() => gift.nameText.Value == "ben");
        anna.Press(gift.OnClickGive);
        park.RunUntil(() => ben.Do(() => CueManager.Instance.FindOwnCue(shop.currentViewCudId)) is not null);
    }

    [Fact]
    public void Resident_plays_with_a_cue_that_a_player_gives_them()
    {
        var anna = park.Join("anna");
        var shop = OpenCueShop(anna);
        // The second player is the resident who joins when Anna is alone, and the gift needs
        // somebody to go to.
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.GetPlayerCount() == 2));
        anna.Press("▶", shop);
        park.RunUntil(() => shop.buyBtn.IsActive);
        anna.Press(shop.OnClickGive);
        park.Run(0.5);
        var rival = anna.Do(() => FormTeamDataManager.Instance.GetPartner()!.User.Uid);
        // Nobody has to be selected here, because the window already suggests another player and
        // there is just the one.
        anna.Press(anna.World.FindFirst<UIBilliardCueGive>()!.OnClickGive);
        park.RunUntil(() => anna.Do(() => CueManager.Instance.GetPlayerUsedCueId(rival)) == shop.currentViewCudId);
    }

    /// <summary>A player is about to buy something in the shop when the match starts.</summary>
    [Fact]
    public void Lobby_windows_close_when_the_match_starts()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Both players get ready, so that Anna can start the match while Ben is in the shop.
        foreach (var player in new[] { anna, ben })
        {
            player.Do(() => SubGameNavigation.GoToLobby(SubGameType.Billiard));
            var lobby = park.WaitForLobby(player);
            park.RunUntil(() => player.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
            player.Press(lobby.OnClickPrepare);
        }
        var shop = OpenCueShop(ben);
        ben.Press("▶", shop);
        park.RunUntil(() => shop.buyBtn.IsActive);
        ben.Press(shop.OnClickBuy);
        // At this point two windows are open for Ben, the shop and the question on top of it. Both
        // must be gone when the match begins.
        park.RunUntil(() => ben.Do(() => UIRoot.Front) is UIMsgBox);
        anna.Press(park.WaitForLobby(anna).OnClickStart);
        park.RunUntil(() => ben.World.FindFirst<BilliardVS>() is not null);
        Assert.Null(ben.Do(() => UIRoot.Front));
    }

    private UIBilliardCueShop OpenCueShop(ParkPlayer player)
    {
        // A player who is already in the lobby stays there, so that their team and mode are kept.
        if (player.World.FindFirst<UIBilliardFormTeam>() is null) player.Do(() => SubGameNavigation.GoToLobby(SubGameType.Billiard));
        park.WaitForLobby(player);
        // "换球杆" is the button for changing the cue.
        player.Press("换球杆");
        park.RunUntil(() => player.Window is UIBilliardCueShop);
        // Gives the window time to settle, since callers read the shown cue at once.
        park.Run(0.5);
        return (UIBilliardCueShop)player.Window!;
    }

    [Fact]
    public void Resident_takes_turns_with_a_player()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Billiard, anna);
        // Only the resident's turns are counted, so the loop ends after two of them, however many
        // turns Anna needs. While there is no round state yet, neither branch runs, and the loop
        // just waits for the round to change.
        for (var turns = 0; turns < 2;)
        {
            // The round is read before Anna strikes. Otherwise, a quick change could be missed and
            // the wait below would be for one round too many.
            var round = GetGame(anna).CurrentRoundId;
            if (GetGame(anna).CurrentRoundState is not null && GetCue(anna).isServer)
            {
                park.Run(0.5);
                PullPowerBar(anna, 0.9f);
            }
            else if (GetGame(anna).CurrentRoundState is not null)
            {
                turns++;
                park.Run(0.5);
                // Anna's screen may say who is using the cue only if it is her partner.
                Assert.True(GetGame(anna).HasOperator);
                Assert.False(anna.Do(() => BilliardGameManager.Instance.gameControllerScript!._OperationTxtObj.IsActive));
            }
            RunUpTo90SecondsUntil(() => GetGame(anna).CurrentRoundId > round);
            park.Run(0.5);
        }
        Assert.True(anna.Do(() => BilliardGameManager.Instance.ballsStriked));
        anna.Do(App.ForceQuitSubGame);
        park.WaitForLobby(anna);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Partner_finishes_the_shot_when_the_player_leaves(bool losesConnection)
    {
        var (anna, ben, carl) = StartMatchWithPartners();
        // All four players share the table, but one uid has the turn. The status text says "your
        // turn" to that player and gives the name to the partner.
        var currentPlayerUid = GetGame(anna).CurrentRoundState!.CurPlayerUid;
        Assert.All(new[] { anna, ben }, player => Assert.StartsWith(
            player.Uid == currentPlayerUid ? "轮到你：" : $"轮到{GetGame(player).GetPlayerInfo(currentPlayerUid)!.Nickname}：",
            GetStatusText(player)));

        HoldMouseButtonAt(anna, GetPowerBar(anna).rest.Transform.Position);
        park.Run(0.3);
        // The partner must see who is using the cue ("正在操作" means "is operating") as soon as Anna
        // holds the power bar.
        var marker = ben.Do(() => BilliardGameManager.Instance.gameControllerScript!._OperationTxtObj);
        Assert.True(marker.IsActive);
        Assert.Equal(GetGame(ben).GetPlayerInfo(anna.Uid)!.Nickname + "正在操作", marker.GetBelow<Text>()!.Value);
        // Wait until the partner's power bar has moved off the screen.
        park.Run(1);
        // The bar is compared with Anna's, which stays in place. A distance of more than one unit
        // to the left shows that Ben can't reach his own.
        Assert.True(GetPowerBar(ben).Transform.Position.X < GetPowerBar(anna).Transform.Position.X - 1);
        HoldMouseButtonAt(anna, GetPowerBar(anna).posEnd.Transform.Position);
        park.Run(0.2);
        anna.World.Input.Frame.IsLeftButtonDown = false;
        var round = GetGame(ben).CurrentRoundId;
        park.RunUntil(() => GetGame(ben).CurrentRoundState!.State == State.Sshotting);
        park.Run(1);
        // Connecting again with the same account makes the old client lose the match, as
        // DisconnectAndReturn relies on too. In the other case, the player leaves on purpose.
        if (losesConnection) park.Connect(anna.Do(() => HostAppInfo.Instance.account));
        else anna.Do(App.ForceQuitSubGame);
        // The balls were still rolling when Anna left, so somebody else's client has to report the
        // end of the shot, or the round would never change.
        RunUpTo90SecondsUntil(() => GetGame(ben).CurrentRoundId > round);
        Assert.True(ben.Do(() => BilliardGameManager.Instance.ballsStriked));
        park.Run(1);
        // Carl is an opponent, so this compares the two teams after the shot was handed over.
        Assert.Equal(GetBallPositions(ben), GetBallPositions(carl));
    }

    /// <summary>The partner clicks the table just after the player grabs the power bar, and just after they release it.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(0.1)]
    public void Partner_cannot_change_the_aim_while_the_player_strikes(double delay)
    {
        var (anna, ben, _) = StartMatchWithPartners(delay);
        // Gives the cue a known aim first. Ben later clicks the opposite half of the table, so any
        // effect of his click would change the angle clearly.
        ClickTable(anna, new Vector3(0, 4, 0));
        park.Run(1);
        var aim = GetCue(anna).cue.Transform.Angles.Z;
        HoldMouseButtonAt(anna, GetPowerBar(anna).rest.Transform.Position);
        park.Run();
        ClickTable(ben, new Vector3(2, -4, 0));
        park.Run(1);
        // The angles are compared without a tolerance, because Ben's click must have no effect at
        // all.
        Assert.Equal(aim, GetCue(ben).cue.Transform.Angles.Z);
        HoldMouseButtonAt(anna, GetPowerBar(anna).posEnd.Transform.Position);
        park.Run(0.2);
        Assert.Equal(aim, GetCue(anna).cue.Transform.Angles.Z);
        anna.World.Input.Frame.IsLeftButtonDown = false;
        park.Run(0.05);
        // This second click comes just after the release, when Ben's client may not know of the
        // shot yet if there is a delay.
        ClickTable(ben, new Vector3(2, -4, 0));
        var round = GetGame(ben).CurrentRoundId;
        RunUpTo90SecondsUntil(() => GetGame(ben).CurrentRoundId > round);
        // The shot must still be credited to Anna, although Ben clicked while it was starting.
        Assert.Equal(anna.Uid, GetGame(ben).CurrentShotPlayerUid);
    }

    [Fact]
    public void Both_partners_can_give_a_gift_after_three_successful_shots()
    {
        var (anna, ben, _) = StartMatchWithPartners();
        // Plays the shots through the service calls instead of the cue, so that a ball is potted
        // in every round without depending on the physics.
        for (var shots = 0; shots < 3; shots++)
        {
            var round = GetGame(anna).CurrentRoundId;
            anna.Do(() => GameService.Instance.StartShotBall(round, anna.Uid));
            park.RunUntil(() => GetGame(anna).CurrentRoundState!.State == State.Sshotting);
            // The balls are uploaded once before and once after one of them is removed, so that
            // the server sees a ball disappear during the shot. The balls are 1, 2 and 3 in turn.
            anna.Do(() =>
            {
                var balls = BilliardGameManager.Instance.balls;
                GameService.Instance.UploadBallsState(balls);
                balls[1 + shots].DisableByServer();
                GameService.Instance.UploadBallsState(balls);
            });
            anna.Do(() => GameService.Instance.BallMoveEnd(round));
            RunUpTo90SecondsUntil(() => GetGame(anna).CurrentRoundState!.State == State.Send);
            // Passing the player's own team keeps the turn with them, so that the three successes
            // come in a row. A player's own team is the left one.
            anna.Do(() => GameService.Instance.BilliardNextRound(GetGame(anna).LeftTeam!.TeamId));
            park.RunUntil(() => GetGame(anna).CurrentRoundId > round);
        }
        park.Run(1);
        Assert.All(
            new[] { anna, ben }, player => Assert.Contains(player.World.FindAll<BilliardGiftBox>(), box => box.ownerUid == player.Uid));

        // Either partner can have the turn by now. The one who has it quits, so that the turn must
        // pass to the one who is looking at a gift box.
        var isAnna = GetGame(anna).CurrentRoundState!.CurPlayerUid == anna.Uid;
        var remaining = isAnna ? ben : anna;
        park.Run(4);
        remaining.Press(remaining.World.FindFirst<BilliardGiftBox>()!);
        park.RunUntil(() => remaining.Window is UIBilliardGiftBoxPop);
        (isAnna ? anna : ben).Do(App.ForceQuitSubGame);
        park.Run(1);
        Assert.StartsWith("轮到你：", GetStatusText(remaining));
        // The gift window must close when the turn passes, because it would cover the table.
        Assert.Null(remaining.Window);
    }

    [Fact]
    public void Player_still_has_a_cue_when_their_partner_leaves()
    {
        var (anna, ben, carl) = StartMatchWithPartners();
        anna.Do(App.ForceQuitSubGame);
        park.Run(1);
        var round = GetGame(ben).CurrentRoundId;
        // Ben plays a round without Anna through the service calls, because the cue must survive
        // the change to a new round as well.
        ben.Do(() => GameService.Instance.StartShotBall(round, ben.Uid));
        park.RunUntil(() => GetGame(ben).CurrentRoundState!.State == State.Sshotting);
        ben.Do(() => GameService.Instance.BallMoveEnd(round));
        RunUpTo90SecondsUntil(() => GetGame(ben).CurrentRoundState!.State == State.Send);
        ben.Do(() => GameService.Instance.BilliardNextRound(GetGame(ben).LeftTeam!.TeamId));
        park.RunUntil(() => GetGame(ben).CurrentRoundId > round);
        park.Run(1);
        // Assert.Single fails for a missing model and also for two models on top of each other.
        Assert.All(new[] { ben, carl }, player => Assert.Single(GetCue(player).cue.GetAllBelow<Model>()));
    }

    [Fact]
    public void Aiming_line_reappears_when_a_partner_leaves_while_moving_the_white_ball()
    {
        var (anna, ben, _) = StartMatchWithPartners();
        // The flag is set on the clients of both partners, so that the white ball can be picked up
        // without a foul being played first.
        foreach (var player in new[] { anna, ben }) player.Do(() => BilliardGameManager.Instance.hasCueInHand = true);
        park.Run();
        HoldMouseButtonAt(anna, anna.Do(() => BilliardGameManager.Instance.balls[0].Transform.Position));
        park.Run(0.3);
        Assert.False(GetCue(ben).targetLine.IsActive);
        // Anna quits with the mouse button still held down, so she never releases the ball, and
        // only her leaving can end the move for Ben.
        anna.Do(App.ForceQuitSubGame);
        park.Run(0.5);
        Assert.True(GetCue(ben).targetLine.IsActive);
    }

    private static string GetStatusText(ParkPlayer player) =>
        player.Do(() => BilliardGameManager.Instance.gameControllerScript!.task.Value);

    /// <summary>Starts a match of Anna and Ben against Carl and a resident, and waits for Anna and Ben's turn.</summary>
    private (ParkPlayer Anna, ParkPlayer Ben, ParkPlayer Carl) StartMatchWithPartners(double delay = 0)
    {
        // Anna and Ben join with the requested delay but without jitter. Ben enters the lobby and
        // takes his seat before Carl joins, so that Carl can't end up as Anna's partner.
        var (anna, ben) = (Join("anna"), Join("ben"));
        var lobby = OpenLobbyForFour(anna);
        ben.Do(() => SubGameNavigation.GoToLobby(SubGameType.Billiard));
        park.WaitForLobby(ben);
        park.RunUntil(() => ben.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
        ben.Do(() => UIFormTeam.RequestSeat(2));
        park.RunUntil(() => ben.Do(() => FormTeamDataManager.Instance.GetSelf()?.SlotId == 2));
        var carl = Join("carl");
        carl.Do(() => SubGameNavigation.GoToLobby(SubGameType.Billiard));
        park.WaitForLobby(carl);
        park.RunUntil(() => carl.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
        foreach (var player in new[] { anna, ben, carl }) player.Press(park.WaitForLobby(player).OnClickPrepare);
        // The match can't start until four players are ready, and the fourth one is a resident.
        park.RunUntil(
            () =>
                anna.Do(
                    () =>
                        FormTeamDataManager.Instance.GetHouseGameData()!.Players is { Count: 4 } all && all.All(player => player.IsReady)));
        Assert.Equal("2V2房间", lobby._BilliardTitileTxt.Value);
        anna.Press(lobby.OnClickStart);
        park.RunUntil(
            () =>
                new[] { anna, ben, carl }.All(
                    player =>
                        player.Do(
                            () =>
                                !SubGameManager.CheckNull()
                                    && SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is { CurrentRoundState: not null })));
        // The other team may have the first turn. Carl doesn't strike, so this can last until that
        // turn runs out.
        RunUpTo90SecondsUntil(() => GetCue(anna).isServer);
        park.Run(1);
        // Both partners must hold the cue at the same time, although only one of them is the
        // current player.
        Assert.True(GetCue(ben).isServer);
        return (anna, ben, carl);

        // These tests depend on which player acts first, so the network delay must be constant.
        ParkPlayer Join(string name)
        {
            var player = park.Join(name, delay, jitter: 0);
            // Nothing is assigned if the player has no connection object.
            player.Connection?.IsSteady = true;
            return player;
        }
    }

    [Theory]
    [InlineData(false, false)]
    [InlineData(false, true)]
    [InlineData(true, false)]
    [InlineData(true, true)]
    public void Balls_keep_rolling_smoothly_when_the_player_who_struck_them_leaves(bool hasHumanPartner, bool losesConnection)
    {
        // The pattern with "var" always matches and is just a way to name the players inside an
        // expression, so "default" is never used. In both cases, "other" is an opponent who stays
        // and watches.
        var (gone, other) = hasHumanPartner ? StartMatchWithPartners() is var (anna, _, carl)
            ? (anna, carl) : default : StartMatchWithResidents();
        PullPowerBar(gone, 1);
        park.RunUntil(() => IsRolling(other));
        park.Run(0.5);
        if (losesConnection) park.Connect(gone.Do(() => HostAppInfo.Instance.account));
        else gone.Do(App.ForceQuitSubGame);
        var before = GetPositions();
        // The counter holds how many steps in a row all balls have been at rest. It goes back to 0
        // when one of them rolls again, so only an unbroken pause counts.
        for (var rest = 0; GetGame(other).CurrentRoundState!.State == State.Sshotting; rest = IsRolling(other) ? 0 : rest + 1)
        {
            park.Run();
            var now = GetPositions();
            // A ball may move at most half a unit per step, so a jump caused by the change of
            // control is noticed. Balls that are not on the table in both steps are skipped.
            Assert.All(now.Keys.Where(before.ContainsKey), ball => Assert.InRange(Vector3.Distance(before[ball], now[ball]), 0, 0.5f));
            // When the balls have stopped, the shot must end within about 90 steps, even though
            // the player who struck them is gone.
            Assert.InRange(rest, 0, 90);
            before = now;
        }
        var (end, face) = (GetBallPositions(other), GetBlackBallRotation());
        RunUpTo90SecondsUntil(() => GetGame(other).CurrentRoundId == 2);
        // The white ball is left out, because it can be put in a new place after a foul.
        Assert.Equal(end.Split(' ')[1..], GetBallPositions(other).Split(' ')[1..]);
        // A quaternion and its negative describe the same rotation, so the absolute value is used.
        // A result close to 1 means that the black ball still shows the same side.
        Assert.InRange(MathF.Abs(System.Numerics.Quaternion.Dot(face, GetBlackBallRotation())), 0.99f, 1.01f);
        Assert.True(other.Do(() => BilliardGameManager.Instance.ballsStriked));

        Dictionary<int, Vector3> GetPositions() => other.Do(() => BilliardGameManager.Instance.balls.Where(ball => ball.ballActive)
            .ToDictionary(ball => ball.BallNumber, ball => ball.Transform.Position));

        System.Numerics.Quaternion GetBlackBallRotation() => other.Do(() => BilliardGameManager.Instance.balls[8].Transform.Rotation);

        static bool IsRolling(ParkPlayer player) => player.Do(() => BilliardGameManager.Instance.balls.Any(ball => !ball.IsAtRest));
    }

    [Fact]
    public void Resident_plays_on_immediately_when_their_partner_quits_the_game()
    {
        var (gone, other) = StartMatchWithResidents();
        var round = GetGame(other).CurrentRoundId;
        park.CloseClient(gone);
        // A turn lasts longer than 58 seconds, so a round that changes within 20 seconds can't be
        // caused by time running out.
        park.Run(20);
        Assert.True(GetGame(other).CurrentRoundId > round);
    }

    [Fact]
    public void Match_starts_even_when_a_player_leaves_before_the_first_turn()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        OpenLobbyForFour(anna);
        park.Play(SubGameType.Billiard, anna, ben);
        // Makes sure that Ben leaves before the first turn. Otherwise, the test would say nothing
        // about the start of the match.
        Assert.Null(GetGame(anna).CurrentRoundState);
        ben.Do(App.ForceQuitSubGame);
        park.RunUntil(() => GetGame(anna).CurrentRoundState is not null);
    }

    /// <summary>The player returns either while the balls are still rolling or after they have stopped.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(2.5)]
    public void Match_continues_when_a_player_returns_during_a_residents_shot(double secondsAway)
    {
        var (gone, other) = StartMatchWithResidents();
        // The time of return is fixed before the connection is lost. With 0, the player comes back
        // as soon as the opponent has seen them go offline.
        var (round, time) = (GetGame(other).CurrentRoundId, park.Clock.GetUtcNow().AddSeconds(secondsAway));
        DisconnectAndReturn(gone, other, () => park.Clock.GetUtcNow() >= time);
        park.RunUntil(() => GetGame(other).CurrentRoundId > round);
        park.Run(0.5);
        Assert.Equal(GetBallPositions(other), GetBallPositions(gone));
    }

    /// <summary>
    /// Starts a match between two players who each have a resident as their partner. Returns the player whose turn it is, and then the
    /// other player.
    /// </summary>
    private (ParkPlayer First, ParkPlayer Second) StartMatchWithResidents()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        OpenLobbyForFour(anna);
        park.Play(SubGameType.Billiard, anna, ben);
        park.RunUntil(() => GetGame(anna).CurrentRoundState is not null && GetGame(ben).CurrentRoundState is not null);
        // A resident may have the first turn, and then neither of the two players could strike.
        // The wait therefore lasts until the current player is Anna or Ben.
        RunUpTo90SecondsUntil(() => GetGame(ben).CurrentRoundState is { State: State.Sstarting } now
            && (now.CurPlayerUid == anna.Uid || now.CurPlayerUid == ben.Uid));
        park.Run(1);
        return GetGame(ben).CurrentRoundState!.CurPlayerUid == anna.Uid ? (anna, ben) : (ben, anna);
    }

    [Fact]
    public void Teams_that_search_for_opponents_play_against_each_other()
    {
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        anna.Do(() => SubGameNavigation.GoToLobby(SubGameType.Billiard));
        var first = (UIBilliardFormTeam)park.WaitForLobby(anna);
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.SelfIsMaster));
        // Anna has to choose the mode before Ben enters, so that he joins her team as her partner.
        ChooseSearchMode(anna, first);
        ben.Do(() => SubGameNavigation.GoToLobby(SubGameType.Billiard));
        park.WaitForLobby(ben);
        park.RunUntil(() => ben.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
        Assert.True(first._MiddleCueItem.Object.IsActive);
        carl.Do(() => SubGameNavigation.GoToLobby(SubGameType.Billiard));
        var second = (UIBilliardFormTeam)park.WaitForLobby(carl);
        // Carl must be master of a team of his own, and not a guest in Anna's team.
        park.RunUntil(() => carl.Do(() => FormTeamDataManager.Instance.SelfIsMaster));
        ChooseSearchMode(carl, second);

        foreach (var player in new[] { anna, ben, carl }) player.Press(park.WaitForLobby(player).OnClickPrepare);
        // Each team is complete with two ready players. Carl's partner is a resident.
        park.RunUntil(
            () =>
                new[] { anna, carl }.All(
                    player =>
                        player.Do(
                            () =>
                                FormTeamDataManager.Instance.GetHouseGameData()!.Players is { Count: 2 } all
                                    && all.All(one => one.IsReady))));
        // The two teams know nothing of each other until both masters have started the search.
        anna.Press(first.OnClickStart);
        carl.Press(second.OnClickStart);
        park.RunUntil(
            () =>
                new[] { anna, ben, carl }.All(
                    player =>
                        player.Do(
                            () =>
                                !SubGameManager.CheckNull()
                                    && SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is { CurrentRoundState: not null })));
        Assert.True(GetGame(anna).LeftTeam!.IsMember(ben.Uid));
        Assert.True(GetGame(anna).RightTeam!.IsMember(carl.Uid));

        DisconnectAndReturn(carl, anna);
        foreach (var player in new[] { anna, ben, carl }) player.Do(App.ForceQuitSubGame);
        foreach (var player in new[] { anna, ben, carl })
        {
            park.WaitForLobby(player);
            park.RunUntil(() => player.Do(() => FormTeamDataManager.Instance is { SelfIsInTeam: true, IsInGame: false }));
        }
        // The ids are sorted, so the expected list relies on Anna, who joined first, having the
        // smaller one. After the match, the teams must be the same as before it.
        park.RunUntil(() => GetTeamUids(anna).SequenceEqual([anna.Uid, ben.Uid]) && GetTeamUids(carl).SequenceEqual([carl.Uid]));

        // Residents are left out, because a different one may take the seat later. ToList makes
        // sure that the query runs inside Do and not after it.
        static IEnumerable<long> GetTeamUids(ParkPlayer player) => player.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players
            .Where(one => one.IsAi == 0).Select(one => one.User.Uid).Order().ToList());
    }

    private UIBilliardFormTeam OpenLobbyForFour(ParkPlayer master)
    {
        master.Do(() => SubGameNavigation.GoToLobby(SubGameType.Billiard));
        var lobby = (UIBilliardFormTeam)park.WaitForLobby(master);
        // The mode can be chosen only by the master, so the team must exist first.
        park.RunUntil(() => master.Do(() => FormTeamDataManager.Instance.SelfIsMaster));
        master.Press(lobby.OnClickShowModes);
        master.Press(lobby.OnClick2V2Mode);
        return lobby;
    }

    private void ChooseSearchMode(ParkPlayer player, UIBilliardFormTeam lobby)
    {
        player.Press(lobby.OnClickShowModes);
        player.Press(lobby.OnClick2V2Match);
        // The title shows the new mode once it has taken effect, so callers can let other players
        // join after this method returns.
        park.RunUntil(() => player.Do(() => lobby._BilliardTitileTxt.Value == "2V2匹配"));
    }

    /// <summary>Disconnects a player, and lets them return to the match when a condition is met.</summary>
    /// <param name="opponent">A player who stays in the match.</param>
    private void DisconnectAndReturn(ParkPlayer player, ParkPlayer opponent, Func<bool>? canReturn = null)
    {
        // The id is read first, because the player's client is about to lose its place in the
        // match.
        var uid = player.Uid;
        park.Connect(player.Do(() => HostAppInfo.Instance.account));
        // The loss must have been noticed by the opponent's client. Otherwise, the later wait for
        // the player to be online would succeed before they had left.
        park.RunUntil(() => !opponent.Do(() => GetGame(opponent).IsPlayerOnline(uid)));
        // Without a condition, the result is null, which isn't false, so the player may return
        // immediately.
        RunUpTo90SecondsUntil(() => canReturn?.Invoke() != false);
        // "离开" means "leave" and closes the message about the lost connection.
        player.Press("离开");
        park.WaitForLobby(player);
        park.RunUntil(() => opponent.Do(() => GetGame(opponent).IsPlayerOnline(uid)));
        // Being online isn't enough: the player must be in the running match as a player and not
        // as a spectator.
        park.RunUntil(() => player.Do(() => !SubGameManager.CheckNull()
            && SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is { IsGameRunning: true, IsSpectator: false }));
        park.Run(1);
    }

    /// <summary>
    /// Works only while the client is in a billiard match. Tests that can't be sure of that check
    /// SubGameManager.CheckNull first.
    /// </summary>
    private static SubGameBilliard GetGame(ParkPlayer player) =>
        player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>()!);

    private static CueControllerTarnby GetCue(ParkPlayer player) => player.Do(() => BilliardGameManager.Instance.cueController!);

    private static ShotPowerScript GetPowerBar(ParkPlayer player) => player.World.FindFirst<ShotPowerScript>()!;

    /// <summary>Returns whether the clocks on the left and on the right are full.</summary>
    private static IEnumerable<bool> AreClocksFull(ParkPlayer player) =>
        player.Do(() => BilliardGameManager.Instance.gameControllerScript!.portraits.Take(2)
            .Select(portrait => portrait.RemainingTimeShare == 1)
            .ToList());

    /// <summary>Returns how much time is left for the current turn, as a fraction from 0 to 1.</summary>
    private static float GetTurnTimeLeft(ParkPlayer player) =>
        player.Do(() => BilliardGameManager.Instance.gameControllerScript!.portraits.Min(portrait => portrait.RemainingTimeShare));

    /// <summary>
    /// Gives one entry per ball in the order of their numbers, with "-" for a ball that is off the
    /// table, for example "1.00,-4.50 - 2.00,0.40". Rounding to two decimals lets two clients be
    /// compared as text.
    /// </summary>
    private static string GetBallPositions(ParkPlayer player) =>
        player.Do(() => string.Join(" ", BilliardGameManager.Instance.balls.Select(ball =>
        ball.ballActive ? $"{ball.Transform.Position.X:F2},{ball.Transform.Position.Y:F2}" : "-")));

    /// <summary>Puts one ball in front of a pocket, and removes the other solid balls.</summary>
    /// <param name="hasSolids">Whether the player on the left of this screen plays the solid balls.</param>
    /// <param name="number">The ball in front of the pocket. By default, it is the black one.</param>
    private static void SetUpLastBall(bool hasSolids, int number = 8)
    {
        // Changes the table of one client only, so tests call it for every client that takes part.
        var table = BilliardGameManager.Instance;
        table.cueController!.checkBallsTypes1(hasSolids);
        table.ballsStriked = true;
        for (var i = 1; i < 8; i++)
            if (i != number) table.balls[i].DisableByServer();
        // The black ball is moved out of the way first. If it is also the chosen ball, the next
        // line moves it again, so the order of these two lines matters.
        table.balls[8].PlaceOnTable(new(1, -3));
        table.balls[number].PlaceOnTable(new(-1.9f, 3.6f));
        table.balls[0].PlaceOnTable(new(0, 1.7f));
        // The striped balls form a column at x = 2, from y = -0.4 for ball 9 to y = 2.0 for ball
        // 15, away from the diagonal of the shot.
        for (var i = 9; i < 16; i++) table.balls[i].PlaceOnTable(new(2, -4 + i * 0.4f));
    }

    /// <summary>Starts a match between two players. Returns the player whose turn it is, and then the other player.</summary>
    private (ParkPlayer First, ParkPlayer Second) StartMatch(double delay = 0, string? room = null)
    {
        var (anna, ben) = (park.Join("anna", delay), park.Join("ben", delay));
        // The room is set before the match starts, so that spectators in the same room can find
        // it.
        if (room is not null) foreach (var player in new[] { anna, ben }) player.Do(() => HostAppInfo.Instance.GameRoomId = room);
        park.Play(SubGameType.Billiard, anna, ben);
        // Both clients must have received the first round, because tests read the round state of
        // either one without checking for null.
        park.RunUntil(() => GetGame(anna).CurrentRoundState is not null && GetGame(ben).CurrentRoundState is not null);
        park.Run(1);
        return GetCue(anna).isServer ? (anna, ben) : (ben, anna);
    }

    /// <summary>Runs the game until a condition is met. Waits for up to 90 seconds, because a single shot can take that long.</summary>
    private void RunUpTo90SecondsUntil(Func<bool> condition)
    {
        // 180 steps of 0.5 seconds are 90 seconds. The condition is checked before each step, so
        // no time passes if it is already met.
        for (var i = 0; i < 180 && !condition(); i++) park.Run(0.5);
        // The condition is evaluated once more here, so it should have no side effects.
        Assert.True(condition());
    }

    /// <summary>Clicks a position on the table. The cue then points there.</summary>
    private void ClickTable(ParkPlayer player, Vector3 position)
    {
        HoldMouseButtonAt(player, position);
        // The button must stay down for a while, or the client might never see it pressed.
        park.Run(0.1);
        player.World.Input.Frame.IsLeftButtonDown = false;
        park.Run(0.2);
    }

    private void DragMouse(ParkPlayer player, Vector3 startPosition, Vector3 endPosition)
    {
        // The pointer rests at the start first, so that the client registers what was grabbed
        // before the pointer jumps to the end.
        HoldMouseButtonAt(player, startPosition);
        park.Run(0.3);
        HoldMouseButtonAt(player, endPosition);
        park.Run(0.2);
        player.World.Input.Frame.IsLeftButtonDown = false;
        park.Run(0.3);
    }

    /// <summary>Strikes the ball by pulling the power bar down and releasing it. Returns the power of the shot.</summary>
    /// <param name="share">How far to pull the bar, from 0 to 1.</param>
    private string PullPowerBar(ParkPlayer player, float share)
    {
        // Both positions are read before the pull. With a share of 0.5, the pointer is released
        // halfway between them.
        var (top, bottom) = (GetPowerBar(player).rest.Transform.Position, GetPowerBar(player).posEnd.Transform.Position);
        HoldMouseButtonAt(player, top);
        park.Run(0.3);
        HoldMouseButtonAt(player, Vector3.Lerp(top, bottom, share));
        park.Run(0.2);
        player.World.Input.Frame.IsLeftButtonDown = false;
        park.Run(0.05);
        // The steps are read shortly after the release, while they still hold the power of this
        // shot.
        return $"{GetCue(player).steps}";
    }

    private static void HoldMouseButtonAt(ParkPlayer player, Vector3 position) => player.Do(() =>
    {
        // The position is given in world units and depends on the player's own camera, so it must
        // be converted for each client. The button stays down until the caller clears
        // IsLeftButtonDown.
        var seen = player.World.Visuals.MainCamera!.ToScreen(position);
        player.World.Input.Frame.PointerPosition = new System.Numerics.Vector2(seen.X, seen.Y);
        player.World.Input.Frame.IsLeftButtonDown = true;
    });
}
