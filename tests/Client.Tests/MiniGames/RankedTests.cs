/*
 * Drives ranked two-against-two matches through simulated clients and a server in one process, and
 * checks the windows and texts that the players see. The usual path is lobby, prepare, search,
 * game, then back to the lobby, where the result window opens. The tests rarely play the mini-game
 * itself: they call OnDecided on the server's lobby inside Server.Invoke, and then
 * App.ForceQuitSubGame sends the player back. Client singletons are read inside player.Do, because
 * the same Instance expression gives different players different values. The helpers at the end
 * build on one another, from EnterRankedLobby up to WinMatchTogether. The field park is shared by
 * a test and its helpers, so it has to be replaced before anybody joins.
 */
using DefProto;
using Server;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Client.Tests.MiniGames;

/// <summary>
/// xUnit creates a new instance for each test case, so cases don't share a park. Dispose releases
/// whichever park the field holds at the end, and a test that replaces the park has to dispose the
/// previous one itself.
/// </summary>
public sealed class RankedTests : IDisposable
{
    /// <summary>
    /// Uid of a resident whom tests make a friend through ImManager.Meet. The next number, 800,002,
    /// serves as a second resident.
    /// </summary>
    private const long ResidentUid = 800_001;

    /// <summary>
    /// The order of the values is that of a match, and it matters: the test about leaving players
    /// compares them with &lt; and &gt;. For example, moment &gt; OpponentsFound covers Playing and
    /// Result. The type is public because a public test method takes it as a parameter.
    /// </summary>
    public enum Moment
    {
        /// <summary>
        /// Just Anna's pair has pressed start, so there are no opponents yet.
        /// </summary>
        Searching,
        OpponentsFound,
        Playing,
        /// <summary>
        /// The match is decided, and Anna and Ben have been sent out of the game before anybody
        /// leaves.
        /// </summary>
        Result,
    }

    /// <summary>
    /// Not readonly, because some tests need a certain start time or random seed. Players belong to
    /// the park that they joined, so a replacement invalidates the ones obtained earlier.
    /// </summary>
    private TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Lobby_shows_the_next_season_when_the_current_one_ends()
    {
        park.Dispose();
        // Two minutes before July begins in UTC. The match has to fit into these minutes, which
        // the check for season 6 confirms. The 120 seconds that run afterwards then pass midnight,
        // however long the match took.
        park = new TestPark(startTime: new DateTimeOffset(2026, 6, 30, 23, 58, 0, TimeSpan.Zero));
        var anna = park.Join("anna");
        var lobby = WinMatchWithResident(anna);
        park.RunUntil(() => lobby._winTxt.Value == "胜点：12");
        Assert.StartsWith("第6赛季", lobby._gameTimeTxt.Value);
        park.Run(120);
        Assert.StartsWith("第7赛季", lobby._gameTimeTxt.Value);
        // Points belong to a season: the 12 from the win are gone once the next one has begun.
        Assert.Equal("胜点：无", lobby._winTxt.Value);
    }

    /// <summary>
    /// Follows one win through all that comes after it: points, promotion window, history list and
    /// scratch tickets. The steps depend on each other, since the tickets used at the end are those
    /// awarded by the promotion.
    /// </summary>
    [Fact]
    public void Winner_of_a_ranked_match_gets_points_a_grade_and_scratch_tickets()
    {
        var anna = park.Join("anna");
        var lobby = WinMatchWithResident(anna);
        park.RunUntil(() => anna.Window is UIRankGameAccount);
        park.Run(4);
        Assert.Equal("胜点：12", lobby._winTxt.Value);
        Assert.Equal("12", ((UIRankGameAccount)anna.Window!).myTeam.txt_RankPointCur.Get<Text>()!.Value);
        var result = anna.Window!.Get<RoundEnding>()!.panel;
        // The offset is stored and compared again three seconds later, so the result panel must
        // already be at rest and must not be moved while the promotion window is shown.
        var position = result.Offset;
        park.Run(3);
        var promotion = anna.World.FindAll<UIRankSeasonReword>().Single();
        Assert.Equal(position, result.Offset);
        Assert.Equal("获得2张C级CP奖券", promotion._cpRewardTxt.Value);
        anna.Press(promotion.OnHistory);
        park.RunUntil(() => anna.Window is UIRankHistoryList);
        anna.Press(anna.Window!.BtnClose!);
        // Opening the history hides the promotion window for a time. Closing the history has to
        // bring the same window back, not merely leave it alive.
        park.RunUntil(() => promotion.Object.IsActiveInTree);

        CloseResultWindows(anna);
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.GetPartner()) is not null);
        anna.Press(lobby.OnClickTicket);
        park.RunUntil(() => anna.Window is UIRankScratchTickets);
        var tickets = (UIRankScratchTickets)anna.Window!;
        // Matches the two tickets that the promotion window announced. At the end of the test the
        // label must say X1, although the ticket was opened three times: finishing a ticket uses
        // it up, and opening it doesn't.
        Assert.Equal("X2", tickets._toggleTxtArray[0].Value);
        // A lobby update from the server must not close the player's window.
        park.Server.Invoke(() => park.Server.Get<Lobbies>().Find(park.Server.Find(anna.Uid)!)!.PushState());
        park.Run(0.5);
        // Compares references, so a window that was closed and opened again would fail too.
        Assert.Same(tickets, anna.Window);
        anna.Do(() => tickets._selectToggleArray[0].IsOn = true);
        anna.Press(tickets.OnClickUse);
        park.RunUntil(() => anna.Window is UIRankScratchTicketA);
        // Scratch one cell. It must still be uncovered when the player opens the ticket again.
        anna.Do(anna.World.FindAll<ScratchCellNormal>()[0].RemoveCover);
        anna.Press("close", anna.Window);
        park.RunUntil(() => anna.Window == tickets);
        anna.Press(tickets.OnClickUse);
        park.RunUntil(() => anna.Window is UIRankScratchTicketA);
        // Exactly one cell may be uncovered. The check fails if the scratched cell was covered
        // again, and also if reopening uncovered others.
        Assert.Single(anna.World.FindAll<ScratchCellNormal>(), cell => cell.IsSeen);
        // A scratched cell must stay uncovered after a visit to the park.
        anna.Do(SubGameNavigation.ReturnToPark);
        park.RunUntil(() => anna.Self is not null);
        // Both lobby and tickets are assigned again after the visit, because the windows shown now
        // needn't be the objects from before.
        lobby = EnterRankedLobby(anna);
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.GetPartner()) is not null);
        anna.Press(lobby.OnClickTicket);
        park.RunUntil(() => anna.Window is UIRankScratchTickets);
        tickets = (UIRankScratchTickets)anna.Window!;
        anna.Press(tickets.OnClickUse);
        park.RunUntil(() => anna.Window is UIRankScratchTicketA);
        Assert.Single(anna.World.FindAll<ScratchCellNormal>(), cell => cell.IsSeen);
        park.Run(0.5);
        // Uncovers the remaining cells at once, so that the result appears without scratching them
        // one by one.
        anna.Do(((UIRankScratchTicketA)anna.Window!).ForceFinishAll);
        park.RunUntil(() => anna.World.FindAll<UIRankScratchTicketResult>().Count > 0);
        Assert.Equal("X1", tickets._toggleTxtArray[0].Value);
    }

    /// <param name="isClosedByPlayer">If false, the next match closes the window, and no gifts are offered.</param>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Gifts_are_offered_when_the_player_closes_the_promotion_window(bool isClosedByPlayer)
    {
        var anna = park.Join("anna");
        // The push is built by hand and given straight to the window, so no match is needed. The
        // reward is stored under Anna's Uid and contains one paid gift, without which there would
        // be nothing to offer.
        var reward = new Qualifying.Types.Reward { PartnerReward = new() { PaidGifts = { new DynamicGiftGoods { Id = 100013 } } } };
        var house = new Qualifying.Types.House
        {
            Dan = 21,
            Players = { new Qualifying.Types.Player { Uid = anna.Uid } },
            Reward = { [anna.Uid] = reward }
        };
        anna.Do(() => UIManager.Instance.ShowSubPopWindow(
            UIDef.UIRankSeasonUpgradeCP, args: new SCRoomQualifyingGamePush { Houses = { [1] = house } }));
        park.Run(0.5);
        Assert.Single(anna.World.FindAll<UIRankSeasonReword>());
        // Escape stands for the player's own decision. ClearAllWindows closes the same window
        // without the player.
        if (isClosedByPlayer) anna.Hand.Press(Key.Escape);
        else anna.Do(() => UIManager.Instance.ClearAllWindows(false));
        park.RunUntil(() => anna.World.FindFirst<UIRankSeasonReword>() is null);
        // One assertion covers both cases: the gift window must exist after Escape and must be
        // absent after ClearAllWindows. It is checked as soon as the promotion window has gone.
        Assert.Equal(isClosedByPlayer, anna.World.FindFirst<UIRankPartnerSpecialGift>() is not null);
    }

    /// <summary>
    /// Checks the change of badges at two moments: half a second after opening, the badge of grade
    /// 5 is visible alone, and at one and a half seconds that of grade 6 is. Both images exist
    /// throughout, so their visibility is compared as a pair.
    /// </summary>
    [Fact]
    public void New_badge_replaces_the_old_one_in_the_promotion_window()
    {
        var anna = park.Join("anna");
        var house = new Qualifying.Types.House { OldDan = 5, Dan = 6, Players = { new Qualifying.Types.Player { Uid = anna.Uid } } };
        anna.Do(() => UIManager.Instance.ShowSubPopWindow(
            UIDef.UIRankSeasonUpgradeCP, args: new SCRoomQualifyingGamePush { Houses = { [1] = house } }));
        park.Run(0.5);
        var badges = anna.World.FindAll<UIRankSeasonReword>().Single()._danUpgradeAnim;
        Assert.Equal((true, false), (badges._oldDanImg.Object.IsActiveInTree, badges._danImg.Object.IsActiveInTree));
        Assert.Equal(LoadBadge(5), badges._oldDanImg.Sprite);
        park.Run(1);
        Assert.Equal((false, true), (badges._oldDanImg.Object.IsActiveInTree, badges._danImg.Object.IsActiveInTree));
        Assert.Equal(LoadBadge(6), badges._danImg.Sprite);

        // Gets the expected sprite through the client's own table and resource manager, so the
        // test holds no icon names. The grade needs a row in the table.
        Sprite? LoadBadge(int dan) =>
            anna.Do(() => ResourceManager.Instance.LoadSprite(TableManager.Instance.GetQualifying_DanRewardsByID(dan)!.DanIcon!));
    }

    /// <summary>The window must stay open, because gifts are offered only when the player closes it.</summary>
    [Theory]
    [InlineData(0.5)]
    [InlineData(8)]
    public void Promotion_window_stays_open_when_the_teammate_searches_again(double secondsUntilSearch)
    {
        // With 0.5 seconds, Anna searches while her promotion window is still open. With 8
        // seconds, she closes it first. Ben does nothing in either case, so his window has to
        // survive her search.
        var (anna, ben) = WinMatchTogether();
        park.Run(secondsUntilSearch);
        if (secondsUntilSearch > 1) anna.Press(anna.World.FindFirst<UIRankSeasonReword>()!.OnGetReward);
        park.Run(1);
        anna.Press(((UIRankGameAccount)anna.Window!).OnClickMatch);
        park.Run(2);
        // Anna's own window is also left alone by the search: one remains in the case of 0.5
        // seconds, and none in the case of 8, because she closed it herself.
        Assert.Equal(secondsUntilSearch > 1 ? 0 : 1, anna.World.FindAll<UIRankSeasonReword>().Count);
        var gradeWindow = Assert.Single(ben.World.FindAll<UIRankSeasonReword>());
        // A lobby update, for example when a spectator arrives, must not close Ben's window.
        park.Server.Invoke(() => park.Server.Get<Lobbies>().Find(park.Server.Find(ben.Uid)!)!.PushState());
        park.Run(0.5);
        Assert.True(gradeWindow.IsAlive);
        // Proves that the surviving window still reacts, and isn't just left on the screen.
        ben.Press(gradeWindow.OnGetReward);
        park.Run(2);
        Assert.Empty(ben.World.FindAll<UIRankSeasonReword>());
    }

    [Theory]
    [InlineData(true, "12")]
    [InlineData(false, "0")]
    public void Player_who_leaves_a_match_after_their_teammate_sees_the_result(bool isWon, string points)
    {
        // Ben leaves before the match is decided and Anna afterwards, so the decision falls while
        // the pair is split between lobby and game.
        var (anna, ben) = StartMatchTogether(delay: 0.2);
        var serverLobby = park.Server.Get<Lobbies>().Find(park.Server.Find(anna.Uid)!)!;
        ben.Do(App.ForceQuitSubGame);
        park.WaitForLobby(ben);
        park.Run(1);
        // When isWon is false, nobody calls OnDecided. Anna's departure then leaves the game
        // without players, and she must still get a result, with 0 points.
        if (isWon) park.Server.Invoke(() => serverLobby.Game.OnDecided(serverLobby, isWon: true));
        anna.Do(App.ForceQuitSubGame);
        park.WaitForLobby(anna);
        park.RunUntil(() => anna.Window is UIRankGameAccount);
        park.Run(4);
        var result = (UIRankGameAccount)anna.Window!;
        Assert.Equal(points, result.myTeam.txt_RankPointCur.Get<Text>()!.Value);
        // The master of the lobby must see the start button after the match.
        Assert.True(result._startBtnObj.IsActive);
    }

    /// <summary>
    /// Here the match is decided first, and just Anna quits. Ben takes no step of his own, yet he
    /// must reach the lobby and see the result as well.
    /// </summary>
    [Fact]
    public void Player_who_leaves_first_after_a_match_sees_the_result_and_keeps_their_teammate()
    {
        var (anna, ben) = StartMatchTogether(delay: 0.1);
        var serverLobby = park.Server.Get<Lobbies>().Find(park.Server.Find(anna.Uid)!)!;
        park.Server.Invoke(() => serverLobby.Game.OnDecided(serverLobby, isWon: false));
        park.Run(1);
        anna.Do(App.ForceQuitSubGame);
        foreach (var player in new[] { anna, ben })
        {
            park.WaitForLobby(player);
            park.RunUntil(() => player.Window is UIRankGameAccount);
        }
        // Both directions are compared at the same moment, so it isn't enough that one client
        // knows its partner while the other has lost theirs.
        park.RunUntil(() => (GetTeammateUid(anna), GetTeammateUid(ben)) == (ben.Uid, anna.Uid));

        static long GetTeammateUid(ParkPlayer player) => player.Do(() => FormTeamDataManager.Instance.PartnerUid);
    }

    [Fact]
    public void Open_scratch_ticket_closes_when_the_teammate_leaves()
    {
        var (anna, ben) = WinMatchTogether();
        park.Run(8);
        CloseResultWindows(anna);
        // Waits until Anna's client knows Ben as her partner again, because the test is about
        // losing that partner.
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.PartnerUid) == ben.Uid);
        anna.Press(((UIFormTeamRank)park.WaitForLobby(anna)).OnClickTicket);
        park.RunUntil(() => anna.Window is UIRankScratchTickets);
        anna.Press(((UIRankScratchTickets)anna.Window!).OnClickUse);
        // Tests for the base type, so it doesn't matter which kind of ticket is opened.
        park.RunUntil(() => anna.Window is UIRankScratchTicketBase);
        ben.Do(SubGameNavigation.ReturnToPark);
        // Neither the ticket nor the list from which it was opened may remain.
        park.RunUntil(() => anna.Window is null);
    }

    /// <summary>
    /// Plays two matches in a row from the same lobby. The win gives 12 points and the loss takes 4
    /// of them, which leaves 8, and the record goes from one win and no loss to one of each.
    /// </summary>
    [Fact]
    public void Pair_loses_points_for_a_lost_match()
    {
        var anna = park.Join("anna");
        var lobby = EnterRankedLobby(anna);
        foreach (var (isWon, points) in new[] { (true, "12"), (false, "8") })
        {
            // Anna prepares just once. The second match is started from the lobby to which she
            // returned.
            if (isWon) anna.Press(lobby.OnClickPrepare);
            park.Run(0.5);
            anna.Press(lobby.OnClickRankStart);
            // Looks once a second whether the game has begun, for 30 seconds at most.
            for (var i = 0; i < 30 && !anna.Do(TestPark.IsInMiniGame); i++) park.Run(1);
            var serverLobby = park.Server.Get<Lobbies>().Find(park.Server.Find(anna.Uid)!)!;
            park.Server.Invoke(() => serverLobby.Game.OnDecided(serverLobby, isWon));
            park.Run(0.5);
            anna.Do(App.ForceQuitSubGame);
            lobby = (UIFormTeamRank)park.WaitForLobby(anna);
            park.RunUntil(() => anna.Window is UIRankGameAccount);
            park.Run(7);
            Assert.Equal($"胜点：{points}", lobby._winTxt.Value);
            Assert.Equal(isWon ? "战绩：1胜/0负" : "战绩：1胜/1负", lobby._recordTxt.Value);
            // Without this, the result window of the first match could satisfy the wait for the
            // second one, and the old points would be read.
            CloseResultWindows(anna);
        }
    }

    /// <summary>
    /// The first teammate is remembered before the match and compared after a visit to the park, so
    /// the choice has to outlast the lobby visit.
    /// </summary>
    [Fact]
    public void Player_gets_the_same_resident_teammate_again()
    {
        var anna = park.Join("anna");
        var lobby = EnterRankedLobby(anna);
        var teammateUid = GetTeammateUid();
        anna.Press(lobby.OnClickPrepare);
        park.Run(0.5);
        anna.Press(lobby.OnClickRankStart);
        park.Run(15);
        var serverLobby = park.Server.Get<Lobbies>().Find(park.Server.Find(anna.Uid)!)!;
        park.Server.Invoke(() => serverLobby.Game.OnDecided(serverLobby, isWon: true));
        park.Run(0.5);
        anna.Do(SubGameNavigation.ReturnToPark);
        park.RunUntil(() => anna.Self is not null);
        // Adds the other resident as a friend, so that there is a rival for the seat. If the
        // teammate was 800,001, Anna meets 800,002, and otherwise 800,001.
        anna.Do(() => ImManager.Instance.Meet(teammateUid == ResidentUid ? ResidentUid + 1 : ResidentUid));
        park.Run(5);
        EnterRankedLobby(anna);
        Assert.Equal(teammateUid, GetTeammateUid());

        long GetTeammateUid() => anna.Do(() => FormTeamDataManager.Instance.PartnerUid);
    }

    [Fact]
    public void Strangers_are_not_put_into_the_same_ranked_lobby()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Make both players friends with the same resident.
        foreach (var player in new[] { anna, ben }) player.Do(() => ImManager.Instance.Meet(ResidentUid));
        park.Run(5);
        EnterRankedLobby(anna);
        // Anna's teammate must be her friend, not a stranger.
        Assert.Contains(anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players), player => player.User.Uid == ResidentUid);
        EnterRankedLobby(ben);
        var people = new[] { anna, ben }
            .SelectMany(player => player.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players))
            .Select(player => player.User.Nickname).ToList();
        Assert.Equal(4, people.Count);
        // Two lobbies with two seats give four names. If Anna and Ben shared a lobby, or if the
        // resident sat in both, a name would occur twice, and Distinct would shorten the list.
        Assert.Equal(people.Distinct(), people);

        // An invitation is the way in which strangers may still play together. Each of them is
        // then told that points count once they are friends.
        anna.Do(() => GameService.Instance.InviteToLobby(ben.Uid, _ => { }));
        ben.AnswerQuestion("立即前往");
        foreach (var (player, teammate) in new[] { (anna, "ben"), (ben, "anna") })
            park.RunUntil(() => player.World.FindAll<Text>().Any(text => text.Value == $"点{teammate}的头像加好友，胜点才算数"));
        anna.Press(anna.World.FindAll<UIFormTeamPlayer>().Last(seat => seat.player?.User.Uid == ben.Uid).OnClickMeet);
        ben.Press("接受");
        // The conversation with Ben on Anna's client shows that the request which he accepted has
        // made them friends.
        park.RunUntil(() => anna.Do(() => SocialSessionDataManager.Instance.IsContainsSession("ben")));
    }

    /// <summary>
    /// Leaving a search takes two steps: the exit button opens a question, and the button in that
    /// window cancels. Anna, who started the search, must then read who cancelled it.
    /// </summary>
    [Fact]
    public void Player_is_told_when_their_teammate_cancels_the_search()
    {
        var (anna, ben) = PreparePair("anna", "ben");
        anna.Press(((UIFormTeamRank)park.WaitForLobby(anna)).OnClickRankStart);
        park.Run(1);
        ben.Press(((UIFormTeamRank)park.WaitForLobby(ben)).OnClickRankExit);
        park.RunUntil(() => ben.Window is UIRankSecondary);
        ben.Press(((UIRankSecondary)ben.Window!).OnClickExit);
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben取消了匹配"));
    }

    /// <summary>
    /// Anna is already back in the lobby when the match is won, so the lobby has to accept a
    /// decision while one of its two seats isn't in the game.
    /// </summary>
    [Fact]
    public void Player_can_still_win_after_their_teammate_has_left()
    {
        var (anna, ben) = StartMatchTogether();
        anna.Do(App.ForceQuitSubGame);
        park.WaitForLobby(anna);
        park.Run(1);
        var serverLobby = park.Server.Get<Lobbies>().Find(park.Server.Find(ben.Uid)!)!;
        park.Server.Invoke(() => serverLobby.Game.OnDecided(serverLobby, isWon: true));
        park.Run(0.5);
        ben.Do(App.ForceQuitSubGame);
        park.WaitForLobby(ben);
        park.RunUntil(() => ben.Window is UIRankGameAccount);
        Assert.Contains(ben.World.FindAll<Text>(), text => text.Value.StartsWith("胜利", StringComparison.Ordinal));
    }

    [Fact]
    public void Loser_is_not_told_a_wrong_reason_when_faster_opponents_win()
    {
        // Holds the kinds of losing windows met so far. A seed that leads to a game already seen
        // adds nothing, and the loop goes on until both kinds are present.
        var seenWindows = new HashSet<System.Type>();
        // Try different random seeds, until each of the two possible games has been chosen.
        for (var seed = 1; seenWindows.Count < 2; seed++)
        {
            park.Dispose();
            park = new TestPark(seed: seed);
            var (anna, _) = StartMatchTogether();
            park.Run(1);
            var serverLobby = park.Server.Get<Lobbies>().Find(park.Server.Find(anna.Uid)!)!;
            park.Server.Invoke(() => serverLobby.Game.OnDecided(serverLobby, isWon: false));
            park.RunUntil(() => anna.Window is UITankLose or UISeekLose);
            seenWindows.Add(anna.Window!.GetType());
            // These two messages speak of time running out and of a failed defence, and neither
            // happened here. Inactive objects are left out, because a window may contain texts
            // that it doesn't show.
            Assert.DoesNotContain(
                anna.World.FindAll<Text>(),
                text => text.Object.IsActiveInTree && (text.Value == "时间到" || text.Value.StartsWith("没守住", StringComparison.Ordinal)));
        }
    }

    [Fact]
    public void Players_are_told_who_their_opponents_are_and_when_they_fail()
    {
        // Each pair gets its own lobby. Both first players then press start, so that the pairs
        // find each other.
        var ((anna, ben), (carl, dora)) = (PreparePair("anna", "ben"), PreparePair("carl", "dora"));
        foreach (var master in new[] { anna, carl }) master.Press(((UIFormTeamRank)park.WaitForLobby(master)).OnClickRankStart);
        park.RunUntil(() => anna.Window is UIRankMatchSuccess);
        park.RunUntil(() => dora.ReadTexts().Contains("这局的对手是anna和ben"));
        park.RunUntil(() => new[] { anna, ben, carl, dora }.All(player => player.Do(TestPark.IsInMiniGame)));
        park.Run(1);
        var serverLobby = park.Server.Get<Lobbies>().Find(park.Server.Find(anna.Uid)!)!;
        // Decides the match for Anna's lobby alone. Carl and Dora must be told that they have won
        // without a decision of their own.
        park.Server.Invoke(() => serverLobby.Game.OnDecided(serverLobby, isWon: false));
        park.RunUntil(() => dora.ReadTexts().Contains("对手失败了，这局你们赢啦！"));
        park.RunUntil(() => new[] { carl, dora }.All(player => player.Window is UIRankGameAccount && player.ReadTexts().Contains("胜利！")));

        park.RunUntil(() => anna.Window is UITankLose or UISeekLose);
        anna.Press("返回");
        park.RunUntil(() => ben.Window is UIRankGameAccount);
        park.Run(1);
        // Watches Ben's texts for three seconds in steps of 0.1, because a message may vanish
        // quickly and a single look could miss it. Anna left after the end of the match, so he
        // must not be told that she wants a rest.
        for (var i = 0; i < 30; i++, park.Run(0.1)) Assert.DoesNotContain("anna想休息一下", ben.ReadTexts());
    }

    [Fact]
    public void Pair_that_has_found_more_objects_wins_when_both_run_out_of_time()
    {
        ParkPlayer anna, carl;
        var seed = 1;
        // The server picks the game, so the test tries seeds 1, 2, 3 and so on until the pairs are
        // sent to FindSomething. Each attempt needs a new park and new players, which is why anna
        // and carl are assigned inside the loop.
        do
        {
            park.Dispose();
            park = new TestPark(seed: seed++);
            ((anna, _), (carl, _)) = (PreparePair("anna", "ben"), PreparePair("carl", "dora"));
            foreach (var master in new[] { anna, carl }) master.Press(((UIFormTeamRank)park.WaitForLobby(master)).OnClickRankStart);
            park.RunUntil(() => anna.Window is UIRankMatchSuccess);
            park.RunUntil(() => anna.Do(TestPark.IsInMiniGame) && carl.Do(TestPark.IsInMiniGame));
        }
        while (anna.Do(() => SubGameManager.Instance.CurrentSubGameType) != SubGameType.FindSomething);
        park.Run(4);
        // Find one object, and then click wrong ones, so that the pair runs out of time.
        for (var i = 0; i < 10; i++)
        {
            // The first of the ten clicks is right, and the other nine are wrong and shorten the
            // time. Carl's pair finds nothing, so the score is one object against none.
            SeekTests.ClickItem(anna, isWanted: i == 0);
            park.Run(0.5);
        }
        for (var i = 0; i < 200 && anna.Window is not UIRankGameAccount; i++)
        {
            park.Wait(0.5);
            // Running out of time must not count as a defeat for the leading pair, not even
            // briefly. Hence the window is checked after each half second, for up to 100 seconds.
            Assert.IsNotType<UISeekLose>(anna.Window);
        }
        Assert.Contains("胜利！", anna.ReadTexts());
    }

    /// <summary>
    /// A match belongs to the season in which it began: it starts less than 30 seconds before the
    /// end and is won after it.
    /// </summary>
    [Fact]
    public void Unfinished_match_does_not_count_when_the_season_ends()
    {
        var end = new DateTimeOffset(2026, 7, 1, 0, 0, 0, TimeSpan.Zero);
        park.Dispose();
        park = new TestPark(startTime: end.AddSeconds(-30));
        var (anna, _) = StartMatchTogether();
        // Guards the test itself. If starting the match had taken longer than the 30 seconds, it
        // would belong to the new season, and the rest would prove nothing.
        Assert.True(park.Clock.GetUtcNow() < end);
        // Waits for what is left of the season and one second more. If the start took 20 seconds,
        // that is 11.
        park.Wait((end - park.Clock.GetUtcNow()).TotalSeconds + 1);

        var serverLobby = park.Server.Get<Lobbies>().Find(park.Server.Find(anna.Uid)!)!;
        park.Server.Invoke(() => serverLobby.Game.OnDecided(serverLobby, isWon: true));
        park.Run(0.5);
        anna.Do(App.ForceQuitSubGame);
        var lobby = (UIFormTeamRank)park.WaitForLobby(anna);
        park.RunUntil(() => anna.World.FindAll<UIMsgBox>().Any());
        Assert.Equal("本赛季已结束，本场游戏结果不计入胜点。", anna.World.FindAll<UIMsgBox>().Single().txtContent.Value);
        Assert.Equal("胜点：无", lobby._winTxt.Value);
        Assert.StartsWith("第7赛季", lobby._gameTimeTxt.Value, StringComparison.Ordinal);
    }

    /// <summary>
    /// Yields nine cases. With a teammate who leaves, there are seven: four moments, with and
    /// without a lost connection, less the lost connection during the game. With opponents, there
    /// are two: they leave on purpose, either when found or while playing. The words "is
    /// OpponentsFound or Playing" form a single pattern, so the condition before them applies to
    /// both moments.
    /// </summary>
    public static IEnumerable<object[]> Cases =>
        from moment in Enum.GetValues<Moment>()
        from isTeammate in new[] { true, false }
        from losesConnection in new[] { true, false }
        // Leave out lost connections during the game, because the level ends before they are reported.
        where (isTeammate || (!losesConnection && moment is Moment.OpponentsFound or Moment.Playing))
            && (!losesConnection || moment != Moment.Playing)
        select new object[] { moment, isTeammate, losesConnection };

    /// <summary>
    /// Works in three steps: bring the match to the given moment, let the chosen players leave, and
    /// check that Anna still gets a victory. A search that ends with Ben's departure is the
    /// exception, because there is no match to win.
    /// </summary>
    [Theory, MemberData(nameof(Cases))]
    public void Player_sees_the_result_and_does_not_get_stuck_when_others_leave_a_ranked_match(
        Moment moment, bool isTeammate, bool losesConnection)
    {
        var ((anna, ben), (carl, dora)) = (PreparePair("anna", "ben"), PreparePair("carl", "dora"));
        anna.Press(((UIFormTeamRank)park.WaitForLobby(anna)).OnClickRankStart);
        if (moment != Moment.Searching)
        {
            carl.Press(((UIFormTeamRank)park.WaitForLobby(carl)).OnClickRankStart);
            park.RunUntil(() => anna.Window is UIRankMatchSuccess);
        }
        if (moment > Moment.OpponentsFound)
            park.RunUntil(() => new[] { anna, ben, carl, dora }.All(player => player.Do(TestPark.IsInMiniGame)));
        // Here the match ends before Ben leaves. In the other cases with a teammate, it ends after
        // he has gone.
        if (moment == Moment.Result) EndMatch();
        foreach (var gone in isTeammate ? [ben] : new[] { carl, dora })
        {
            // The way out depends on where the player is: a client is closed, a player in the game
            // quits it, and one in the lobby goes to the park.
            if (losesConnection) park.CloseClient(gone);
            else if (gone.Do(TestPark.IsInMiniGame)) gone.Do(App.ForceQuitSubGame);
            else gone.Do(SubGameNavigation.ReturnToPark);
        }

        if (isTeammate)
        {
            // Wait up to 75 seconds, because the server keeps a disconnected player's seat for a while.
            for (var i = 0; i < 150 && !KnowsThatBenLeft(); i++) park.Wait(0.5);
            // The loop above ends quietly when its time is up. This wait makes the test fail if
            // Ben's departure still isn't known.
            park.RunUntil(KnowsThatBenLeft);
            if (moment == Moment.Searching)
            {
                park.RunUntil(() => SeesText("ben离开了队伍"));
                // The search needs a full pair, so it must stop when Ben leaves. Without a match
                // there is no result, and the test ends here.
                Assert.False(anna.Do(() => FormTeamDataManager.Instance.IsSearching));
                return;
            }
            if (moment < Moment.Playing)
            {
                park.RunUntil(() => anna.Do(TestPark.IsInMiniGame));
                park.Run(2);
                // A resident must have replaced the teammate.
                Assert.Equal(2, park.Server.Find(anna.Uid)!.Scene!.Players.Count);
            }
            // When opponents leave, EndMatch isn't called at all: their departure alone has to
            // give Anna the victory.
            if (moment < Moment.Result) EndMatch();
        }
        for (var i = 0; i < 200 && anna.Window is not UIRankGameAccount; i++) park.Wait(0.5);
        Assert.True(anna.Window is UIRankGameAccount && SeesText("胜利！"));
        // Null means that the random player found no problem in leaving from this state, so Anna
        // isn't stuck. The fixed seed makes its choices repeatable.
        Assert.Null(new Wandering.RandomPlayer(park, "anna", new Random(1), anna).LeaveActivityOrGetProblem());

        // Accepts either sign: the message on the screen, or a list of players without Ben. The
        // message may already be gone when the test looks, and the list may change later than the
        // message.
        bool KnowsThatBenLeft() =>
            SeesText("ben离开了游戏")
                || !anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players.Any(player => player.User.Nickname == "ben"));

        bool SeesText(string words) => anna.World.FindAll<Text>().Any(text => text.Value == words);

        // Ends the match with a victory, and takes the remaining players back to the lobby.
        void EndMatch()
        {
            park.Run(1);
            var serverLobby = park.Server.Get<Lobbies>().Find(park.Server.Find(anna.Uid)!)!;
            park.Server.Invoke(() => serverLobby.Game.OnDecided(serverLobby, isWon: true));
            park.Run(0.5);
            // At the moment Result, Ben is still in the game and must be taken to the lobby, from
            // which he leaves later. In the other cases he has already gone.
            foreach (var player in moment == Moment.Result ? [anna, ben] : new[] { anna }) player.Do(App.ForceQuitSubGame);
            park.RunUntil(() => anna.Window is UIRankGameAccount);
        }
    }

    /// <param name="closesBeforeMessage">Whether the player closes the ticket before the server announces the prize.</param>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Player_is_told_their_prize_even_when_they_close_the_scratch_ticket(bool closesBeforeMessage)
    {
        var anna = park.Join("anna");
        EnterRankedLobby(anna);
        // Both pushes are raised directly on Anna's client, so she needs no tickets of her own.
        // The prize refers to the ticket by CardId 7, which therefore has to be the same in both.
        var push = new SCGameScratchCardPush { IsOpen = true, CardId = 7, Card = new() { Uuid = 7, Type = 1, Card1 = new() } };
        anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.SubGameScratchCardPush, push));
        park.RunUntil(() => anna.Window is UIRankScratchTicketA);
        park.Run(0.5);
        if (closesBeforeMessage) anna.Press("close", anna.Window);
        var prize = new SCGameScratchClaimPush { CardId = 7, Coins = 66, GiftCoins = 66 };
        anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.SubGameGameScratchClaimPush, prize));
        if (!closesBeforeMessage) anna.Press("close", anna.Window);
        // The message must appear in both orders: when the prize arrives after the ticket was
        // closed, and when the ticket is closed after the prize arrived.
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value.StartsWith("恭喜您中得66", StringComparison.Ordinal)));
    }

    [Fact]
    public void Player_is_told_when_their_teammate_leaves_an_open_scratch_ticket()
    {
        var (anna, ben) = PreparePair("anna", "ben");
        anna.Press(((UIFormTeamRank)park.WaitForLobby(anna)).OnClickTicket);
        // Anna pressed the button, but the list opens for Ben too. He closes it, so that the
        // ticket pushed next is his one open window and the final check for null is about that
        // ticket.
        park.RunUntil(() => ben.Window is UIRankScratchTickets);
        ben.Press("close", ben.Window);
        park.RunUntil(() => ben.Window is null);
        var push = new SCGameScratchCardPush { IsOpen = true, CardId = 7, Card = new() { Uuid = 7, Type = 1, Card1 = new() } };
        ben.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.SubGameScratchCardPush, push));
        park.RunUntil(() => ben.Window is UIRankScratchTicketA);
        anna.Do(SubGameNavigation.ReturnToPark);
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "您的队友已离开"));
        park.RunUntil(() => ben.Window is null);
    }

    /// <summary>
    /// Prints 600 tickets, 200 of each type, and reads the prize back from what is printed. The
    /// prize alternates between 0 for even and 66 for odd numbers, so losing tickets are checked as
    /// well. A fixed seed makes a failure repeatable.
    /// </summary>
    [Fact]
    public void Scratch_ticket_shows_exactly_the_prize_that_it_wins()
    {
        var printer = new TicketPrinter(new Random(7), [8, 18, 66]);
        for (var type = 1; type <= 3; type++)
            for (var i = 0; i < 200; i++)
            {
                var prize = i % 2 * 66;
                Assert.Equal(prize, TicketPrinter.GetPrize(printer.PrintTicket(1, type, prize)));
            }
    }

    /// <summary>
    /// Returns while both players are in a running match. Just the first player presses start, and
    /// no second pair is needed. The delay is passed on to both players' connections.
    /// </summary>
    private (ParkPlayer Anna, ParkPlayer Ben) StartMatchTogether(double delay = 0)
    {
        var (anna, ben) = PreparePair("anna", "ben", delay);
        anna.Press(((UIFormTeamRank)park.WaitForLobby(anna)).OnClickRankStart);
        park.Run(15);
        // Stops a test early if the match hasn't begun after 15 seconds, since its later steps
        // would fail in ways that are harder to read.
        Assert.Equal(Phase.Gaming, anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.GameData.Phase));
        return (anna, ben);
    }

    /// <summary>Lets two players win a ranked match together, and waits until they see the result.</summary>
    private (ParkPlayer Anna, ParkPlayer Ben) WinMatchTogether()
    {
        var (anna, ben) = StartMatchTogether();
        // The server's lobby is looked up while Anna is still in the match, and OnDecided runs
        // through Server.Invoke, as in the other tests.
        var serverLobby = park.Server.Get<Lobbies>().Find(park.Server.Find(anna.Uid)!)!;
        park.Server.Invoke(() => serverLobby.Game.OnDecided(serverLobby, isWon: true));
        park.Run(0.5);
        foreach (var player in new[] { anna, ben }) player.Do(App.ForceQuitSubGame);
        park.RunUntil(() => anna.Window is UIRankGameAccount && ben.Window is UIRankGameAccount);
        return (anna, ben);
    }

    /// <summary>Closes the windows about the result of a ranked match.</summary>
    private void CloseResultWindows(ParkPlayer player)
    {
        // The promotion window may be absent, for example when it has been closed already, so it
        // is optional. The result window isn't: the cast below fails if another window is open.
        if (player.World.FindFirst<UIRankSeasonReword>() is { } promotion) player.Press(promotion.OnGetReward);
        park.Run(1);
        player.Press(((UIRankGameAccount)player.Window!).OnClickReturn);
        park.RunUntil(() => player.Window is null);
    }

    /// <summary>Makes two players friends, and takes them to a ranked lobby in which both are ready.</summary>
    private (ParkPlayer, ParkPlayer) PreparePair(string firstName, string secondName, double delay = 0)
    {
        var (first, second) = (park.Join(firstName, delay), park.Join(secondName, delay));
        // Friendship comes before the lobby, because strangers aren't seated together. The second
        // player has to accept the request.
        first.Do(() => ImManager.Instance.Meet(second.Uid));
        second.AnswerQuestion("接受");
        park.Run(1);
        // The elements are evaluated from left to right, so the first player enters first. Callers
        // rely on the first player being the one who can start the search.
        var lobbies = new[] { EnterRankedLobby(first), EnterRankedLobby(second) };
        foreach (var (player, lobby) in new[] { first, second }.Zip(lobbies)) player.Press(lobby.OnClickPrepare);
        park.Run(0.5);
        return (first, second);
    }

    /// <summary>Wins a ranked match with a resident, and returns the lobby where the player arrives afterwards.</summary>
    private UIFormTeamRank WinMatchWithResident(ParkPlayer player)
    {
        var lobby = EnterRankedLobby(player);
        player.Press(lobby.OnClickPrepare);
        park.Run(0.5);
        player.Press(lobby.OnClickRankStart);
        park.RunUntil(() => player.Window is UIRankMatchSuccess);
        park.Run(8);
        // The window about the opponents appears before the game exists. CheckNull is evaluated
        // first, so Instance is read only after it has returned false.
        park.RunUntil(() => player.Do(() => !SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame() is not null));
        park.Run(1);

        var serverLobby = park.Server.Get<Lobbies>().Find(park.Server.Find(player.Uid)!)!;
        park.Server.Invoke(() => serverLobby.Game.OnDecided(serverLobby, isWon: true));
        park.Run(0.5);
        player.Do(App.ForceQuitSubGame);
        return (UIFormTeamRank)park.WaitForLobby(player);
    }

    /// <summary>
    /// Returns once the lobby has two players, since callers prepare and start right afterwards.
    /// The second one is a friend or a resident. As long as there is no lobby data, the comparison
    /// with null gives false, and the wait goes on.
    /// </summary>
    private UIFormTeamRank EnterRankedLobby(ParkPlayer player)
    {
        player.Do(() => SubGameNavigation.GoToLobby(SubGameType.Qualifying));
        var lobby = (UIFormTeamRank)park.WaitForLobby(player);
        park.RunUntil(() => player.Do(() => FormTeamDataManager.Instance.GetHouseGameData()?.Players.Count == 2));
        return lobby;
    }
}
