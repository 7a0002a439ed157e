using System.Numerics;
using Client.Tests.Wandering;
using ModeType = DefProto.HouseGame.Types.ModeType;
using State = DefProto.Billiards.Types.State;

namespace Client.Tests.MiniGames;

/// <summary>Tests that a player is told when the others leave a mini-game, whatever moment they choose, and doesn't get stuck.</summary>
public sealed class LeavingTests : IDisposable
{
    public enum Moment
    {
        OnTheWay,
        Playing,

        /// <summary>The players disconnect instead of leaving the game properly.</summary>
        CutOff,
        Result,
    }

    private readonly TestPark park = new(residents: 3, frameRate: 30);

    public static IEnumerable<object[]> Cases =>
        from game in SubGames.All.Append(SubGameType.Parkour)
        from moment in Enum.GetValues<Moment>()
        select new object[] { game, moment };

    public void Dispose() => park.Dispose();

    [Theory, MemberData(nameof(Cases))]
    public void Who_stays_reads_who_has_left_and_is_free(SubGameType game, Moment moment)
    {
        // With one health point, a team loses as soon as a player makes a move.
        park.Server.Tables.Get<Tables.TableMatchThree_Config>()!.Rows[0].TeamHP2v2 = 1;
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        List<ParkPlayer> all = game is SubGameType.BombCat or SubGameType.BridgeRace or SubGameType.Billiard
            or SubGameType.Eliminate or SubGameType.Parkour
            ? [anna, ben, park.Join("carl")]
            : [anna, ben];
        Begin(game, all);
        if (moment == Moment.OnTheWay) park.Run(0.3);
        else park.RunUntil(() => all.TrueForAll(player => player.Do(TestPark.IsPlaying)));
        if (moment == Moment.Result)
        {
            End(game, all);
            // By now, the residents want to play again, but Ben is still looking at the result.
            park.Wait(9);
        }
        else if (moment != Moment.OnTheWay) park.Wait(12);

        foreach (var gone in all.Where(player => player != ben))
        {
            var told = $"{gone.Do(() => DataManager.Instance.nickName)}离开了游戏";
            // There is no exit button on the way to a race, so the players close the whole game.
            if (moment == Moment.CutOff || (game, moment) == (SubGameType.Parkour, Moment.OnTheWay)) park.Leave(gone);
            else gone.Do(App.ForceQuitSubGame);
            // The server keeps a disconnected player's seat for a while. If the round ends before that, the lobby shows who is left.
            for (var i = 0; i < 300 && !Knows() && ben.Do(IsPlayed); i++)
                park.Wait(0.5);
            park.RunUntil(Knows);

            bool Knows() => ben.World.FindAll<Text>().Any(text => text.Value == told || text.Value == "对方已经离开，这局就到这里啦。")
                || (moment is Moment.CutOff or Moment.OnTheWay && ben.Do(() => !IsPlayed()));
        }
        park.Run(6);
        if (moment == Moment.Result) Assert.True(ben.Do(() => TestPark.IsPlaying() && UIRoot.Front is not null));
        Assert.Null(new RandomPlayer(park, "ben", new Random(1), ben).WhyNotFree());
    }

    [Fact]
    public void Whose_friend_loses_the_line_reads_why_nobody_moves()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.02));
        park.Play(SubGameType.Gobang, anna, ben);
        ben.Road!.Cut(25);
        park.Wait(12);
        ReadWhy(anna);
        park.Wait(20);
        Assert.True(anna.Do(TestPark.IsPlaying) && ben.Do(TestPark.IsPlaying));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_waits_for_a_friend_for_long_reads_why_again_and_again(bool isLineGivenUp)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.02));
        park.Play(SubGameType.Billiard, anna, ben);
        if (isLineGivenUp) park.Leave(ben);
        else ben.Road!.Cut(50);
        park.Wait(12);
        for (var i = 0; i < 3; i++)
        {
            ReadWhy(anna);
            park.Wait(4);
        }
    }

    private void ReadWhy(ParkPlayer waiting) =>
        park.RunUntil(() => waiting.World.FindAll<Text>().Any(text => text.Value == "ben的网络断了，等TA回来……"));

    [Theory]
    [InlineData(SubGameType.Eliminate)]
    [InlineData(SubGameType.FindSomething)]
    public void Who_waits_for_another_round_reads_why_there_is_none(SubGameType game)
    {
        park.Server.Tables.Get<Tables.TableMatchThree_Config>()!.Rows[0].TeamHP2v2 = 1;
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Begin(game, [anna, ben]);
        park.RunUntil(() => ben.Do(TestPark.IsPlaying));
        End(game, [anna, ben]);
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
    public void Whoever_is_asked_whether_they_want_to_leave_sees_the_result_all_the_same(SubGameType game)
    {
        List<ParkPlayer> all = [park.Join("anna"), park.Join("ben")];
        park.Play(game, [.. all]);
        all[1].Hand.Press(Key.Escape);
        park.RunUntil(IsAsked);
        End(game, all);
        park.RunUntil(() => !IsAsked());
        Assert.True(all[1].Do(TestPark.IsPlaying));

        bool IsAsked() => all[1].Do(() => UIRoot.Front) is UIMsgBox or UISeekExit;
    }

    /// <summary>
    /// One or both players choose a different game. Friends who accept come along, even if they have just asked for another round.
    /// </summary>
    [Theory]
    [InlineData(SubGameType.Gobang, false, false)]
    [InlineData(SubGameType.BombCat, true, false)]
    [InlineData(SubGameType.BombCat, false, true)]
    [InlineData(SubGameType.FishIO, false, true)]
    [InlineData(SubGameType.BridgeRace, true, false)]
    public void Friends_go_on_from_a_result_to_another_game_together(SubGameType game, bool bothChoose, bool wantMore)
    {
        List<ParkPlayer> all = [park.Join("anna", delay: 0.2), park.Join("ben"), park.Join("carl")];
        if (game is SubGameType.Gobang or SubGameType.FishIO) all.RemoveAt(2);
        PlayToTheResult(game, all);
        if (wantMore) all[1..].ForEach(player => player.Press("再来一局"));
        all[0].Press("换个游戏");
        if (bothChoose) all[1].Press("换个游戏");
        all[0].Press("坦克大战");
        if (bothChoose) all[1].Press("火眼金睛");
        // If both players have chosen a game, one of them is asked to follow the other.
        ParkPlayer? FindAsked() => all.Take(2).FirstOrDefault(player => player.World.FindAll<UIMsgSecondaryBtnItem>().Count > 0);
        park.RunUntil(() => FindAsked() is not null);
        FindAsked()!.Answer("立即前往");
        park.RunUntil(() => all.Take(2).All(player => player.Do(
            () => FormTeamDataManager.Instance.GetHouseGameData()?.Players.Count(other => other.IsAi == 0) >= 2
                && !FormTeamDataManager.Instance.IsSettlement && player.World.FindFirst<UIFormTeam>() is not null)));
        // The question must not disappear when another player has accepted.
        if (wantMore) all[2..].ForEach(player => player.Answer("立即前往"));
    }

    /// <summary>Anna takes so long to choose a game that Ben's result window closes by itself.</summary>
    [Fact]
    public void Friend_is_asked_along_to_the_next_game_also_when_choosing_it_takes_long()
    {
        List<ParkPlayer> all = [park.Join("anna"), park.Join("ben")];
        PlayToTheResult(SubGameType.FindSomething, all);
        all[0].Press("换个游戏");
        park.FindLobby(all[1]);
        park.Wait(10);
        all[0].Press("坦克大战");
        all[1].Answer("立即前往");
        park.RunUntil(() => all[1].Do(() => FormTeamDataManager.Instance.GetPlayerDataByUid(all[0].Uid)) is not null);
        Assert.Equal((int)SubGameType.Tank, all[1].Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.GameData.Type));
    }

    [Fact]
    public void Two_who_want_another_round_need_not_wait_again_in_the_lobby_for_a_third_who_is_away()
    {
        List<ParkPlayer> all = [park.Join("anna"), park.Join("ben"), park.Join("carl")];
        PlayToTheResult(SubGameType.BombCat, all);
        foreach (var player in all[..2]) player.Press("再来一局");
        park.Wait(58);
        foreach (var player in all) park.FindLobby(player);
        park.Run(2);
        all[1].Press("不等了");
        park.RunUntil(() => all.TrueForAll(player => player.Do(TestPark.IsPlaying)));
        Assert.Equal([true, true, false], all.Select(player => player.Do(() => FormTeamDataManager.Instance.SelfIsInTeam)));
    }

    /// <summary>Carl arrived when the round had already started. A resident has the seat that he could have had.</summary>
    [Fact]
    public void Friend_who_came_late_can_play_after_the_round_although_the_others_want_another_one()
    {
        List<ParkPlayer> all = [park.Join("anna"), park.Join("ben"), park.Join("carl", delay: 0.6)];
        all[0].Do(() => SubGameNavigation.GoTo(SubGameType.BombCat));
        park.FindLobby(all[0]);
        park.RunUntil(() => all[0].Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
        all[0].Do(() => GameService.Instance.InviteHouseGuest(all[2].Uid, _ => { }));
        all[2].Answer("稍等一下");
        park.Play(SubGameType.BombCat, [.. all[..2]]);
        all[2].Do(() => SubGameNavigation.GoTo(SubGameType.BombCat));
        park.RunUntil(() => all[2].Do(TestPark.IsPlaying));
        End(SubGameType.BombCat, all[..2]);
        foreach (var player in all[..2])
        {
            park.RunUntil(() => player.World.FindFirst<RoundEnding>() is { change.Object.IsActiveInTree: true });
            player.Press("再来一局");
        }
        // Carl's seat is reserved while he returns to the lobby, so that Anna can't start without him.
        park.FindLobby(all[0]);
        Assert.NotNull(all[0].Do(() => FormTeamDataManager.Instance.GetPlayerDataByUid(all[2].Uid)));
        park.RunUntil(() => all[0].Read().Contains("carl也想玩，先回到大厅"));
        park.FindLobby(all[2]);
        all[2].Press("准备");
        park.Run(1);
        all[0].Press("开始游戏");
        park.RunUntil(() => all.TrueForAll(player => player.Do(() => TestPark.IsPlaying() && FormTeamDataManager.Instance.SelfIsInTeam)));
    }

    /// <summary>The player had asked for another round before their friend chose a different game.</summary>
    [Fact]
    public void Who_says_wait_a_moment_at_a_result_is_not_led_into_a_round_without_their_friend()
    {
        List<ParkPlayer> all = [park.Join("anna"), park.Join("ben")];
        PlayToTheResult(SubGameType.BombCat, all);
        all[1].Press("再来一局");
        all[0].Press("换个游戏");
        all[0].Press("坦克大战");
        all[1].Answer("稍等一下");
        park.Run(25);
        all[0].Do(() => GameService.Instance.InviteHouseGuest(all[1].Uid, _ => { }));
        all[1].Answer("立即前往");
        park.RunUntil(() => all[1].Do(() => FormTeamDataManager.Instance.GetPlayerDataByUid(all[0].Uid)) is not null);
    }

    /// <summary>The next round must start even if a third player leaves just before it.</summary>
    [Theory]
    [InlineData("anna", "ben")]
    [InlineData("anna", "ben", "carl")]
    public void Who_wants_another_round_before_they_follow_a_friend_plays_it(params string[] names)
    {
        var all = names.Select(name => park.Join(name)).ToList();
        PlayToTheResult(SubGameType.BombCat, all);
        all[0].Press("换个游戏");
        all[0].Press("坦克大战");
        all[1].Answer("稍等一下");
        all[1].Press("再来一局");
        foreach (var other in all[2..])
        {
            park.Run(1);
            other.Do(SubGameNavigation.ReturnToPark);
        }
        park.RunUntil(() => !all[1].Do(() => FormTeamDataManager.Instance.IsSettlement));
        Assert.True(all[1].Do(TestPark.IsPlaying));
    }

    /// <summary>While Ben is writing a message, a round starts and ends, and Anna returns to the lobby.</summary>
    [Fact]
    public void Nobody_is_torn_from_a_letter()
    {
        List<ParkPlayer> all = [park.Join("anna"), park.Join("ben")];
        var (anna, ben) = (all[0], all[1]);
        anna.Do(() => ImManager.Instance.Meet(ben.Uid));
        ben.Answer("接受");
        foreach (var player in all)
        {
            player.Do(() => SubGameNavigation.GoTo(SubGameType.Gobang));
            player.Press(park.FindLobby(player).OnClickPrepare);
        }
        ben.Press(ben.World.FindFirst<LetterButton>()!.OnClickLetters);
        park.RunUntil(() => ben.Window is UISocialize { sessionList.Rows.Count: > 0 });
        var window = (UISocialize)ben.Window!;
        ben.Do(() => window.Select("anna"));
        ben.Hand.Type("等");
        anna.Press(park.FindLobby(anna).OnClickStart);
        park.RunUntil(() => all.TrueForAll(player => player.Do(TestPark.IsPlaying)));
        ben.Hand.Type("我");
        End(SubGameType.Gobang, all);
        park.Run(4);
        ben.Hand.Type("写");
        anna.Do(() => GameService.Instance.CSGobangAgain(false));
        park.FindLobby(anna);
        ben.Hand.Type("完");
        ben.Hand.Press(Key.Enter);
        park.RunUntil(() => anna.Do(() => SocialChatMsgDataManager.Instance.GetData("ben").Any(letter => letter.textMsgInfo == "等我写完")));
        Assert.True(ben.Do(TestPark.IsPlaying));
        ben.Press("close", inside: window);
        park.FindLobby(ben);
    }

    [Theory]
    [InlineData(SubGameType.BombCat)]
    [InlineData(SubGameType.FishIO)]
    public void Nobody_is_offered_a_gift_for_who_has_left(SubGameType game)
    {
        List<ParkPlayer> all = [park.Join("anna"), park.Join("ben")];
        park.Play(game, [.. all]);
        End(game, all);
        park.RunUntil(IsOffered);
        all[0].Do(App.ForceQuitSubGame);
        park.RunUntil(() => !IsOffered());

        bool IsOffered() => all[1].World.FindAll<UIPopWindow>()
            .Where(window => window is SubGameGiftOffer or SubGameBombCatGiftWindow)
            .Any(window => window.Object.GetAllBelow<Text>().Any(text => text.Value == "anna" && text.Object.IsActiveInTree));
    }

    [Theory]
    [InlineData(SubGameType.Gobang)]
    [InlineData(SubGameType.BombCat)]
    [InlineData(SubGameType.BridgeRace)]
    [InlineData(SubGameType.FishIO)]
    [InlineData(SubGameType.Eliminate)]
    public void Who_has_played_among_residents_goes_on_and_is_sold_nothing(SubGameType game)
    {
        park.Server.Tables.Get<Tables.TableMatchThree_Config>()!.Rows[0].TeamHP = 1;
        var anna = park.Join("anna");
        park.Play(game, anna);
        End(game, [anna]);
        // Gifts are offered a few seconds after the result.
        park.Run(8);
        var words = anna.World.FindAll<Text>().Where(text => text.Object.IsActiveInTree).Select(text => text.Value).ToList();
        Assert.DoesNotContain(words, word => word.Contains('送') || word.EndsWith("金币", StringComparison.Ordinal));
        anna.Press(game == SubGameType.BridgeRace ? "返回" : "再来一局");
    }

    [Theory]
    [InlineData(SubGameType.BridgeRace, "返回")]
    [InlineData(SubGameType.FishIO, "再来一局")]
    public void The_way_on_is_there_with_the_result_and_stays_where_it_is_when_a_gift_is_offered(SubGameType game, string way)
    {
        park.Server.Tables.Get<Tables.TableBridgeRace_Config>()!.Rows[0].BricksGiftCondition = 0;
        List<ParkPlayer> all = [park.Join("anna"), park.Join("ben")];
        park.Play(game, [.. all]);
        End(game, all);
        park.RunUntil(() => all[0].Window is { } window && window.Get<RoundEnding>() is not null && window.IsShowOver());
        var place = Find();
        Assert.Null(all[0].World.FindFirst<SubGameGiftOffer>());
        park.RunUntil(() => all[0].World.FindFirst<SubGameGiftOffer>() is not null);
        park.Run(1);
        Assert.Equal(place, Find());
        all[0].Press(way);
        park.Run(1);
        Assert.Null(all[0].World.FindFirst<RoundEnding>());

        Vector2 Find() => all[0].Do(() => ButtonSearch.Middle(ButtonSearch.Find(all[0].World, way)!));
    }

    private void Begin(SubGameType game, List<ParkPlayer> players)
    {
        foreach (var player in players)
        {
            player.Do(() => SubGameNavigation.GoTo(game));
            var lobby = park.FindLobby(player);
            park.RunUntil(() => player.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
            if (player == players[0] && game is SubGameType.Billiard or SubGameType.Eliminate)
            {
                player.Do(() => GameService.Instance.CSHouseGameChangeModel(ModeType.Mt2V2, null, null));
                park.Run(0.5);
            }
            player.Press(lobby.OnClickPrepare);
        }
        var first = players[0];
        park.RunUntil(
            () =>
                first.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!) is var house
                    && house.Players.Count == house.GameData.SlotNum
                    && house.Players.All(player => player.IsReady));
        first.Press(park.FindLobby(first).OnClickStart);
    }

    /// <summary>Returns whether the lobby's game is running, or its result is still being shown.</summary>
    private static bool IsPlayed() => FormTeamDataManager.Instance is { IsInGame: true } or { IsSettlement: true };

    /// <summary>Plays a game until all players can choose how to continue.</summary>
    private void PlayToTheResult(SubGameType game, List<ParkPlayer> players)
    {
        park.Play(game, [.. players]);
        End(game, players);
        foreach (var player in players)
            park.RunUntil(() => player.World.FindFirst<RoundEnding>() is { change.Object.IsActiveInTree: true });
    }

    /// <summary>Plays a round to its end. Most games end without the players' help.</summary>
    private void End(SubGameType game, List<ParkPlayer> players)
    {
        var (anna, ben) = (players[0], players[^1]);
        // A parkour runner can finish only together with their teammate. The third player's teammate is a resident, so steer this player.
        if (game == SubGameType.Parkour) for (var runner = new Sprinter(players[2]); runner.Steer();) park.Run();
        for (var i = 0; i < 500 && !ben.Do(() => FormTeamDataManager.Instance.IsSettlement); i++)
        {
            park.Wait(1);
            if (game == SubGameType.Gobang)
                foreach (var (player, row) in new[] { (anna, 3), (ben, 9) }) player.Do(() => PutPiece(row));
            if (game == SubGameType.Billiard) players.ForEach(player => player.Do(WinShot));
        }
        Assert.True(
            ben.Do(() => FormTeamDataManager.Instance.IsSettlement),
            $"A round of {game} does not end by itself: its players have to play it here.");
    }

    private static void PutPiece(int row)
    {
        if (SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>() is { IsSelfTurn: true, GobangInfo: { } board })
            GameService.Instance.CSGobangPutPiece(board.Pieces.Count / 2, row);
    }

    /// <summary>Strikes the ball if it is the player's turn, and then reports that the player has won.</summary>
    private static void WinShot()
    {
        if (SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is not { CurrentRoundState: { } round }) return;
        if (round.State == State.Sstarting) GameService.Instance.StartShotBall(round.RoundId, DataManager.Instance.uid);
        else if (round.State == State.Sshotting) GameService.Instance.BallMoveEnd(round.RoundId);
        else GameService.Instance.BilliardWin(round.CurTeamId);
    }
}
