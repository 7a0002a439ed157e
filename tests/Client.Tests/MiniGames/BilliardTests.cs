using State = DefProto.Billiards.Types.State;

namespace Client.Tests.MiniGames;

public sealed class BilliardTests : IDisposable
{
    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Two_take_turns_and_see_the_same_table()
    {
        var (first, second) = Begin();
        Assert.Equal(Places(first), Places(second));
        var (own, others) = (first.World.FindFirst<BilliardTurnMessage>()!, second.World.FindFirst<BilliardTurnMessage>()!);
        Assert.Equal((own.YourTurnSpr, others.OtherTurnSpr), (own.turnImg.Sprite, others.turnImg.Sprite));

        // A player can't strike while it is the other player's turn.
        Pull(second, 1);
        Assert.Equal(State.Sstarting, Game(first).CurrentRoundState!.State);
        Assert.Equal("50", Pull(first, 1));
        park.RunUntil(() => Game(second).CurrentRoundState!.State == State.Sshotting);
        RunOn(() => Game(second).CurrentRoundId == 2);
        park.Run(1);
        Assert.Equal(Places(first), Places(second));
        Assert.NotEqual(Cue(first).isServer, Cue(second).isServer);
        Assert.True(second.Do(() => BilliardGameManager.Instance.ballsStriked));
    }

    /// <summary>The microphone button and other buttons are in that corner.</summary>
    [Fact]
    public void Balls_of_the_player_leave_the_upper_left_corner_free()
    {
        var (anna, _) = Begin();
        anna.Do(() => Cue(anna).checkBallsTypes1(true));
        park.Run(1);
        var ball = PotedBallsGUIController.Find(anna.World)!.balls[0].Get<UIRect>()!;
        var microphone = anna.World.FindFirst<GameMicButton>()!.Get<UIRect>()!;
        Assert.InRange(microphone.ToSurface(microphone.Corner + microphone.Actual).X, 1, ball.ToSurface(ball.Corner).X);
    }

    [Fact]
    public void Who_comes_later_watches_the_table_as_it_is()
    {
        var chris = park.Join("chris");
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Chris can watch the match only if all three players are in the same room of the host app.
        foreach (var player in new[] { anna, ben, chris }) player.Do(() => HostAppInfo.Instance.GameRoomId = "room");
        park.Play(SubGameType.Billiard, anna, ben);
        RunOn(() => Game(ben).CurrentRoundState is not null);
        park.Run(1);
        Pull(Cue(anna).isServer ? anna : ben, 1);
        RunOn(() => Game(ben).CurrentRoundId == 2);
        park.Wait(20);
        chris.Do(() => SubGameNavigation.GoTo(SubGameType.Billiard));
        park.RunUntil(
            () =>
                chris.Do(
                    () =>
                        !SubGameManager.CheckNull()
                            && SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is { IsGameRunning: true }));
        Assert.True(Game(chris).IsSpectator);
        Assert.Equal(Places(anna), Places(chris));

        park.Run(1);
        Assert.Equal(TimeLeft(anna), TimeLeft(chris), 0.02f);
        Pull(chris, 1);
        Pull(Cue(anna).isServer ? anna : ben, 0.7f);
        RunOn(() => Game(chris).CurrentRoundId == 3);
        park.Run(1);
        Assert.Equal(Places(anna), Places(chris));
        anna.Do(App.ForceQuitSubGame);
        park.RunUntil(() => chris.Window is UIBilliardSettlement);
    }

    [Fact]
    public void Who_watches_two_teams_reads_who_plays()
    {
        var players = new[] { park.Join("anna"), park.Join("ben"), park.Join("chris") };
        foreach (var player in players) player.Do(() => HostAppInfo.Instance.GameRoomId = "room");
        var chris = players[2];
        OpenForFour(players[0]);
        park.Play(SubGameType.Billiard, players[0], players[1]);
        chris.Do(() => SubGameNavigation.GoTo(SubGameType.Billiard));
        park.RunUntil(() => chris.Do(() => BilliardGameManager.Instance?.gameControllerScript?.task.Value is { Length: > 0 }));
        Assert.Matches("^(anna|ben)和.+的回合$", chris.Do(() => BilliardGameManager.Instance.gameControllerScript!.task.Value));
    }

    /// <summary>On a slow connection, the player releases the mouse button before the server has given them the cue.</summary>
    [Theory]
    [InlineData(0, false)]
    [InlineData(0, true)]
    [InlineData(0.3, false)]
    public void After_a_foul_the_other_puts_the_white_ball_where_they_like(double delay, bool losesLine)
    {
        var (first, second) = Begin(delay);
        // Aim along this line, because the white ball meets no other ball there.
        Tap(first, new Vector3(2, BallTable.BreakLine, 0));
        Pull(first, 0.1f);
        RunOn(() => Game(second).CurrentRoundId == 2);
        park.Run(1);
        if (losesLine) LoseLine(second, first);
        Assert.True(Cue(second).isServer);
        Assert.True(second.Do(() => BilliardGameManager.Instance.hasCueInHand));
        Assert.False(first.Do(() => BilliardGameManager.Instance.hasCueInHand));

        Drag(second, second.Do(() => BilliardGameManager.Instance.balls[0].Transform.Position), new Vector3(1, -4.5f, 0));
        park.Run(delay * 4);
        if (losesLine) LoseLine(second, first);
        Assert.Equal(Places(first), Places(second));
        Assert.Equal("1.00,-4.50", Places(first).Split(' ')[0]);
    }

    /// <summary>The player releases the mouse button before the server has given them the cue.</summary>
    [Fact]
    public void What_a_short_touch_sets_counts_on_a_slow_line()
    {
        var (first, second) = Begin(0.3);
        Tap(first, first.World.FindFirst<CueSpinShow>()!.Transform.Position);
        park.Run(1);
        Tap(first, first.World.FindFirst<SpinController>()!.Transform.Position + new Vector3(1, 0, 0));
        Assert.NotEqual(default, Cue(first).trickShotAdd);

        var wheel = first.World.FindFirst<ShotPowerFineTuning>()!.Transform.Position;
        var aim = Aim(first);
        Flick(wheel, wheel + new Vector3(0, 1, 0));
        Assert.NotEqual(aim, aim = Aim(first));
        Flick(new Vector3(2, -4, 0), new Vector3(2, -2, 0));
        Assert.NotEqual(aim, aim = Aim(first));

        // The opponent sees the same aim and spin. A partner would see them, too, and could strike with them.
        park.Run(1);
        Assert.Equal(aim, Aim(second));
        Assert.Equal(Cue(first).trickShotAdd, Cue(second).trickShotAdd);

        // The next player starts without spin.
        Pull(first, 0.1f);
        RunOn(() => Game(second).CurrentRoundId == 2);
        park.Run(1);
        Assert.Equal(default, Cue(second).trickShotAdd);

        static float Aim(ParkPlayer player) => MathF.Round(Cue(player).cue.Transform.Angles.Z, 2);

        void Flick(Vector3 from, Vector3 to)
        {
            Drag(first, from, to);
            park.Run(1);
        }
    }

    /// <summary>The player drags immediately, without holding the pointer still first.</summary>
    [Fact]
    public void The_cue_turns_by_half_of_what_a_quick_hand_sweeps_about_the_ball()
    {
        const int Steps = 30;
        var (first, second) = Begin();
        var ball = first.Do(() => BilliardGameManager.Instance.balls[0].Transform.Position);
        var before = Cue(first).cue.Transform.Angles.Z;
        for (var i = 0; i <= Steps; i++)
        {
            var (y, x) = MathF.SinCos(MathF.PI / 2 * i / Steps);
            Press(first, ball + new Vector3(x, y, 0) * 2);
            park.Run();
        }
        first.World.Input.Frame.LeftButton = false;
        park.Run(0.5);
        Assert.All(new[] { first, second }, player => Assert.Equal(before + 45, Cue(player).cue.Transform.Angles.Z, 0.1f));
    }

    /// <summary>On a slow connection, the power bar still reacts to the player while their shot is on its way to the server.</summary>
    [Fact]
    public void A_second_touch_of_the_power_bar_leaves_the_shot_as_it_was_on_a_slow_line()
    {
        var (first, second) = Begin(0.4);
        var (top, bottom) = (Bar(first).rest.Transform.Position, Bar(first).posEnd.Transform.Position);
        Press(first, top);
        park.Run(0.05);
        Press(first, Vector3.Lerp(top, bottom, 0.7f));
        park.Run(0.05);
        first.World.Input.Frame.LeftButton = false;
        park.Run(0.05);
        Tap(first, top);
        park.RunUntil(() => Cue(second).steps > 0);
        Assert.InRange(Cue(second).steps, 34, 35);
    }

    [Fact]
    public void Who_comes_back_as_their_turn_ends_reads_whose_it_is_now()
    {
        var (first, second) = Begin();
        LoseLine(first, second, () => TimeLeft(second) < 0.1f);
        park.RunUntil(() => Game(first).CurrentRoundId == 2);
        park.Run(0.3);
        var hud = first.Do(() => BilliardGameManager.Instance.gameControllerScript!);
        // The message about the player's own turn had only just appeared, but the turn is over.
        Assert.Equal(0, hud.messageBubble.Get<AlphaGroup>()!.Alpha);
    }

    [Fact]
    public void Nothing_goes_on_about_a_turn_once_the_match_is_over()
    {
        var (first, second) = Begin();
        var bubble = first.Do(() => BilliardGameManager.Instance.gameControllerScript!.messageBubble.Get<AlphaGroup>()!);
        Assert.Equal(1, bubble.Alpha);
        Tap(first, first.World.FindFirst<CueSpinShow>()!.Transform.Position);
        Assert.True(Cue(first).spinShowed);
        second.Do(App.ForceQuitSubGame);
        park.RunUntil(() => Game(first).CurrentGameEndData is not null);
        Assert.False(Cue(first).spinShowed);
        // Messages that were waiting to be shown must not appear, either.
        for (var i = 0; i < 4; i++)
        {
            park.Run(1);
            Assert.Equal(0, bubble.Alpha);
        }
    }

    [Fact]
    public void Who_lets_the_time_run_out_loses_the_turn_and_an_armed_shot()
    {
        var (first, second) = Begin();
        park.Wait(58);
        Assert.True(Cue(first).isServer);
        // Each player sees their own clock on the left.
        Assert.Equal([false, true], Clocks(first));
        Assert.Equal([true, false], Clocks(second));
        Press(first, Bar(first).rest.Transform.Position);
        park.Run(0.2);
        Press(first, Bar(first).posEnd.Transform.Position);
        park.Run(4);
        first.World.Input.Frame.LeftButton = false;
        park.Run(1);
        Assert.True(Cue(second).isServer);
        Assert.False(Cue(first).isServer);
        Assert.Equal((State.Sstarting, 2), (Game(first).CurrentRoundState!.State, Game(first).CurrentRoundId));
    }

    [Fact]
    public void The_black_ball_wins_gifts_are_cheaper_and_all_go_back()
    {
        var (first, second) = Begin();
        foreach (var player in new[] { first, second }) player.Do(() => LayLastBall(isOwn: player == first));
        park.Run(0.5);
        // Each player sees their own balls on the left. The first player has only the black ball left, the second one all seven.
        Assert.Equal([1, 7], new[] { first, second }.Select(player => player.Do(() =>
            PotedBallsGUIController.Find(player.World)!.left.Children.Count(ball => ball.IsActive && ball.Get<Image>() is not null))));
        Tap(first, new Vector3(-2.4f, 4.1f, 0));
        Pull(first, 0.5f);
        park.RunUntil(() => Game(second).CurrentGameEndData is not null);
        Assert.Equal(
            (true, false), (first.Do(() => BilliardGameManager.Instance.iWon), second.Do(() => BilliardGameManager.Instance.iWon)));

        park.RunUntil(() => first.Window is UIBilliardEndGiftPop && second.Window is UIBilliardEndGiftPop);
        var offers = (UIBilliardEndGiftPop)first.Window!;
        var before = first.Do(() => (int)DataManager.Instance.goldCoin);
        var special = offers.GiftItems[1].GiftInfo!;
        Assert.True(special.DiscountPrice < special.OriginPrice);
        // The offer is for one gift, so the server must refuse to sell three at the discounted price.
        first.Do(() => GameService.Instance.GoodsBuyAndUse((int)special.GiftId, 3, second.Uid, DefProto.Type.Egift, null));
        first.Press(offers.GiftItems[1].SelectToggle!);
        first.Press(offers.OnSendGiftClick);
        park.Run(1);
        Assert.Equal(before - (int)special.DiscountPrice, first.Do(() => (int)DataManager.Instance.goldCoin));
        // The second player's gift window is hidden while the received gift is shown, and then comes back.
        Assert.IsType<UIEmptyPop>(second.Window);
        park.RunUntil(() => second.Window is UIBilliardEndGiftPop);
        second.Press("继续");

        park.RunUntil(() => first.Window is UIBilliardSettlement && second.Window is UIBilliardSettlement);
        var winner = first.Do(() => DataManager.Instance.nickName);
        VisibleContent.Matches("head-gold|🏆|*|胜利！|您取得了胜利，即将回到组队界面|*", VisibleContent.Of(first.World, first.Window));
        VisibleContent.Matches($"head-blue|*|惜败|*{winner}取得了胜利，即将回到组队界面|*", VisibleContent.Of(second.World, second.Window));
        Assert.False(first.World.FindFirst<GameControllerTarnby>()!.waitOtherChooseGiftGo.IsActive);
        foreach (var player in new[] { first, second })
        {
            player.Press(((UIBilliardSettlement)player.Window!).QuitToFormTeam);
            park.FindLobby(player);
            Assert.Equal(1, player.World.Time.Scale);
        }
        // Both players can immediately start another match.
        park.RunUntil(() => first.Do(() => FormTeamDataManager.Instance is { SelfIsInTeam: true, IsInGame: false, IsSettlement: false }));
    }

    [Fact]
    public void A_ball_that_is_potted_leaves_the_row_of_its_side()
    {
        var (first, second) = Begin();
        foreach (var player in new[] { first, second }) player.Do(() => LayLastBall(isOwn: player == first, number: 3));
        park.Run(0.5);
        AssertRows("3");
        Tap(first, new Vector3(-2.4f, 4.1f, 0));
        Pull(first, 0.5f);
        RunOn(() => Game(second).CurrentRoundId == 2);
        park.Run(1);
        AssertRows("");

        // Each player sees their own balls on the left.
        void AssertRows(string solids)
        {
            const string Stripes = "9 10 11 12 13 14 15";
            Assert.Equal((solids, Stripes), Rows(first));
            Assert.Equal((Stripes, solids), Rows(second));
        }

        static (string Left, string Right) Rows(ParkPlayer player)
        {
            var panel = PotedBallsGUIController.Find(player.World)!;
            return (Row(panel.left), Row(panel.right));

            string Row(SceneObject side) => string.Join(' ', panel.balls.Index()
                .Where(ball => ball.Item.Object.Parent == side && VisibleContent.IsShown(ball.Item.Object)).Select(ball => ball.Index + 1));
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_loses_the_line_comes_back_to_the_same_match(bool inShot)
    {
        var (first, second) = Begin();
        Pull(first, 0.7f);
        RunOn(() => inShot ? Game(second).CurrentRoundState!.State == State.Sshotting : Game(second).CurrentRoundId == 2);
        LoseLine(first, second, () => Game(second).CurrentRoundId == 2);
        Assert.Null(Game(second).CurrentGameEndData);
        Assert.Equal(Places(second), Places(first));
    }

    [Fact]
    public void All_read_why_the_black_ball_has_lost_the_match()
    {
        var chris = park.Join("chris");
        chris.Do(() => HostAppInfo.Instance.GameRoomId = "room");
        var (first, second) = Begin(room: "room");
        chris.Do(() => SubGameNavigation.GoTo(SubGameType.Billiard));
        park.RunUntil(() => chris.Do(
            () => !SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is { IsGameRunning: true }));
        // A spectator sees one of the two players on the left, where players see themselves.
        var isLeft = Game(chris).LeftTeam!.PlayerUids.Contains(first.Uid);
        foreach (var player in new[] { first, second, chris })
            player.Do(() => LayLastBall(isOwn: player == chris ? !isLeft : player != first));
        Tap(first, new Vector3(-2.4f, 4.1f, 0));
        Pull(first, 0.5f);
        park.RunUntil(() => Game(second).CurrentGameEndData is not null);
        park.Run(1);
        Assert.False(first.Do(() => BilliardGameManager.Instance.iWon));
        Assert.Equal("还没打完自己的球，黑八就进了", Task(first));
        foreach (var other in new[] { second, chris })
            Assert.Equal($"{first.Do(() => DataManager.Instance.nickName)}还没打完自己的球，黑八就进了", Task(other));

        static string Task(ParkPlayer player) => player.World.FindFirst<GameControllerTarnby>()!.task.Value;
    }

    [Fact]
    public void Who_comes_from_the_park_finds_all_cues_and_at_the_next_login_the_one_they_bought()
    {
        var anna = park.Join("anna");
        var shop = OpenShop(anna);
        anna.Press("▶", shop);
        park.RunUntil(() => shop.buyBtn.IsActive);
        var cue = shop.currentViewCudId;
        anna.Press(shop.OnClickBuy);
        anna.Press("是");
        park.RunUntil(() => shop.useBtn.IsActive);
        anna.Press(shop.OnClickUse);
        park.RunUntil(() => shop.usingText.IsActive);

        park.Leave(anna);
        shop = OpenShop(park.Join("anna"));
        Assert.Equal((cue, true), (shop.currentViewCudId, shop.usingText.IsActive));
    }

    [Fact]
    public void Nobody_is_asked_to_buy_a_cue_again_that_is_only_about_to_come()
    {
        var anna = park.Join("anna", 0.4);
        var shop = OpenShop(anna);
        anna.Press("▶", shop);
        park.RunUntil(() => shop.buyBtn.IsActive);
        anna.Press(shop.OnClickBuy);
        anna.Press("是");
        park.Run(0.2);
        anna.Press(shop.OnClickBuy);
        park.Run(0.1);
        Assert.True(shop.buyBtn.IsActive);
        Assert.Empty(anna.World.FindAll<UIMsgBox>());
    }

    [Fact]
    public void Partners_play_with_the_cue_chosen_last_and_one_that_has_run_out_is_sold_again()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        OpenForFour(anna);
        ben.Do(() => SubGameNavigation.GoTo(SubGameType.Billiard));
        park.FindLobby(ben);
        park.RunUntil(() => ben.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
        ben.Do(() => UIFormTeam.AskForSeat(2));
        var shop = OpenShop(ben);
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

        // The cue expires while Ben is looking at it in the shop.
        park.Server.Invoke(() =>
        {
            var owner = park.Server.Find(ben.Uid)!;
            park.Server.Accounts.Change(
                owner.Account, user => user.Props.First(props => props.Id == cue).Deadline = park.Server.Clock.Milliseconds + 2000);
            park.Server.Get<Server.Wallet>().PushBelongingsInGame(owner);
        });
        park.Run(3);
        Assert.Equal((true, false, false), (shop.buyBtn.IsActive, shop.useBtn.IsActive, shop.usingText.IsActive));
        anna.Press(park.FindLobby(anna).OnClickPrepare);
        park.Run(0.5);
        Assert.Equal(plain, anna.Do(() => CueManager.Instance.CurrentSelfCueId));
        ben.Press(shop.OnClickBuy);
        ben.Press("是");
        park.RunUntil(() => shop.msgTimeText.Object.IsActive);
    }

    [Fact]
    public void A_cue_is_given_to_whoever_is_clicked()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        OpenForFour(anna);
        ben.Do(() => SubGameNavigation.GoTo(SubGameType.Billiard));
        park.FindLobby(ben);
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.GetPlayerCount() == 4));
        var shop = OpenShop(anna);
        anna.Press("▶", shop);
        park.RunUntil(() => shop.buyBtn.IsActive);
        anna.Press(shop.OnClickGive);
        park.Run(0.5);
        var gift = anna.World.FindFirst<UIBilliardCueGive>()!;
        // At first, the partner in the middle is selected, and not Ben.
        Assert.NotEqual("ben", gift.nameText.Value);
        anna.Press(gift.strip.Object.GetAllBelow<UIFormTeamPlayer>()
            .First(view => view.player!.User.Uid == ben.Uid).Object.GetBelow<Button>()!);
        park.RunUntil(() => gift.nameText.Value == "ben");
        anna.Press(gift.OnClickGive);
        park.RunUntil(() => ben.Do(() => CueManager.Instance.FindOwn(shop.currentViewCudId)) is not null);
    }

    [Fact]
    public void A_resident_plays_with_the_cue_that_they_are_given()
    {
        var anna = park.Join("anna");
        var shop = OpenShop(anna);
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.GetPlayerCount() == 2));
        anna.Press("▶", shop);
        park.RunUntil(() => shop.buyBtn.IsActive);
        anna.Press(shop.OnClickGive);
        park.Run(0.5);
        var rival = anna.Do(() => FormTeamDataManager.Instance.GetPartner()!.User.Uid);
        anna.Press(anna.World.FindFirst<UIBilliardCueGive>()!.OnClickGive);
        park.RunUntil(() => anna.Do(() => CueManager.Instance.GetPlayerUsedCueId(rival)) == shop.currentViewCudId);
    }

    /// <summary>Ben is ready, but keeps looking at cues. The match starts while the shop asks him to confirm a purchase.</summary>
    [Fact]
    public void Nothing_of_the_lobby_lies_over_who_plays_whom()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben })
        {
            player.Do(() => SubGameNavigation.GoTo(SubGameType.Billiard));
            var lobby = park.FindLobby(player);
            park.RunUntil(() => player.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
            player.Press(lobby.OnClickPrepare);
        }
        var shop = OpenShop(ben);
        ben.Press("▶", shop);
        park.RunUntil(() => shop.buyBtn.IsActive);
        ben.Press(shop.OnClickBuy);
        park.RunUntil(() => ben.Do(() => UIRoot.Front) is UIMsgBox);
        anna.Press(park.FindLobby(anna).OnClickStart);
        park.RunUntil(() => ben.World.FindFirst<BilliardVS>() is not null);
        Assert.Null(ben.Do(() => UIRoot.Front));
    }

    private UIBilliardCueShop OpenShop(ParkPlayer player)
    {
        if (player.World.FindFirst<UIBilliardFormTeam>() is null) player.Do(() => SubGameNavigation.GoTo(SubGameType.Billiard));
        park.FindLobby(player);
        player.Press("换球杆");
        park.RunUntil(() => player.Window is UIBilliardCueShop);
        park.Run(0.5);
        return (UIBilliardCueShop)player.Window!;
    }

    [Fact]
    public void A_resident_plays_along_and_whoever_gives_up_loses()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Billiard, anna);
        // Play until the resident has had two turns, no matter who starts the match.
        for (var turns = 0; turns < 2;)
        {
            var round = Game(anna).CurrentRoundId;
            if (Game(anna).CurrentRoundState is not null && Cue(anna).isServer)
            {
                park.Run(0.5);
                Pull(anna, 0.9f);
            }
            else if (Game(anna).CurrentRoundState is not null)
            {
                turns++;
                park.Run(0.5);
                // This message appears only while the player's partner is using the cue.
                Assert.True(Game(anna).HasOperator);
                Assert.False(anna.Do(() => BilliardGameManager.Instance.gameControllerScript!._OperationTxtObj.IsActive));
            }
            RunOn(() => Game(anna).CurrentRoundId > round);
            park.Run(0.5);
        }
        Assert.True(anna.Do(() => BilliardGameManager.Instance.ballsStriked));
        anna.Do(App.ForceQuitSubGame);
        park.FindLobby(anna);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Of_two_partners_one_holds_the_cue_and_the_other_ends_the_shot_of_who_leaves(bool losesLine)
    {
        var (anna, ben, carl) = BeginAsPartners();
        var mover = Game(anna).CurrentRoundState!.CurPlayerUid;
        Assert.All(new[] { anna, ben }, player => Assert.StartsWith(
            player.Uid == mover ? "轮到你：" : $"轮到{Game(player).GetPlayerInfo(mover)!.Nickname}：", Task(player)));

        Press(anna, Bar(anna).rest.Transform.Position);
        park.Run(0.3);
        var marker = ben.Do(() => BilliardGameManager.Instance.gameControllerScript!._OperationTxtObj);
        Assert.True(marker.IsActive);
        Assert.Equal(Game(ben).GetPlayerInfo(anna.Uid)!.Nickname + "正在操作", marker.GetBelow<Text>()!.Value);
        // The partner's power bar moves off the screen, because it can't be used now.
        park.Run(1);
        Assert.True(Bar(ben).Transform.Position.X < Bar(anna).Transform.Position.X - 1);
        Press(anna, Bar(anna).posEnd.Transform.Position);
        park.Run(0.2);
        anna.World.Input.Frame.LeftButton = false;
        var round = Game(ben).CurrentRoundId;
        park.RunUntil(() => Game(ben).CurrentRoundState!.State == State.Sshotting);
        park.Run(1);
        if (losesLine) park.Connect(anna.Do(() => HostAppInfo.Instance.account));
        else anna.Do(App.ForceQuitSubGame);
        RunOn(() => Game(ben).CurrentRoundId > round);
        Assert.True(ben.Do(() => BilliardGameManager.Instance.ballsStriked));
        park.Run(1);
        Assert.Equal(Places(ben), Places(carl));
    }

    /// <summary>The partner clicks before their client knows who has the cue, and again before the cue hits the ball.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(0.1)]
    public void A_partner_s_hand_changes_nothing_about_a_shot(double delay)
    {
        var (anna, ben, _) = BeginAsPartners(delay);
        Tap(anna, new Vector3(0, 4, 0));
        park.Run(1);
        var aim = Cue(anna).cue.Transform.Angles.Z;
        Press(anna, Bar(anna).rest.Transform.Position);
        park.Run();
        Tap(ben, new Vector3(2, -4, 0));
        park.Run(1);
        Assert.Equal(aim, Cue(ben).cue.Transform.Angles.Z);
        Press(anna, Bar(anna).posEnd.Transform.Position);
        park.Run(0.2);
        Assert.Equal(aim, Cue(anna).cue.Transform.Angles.Z);
        anna.World.Input.Frame.LeftButton = false;
        park.Run(0.05);
        Tap(ben, new Vector3(2, -4, 0));
        var round = Game(ben).CurrentRoundId;
        RunOn(() => Game(ben).CurrentRoundId > round);
        Assert.Equal(anna.Uid, Game(ben).CurrentShotPlayerUid);
    }

    [Fact]
    public void Partners_who_score_again_and_again_may_both_give_something_and_who_stays_plays_on()
    {
        var (anna, ben, _) = BeginAsPartners();
        for (var shots = 0; shots < 3; shots++)
        {
            var round = Game(anna).CurrentRoundId;
            anna.Do(() => GameService.Instance.StartShotBall(round, anna.Uid));
            park.RunUntil(() => Game(anna).CurrentRoundState!.State == State.Sshotting);
            anna.Do(() =>
            {
                var balls = BilliardGameManager.Instance.balls;
                GameService.Instance.UploadBallsState(balls);
                balls[1 + shots].DisableByServer();
                GameService.Instance.UploadBallsState(balls);
            });
            anna.Do(() => GameService.Instance.BallMoveEnd(round));
            RunOn(() => Game(anna).CurrentRoundState!.State == State.Send);
            anna.Do(() => GameService.Instance.BilliardNextRound(Game(anna).LeftTeam!.TeamId));
            park.RunUntil(() => Game(anna).CurrentRoundId > round);
        }
        park.Run(1);
        Assert.All(
            new[] { anna, ben }, player => Assert.Contains(player.World.FindAll<BilliardGiftBox>(), box => box.ownerUid == player.Uid));

        var isAnna = Game(anna).CurrentRoundState!.CurPlayerUid == anna.Uid;
        var stays = isAnna ? ben : anna;
        park.Run(4);
        stays.Press(stays.World.FindFirst<BilliardGiftBox>()!);
        park.RunUntil(() => stays.Window is UIBilliardGiftBoxPop);
        (isAnna ? anna : ben).Do(App.ForceQuitSubGame);
        park.Run(1);
        Assert.StartsWith("轮到你：", Task(stays));
        Assert.Null(stays.Window);
    }

    [Fact]
    public void A_partner_who_leaves_takes_no_cue_along()
    {
        var (anna, ben, carl) = BeginAsPartners();
        anna.Do(App.ForceQuitSubGame);
        park.Run(1);
        var round = Game(ben).CurrentRoundId;
        ben.Do(() => GameService.Instance.StartShotBall(round, ben.Uid));
        park.RunUntil(() => Game(ben).CurrentRoundState!.State == State.Sshotting);
        ben.Do(() => GameService.Instance.BallMoveEnd(round));
        RunOn(() => Game(ben).CurrentRoundState!.State == State.Send);
        ben.Do(() => GameService.Instance.BilliardNextRound(Game(ben).LeftTeam!.TeamId));
        park.RunUntil(() => Game(ben).CurrentRoundId > round);
        park.Run(1);
        Assert.All(new[] { ben, carl }, player => Assert.Single(Cue(player).cue.GetAllBelow<Model>()));
    }

    [Fact]
    public void Who_leaves_with_the_white_ball_in_their_hand_takes_no_aim_along()
    {
        var (anna, ben, _) = BeginAsPartners();
        foreach (var player in new[] { anna, ben }) player.Do(() => BilliardGameManager.Instance.hasCueInHand = true);
        park.Run();
        Press(anna, anna.Do(() => BilliardGameManager.Instance.balls[0].Transform.Position));
        park.Run(0.3);
        Assert.False(Cue(ben).targetLine.IsActive);
        anna.Do(App.ForceQuitSubGame);
        park.Run(0.5);
        Assert.True(Cue(ben).targetLine.IsActive);
    }

    private static string Task(ParkPlayer player) => player.Do(() => BilliardGameManager.Instance.gameControllerScript!.task.Value);

    /// <summary>Starts a match of Anna and Ben against Carl and a resident, and waits until it is Anna's and Ben's turn.</summary>
    private (ParkPlayer Anna, ParkPlayer Ben, ParkPlayer Carl) BeginAsPartners(double delay = 0)
    {
        var (anna, ben) = (Join("anna"), Join("ben"));
        var lobby = OpenForFour(anna);
        ben.Do(() => SubGameNavigation.GoTo(SubGameType.Billiard));
        park.FindLobby(ben);
        park.RunUntil(() => ben.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
        ben.Do(() => UIFormTeam.AskForSeat(2));
        park.RunUntil(() => ben.Do(() => FormTeamDataManager.Instance.GetSelf()?.SlotId == 2));
        var carl = Join("carl");
        carl.Do(() => SubGameNavigation.GoTo(SubGameType.Billiard));
        park.FindLobby(carl);
        park.RunUntil(() => carl.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
        foreach (var player in new[] { anna, ben, carl }) player.Press(park.FindLobby(player).OnClickPrepare);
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
        RunOn(() => Cue(anna).isServer);
        park.Run(1);
        Assert.True(Cue(ben).isServer);
        return (anna, ben, carl);

        // These tests depend on which player acts first, so the network delay must be constant.
        ParkPlayer Join(string name)
        {
            var player = park.Join(name, delay, jitter: 0);
            player.Road?.IsSteady = true;
            return player;
        }
    }

    [Theory]
    [InlineData(false, false)]
    [InlineData(false, true)]
    [InlineData(true, false)]
    [InlineData(true, true)]
    public void The_balls_roll_to_their_end_when_whoever_struck_them_is_gone(bool hasFriend, bool losesLine)
    {
        var (gone, other) = hasFriend ? BeginAsPartners() is var (anna, _, carl) ? (anna, carl) : default : BeginBesideResidents();
        Pull(gone, 1);
        park.RunUntil(() => IsRolling(other));
        park.Run(0.5);
        if (losesLine) park.Connect(gone.Do(() => HostAppInfo.Instance.account));
        else gone.Do(App.ForceQuitSubGame);
        var before = Balls();
        for (var rest = 0; Game(other).CurrentRoundState!.State == State.Sshotting; rest = IsRolling(other) ? 0 : rest + 1)
        {
            park.Run();
            var now = Balls();
            Assert.All(now.Keys.Where(before.ContainsKey), ball => Assert.InRange(Vector3.Distance(before[ball], now[ball]), 0, 0.5f));
            Assert.InRange(rest, 0, 90);
            before = now;
        }
        var (end, face) = (Places(other), FaceOfBlack());
        RunOn(() => Game(other).CurrentRoundId == 2);
        Assert.Equal(end.Split(' ')[1..], Places(other).Split(' ')[1..]);
        Assert.InRange(MathF.Abs(System.Numerics.Quaternion.Dot(face, FaceOfBlack())), 0.99f, 1.01f);
        Assert.True(other.Do(() => BilliardGameManager.Instance.ballsStriked));

        Dictionary<int, Vector3> Balls() => other.Do(() => BilliardGameManager.Instance.balls.Where(ball => ball.ballActive)
            .ToDictionary(ball => ball.BallNumber, ball => ball.Transform.Position));

        System.Numerics.Quaternion FaceOfBlack() => other.Do(() => BilliardGameManager.Instance.balls[8].Transform.Rotation);

        static bool IsRolling(ParkPlayer player) => player.Do(() => BilliardGameManager.Instance.balls.Any(ball => !ball.IsAtRest));
    }

    [Fact]
    public void A_resident_plays_at_once_for_a_partner_who_closes_the_window()
    {
        var (gone, other) = BeginBesideResidents();
        var round = Game(other).CurrentRoundId;
        park.Leave(gone);
        park.Run(20);
        Assert.True(Game(other).CurrentRoundId > round);
    }

    [Fact]
    public void A_match_begins_though_somebody_leaves_before_its_first_turn()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        OpenForFour(anna);
        park.Play(SubGameType.Billiard, anna, ben);
        Assert.Null(Game(anna).CurrentRoundState);
        ben.Do(App.ForceQuitSubGame);
        park.RunUntil(() => Game(anna).CurrentRoundState is not null);
    }

    /// <summary>The player returns while the balls are rolling, or after they have stopped.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(2.5)]
    public void Who_comes_back_during_a_residents_shot_holds_nobody_up_and_sees_the_same_table(double seconds)
    {
        var (gone, other) = BeginBesideResidents();
        var (round, time) = (Game(other).CurrentRoundId, park.Clock.GetUtcNow().AddSeconds(seconds));
        LoseLine(gone, other, () => park.Clock.GetUtcNow() >= time);
        park.RunUntil(() => Game(other).CurrentRoundId > round);
        park.Run(0.5);
        Assert.Equal(Places(other), Places(gone));
    }

    /// <summary>Starts a match between two players who each have a resident as their partner.</summary>
    /// <returns>Both players. It is the first one's turn.</returns>
    private (ParkPlayer First, ParkPlayer Second) BeginBesideResidents()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        OpenForFour(anna);
        park.Play(SubGameType.Billiard, anna, ben);
        park.RunUntil(() => Game(anna).CurrentRoundState is not null && Game(ben).CurrentRoundState is not null);
        RunOn(() => Game(ben).CurrentRoundState is { State: State.Sstarting } now
            && (now.CurPlayerUid == anna.Uid || now.CurPlayerUid == ben.Uid));
        park.Run(1);
        return Game(ben).CurrentRoundState!.CurPlayerUid == anna.Uid ? (anna, ben) : (ben, anna);
    }

    [Fact]
    public void Two_teams_that_search_meet_at_one_table()
    {
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        anna.Do(() => SubGameNavigation.GoTo(SubGameType.Billiard));
        var first = (UIBilliardFormTeam)park.FindLobby(anna);
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.SelfIsMaster));
        SearchAsTeam(anna, first);
        ben.Do(() => SubGameNavigation.GoTo(SubGameType.Billiard));
        park.FindLobby(ben);
        park.RunUntil(() => ben.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
        Assert.True(first._MiddleCueItem.Object.IsActive);
        carl.Do(() => SubGameNavigation.GoTo(SubGameType.Billiard));
        var second = (UIBilliardFormTeam)park.FindLobby(carl);
        park.RunUntil(() => carl.Do(() => FormTeamDataManager.Instance.SelfIsMaster));
        SearchAsTeam(carl, second);

        foreach (var player in new[] { anna, ben, carl }) player.Press(park.FindLobby(player).OnClickPrepare);
        park.RunUntil(
            () =>
                new[] { anna, carl }.All(
                    player =>
                        player.Do(
                            () =>
                                FormTeamDataManager.Instance.GetHouseGameData()!.Players is { Count: 2 } all
                                    && all.All(one => one.IsReady))));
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
        Assert.True(Game(anna).LeftTeam!.IsMember(ben.Uid));
        Assert.True(Game(anna).RightTeam!.IsMember(carl.Uid));

        LoseLine(carl, anna);
        foreach (var player in new[] { anna, ben, carl }) player.Do(App.ForceQuitSubGame);
        foreach (var player in new[] { anna, ben, carl })
        {
            park.FindLobby(player);
            park.RunUntil(() => player.Do(() => FormTeamDataManager.Instance is { SelfIsInTeam: true, IsInGame: false }));
        }
        park.RunUntil(() => Team(anna).SequenceEqual([anna.Uid, ben.Uid]) && Team(carl).SequenceEqual([carl.Uid]));

        static IEnumerable<long> Team(ParkPlayer player) => player.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players
            .Where(one => one.IsAi == 0).Select(one => one.User.Uid).Order().ToList());
    }

    private UIBilliardFormTeam OpenForFour(ParkPlayer host)
    {
        host.Do(() => SubGameNavigation.GoTo(SubGameType.Billiard));
        var lobby = (UIBilliardFormTeam)park.FindLobby(host);
        park.RunUntil(() => host.Do(() => FormTeamDataManager.Instance.SelfIsMaster));
        host.Press(lobby.OnClickShowModes);
        host.Press(lobby.OnClick2V2Mode);
        return lobby;
    }

    private void SearchAsTeam(ParkPlayer player, UIBilliardFormTeam lobby)
    {
        player.Press(lobby.OnClickShowModes);
        player.Press(lobby.OnClick2V2Match);
        park.RunUntil(() => player.Do(() => lobby._BilliardTitileTxt.Value == "2V2匹配"));
    }

    /// <summary>Disconnects a player, and lets them return to the match when a condition is met.</summary>
    private void LoseLine(ParkPlayer player, ParkPlayer other, Func<bool>? isTime = null)
    {
        var uid = player.Uid;
        park.Connect(player.Do(() => HostAppInfo.Instance.account));
        park.RunUntil(() => !other.Do(() => Game(other).IsPlayerOnline(uid)));
        RunOn(() => isTime?.Invoke() != false);
        player.Press("离开");
        park.FindLobby(player);
        park.RunUntil(() => other.Do(() => Game(other).IsPlayerOnline(uid)));
        park.RunUntil(() => player.Do(() => !SubGameManager.CheckNull()
            && SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is { IsGameRunning: true, IsSpectator: false }));
        park.Run(1);
    }

    private static SubGameBilliard Game(ParkPlayer player) =>
        player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>()!);

    private static CueControllerTarnby Cue(ParkPlayer player) => player.Do(() => BilliardGameManager.Instance.cueController!);

    private static ShotPowerScript Bar(ParkPlayer player) => player.World.FindFirst<ShotPowerScript>()!;

    /// <summary>Returns for the left and the right side whether its clock is full.</summary>
    private static IEnumerable<bool> Clocks(ParkPlayer player) =>
        player.Do(() => BilliardGameManager.Instance.gameControllerScript!.portraits.Take(2).Select(portrait => portrait.Fill == 1)
            .ToList());

    /// <summary>Returns how much time is left for the current turn, as a share from 0 to 1.</summary>
    private static float TimeLeft(ParkPlayer player) =>
        player.Do(() => BilliardGameManager.Instance.gameControllerScript!.portraits.Min(portrait => portrait.Fill));

    private static string Places(ParkPlayer player) => player.Do(() => string.Join(" ", BilliardGameManager.Instance.balls.Select(ball =>
        ball.ballActive ? $"{ball.Transform.Position.X:F2},{ball.Transform.Position.Y:F2}" : "-")));

    /// <summary>Puts one ball in front of a pocket, and removes all other solid balls.</summary>
    /// <param name="isOwn">Whether this player has to pot the solid balls.</param>
    /// <param name="number">The ball in front of the pocket. By default, it is the black one.</param>
    private static void LayLastBall(bool isOwn, int number = 8)
    {
        var table = BilliardGameManager.Instance;
        table.cueController!.checkBallsTypes1(isOwn);
        table.ballsStriked = true;
        for (var i = 1; i < 8; i++)
            if (i != number) table.balls[i].DisableByServer();
        table.balls[8].Lay(new(1, -3));
        table.balls[number].Lay(new(-1.9f, 3.6f));
        table.balls[0].Lay(new(0, 1.7f));
        for (var i = 9; i < 16; i++) table.balls[i].Lay(new(2, -4 + i * 0.4f));
    }

    /// <summary>Starts a match of two players.</summary>
    /// <returns>Both players. It is the first one's turn.</returns>
    private (ParkPlayer First, ParkPlayer Second) Begin(double delay = 0, string? room = null)
    {
        var (anna, ben) = (park.Join("anna", delay), park.Join("ben", delay));
        if (room is not null) foreach (var player in new[] { anna, ben }) player.Do(() => HostAppInfo.Instance.GameRoomId = room);
        park.Play(SubGameType.Billiard, anna, ben);
        park.RunUntil(() => Game(anna).CurrentRoundState is not null && Game(ben).CurrentRoundState is not null);
        park.Run(1);
        return Cue(anna).isServer ? (anna, ben) : (ben, anna);
    }

    /// <summary>Runs the game until a condition is met. The limit is 90 seconds, because a shot can take long.</summary>
    private void RunOn(Func<bool> condition)
    {
        for (var i = 0; i < 180 && !condition(); i++) park.Run(0.5);
        Assert.True(condition());
    }

    /// <summary>Clicks a position on the table, which points the cue there.</summary>
    private void Tap(ParkPlayer player, Vector3 place)
    {
        Press(player, place);
        park.Run(0.1);
        player.World.Input.Frame.LeftButton = false;
        park.Run(0.2);
    }

    private void Drag(ParkPlayer player, Vector3 from, Vector3 to)
    {
        Press(player, from);
        park.Run(0.3);
        Press(player, to);
        park.Run(0.2);
        player.World.Input.Frame.LeftButton = false;
        park.Run(0.3);
    }

    /// <summary>Pulls the power bar down and releases it, which strikes the ball.</summary>
    /// <param name="share">How far to pull the bar, from 0 to 1.</param>
    /// <returns>The power of the shot.</returns>
    private string Pull(ParkPlayer player, float share)
    {
        var (top, bottom) = (Bar(player).rest.Transform.Position, Bar(player).posEnd.Transform.Position);
        Press(player, top);
        park.Run(0.3);
        Press(player, Vector3.Lerp(top, bottom, share));
        park.Run(0.2);
        player.World.Input.Frame.LeftButton = false;
        park.Run(0.05);
        return $"{Cue(player).steps}";
    }

    private static void Press(ParkPlayer player, Vector3 place) => player.Do(() =>
    {
        var seen = player.World.Visuals.Main!.ToScreen(place);
        player.World.Input.Frame.Pointer = new System.Numerics.Vector2(seen.X, seen.Y);
        player.World.Input.Frame.LeftButton = true;
    });
}
