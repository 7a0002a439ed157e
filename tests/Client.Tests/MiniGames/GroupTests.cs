/*
 * Plays two or three clients against a park server to check how a parkour team is formed, invited
 * to, matched with opponents, left and dissolved. The constructor registers a callback for both
 * parkour types that notes the team sizes, so a started game shows up as a string in a shared
 * list. A typical path creates a panel for the host, sends invitations through the game service,
 * presses buttons in the guest's windows, and runs the park until a window or message appears.
 * Actions take effect while the park runs, so waits separate an action from the check of its
 * result.
 */
using Server;
using GameType = DefProto.Game.Types.Type;
using MatchState = DefProto.Match.Types.State;

namespace Client.Tests.MiniGames;

public sealed class GroupTests : IDisposable
{
    private readonly TestPark park = new(residents: 3);
    /// <summary>
    /// Gets one entry per started game, with the member counts of its teams: a race of two pairs
    /// reads "2 - 2", and an empty list shows that nothing has begun.
    /// </summary>
    private readonly List<string> begun = [];

    public GroupTests()
    {
        // SelectMany flattens the sides, so two sides with a team of two each give the same "2 -
        // 2" as one side with two such teams.
        foreach (var type in new[] { GameType.ParkourLocal, GameType.ParkourFree })
            park.Server.Invoke(
                () =>
                    park.Server.Get<Groups>().RegisterGame(
                        type,
                        sides => begun.Add(string.Join(" - ", sides.SelectMany(side => side.Teams).Select(team => team.Members.Count)))));
    }

    public void Dispose() => park.Dispose();

    [Fact]
    public void Friends_and_residents_fill_two_teams_and_race()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var panel = Create(anna, GameType.ParkourLocal);
        Assert.True(anna.Self!.IsFrozen);
        // Ben has also walked to the entrance, and is still choosing what to do there.
        ben.WalkInto("DoubleParkourEntrance");
        park.RunUntil(() => ben.Window is UIInteractionSelect);
        var groups = MatchGroups(anna);
        // Ben goes into the second team, so he and Anna are opponents with one free place each.
        // Pressing start in that state must not begin a game.
        anna.Do(() => GameService.Instance.CommonTeamInvite(groups.GroupTeams[1], ben.Uid));
        park.RunUntil(() => ben.Window is CommonTeamInviteeController);
        ben.Press(ben.World.FindAll<CommonTeamInviteeItemController>()[0].OnClickJoin);
        park.RunUntil(() => ben.Window is UIMatchModel);
        Assert.Equal(groups.GroupTeams[1], MatchGroups(ben).SelfTeamID);

        anna.Press(panel.OnClickStartGame);
        park.Run(1);
        Assert.Empty(begun);
        var residents = anna.Do(() => GameManager.Instance.OtherPlayers.Keys.Where(uid => uid != ben.Uid).ToList());
        // Resident 0 joins Anna's team and resident 1 joins Ben's, which turns 1 and 1 into the 2
        // and 2 that the start needs.
        for (var i = 0; i < 2; i++)
        {
            var (team, uid) = (groups.GroupTeams[i], residents[i]);
            anna.Do(() => GameService.Instance.CommonTeamInvite(team, uid));
        }
        park.RunUntil(
            () => anna.Do(() => groups.GroupTeams.TrueForAll(team => CommonTeamController.Instance.GetTeamByTeamID(team)!.Count == 2)));
        anna.Press(panel.OnClickStartGame);
        park.RunUntil(() => begun.Count > 0);
        Assert.Equal(["2 - 2"], begun);
        // Ben's client must know his own partner, the resident invited into team 1.
        park.RunUntil(() => ben.Do(MatchGroups(ben).GetOtherPlayerId) == residents[1]);
    }

    [Fact]
    public void A_team_that_looks_for_opponents_finds_some_and_both_must_agree()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var panel = TeamUp(anna, ben);

        anna.Press(panel.OnClickStartMatch);
        park.RunUntil(() => anna.Window is UIMatchConfirm && ben.Window is UIMatchConfirm);
        ben.Press("close");
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben取消了匹配"));
        // Ben is Anna's teammate, so no text may begin with "the other team" and blame the
        // opponents for his refusal.
        Assert.DoesNotContain(anna.World.FindAll<Text>(), text => text.Value.StartsWith("对方队伍", StringComparison.Ordinal));
        park.Run(1);
        // Anna is back at the very panel she had before, so the team survives a refusal and can
        // search again.
        Assert.Same(panel, anna.Window);
        Assert.Empty(begun);

        // A match is found while Anna is being asked whether she really wants to leave.
        anna.Press(panel.OnClickStartMatch);
        park.Run(0.5);
        anna.Press("close");
        // Ben's confirmation appears while Anna's question is still open; hers is awaited after
        // she has chosen to stay.
        park.RunUntil(() => ben.Window is UIMatchConfirm);
        anna.Press("留下来");
        park.RunUntil(() => anna.Window is UIMatchConfirm);
        // Just Anna presses confirm here, and Ben's window is left alone; the race is still
        // expected to begin.
        anna.Press(((UIMatchConfirm)anna.Window!).OnConfirmClick);
        park.RunUntil(() => begun.Count > 0);
        Assert.Equal(["2 - 2"], begun);
    }

    [Fact]
    public void Whoever_calls_off_a_search_has_all_the_time_in_the_next_one()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var panel = TeamUp(anna, ben);
        anna.Press(panel.OnClickStartMatch);
        park.Run(3);
        anna.Press(panel.OnClickCancelMatch);
        park.Run(0.5);
        anna.Press(panel.OnClickStartMatch);
        // By the end of this run, 3 + 0.5 + 4 = 7.5 seconds have passed since the first search
        // started, but only 4 since the second. A deadline kept from the cancelled search could
        // end this one early, and the state would no longer be Matching.
        park.Run(4);
        Assert.Equal(MatchState.Matching, MatchGroups(anna).CurrentMatchState);
        park.RunUntil(() => anna.Window is UIMatchConfirm);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_is_asked_while_the_list_of_invitations_closes_can_still_answer(bool isRide)
    {
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        // A team invitation needs a group of the asker's own, while a ride invitation does not.
        foreach (var asker in new[] { anna, carl })
            if (!isRide) Create(asker, GameType.ParkourLocal);
        Ask(anna);
        park.RunUntil(IsAsked);
        ben.Press("close");
        Ask(carl);
        // Ben's first window may still be closing when Carl's invitation arrives. The pause keeps
        // the next wait from being satisfied by Anna's old window.
        park.Run(0.5);
        park.RunUntil(IsAsked);

        bool IsAsked() => ben.Window is CommonTeamInviteeController or ParkFacilityInviteeController;

        void Ask(ParkPlayer asker) => asker.Do(() =>
        {
            if (isRide) GameService.Instance.OnSendCSFacilityStart(DefProto.Facility.Types.Type.TferrisWheel, 2001, default, ben.Uid, 0);
            else GameService.Instance.CommonTeamInvite(MatchGroups(asker).GroupTeams[0], ben.Uid);
        });
    }

    [Fact]
    public void Who_is_asked_into_several_teams_chooses_from_one_list()
    {
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        // The teleport window keeps Ben busy, so the invitations pile up until he closes it below.
        ben.Press("传送");
        foreach (var asker in new[] { anna, carl })
        {
            for (var i = 0; i < 2; i++)
            {
                // After a pause, the inviter creates a new team. Only the invitation to this team must stay in the list.
                if (i > 0) asker.Press("close");
                park.Run(2);
                Create(asker, GameType.ParkourLocal);
                asker.Do(() => GameService.Instance.CommonTeamInvite(MatchGroups(asker).GroupTeams[0], ben.Uid));
            }
        }
        park.Run(0.5);
        ben.Press("close");
        park.RunUntil(() => ben.Window is CommonTeamInviteeController);
        park.Run(0.5);
        var rows = ben.World.FindAll<CommonTeamInviteeItemController>();
        // Two askers sent two invitations each, four in all, but closing the first panel withdraws
        // its invitation, which leaves one row per asker.
        Assert.Equal(2, rows.Count);
        ben.Press(rows[0].OnClickJoin);
        // Carl is the one turned down, so row 0 must be the invitation from Anna, who asked first.
        // Accepting one team refuses the other.
        park.RunUntil(() => carl.World.FindAll<Text>().Any(text => text.Value == "ben没有接受你的邀请"));
    }

    [Fact]
    public void A_place_that_was_taken_can_be_had_once_it_is_free_again()
    {
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        var panel = Create(anna, GameType.ParkourFree);
        foreach (var guest in new[] { ben, carl })
            anna.Do(() => GameService.Instance.CommonTeamInvite(MatchGroups(anna).GroupTeams[0], guest.Uid));
        park.RunUntil(() => ben.Window is CommonTeamInviteeController && carl.Window is CommonTeamInviteeController);
        Join(ben);
        park.RunUntil(() => ben.Window is UIMatchModel);
        Join(carl);
        park.RunUntil(() => carl.Read().Contains("加入队伍失败") && carl.Read().Contains("队伍已经满了"));

        anna.Press(panel.OnClickStartMatch);
        park.Run(0.5);
        // Ben leaves while the search is running, so his place has to become free in that state
        // too.
        ben.Do(() => GameService.Instance.CommonTeamExit());
        park.RunUntil(() => anna.Read().Contains("ben离开了队伍"));
        // Carl presses his row again without a new invitation, so the failed attempt must not have
        // used it up.
        Join(carl);
        park.RunUntil(() => carl.Window is UIMatchModel);

        static void Join(ParkPlayer guest) => guest.Press(guest.World.FindAll<CommonTeamInviteeItemController>()[0].OnClickJoin);
    }

    [Fact]
    public void An_invitation_that_nobody_answers_ends_for_both()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Create(anna, GameType.ParkourLocal);
        anna.Do(() => GameService.Instance.CommonTeamInvite(MatchGroups(anna).GroupTeams[0], ben.Uid));
        park.RunUntil(() => ben.Window is CommonTeamInviteeController);
        park.Wait(118);
        // The invitation has to last at least 118 seconds and run out after that.
        Assert.NotNull(ben.Window);
        park.RunUntil(() => ben.Window is null && ben.World.FindAll<Text>().Any(text => text.Value == "邀请超时取消"));
        // No further wait stands before this check, so Anna must have heard of it by the time
        // Ben's window is gone.
        Assert.Contains(anna.World.FindAll<Text>(), text => text.Value == "ben没有接受你的邀请");
    }

    [Fact]
    public void Of_two_in_a_team_who_call_the_same_friend_nobody_hears_that_they_do_not_come()
    {
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        TeamUp(anna, ben, GameType.ParkourLocal);
        // Both name the team by its ID from Anna's client, so Carl gets two invitations into the
        // same team.
        foreach (var asker in new[] { ben, anna })
            asker.Do(() => GameService.Instance.CommonTeamInvite(MatchGroups(anna).GroupTeams[1], carl.Uid));
        park.RunUntil(() => carl.World.FindAll<CommonTeamInviteeItemController>().Count == 2);
        carl.Press(carl.World.FindAll<CommonTeamInviteeItemController>()[1].OnClickJoin);
        park.RunUntil(() => carl.Window is UIMatchModel);
        // An unanswered invitation runs out after roughly two minutes, so 125 seconds outlast the
        // one that Carl did not press. The texts are checked each second, because a message might
        // vanish before the end.
        for (var second = 0; second < 125; second++)
        {
            park.Wait(1);
            foreach (var player in new[] { anna, ben, carl })
                Assert.DoesNotContain(player.World.FindAll<Text>(), text => text.Value is "carl没有接受你的邀请" or "对方取消了邀请" or "邀请超时取消");
        }
    }

    [Fact]
    public void Who_is_asked_into_a_team_and_walks_off_leaves_nobody_waiting()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Create(anna, GameType.ParkourLocal);
        anna.Do(() => GameService.Instance.CommonTeamInvite(MatchGroups(anna).GroupTeams[0], ben.Uid));
        park.RunUntil(() => ben.Window is CommonTeamInviteeController);
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value.EndsWith("没有接受你的邀请", StringComparison.Ordinal)));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_is_asked_into_a_team_hears_that_it_is_no_more(bool isBusy)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // A busy Ben has not seen the invitation yet, so it must not turn up once he is free. If
        // he is not busy, his open window must close by itself.
        if (isBusy) ben.Press("传送");
        Create(anna, GameType.ParkourLocal);
        anna.Do(() => GameService.Instance.CommonTeamInvite(MatchGroups(anna).GroupTeams[0], ben.Uid));
        park.Run(1);
        anna.Press("close");
        park.Run(1);
        if (isBusy) ben.Press("close");
        park.Run(1);
        Assert.Null(ben.Window);
    }

    [Fact]
    public void Who_walks_off_while_they_are_chosen_is_not_asked_into_a_team()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Run(3);
        Create(anna, GameType.ParkourLocal);
        anna.Press("邀请");
        park.RunUntil(() => anna.Window is UIFriendListController);
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        // Anna confirms after Ben has vanished from her view, so her open list still offers
        // somebody who is gone.
        park.RunUntil(() => anna.See(ben) is null);
        anna.Press("确定");
        Assert.Contains(anna.World.FindAll<Text>(), text => text.Value == "同伴已不在线，请重新选择同伴");
        park.Run(1);
        Assert.Null(ben.Window);
    }

    [Fact]
    public void When_the_owner_closes_the_panel_the_group_is_over_for_all()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var panel = Create(anna, GameType.ParkourLocal);
        anna.Do(() => GameService.Instance.CommonTeamInvite(MatchGroups(anna).GroupTeams[0], ben.Uid));
        park.RunUntil(() => ben.Window is CommonTeamInviteeController);
        ben.Press(ben.World.FindAll<CommonTeamInviteeItemController>()[0].OnClickJoin);
        park.RunUntil(() => ben.Window is UIMatchModel);
        // A click beside the panel must not make anyone leave the match group.
        foreach (var player in new[] { anna, ben }) player.Do(() => UIRoot.Instance.m_Mask.OnClick());
        park.Run(1);
        Assert.True(anna.Window == panel && ben.Window is UIMatchModel);
        anna.Press("close");
        park.RunUntil(() => ben.Window is null);
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "anna解散了队伍"));
        // Ben's client must forget the group as well as close the window, and both players must be
        // able to walk again.
        Assert.False(MatchGroups(ben).CurrentHasGroup);
        Assert.False(ben.Self!.IsFrozen || anna.Self!.IsFrozen);
    }

    [Fact]
    public void Whoever_invites_somebody_hears_that_they_have_gone()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Create(anna, GameType.ParkourLocal);
        anna.Do(() => GameService.Instance.CommonTeamInvite(MatchGroups(anna).GroupTeams[0], ben.Uid));
        park.RunUntil(() => ben.Window is CommonTeamInviteeController);
        park.Leave(ben);
        // The server waits for a disconnected player to return, but not as long as the invitation would stay valid.
        for (var i = 0; i < 180 && !IsTold(); i++) park.Wait(0.5);
        // The loop gives up after 180 * 0.5 = 90 seconds. An unanswered invitation lasts at least
        // 118, so the message must come from Ben's departure and not from the expiry.
        Assert.True(IsTold());

        bool IsTold() => anna.World.FindAll<Text>().Any(text => text.Value.EndsWith("没有接受你的邀请", StringComparison.Ordinal));
    }

    /// <summary>
    /// Instance is read inside Do, because each client has its own controller and Do selects the
    /// player whose controller is meant.
    /// </summary>
    private static MatchGroupController MatchGroups(ParkPlayer player) => player.Do(() => MatchGroupController.Instance);

    /// <summary>Lets one player create a team for the race, and another player join it.</summary>
    private UIMatchModel TeamUp(ParkPlayer host, ParkPlayer guest, GameType type = GameType.ParkourFree)
    {
        var panel = Create(host, type);
        host.Do(() => GameService.Instance.CommonTeamInvite(MatchGroups(host).GroupTeams[0], guest.Uid));
        park.RunUntil(() => guest.Window is CommonTeamInviteeController);
        // Takes the first row, so the guest must not have an older invitation.
        guest.Press(guest.World.FindAll<CommonTeamInviteeItemController>()[0].OnClickJoin);
        park.RunUntil(() => guest.Window is UIMatchModel);
        return panel;
    }

    /// <summary>
    /// Returns as soon as the player's window is a match panel. An older panel must be closed
    /// first, or the wait could end with that one.
    /// </summary>
    private UIMatchModel Create(ParkPlayer player, GameType type)
    {
        player.Do(() => SceneParkController.CreateParkourGroup(type));
        park.RunUntil(() => player.Window is UIMatchModel);
        return (UIMatchModel)player.Window!;
    }
}
