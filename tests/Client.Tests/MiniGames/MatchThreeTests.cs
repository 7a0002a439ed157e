using DefProto;
using Mellowfig.Scripts.Core;
using ModeType = DefProto.HouseGame.Types.ModeType;
using OperationType = DefProto.MatchThree.Types.OperationType;
using PlayerInfo = DefProto.MatchThree.Types.Player;
using State = DefProto.MatchThree.Types.State;

namespace Client.Tests.MiniGames;

public sealed class MatchThreeTests : IDisposable
{
    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Two_play_until_one_is_beaten_give_a_gift_and_begin_again()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        park.RunUntil(() => Info(anna).State == State.SRunning);
        park.Run(1);
        Assert.Equal("25", Screen(anna)._TimerSliderTxt.Value);
        var (mover, other) = Begin(anna, ben);
        Assert.Equal("你的回合", Screen(mover)._TitleTxt.Value);
        Assert.Equal("敌方消除中", Screen(other)._maskTxt.Value);
        // The marker for the first of the two moves is larger than the other one.
        Assert.True(Screen(mover)._stepArray[0].Transform.LocalScale.X > Screen(mover)._stepArray[1].Transform.LocalScale.X);
        // Only the current player's picture is shown in colour.
        foreach (var player in new[] { mover, other })
        {
            var seats = player.World.FindAll<UISubGameEliminatePlayerItem>();
            var moves = Assert.Single(seats, seat => seat._HeadIconImg.Color == Engine.Color.White);
            Assert.Equal(Self(mover).NickName, moves._NameTxt.Value);
        }

        // A player can't move during the other player's turn.
        Assert.False(TryMove(other));
        var (from, to) = mover.Do(MatchThreeHand.FindMove)!.Value;
        Assert.True(TryMove(mover));
        // The other player sees a hand that moves in the same direction.
        var hand = Screen(other)._Hand.Get<UIRect>()!;
        var before = hand.Offset;
        park.Run(0.05);
        var way = hand.Offset - before;
        Assert.True(way.X * (to.col - from.col) - way.Y * (to.row - from.row) > 0, $"{way}");
        Assert.False(TryMove(mover));
        // The lost health appears beside the team that lost it. Each player's own team is on the left.
        park.RunUntil(() => new[] { mover, other }.All(player => VisibleContent.Of(player.World).Contains("|minus|")));
        Assert.Matches(@"敌方.+\|minus\|num_\d", VisibleContent.Of(mover.World));
        Assert.Matches(@"我方.+\|minus\|num_\d.+敌方", VisibleContent.Of(other.World));
        for (var times = 0; times < 100; times++) Report(mover, times, count: 60);
        park.RunUntil(() => Self(mover).LeftStep == 1);
        Assert.InRange(Strength(other), 71, 99);
        Assert.Equal(100, Strength(mover));
        Assert.Equal(Strength(other) / 100, Screen(mover)._RightBloodSlider.Value, 0.001f);

        for (var i = 0; i < 600 && Info(anna).State == State.SRunning; i++)
        {
            if (!TryMove(anna)) TryMove(ben);
            park.Run(1);
        }
        Assert.Equal(State.SSettle, Info(anna).State);
        var beginsNext = other;
        if (Self(mover).Color != Info(anna).WinTeamColor) (mover, other) = (other, mover);
        park.Run(3);
        var won = Assert.IsType<UISubGameEliminateWin>(mover.Window);
        var lost = Assert.IsType<UISubGameEliminateLose>(other.Window);
        var winner = Assert.Single(other.World.FindAll<UISubGameEliminateSettlePlayerItem>(), place => place._WinnerObj.IsActive);
        Assert.Equal(Self(mover).NickName, winner._NameTxt.Value);

        park.Run(2);
        var coins = Coins(mover);
        var offer = Self(mover).Gift.Clone();
        Assert.True(offer.Price < offer.OriginalPrice);
        mover.Press(GiftWindow(mover).OnSendClick);
        park.RunUntil(() => Coins(mover) != coins);
        Assert.Equal(coins - offer.Price, Coins(mover));
        park.Run(8);
        // A second gift also costs exactly what its window says.
        mover.Press(won.ShowGiftPop);
        park.Run(0.5);
        var price = int.Parse(GiftWindow(mover).ActualPriceText.Value.TrimEnd('金', '币'));
        coins = Coins(mover);
        mover.Press(GiftWindow(mover).OnSendClick);
        park.RunUntil(() => Coins(mover) != coins);
        Assert.Equal(coins - price, Coins(mover));
        park.Run(8);

        mover.Press(won.OnClickNext);
        park.Run(0.5);
        Assert.True(Screen(mover)._waitOtherPlayerSelect.IsActive);
        var waiting = mover.World.FindFirst<AgainWaiting>()!;
        Assert.Equal((true, $"等{Self(other).NickName}决定要不要再来一局……"), (waiting.panel.IsActiveInTree, waiting.words.Value));
        // The loser can continue without closing the gift offer first.
        other.Press(lost.OnClickNext);
        park.RunUntil(() => Info(mover).State == State.SInit);
        var (screen, board) = (Screen(mover), mover.Do(() => LevelManager.Instance!));
        // Nothing from the last game is visible while the next one is being prepared.
        Assert.DoesNotContain(
            new[]
            {
                screen._timerObj, screen._leftBloodTip.Object, screen._rightBloodTip.Object, screen._RewardObj, board._gameOverWinObj!,
                board._gameOverLoseObj!
            },
            left => left.IsActive);
        Assert.Equal(beginsNext, Begin(anna, ben).Mover);
        Assert.Equal(100, Strength(other));

        other.Do(App.ForceQuitSubGame);
        park.RunUntil(() => Info(mover).State == State.SSettle);
        Assert.Equal(Self(mover).Color, Info(mover).WinTeamColor);
        Assert.Equal(mover.Uid, Info(mover).PlayerScoreRank[0]);
        park.RunUntil(() => mover.World.FindAll<Text>().Any(text => text.Value.EndsWith("离开了游戏", StringComparison.Ordinal)));
        park.Run(5);
        // No gift is offered, because the other player has left.
        mover.Press(((UISubGameEliminateWin)mover.Window!).OnClickNext);
        park.FindLobby(mover);
    }

    [Fact]
    public void Who_stays_is_ranked_before_whoever_has_left()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        var (mover, other) = Begin(anna, ben);
        Assert.True(TryMove(mover));
        park.RunUntil(() => Self(mover).LeftStep == 1);
        Assert.True(Self(mover).Score > Self(other).Score);
        mover.Do(App.ForceQuitSubGame);
        park.RunUntil(() => Info(other).State == State.SSettle);
        Assert.Equal([other.Uid, mover.Uid], Info(other).PlayerScoreRank);
    }

    [Fact]
    public void Whoever_thinks_between_two_moves_has_both_of_them()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        var (mover, _) = Begin(anna, ben);
        Assert.True(TryMove(mover));
        park.RunUntil(() => Self(mover).LeftStep == 1);
        park.Run(5);
        Assert.Equal(1, Self(mover).LeftStep);
        Assert.True(mover.Do(() => Game(mover).IsSelfCurrentPlay()) && TryMove(mover));
        park.RunUntil(() => Self(mover).LeftStep == 0);
    }

    [Fact]
    public void The_clock_stands_still_from_a_move_until_the_next_one_may_begin()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        var (mover, _) = Begin(anna, ben);
        park.Run(15);
        Assert.True(TryMove(mover));
        park.Run(0.5);
        var clock = Screen(mover)._TimeSlider;
        var left = clock.Value;
        park.RunUntil(() => clock.Value != left);
        Assert.InRange(clock.Value, 0.9f, 1);
    }

    [Fact]
    public void Who_could_not_wait_is_told_so_until_it_is_their_turn()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        var (_, other) = Begin(anna, ben);
        var notice = Screen(other)._subGameEliminateMask.Object;
        for (var i = 0; !other.Do(() => Game(other).IsSelfCurrentPlay()); i++)
        {
            other.World.Input.Frame.LeftButton = i % 2 == 0;
            park.Run(0.2);
            if (i == 0) Assert.True(notice.IsActive);
        }
        Assert.False(notice.IsActive);
    }

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(1024, 768)]
    public void Nothing_stands_over_the_board(int width, int height)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => anna.World.Surface.Resize(width, height));
        park.Play(SubGameType.Eliminate, anna, ben);
        Begin(anna, ben);
        var squares = anna.Do(
            () =>
                LevelManager.Instance!.field!.squaresArray.Select(
                    square => anna.World.Visuals.Main!.ToScreen(square.Transform.Position)).ToList());
        Assert.All(Screen(anna)._topObj.Children.Select(panel => panel.Get<UIRect>()!), panel =>
        {
            var (low, high) = (panel.ToSurface(panel.Corner), panel.ToSurface(panel.Corner + panel.Actual));
            Assert.DoesNotContain(squares, square => square.X > low.X && square.X < high.X && square.Y > low.Y && square.Y < high.Y);
        });
    }

    [Fact]
    public void Two_find_two_others_and_everybody_has_a_turn()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        OpenSearch(anna);
        park.Play(SubGameType.Eliminate, anna, ben);
        park.RunUntil(() => Info(anna).State == State.SRunning);
        Assert.Equal(4, Info(anna).Players.Count);
        Assert.Equal(ben.Uid, anna.Do(() => Game(anna).GetPartner()!.Uid));

        // The players don't move and lose their turns, while the residents damage the players' team.
        var seen = new HashSet<long>();
        for (var i = 0; i < 400 && seen.Count < 4; i++)
        {
            park.Run(0.5);
            seen.Add(Info(anna).CurrentPlayerUid);
        }
        Assert.Equal(Info(anna).Players.Keys.Order(), seen.Order());
        Assert.True(Strength(anna) < 100);
    }

    [Fact]
    public void The_teams_take_turns_though_one_has_lost_a_player()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        OpenSearch(anna);
        park.Play(SubGameType.Eliminate, anna, ben);
        Begin(anna, ben);
        anna.Do(App.ForceQuitSubGame);
        park.Run(1);
        var movers = new Dictionary<int, MatchThree.Types.PlayerColor>();
        for (var i = 0; i < 200 && movers.Count < 5; i++)
        {
            movers[Info(ben).RoundId] = Info(ben).Players[Info(ben).CurrentPlayerUid].Color;
            park.Wait(1);
        }
        Assert.All(movers.Values.Zip(movers.Values.Skip(1)), turns => Assert.NotEqual(turns.First, turns.Second));
    }

    [Fact]
    public void Friends_who_search_at_the_same_time_meet()
    {
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        OpenSearch(anna);
        ben.Do(() => SubGameNavigation.GoTo(SubGameType.Eliminate));
        park.FindLobby(ben);
        park.RunUntil(() => ben.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
        OpenSearch(carl);
        foreach (var player in new[] { anna, ben, carl }) player.Press(park.FindLobby(player).OnClickPrepare);
        park.Run(0.5);
        foreach (var player in new[] { anna, carl }) player.Press("匹配");
        park.RunUntil(() => new[] { anna, ben, carl }.All(player => player.Do(TestPark.IsPlaying)));
        park.RunUntil(() => Info(anna).Players.Count > 0);
        Assert.Equal(ben.Uid, anna.Do(() => Game(anna).GetPartner()!.Uid));
        Assert.NotEqual(Info(anna).Players[anna.Uid].Color, Info(anna).Players[carl.Uid].Color);
    }

    [Fact]
    public void Who_comes_late_watches_the_same_board_and_sees_the_end()
    {
        var players = new[] { park.Join("anna"), park.Join("ben"), park.Join("carl") };
        foreach (var player in players) player.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
        var (anna, ben, carl) = (players[0], players[1], players[2]);
        park.Play(SubGameType.Eliminate, anna, ben);
        var (mover, _) = Begin(anna, ben);
        carl.Do(() => SubGameNavigation.GoTo(SubGameType.Eliminate));
        park.RunUntil(
            () =>
                carl.Do(
                    () =>
                        !SubGameManager.CheckNull()
                            && SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>()?.SCMatchThreeInfoData is not null));
        park.Run(2);
        Assert.True(carl.Do(() => Game(carl).IsSpectator()));
        Assert.Equal("观战中", Screen(carl)._TitleTxt.Value);
        Assert.Equal(["红队", "蓝队"], new[] { Screen(carl)._leftTeamTxt.Value, Screen(carl)._rightTeamTxt.Value }.Order());
        Assert.Equal(Read(anna), Read(carl));
        Assert.Equal(64, Read(carl).Length);

        (mover == anna ? ben : anna).Do(App.ForceQuitSubGame);
        park.Run(4);
        Assert.IsType<UISubGameEliminateSpectator>(carl.Window);
    }

    [Fact]
    public void A_move_ends_on_every_board_though_its_player_goes_and_somebody_comes_meanwhile()
    {
        var players = new[] { park.Join("anna"), park.Join("ben"), park.Join("carl") };
        foreach (var player in players) player.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
        var (anna, ben, carl) = (players[0], players[1], players[2]);
        anna.Do(() => SubGameNavigation.GoTo(SubGameType.Eliminate));
        anna.Press(((UISubGameEliminateTeam)park.FindLobby(anna)).OnClickChangeMode);
        anna.Press(((UISubGameEliminateTeam)park.FindLobby(anna)).OnClick2V2Mode);
        park.Play(SubGameType.Eliminate, anna, ben);
        var (mover, other) = Begin(anna, ben);
        carl.Do(() => SubGameNavigation.GoTo(SubGameType.Eliminate));
        park.Run(1);
        var before = Read(other);
        Assert.True(TryMove(mover));
        park.RunUntil(() => carl.World.FindAll<UISubGameEliminate>().Count > 0);
        mover.Do(App.ForceQuitSubGame);
        park.RunUntil(() => Info(other).CurrentPlayerUid == other.Uid);
        Assert.NotEqual(before, Read(other));
        Assert.Equal(Read(other), Read(carl));
        Assert.Equal(Read(other), other.Do(() => string.Concat(LevelManager.Instance!.field!.squaresArray.Select(
            square => (char)('a' + Game(other).GetColor(square.col, square.row))))));
    }

    [Fact]
    public void Who_hears_of_two_moves_at_once_has_the_same_board_after_them()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        var (mover, other) = Begin(anna, ben);
        other.Road!.Cut(7);
        Assert.True(TryMove(mover));
        for (var i = 0; i < 20 && !TryMove(mover); i++) park.Run(0.2);
        park.RunUntil(() => other.Do(() => Game(other).IsSelfCurrentPlay() && MatchThreeHand.FindMove() is not null));
        Assert.Equal(Read(mover), Read(other));
    }

    [Fact]
    public void Fireworks_hit_every_target_and_end_once()
    {
        var anna = park.Join("anna");
        Vector3[] targets = [new(2, 1, 0), new(-2, 3, 0), new(0, 0, 0)];
        var hits = new List<Vector3>();
        var ends = 0;
        anna.Do(() => Fireworks.Show(new Random(5), targets, -10, hits.Add, _ => ends++));
        park.Run(0.5);
        Assert.Empty(hits);
        park.Run(5);
        Assert.Equal(targets.OrderBy(target => target.X), hits.OrderBy(hit => hit.X));
        Assert.Equal(1, ends);
        Assert.Empty(anna.World.FindAll<Fireworks>());
    }

    private void OpenSearch(ParkPlayer player)
    {
        player.Do(() => SubGameNavigation.GoTo(SubGameType.Eliminate));
        var lobby = (UISubGameEliminateTeam)park.FindLobby(player);
        player.Press(lobby.OnClickChangeMode);
        player.Press(lobby.OnClick2V2Match);
        park.RunUntil(() => lobby._ModeText.Value == "2V2匹配");
    }

    private static SubGameEliminate Game(ParkPlayer player) =>
        player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>()!);

    private static SCMatchThreeInfoPush Info(ParkPlayer player) => Game(player).SCMatchThreeInfoData ?? new SCMatchThreeInfoPush();

    private static PlayerInfo Self(ParkPlayer player) => Info(player).Players[player.Uid];

    private static UISubGameEliminate Screen(ParkPlayer player) => player.World.FindAll<UISubGameEliminate>().Single();

    private static UISubGameEliminateGift GiftWindow(ParkPlayer player) => player.World.FindAll<UISubGameEliminateGift>().Single();

    private static int Coins(ParkPlayer player) => player.Do(() => (int)DataManager.Instance.goldCoin);

    private static string Read(ParkPlayer player) =>
        player.Do(
            () =>
                string.Concat(
                    Mellowfig.Scripts.Core.LevelManager.Instance!.field!.squaresArray.Select(
                        square => (char)('a' + square.Item!.BoardColor))));

    /// <summary>Returns the remaining health of the player's team in percent, as shown on the player's screen.</summary>
    private static float Strength(ParkPlayer player) => 100 * Screen(player)._LeftBloodSlider.Value;

    private static void Report(ParkPlayer player, int times, int count) =>
        player.Do(
            () =>
                GameService.Instance.OnCSMatchThreeEliminate(
                    Game(player).OperationUid, times, count, false, false, new DefProto.Vector3()));

    private (ParkPlayer Mover, ParkPlayer Other) Begin(ParkPlayer anna, ParkPlayer ben)
    {
        park.RunUntil(() => Info(anna).State == State.SRunning);
        park.Run(6);
        return anna.Do(() => Game(anna).IsSelfCurrentPlay()) ? (anna, ben) : (ben, anna);
    }

    private bool TryMove(ParkPlayer player)
    {
        if (player.Do(MatchThreeHand.FindMove) is not { } move) return false;
        var isDone = false;
        player.Do(() => GameService.Instance.OnCSMatchThreeOperation(Info(player).RoundId, new MatchThree.Types.Operation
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
            Game(player).SetRandSeed(reply.RandSeed);
            isDone = true;
        }));
        park.Run(0.4);
        return isDone;
    }
}
