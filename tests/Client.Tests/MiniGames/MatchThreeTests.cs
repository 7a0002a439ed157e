/*
 * Plays whole match-three games between simulated clients of one TestPark and checks what each of
 * them knows and shows. A typical test joins players, starts the game with park.Play, learns from
 * WaitForTurn who moves first, and then alternates TryMakeMove with park.RunUntil until the
 * expected state arrives. The park is the shared state: time passes for the clients when it runs,
 * so the lengths of the runs between two steps matter. Singletons such as LevelManager.Instance
 * are read inside player.Do, which decides whose client answers.
 */
using DefProto;
using Mellowfig.Scripts.Core;
using ModeType = DefProto.HouseGame.Types.ModeType;
using OperationType = DefProto.MatchThree.Types.OperationType;
using PlayerInfo = DefProto.MatchThree.Types.Player;
using State = DefProto.MatchThree.Types.State;

namespace Client.Tests.MiniGames;

public sealed class MatchThreeTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of this class for each test case, so no test sees players or
    /// games of another one, and Dispose closes the park afterwards.
    /// </summary>
    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    /// <summary>
    /// Follows one pair of players through a first game, the gifts, a second game and a forced
    /// exit. The steps build on each other: health, coins and roles carry over from one block to
    /// the next, so moving a block changes what later assertions see.
    /// </summary>
    [Fact]
    public void Players_finish_a_game_give_gifts_and_play_again()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        park.RunUntil(() => GetGameInfo(anna).State == State.SRunning);
        park.Run(1);
        Assert.Equal("25", GetScreen(anna)._TimerSliderTxt.Value);
        // Who begins is not assumed. From here on the players are named by their role, and the
        // roles may be exchanged once the first game is over.
        var (mover, other) = WaitForTurn(anna, ben);
        Assert.Equal("你的回合", GetScreen(mover)._TitleTxt.Value);
        Assert.Equal("敌方消除中", GetScreen(other)._maskTxt.Value);
        // A turn has two moves. The marker of the current move must be larger than the other one.
        Assert.True(GetScreen(mover)._stepArray[0].Transform.LocalScale.X > GetScreen(mover)._stepArray[1].Transform.LocalScale.X);
        // Only the current player's picture is shown in colour.
        foreach (var player in new[] { mover, other })
        {
            var seats = player.World.FindAll<UISubGameEliminatePlayerItem>();
            // White leaves a picture's own colours unchanged, so exactly one seat may have it. The
            // loop checks both screens, which must agree on whose turn it is.
            var moves = Assert.Single(seats, seat => seat._HeadIconImg.Color == Engine.Color.White);
            Assert.Equal(GetPlayerInfo(mover).NickName, moves._NameTxt.Value);
        }

        // The wrong player tries first, while the board is still at rest, so the refusal is about
        // the turn and not about pieces in motion.
        Assert.False(TryMakeMove(other));
        // The move is looked up before it is made because its direction is needed below.
        // TryMakeMove searches again on the same unchanged board and is expected to pick the same
        // swap.
        var (from, to) = mover.Do(MatchThreeMoveFinder.FindMove)!.Value;
        Assert.True(TryMakeMove(mover));
        // The other player sees a hand that moves in the same direction as the piece.
        var hand = GetScreen(other)._Hand.Get<UIRect>()!;
        var before = hand.Offset;
        park.Run(0.05);
        var direction = hand.Offset - before;
        // This is a dot product of the hand's path and the piece's path, positive when both point
        // the same way. The row part is subtracted because rows count against the Y axis of the
        // offset: a piece going from row 2 to row 3 needs a negative direction.Y.
        Assert.True(direction.X * (to.col - from.col) - direction.Y * (to.row - from.row) > 0, $"{direction}");
        // The mover still has a second move, but it must be refused while the first one is being
        // carried out.
        Assert.False(TryMakeMove(mover));
        // Both players must see how much health was lost, next to the team that lost it.
        park.RunUntil(() => new[] { mover, other }.All(player => VisibleContent.Describe(player.World).Contains("|minus|")));
        // The order of the described content tells whose loss it is. The mover sees the number
        // after the enemy's label, while the other player sees it after their own team's label and
        // before the enemy's.
        Assert.Matches(@"敌方.+\|minus\|num_\d", VisibleContent.Describe(mover.World));
        Assert.Matches(@"我方.+\|minus\|num_\d.+敌方", VisibleContent.Describe(other.World));
        // Claims 100 groups of 60 pieces, 6000 pieces on a board of 64 squares. The opponent may
        // still lose no more than 29 points, so inflated reports from a client must not decide the
        // game.
        for (var times = 0; times < 100; times++) ReportRemovedPieces(mover, times, pieceCount: 60);
        park.RunUntil(() => GetPlayerInfo(mover).LeftStep == 1);
        Assert.InRange(GetTeamHealth(other), 71, 99);
        Assert.Equal(100, GetTeamHealth(mover));
        // The right slider shows the enemy's health from 0 to 1, whereas GetTeamHealth returns a
        // percentage of the viewer's own team, hence the division by 100.
        Assert.Equal(GetTeamHealth(other) / 100, GetScreen(mover)._RightBloodSlider.Value, 0.001f);

        // Plays on with whichever player can move. Ben is tried when Anna's attempt fails, and the
        // limit of 600 rounds turns a game that never ends into a failed assertion below instead
        // of an endless loop.
        for (var i = 0; i < 600 && GetGameInfo(anna).State == State.SRunning; i++)
        {
            if (!TryMakeMove(anna)) TryMakeMove(ben);
            park.Run(1);
        }
        Assert.Equal(State.SSettle, GetGameInfo(anna).State);
        // Keeps the player who went second in the first game, before the next line may exchange
        // the roles. After that line, mover is the winner and other the loser.
        var startsNextGame = other;
        if (GetPlayerInfo(mover).Color != GetGameInfo(anna).WinTeamColor) (mover, other) = (other, mover);
        park.Run(3);
        var won = Assert.IsType<UISubGameEliminateWin>(mover.Window);
        var lost = Assert.IsType<UISubGameEliminateLose>(other.Window);
        // Looks at the loser's window, where exactly one place may carry the winner's mark.
        var winner = Assert.Single(other.World.FindAll<UISubGameEliminateSettlePlayerItem>(), place => place._WinnerObj.IsActive);
        Assert.Equal(GetPlayerInfo(mover).NickName, winner._NameTxt.Value);

        park.Run(2);
        var coins = CountCoins(mover);
        // The copy keeps the price of this offer even if the game information changes while the
        // gift is being paid for.
        var offer = GetPlayerInfo(mover).Gift.Clone();
        Assert.True(offer.Price < offer.OriginalPrice);
        mover.Press(FindGiftWindow(mover).OnSendClick);
        // Waits for any change of the balance and then compares the exact amount, so a wrong price
        // fails the assertion instead of running into the time limit.
        park.RunUntil(() => CountCoins(mover) != coins);
        Assert.Equal(coins - offer.Price, CountCoins(mover));
        park.Run(8);
        // A second gift must also cost the price that its window shows.
        mover.Press(won.ShowGiftPop);
        park.Run(0.5);
        // The price is read from the text on the window, with the currency characters cut off the
        // end: "30金币" becomes 30.
        var price = int.Parse(FindGiftWindow(mover).ActualPriceText.Value.TrimEnd('金', '币'));
        // The balance must be read again, because the first gift has already changed it.
        coins = CountCoins(mover);
        mover.Press(FindGiftWindow(mover).OnSendClick);
        park.RunUntil(() => CountCoins(mover) != coins);
        Assert.Equal(coins - price, CountCoins(mover));
        park.Run(8);

        // The winner continues first and has to wait, which makes the waiting message visible
        // before the loser decides.
        mover.Press(won.OnClickNext);
        park.Run(0.5);
        Assert.True(GetScreen(mover)._waitOtherPlayerSelect.IsActive);
        var waiting = mover.World.FindFirst<AgainWaiting>()!;
        Assert.Equal((true, $"等{GetPlayerInfo(other).NickName}决定要不要再来一局……"), (waiting.panel.IsActiveInTree, waiting.words.Value));
        // The loser can continue without closing the gift offer first.
        other.Press(lost.OnClickNext);
        park.RunUntil(() => GetGameInfo(mover).State == State.SInit);
        // The screen and the board are looked up again for the new game, so that the checks below
        // don't look at objects kept from the last one.
        var (screen, board) = (GetScreen(mover), mover.Do(() => LevelManager.Instance!));
        // Nothing from the last game is visible while the next one is being prepared.
        Assert.DoesNotContain(
            new[]
            {
                screen._timerObj, screen._leftBloodTip.Object, screen._rightBloodTip.Object, screen._RewardObj, board._gameOverWinObj!,
                board._gameOverLoseObj!
            },
            left => left.IsActive);
        // The right to begin changes between games: the player who went second before must go
        // first now.
        Assert.Equal(startsNextGame, WaitForTurn(anna, ben).Mover);
        Assert.Equal(100, GetTeamHealth(other));

        // The loser of the first game leaves during the second one. The remaining player must win
        // although neither team has lost any health through a move in this game.
        other.Do(App.ForceQuitSubGame);
        park.RunUntil(() => GetGameInfo(mover).State == State.SSettle);
        Assert.Equal(GetPlayerInfo(mover).Color, GetGameInfo(mover).WinTeamColor);
        Assert.Equal(mover.Uid, GetGameInfo(mover).PlayerScoreRank[0]);
        park.RunUntil(() => mover.World.FindAll<Text>().Any(text => text.Value.EndsWith("离开了游戏", StringComparison.Ordinal)));
        park.Run(5);
        // The cast doubles as a check that the remaining player is shown the winner's window.
        mover.Press(((UISubGameEliminateWin)mover.Window!).OnClickNext);
        park.WaitForLobby(mover);
    }

    [Fact]
    public void Remaining_player_is_ranked_above_the_one_who_left()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        var (mover, other) = WaitForTurn(anna, ben);
        Assert.True(TryMakeMove(mover));
        park.RunUntil(() => GetPlayerInfo(mover).LeftStep == 1);
        // The player who is about to leave has the higher score. Without this condition the test
        // would also pass if the ranking went by score alone.
        Assert.True(GetPlayerInfo(mover).Score > GetPlayerInfo(other).Score);
        mover.Do(App.ForceQuitSubGame);
        park.RunUntil(() => GetGameInfo(other).State == State.SSettle);
        Assert.Equal([other.Uid, mover.Uid], GetGameInfo(other).PlayerScoreRank);
    }

    [Fact]
    public void Player_keeps_their_second_move_when_they_pause_after_the_first()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        var (mover, _) = WaitForTurn(anna, ben);
        Assert.True(TryMakeMove(mover));
        park.RunUntil(() => GetPlayerInfo(mover).LeftStep == 1);
        // A pause of five seconds must neither use up the second move nor pass the turn on. The
        // test then makes that move to show that it is really accepted.
        park.Run(5);
        Assert.Equal(1, GetPlayerInfo(mover).LeftStep);
        Assert.True(mover.Do(() => GetGame(mover).IsSelfCurrentPlay()) && TryMakeMove(mover));
        park.RunUntil(() => GetPlayerInfo(mover).LeftStep == 0);
    }

    [Fact]
    public void Clock_stops_between_the_two_moves_of_a_turn()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        var (mover, _) = WaitForTurn(anna, ben);
        // Uses up a good part of the time first, so that a full clock later on can't be mistaken
        // for one that has hardly started.
        park.Run(15);
        Assert.True(TryMakeMove(mover));
        park.Run(0.5);
        var clock = GetScreen(mover)._TimeSlider;
        var left = clock.Value;
        // Waits for the first change after the move. A clock that had kept running would change at
        // once to a slightly lower value, far below 0.9, whereas one that stood still and was then
        // reset shows almost the full time.
        park.RunUntil(() => clock.Value != left);
        Assert.InRange(clock.Value, 0.9f, 1);
    }

    [Fact]
    public void Message_about_the_opponents_turn_disappears_when_the_players_turn_starts()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        var (_, other) = WaitForTurn(anna, ben);
        var notice = GetScreen(other)._subGameEliminateMask.Object;
        // Nobody makes a move here, so the turn passes on without one. Meanwhile the waiting
        // player keeps clicking: even rounds press the button and odd ones release it, which gives
        // the notice repeated reasons to appear.
        for (var i = 0; !other.Do(() => GetGame(other).IsSelfCurrentPlay()); i++)
        {
            other.World.Input.Frame.IsLeftButtonDown = i % 2 == 0;
            park.Run(0.2);
            // Checked after the first click. Without it, the final assertion would also hold for a
            // notice that was never shown.
            if (i == 0) Assert.True(notice.IsActive);
        }
        Assert.False(notice.IsActive);
    }

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(1024, 768)]
    public void Panels_do_not_cover_the_board(int width, int height)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Only Anna's window changes its size, and it does so before the game opens. The two sizes
        // cover a wide and a nearly square shape.
        anna.Do(() => anna.World.Surface.Resize(width, height));
        park.Play(SubGameType.Eliminate, anna, ben);
        WaitForTurn(anna, ben);
        // Collects the centre of each square in surface coordinates. ToList makes the conversion
        // happen inside Do and not later, when the assertions read the list.
        var squares = anna.Do(
            () =>
                LevelManager.Instance!.field!.squaresArray.Select(
                    square => anna.World.Visuals.MainCamera!.ToScreen(square.Transform.Position)).ToList());
        Assert.All(GetScreen(anna)._topObj.Children.Select(panel => panel.Get<UIRect>()!), panel =>
        {
            // Two opposite corners of the panel are converted to the same coordinates as the
            // squares. A panel fails if the centre of a square lies strictly inside it, so
            // touching the edge of the board is allowed.
            var (low, high) = (panel.ToSurface(panel.Corner), panel.ToSurface(panel.Corner + panel.Actual));
            Assert.DoesNotContain(squares, square => square.X > low.X && square.X < high.X && square.Y > low.Y && square.Y < high.Y);
        });
    }

    [Fact]
    public void Team_finds_opponents_and_all_four_players_get_a_turn()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        OpenLobbyInSearchMode(anna);
        park.Play(SubGameType.Eliminate, anna, ben);
        park.RunUntil(() => GetGameInfo(anna).State == State.SRunning);
        // Four players take part although two clients have joined, so the opposing team is filled
        // without the test's help.
        Assert.Equal(4, GetGameInfo(anna).Players.Count);
        Assert.Equal(ben.Uid, anna.Do(() => GetGame(anna).GetPartner()!.Uid));

        // Samples the current player every half second, for up to 200 seconds. The set ignores
        // repeats, and comparing it with the player list also catches an id that doesn't belong to
        // the game.
        var seen = new HashSet<long>();
        for (var i = 0; i < 400 && seen.Count < 4; i++)
        {
            park.Run(0.5);
            seen.Add(GetGameInfo(anna).CurrentPlayerUid);
        }
        Assert.Equal(GetGameInfo(anna).Players.Keys.Order(), seen.Order());
        // Neither client makes a move in this test, so the lost health shows that the opponents
        // really play.
        Assert.True(GetTeamHealth(anna) < 100);
    }

    [Fact]
    public void Teams_still_take_turns_after_a_player_has_left()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        OpenLobbyInSearchMode(anna);
        park.Play(SubGameType.Eliminate, anna, ben);
        WaitForTurn(anna, ben);
        anna.Do(App.ForceQuitSubGame);
        park.Run(1);
        // Keyed by round, so several samples of one round count once. Five rounds are enough for
        // four changes of turn.
        var movers = new Dictionary<int, MatchThree.Types.PlayerColor>();
        for (var i = 0; i < 200 && movers.Count < 5; i++)
        {
            movers[GetGameInfo(ben).RoundId] = GetGameInfo(ben).Players[GetGameInfo(ben).CurrentPlayerUid].Color;
            park.Wait(1);
        }
        // Pairs each round with the next one, for example (red, blue) and (blue, red). Two equal
        // colours in a pair would mean that a team had two turns in a row.
        Assert.All(movers.Values.Zip(movers.Values.Skip(1)), turns => Assert.NotEqual(turns.First, turns.Second));
    }

    [Fact]
    public void Teams_that_search_at_the_same_time_play_against_each_other()
    {
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        OpenLobbyInSearchMode(anna);
        ben.Do(() => SubGameNavigation.GoToLobby(SubGameType.Eliminate));
        park.WaitForLobby(ben);
        // Ben must be in Anna's team before Carl opens a lobby, since the assertions below expect
        // Carl on the other side.
        park.RunUntil(() => ben.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
        OpenLobbyInSearchMode(carl);
        foreach (var player in new[] { anna, ben, carl }) player.Press(park.WaitForLobby(player).OnClickPrepare);
        park.Run(0.5);
        // All three get ready, but the search is started by the two players who opened a lobby in
        // search mode, one for each team.
        foreach (var player in new[] { anna, carl }) player.Press("匹配");
        park.RunUntil(() => new[] { anna, ben, carl }.All(player => player.Do(TestPark.IsInMiniGame)));
        // The mini-game opens before its first information has to be there. Until then GetGameInfo
        // returns an empty message without players.
        park.RunUntil(() => GetGameInfo(anna).Players.Count > 0);
        Assert.Equal(ben.Uid, anna.Do(() => GetGame(anna).GetPartner()!.Uid));
        Assert.NotEqual(GetGameInfo(anna).Players[anna.Uid].Color, GetGameInfo(anna).Players[carl.Uid].Color);
    }

    [Fact]
    public void Spectator_sees_the_same_board_as_the_players_and_the_result()
    {
        var players = new[] { park.Join("anna"), park.Join("ben"), park.Join("carl") };
        // All three share a room, which is how Carl, who isn't part of the game, gets to watch it
        // from the lobby.
        foreach (var player in players) player.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
        var (anna, ben, carl) = (players[0], players[1], players[2]);
        park.Play(SubGameType.Eliminate, anna, ben);
        var (mover, _) = WaitForTurn(anna, ben);
        carl.Do(() => SubGameNavigation.GoToLobby(SubGameType.Eliminate));
        park.RunUntil(
            () =>
                carl.Do(
                    () =>
                        !SubGameManager.CheckNull()
                            && SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>()?.SCMatchThreeInfoData is not null));
        park.Run(2);
        Assert.True(carl.Do(() => GetGame(carl).IsSpectator()));
        Assert.Equal("观战中", GetScreen(carl)._TitleTxt.Value);
        // Sorted, because either team may be on the left for a spectator.
        Assert.Equal(["红队", "蓝队"], new[] { GetScreen(carl)._leftTeamTxt.Value, GetScreen(carl)._rightTeamTxt.Value }.Order());
        Assert.Equal(DescribeBoard(anna), DescribeBoard(carl));
        // Makes sure that the comparison above was about a full board of 8 by 8 squares and not
        // about two empty strings.
        Assert.Equal(64, DescribeBoard(carl).Length);

        (mover == anna ? ben : anna).Do(App.ForceQuitSubGame);
        park.Run(4);
        Assert.IsType<UISubGameEliminateSpectator>(carl.Window);
    }

    [Fact]
    public void Move_is_finished_on_every_board_when_the_player_leaves()
    {
        var players = new[] { park.Join("anna"), park.Join("ben"), park.Join("carl") };
        foreach (var player in players) player.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
        var (anna, ben, carl) = (players[0], players[1], players[2]);
        anna.Do(() => SubGameNavigation.GoToLobby(SubGameType.Eliminate));
        anna.Press(((UISubGameEliminateTeam)park.WaitForLobby(anna)).OnClickChangeMode);
        anna.Press(((UISubGameEliminateTeam)park.WaitForLobby(anna)).OnClick2V2Mode);
        park.Play(SubGameType.Eliminate, anna, ben);
        var (mover, other) = WaitForTurn(anna, ben);
        carl.Do(() => SubGameNavigation.GoToLobby(SubGameType.Eliminate));
        park.Run(1);
        var before = DescribeBoard(other);
        // The order matters: the move is sent, Carl's screen is open, and then the mover leaves,
        // so the move has to be completed without its player.
        Assert.True(TryMakeMove(mover));
        park.RunUntil(() => carl.World.FindAll<UISubGameEliminate>().Count > 0);
        mover.Do(App.ForceQuitSubGame);
        park.RunUntil(() => GetGameInfo(other).CurrentPlayerUid == other.Uid);
        // A changed board shows that the move was carried out and not dropped. The next two checks
        // compare it with the spectator's board and with the colours that the game itself keeps.
        Assert.NotEqual(before, DescribeBoard(other));
        Assert.Equal(DescribeBoard(other), DescribeBoard(carl));
        Assert.Equal(DescribeBoard(other), other.Do(() => string.Concat(LevelManager.Instance!.field!.squaresArray.Select(
            square => (char)('a' + GetGame(other).GetColor(square.col, square.row))))));
    }

    [Fact]
    public void Board_is_correct_when_two_moves_arrive_at_the_same_time()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        var (mover, other) = WaitForTurn(anna, ben);
        // The interruption starts before the first move, so the other client misses both moves
        // while they are made and has to catch up on them together.
        other.Connection!.Interrupt(7);
        Assert.True(TryMakeMove(mover));
        // The second move is refused until the first one has been worked off, so it is tried up to
        // 20 times.
        for (var i = 0; i < 20 && !TryMakeMove(mover); i++) park.Run(0.2);
        park.RunUntil(() => other.Do(() => GetGame(other).IsSelfCurrentPlay() && MatchThreeMoveFinder.FindMove() is not null));
        Assert.Equal(DescribeBoard(mover), DescribeBoard(other));
    }

    [Fact]
    public void Fireworks_hit_every_target_and_end_only_once()
    {
        var anna = park.Join("anna");
        Vector3[] targets = [new(2, 1, 0), new(-2, 3, 0), new(0, 0, 0)];
        var hits = new List<Vector3>();
        var ends = 0;
        // The fixed seed makes the flight the same in each run. The callbacks record each hit and
        // count the ends.
        anna.Do(() => Fireworks.Show(new Random(5), targets, -10, hits.Add, _ => ends++));
        park.Run(0.5);
        Assert.Empty(hits);
        park.Run(5);
        // Both lists are sorted because the order of the hits doesn't matter. The X values -2, 0
        // and 2 differ, so the sorting is unambiguous.
        Assert.Equal(targets.OrderBy(target => target.X), hits.OrderBy(hit => hit.X));
        Assert.Equal(1, ends);
        Assert.Empty(anna.World.FindAll<Fireworks>());
    }

    private void OpenLobbyInSearchMode(ParkPlayer player)
    {
        player.Do(() => SubGameNavigation.GoToLobby(SubGameType.Eliminate));
        var lobby = (UISubGameEliminateTeam)park.WaitForLobby(player);
        player.Press(lobby.OnClickChangeMode);
        player.Press(lobby.OnClick2V2Match);
        // Waits for the label to change before returning, so that callers don't start a game in
        // the previous mode.
        park.RunUntil(() => lobby._ModeText.Value == "2V2匹配");
    }

    /// <summary>
    /// Requires that the player is in a match-three game. It calls Do itself and is often used
    /// inside another Do of the same player, so such calls have to be nestable.
    /// </summary>
    private static SubGameEliminate GetGame(ParkPlayer player) =>
        player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>()!);

    /// <summary>
    /// Returns an empty message while nothing has arrived yet, which lets callers poll the state
    /// from the start.
    /// </summary>
    private static SCMatchThreeInfoPush GetGameInfo(ParkPlayer player) =>
        GetGame(player).SCMatchThreeInfoData ?? new SCMatchThreeInfoPush();

    /// <summary>
    /// Throws if the player isn't in the list, so callers first wait until the game is running.
    /// </summary>
    private static PlayerInfo GetPlayerInfo(ParkPlayer player) => GetGameInfo(player).Players[player.Uid];

    private static UISubGameEliminate GetScreen(ParkPlayer player) => player.World.FindAll<UISubGameEliminate>().Single();

    private static UISubGameEliminateGift FindGiftWindow(ParkPlayer player) => player.World.FindAll<UISubGameEliminateGift>().Single();

    private static int CountCoins(ParkPlayer player) => player.Do(() => (int)DataManager.Instance.goldCoin);

    /// <summary>
    /// Writes one letter per square: colour 0 becomes "a" and colour 3 becomes "d". An empty square
    /// would throw, so this needs a board that is completely filled.
    /// </summary>
    private static string DescribeBoard(ParkPlayer player) =>
        player.Do(
            () =>
                string.Concat(
                    Mellowfig.Scripts.Core.LevelManager.Instance!.field!.squaresArray.Select(
                        square => (char)('a' + square.Item!.BoardColor))));

    /// <summary>Returns the remaining health of the player's team as a percentage, as shown on the player's screen.</summary>
    private static float GetTeamHealth(ParkPlayer player) => 100 * GetScreen(player)._LeftBloodSlider.Value;

    /// <summary>
    /// Sends the report straight to the service, without any pieces having been removed on the
    /// board.
    /// </summary>
    private static void ReportRemovedPieces(ParkPlayer player, int groupNumber, int pieceCount) =>
        player.Do(
            () =>
                GameService.Instance.OnCSMatchThreeEliminate(
                    GetGame(player).OperationUid, groupNumber, pieceCount, false, false, new DefProto.Vector3()));

    /// <summary>
    /// Runs six more seconds after the start so that the first turn is under way. If it isn't
    /// Anna's turn, Ben is returned as the mover without asking his client.
    /// </summary>
    private (ParkPlayer Mover, ParkPlayer Other) WaitForTurn(ParkPlayer anna, ParkPlayer ben)
    {
        park.RunUntil(() => GetGameInfo(anna).State == State.SRunning);
        park.Run(6);
        return anna.Do(() => GetGame(anna).IsSelfCurrentPlay()) ? (anna, ben) : (ben, anna);
    }

    /// <summary>
    /// Sends a possible swap to the server directly, without dragging. The result is true if a move
    /// was found on the player's board and the reply arrived within 0.4 seconds. That time also
    /// passes for the other players.
    /// </summary>
    private bool TryMakeMove(ParkPlayer player)
    {
        if (player.Do(MatchThreeMoveFinder.FindMove) is not { } move) return false;
        var isDone = false;
        player.Do(() => GameService.Instance.OnCSMatchThreeOperation(GetGameInfo(player).RoundId, new MatchThree.Types.Operation
        {
            OperationType = OperationType.OtMoveItem,
            MoveItemOp = new MatchThree.Types.MoveItemOp
            {
                SourceX = move.From.col,
                SourceY = move.From.row,
                TargetX = move.To.col,
                TargetY = move.To.row
            },
        }, reply =>
        {
            // The reply carries the random seed for the move, which the client needs to draw the
            // same new pieces as the others. A late reply still sets it, although the method has
            // already returned false.
            GetGame(player).SetRandSeed(reply.RandSeed);
            isDone = true;
        }));
        park.Run(0.4);
        return isDone;
    }
}
