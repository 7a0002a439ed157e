/*
 * Tests how players form teams for parkour races: invitations, joining and leaving, the search for
 * a match, and the messages that the players see. A test lets players join one TestPark, usually
 * opens a match group through CreateMatchGroup or FormTeam, and then acts for a player with Press
 * and Do. The park has to be advanced with Run, RunUntil or Wait before the effect on another
 * client can be checked. The constructor registers a callback with the server that notes started
 * races in startedRaces, so a race start is seen as a new entry in that list.
 */
using Server;
using GameType = DefProto.Game.Types.Type;
using MatchState = DefProto.Match.Types.State;

namespace Client.Tests.MiniGames;

public sealed class MatchGroupTests : IDisposable
{
    /// <summary>
    /// The race test needs two residents besides the joined players, one for the free place in each
    /// team.
    /// </summary>
    private readonly TestPark park = new(residents: 3);
    /// <summary>
    /// Gets one entry per started race, made of the member counts of its teams: two teams of two
    /// give "2 - 2". xUnit creates a new instance of the class for each test case, so the list
    /// starts empty.
    /// </summary>
    private readonly List<string> startedRaces = [];

    public MatchGroupTests()
    {
        // Both race types used by these tests need the callback. It only records the teams, so a
        // test can stop at the start of the race and does not have to play it.
        foreach (var type in new[] { GameType.ParkourLocal, GameType.ParkourFree })
            park.Server.Invoke(
                () =>
                    park.Server.Get<Groups>().RegisterGame(
                        type,
                        sides => startedRaces.Add(
                            string.Join(" - ", sides.SelectMany(side => side.Teams).Select(team => team.Members.Count)))));
    }

    public void Dispose() => park.Dispose();

    [Fact]
    public void Race_starts_when_players_and_residents_have_filled_both_teams()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var panel = CreateMatchGroup(anna, GameType.ParkourLocal);
        Assert.True(anna.Self!.IsFrozen);
        // The prompt at the entrance is open when the invitation arrives, and the invitation
        // window must still appear.
        ben.WalkInto("DoubleParkourEntrance");
        park.RunUntil(() => ben.Window is UIInteractionSelect);
        var groups = GetMatchGroupController(anna);
        anna.Do(() => GameService.Instance.CommonTeamInvite(groups.GroupTeams[1], ben.Uid));
        park.RunUntil(() => ben.Window is CommonTeamInviteeController);
        ben.Press(ben.World.FindAll<CommonTeamInviteeItemController>()[0].OnClickJoin);
        park.RunUntil(() => ben.Window is UIMatchModel);
        // The team id is read from anna's client and compared with the one that ben's client
        // holds, so both must agree on the team he joined.
        Assert.Equal(groups.GroupTeams[1], GetMatchGroupController(ben).SelfTeamID);

        // Each team has only one of its two members now, so this press must not start a race. The
        // extra second gives a wrong start time to show up.
        anna.Press(panel.OnClickStartGame);
        park.Run(1);
        Assert.Empty(startedRaces);
        // OtherPlayers contains ben as well as the residents, so he is filtered out by his uid.
        var residents = anna.Do(() => GameManager.Instance.OtherPlayers.Keys.Where(uid => uid != ben.Uid).ToList());
        for (var i = 0; i < 2; i++)
        {
            var (team, uid) = (groups.GroupTeams[i], residents[i]);
            anna.Do(() => GameService.Instance.CommonTeamInvite(team, uid));
        }
        // The residents accept without any press from the test. The counts come from anna's
        // client, because she is the one who presses start next.
        park.RunUntil(
            () => anna.Do(() => groups.GroupTeams.TrueForAll(team => CommonTeamController.Instance.GetTeamByTeamID(team)!.Count == 2)));
        anna.Press(panel.OnClickStartGame);
        park.RunUntil(() => startedRaces.Count > 0);
        Assert.Equal(["2 - 2"], startedRaces);
        // ben is in team 1, to which residents[1] was invited, so that resident must be the other
        // player his client names.
        park.RunUntil(() => ben.Do(GetMatchGroupController(ben).GetOtherPlayerId) == residents[1]);
    }

    [Fact]
    public void Match_starts_only_after_all_players_have_confirmed_it()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var panel = FormTeam(anna, ben);

        anna.Press(panel.OnClickStartMatch);
        park.RunUntil(() => anna.Window is UIMatchConfirm && ben.Window is UIMatchConfirm);
        // ben refuses the match by closing the window. anna must read that ben cancelled it, and
        // must not see a text that begins with "the other team", because the refusal came from her
        // own side.
        ben.Press("close");
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben取消了匹配"));
        Assert.DoesNotContain(anna.World.FindAll<Text>(), text => text.Value.StartsWith("对方队伍", StringComparison.Ordinal));
        park.Run(1);
        // Comparing the object shows that anna is back at the panel she started from, so she can
        // search again with the same team.
        Assert.Same(panel, anna.Window);
        Assert.Empty(startedRaces);

        // Start a search, and open the exit prompt before a match is found.
        anna.Press(panel.OnClickStartMatch);
        park.Run(0.5);
        anna.Press("close");
        park.RunUntil(() => ben.Window is UIMatchConfirm);
        // The match was found while the exit prompt was open on anna's screen. Her confirmation
        // window must still come up after she chooses to stay.
        anna.Press("留下来");
        park.RunUntil(() => anna.Window is UIMatchConfirm);
        anna.Press(((UIMatchConfirm)anna.Window!).OnConfirmClick);
        park.RunUntil(() => startedRaces.Count > 0);
        Assert.Equal(["2 - 2"], startedRaces);
    }

    [Fact]
    public void Cancelled_search_does_not_end_the_next_search()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var panel = FormTeam(anna, ben);
        anna.Press(panel.OnClickStartMatch);
        park.Run(3);
        anna.Press(panel.OnClickCancelMatch);
        park.Run(0.5);
        anna.Press(panel.OnClickStartMatch);
        // The first search began 3 + 0.5 + 4 = 7.5 seconds before the next check, the second only
        // 4 seconds before it. If the cancelled search could still deliver its result, the state
        // would no longer be Matching here.
        park.Run(4);
        Assert.Equal(MatchState.Matching, GetMatchGroupController(anna).CurrentMatchState);
        park.RunUntil(() => anna.Window is UIMatchConfirm);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void New_invitation_appears_while_the_previous_one_is_closing(bool isRide)
    {
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        // A ride needs no team, so only the race variant creates match groups.
        foreach (var inviter in new[] { anna, carl })
            if (!isRide) CreateMatchGroup(inviter, GameType.ParkourLocal);
        InviteBen(anna);
        park.RunUntil(IsInvited);
        ben.Press("close");
        InviteBen(carl);
        // This gives the first window time to close. Without it, the next wait could be satisfied
        // by anna's old invitation instead of carl's.
        park.Run(0.5);
        park.RunUntil(IsInvited);

        // Invitations to a team and to a ride have different windows, and either one counts.
        bool IsInvited() => ben.Window is CommonTeamInviteeController or ParkFacilityInviteeController;

        void InviteBen(ParkPlayer inviter) => inviter.Do(() =>
        {
            if (isRide) GameService.Instance.OnSendCSFacilityStart(DefProto.Facility.Types.Type.TferrisWheel, 2001, default, ben.Uid, 0);
            else GameService.Instance.CommonTeamInvite(GetMatchGroupController(inviter).GroupTeams[0], ben.Uid);
        });
    }

    [Fact]
    public void Invitations_from_several_teams_appear_in_one_list()
    {
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        // This opens a window that keeps ben busy, so the invitations have to wait until he closes
        // it.
        ben.Press("传送");
        foreach (var inviter in new[] { anna, carl })
        {
            for (var i = 0; i < 2; i++)
            {
                // Before creating a second team, the inviter must close the first one.
                if (i > 0) inviter.Press("close");
                park.Run(2);
                CreateMatchGroup(inviter, GameType.ParkourLocal);
                inviter.Do(() => GameService.Instance.CommonTeamInvite(GetMatchGroupController(inviter).GroupTeams[0], ben.Uid));
            }
        }
        park.Run(0.5);
        ben.Press("close");
        park.RunUntil(() => ben.Window is CommonTeamInviteeController);
        park.Run(0.5);
        var rows = ben.World.FindAll<CommonTeamInviteeItemController>();
        // Four invitations were sent, but the first team of each inviter is gone. One row for each
        // inviter's second team remains.
        Assert.Equal(2, rows.Count);
        ben.Press(rows[0].OnClickJoin);
        // Joining one team turns down the other invitation. That carl is told shows that the first
        // row was anna's.
        park.RunUntil(() => carl.World.FindAll<Text>().Any(text => text.Value == "ben没有接受你的邀请"));
    }

    [Fact]
    public void Invitee_can_join_a_full_team_after_a_member_has_left()
    {
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        var panel = CreateMatchGroup(anna, GameType.ParkourFree);
        foreach (var invitee in new[] { ben, carl })
            anna.Do(() => GameService.Instance.CommonTeamInvite(GetMatchGroupController(anna).GroupTeams[0], invitee.Uid));
        park.RunUntil(() => ben.Window is CommonTeamInviteeController && carl.Window is CommonTeamInviteeController);
        AcceptInvitation(ben);
        park.RunUntil(() => ben.Window is UIMatchModel);
        AcceptInvitation(carl);
        // anna and ben fill the team, so carl must read both that joining failed and that the team
        // is full.
        park.RunUntil(() => carl.ReadTexts().Contains("加入队伍失败") && carl.ReadTexts().Contains("队伍已经满了"));

        // ben leaves during a running search, so his place must become free in that state too.
        anna.Press(panel.OnClickStartMatch);
        park.Run(0.5);
        ben.Do(() => GameService.Instance.CommonTeamExit());
        park.RunUntil(() => anna.ReadTexts().Contains("ben离开了队伍"));
        // The failed attempt must not have used up the invitation: carl presses the same row
        // again, without a new invitation from anna.
        AcceptInvitation(carl);
        park.RunUntil(() => carl.Window is UIMatchModel);

        static void AcceptInvitation(ParkPlayer invitee) =>
            invitee.Press(invitee.World.FindAll<CommonTeamInviteeItemController>()[0].OnClickJoin);
    }

    [Fact]
    public void Unanswered_invitation_expires_for_both_players()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        CreateMatchGroup(anna, GameType.ParkourLocal);
        anna.Do(() => GameService.Instance.CommonTeamInvite(GetMatchGroupController(anna).GroupTeams[0], ben.Uid));
        park.RunUntil(() => ben.Window is CommonTeamInviteeController);
        // An invitation lasts two minutes. After 118 seconds it must still be open, and soon after
        // that it must close by itself.
        park.Wait(118);
        Assert.NotNull(ben.Window);
        park.RunUntil(() => ben.Window is null && ben.World.FindAll<Text>().Any(text => text.Value == "邀请超时取消"));
        Assert.Contains(anna.World.FindAll<Text>(), text => text.Value == "ben没有接受你的邀请");
    }

    [Fact]
    public void Invitee_who_joins_a_team_is_not_reported_as_declining()
    {
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        FormTeam(anna, ben, GameType.ParkourLocal);
        // carl gets two invitations to the same team, one from each player, and accepts the
        // second. The first must then vanish without a message to anyone.
        foreach (var inviter in new[] { ben, anna })
            inviter.Do(() => GameService.Instance.CommonTeamInvite(GetMatchGroupController(anna).GroupTeams[1], carl.Uid));
        park.RunUntil(() => carl.World.FindAll<CommonTeamInviteeItemController>().Count == 2);
        carl.Press(carl.World.FindAll<CommonTeamInviteeItemController>()[1].OnClickJoin);
        park.RunUntil(() => carl.Window is UIMatchModel);
        // 125 seconds is longer than the two minutes an invitation lasts, so a forgotten timer
        // would run out within the loop. The texts are checked every second, because a message may
        // be gone again by the end.
        for (var second = 0; second < 125; second++)
        {
            park.Wait(1);
            foreach (var player in new[] { anna, ben, carl })
                Assert.DoesNotContain(player.World.FindAll<Text>(), text => text.Value is "carl没有接受你的邀请" or "对方取消了邀请" or "邀请超时取消");
        }
    }

    [Fact]
    public void Inviter_is_told_when_the_invitee_goes_to_another_scene()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        CreateMatchGroup(anna, GameType.ParkourLocal);
        anna.Do(() => GameService.Instance.CommonTeamInvite(GetMatchGroupController(anna).GroupTeams[0], ben.Uid));
        park.RunUntil(() => ben.Window is CommonTeamInviteeController);
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        // Only the end of the message is compared, so the test does not depend on the name shown
        // for a player who has left.
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value.EndsWith("没有接受你的邀请", StringComparison.Ordinal)));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Invitation_closes_when_the_team_no_longer_exists(bool isBusy)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // A busy ben has not seen the invitation when the team ends, so it must not appear after
        // he closes his own window. Otherwise the invitation is already open and must close.
        if (isBusy) ben.Press("传送");
        CreateMatchGroup(anna, GameType.ParkourLocal);
        anna.Do(() => GameService.Instance.CommonTeamInvite(GetMatchGroupController(anna).GroupTeams[0], ben.Uid));
        park.Run(1);
        anna.Press("close");
        park.Run(1);
        if (isBusy) ben.Press("close");
        park.Run(1);
        Assert.Null(ben.Window);
    }

    [Fact]
    public void Player_who_has_just_left_the_scene_is_not_invited_to_a_team()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Run(3);
        CreateMatchGroup(anna, GameType.ParkourLocal);
        anna.Press("邀请");
        park.RunUntil(() => anna.Window is UIFriendListController);
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        // anna's friend list was opened while ben was still there. The test waits until he has
        // gone from her scene, so that her choice is out of date when she confirms it.
        park.RunUntil(() => anna.See(ben) is null);
        anna.Press("确定");
        Assert.Contains(anna.World.FindAll<Text>(), text => text.Value == "同伴已不在线，请重新选择同伴");
        park.Run(1);
        Assert.Null(ben.Window);
    }

    [Fact]
    public void Match_group_ends_for_everyone_when_its_creator_closes_the_panel()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var panel = CreateMatchGroup(anna, GameType.ParkourLocal);
        anna.Do(() => GameService.Instance.CommonTeamInvite(GetMatchGroupController(anna).GroupTeams[0], ben.Uid));
        park.RunUntil(() => ben.Window is CommonTeamInviteeController);
        ben.Press(ben.World.FindAll<CommonTeamInviteeItemController>()[0].OnClickJoin);
        park.RunUntil(() => ben.Window is UIMatchModel);
        // A click outside the panel must not make anyone leave the match group.
        foreach (var player in new[] { anna, ben }) player.Do(() => UIRoot.Instance.m_Mask.OnClick());
        park.Run(1);
        Assert.True(anna.Window == panel && ben.Window is UIMatchModel);
        anna.Press("close");
        park.RunUntil(() => ben.Window is null);
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "anna解散了队伍"));
        // Closing the panel must also clear the state behind it: ben no longer has a group, and
        // both players can move again.
        Assert.False(GetMatchGroupController(ben).CurrentHasGroup);
        Assert.False(ben.Self!.IsFrozen || anna.Self!.IsFrozen);
    }

    [Fact]
    public void Inviter_is_told_when_the_invitee_disconnects()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        CreateMatchGroup(anna, GameType.ParkourLocal);
        anna.Do(() => GameService.Instance.CommonTeamInvite(GetMatchGroupController(anna).GroupTeams[0], ben.Uid));
        park.RunUntil(() => ben.Window is CommonTeamInviteeController);
        park.CloseClient(ben);
        // The inviter must be told before the invitation expires after two minutes.
        for (var i = 0; i < 180 && !IsTold(); i++) park.Wait(0.5);
        // The loop waits at most 180 times 0.5 seconds, which is 90 seconds. It also ends when
        // time runs out, so the result is checked once more.
        Assert.True(IsTold());

        bool IsTold() => anna.World.FindAll<Text>().Any(text => text.Value.EndsWith("没有接受你的邀请", StringComparison.Ordinal));
    }

    /// <summary>
    /// Instance is read inside Do, so that it belongs to the given player's client. The tests rely
    /// on this when they compare the controllers of two players.
    /// </summary>
    private static MatchGroupController GetMatchGroupController(ParkPlayer player) => player.Do(() => MatchGroupController.Instance);

    /// <summary>Lets one player create a team for the race, and another player join it.</summary>
    private UIMatchModel FormTeam(ParkPlayer inviter, ParkPlayer invitee, GameType gameType = GameType.ParkourFree)
    {
        var panel = CreateMatchGroup(inviter, gameType);
        inviter.Do(() => GameService.Instance.CommonTeamInvite(GetMatchGroupController(inviter).GroupTeams[0], invitee.Uid));
        // The list has no row before the window is open, and taking its first item would throw.
        park.RunUntil(() => invitee.Window is CommonTeamInviteeController);
        invitee.Press(invitee.World.FindAll<CommonTeamInviteeItemController>()[0].OnClickJoin);
        park.RunUntil(() => invitee.Window is UIMatchModel);
        return panel;
    }

    /// <summary>
    /// Opens a match group for a player and returns its panel. The player must not have an old
    /// panel open, because the wait would then end at once and return that one.
    /// </summary>
    private UIMatchModel CreateMatchGroup(ParkPlayer player, GameType gameType)
    {
        player.Do(() => SceneParkController.CreateParkourGroup(gameType));
        park.RunUntil(() => player.Window is UIMatchModel);
        return (UIMatchModel)player.Window!;
    }
}
