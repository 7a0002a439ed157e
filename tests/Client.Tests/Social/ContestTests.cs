using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.Social;

public sealed class ContestTests
{
    [Fact]
    public void Who_is_alone_picks_apples_with_the_people_of_the_woods()
    {
        using var park = new TestPark(residents: 9);
        var anna = Enter(park, "anna");
        park.RunUntil(() => anna.Do(() => DataManager.Instance.activityState) == ActivityState.Ready);
        // The invitation appears at the side of the screen, and doesn't close the message.
        park.RunUntil(() => Find<UIMsgBox>(anna) is not null && Find<AppleContestInviteeItemController>(anna) is not null);
        anna.Press("好的");
        anna.Press("加入");
        park.RunUntil(() => Phase(anna) == ActivityState.Start);
        park.Run(11);
        Assert.Equal(ActivityState.Gaming, Phase(anna));

        Pick(park, anna);
        park.RunUntil(() => Own(anna)!.AppleNum + Own(anna)!.BugNum > 0);
        park.Wait(110);
        Assert.All(Teams(anna), team => Assert.True(team.AppleNum > 3, $"{team}"));
        park.RunUntil(() => Phase(anna) == ActivityState.Result);
        park.RunUntil(() => anna.Window is AppleContestDetailController);
        // The player may still be turning the camera when the game ends. This must not close the result.
        park.Run(0.5);
        var edge = anna.World.Surface.Size * new Vector2(0.9f, 0.6f);
        anna.Hand.Drag(edge, edge - new Vector2(100, 0));
        park.Run(1);
        Assert.IsType<AppleContestDetailController>(anna.Window);
        // Apples and worms that didn't reach a basket in time disappear after the game.
        Assert.All(
            anna.Do(() => GameManager.Instance.OtherPlayers.Values),
            other => Assert.Equal(0, other.playerData.appleNum + other.playerData.bugNum));
        var (first, last) = anna.Do(() => (DataManager.Instance.gameResultData!.WinnerId, DataManager.Instance.gameResultData.DefeatId));
        Assert.True(Teams(anna).Single(team => team.Id == first).AppleNum >= Teams(anna).Single(team => team.Id == last).AppleNum);

        park.Run(13);
        Assert.Equal(ActivityState.Show, Phase(anna));
        var hasLost = anna.Do(() => DataManager.Instance.selfTeamID) == last;
        Assert.Equal(hasLost, anna.Do(() => ActivityManager.Instance.SelfInPrison()));
        Assert.Equal(!hasLost, anna.Self!.IsFrozen);
        // The losers can't walk out of the prison.
        var losers = Teams(anna).Single(team => team.Id == last).Players.Select(mate => mate.PlayerId).ToList();
        park.Wait(14);
        Assert.All(losers, uid =>
            Assert.True(anna.Do(() => ActivityManager.Instance.InPrison(GameManager.Instance.GetPlayer(uid)!.Transform.Position))));
        park.Wait(25);
        Assert.False(anna.Self!.IsFrozen);
        Assert.False(anna.Do(() => ActivityManager.Instance.SelfInPrison()));
    }

    [Fact]
    public void Apples_are_seen_over_every_head_and_worms_over_the_own()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null);
        foreach (var (player, shown) in new (Player, string[])[] { (anna.Self!, ["x3", "x2"]), (anna.See(ben)!, ["x3"]) })
        {
            (player.playerData.appleNum, player.playerData.bugNum) = (3, 2);
            park.Run(0.1);
            var tip = player.playerTip!;
            Assert.Equal(shown, new[] { tip.textApple, tip.textWorm }.Where(text => text.Object.IsActiveInTree).Select(text => text.Value));
        }
    }

    [Fact]
    public void Whoever_asks_to_host_does_and_nobody_else()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        park.RunUntil(() => Phase(ben) == ActivityState.Ready);
        Assert.All([anna, ben], player => Assert.Equal(ActivityRole.None, player.Do(() => DataManager.Instance.activityRole)));
        park.LetHost(anna);
        Assert.Equal(ActivityRole.None, ben.Do(() => DataManager.Instance.activityRole));
        // The new contest host is told that the previous contest is over, and how to stop hosting.
        foreach (var news in (string[])["主持人已结束当前活动", "我不想主持"])
        {
            park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value.Contains(news, StringComparison.Ordinal)));
            anna.Press("好的");
        }
        ben.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.GhostChase));
        park.Run(1);
        Assert.NotEqual(ActivityState.Ready, Phase(ben));

        anna.Press(anna.Do(() => Open<ActivityUIPanel>(UIDef.UIActiviyPrefab)).OnClickGhost);
        park.RunUntil(() => Phase(ben) == ActivityState.Ready);
        anna.Press(anna.Do(() => Open<TransferSceneController>(UIDef.UITransferScene)).OnClickPark);
        Assert.Contains(anna.World.FindAll<Text>(), text => text.Value == "活动中，请稍后再离开。\n想现在走，先点“结束”。");
        anna.Press("好的");
        // The contest can't start yet, because there aren't enough players.
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.GhostChase));
        anna.Do(() => GameService.Instance.NewTeam());
        park.RunUntil(() => ben.Do(() => DataManager.Instance.teamData.Count) == 3);
        anna.Do(() => GameService.Instance.DismissTeam(3));
        park.RunUntil(() => ben.Do(() => DataManager.Instance.teamData.Count) == 2);
        Assert.Equal(ActivityState.Ready, Phase(anna));
        ben.Do(() => GameService.Instance.TeamJoin(2));
        park.RunUntil(() => ben.Do(() => DataManager.Instance.activityRole) == ActivityRole.Player);
        ben.Do(() => GameService.Instance.TeamUpdate(2, "夜猫子"));
        park.RunUntil(() => anna.Do(() => DataManager.Instance.GetTeamData(2)?.Name) == "夜猫子");
        park.RunUntil(() => anna.Do(() => DataManager.Instance.teamData.Values.All(team => team.Players.Count >= 3)));

        anna.Press(anna.Do(() => Open<AppleContestTeamsInfoController>(UIDef.UIAppleContestTeamsInfo)).OnClickStart);
        park.RunUntil(() => Phase(ben) == ActivityState.Start);
        // Players are told the rules, because the contest host may be playing for the first time, too.
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value.Contains("被鬼抓到就会变成鬼", StringComparison.Ordinal)));
        Assert.Equal(ActivityState.Start, Phase(ben));
        // A player who arrives during a game is told that they can join the next one.
        var carl = Enter(park, "carl");
        park.RunUntil(() => carl.World.FindAll<Text>().Any(text => text.Value == "鬼抓人正在进行，下一轮就能加入啦"));
        Assert.Equal(ActivityState.Gaming, Phase(carl));
        // The contest host resigns during the game, and is told that someone else hosts the next one.
        Say(anna, "我不想主持");
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value.Contains("接下来我来主持", StringComparison.Ordinal)));
        park.Run(1);
        Assert.All([anna, ben], player => Assert.True(player.Do(() => ActivityManager.Instance.SelfInGhostScene())));
        // At the start, the players face the other camp.
        Assert.True(ben.Do(() => ben.World.Visuals.Main!.IsInFront(anna.Self!.Transform.Position)));
        Assert.Contains(Own(ben)!.GhostData.Kind, Enum.GetValues<DefProto.TeamMateGhostData.Types.Kind>()[1..]);

        Assert.True(ben.Do(() => GameManager.Instance.mainUI!.canvasInput.m_GrabObj!.IsActive));
        // A player who loses the connection for a moment still carries the flag of their camp.
        ben.Do(() => GameService.Instance.TearDown());
        park.RunUntil(() => anna.See(ben) is null);
        ben = park.Join("ben");
        park.RunUntil(() => anna.See(ben)?.avatarFlagContainer is { Children.Count: > 0 });
        // A player who returns, but doesn't take part in the game, appears on the square in the woods.
        anna.Do(() => GameService.Instance.TearDown());
        park.Run(1);
        anna = park.Join("anna");
        park.Run(1);
        Assert.InRange(anna.Self!.Transform.Position.Length(), 0, 20);

        // The game ends when everyone in one camp has been caught. The other camp wins.
        for (var i = 0; i < 150 && Phase(ben) == ActivityState.Gaming; i++) park.Run(1);
        var (winner, loser) = ben.Do(() => (
            DataManager.Instance.GetTeamData(DataManager.Instance.gameResultData!.WinnerId)!,
            DataManager.Instance.GetTeamData(DataManager.Instance.gameResultData.DefeatId)!));
        Assert.Equal(0, loser.GhostData.HumanCnt);
        Assert.True(winner.GhostData.Points >= loser.GhostData.Points, $"{winner.GhostData} has won over {loser.GhostData}");
        Assert.Equal(
            ben.Do(() => DataManager.Instance.teamData.Values.Sum(team => team.GhostData.Captures)),
            ben.Do(() => DataManager.Instance.teamData.Values.Sum(team => team.Players.Count - 1 - team.GhostData.HumanCnt)));
    }

    /// <summary>A resident takes over and finishes the contest. Players stay in their teams, and can move freely afterwards.</summary>
    [Theory]
    [InlineData(ActivityState.Ready)]
    [InlineData(ActivityState.Start)]
    [InlineData(ActivityState.Gaming)]
    [InlineData(ActivityState.Result)]
    [InlineData(ActivityState.Show)]
    public void A_round_goes_on_without_its_host(ActivityState phase)
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben, carl) = (Enter(park, "anna"), Enter(park, "ben"), Enter(park, "carl"));
        park.LetHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.ShiningLight));
        park.RunUntil(() => Phase(ben) == ActivityState.Ready);
        ben.Do(() => GameService.Instance.TeamJoin(1));
        carl.Do(() => GameService.Instance.TeamJoin(2));
        park.RunUntil(() => AreComplete(Teams(anna)));
        if (phase != ActivityState.Ready) anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.ShiningLight));
        for (var i = 0; i < 400 && Phase(ben) != phase; i++) park.Run(0.5);

        park.Leave(anna);
        for (var i = 0; i < 120 && Phase(ben) == ActivityState.Ready; i++) park.Run(0.5);
        park.Run(11);
        Assert.Equal((1, 2), (ben.Do(() => DataManager.Instance.selfTeamID), carl.Do(() => DataManager.Instance.selfTeamID)));
        for (var i = 0; i < 400 && Phase(ben) != ActivityState.Ready; i++) park.Run(0.5);
        park.Run(1);
        foreach (var player in (ParkPlayer[])[ben, carl])
        {
            Assert.False(player.Self!.IsFrozen);
            Assert.False(player.Do(() => ActivityManager.Instance.SelfInPrison()));
        }
    }

    [Fact]
    public void Nobody_is_kept_for_another_round_when_the_host_has_gone()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        park.LetHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.ShiningLight));
        park.RunUntil(() => Phase(ben) == ActivityState.Ready);
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.RunUntil(() => AreComplete(Teams(anna)));
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.ShiningLight));
        for (var i = 0; i < 200 && Phase(ben) != ActivityState.Show; i++) park.Wait(1);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.ShiningLight));
        park.RunUntil(() => Phase(ben) == ActivityState.Ready);

        park.Leave(anna);
        park.Wait(20);
        Assert.Equal(0, ben.Do(() => DataManager.Instance.selfTeamID));
    }

    [Fact]
    public void Who_has_lost_amuses_the_others_to_get_out_of_prison()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        Say(ben, "玩明星闪耀吧");
        park.RunUntil(() => Phase(ben) == ActivityState.Ready && Phase(anna) == ActivityState.Ready);
        anna.Do(() => GameService.Instance.TeamJoin(1));
        ben.Do(() => GameService.Instance.TeamJoin(2));
        for (var i = 0; i < 90 && Phase(ben) != ActivityState.Gaming; i++) park.Wait(1);
        for (var i = 0; i < 1000 && Phase(ben) == ActivityState.Gaming; i++)
        {
            // The circle of stars may be gone, because the game can end on Anna's client first.
            anna.Do(() => anna.Self!.ForceSetPosition(anna.World.FindFirst<LightCircle>()?.Transform.Position ?? default));
            park.Wait(0.1);
        }
        park.RunUntil(() => anna.Window is ContestDetailController && ben.Window is ContestDetailController);
        Assert.Equal((false, true), (ReadsOfDefeat(anna), ReadsOfDefeat(ben)));
        Assert.Contains($"恭喜队伍[{anna.Do(() => DataManager.Instance.GetSelfTeamData()!.Name)}]明星闪耀比赛第一名。", ben.Read());
        for (var i = 0; i < 30 && Phase(ben) != ActivityState.Show; i++) park.Wait(0.5);
        park.Run(0.5);
        Assert.Equal((false, true), (IsTold(anna), IsTold(ben)));

        // Only the losers can entertain the residents who watch. Several messages in a row count only once.
        Say(anna, "加油");
        park.Run(0.5);
        Assert.Equal(0, Satisfied());
        for (var i = 0; i < 4; i++) Say(ben, "我错了");
        park.Run(0.5);
        Assert.Equal(1, Satisfied());
        for (var i = 0; i < 3; i++)
        {
            park.Run(2);
            ben.Do(() => GameService.Instance.SendEmoji(1));
        }
        park.Run(0.5);
        Assert.Equal(ActivityState.Show, Phase(ben));
        // The punishment ends without the vote of a player who has left.
        park.Leave(anna);
        park.Run(1);
        Assert.NotEqual(ActivityState.Show, Phase(ben));

        static bool ReadsOfDefeat(ParkPlayer player) => ((ContestDetailController)player.Window!).textDefeat.Object.IsActiveInTree;

        static bool IsTold(ParkPlayer player) => player.World.FindFirst<ActivityBaseUI>()!.wayOut.IsActiveInTree;

        int Satisfied() => ben.Do(() => DataManager.Instance.gameShowData!.Cur);
    }

    /// <summary>The phase of the contest can change a moment before the panel is told.</summary>
    [Fact]
    public void The_clock_says_what_belongs_to_the_phase()
    {
        using var park = new TestPark(residents: 9);
        var anna = Enter(park, "anna");
        for (var i = 0; i < 400 && Phase(anna) != ActivityState.Ready; i++) park.Wait(0.5);
        anna.Do(() => GameService.Instance.TeamJoin(1));
        for (var i = 0; i < 400 && Phase(anna) != ActivityState.Gaming; i++) park.Wait(0.5);
        park.Run(0.5);
        anna.Do(() => DataManager.Instance.activityState = ActivityState.Result);
        park.Run();
        Assert.Contains(anna.World.FindAll<Text>(), text => text.Value.Contains("惩罚，即将进入全局语音", StringComparison.Ordinal));
    }

    /// <summary>
    /// A resident without a team takes the place of the player who left. If there is none, the contest waits for another player.
    /// </summary>
    [Theory]
    [InlineData(9, ActivityState.Gaming)]
    [InlineData(4, ActivityState.Ready)]
    public void Who_leaves_in_the_countdown_leaves_no_team_too_small(int residents, ActivityState then)
    {
        using var park = new TestPark(residents);
        // Play without network delay, so that the contest host can start the game before more residents join the teams.
        var (anna, ben, carl) = (Enter(park, "anna", delay: 0), Enter(park, "ben", delay: 0), Enter(park, "carl", delay: 0));
        park.LetHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.AppleContest));
        park.RunUntil(() => Phase(ben) == ActivityState.Ready);
        ben.Do(() => GameService.Instance.TeamJoin(1));
        carl.Do(() => GameService.Instance.TeamJoin(2));
        park.RunUntil(() => AreComplete(Teams(anna)));
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.AppleContest));
        park.RunUntil(() => Phase(carl) == ActivityState.Start);
        Assert.Equal(3, Teams(carl)[0].Players.Count);
        ben.Do(() => GameService.Instance.TearDown());
        park.Run(11);
        Assert.Equal((then, 2, 2), (Phase(carl), carl.Do(() => DataManager.Instance.selfTeamID), Teams(carl).Count));
    }

    /// <summary>
    /// A resident hosts if no player has asked to host. A resident also takes over if the player resigns or does nothing.
    /// </summary>
    [Theory]
    [InlineData(false, false)]
    [InlineData(true, true)]
    [InlineData(true, false)]
    public void Two_friends_play_together_and_a_resident_hosts(bool hasAsked, bool resigns)
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        if (hasAsked)
        {
            park.LetHost(anna);
            if (resigns) Say(anna, "我不想主持");
            else park.Wait(90);
        }
        park.RunUntil(() => Phase(ben) == ActivityState.Ready);
        anna.Do(() => GameService.Instance.TeamJoin(1));
        park.Wait(12);
        // The contest waits, because the other player may still be reading the rules.
        Assert.Equal(ActivityState.Ready, Phase(ben));
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.RunUntil(() => Phase(ben) == ActivityState.Start);
        Assert.All([anna, ben], player => Assert.Equal(ActivityRole.Player, player.Do(() => DataManager.Instance.activityRole)));
        // A player who no longer hosts must not see an old message that says that they are the contest host.
        Assert.DoesNotContain(anna.World.FindAll<Text>(), text => text.Value.Contains("现在由你来主持", StringComparison.Ordinal));
    }

    /// <summary>
    /// Another player arrives while teams are forming. The resident still opens the contest that the first player asks for.
    /// </summary>
    [Theory]
    [InlineData("换个玩法", ActivityType.GhostChase)]
    [InlineData("能换一个游戏吗？", ActivityType.GhostChase)]
    [InlineData("玩明星闪耀吧", ActivityType.ShiningLight)]
    [InlineData("等我换一个发型", ActivityType.AppleContest)]
    public void A_resident_who_hosts_opens_what_friends_ask_for(string wish, ActivityType kind)
    {
        using var park = new TestPark(residents: 9);
        var anna = park.Join("anna");
        var ben = Enter(park, "ben");
        park.RunUntil(() => Phase(ben) == ActivityState.Ready);
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.RunUntil(() => Phase(anna) == ActivityState.Ready);
        Say(ben, wish);
        park.Wait(25);
        Assert.Equal((ActivityState.Ready, kind), (Phase(anna), anna.Do(() => ActivityManager.Instance.GetCurrentActivityType())));
    }

    /// <summary>Also test a friend who arrives later, when the teams are nearly full.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(25)]
    public void Residents_call_three_friends_into_one_team(float delay)
    {
        using var park = new TestPark(residents: 9);
        park.Join("cleo");
        ParkPlayer[] friends = [Enter(park, "anna"), Enter(park, "ben")];
        park.Wait(delay);
        friends = [.. friends, Enter(park, "dora")];
        foreach (var friend in friends)
        {
            park.RunUntil(() => Find<AppleContestInviteeItemController>(friend) is not null);
            friend.Do(Find<AppleContestInviteeItemController>(friend)!.OnClickJoin);
        }
        park.RunUntil(() => friends.All(friend => friend.Do(() => DataManager.Instance.selfTeamID) > 0));
        Assert.Single(friends.Select(friend => friend.Do(() => DataManager.Instance.selfTeamID)).Distinct());
        // The other team must grow to the same size. Otherwise, the contest would be unfair.
        park.RunUntil(() => Teams(friends[0]).TrueForAll(team => team.Players.Count >= 5));
    }

    /// <summary>The contest host resigns when the teams are already complete, because they would rather play.</summary>
    [Fact]
    public void Whoever_stops_hosting_is_called_to_their_friends_before_it_begins()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben, carl) = (Enter(park, "anna"), Enter(park, "ben"), Enter(park, "carl"));
        park.LetHost(anna);
        // Players are invited again for each new contest.
        foreach (var kind in (ActivityType[])[ActivityType.GhostChase, ActivityType.AppleContest])
        {
            anna.Do(() => GameService.Instance.GameControl(ActivityState.None, ActivityType.Default));
            park.RunUntil(() => Phase(ben) == ActivityState.None);
            anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, kind));
            park.RunUntil(() => Find<AppleContestInviteeController>(ben) is not null);
        }
        foreach (var friend in (ParkPlayer[])[ben, carl]) friend.Do(() => GameService.Instance.TeamJoin(1));
        park.Wait(30);
        Say(anna, "我不想主持");
        park.RunUntil(() => Find<AppleContestInviteeItemController>(anna) is not null);
        Assert.Equal(ActivityState.Ready, Phase(anna));
        anna.Do(Find<AppleContestInviteeItemController>(anna)!.OnClickJoin);
        park.RunUntil(() => anna.Do(() => DataManager.Instance.selfTeamID) == 1);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Whoever_comes_back_is_called_to_a_team_again(bool fromGame)
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        park.LetHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.GhostChase));
        park.RunUntil(() => Find<AppleContestInviteeController>(ben) is not null);
        ben.Do(() =>
        {
            if (fromGame) SubGameNavigation.GoTo(SubGameType.Gobang);
            else GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null);
        });
        park.Wait(15);
        Assert.Null(Find<AppleContestInviteeController>(ben));
        ben.Do(() =>
        {
            if (fromGame) SubGameNavigation.ReturnToPark();
            else GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null);
        });
        park.RunUntil(() => Find<AppleContestInviteeController>(ben) is not null);
    }

    [Fact]
    public void Friends_who_talk_and_join_a_team_together_hear_each_other_there()
    {
        using var park = new TestPark();
        var host = Enter(park, "cleo");
        var (anna, ben) = (Enter(park, "anna", delay: 0.2), Enter(park, "ben", delay: 0.2));
        park.LetHost(host);
        host.Do(() => host.Self!.ForceSetPosition(new Vector3(30, 0, 0)));
        host.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.AppleContest));
        park.Run(12);
        Assert.Equal([anna.Uid, ben.Uid], anna.Do(() => GuestVoiceManager.Instance.currentMainChannel!.player_uids.Order()));
        anna.Do(() => GameService.Instance.TeamJoin(1));
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.Run(4);
        Assert.All([anna, ben], player =>
            Assert.Equal(VoiceRoomManager.VoiceRoomType.TeamRoom, player.Do(() => VoiceRoomManager.Instance.MainRoomType)));
    }

    [Fact]
    public void Friends_who_talk_after_a_contest_go_on_when_the_next_one_is_opened()
    {
        using var park = new TestPark();
        var (host, anna, ben) = (Enter(park, "cleo"), Enter(park, "anna"), Enter(park, "ben"));
        park.LetHost(host);
        host.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.AppleContest));
        park.RunUntil(() => Phase(ben) == ActivityState.Ready);
        foreach (var player in (ParkPlayer[])[anna, ben]) player.Do(() => GameService.Instance.TeamJoin(1));
        park.RunUntil(() => Room(anna) is { } team && Room(ben) == team && Room(host) != team);
        host.Do(() => GameService.Instance.GameControl(ActivityState.None, ActivityType.Default));
        park.RunUntil(AreTogether);
        host.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.GhostChase));
        park.RunUntil(() => Phase(anna) == ActivityState.Ready && Phase(ben) == ActivityState.Ready);
        park.Run(0.5);
        Assert.True(AreTogether());

        bool AreTogether() => Room(host) is { } room && Room(anna) == room && Room(ben) == room;
    }

    [Fact]
    public void Who_follows_a_friend_while_teams_form_has_time_to_read_and_to_join()
    {
        using var park = new TestPark(residents: 9);
        var anna = Enter(park, "anna");
        park.RunUntil(() => Phase(anna) == ActivityState.Ready);
        park.Run(15);
        var ben = Enter(park, "ben");
        anna.Do(() => GameService.Instance.TeamJoin(1));
        park.Run(12);
        Assert.Equal(ActivityState.Ready, Phase(ben));
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.RunUntil(() => Phase(ben) == ActivityState.Start);
    }

    [Fact]
    public void Whoever_asks_others_into_their_team_finds_friends_before_residents()
    {
        using var park = new TestPark(residents: 9);
        park.Join("cleo");
        var anna = Enter(park, "anna");
        park.RunUntil(() => Phase(anna) == ActivityState.Ready);
        Enter(park, "ben");
        anna.Do(() => GameService.Instance.TeamJoin(1));
        park.RunUntil(() => anna.Do(() => DataManager.Instance.activityRole) == ActivityRole.Player);
        anna.Press(anna.Do(() => Open<AppleContestTeamsInfoController>(UIDef.UIAppleContestTeamsInfo)).OnClickInvitePlayer);
        park.RunUntil(() => Find<AppleContestInvitedPlayerController>(anna) is not null);
        Assert.Equal(
            "ben",
            Find<AppleContestInvitedPlayerController>(anna)!.list.Rows[0].Get<AppleContestInvitedPlayerItemController>()!.textName.Value);
    }

    /// <summary>The last invitation would appear while the player is looking at the list of teams.</summary>
    [Fact]
    public void Who_has_just_joined_a_team_is_not_called_to_one()
    {
        using var park = new TestPark(residents: 9);
        park.Join("cleo");
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        park.RunUntil(() => Phase(ben) == ActivityState.Ready && Find<UIMsgBox>(ben) is not null);
        ben.Press("好的");
        ben.Do(() => Open<AppleContestTeamsInfoController>(UIDef.UIAppleContestTeamsInfo));
        anna.Do(() => GameService.Instance.TeamJoin(1));
        for (var i = 0; i < 30 && Phase(ben) == ActivityState.Ready; i++) park.Run(1);
        Assert.Equal(ActivityState.Start, Phase(ben));
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.RunUntil(() => ben.Do(() => DataManager.Instance.activityRole) == ActivityRole.Player);
        park.Run(0.1);
        Assert.Contains(ben.World.FindAll<Text>(), text => text.Value.EndsWith("秒后开始游戏", StringComparison.Ordinal));
        ben.Do(() => UIManager.Instance.ClearPopUpWindows());
        park.Run(2);
        Assert.Null(Find<UIMsgBox>(ben));
    }

    /// <summary>With this seed, another team has fewer players when the second friend is invited.</summary>
    [Fact]
    public void Residents_call_friends_into_one_team()
    {
        using var park = new TestPark(residents: 9, seed: 9);
        park.Join("cleo");
        ParkPlayer[] friends = [Enter(park, "anna"), Enter(park, "ben")];
        for (var i = 0; i < 120 && friends.Any(player => TeamOf(player) == 0); i++)
        {
            foreach (var player in friends)
            {
                if (Find<UIMsgBox>(player) is not null) player.Press("好的");
                if (Find<AppleContestInviteeItemController>(player) is not null) player.Press("加入");
            }
            park.Wait(1);
        }
        Assert.NotEqual(0, TeamOf(friends[0]));
        Assert.Equal(TeamOf(friends[0]), TeamOf(friends[1]));

        static int TeamOf(ParkPlayer player) => (int)player.Do(() => DataManager.Instance.selfTeamID);
    }

    [Fact]
    public void Every_second_in_a_circle_of_stars_is_a_point()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben", delay: 0.02));
        park.LetHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.ShiningLight));
        park.RunUntil(() => Phase(ben) == ActivityState.Ready);
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.Run(8);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.ShiningLight));
        park.RunUntil(() => Phase(ben) == ActivityState.Start);
        // A client that learns late of the start must show the circles where they are by then.
        park.Run(8);
        ben.Road!.Cut(6);
        park.Run(9);
        Assert.Equal(3, ben.World.FindAll<LightCircle>().Count);
        for (var i = 0; i < 60; i++)
        {
            ben.Do(() => ben.Self!.ForceSetPosition(ben.World.FindAll<LightCircle>()[0].Transform.Position));
            park.Run(0.1);
        }
        Assert.InRange(Own(ben)!.StarLightData.Points, 4, 6);
        var before = Own(ben)!.StarLightData.Points;
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, 60)));
        park.Run(0.5);
        ben.Do(() => GameService.Instance.StarLightAddScore(1, new Vector3(0, 0, 60)));
        park.Run(1);
        Assert.Equal(before, Own(ben)!.StarLightData.Points);
    }

    /// <summary>Players in the park get no updates about a contest in the woods, so it must not restrict them there.</summary>
    [Fact]
    public void Who_is_called_away_is_free_and_plays_on_when_they_return()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        park.LetHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.AppleContest));
        park.RunUntil(() => Phase(ben) == ActivityState.Ready);
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.Run(8);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.AppleContest));
        park.Run(11);

        GoTo(SceneType.ParkScene);
        Assert.Equal(
            (ActivityState.Unknown, ActivityRole.None),
            ben.Do(() => (DataManager.Instance.activityState, DataManager.Instance.activityRole)));
        GoTo(SceneType.MainScene);
        Assert.Equal(
            (ActivityState.Gaming, ActivityRole.Player),
            ben.Do(() => (DataManager.Instance.activityState, DataManager.Instance.activityRole)));

        void GoTo(SceneType scene)
        {
            ben.Do(() => GameManager.Instance.SwitchScene(scene, 0, null));
            park.RunUntil(() => ben.Self is not null && ben.Do(() => SceneMan.Instance.GetCurrentSceneType()) == scene);
            park.Run(1);
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_leaves_a_ghost_chase_has_not_come_through(bool goesAway)
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        park.LetHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.GhostChase));
        park.RunUntil(() => Phase(ben) == ActivityState.Ready);
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.RunUntil(() => AreComplete(Teams(anna)));
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.GhostChase));
        park.Run(11);
        var uid = ben.Uid;
        Assert.False(IsOut());
        if (goesAway) ben.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        else ben.Do(() => GameService.Instance.TearDown());
        // Ghosts can't catch a player who has left, so the player must become a ghost automatically.
        for (var i = 0; i < 13 && !IsOut(); i++) park.Run(1);
        Assert.True(IsOut());

        bool IsOut() => Teams(anna).SelectMany(team => team.Players)
            .Single(mate => mate.PlayerId == uid).GhostData.Kind == DefProto.TeamMateGhostData.Types.Kind.Ghost;
    }

    [Fact]
    public void Those_who_are_put_somewhere_together_stand_beside_each_other()
    {
        using var park = new TestPark();
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        park.Run(1);
        var prison = anna.Do(() => ActivityManager.Instance.prisonPosition);
        Go(prison, () => GameManager.Instance.selfPlayer!.StandAmongOthers(prison));
        Go(Vector3.Zero, () => GameManager.Instance.SelfGetHomeImmediately());

        void Go(Vector3 middle, Action go)
        {
            anna.Do(go);
            ben.Do(go);
            park.Run(1);
            Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 0.8f, 4);
            Assert.InRange(Vector3.Distance(anna.Self.Transform.Position, middle), 0, 3);
        }
    }

    /// <summary>
    /// The friend has already joined a team. Without a break for singing, the contest would start and call both players back.
    /// </summary>
    [Fact]
    public void Who_asks_for_the_stage_can_sing_there_before_the_contest_goes_on()
    {
        using var park = new TestPark(residents: 9);
        var anna = Enter(park, "anna");
        park.RunUntil(() => Phase(anna) == ActivityState.Ready);
        var ben = Enter(park, "ben");
        park.RunUntil(() => AreComplete(Teams(ben)));
        ben.Do(() => GameService.Instance.TeamJoin(1));
        Say(anna, "去舞台");
        foreach (var player in (ParkPlayer[])[anna, ben])
            park.RunUntil(() =>
                player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.StageScene);
        park.Run(8);
        anna.Do(() => GameService.Instance.EnterStage());
        park.Wait(60);
        Assert.Equal(ActivityState.Ready, Phase(anna));
        Assert.True(ben.Do(() => DataManager.Instance.IsPlayerOnStage(anna.Uid)));
        ben.Do(() => GameService.Instance.TeamJoin(2));
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "等唱歌的人下台，比赛就开始"));
        anna.Do(() => GameService.Instance.ExitStage());
        park.Wait(25);
        Assert.NotEqual(ActivityState.Ready, Phase(anna));
    }

    [Fact]
    public void Whoever_waits_hears_for_what()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        park.LetHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.ShiningLight));
        park.RunUntil(() => AreComplete(Teams(ben)));
        Ask(ben, "怎么还不开始", "点“队伍”里的“开始活动”");
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.ShiningLight));
        park.Run(11);
        Ask(anna, "我不想主持", "接下来我来主持");
        Ask(ben, "我来主持", "比完这一场就换你来主持");

        void Ask(ParkPlayer player, string question, string answer)
        {
            Say(player, question);
            park.RunUntil(() => player.Read().Exists(text => text.Contains(answer, StringComparison.Ordinal)));
        }
    }

    [Fact]
    public void The_host_opens_the_stage_and_sends_singers_off()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        park.LetHost(anna);
        // Singing contests take place only at the stage, not in the woods.
        Assert.False(anna.Do(() => Open<ActivityUIPanel>(UIDef.UIActiviyPrefab)).m_SingerBtnObj!.IsActive);
        // A player in the woods who asks for the stage is told how to open it, not how to get to the woods.
        Say(ben, "上舞台");
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value.Contains("点“开舞台”", StringComparison.Ordinal)));
        anna.Do(() => ActivityManager.Instance.OnClickOpenStage());
        foreach (var player in new[] { anna, ben })
        {
            park.RunUntil(
                () => player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.StageScene);
            // The audience in front of the stage must look towards it.
            var audience = player.Do(() => GameManager.Instance.OtherPlayers.Values.Where(
                other => other.Transform.Position.Y < 0.5f).ToList());
            Assert.All(audience, other => Assert.InRange(other.Transform.Forward.Z, 0.5f, 1.1f));
        }
        Assert.True(anna.Do(() => Open<ActivityUIPanel>(UIDef.UIActiviyPrefab)).m_SingerBtnObj!.IsActive);
        ben.Do(() => GameService.Instance.EnterStage());
        for (var i = 0; i < 6 && anna.Do(() => DataManager.Instance.stagePlayers.Count) < 2; i++) park.Run(9);
        Assert.True(anna.Do(() => DataManager.Instance.stagePlayers.Count) > 1);
        park.RunUntil(() => anna.Do(() => DataManager.Instance.IsPlayerOnStage(ben.Uid)));

        // Everyone must see the fireworks for a singer.
        anna.Do(() =>
        {
            var fireworks = Open<StageActivityFireworksPanel>(UIDef.UIStageActivityTroopFireworks);
            Choose(fireworks);
            fireworks.OnClickOneVote();
        });
        foreach (var player in new[] { anna, ben }) park.RunUntil(() => player.Do(() => GiftManager.Instance!.Object.Children.Any()));

        anna.Do(() =>
        {
            var people = Open<UIStagePeople>(UIDef.StagePeoplePrefab);
            people.list.Rows.Select(row => row.Get<PersonItem>()!).First(
                person => person.m_PlayerNameTxt.Value == "ben").m_Toggle.IsOn = true;
            people.KickOutPerson();
        });
        park.RunUntil(() => !anna.Do(() => DataManager.Instance.IsPlayerOnStage(ben.Uid)));
        // A singer who was removed from the stage keeps the votes for their song, and so is still first in the list.
        anna.Do(() => Assert.Equal(
            "ben",
            Open<StageActivitySingDetailsPanel>(UIDef.UIStageActivitySingDetails)
                .list.Rows.First().Get<StageActivitySingItem>()!.m_TitileTxt.Value));

        // A singer who leaves the stage while the contest host is voting for them must still get the vote.
        ben.Do(() => GameService.Instance.EnterStage());
        park.RunUntil(() => anna.Do(() => DataManager.Instance.IsPlayerOnStage(ben.Uid)));
        anna.Do(() => Choose(Open<StageActivityVoteSbPanel>(UIDef.UIStageActivityVoteSb)));
        ben.Do(() => GameService.Instance.ExitStage());
        park.RunUntil(() => !anna.Do(() => DataManager.Instance.IsPlayerOnStage(ben.Uid)));
        anna.Do(() =>
        {
            ((StageActivityVoteSbPanel)UIManager.Instance.GetTopPopWindow()!).OnClickVote();
            Assert.Equal(1, StageActivityManager.Instance.CurrentStageActivity.Of(ben.Uid).CurrentVote);
        });

        park.Wait(90);
        anna.Do(() => ActivityManager.Instance.OnClickCloseStage());
        foreach (var player in new[] { anna, ben })
            park.RunUntil(() => player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.MainScene);
        // After the songs, the contest host still has time to open a contest, however long the singing took.
        park.Run(5);
        Assert.Equal(ActivityRole.Host, anna.Do(() => DataManager.Instance.activityRole));

        static void Choose(StagePlayersPanel panel) => panel.list.Rows.Select(row => row.Get<PersonItem>()!)
            .First(person => person.m_PlayerNameTxt.Value == "ben").m_Toggle.IsOn = true;
    }

    /// <summary>During the punishment, the contest host is in another voice room. Afterwards, they must hear their friends again.</summary>
    [Fact]
    public void The_host_returns_to_their_talk()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        park.LetHost(anna);
        park.RunUntil(() => Room(anna) is not null && Room(anna) == Room(ben));
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.ShiningLight));
        park.RunUntil(() => Phase(anna) == ActivityState.Ready && AreComplete(Teams(anna)));
        anna.Press("好的");
        anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickHostHead);
        park.RunUntil(() => ben.Do(() => GlobalHostVoice.Instance!.enalbeGlobalVoice));
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.ShiningLight));
        for (var i = 0; i < 200 && Phase(anna) != ActivityState.Gaming; i++) park.Run(1);
        // The contest host's broadcast ends when the game starts.
        park.RunUntil(() => !ben.Do(() => GlobalHostVoice.Instance!.enalbeGlobalVoice));
        for (var i = 0; i < 200 && Phase(anna) != ActivityState.Show; i++) park.Run(1);
        park.RunUntil(() => Room(anna) is { } room && room != Room(ben));
        Assert.Null(anna.World.FindFirst<VoiceBannerController>());
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.ShiningLight));
        park.RunUntil(() => Phase(anna) == ActivityState.Ready && Room(anna) is not null && Room(anna) == Room(ben));
        Assert.NotNull(anna.World.FindFirst<VoiceBannerController>());
        anna.Do(() => GameService.Instance.GameControl(ActivityState.None, ActivityType.Default));
        park.RunUntil(() => Phase(anna) == ActivityState.None);
        park.Run(2);
        Assert.NotNull(Room(anna));
        Assert.Equal(Room(anna), Room(ben));
    }

    /// <summary>A contest host who talks to others may be deciding what to play, so no one takes over from them.</summary>
    [Fact]
    public void A_host_who_talks_with_their_microphone_on_hosts_on()
    {
        using var park = new TestPark(residents: 9);
        var players = new[] { "anna", "ben" }
            .Select(name => park.Join(name, equip: settings => settings with { Voice = new TestSound(park.Clock) })).ToList();
        foreach (var player in players) player.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.RunUntil(() => Room(players[0]) is not null && Room(players[0]) == Room(players[1]));
        foreach (var player in players)
        {
            if (player.World.FindFirst<UIMsgBox>() is not null) player.Press("好的");
            player.Press(player.World.FindFirst<VoiceBannerController>()!.OnClickMicBtn);
        }
        park.LetHost(players[0]);
        park.Wait(120);
        Assert.Equal(ActivityRole.Host, players[0].Do(() => DataManager.Instance.activityRole));
    }

    [Fact]
    public void A_team_is_named_while_others_come_and_go()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (Enter(park, "anna"), Enter(park, "ben", delay: 0.1), Enter(park, "carl"));
        park.LetHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.AppleContest));
        park.RunUntil(() => Phase(ben) == ActivityState.Ready && Phase(carl) == ActivityState.Ready);
        ben.Do(() => GameService.Instance.TeamJoin(2));
        park.RunUntil(() => ben.Do(() => DataManager.Instance.selfTeamID) == 2);
        var teams = ben.Do(() => Open<AppleContestTeamsInfoController>(UIDef.UIAppleContestTeamsInfo));
        var own = teams.list.Rows.Select(row => row.Get<AppleContestTeamsInfoItemController>()!).Single(item => item.teamID == 2);
        ben.Press(own.OnClickChangeNameButton);
        ben.Hand.Write(own.inputTeamName, "夜猫子");
        foreach (var size in new[] { 2, 1 })
        {
            carl.Do(() => { if (size == 2) GameService.Instance.TeamJoin(2); else GameService.Instance.TeamExit(); });
            park.RunUntil(() => ben.Do(() => DataManager.Instance.GetTeamData(2)!.Players.Count) == size);
        }
        anna.Do(() => GameService.Instance.NewTeam());
        anna.Do(() => GameService.Instance.DismissTeam(1));
        park.RunUntil(() => ben.Do(() => DataManager.Instance.teamData.Keys.Order().SequenceEqual([2, 3])));
        ben.Hand.Press(Key.Enter);
        park.RunUntil(() => anna.Do(() => DataManager.Instance.GetTeamData(2)?.Name) == "夜猫子");

        // The player can shorten a name that was too long, and doesn't have to type it again.
        ben.Press(own.OnClickChangeNameButton);
        ben.Hand.Write(own.inputTeamName, "一二三四五六七八九十十一十二");
        ben.Hand.Press(Key.Enter);
        ben.Press(own.OnClickChangeNameButton);
        for (var i = 0; i < 2; i++) ben.Hand.Press(Key.Backspace);
        ben.Hand.Press(Key.Enter);
        park.RunUntil(() => anna.Do(() => DataManager.Instance.GetTeamData(2)?.Name) == "一二三四五六七八九十十一");
    }

    [Fact]
    public void A_call_into_a_team_goes_with_the_team()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (Enter(park, "anna"), Enter(park, "ben"), Enter(park, "carl"));
        park.LetHost(anna);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.AppleContest));
        park.RunUntil(() => Phase(ben) == ActivityState.Ready && Phase(carl) == ActivityState.Ready);
        ben.Do(() => GameService.Instance.TeamJoin(1));
        park.RunUntil(() => ben.Do(() => DataManager.Instance.selfTeamID) == 1);
        ben.Do(() => GameService.Instance.InvitePlayer(1, carl.Uid));
        park.RunUntil(() => Find<AppleContestInviteeController>(carl) is not null);
        anna.Do(() => GameService.Instance.DismissTeam(1));
        park.RunUntil(() => Find<AppleContestInviteeController>(carl) is null);
    }

    /// <summary>
    /// Players whose team has neither won nor lost are muted during the punishment. They must be able to speak again afterwards.
    /// </summary>
    [Fact]
    public void Who_leaves_a_punishment_that_they_only_watched_speaks_again()
    {
        using var park = new TestPark();
        // Play without network delay, so that no update from the server arrives during the test.
        var anna = Enter(park, "anna", delay: 0);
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
        Assert.True(anna.Do(() => VoiceRoomManager.Instance.IsMainMicOn));
    }

    /// <summary>
    /// The contest host stands apart from the others, so there is no voice channel to leave. They must still get out of the punishment's
    /// voice room.
    /// </summary>
    [Fact]
    public void A_host_silences_others_in_a_punishment_and_leaves_its_voices()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        park.LetHost(anna);
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 60)));
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Ready, ActivityType.ShiningLight));
        park.RunUntil(() => Phase(anna) == ActivityState.Ready && AreComplete(Teams(anna)));
        ben.Do(() => GameService.Instance.TeamJoin(1));
        // Players can't vote to end a punishment that hasn't begun.
        var refusal = "";
        ben.Do(() => GameService.Instance.ShowVote(err: (code, _) => refusal = code));
        park.Run(0.5);
        Assert.NotEqual("", refusal);
        anna.Do(() => GameService.Instance.GameControl(ActivityState.Start, ActivityType.ShiningLight));
        for (var i = 0; i < 400 && Phase(anna) != ActivityState.Show; i++) park.Wait(0.5);
        park.RunUntil(() => Room(anna) is not null && Room(anna) == Room(ben));
        for (var i = 0; i < 2; i++)
        {
            ben.Do(() => VoiceRoomManager.Instance.MainMicOn(true));
            anna.Do(() => GameService.Instance.BanVoice(ben.Uid));
            park.RunUntil(() => !ben.Do(() => VoiceRoomManager.Instance.IsMainMicOn));
        }
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        park.Run(1);
        Assert.Null(Room(anna));
    }

    private static T Open<T>(string window) where T : UIPopWindow
    {
        UIManager.Instance.ClearPopUpWindows();
        UIManager.Instance.OpenPopWindow(window);
        return (T)UIManager.Instance.GetTopPopWindow()!;
    }

    /// <summary>Makes the player shake an apple or a worm off a tree, and carry it to a basket.</summary>
    private static void Pick(TestPark park, ParkPlayer player)
    {
        player.Do(() =>
        {
            var woods = SceneMan.Instance.GetCurrentSceneController<SceneMainController>()!;
            var ripe = player.World.FindAll<InteractiveTree>().Where(tree => woods.GetTreeData(tree.treeID)!.AppleNum > 1);
            var near = ripe.MinBy(tree => Vector3.Distance(tree.Transform.Position, player.Self!.Transform.Position))!;
            GameManager.Instance.Tap(Global.TAG_TREE, near.treeCollider!.Object);
        });
        park.RunUntil(() => player.Do(() => DataManager.Instance.appleNum + DataManager.Instance.bugNum) > 0);
        player.Do(() => GameManager.Instance.Tap(Global.TAG_CONTAINER, player.World.FindTagged(Global.TAG_CONTAINER).First()));
        if (player.Do(() => DataManager.Instance.bugNum) == 0) return;
        park.RunUntil(() => player.Window is AppleContestSendWormController);
        var own = player.Do(() => DataManager.Instance.selfTeamID);
        player.Press(player.World.FindAll<AppleContestSendWormItemController>().First(item => item.teamID != own).OnClickSend);
    }

    private static bool AreComplete(List<DefProto.Team> teams) => teams.Count == 2 && teams.TrueForAll(team => team.Players.Count >= 3);

    private static string? Room(ParkPlayer player) => player.Do(() => VoiceRoomManager.Instance.CurrentVoiceMainRoomId);

    private static ActivityState Phase(ParkPlayer player) => player.Do(() => DataManager.Instance.activityState);

    private static DefProto.TeamMate? Own(ParkPlayer player) => player.Do(() => DataManager.Instance.GetSelfTeamMateInfo());

    private static List<DefProto.Team> Teams(ParkPlayer player) => player.Do(() => DataManager.Instance.GetSortedAppleTeamDataList());

    private static ParkPlayer Enter(TestPark park, string name, double delay = 0.05)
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

    private static void Say(ParkPlayer player, string text) =>
        player.Do(() => GameService.Instance.SendCSSceneChat(text, DefProto.CSSceneChat.Types.Type.Scene, null, null));

    private static T? Find<T>(ParkPlayer player) where T : Component => player.Do(() => player.World.FindAll<T>().FirstOrDefault());
}
