/*
 * Plays whole rounds of Gobang through simulated clients and checks the game data, the windows and
 * the board that each player sees. A typical test joins players, starts the game, and uses
 * WaitForStart to learn who is black, meaning who moves first. ClickBoard then turns a board
 * crossing into a mouse click on that player's screen, and WinRound strings such clicks together
 * into a won round. Game time advances only when a test or helper runs the park, so the waits
 * between steps are part of each scenario.
 */
using Phase = DefProto.Gobang.Types.Phase;

namespace Client.Tests.MiniGames;

public sealed class GobangTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so no case sees the players or
    /// games of another.
    /// </summary>
    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Players_see_the_result_of_a_round_and_can_play_again()
    {
        var (anna, ben, chris) = (park.Join("anna"), park.Join("ben"), park.Join("chris"));
        // Put all three players in the same room, so that Chris can watch the game.
        foreach (var player in new[] { anna, ben, chris }) player.Do(() => HostAppInfo.Instance.GameRoomId = "room");
        park.Play(SubGameType.Gobang, anna, ben);
        var (black, white) = WaitForStart(anna, ben);
        chris.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
        // Chris's game has to exist and hold its data before the checks below can read it.
        park.RunUntil(() => chris.Do(
            () => !SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>() is { GobangInfo: not null }));
        park.Run(0.1);
        AssertCatsSitBesideTheirPlayers();
        // Black has the first move, so the turn sign must be on for Black alone.
        Assert.Equal((true, false), (SeesOwnTurn(black), SeesOwnTurn(white)));
        foreach (var player in new[] { anna, ben, chris })
        {
            // Exactly one of the two sides may show the black piece, and for all three viewers,
            // including Chris, it must carry the name of the same player.
            var first = Assert.Single(player.World.FindAll<SubGameGobangPlayer>(), side => side._BlackPieceObj!.IsActive);
            Assert.Equal(black == anna ? "anna" : "ben", first._PlayerNameTxt!.Value);
        }

        // White clicks out of turn, which must not place a piece.
        ClickBoard(white, 3, 3);
        Assert.Empty(GetGameInfo(white).Pieces);
        WinRound(black, white);
        Assert.Equal(Phase.Settle, GetGameInfo(white).Phase);
        // The winner needs five moves and the loser gets one between each pair of them, hence 5
        // and 4. Sorting by name puts black first, so that the comparison doesn't depend on the
        // order in which pieces are found.
        foreach (var player in new[] { anna, ben, chris })
            Assert.Equal(
                [("BlackPiece", 5), ("WhitePiece", 4)],
                player.World.FindAll<SubGameGobangPieceItem>().CountBy(piece => piece.Object.Name).OrderBy(kind => kind.Key)
                    .Select(kind => (kind.Key, kind.Value)));
        Assert.Equal(5, GetGameInfo(black).WinPieceId.Count);
        Assert.Equal(
            [black.Do(() => DataManager.Instance.nickName)],
            chris.World.FindAll<SubGameGobangPlayer>()
                .Where(player => player.won!.IsActive).Select(player => player._PlayerNameTxt!.Value));
        park.Run(3);
        Assert.Equal("你获得了胜利！", Assert.IsType<SubGameGobangEndGift>(black.Window)._TitileTxt!.Value);
        var lost = Assert.IsType<SubGameGobangEndGift>(white.Window);
        Assert.Equal("你遗憾落败", lost._TitileTxt!.Value);

        white.Press(lost._SubGameGobangEndGiftItemArray[1].SelectToggle!);
        white.Hand.PressTwice(lost.OnSendGiftClick);
        park.Run(1);
        // The balance is read after both presses of the send button, so 500 - 52 = 448 covers
        // whatever the two presses cost together.
        Assert.Equal(500 - 52, white.Do(() => (int)DataManager.Instance.goldCoin));
        Assert.Null(black.Window);
        park.Run(6);
        // The window is fetched again, because the one held in "lost" needn't be the one that is
        // open now.
        var again = Assert.IsType<SubGameGobangEndGift>(white.Window);
        Assert.True(again._SentObj!.IsActive);

        white.Press(again.OnClickAgain);
        // Black closes the result window, but can still accept White's offer to play again.
        black.Hand.Press(Key.Escape);
        park.Run(1);
        black.Press("对方想再来一局");
        park.Run(1);
        Assert.Equal(Phase.Init, GetGameInfo(black).Phase);
        Assert.Equal(0, CountPieces(black));
        // The colors change in the second round: the former White now moves first. From here on,
        // the variables "black" and "white" name the players by their colors in the first round.
        Assert.Equal(white, WaitForStart(anna, ben).Black);
        AssertCatsSitBesideTheirPlayers();
        Assert.Equal(0, white.Do(() => white.World.FindFirst<SubGameGobangManager>()!
            ._GrayCatSitTrans!.GetBelow<SubGameGobangCat>()!._ParentTrans.Transform.LocalAngles.X));

        // For the first second, the board ignores clicks, because they may still be meant for the "play again" button.
        park.Run(1);
        // The winner passed to WinRound must be the one to move, which is now the player called
        // "white".
        WinRound(white, black);
        black.Do(App.ForceQuitSubGame);
        park.RunUntil(() => white.Window is SubGameGobangExit);
        park.Run(3);
        Assert.Equal("你获得了胜利！", ((SubGameGobangExit)white.Window!).title.Value);
        white.Press(((SubGameGobangExit)white.Window!).OnClickQuit);
        park.WaitForLobby(white);

        // Chris must see the white cat where the player listed last in his game data sees it. The
        // position is compared with that player's client, and the check is repeated after the
        // colors have changed.
        void AssertCatsSitBesideTheirPlayers() =>
            Assert.Equal(
                GetWhiteCatPosition(GetGameInfo(chris).Players.Values.Last().Uid == anna.Uid ? anna : ben), GetWhiteCatPosition(chris));

        static Vector3 GetWhiteCatPosition(ParkPlayer player) =>
            player.Do(() => player.World.FindFirst<SubGameGobangManager>()!._WhiteCatTrans!.Transform.Position);
    }

    [Fact]
    public void Player_who_does_not_move_loses_their_turn_to_the_resident()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Gobang, anna);
        park.RunUntil(() => GetGameInfo(anna).Phase == Phase.Running);
        // The resident may have the first move, so the board can already hold a piece when Anna's
        // turn comes. That is why the count is remembered instead of assumed to be 0.
        park.RunUntil(() => IsTurnOf(anna));
        var before = GetGameInfo(anna).Pieces.Count;
        park.Wait(59);
        // After 59 seconds the turn must still be Anna's; only then does the test wait for it to
        // run out.
        Assert.True(IsTurnOf(anna));
        park.RunUntil(() => !IsTurnOf(anna));
        Assert.Contains("时间到，轮到对方了", anna.ReadTexts());
        // Exactly one new piece shows that the resident has moved and that nothing was placed for
        // Anna.
        park.RunUntil(() => GetGameInfo(anna).Pieces.Count == before + 1);
        park.RunUntil(() => IsTurnOf(anna));

        // Spread Anna's pieces over three rows, so that the resident wins first.
        for (var i = 0; i < 60 && GetGameInfo(anna).Phase == Phase.Running; i++)
        {
            // Takes the leftmost free column in the row for this turn. The rows repeat as 14, 7,
            // 0, so Anna's fifth piece in row 14 comes no sooner than her thirteenth turn (i =
            // 12), which leaves the resident time to win.
            var free = Enumerable.Range(0, 15).First(
                x => GetGameInfo(anna).Pieces.Values.All(piece => (piece.Position.X, piece.Position.Y) != (x, 14 - i % 3 * 7)));
            ClickBoard(anna, free, 14 - i % 3 * 7);
            // The phase is checked as well, because Anna doesn't get another turn once the
            // resident's move has ended the round.
            park.RunUntil(() => IsTurnOf(anna) || GetGameInfo(anna).Phase != Phase.Running);
        }
        Assert.Equal(DefProto.Gobang.Types.Player.Types.Result.Rlost, GetGameInfo(anna).Players[anna.Uid].Result);
        park.Run(3);
        anna.Press(((SubGameGobangEndGift)anna.Window!).OnClickReback);
        park.WaitForLobby(anna);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Waiting_message_disappears_when_the_opponent_leaves(bool isRoundOver)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Gobang, anna, ben);
        var (black, white) = WaitForStart(anna, ben);
        park.Run(1);
        if (isRoundOver)
        {
            WinRound(black, white);
            park.RunUntil(() => white.Window is SubGameGobangEndGift);
            // White asks for another round and now waits for Black's choice, which brings up the
            // second of the two waiting messages.
            white.Press(((SubGameGobangEndGift)white.Window!).OnClickAgain);
        }
        else
        {
            ClickBoard(black, 7, 7);
            // After one move each it's Black's turn again, so White sees the message that the
            // opponent is thinking.
            ClickBoard(white, 8, 8);
        }
        // The message has to appear first, otherwise the check that it's gone would prove nothing.
        park.RunUntil(SeesWaitingMessage);
        black.Do(App.ForceQuitSubGame);
        park.RunUntil(() => white.Window is SubGameGobangExit);
        Assert.False(SeesWaitingMessage());
        // Leaving in the middle of a round gives White the win, but leaving after the round
        // doesn't change White's defeat.
        Assert.Contains(isRoundOver ? "你遗憾落败" : "你获得了胜利！", white.ReadTexts());

        // Texts that are hidden, or lie under a hidden parent, don't count as seen.
        bool SeesWaitingMessage() => white.World.FindAll<Text>()
            .Any(text => text.Object.IsActiveInTree
                && (text.Value == "对方思考中……" || text.Value.StartsWith("等待对方选择", StringComparison.Ordinal)));
    }

    [Fact]
    public void Player_reading_messages_is_told_when_it_is_their_turn()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Gobang, anna, ben);
        var (black, white) = WaitForStart(anna, ben);
        park.Run(1);
        white.Do(() => UISocialize.Open());
        park.Run(1);
        // The sign is looked up inside the open window, so this must come after the window has
        // been opened.
        var sign = white.Window!.Object.GetBelow<OwnTurnSign>()!.sign;
        Assert.False(sign.IsActive);
        ClickBoard(black, 7, 7);
        park.RunUntil(() => sign.IsActive);
        park.Run(1);
        white.Press(sign.Get<Button>()!);
        park.Run(1);
        // Pressing the sign must close the window, so that the following click reaches the board.
        Assert.Null(white.Window);
        ClickBoard(white, 8, 8);
        Assert.Equal(2, GetGameInfo(white).Pieces.Count);
        // Both players' boards must mark the piece that was placed last.
        foreach (var player in new[] { black, white })
        {
            var mark = player.World.FindFirst<SubGameGobangManager>()!._PieceEffect!;
            Assert.True(mark.IsActive);
            // The marker should lie on White's piece at (8, 8), so the piece nearest to it must be
            // the white one and not Black's at (7, 7).
            Assert.Equal(
                "WhitePiece",
                player.World.FindAll<SubGameGobangPieceItem>().MinBy(
                    piece => Vector3.Distance(piece.Transform.Position, mark.Transform.Position))!.Object.Name);
        }
    }

    [Fact]
    public void Player_has_the_full_time_for_their_turn()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Gobang, anna, ben);
        var (black, white) = WaitForStart(anna, ben);
        // Black uses up 12 seconds first. If turns last about 60 seconds, a timer that didn't
        // restart for White would be at about 0.8, below the accepted 0.9.
        park.Run(12);
        ClickBoard(black, 5, 5);
        park.RunUntil(() => IsTurnOf(white));
        park.Run(0.2);
        Assert.InRange(white.World.FindFirst<SubGameGobangMainUI>()!._RightDownPlayer._TimerImg!.Fill, 0.9f, 1);
    }

    private static SubGameGobang GetGame(ParkPlayer player) => player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>()!);

    private static DefProto.SCGobangInfoPush GetGameInfo(ParkPlayer player) => GetGame(player).GobangInfo!;

    /// <summary>
    /// Reads the turn from the game data, whereas SeesOwnTurn reads the sign on the screen.
    /// </summary>
    private static bool IsTurnOf(ParkPlayer player) => player.Do(() => GetGame(player).IsSelfTurn);

    private static bool SeesOwnTurn(ParkPlayer player) =>
        player.World.FindFirst<SubGameGobangMainUI>()!._RightDownPlayer._TurnObj!.IsActive;

    private static int CountPieces(ParkPlayer player) => player.World.FindAll<SubGameGobangPieceItem>().Count;

    [Theory]
    [InlineData(1, 0)]
    [InlineData(0, 1)]
    [InlineData(1, 1)]
    [InlineData(1, -1)]
    public void Five_pieces_in_a_row_win_in_each_direction(int dx, int dy)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Gobang, anna, ben);
        var (black, white) = WaitForStart(anna, ben);
        park.Run(1);
        WinRound(black, white, dx, dy);
        Assert.Equal((Phase.Settle, 5), (GetGameInfo(white).Phase, GetGameInfo(white).WinPieceId.Count));
    }

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(720, 1280)]
    public void Board_has_the_same_orientation_in_every_view(int width, int height)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // The size is set before the game starts, so the game opens in landscape or portrait
        // format.
        anna.Do(() => anna.World.Surface.Resize(width, height));
        park.Play(SubGameType.Gobang, anna, ben);
        WaitForStart(anna, ben);
        park.Run(5);
        for (var view = 0; view < 3; view++)
        {
            var (low, right, high) = (GetScreenPosition(anna, 0, 0), GetScreenPosition(anna, 14, 0), GetScreenPosition(anna, 0, 14));
            // In each view, columns must grow along the screen's X axis and rows along its Y axis,
            // by more than 200 over the whole board. A mirrored or turned board fails this.
            Assert.True(low.X < right.X - 200 && low.Y < high.Y - 200, $"{view}: {low}, {right}, {high}");
            anna.Do(() => anna.World.FindFirst<SubGameGobangManager>()!.ChangeView());
            park.Run(0.1);
        }
    }

    /// <summary>
    /// Converts a crossing to a point on this player's screen, using their own camera. The center
    /// (7, 7) is the origin of the grid that holds the pieces, so column 0 lies at -7 * 0.2928571 =
    /// -2.05 and column 14 at 2.05.
    /// </summary>
    private static Vector3 GetScreenPosition(ParkPlayer player, int column, int row)
    {
        const float Cell = 0.2928571f;
        var grid = player.World.FindFirst<SubGameGobangManager>()!._BlackPieceTemplate.Transform.Parent!;
        return player.World.Visuals.MainCamera!.ToScreen(grid.ToWorld(new Vector3((column - 7) * Cell, 0, (row - 7) * Cell)));
    }

    /// <summary>
    /// Waits until both clients have the running round, then takes whoever has the turn as black.
    /// This holds only before the first move, so call it right after the start of a round.
    /// </summary>
    private (ParkPlayer Black, ParkPlayer White) WaitForStart(ParkPlayer anna, ParkPlayer ben)
    {
        park.RunUntil(() => GetGameInfo(anna).Phase == Phase.Running && GetGameInfo(ben).Phase == Phase.Running);
        return IsTurnOf(anna) ? (anna, ben) : (ben, anna);
    }

    /// <summary>
    /// Plays a full round, in which the winner must have the first move. With the default
    /// direction, the winner fills column 7 from row 3 to row 7. Nine clicks of 0.3 seconds each
    /// take 2.7 seconds of game time.
    /// </summary>
    private void WinRound(ParkPlayer winner, ParkPlayer loser, int dx = 0, int dy = 1)
    {
        for (var i = -2; i < 3; i++)
        {
            ClickBoard(winner, 7 + i * dx, 5 + i * dy);
            // The loser's pieces go to columns 2, 4, 6 and 8 of row 0. The gaps prevent a row of
            // five, and the winner's pieces stay in rows 3 to 7, so they never collide. After the
            // winner's fifth piece the round is over and the loser has no move.
            if (i < 2) ClickBoard(loser, 6 + 2 * i, 0);
        }
    }

    /// <summary>Clicks the point where a column and a row of the board cross.</summary>
    private void ClickBoard(ParkPlayer player, int column, int row)
    {
        player.Do(() =>
        {
            // The position is worked out for each click, because it depends on the player's
            // current view and screen size.
            var seen = GetScreenPosition(player, column, row);
            player.World.Input.Frame.PointerPosition = new System.Numerics.Vector2(seen.X, seen.Y);
            player.World.Input.Frame.IsLeftButtonDown = true;
        });
        // The game has to run while the button is down to notice the press, and again after the
        // release, so that the next click counts as a new press and the move can reach the other
        // players.
        park.Run(0.1);
        player.World.Input.Frame.IsLeftButtonDown = false;
        park.Run(0.2);
    }
}
