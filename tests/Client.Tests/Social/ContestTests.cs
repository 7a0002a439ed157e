/*
 * Plays whole contests in the woods and at the stage, and checks the rules that the server, the
 * residents and each client must keep between them. A contest moves through the phases Ready,
 * Start, Gaming, Result and Show, and either a player who hosts or a resident drives it. Most
 * tests begin with JoinInWoods, make someone the contest host or let residents take over, join
 * teams, and then wait for a phase with GetPhase. Each client holds its own copy of phase, teams
 * and roles, so a test has to wait on the client that it is going to read.
 */
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.Social;

public sealed class ContestTests
{
    [Fact]
    public void Lone_player_can_play_an_apple_contest_with_residents()
    {
        using var park = new TestPark(residents: 9);
        var anna = JoinInWoods(park, "anna");
        park.RunUntil(() => anna.Do(() => DataManager.Instance.activityState) == ActivityState.Ready);
        // A message and an invitation must be visible at the same time.
        park.RunUntil(
            () => FindComponent<UIMsgBox>(anna) is not null && FindComponent<AppleContestInviteeItemController>(anna) is not null);
        // The message is closed before the invitation is accepted. Both were found open at the
        // same time above.
        anna.Press("好的");
        anna.Press("加入");
        park.RunUntil(() => GetPhase(anna) == ActivityState.Start);
        // The countdown in Start takes less than 11 seconds, so the game must be running
        // afterwards. Other tests rely on the same wait.
        park.Run(11);
        Assert.Equal(ActivityState.Gaming, GetPhase(anna));

        DeliverAppleOrWorm(park, anna);
        // The tree may have given Anna either an apple or a worm, so the test accepts a delivery
        // of either kind.
        park.RunUntil(() => GetOwnScore(anna)!.AppleNum + GetOwnScore(anna)!.BugNum > 0);
        // Anna has made just one delivery, so a score above 3 for each team shows that the
        // residents collect apples on their own.
        park.Wait(110);
        Assert.All(GetTeams(anna), team => Assert.True(team.AppleNum > 3, $"{team}"));
        park.RunUntil(() => GetPhase(anna) == ActivityState.Result);
        park.RunUntil(() => anna.Window is AppleContestDetailController);
        // Turning the camera must not close the window with the result.
        park.Run(0.5);
        // Drags 100 units to the left from a point near the right edge, at 90% of the width and
        // 60% of the height.
        var edge = anna.World.Surface.Size * new Vector2(0.9f, 0.6f);
        anna.Hand.Drag(edge, edge - new Vector2(100, 0));
        park.Run(1);
        Assert.IsType<AppleContestDetailController>(anna.Window);
        // Players must lose the apples and worms that they haven't delivered in time.
        Assert.All(
            anna.Do(() => GameManager.Instance.OtherPlayers.Values),
            other => Assert.Equal(0, other.playerData.appleNum + other.playerData.bugNum));
        // Winner and loser are compared with "at least", because two teams can finish with the
        // same number of apples.
        var (first, last) = anna.Do(() => (DataManager.Instance.gameResultData!.WinnerId, DataManager.Instance.gameResultData.DefeatId));
        Assert.True(GetTeams(anna).Single(team => team.Id == first).AppleNum >= GetTeams(anna).Single(team => team.Id == last).AppleNum);

        park.Run(13);
        Assert.Equal(ActivityState.Show, GetPhase(anna));
        // Which team loses isn't fixed, so the test covers both outcomes: a loser is in prison and
        // can move, while anyone else is frozen outside it.
        var hasLost = anna.Do(() => DataManager.Instance.selfTeamID) == last;
        Assert.Equal(hasLost, anna.Do(() => ActivityManager.Instance.SelfInPrison()));
        Assert.Equal(!hasLost, anna.Self!.IsFrozen);
        // The ids are copied now, while the teams of this contest are known. The check after the
        // wait then concerns the same players.
        var losers = GetTeams(anna).Single(team => team.Id == last).Players.Select(mate => mate.PlayerId).ToList();
        park.Wait(14);
        Assert.All(losers, uid =>
            Assert.True(anna.Do(() => ActivityManager.Instance.InPrison(GameManager.Instance.GetPlayer(uid)!.Transform.Position))));
        // By now 52 seconds have passed since the result was checked (13 + 14 + 25), and the
        // punishment must be over: Anna is neither frozen nor in prison, whichever team lost.
        park.Wait(25);
        Assert.False(anna.Self!.IsFrozen);
        Assert.False(anna.Do(() => ActivityManager.Instance.SelfInPrison()));
    }

    [Fact]
    public void Players_see_everyones_apples_but_only_their_own_worms()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null);
        // Both players get the same numbers, 3 apples and 2 worms, on Anna's client. Her own tip
        // must show x3 and x2, but the tip of Ben, as she sees him, only x3.
        foreach (var (player, expectedTexts) in new (Player, string[])[] { (anna.Self!, ["x3", "x2"]), (anna.See(ben)!, ["x3"]) })
        {
            (player.playerData.appleNum, player.playerData.bugNum) = (3, 2);
            park.Run(0.1);
            var tip = player.playerTip!;
            Assert.Equal(
                expectedTexts, new[] { tip.textApple, tip.textWorm }.Where(text => text.Object.IsActiveInTree).Select(text => text.Value));
        }
    }

    [Fact]
    public void Player_who_asks_to_host_controls_the_contest_until_they_resign()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben"));
        park.RunUntil(() => GetPhase(ben) == ActivityState.Ready);
        // The contest was opened without either of them, so both still have no role. This makes
        // the change caused by MakeContestHost visible.
        Assert.All([anna, ben], player => Assert.Equal(ActivityRole.None, player.Do(() => DataManager.Instance.activityRole)));
        park.MakeContestHost(anna);
        Assert.Equal(ActivityRole.None, ben.Do(() => DataManager.Instance.activityRole));
        // The new contest host is told that the previous contest is over, and how to stop hosting.
        foreach (var message in (string[])["主持人已结束当前活动", "我不想主持"])
        {
            park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value.Contains(message, StringComparison.Ordinal)));
            anna.Press("好的");
        }
        // Ben isn't the contest host, so his request to open a ghost chase must have no effect.
        ben.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.GhostChase));
        park.Run(1);
        Assert.NotEqual(ActivityState.Ready, GetPhase(ben));

        anna.Press(anna.Do(() => OpenWindow<ActivityUIPanel>(UIDef.UIActiviyPrefab)).OnClickGhost);
        park.RunUntil(() => GetPhase(ben) == ActivityState.Ready);
        // A contest host can't simply travel away from an open contest. The window has to answer
        // with this message and its hint to end the contest first.
        anna.Press(anna.Do(() => OpenWindow<TransferSceneController>(UIDef.UITransferScene)).OnClickPark);
        Assert.Contains(anna.World.FindAll<Text>(), text => text.Value == "活动中，请稍后再离开。\n想现在走，先点“结束”。");
        anna.Press("好的");
        // The server must refuse to start the contest without enough players.
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.GhostChase));
        // Adding a third team and removing it again also proves that the server has handled
        // requests sent after the refused start. The phase is checked only then, so Ready can't be
        // a matter of checking too early.
        anna.Do(() => GameService.Instance.NewTeam());
        park.RunUntil(() => ben.Do(() => DataManager.Instance.teamData.Count) == 3);
        anna.Do(() => GameService.Instance.DismissTeam(3));
        park.RunUntil(() => ben.Do(() => DataManager.Instance.teamData.Count) == 2);
        Assert.Equal(ActivityState.Ready, GetPhase(anna));
        ben.Do(() => GameService.Instance.TeamJoin(2));
        park.RunUntil(() => ben.Do(() => DataManager.Instance.activityRole) == ActivityRole.Player);
        ben.Do(() => GameService.Instance.TeamUpdate(2, "夜猫子"));
        park.RunUntil(() => anna.Do(() => DataManager.Instance.GetTeamData(2)?.Name) == "夜猫子");
        // Ben is the only player in a team, so residents have to fill both teams to the three
        // members that a start needs.
        park.RunUntil(() => anna.Do(() => DataManager.Instance.teamData.Values.All(team => team.Players.Count >= 3)));

        anna.Press(anna.Do(() => OpenWindow<AppleContestTeamsInfoController>(UIDef.UIAppleContestTeamsInfo)).OnClickStart);
        park.RunUntil(() => GetPhase(ben) == ActivityState.Start);
        // The game must show the rules to every player, because the contest host may not know them.
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value.Contains("被鬼抓到就会变成鬼", StringComparison.Ordinal)));
        // The rules must appear during the countdown, before anyone can be caught.
        Assert.Equal(ActivityState.Start, GetPhase(ben));
        // A player who arrives during a game must be told that they can join the next one.
        var carl = JoinInWoods(park, "carl");
        park.RunUntil(() => carl.World.FindAll<Text>().Any(text => text.Value == "鬼抓人正在进行，下一轮就能加入啦"));
        Assert.Equal(ActivityState.Gaming, GetPhase(carl));
        // When the contest host resigns, a resident must promise to host the next game.
        SendMessage(anna, "我不想主持");
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value.Contains("接下来我来主持", StringComparison.Ordinal)));
        // The resident's promise concerns the next game. The current one has to go on, so both
        // friends must still be in the ghost scene after the host has resigned.
        park.Run(1);
        Assert.All([anna, ben], player => Assert.True(player.Do(() => ActivityManager.Instance.SelfInGhostScene())));
        // The players must look towards the contest host in the centre of the area.
        Assert.True(ben.Do(() => ben.World.Visuals.MainCamera!.IsPointInFront(anna.Self!.Transform.Position)));
        // Enum.GetValues returns the kinds in ascending order, and [1..] leaves out the lowest.
        // Ben must have been given one of the others.
        Assert.Contains(GetOwnScore(ben)!.GhostData.Kind, Enum.GetValues<DefProto.TeamMateGhostData.Types.Kind>()[1..]);

        Assert.True(ben.Do(() => GameManager.Instance.mainUI!.canvasInput.m_GrabObj!.IsActive));
        // A player who reconnects must still carry their team's flag.
        ben.Do(() => GameService.Instance.TearDown());
        // Waits until Ben's old character is gone from Anna's client, so that the flag found below
        // belongs to the new one.
        park.RunUntil(() => anna.See(ben) is null);
        ben = park.Join("ben");
        park.RunUntil(() => anna.See(ben)?.avatarFlagContainer is { Children.Count: > 0 });
        // Anna isn't playing, so she must reappear in the centre of the woods.
        anna.Do(() => GameService.Instance.TearDown());
        park.Run(1);
        anna = park.Join("anna");
        park.Run(1);
        // The centre is the origin, so the length of the position is the distance from it.
        Assert.InRange(anna.Self!.Transform.Position.Length(), 0, 20);

        // The game must end when all players in one team have been caught.
        for (var i = 0; i < 150 && GetPhase(ben) == ActivityState.Gaming; i++) park.Run(1);
        var (winner, loser) = ben.Do(() => (
            DataManager.Instance.GetTeamData(DataManager.Instance.gameResultData!.WinnerId)!,
            DataManager.Instance.GetTeamData(DataManager.Instance.gameResultData.DefeatId)!));
        Assert.Equal(0, loser.GhostData.HumanCnt);
        Assert.True(winner.GhostData.Points >= loser.GhostData.Points, $"{winner.GhostData} has won over {loser.GhostData}");
        // Each team begins with one ghost, so captures equal members minus that ghost minus the
        // remaining humans. A team of 5 with 1 human left has had 5 - 1 - 1 = 3 captures. Both
        // sums run over all teams.
        Assert.Equal(
            ben.Do(() => DataManager.Instance.teamData.Values.Sum(team => team.GhostData.Captures)),
            ben.Do(() => DataManager.Instance.teamData.Values.Sum(team => team.Players.Count - 1 - team.GhostData.HumanCnt)));
    }

    [Theory]
    [InlineData(ActivityState.Ready)]
    [InlineData(ActivityState.Start)]
    [InlineData(ActivityState.Gaming)]
    [InlineData(ActivityState.Result)]
    [InlineData(ActivityState.Show)]
    public void Contest_continues_when_the_contest_host_leaves(ActivityState phase)
    {
        // The host leaves in a different phase in each case. What must hold is that Ben and Carl
        // keep their teams, the contest reaches the next Ready phase, and nobody stays frozen or
        // in prison.
        using var park = new TestPark(residents: 9);
        var (anna, ben, carl) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben"), JoinInWoods(park, "carl"));
        park.MakeContestHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.ShiningLight));
        park.RunUntil(() => GetPhase(ben) == ActivityState.Ready);
        ben.Do(() => GameService.Instance.TeamJoin(1));
        carl.Do(() => GameService.Instance.TeamJoin(2));
        park.RunUntil(() => AreTeamsComplete(GetTeams(anna)));
        // In the Ready case the contest host leaves before starting anything, so somebody else has
        // to start the game. In the other cases Anna starts it and stays until the phase in
        // question.
        if (phase != ActivityState.Ready) anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.ShiningLight));
        for (var i = 0; i < 400 && GetPhase(ben) != phase; i++) park.Run(0.5);

        park.CloseClient(anna);
        // Matters only when the contest hasn't started: it allows up to 60 seconds for a start
        // without the host. In a later phase the loop ends at once.
        for (var i = 0; i < 120 && GetPhase(ben) == ActivityState.Ready; i++) park.Run(0.5);
        park.Run(11);
        Assert.Equal((1, 2), (ben.Do(() => DataManager.Instance.selfTeamID), carl.Do(() => DataManager.Instance.selfTeamID)));
        // Waits up to 200 seconds for the next Ready phase, by which time the effects of the game
        // and its punishment must be gone.
        for (var i = 0; i < 400 && GetPhase(ben) != ActivityState.Ready; i++) park.Run(0.5);
        park.Run(1);
        foreach (var player in (ParkPlayer[])[ben, carl])
        {
            Assert.False(player.Self!.IsFrozen);
            Assert.False(player.Do(() => ActivityManager.Instance.SelfInPrison()));
        }
    }

    /// <summary>
    /// Here the host leaves during the Ready phase that follows a game, not the first one. Ben's
    /// team was kept for another round, and must be disbanded once the host is gone.
    /// </summary>
    [Fact]
    public void Teams_are_disbanded_when_the_contest_host_leaves_after_a_game()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben"));
        park.MakeContestHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.ShiningLight));
        park.RunUntil(() => GetPhase(ben) == ActivityState.Ready);
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.RunUntil(() => AreTeamsComplete(GetTeams(anna)));
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.ShiningLight));
        for (var i = 0; i < 200 && GetPhase(ben) != ActivityState.Show; i++) park.Wait(1);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.ShiningLight));
        park.RunUntil(() => GetPhase(ben) == ActivityState.Ready);

        park.CloseClient(anna);
        park.Wait(20);
        // 0 is the value for a player without a team; the teams themselves are numbered from 1.
        Assert.Equal(0, ben.Do(() => DataManager.Instance.selfTeamID));
    }

    [Fact]
    public void Losers_are_released_from_prison_when_they_entertain_the_other_players()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben"));
        // Nobody hosts in this test. The message asks the residents for the star contest, which
        // then has to open for both clients.
        SendMessage(ben, "玩明星闪耀吧");
        park.RunUntil(() => GetPhase(ben) == ActivityState.Ready && GetPhase(anna) == ActivityState.Ready);
        // The friends join opposite teams, so that one of them wins and the other is punished.
        anna.Do(() => GameService.Instance.TeamJoin(1));
        ben.Do(() => GameService.Instance.TeamJoin(2));
        for (var i = 0; i < 90 && GetPhase(ben) != ActivityState.Gaming; i++) park.Wait(1);
        // Puts Anna back into a circle of stars every 0.1 seconds until the game ends, because the
        // circles move. This earns her team the win that the checks below depend on.
        for (var i = 0; i < 1000 && GetPhase(ben) == ActivityState.Gaming; i++)
        {
            // The circle of stars may already be gone if the game has just ended.
            anna.Do(() => anna.Self!.ForceSetPosition(anna.World.FindFirst<LightCircle>()?.Transform.Position ?? default));
            park.Wait(0.1);
        }
        park.RunUntil(() => anna.Window is ContestDetailController && ben.Window is ContestDetailController);
        // The pairs compare both clients in one step: Anna must not see the sign of defeat, and
        // Ben must.
        Assert.Equal((false, true), (IsDefeatShown(anna), IsDefeatShown(ben)));
        Assert.Contains($"恭喜队伍[{anna.Do(() => DataManager.Instance.GetSelfTeamData()!.Name)}]明星闪耀比赛第一名。", ben.ReadTexts());
        for (var i = 0; i < 30 && GetPhase(ben) != ActivityState.Show; i++) park.Wait(0.5);
        park.Run(0.5);
        Assert.Equal((false, true), (IsReleaseHintShown(anna), IsReleaseHintShown(ben)));

        // Only the losers' own messages count towards their release.
        SendMessage(anna, "加油");
        // Anna is among the winners, so her message must leave the count at 0.
        park.Run(0.5);
        Assert.Equal(0, CountVotes());
        // Four messages from Ben count as one vote, since votes are counted per player and not per
        // message.
        for (var i = 0; i < 4; i++) SendMessage(ben, "我错了");
        park.Run(0.5);
        Assert.Equal(1, CountVotes());
        // Emojis from the same loser add nothing that could end the punishment either. It has to
        // last until the vote of the other players no longer stands in the way.
        for (var i = 0; i < 3; i++)
        {
            park.Run(2);
            ben.Do(() => GameService.Instance.SendEmoji(1));
        }
        park.Run(0.5);
        Assert.Equal(ActivityState.Show, GetPhase(ben));
        // The punishment must end when the only player who hasn't voted leaves.
        park.CloseClient(anna);
        park.Run(1);
        Assert.NotEqual(ActivityState.Show, GetPhase(ben));

        // The cast fails unless the result window is on top, so call this only after waiting for
        // that window.
        static bool IsDefeatShown(ParkPlayer player) => ((ContestDetailController)player.Window!).textDefeat.Object.IsActiveInTree;

        static bool IsReleaseHintShown(ParkPlayer player) => player.World.FindFirst<ActivityBaseUI>()!.wayOut.IsActiveInTree;

        // Reads the number of votes from Ben's client. The data must have arrived, which the test
        // ensures by calling this only during the punishment.
        int CountVotes() => ben.Do(() => DataManager.Instance.gameShowData!.Cur);
    }

    [Fact]
    public void Countdown_text_matches_the_phase_of_the_contest()
    {
        using var park = new TestPark(residents: 9);
        var anna = JoinInWoods(park, "anna");
        for (var i = 0; i < 400 && GetPhase(anna) != ActivityState.Ready; i++) park.Wait(0.5);
        anna.Do(() => GameService.Instance.TeamJoin(1));
        for (var i = 0; i < 400 && GetPhase(anna) != ActivityState.Gaming; i++) park.Wait(0.5);
        park.Run(0.5);
        // Changes the phase on Anna's client alone, while the server is still running the game.
        // The text for the new phase must appear after a single step, without waiting for a real
        // result.
        anna.Do(() => DataManager.Instance.activityState = ActivityState.Result);
        park.Run();
        Assert.Contains(anna.World.FindAll<Text>(), text => text.Value.Contains("惩罚，即将进入全局语音", StringComparison.Ordinal));
    }

    /// <summary>A player leaves during the countdown, and is replaced only if a resident is available.</summary>
    [Theory]
    [InlineData(9, ActivityState.Gaming)]
    [InlineData(4, ActivityState.Ready)]
    public void Game_does_not_start_while_a_team_is_too_small(int residents, ActivityState expectedPhase)
    {
        using var park = new TestPark(residents);
        // Without network delay, the contest host can start the game before more residents join.
        var (anna, ben, carl) = (
            JoinInWoods(park, "anna", delay: 0), JoinInWoods(park, "ben", delay: 0), JoinInWoods(park, "carl", delay: 0));
        // Anna hosts and joins no team, so only Ben, Carl and the residents fill the two teams.
        park.MakeContestHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.AppleContest));
        park.RunUntil(() => GetPhase(ben) == ActivityState.Ready);
        ben.Do(() => GameService.Instance.TeamJoin(1));
        carl.Do(() => GameService.Instance.TeamJoin(2));
        park.RunUntil(() => AreTeamsComplete(GetTeams(anna)));
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.AppleContest));
        park.RunUntil(() => GetPhase(carl) == ActivityState.Start);
        // Three is the smallest size for a start, so the team falls below it as soon as Ben
        // leaves.
        Assert.Equal(3, GetTeams(carl)[0].Players.Count);
        ben.Do(() => GameService.Instance.TearDown());
        park.Run(11);
        // Two teams of three need four residents beside Ben and Carl. With 9 residents, one is
        // free to replace Ben and the game starts. With 4, all are already in a team, so the
        // contest falls back to Ready. In both cases Carl stays in team 2 and both teams remain.
        Assert.Equal((expectedPhase, 2, 2), (GetPhase(carl), carl.Do(() => DataManager.Instance.selfTeamID), GetTeams(carl).Count));
    }

    /// <param name="hasAskedToHost">Whether a player has become the contest host.</param>
    /// <param name="resigns">Whether this player resigns instead of doing nothing.</param>
    [Theory]
    [InlineData(false, false)]
    [InlineData(true, true)]
    [InlineData(true, false)]
    public void Resident_hosts_the_contest_when_no_player_wants_to(bool hasAskedToHost, bool resigns)
    {
        // A resident must open the contest in three situations: nobody has asked to host, the host
        // has resigned in the chat, or the host has done nothing for 90 seconds.
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben"));
        if (hasAskedToHost)
        {
            park.MakeContestHost(anna);
            if (resigns) SendMessage(anna, "我不想主持");
            else park.Wait(90);
        }
        park.RunUntil(() => GetPhase(ben) == ActivityState.Ready);
        anna.Do(() => GameService.Instance.TeamJoin(1));
        // Anna alone has a team. If the players in the woods were not waited for, 12 seconds would
        // be enough for a resident to start the contest.
        park.Wait(12);
        // The contest must not start yet, because one player hasn't joined a team.
        Assert.Equal(ActivityState.Ready, GetPhase(ben));
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.RunUntil(() => GetPhase(ben) == ActivityState.Start);
        // Anna has to be an ordinary player again, even in the cases where she was the contest
        // host before.
        Assert.All([anna, ben], player => Assert.Equal(ActivityRole.Player, player.Do(() => DataManager.Instance.activityRole)));
        // Anna must no longer be told that she is the contest host.
        Assert.DoesNotContain(anna.World.FindAll<Text>(), text => text.Value.Contains("现在由你来主持", StringComparison.Ordinal));
    }

    /// <summary>The resident must change the contest even if another player has just arrived.</summary>
    [Theory]
    [InlineData("换个玩法", ActivityType.GhostChase)]
    [InlineData("能换一个游戏吗？", ActivityType.GhostChase)]
    [InlineData("玩明星闪耀吧", ActivityType.ShiningLight)]
    [InlineData("等我换一个发型", ActivityType.AppleContest)]
    public void Resident_opens_the_contest_that_a_player_asks_for(string message, ActivityType expectedContest)
    {
        // The first three messages ask for another game, in general or by name. The last one also
        // contains 换一个 but is about a hairstyle, so the apple contest that is already open must
        // stay. Anna waits in the park at first, and later plays the player who has just arrived.
        using var park = new TestPark(residents: 9);
        var anna = park.Join("anna");
        var ben = JoinInWoods(park, "ben");
        park.RunUntil(() => GetPhase(ben) == ActivityState.Ready);
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.RunUntil(() => GetPhase(anna) == ActivityState.Ready);
        SendMessage(ben, message);
        // Leaves the residents time to close one contest and open another. The phase is compared
        // too, since the new contest must be open and waiting, not merely chosen.
        park.Wait(25);
        Assert.Equal(
            (ActivityState.Ready, expectedContest), (GetPhase(anna), anna.Do(() => ActivityManager.Instance.GetCurrentActivityType())));
    }

    /// <summary>The third friend may arrive later, when the teams are nearly full.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(25)]
    public void Residents_invite_three_friends_to_the_same_team(float secondsUntilThirdFriend)
    {
        using var park = new TestPark(residents: 9);
        park.Join("cleo");
        // Two friends are in the woods at once, and Dora follows after the given time. Cleo has
        // joined the park but isn't taken to the woods, and isn't one of the friends.
        ParkPlayer[] friends = [JoinInWoods(park, "anna"), JoinInWoods(park, "ben")];
        park.Wait(secondsUntilThirdFriend);
        friends = [.. friends, JoinInWoods(park, "dora")];
        foreach (var friend in friends)
        {
            // Each friend accepts the invitation that they were sent, without choosing a team.
            // That all three end up together is therefore due to the residents.
            park.RunUntil(() => FindComponent<AppleContestInviteeItemController>(friend) is not null);
            friend.Do(FindComponent<AppleContestInviteeItemController>(friend)!.OnClickJoin);
        }
        // Waits until all three have a team number above 0. Three zeros would also be a single
        // distinct value and would satisfy the next check.
        park.RunUntil(() => friends.All(friend => friend.Do(() => DataManager.Instance.selfTeamID) > 0));
        Assert.Single(friends.Select(friend => friend.Do(() => DataManager.Instance.selfTeamID)).Distinct());
        // The other team must grow to the same size, so that the contest is fair.
        park.RunUntil(() => GetTeams(friends[0]).TrueForAll(team => team.Players.Count >= 5));
    }

    /// <summary>The teams are already complete when the contest host resigns.</summary>
    [Fact]
    public void Contest_host_who_resigns_is_invited_to_their_friends_team()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben, carl) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben"), JoinInWoods(park, "carl"));
        park.MakeContestHost(anna);
        // Players must be invited to a team again for each new contest.
        foreach (var kind in (ActivityType[])[ActivityType.GhostChase, ActivityType.AppleContest])
        {
            // Closes any open contest and waits until Ben's client knows it, so that each round
            // begins without a contest. The second round shows that an invitation to the first
            // contest doesn't count for the next.
            anna.Do(() => GameService.Instance.GameControl(ActivityState.None, ActivityType.Default));
            park.RunUntil(() => GetPhase(ben) == ActivityState.None);
            anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, kind));
            park.RunUntil(() => FindComponent<AppleContestInviteeController>(ben) is not null);
        }
        foreach (var friend in (ParkPlayer[])[ben, carl]) friend.Do(() => GameService.Instance.TeamJoin(1));
        // Gives the residents time to fill the teams before Anna resigns, so that a place beside
        // her friends is no longer a matter of course.
        park.Wait(30);
        SendMessage(anna, "我不想主持");
        park.RunUntil(() => FindComponent<AppleContestInviteeItemController>(anna) is not null);
        // The invitation has to reach Anna while the contest is still open for joining.
        Assert.Equal(ActivityState.Ready, GetPhase(anna));
        anna.Do(FindComponent<AppleContestInviteeItemController>(anna)!.OnClickJoin);
        // Team 1 is the team of both friends. An invitation to team 2 would leave this wait
        // unfulfilled.
        park.RunUntil(() => anna.Do(() => DataManager.Instance.selfTeamID) == 1);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Player_who_returns_to_the_woods_is_invited_to_a_team_again(bool wasInLobby)
    {
        // Ben leaves the woods in one of two ways, either for the lobby of another game or for the
        // park scene. Both must remove the invitation and bring it back on his return.
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben"));
        park.MakeContestHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.GhostChase));
        park.RunUntil(() => FindComponent<AppleContestInviteeController>(ben) is not null);
        ben.Do(() =>
        {
            if (wasInLobby) SubGameNavigation.GoToLobby(SubGameType.Gobang);
            else GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null);
        });
        park.Wait(15);
        // The invitation must be gone while he is away. Without this check, the last wait could be
        // met by the old window.
        Assert.Null(FindComponent<AppleContestInviteeController>(ben));
        ben.Do(() =>
        {
            if (wasInLobby) SubGameNavigation.ReturnToPark();
            else GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null);
        });
        park.RunUntil(() => FindComponent<AppleContestInviteeController>(ben) is not null);
    }

    [Fact]
    public void Friends_who_join_the_same_team_share_its_voice_room()
    {
        // The two friends have a slow connection, so their requests to join and the change of
        // voice room overlap more than they would with the default delay.
        using var park = new TestPark();
        var host = JoinInWoods(park, "cleo");
        var (anna, ben) = (JoinInWoods(park, "anna", delay: 0.2), JoinInWoods(park, "ben", delay: 0.2));
        park.MakeContestHost(host);
        // Moves the host 30 units away, out of the friends' voice channel. The list below must
        // then hold exactly the two friends.
        host.Do(() => host.Self!.ForceSetPosition(new Vector3(30, 0, 0)));
        host.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.AppleContest));
        park.Run(12);
        // Order sorts the ids upwards, so the comparison doesn't depend on who entered the channel
        // first. It expects Anna, who joined before Ben, to have the smaller id.
        Assert.Equal([anna.Uid, ben.Uid], anna.Do(() => GuestVoiceManager.Instance.currentMainChannel!.player_uids.Order()));
        anna.Do(() => GameService.Instance.TeamJoin(1));
        ben.Do(() => GameService.Instance.TeamJoin(1));
        // After four seconds both must be in a room of the team kind, instead of the channel for
        // players who stand near each other.
        park.Run(4);
        Assert.All([anna, ben], player =>
            Assert.Equal(VoiceRoomManager.VoiceRoomType.TeamRoom, player.Do(() => VoiceRoomManager.Instance.MainRoomType)));
    }

    [Fact]
    public void Friends_can_still_talk_to_each_other_when_the_next_contest_opens()
    {
        using var park = new TestPark();
        var (host, anna, ben) = (JoinInWoods(park, "cleo"), JoinInWoods(park, "anna"), JoinInWoods(park, "ben"));
        park.MakeContestHost(host);
        host.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.AppleContest));
        park.RunUntil(() => GetPhase(ben) == ActivityState.Ready);
        foreach (var player in (ParkPlayer[])[anna, ben]) player.Do(() => GameService.Instance.TeamJoin(1));
        // The pattern names Anna's room only if it isn't null. Ben must share it and the host must
        // not, which proves that the team was separated before the contest closes.
        park.RunUntil(() => GetVoiceRoomId(anna) is { } team && GetVoiceRoomId(ben) == team && GetVoiceRoomId(host) != team);
        host.Do(() => GameService.Instance.GameControl(ActivityState.None, ActivityType.Default));
        park.RunUntil(AreTogether);
        host.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.GhostChase));
        park.RunUntil(() => GetPhase(anna) == ActivityState.Ready && GetPhase(ben) == ActivityState.Ready);
        park.Run(0.5);
        // Opening the next contest must not split the three again, since nobody has joined one of
        // its teams yet.
        Assert.True(AreTogether());

        // The host's room must not be null. Otherwise three players without a room would count as
        // being together.
        bool AreTogether() => GetVoiceRoomId(host) is { } room && GetVoiceRoomId(anna) == room && GetVoiceRoomId(ben) == room;
    }

    [Fact]
    public void Player_who_arrives_late_has_time_to_join_a_team()
    {
        using var park = new TestPark(residents: 9);
        var anna = JoinInWoods(park, "anna");
        park.RunUntil(() => GetPhase(anna) == ActivityState.Ready);
        // Most of the usual waiting time is used up before Ben arrives. The contest must then
        // still be open 12 seconds after Anna has joined, because Ben has no team, and start once
        // he has one.
        park.Run(15);
        var ben = JoinInWoods(park, "ben");
        anna.Do(() => GameService.Instance.TeamJoin(1));
        park.Run(12);
        Assert.Equal(ActivityState.Ready, GetPhase(ben));
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.RunUntil(() => GetPhase(ben) == ActivityState.Start);
    }

    [Fact]
    public void Invitation_list_for_a_team_shows_players_before_residents()
    {
        using var park = new TestPark(residents: 9);
        // Cleo is a player too, but she isn't in the woods. The first row must be Ben, who is
        // there and has no team.
        park.Join("cleo");
        var anna = JoinInWoods(park, "anna");
        park.RunUntil(() => GetPhase(anna) == ActivityState.Ready);
        JoinInWoods(park, "ben");
        anna.Do(() => GameService.Instance.TeamJoin(1));
        // The team must be known on Anna's client before she opens the window and invites someone
        // to it.
        park.RunUntil(() => anna.Do(() => DataManager.Instance.activityRole) == ActivityRole.Player);
        anna.Press(anna.Do(() => OpenWindow<AppleContestTeamsInfoController>(UIDef.UIAppleContestTeamsInfo)).OnClickInvitePlayer);
        park.RunUntil(() => FindComponent<AppleContestInvitedPlayerController>(anna) is not null);
        // Only the first row matters: with nine residents in the park, Ben must come before any of
        // them.
        Assert.Equal(
            "ben",
            FindComponent<AppleContestInvitedPlayerController>(anna)!.list.Rows[0]
                .Get<AppleContestInvitedPlayerItemController>()!.textName.Value);
    }

    [Fact]
    public void Player_who_has_just_joined_a_team_is_not_reminded_to_join_one()
    {
        using var park = new TestPark(residents: 9);
        park.Join("cleo");
        var (anna, ben) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben"));
        park.RunUntil(() => GetPhase(ben) == ActivityState.Ready && FindComponent<UIMsgBox>(ben) is not null);
        // Closes the first message, so that a box found at the end of the test must be a new one.
        ben.Press("好的");
        ben.Do(() => OpenWindow<AppleContestTeamsInfoController>(UIDef.UIAppleContestTeamsInfo));
        anna.Do(() => GameService.Instance.TeamJoin(1));
        // The contest starts with Anna in a team and Ben still without one, while his window with
        // the teams is open. He joins only during the countdown, which is the moment this test is
        // about.
        for (var i = 0; i < 30 && GetPhase(ben) == ActivityState.Ready; i++) park.Run(1);
        Assert.Equal(ActivityState.Start, GetPhase(ben));
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.RunUntil(() => ben.Do(() => DataManager.Instance.activityRole) == ActivityRole.Player);
        park.Run(0.1);
        Assert.Contains(ben.World.FindAll<Text>(), text => text.Value.EndsWith("秒后开始游戏", StringComparison.Ordinal));
        // Closes the window with the teams. If the client still believed that Ben had no team, its
        // reminder would have two seconds to appear.
        ben.Do(() => UIManager.Instance.ClearPopUpWindows());
        park.Run(2);
        Assert.Null(FindComponent<UIMsgBox>(ben));
    }

    [Fact]
    public void Residents_invite_two_friends_to_the_same_team()
    {
        using var park = new TestPark(residents: 9, seed: 9);
        park.Join("cleo");
        ParkPlayer[] friends = [JoinInWoods(park, "anna"), JoinInWoods(park, "ben")];
        // Lets both friends act like real players for up to 120 rounds: close any message, then
        // accept any invitation. The loop ends early once both have a team.
        for (var i = 0; i < 120 && friends.Any(player => GetTeamId(player) == 0); i++)
        {
            foreach (var player in friends)
            {
                if (FindComponent<UIMsgBox>(player) is not null) player.Press("好的");
                if (FindComponent<AppleContestInviteeItemController>(player) is not null) player.Press("加入");
            }
            park.Wait(1);
        }
        // Checked first, because two friends without a team would also have equal numbers, both 0.
        Assert.NotEqual(0, GetTeamId(friends[0]));
        Assert.Equal(GetTeamId(friends[0]), GetTeamId(friends[1]));

        static int GetTeamId(ParkPlayer player) => (int)player.Do(() => DataManager.Instance.selfTeamID);
    }

    [Fact]
    public void Player_earns_a_point_for_each_second_in_a_circle_of_stars()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben", delay: 0.02));
        park.MakeContestHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.ShiningLight));
        park.RunUntil(() => GetPhase(ben) == ActivityState.Ready);
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.Run(8);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.ShiningLight));
        park.RunUntil(() => GetPhase(ben) == ActivityState.Start);
        // After a lost connection, the player must see the moving circles in the right place.
        park.Run(8);
        // The connection is lost for 6 seconds and 9 seconds pass, so Ben is connected again when
        // the three circles are counted.
        ben.Connection!.Interrupt(6);
        park.Run(9);
        Assert.Equal(3, ben.World.FindAll<LightCircle>().Count);
        // Follows the first circle for 60 steps of 0.1 seconds, 6 seconds in all. At one point per
        // second the score must lie between 4 and 6, which leaves room for a second that was only
        // partly spent inside.
        for (var i = 0; i < 60; i++)
        {
            ben.Do(() => ben.Self!.ForceSetPosition(ben.World.FindAll<LightCircle>()[0].Transform.Position));
            park.Run(0.1);
        }
        Assert.InRange(GetOwnScore(ben)!.StarLightData.Points, 4, 6);
        var before = GetOwnScore(ben)!.StarLightData.Points;
        // Ben stands 60 units from the centre, and his client claims a point for that place. The
        // half second lets his new position and any last point from the circle settle, yet the old
        // score is read before the move.
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, 60)));
        park.Run(0.5);
        ben.Do(() => GameService.Instance.StarLightAddScore(1, new Vector3(0, 0, 60)));
        park.Run(1);
        // The claim must leave the score as it was, so points can't be earned merely by asking the
        // server for them.
        Assert.Equal(before, GetOwnScore(ben)!.StarLightData.Points);
    }

    [Fact]
    public void Player_who_leaves_the_woods_during_a_game_can_return_and_play_on()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben"));
        park.MakeContestHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.AppleContest));
        park.RunUntil(() => GetPhase(ben) == ActivityState.Ready);
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.Run(8);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.AppleContest));
        park.Run(11);

        TravelTo(SceneType.ParkScene);
        // Away from the woods, Ben's client must forget the phase and his role. That the values
        // are right on his return then shows that they came from the server.
        Assert.Equal(
            (ActivityState.Unknown, ActivityRole.None),
            ben.Do(() => (DataManager.Instance.activityState, DataManager.Instance.activityRole)));
        TravelTo(SceneType.MainScene);
        Assert.Equal(
            (ActivityState.Gaming, ActivityRole.Player),
            ben.Do(() => (DataManager.Instance.activityState, DataManager.Instance.activityRole)));

        // Waits for both the character and the scene, then one second more, so that the contest's
        // state can reach the client after arrival.
        void TravelTo(SceneType scene)
        {
            ben.Do(() => GameManager.Instance.SwitchScene(scene, 0, null));
            park.RunUntil(() => ben.Self is not null && ben.Do(() => SceneMan.Instance.GetCurrentSceneType()) == scene);
            park.Run(1);
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Player_who_leaves_a_ghost_chase_does_not_count_as_a_survivor(bool travelsToPark)
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben"));
        park.MakeContestHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.GhostChase));
        park.RunUntil(() => GetPhase(ben) == ActivityState.Ready);
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.RunUntil(() => AreTeamsComplete(GetTeams(anna)));
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.GhostChase));
        park.Run(11);
        // The id is stored because Ben's client may be shut down below, while his place in the
        // team is still looked up through Anna.
        var uid = ben.Uid;
        Assert.False(IsGhost());
        // Leaving for another scene and losing the client altogether must have the same result.
        if (travelsToPark) ben.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        else ben.Do(() => GameService.Instance.TearDown());
        // Ghosts can't catch a player who has left, so the player must become a ghost automatically.
        for (var i = 0; i < 13 && !IsGhost(); i++) park.Run(1);
        Assert.True(IsGhost());

        // Reads Anna's copy of the teams. Single also requires that Ben is still listed in exactly
        // one place after he has left.
        bool IsGhost() => GetTeams(anna).SelectMany(team => team.Players)
            .Single(mate => mate.PlayerId == uid).GhostData.Kind == DefProto.TeamMateGhostData.Types.Kind.Ghost;
    }

    [Fact]
    public void Players_who_are_moved_to_the_same_place_do_not_overlap()
    {
        using var park = new TestPark();
        var (anna, ben) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben"));
        park.Run(1);
        var prison = anna.Do(() => ActivityManager.Instance.prisonPosition);
        // Both clients run the same action for their own player. The prison is tested with
        // StandAmongOthers, and the return home with the origin as its destination.
        MoveBoth(prison, () => GameManager.Instance.selfPlayer!.StandAmongOthers(prison));
        MoveBoth(Vector3.Zero, () => GameManager.Instance.SelfGetHomeImmediately());

        void MoveBoth(Vector3 destination, Action moveSelf)
        {
            anna.Do(moveSelf);
            ben.Do(moveSelf);
            park.Run(1);
            // The two must stand at least 0.8 units apart but no more than 4. Anna must also be
            // within 3 units of the destination, so that spreading out doesn't carry players away
            // from it.
            Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 0.8f, 4);
            Assert.InRange(Vector3.Distance(anna.Self.Transform.Position, destination), 0, 3);
        }
    }

    /// <summary>The contest must wait, because its start would call the singer back from the stage.</summary>
    [Fact]
    public void Player_who_asks_for_the_stage_can_sing_before_the_contest_starts()
    {
        using var park = new TestPark(residents: 9);
        var anna = JoinInWoods(park, "anna");
        park.RunUntil(() => GetPhase(anna) == ActivityState.Ready);
        var ben = JoinInWoods(park, "ben");
        // Waits until the teams are complete, so that from then on only the trip to the stage
        // keeps the contest from starting.
        park.RunUntil(() => AreTeamsComplete(GetTeams(ben)));
        ben.Do(() => GameService.Instance.TeamJoin(1));
        SendMessage(anna, "去舞台");
        foreach (var player in (ParkPlayer[])[anna, ben])
            park.RunUntil(() =>
                player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.StageScene);
        park.Run(8);
        anna.Do(() => GameService.Instance.EnterStage());
        // A full minute with Anna on the stage must not start the contest, although the teams have
        // enough members and Ben is in one of them.
        park.Wait(60);
        Assert.Equal(ActivityState.Ready, GetPhase(anna));
        Assert.True(ben.Do(() => DataManager.Instance.IsPlayerOnStage(anna.Uid)));
        // Ben changes teams, and must then be told that the contest waits for the singer to leave
        // the stage.
        ben.Do(() => GameService.Instance.TeamJoin(2));
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "等唱歌的人下台，比赛就开始"));
        anna.Do(() => GameService.Instance.ExitStage());
        // The same contest must start within 25 seconds of her leaving, which shows that it was
        // only postponed.
        park.Wait(25);
        Assert.NotEqual(ActivityState.Ready, GetPhase(anna));
    }

    [Fact]
    public void Player_who_asks_why_they_have_to_wait_during_a_contest_gets_an_answer()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben"));
        park.MakeContestHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.ShiningLight));
        park.RunUntil(() => AreTeamsComplete(GetTeams(ben)));
        // The right answer depends on the phase and on who is asking. Before the start, a player
        // is told which button the contest host has to use. During the game, the host who resigns
        // hears that a resident takes over, and Ben is promised the role after this round.
        AssertAnswer(ben, "怎么还不开始", "点“队伍”里的“开始活动”");
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.ShiningLight));
        park.Run(11);
        AssertAnswer(anna, "我不想主持", "接下来我来主持");
        AssertAnswer(ben, "我来主持", "比完这一场就换你来主持");

        // Searches all texts that the player can read for a part of the answer, so the check holds
        // wherever the reply is displayed and whatever surrounds it.
        void AssertAnswer(ParkPlayer player, string question, string answer)
        {
            SendMessage(player, question);
            park.RunUntil(() => player.ReadTexts().Exists(text => text.Contains(answer, StringComparison.Ordinal)));
        }
    }

    [Fact]
    public void Contest_host_can_open_the_stage_and_remove_singers()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben"));
        park.MakeContestHost(anna);
        // Singing contests take place only at the stage, not in the woods.
        Assert.False(anna.Do(() => OpenWindow<ActivityUIPanel>(UIDef.UIActiviyPrefab)).m_SingerBtnObj!.IsActive);
        // A player who asks for the stage must be told that the contest host can open it.
        SendMessage(ben, "上舞台");
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value.Contains("点“开舞台”", StringComparison.Ordinal)));
        // Opening the stage must move everyone, not just the host, so the loop below waits for
        // each client separately.
        anna.Do(() => ActivityManager.Instance.OnClickOpenStage());
        foreach (var player in new[] { anna, ben })
        {
            park.RunUntil(
                () => player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.StageScene);
            // The audience must look towards the stage.
            var audience = player.Do(() => GameManager.Instance.OtherPlayers.Values.Where(
                other => other.Transform.Position.Y < 0.5f).ToList());
            // The audience is told apart by height, below 0.5. Looking towards the stage means a Z
            // component near 1; the upper bound of 1.1 leaves room for rounding.
            Assert.All(audience, other => Assert.InRange(other.Transform.Forward.Z, 0.5f, 1.1f));
        }
        // The same button was hidden in the woods, so its visibility has to depend on the scene.
        Assert.True(anna.Do(() => OpenWindow<ActivityUIPanel>(UIDef.UIActiviyPrefab)).m_SingerBtnObj!.IsActive);
        ben.Do(() => GameService.Instance.EnterStage());
        // Ben is one performer, so a count above 1 means that somebody else, such as a resident,
        // has joined him. The loop allows up to 54 seconds for that.
        for (var i = 0; i < 6 && anna.Do(() => DataManager.Instance.stagePlayers.Count) < 2; i++) park.Run(9);
        Assert.True(anna.Do(() => DataManager.Instance.stagePlayers.Count) > 1);
        park.RunUntil(() => anna.Do(() => DataManager.Instance.IsPlayerOnStage(ben.Uid)));

        // Everyone must see the fireworks that the contest host sends to a singer.
        anna.Do(() =>
        {
            var fireworks = OpenWindow<StageActivityFireworksPanel>(UIDef.UIStageActivityTroopFireworks);
            SelectBen(fireworks);
            fireworks.OnClickOneVote();
        });
        // Waits for the fireworks on both clients, as they must reach the singer too and not only
        // the host who sent them.
        foreach (var player in new[] { anna, ben }) park.RunUntil(() => player.Do(() => GiftManager.Instance!.Object.Children.Any()));

        // Finds Ben by the name in his row, marks him and removes the marked people. Only the
        // update from the server then takes him off the stage on Anna's client.
        anna.Do(() =>
        {
            var people = OpenWindow<UIStagePeople>(UIDef.StagePeoplePrefab);
            people.list.Rows.Select(row => row.Get<PersonItem>()!).First(
                person => person.m_PlayerNameTxt.Value == "ben").m_Toggle.IsOn = true;
            people.KickOutPerson();
        });
        park.RunUntil(() => !anna.Do(() => DataManager.Instance.IsPlayerOnStage(ben.Uid)));
        // A singer who was removed from the stage must stay in the list of results.
        anna.Do(() => Assert.Equal(
            "ben",
            OpenWindow<StageActivitySingDetailsPanel>(UIDef.UIStageActivitySingDetails)
                .list.Rows.First().Get<StageActivitySingItem>()!.m_TitileTxt.Value));

        // A singer must still get the contest host's vote if they have just left the stage.
        ben.Do(() => GameService.Instance.EnterStage());
        park.RunUntil(() => anna.Do(() => DataManager.Instance.IsPlayerOnStage(ben.Uid)));
        // The window is opened and Ben is chosen while he is still on the stage. He then leaves
        // before the vote is given.
        anna.Do(() => SelectBen(OpenWindow<StageActivityVoteSbPanel>(UIDef.UIStageActivityVoteSb)));
        ben.Do(() => GameService.Instance.ExitStage());
        park.RunUntil(() => !anna.Do(() => DataManager.Instance.IsPlayerOnStage(ben.Uid)));
        // Uses the window that is already open. OpenWindow would close it and build a new one, and
        // the choice of Ben would be lost.
        anna.Do(() =>
        {
            ((StageActivityVoteSbPanel)UIManager.Instance.GetTopPopWindow()!).OnClickVote();
            Assert.Equal(1, StageActivityManager.Instance.CurrentStageActivity.GetResults(ben.Uid).CurrentVote);
        });

        // The long wait tests that the contest host isn't replaced while the stage is open,
        // because the role is checked again after the return to the woods.
        park.Wait(90);
        anna.Do(() => ActivityManager.Instance.OnClickCloseStage());
        foreach (var player in new[] { anna, ben })
            park.RunUntil(() => player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.MainScene);
        // When the stage closes, the contest host must keep their role.
        park.Run(5);
        Assert.Equal(ActivityRole.Host, anna.Do(() => DataManager.Instance.activityRole));

        // Marks Ben in any window that lists the performers. First fails if he isn't listed, so he
        // must be on the stage when the window opens.
        static void SelectBen(StagePlayersPanel panel) => panel.list.Rows.Select(row => row.Get<PersonItem>()!)
            .First(person => person.m_PlayerNameTxt.Value == "ben").m_Toggle.IsOn = true;
    }

    /// <summary>During the losers' punishment, the contest host is in a different voice room from their friends.</summary>
    [Fact]
    public void Contest_host_can_talk_to_their_friends_again_after_the_punishment()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben"));
        park.MakeContestHost(anna);
        // Both ids could be null at first and would then be equal, so one of them is tested for
        // null as well.
        park.RunUntil(() => GetVoiceRoomId(anna) is not null && GetVoiceRoomId(anna) == GetVoiceRoomId(ben));
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.ShiningLight));
        park.RunUntil(() => GetPhase(anna) == ActivityState.Ready && AreTeamsComplete(GetTeams(anna)));
        anna.Press("好的");
        // Starts a broadcast before the game, to show below that the start of the game ends it.
        anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickHostHead);
        park.RunUntil(() => ben.Do(() => GlobalHostVoice.Instance!.enalbeGlobalVoice));
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.ShiningLight));
        for (var i = 0; i < 200 && GetPhase(anna) != ActivityState.Gaming; i++) park.Run(1);
        // The contest host's broadcast must end when the game starts.
        park.RunUntil(() => !ben.Do(() => GlobalHostVoice.Instance!.enalbeGlobalVoice));
        for (var i = 0; i < 200 && GetPhase(anna) != ActivityState.Show; i++) park.Run(1);
        // In the punishment phase Anna must have a room of her own accord, not null, but a
        // different one from Ben's. The banner for the usual voice room must be gone as well.
        park.RunUntil(() => GetVoiceRoomId(anna) is { } room && room != GetVoiceRoomId(ben));
        Assert.Null(anna.World.FindFirst<VoiceBannerController>());
        // Opening the next round ends the punishment. The friends must share a room again and the
        // banner must return.
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.ShiningLight));
        park.RunUntil(
            () => GetPhase(anna) == ActivityState.Ready && GetVoiceRoomId(anna) is not null && GetVoiceRoomId(anna) == GetVoiceRoomId(ben));
        Assert.NotNull(anna.World.FindFirst<VoiceBannerController>());
        anna.Do(() => GameService.Instance.GameControl(ActivityState.None, ActivityType.Default));
        park.RunUntil(() => GetPhase(anna) == ActivityState.None);
        // Closing the contest may change rooms once more, so the test allows two seconds and then
        // requires that the friends are still together.
        park.Run(2);
        Assert.NotNull(GetVoiceRoomId(anna));
        Assert.Equal(GetVoiceRoomId(anna), GetVoiceRoomId(ben));
    }

    [Fact]
    public void Contest_host_is_not_replaced_while_they_talk_to_others()
    {
        using var park = new TestPark(residents: 9);
        // Both players get a sound source driven by the park's clock instead of a real microphone,
        // so that there is something to hear.
        var players = new[] { "anna", "ben" }
            .Select(name => park.Join(name, configure: settings => settings with { Voice = new TestSound(park.Clock) })).ToList();
        foreach (var player in players) player.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.RunUntil(() => GetVoiceRoomId(players[0]) is not null && GetVoiceRoomId(players[0]) == GetVoiceRoomId(players[1]));
        foreach (var player in players)
        {
            // A message may be open on either client, depending on what the residents are doing,
            // so it is closed only if it exists.
            if (player.World.FindFirst<UIMsgBox>() is not null) player.Press("好的");
            player.Press(player.World.FindFirst<VoiceBannerController>()!.OnClickMicBtn);
        }
        park.MakeContestHost(players[0]);
        // An idle host loses the role after 90 seconds in another test. Here 120 seconds pass, so
        // the conversation must count as activity.
        park.Wait(120);
        Assert.Equal(ActivityRole.Host, players[0].Do(() => DataManager.Instance.activityRole));
    }

    [Fact]
    public void Team_can_be_renamed_while_other_players_join_and_leave()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben", delay: 0.1), JoinInWoods(park, "carl"));
        park.MakeContestHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.AppleContest));
        park.RunUntil(() => GetPhase(ben) == ActivityState.Ready && GetPhase(carl) == ActivityState.Ready);
        ben.Do(() => GameService.Instance.TeamJoin(2));
        park.RunUntil(() => ben.Do(() => DataManager.Instance.selfTeamID) == 2);
        var teams = ben.Do(() => OpenWindow<AppleContestTeamsInfoController>(UIDef.UIAppleContestTeamsInfo));
        // Keeps the row object for team 2 in use throughout the test. The list may be refreshed
        // around it, but this row must go on standing for the same team.
        var own = teams.list.Rows.Select(row => row.Get<AppleContestTeamsInfoItemController>()!).Single(item => item.teamID == 2);
        ben.Press(own.OnClickChangeNameButton);
        ben.Hand.ReplaceText(own.inputTeamName, "夜猫子");
        // Carl joins and leaves while the new name is typed but not yet confirmed. The two sizes,
        // 2 and then 1, show that Ben's client has received each update.
        foreach (var size in new[] { 2, 1 })
        {
            carl.Do(() => { if (size == 2) GameService.Instance.TeamJoin(2); else GameService.Instance.TeamExit(); });
            park.RunUntil(() => ben.Do(() => DataManager.Instance.GetTeamData(2)!.Players.Count) == size);
        }
        // Adding team 3 and removing team 1 changes which teams the list holds, and so where team
        // 2 appears. Enter must still rename team 2 with the text typed before.
        anna.Do(() => GameService.Instance.NewTeam());
        anna.Do(() => GameService.Instance.DismissTeam(1));
        park.RunUntil(() => ben.Do(() => DataManager.Instance.teamData.Keys.Order().SequenceEqual([2, 3])));
        ben.Hand.Press(Key.Enter);
        park.RunUntil(() => anna.Do(() => DataManager.Instance.GetTeamData(2)?.Name) == "夜猫子");

        // The player must be able to shorten a name that was too long.
        ben.Press(own.OnClickChangeNameButton);
        // The name has 14 characters, which is too long. Two presses of Backspace leave 12, and
        // that name must be accepted, so the field has to offer the refused text again when it is
        // reopened.
        ben.Hand.ReplaceText(own.inputTeamName, "一二三四五六七八九十十一十二");
        ben.Hand.Press(Key.Enter);
        ben.Press(own.OnClickChangeNameButton);
        for (var i = 0; i < 2; i++) ben.Hand.Press(Key.Backspace);
        ben.Hand.Press(Key.Enter);
        park.RunUntil(() => anna.Do(() => DataManager.Instance.GetTeamData(2)?.Name) == "一二三四五六七八九十十一");
    }

    [Fact]
    public void Invitation_to_a_team_disappears_when_the_team_is_disbanded()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben"), JoinInWoods(park, "carl"));
        park.MakeContestHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.AppleContest));
        park.RunUntil(() => GetPhase(ben) == ActivityState.Ready && GetPhase(carl) == ActivityState.Ready);
        // Ben must be a member of the team before he invites Carl to it, so the test waits for his
        // client to confirm that.
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.RunUntil(() => ben.Do(() => DataManager.Instance.selfTeamID) == 1);
        ben.Do(() => GameService.Instance.InvitePlayer(1, carl.Uid));
        // Makes sure that the invitation was really visible. Otherwise the last wait would be met
        // at once.
        park.RunUntil(() => FindComponent<AppleContestInviteeController>(carl) is not null);
        anna.Do(() => GameService.Instance.DismissTeam(1));
        park.RunUntil(() => FindComponent<AppleContestInviteeController>(carl) is null);
    }

    /// <summary>During a punishment, players who have neither won nor lost are muted.</summary>
    [Fact]
    public void Player_who_watched_a_punishment_can_speak_again_after_leaving_the_contest()
    {
        using var park = new TestPark();
        // Without network delay, no late update from the server can disturb the test.
        var anna = JoinInWoods(park, "anna", delay: 0);
        // Builds the whole situation on the client: Anna is in team 3, while team 1 has won and
        // team 2 has lost. The microphone is turned on first, so that there is something to
        // restore, and the phase passes through Ready before Show.
        anna.Do(() =>
        {
            var data = DataManager.Instance;
            VoiceRoomManager.Instance.MainMicOn(true);
            data.hostUID = 0;
            data.gameReadyData = new DefProto.GameReadyData { GameType = DefProto.Game.Types.Type.PickApple };
            data.SetActivityState(ActivityState.Ready);
            data.SetSelfTeamID(3);
            data.gameResultData = new DefProto.GameResultData { WinnerId = 1, DefeatId = 2 };
            data.SetActivityState(ActivityState.Show);
        });
        park.Run(0.5);
        Assert.False(anna.Do(() => VoiceRoomManager.Instance.IsMainMicOn));
        anna.Do(() => DataManager.Instance.LeaveContest());
        // Checked without another step of the park, so LeaveContest itself has to turn the
        // microphone on again.
        Assert.True(anna.Do(() => VoiceRoomManager.Instance.IsMainMicOn));
    }

    /// <summary>The contest host stands too far away for the usual voice channel.</summary>
    [Fact]
    public void Contest_host_can_mute_players_and_leave_the_voice_room_during_a_punishment()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (JoinInWoods(park, "anna"), JoinInWoods(park, "ben"));
        park.MakeContestHost(anna);
        // 60 units from the centre, so a shared room can't come from standing close to Ben.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 60)));
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.ShiningLight));
        park.RunUntil(() => GetPhase(anna) == ActivityState.Ready && AreTeamsComplete(GetTeams(anna)));
        ben.Do(() => GameService.Instance.TeamJoin(1));
        // The server must refuse a vote to end a punishment that hasn't begun.
        var refusal = "";
        ben.Do(() => GameService.Instance.ShowVote(err: (code, _) => refusal = code));
        park.Run(0.5);
        // Any error code will do. The variable starts empty, so this fails if the server accepts
        // the vote or doesn't answer in time.
        Assert.NotEqual("", refusal);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.ShiningLight));
        // Waits up to 200 seconds for the punishment, the phase in which Anna and Ben must share a
        // room despite the distance.
        for (var i = 0; i < 400 && GetPhase(anna) != ActivityState.Show; i++) park.Wait(0.5);
        park.RunUntil(() => GetVoiceRoomId(anna) is not null && GetVoiceRoomId(anna) == GetVoiceRoomId(ben));
        // Done twice, because a muted player may turn the microphone on again, and the host must
        // then be able to mute them once more.
        for (var i = 0; i < 2; i++)
        {
            ben.Do(() => VoiceRoomManager.Instance.MainMicOn(true));
            anna.Do(() => GameService.Instance.BanVoice(ben.Uid));
            park.RunUntil(() => !ben.Do(() => VoiceRoomManager.Instance.IsMainMicOn));
        }
        // Leaving the woods must also take the host out of the room of the punishment.
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        park.Run(1);
        Assert.Null(GetVoiceRoomId(anna));
    }

    /// <summary>
    /// Closes all windows before it opens the requested one, so that the top window is the new one;
    /// the cast fails if it has another type. Call it inside Do, since it works on the current
    /// player's UIManager, and don't expect a window from an earlier call to be still open.
    /// </summary>
    private static T OpenWindow<T>(string window) where T : UIPopWindow
    {
        UIManager.Instance.ClearPopUpWindows();
        UIManager.Instance.OpenPopWindow(window);
        return (T)UIManager.Instance.GetTopPopWindow()!;
    }

    /// <summary>Makes the player shake an apple or a worm off a tree, and carry it to a basket.</summary>
    private static void DeliverAppleOrWorm(TestPark park, ParkPlayer player)
    {
        // Clicks the nearest tree with more than one apple, just as a player would. The player
        // must be in the woods, and at least one such tree must exist, since MinBy otherwise gives
        // null.
        player.Do(() =>
        {
            var woods = SceneMan.Instance.GetCurrentSceneController<SceneMainController>()!;
            var ripe = player.World.FindAll<InteractiveTree>().Where(tree => woods.GetTreeData(tree.treeID)!.AppleNum > 1);
            var near = ripe.MinBy(tree => Vector3.Distance(tree.Transform.Position, player.Self!.Transform.Position))!;
            GameManager.Instance.HandleClick(Global.TAG_TREE, near.treeCollider!.Object);
        });
        // The character has to walk to the tree first. The basket is clicked only when the client
        // reports an apple or a worm in hand.
        park.RunUntil(() => player.Do(() => DataManager.Instance.appleNum + DataManager.Instance.bugNum) > 0);
        player.Do(() => GameManager.Instance.HandleClick(Global.TAG_CONTAINER, player.World.FindTagged(Global.TAG_CONTAINER).First()));
        // An apple is delivered by the click alone. A worm has to be sent to a team, so the rest
        // of the method picks the first team in the window that isn't the player's own.
        if (player.Do(() => DataManager.Instance.bugNum) == 0) return;
        park.RunUntil(() => player.Window is AppleContestSendWormController);
        var own = player.Do(() => DataManager.Instance.selfTeamID);
        player.Press(player.World.FindAll<AppleContestSendWormItemController>().First(item => item.teamID != own).OnClickSend);
    }

    /// <summary>
    /// Requires exactly two teams with at least three members each. An additional or missing team
    /// makes it false, even if the others are full.
    /// </summary>
    private static bool AreTeamsComplete(List<DefProto.Team> teams) =>
        teams.Count == 2 && teams.TrueForAll(team => team.Players.Count >= 3);

    /// <summary>
    /// Gives null while the player is in no room. Two such players have equal values, so test for
    /// null before comparing rooms.
    /// </summary>
    private static string? GetVoiceRoomId(ParkPlayer player) => player.Do(() => VoiceRoomManager.Instance.CurrentVoiceMainRoomId);

    /// <summary>
    /// Returns the phase that this player's client knows. Another client may still be in the
    /// previous phase, so waiting on one player proves nothing about the others.
    /// </summary>
    private static ActivityState GetPhase(ParkPlayer player) => player.Do(() => DataManager.Instance.activityState);

    private static DefProto.TeamMate? GetOwnScore(ParkPlayer player) => player.Do(() => DataManager.Instance.GetSelfTeamMateInfo());

    /// <summary>
    /// The list is sorted, so an index isn't a team number. Find a particular team by its Id.
    /// </summary>
    private static List<DefProto.Team> GetTeams(ParkPlayer player) => player.Do(() => DataManager.Instance.GetSortedAppleTeamDataList());

    /// <summary>
    /// Brings a new player from the park to the woods and returns once their character is there.
    /// Windows that open on joining are closed first. Tests about slow connections or exact timing
    /// pass their own delay.
    /// </summary>
    private static ParkPlayer JoinInWoods(TestPark park, string name, double delay = 0.05)
    {
        var player = park.Join(name, delay);
        player.Do(() =>
        {
            UIManager.Instance.ClearPopUpWindows();
            GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null);
        });
        park.Run(0.5);
        park.RunUntil(() => player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.MainScene);
        return player;
    }

    private static void SendMessage(ParkPlayer player, string text) =>
        player.Do(() => GameService.Instance.SendCSSceneChat(text, DefProto.CSSceneChat.Types.Type.Scene, null, null));

    /// <summary>
    /// Gives null when there is no such component, which lets the tests wait for a window to appear
    /// and also to disappear.
    /// </summary>
    private static T? FindComponent<T>(ParkPlayer player) where T : Component =>
        player.Do(() => player.World.FindAll<T>().FirstOrDefault());
}
