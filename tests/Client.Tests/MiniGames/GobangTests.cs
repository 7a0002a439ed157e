using Phase = DefProto.Gobang.Types.Phase;

namespace Client.Tests.MiniGames;

public sealed class GobangTests : IDisposable
{
    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Two_play_a_round_see_the_result_and_begin_another()
    {
        var (anna, ben, chris) = (park.Join("anna"), park.Join("ben"), park.Join("chris"));
        // Chris can watch the game only if all three players are in the same room of the host app.
        foreach (var player in new[] { anna, ben, chris }) player.Do(() => HostAppInfo.Instance.GameRoomId = "room");
        park.Play(SubGameType.Gobang, anna, ben);
        var (black, white) = Begin(anna, ben);
        chris.Do(() => SubGameNavigation.GoTo(SubGameType.Gobang));
        park.RunUntil(() => chris.Do(
            () => !SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>() is { GobangInfo: not null }));
        park.Run(0.1);
        SeesCatsBesideTheirPlayers();
        Assert.Equal((true, false), (IsMarked(black), IsMarked(white)));
        foreach (var player in new[] { anna, ben, chris })
        {
            var first = Assert.Single(player.World.FindAll<SubGameGobangPlayer>(), side => side._BlackPieceObj!.IsActive);
            Assert.Equal(black == anna ? "anna" : "ben", first._PlayerNameTxt!.Value);
        }

        Tap(white, 3, 3);
        Assert.Empty(Info(white).Pieces);
        LetWin(black, white);
        Assert.Equal(Phase.Settle, Info(white).Phase);
        foreach (var player in new[] { anna, ben, chris })
            Assert.Equal(
                [("BlackPiece", 5), ("WhitePiece", 4)],
                player.World.FindAll<SubGameGobangPieceItem>().CountBy(piece => piece.Object.Name).OrderBy(kind => kind.Key)
                    .Select(kind => (kind.Key, kind.Value)));
        Assert.Equal(5, Info(black).WinPieceId.Count);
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
        Assert.Equal(500 - 52, white.Do(() => (int)DataManager.Instance.goldCoin));
        Assert.Null(black.Window);
        park.Run(6);
        var again = Assert.IsType<SubGameGobangEndGift>(white.Window);
        Assert.True(again._SentObj!.IsActive);

        white.Press(again.OnClickAgain);
        // Black has closed the result window to look at the board, and is told there that White wants to play again.
        black.Hand.Press(Key.Escape);
        park.Run(1);
        black.Press("对方想再来一局");
        park.Run(1);
        Assert.Equal(Phase.Init, Info(black).Phase);
        Assert.Equal(0, Pieces(black));
        Assert.Equal(white, Begin(anna, ben).Black);
        SeesCatsBesideTheirPlayers();
        Assert.Equal(0, white.Do(() => white.World.FindFirst<SubGameGobangManager>()!
            ._GrayCatSitTrans!.GetBelow<SubGameGobangCat>()!._ParentTrans.Transform.LocalAngles.X));

        // For the first second, the board ignores clicks, because they may still be meant for the button "再来一局".
        park.Run(1);
        // Black leaves before the result appears, so White can only return to the lobby.
        LetWin(white, black);
        black.Do(App.ForceQuitSubGame);
        park.RunUntil(() => white.Window is SubGameGobangExit);
        park.Run(3);
        Assert.Equal("你获得了胜利！", ((SubGameGobangExit)white.Window!).title.Value);
        white.Press(((SubGameGobangExit)white.Window!).OnClickQuit);
        park.FindLobby(white);

        void SeesCatsBesideTheirPlayers() =>
            Assert.Equal(WhiteCat(Info(chris).Players.Values.Last().Uid == anna.Uid ? anna : ben), WhiteCat(chris));

        static Vector3 WhiteCat(ParkPlayer player) =>
            player.Do(() => player.World.FindFirst<SubGameGobangManager>()!._WhiteCatTrans!.Transform.Position);
    }

    [Fact]
    public void A_resident_answers_and_whoever_sleeps_loses_the_turn()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Gobang, anna);
        park.RunUntil(() => Info(anna).Phase == Phase.Running);
        park.RunUntil(() => IsTurnOf(anna));
        var before = Info(anna).Pieces.Count;
        park.Wait(59);
        Assert.True(IsTurnOf(anna));
        park.RunUntil(() => !IsTurnOf(anna));
        Assert.Contains("时间到，轮到对方了", anna.Read());
        park.RunUntil(() => Info(anna).Pieces.Count == before + 1);
        park.RunUntil(() => IsTurnOf(anna));

        // Put pieces at the edge of the board until the resident has won.
        for (var i = 0; i < 60 && Info(anna).Phase == Phase.Running; i++)
        {
            var free = Enumerable.Range(0, 15).First(
                x => Info(anna).Pieces.Values.All(piece => (piece.Position.X, piece.Position.Y) != (x, 14 - i % 3 * 7)));
            Tap(anna, free, 14 - i % 3 * 7);
            park.RunUntil(() => IsTurnOf(anna) || Info(anna).Phase != Phase.Running);
        }
        Assert.Equal(DefProto.Gobang.Types.Player.Types.Result.Rlost, Info(anna).Players[anna.Uid].Result);
        park.Run(3);
        anna.Press(((SubGameGobangEndGift)anna.Window!).OnClickReback);
        park.FindLobby(anna);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Nobody_goes_on_waiting_for_who_has_left(bool isDecided)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Gobang, anna, ben);
        var (black, white) = Begin(anna, ben);
        park.Run(1);
        if (isDecided)
        {
            LetWin(black, white);
            park.RunUntil(() => white.Window is SubGameGobangEndGift);
            white.Press(((SubGameGobangEndGift)white.Window!).OnClickAgain);
        }
        else
        {
            Tap(black, 7, 7);
            Tap(white, 8, 8);
        }
        park.RunUntil(Waits);
        black.Do(App.ForceQuitSubGame);
        park.RunUntil(() => white.Window is SubGameGobangExit);
        Assert.False(Waits());
        Assert.Contains(isDecided ? "你遗憾落败" : "你获得了胜利！", white.Read());

        bool Waits() => white.World.FindAll<Text>()
            .Any(text => text.Object.IsActiveInTree
                && (text.Value == "对方思考中……" || text.Value.StartsWith("等待对方选择", StringComparison.Ordinal)));
    }

    [Fact]
    public void Who_writes_during_a_round_reads_that_it_is_their_turn()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Gobang, anna, ben);
        var (black, white) = Begin(anna, ben);
        park.Run(1);
        white.Do(() => UISocialize.Open());
        park.Run(1);
        var sign = white.Window!.Object.GetBelow<OwnTurnSign>()!.sign;
        Assert.False(sign.IsActive);
        Tap(black, 7, 7);
        park.RunUntil(() => sign.IsActive);
        park.Run(1);
        white.Press(sign.Get<Button>()!);
        park.Run(1);
        Assert.Null(white.Window);
        Tap(white, 8, 8);
        Assert.Equal(2, Info(white).Pieces.Count);
        // Both players' boards mark the last piece.
        foreach (var player in new[] { black, white })
        {
            var mark = player.World.FindFirst<SubGameGobangManager>()!._PieceEffect!;
            Assert.True(mark.IsActive);
            Assert.Equal(
                "WhitePiece",
                player.World.FindAll<SubGameGobangPieceItem>().MinBy(
                    piece => Vector3.Distance(piece.Transform.Position, mark.Transform.Position))!.Object.Name);
        }
    }

    [Fact]
    public void Each_turn_begins_with_all_its_time()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Gobang, anna, ben);
        var (black, white) = Begin(anna, ben);
        park.Run(12);
        Tap(black, 5, 5);
        park.RunUntil(() => IsTurnOf(white));
        park.Run(0.2);
        Assert.InRange(white.World.FindFirst<SubGameGobangMainUI>()!._RightDownPlayer._TimerImg!.Fill, 0.9f, 1);
    }

    private static SubGameGobang Game(ParkPlayer player) => player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>()!);

    private static DefProto.SCGobangInfoPush Info(ParkPlayer player) => Game(player).GobangInfo!;

    private static bool IsTurnOf(ParkPlayer player) => player.Do(() => Game(player).IsSelfTurn);

    /// <summary>Returns whether the player's screen shows that it is their turn.</summary>
    private static bool IsMarked(ParkPlayer player) => player.World.FindFirst<SubGameGobangMainUI>()!._RightDownPlayer._TurnObj!.IsActive;

    private static int Pieces(ParkPlayer player) => player.World.FindAll<SubGameGobangPieceItem>().Count;

    [Theory]
    [InlineData(1, 0)]
    [InlineData(0, 1)]
    [InlineData(1, 1)]
    [InlineData(1, -1)]
    public void Five_in_a_row_win_in_each_direction(int dx, int dy)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Gobang, anna, ben);
        var (black, white) = Begin(anna, ben);
        park.Run(1);
        LetWin(black, white, dx, dy);
        Assert.Equal((Phase.Settle, 5), (Info(white).Phase, Info(white).WinPieceId.Count));
    }

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(720, 1280)]
    public void Each_corner_is_seen_at_the_same_place_in_any_view(int width, int height)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => anna.World.Surface.Resize(width, height));
        park.Play(SubGameType.Gobang, anna, ben);
        Begin(anna, ben);
        park.Run(5);
        for (var view = 0; view < 3; view++)
        {
            var (low, right, high) = (See(anna, 0, 0), See(anna, 14, 0), See(anna, 0, 14));
            Assert.True(low.X < right.X - 200 && low.Y < high.Y - 200, $"{view}: {low}, {right}, {high}");
            anna.Do(() => anna.World.FindFirst<SubGameGobangManager>()!.ChangeView());
            park.Run(0.1);
        }
    }

    private static Vector3 See(ParkPlayer player, int x, int y)
    {
        const float Cell = 0.2928571f;
        var grid = player.World.FindFirst<SubGameGobangManager>()!._BlackPieceTemplate.Transform.Parent!;
        return player.World.Visuals.Main!.ToScreen(grid.ToWorld(new Vector3((x - 7) * Cell, 0, (y - 7) * Cell)));
    }

    private (ParkPlayer Black, ParkPlayer White) Begin(ParkPlayer anna, ParkPlayer ben)
    {
        park.RunUntil(() => Info(anna).Phase == Phase.Running && Info(ben).Phase == Phase.Running);
        return IsTurnOf(anna) ? (anna, ben) : (ben, anna);
    }

    private void LetWin(ParkPlayer winner, ParkPlayer other, int dx = 0, int dy = 1)
    {
        for (var i = -2; i < 3; i++)
        {
            Tap(winner, 7 + i * dx, 5 + i * dy);
            if (i < 2) Tap(other, 6 + 2 * i, 0);
        }
    }

    /// <summary>Clicks a point of the board at which two lines cross.</summary>
    private void Tap(ParkPlayer player, int x, int y)
    {
        player.Do(() =>
        {
            var seen = See(player, x, y);
            player.World.Input.Frame.Pointer = new System.Numerics.Vector2(seen.X, seen.Y);
            player.World.Input.Frame.LeftButton = true;
        });
        park.Run(0.1);
        player.World.Input.Frame.LeftButton = false;
        park.Run(0.2);
    }
}
