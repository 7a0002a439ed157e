/*
 * Follows invitations to rides, duels, lobbies, teams and the woods from the inviter's request to
 * the invitee's answer, with the emphasis on what happens when they collide, expire, are withdrawn
 * or arrive at a bad moment. Players join a TestPark, one invites another through GameService or a
 * data manager, and the test waits for the invitee's window before it answers. Network delays and
 * interruptions are set on a player's connection to force a certain order of messages. The last
 * test needs no server and drives the friend list in a single client.
 */
using DefProto;
using Server;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.Social;

/// <summary>
/// The park is created inside the tests and not in a field, because they need different numbers of
/// residents, and one of them uses a TestClient instead.
/// </summary>
public sealed class InvitationTests
{
    /// <summary>
    /// Sent with both the invitation and its withdrawal, which must name the same ride.
    /// </summary>
    private const int FerrisWheel = 2001;

    [Fact]
    public void Player_who_accepts_an_invitation_joins_the_ride()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        InviteToFerrisWheel(anna, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        // Single also fails when the same invitation is listed twice.
        ben.Press(GetInvitationRows(ben).Single().OnClickJoin);
        park.Run(1);
        // Anna does nothing after inviting, so her place on the ride must follow from Ben's answer
        // alone.
        Assert.All(
            [anna, ben],
            player => Assert.Equal(FacilityType.TferrisWheel, player.Do(() => ParkDataManager.Instance.GetPlayerFacility(player.Uid))));
        Assert.IsNotType<ParkFacilityInviteeController>(ben.Window);
    }

    [Fact]
    public void Lobby_invitation_appears_while_a_ride_invitation_is_open()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        // Anna must be in a lobby before she can invite Ben to it. Cleo's ride invitation is
        // opened first, so that the lobby question has to appear over a window that is already
        // there.
        anna.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
        park.WaitForLobby(anna);
        InviteToFerrisWheel(cleo, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        anna.Do(() => GameService.Instance.InviteToLobby(ben.Uid, _ => { }));
        ben.AnswerQuestion("立即前往");
        park.WaitForLobby(ben);
    }

    [Fact]
    public void Invitation_to_a_lobby_appears_again_when_the_player_changes_scenes()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
        ben.Do(() => SubGameNavigation.GoToLobby(SubGameType.BombCat));
        foreach (var player in (ParkPlayer[])[anna, ben]) park.WaitForLobby(player);
        park.Run(1);
        anna.Do(() => GameService.Instance.InviteToLobby(ben.Uid, _ => { }));
        // Makes sure that the question was shown once in Ben's own lobby. He leaves it unanswered,
        // so the one he answers in the park must be a repeat.
        park.RunUntil(() => ben.World.FindAll<UIMsgSecondaryConfirm>().Any());
        ben.Do(SubGameNavigation.ReturnToPark);
        park.RunUntil(() => ben.Self is not null);
        ben.AnswerQuestion("立即前往");
        // Equal house ids show that Ben reached Anna's lobby and not just some lobby of the same
        // game.
        park.RunUntil(() => ben.Do(() => HostAppInfo.Instance.HouseId) == anna.Do(() => HostAppInfo.Instance.HouseId));
    }

    [Fact]
    public void Withdrawn_invitation_disappears_from_the_list()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        InviteToFerrisWheel(anna, ben);
        InviteToFerrisWheel(cleo, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController && GetInvitationRows(ben).Length == 2);
        // Both invitations are for the same wheel, so the withdrawal must be matched to its
        // sender. Cleo's row has to survive Anna's withdrawal, and the window may close when the
        // last row is gone.
        anna.Do(() => GameService.Instance.OnSendCSFacilityCancel(FacilityType.TferrisWheel, FerrisWheel));
        park.Run(1);
        Assert.Equal("cleo 邀请你参与 摩天轮", GetInvitationRows(ben).Single().textMsg.Value);
        cleo.Do(() => GameService.Instance.OnSendCSFacilityCancel(FacilityType.TferrisWheel, FerrisWheel));
        park.Run(1);
        Assert.IsNotType<ParkFacilityInviteeController>(ben.Window);
    }

    [Fact]
    public void Player_is_told_only_once_when_they_accept_a_withdrawn_invitation()
    {
        using var park = new TestPark();
        // Ben's messages take a fixed 0.2 seconds without jitter. He presses the button 0.1
        // seconds after the withdrawal, while the notice is still on its way, so he could hear of
        // it both from the notice and from the answer to his click.
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.2, jitter: 0));
        ben.Connection!.IsSteady = true;
        InviteToFerrisWheel(anna, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        park.Run(1);
        anna.Do(() => GameService.Instance.OnSendCSFacilityCancel(FacilityType.TferrisWheel, FerrisWheel));
        park.Run(0.1);
        ben.Press("加入");
        park.Run(1);
        // The hints about the other player begin with these two characters, so the prefix catches
        // a second message even if its wording differs.
        Assert.Single(ben.World.FindAll<HintText>(), hint => hint.m_Text!.Value.StartsWith("对方", StringComparison.Ordinal));
    }

    /// <summary>Two messages tell the client that the invitation is over, and both arrive at the same moment.</summary>
    [Fact]
    public void Player_is_told_only_once_when_an_accepted_invitation_is_withdrawn()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0), park.Join("ben", delay: 0.2, jitter: 0));
        ben.Connection!.IsSteady = true;
        InviteToFerrisWheel(anna, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        park.Run(1);
        ben.Press("加入");
        // The order matters: Ben's answer goes out first, then his connection stalls for 0.6
        // seconds while Anna withdraws. The messages for him pile up and arrive together, and the
        // one-second run that follows outlasts the stall.
        ben.Connection.Interrupt(0.6);
        anna.Do(() => GameService.Instance.OnSendCSFacilityCancel(FacilityType.TferrisWheel, FerrisWheel));
        park.Run(1);
        Assert.Single(ben.World.FindAll<HintText>(), hint => hint.m_Text!.Value.StartsWith("对方", StringComparison.Ordinal));
    }

    /// <summary>The connection stalls, so the withdrawal and the new invitation arrive at the same moment.</summary>
    [Fact]
    public void Invitation_can_be_accepted_when_it_was_withdrawn_and_sent_again()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        InviteToFerrisWheel(anna, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        park.Run(1);
        // Anna withdraws and invites again within this one-second stall, and the three seconds
        // afterwards let both messages through. If the withdrawal removed the new invitation as
        // well, Single would find no row.
        ben.Connection!.Interrupt(1);
        anna.Do(() => GameService.Instance.OnSendCSFacilityCancel(FacilityType.TferrisWheel, FerrisWheel));
        InviteToFerrisWheel(anna, ben);
        park.Run(3);
        ben.Press(GetInvitationRows(ben).Single().OnClickJoin);
        // An invitation that is still listed might be dead on the server, so the test goes on
        // until both players are really on the ride.
        park.RunUntil(() => anna.Self!.IsCarried && ben.Self!.IsCarried);
    }

    [Fact]
    public void Invitation_waits_until_the_player_has_closed_the_message_window()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // The message window has to be open before the invitation is sent, because the test is
        // about an invitation that finds the screen occupied.
        ben.Press(ben.Do(() => MainUI.Instance!).OnClickSocialize);
        park.Run(1);
        InviteToFerrisWheel(anna, ben);
        park.Run(2);
        // After two seconds the invitation has had time to arrive, so this shows that it is being
        // held back and not merely late.
        Assert.IsType<UISocialize>(ben.Window);
        ben.Hand.Press(Key.Escape);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);

        // The inviter must be told when the invitee goes offline.
        ben.Do(() => GameService.Instance.TearDown());
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "对方已离线"));
    }

    [Fact]
    public void Invitation_stays_open_when_the_player_turns_the_camera()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        InviteToFerrisWheel(anna, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        park.Run(0.5);
        // Scales with the screen: on a surface of 2000 by 1000 the drag starts at (1800, 600) and
        // goes 100 to the left. It has to turn the camera, so it starts far from the middle, where
        // it would be more likely to meet the window.
        var edge = ben.World.Surface.Size * new Vector2(0.9f, 0.6f);
        ben.Hand.Drag(edge, edge - new Vector2(100, 0));
        park.Run(1);
        ben.Press("加入");
        park.RunUntil(() => anna.Self!.IsCarried && ben.Self!.IsCarried);
    }

    [Fact]
    public void Invitation_to_the_woods_waits_until_the_player_returns_from_a_lobby()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        anna.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
        // Advances just far enough for Anna to be between the two scenes, which is the moment that
        // the next step needs.
        park.Run(0.02);
        // Create GameManager again, as a late update from the park can do.
        anna.Do(() => GameManager.Instance.GetPlayer(ben.Uid));
        park.WaitForLobby(anna);
        park.Run(2);
        ben.Do(() => GameService.Instance.CSUserSceneInvite(ben.Uid, anna.Uid, new DefProto.Scene { SceneType = "main" }, ""));
        park.Run(2);
        // Two seconds have passed since the invitation, so an empty result means that it waits
        // while Anna is in the lobby. The question must then appear after her return without a
        // second invitation from Ben.
        Assert.Empty(anna.World.FindAll<UIMsgSecondaryConfirm>());
        anna.Do(SubGameNavigation.ReturnToPark);
        anna.AnswerQuestion("立即前往");
        park.RunUntil(() => anna.See(ben) is not null);
    }

    /// <summary>When many players are in the woods, there are several copies of the scene.</summary>
    [Fact]
    public void Invitee_arrives_in_the_same_copy_of_the_woods_as_the_inviter()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        // GoToWoods reads this variable when it is called. Carl goes with 0, which names no
        // particular copy, and Ben goes with the uid of the second copy opened in between. Anna
        // could therefore land with Carl if the invitation did not carry Ben's copy.
        var sceneUid = 0L;
        GoToWoods(carl);
        park.Server.Invoke(() => sceneUid = park.Server.Get<Server.Scenes>().OpenScene("main", isPublic: true).Uid);
        GoToWoods(ben);
        ben.Do(() => GameService.Instance.CSUserSceneInvite(ben.Uid, anna.Uid, new DefProto.Scene { SceneType = "main" }, ""));
        anna.AnswerQuestion("立即前往");
        // Seeing Ben proves that they share a copy, which comparing scene types could not do,
        // because the copies have the same type.
        park.RunUntil(() => anna.See(ben) is not null);

        void GoToWoods(ParkPlayer player)
        {
            player.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, sceneUid, null));
            park.Run(1);
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Invitation_from_a_resident_appears_only_when_the_player_is_idle(bool isWalkingToPlace)
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        // Residents have no client, so the invitation is made on the server in the resident's
        // name, within the scene where Anna is.
        park.Server.Invoke(() =>
        {
            var scene = park.Server.Find(anna.Uid)!.Scene!;
            park.Server.Get<Facilities>().StartRideOrInvite(
                scene.Players.OfType<Resident>().Single(), scene,
                new CSFacilityStart { Type = FacilityType.TferrisWheel, Id = FerrisWheel, InviteUid = anna.Uid });
        });
        // Tries two ways of being busy: being led to a place 30 units away, and walking with a key
        // held for five seconds. Both must count as activity, although one of them involves no
        // input from the player.
        if (isWalkingToPlace)
        {
            anna.Do(() => anna.Self!.LeadTo(anna.Self.Transform.Position + new Vector3(0, 0, 30)));
            park.RunUntil(() => !anna.Self!.IsLed);
        }
        else anna.Hand.Press(Key.Left, seconds: 5);
        park.Run(2);
        // Two seconds of standing still must not be enough for the invitation to appear. It has to
        // come later without further action.
        Assert.Null(anna.World.FindFirst<ResidentInvitation>());
        park.RunUntil(() => anna.World.FindFirst<ResidentInvitation>() is not null);
    }

    [Fact]
    public void Friends_invitation_stays_open_when_a_resident_withdraws_theirs()
    {
        using var park = new TestPark(residents: 1);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Server.Invoke(() =>
        {
            var scene = park.Server.Find(anna.Uid)!.Scene!;
            var resident = scene.Players.OfType<Resident>().Single();
            var request = new CSFacilityStart { Type = FacilityType.TferrisWheel, Id = FerrisWheel, InviteUid = anna.Uid };
            park.Server.Get<Facilities>().StartRideOrInvite(resident, scene, request);
            // The withdrawal is due three seconds later on the server's clock, by which time Ben's
            // invitation is open. The loop below watches for 10 × 0.5 = 5 seconds and so covers
            // that moment.
            park.Server.Clock.RunAfter(TimeSpan.FromSeconds(3), () =>
                park.Server.Get<Facilities>().WithdrawInvitation(resident, scene, new CSFacilityCancel { Type = request.Type }));
        });
        InviteToFerrisWheel(ben, anna);
        // One row is expected although two players have invited Anna, because the resident's
        // invitation is not listed among those of friends.
        park.RunUntil(() => anna.Window is ParkFacilityInviteeController && GetInvitationRows(anna).Length == 1);
        for (var i = 0; i < 10; i++)
        {
            park.Run(0.5);
            // Checked every half second, since a hint may vanish again before the end of the loop.
            Assert.DoesNotContain(anna.World.FindAll<HintText>(), hint => hint.m_Text!.Value == "对方取消了邀请");
        }
        Assert.Single(GetInvitationRows(anna));
    }

    [Fact]
    public void Player_is_told_when_an_invitation_to_a_ride_has_expired()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        InviteToFerrisWheel(ben, anna);
        park.RunUntil(() => anna.Window is ParkFacilityInviteeController);
        // Passes the bulk of the waiting time first. RunUntil then stops as soon as the window
        // closes, while the hint about the expiry is still on the screen.
        park.Wait(55);
        park.RunUntil(() => anna.Window is null);
        Assert.Contains(anna.World.FindAll<HintText>(), hint => hint.m_Text!.Value == "邀请超时取消");
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Ride_or_duel_begins_when_two_players_invite_each_other_and_one_accepts(bool isDuel)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 2)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, -2)));
        park.Run(1);
        // Nothing runs between the two invitations, so both are sent before either player can
        // learn of the other's.
        SendInvitation(anna, ben);
        SendInvitation(ben, anna);
        park.Run(2);
        // Ben accepts Anna's invitation, while his own to her is left unanswered. It must go away
        // by itself, which is why neither player may have a window open afterwards.
        if (isDuel) ben.Do(((DuelInviteeController)ben.Window!).Agree);
        else ben.Press(GetInvitationRows(ben).Single().OnClickJoin);
        park.Run(2);
        foreach (var player in (ParkPlayer[])[anna, ben])
        {
            Assert.Null(player.Window);
            Assert.True(isDuel
                ? player.Self!.IsInDuel
                : player.Do(() => ParkDataManager.Instance.GetPlayerFacility(player.Uid)) == FacilityType.TferrisWheel);
            // The leftover invitation must end silently: a message that the other player has
            // cancelled or refused would be wrong when both have just begun together.
            Assert.DoesNotContain(player.World.FindAll<Text>(), text => text.Value.StartsWith("对方", StringComparison.Ordinal));
        }

        // For a ride, the waiting box is opened when the server's response arrives. For a duel,
        // InvitePlayerDuel is enough.
        void SendInvitation(ParkPlayer inviter, ParkPlayer invitee) => inviter.Do(() =>
        {
            if (isDuel) DuelDataManager.Instance.InvitePlayerDuel(invitee.Uid);
            else InviteToFerrisWheel(inviter, invitee, _ => WaittingInviteBox.ShowBox(null));
        });
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Invitation_is_withdrawn_when_the_inviter_joins_someone_else(bool isTeam)
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        // Both windows must be open, so that Anna's duel invitation is really pending when Carl's
        // invitation reaches her.
        park.RunUntil(() => anna.Window is WaittingBoxWithCountdown && ben.Window is DuelInviteeController);
        if (isTeam)
        {
            carl.Do(() => SceneParkController.CreateParkourGroup(Game.Types.Type.ParkourLocal));
            park.RunUntil(() => carl.Window is UIMatchModel);
            // The match window shows that Carl's group exists. Before that, GroupTeams might have
            // no first entry.
            carl.Do(() => GameService.Instance.CommonTeamInvite(MatchGroupController.Instance.GroupTeams[0], anna.Uid));
        }
        else InviteToFerrisWheel(carl, anna);
        anna.Press("加入");
        park.Run(2);
        // One assertion serves both cases: the match window must be open after joining the team
        // and must not be open after joining the ride.
        Assert.Equal(isTeam, anna.Window is UIMatchModel);
        Assert.Empty(anna.World.FindAll<WaittingBoxWithCountdown>());
        // Ben has not answered, so his duel window can have closed only because Anna's invitation
        // was withdrawn for her.
        Assert.Null(ben.Window);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Team_invitation_closes_when_the_invitee_starts_a_ride_or_duel(bool isDuel)
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        if (isDuel) anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        else InviteToFerrisWheel(anna, ben);
        park.RunUntil(() => ben.Window is not null);
        carl.Do(() => SceneParkController.CreateParkourGroup(Game.Types.Type.ParkourLocal));
        park.RunUntil(() => carl.Window is UIMatchModel);
        carl.Do(() => GameService.Instance.CommonTeamInvite(MatchGroupController.Instance.GroupTeams[0], anna.Uid));
        // Anna now has an invitation of her own pending and Carl's team invitation on the screen.
        // Ben's acceptance must settle the first and close the second.
        park.RunUntil(() => anna.Window is CommonTeamInviteeController);
        // The duel and ride windows have different captions on the button that accepts.
        ben.Press(isDuel ? "接受挑战" : "加入");
        park.Run(3);
        Assert.Null(anna.Window);
        Assert.True(anna.Self!.IsInDuel || anna.Do(anna.Self.IsInFacility));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Player_is_told_when_one_of_two_inviters_goes_offline(bool isDuel)
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        InviteToFerrisWheel(anna, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        if (isDuel) carl.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        else
        {
            carl.Do(() => SceneParkController.CreateParkourGroup(Game.Types.Type.ParkourLocal));
            park.RunUntil(() => carl.Window is UIMatchModel);
            carl.Do(() => GameService.Instance.CommonTeamInvite(MatchGroupController.Instance.GroupTeams[0], ben.Uid));
        }
        // Carl's invitation arrives second and is announced by a line of text while Anna's window
        // stays open. Waiting for this line makes sure that there is something to cancel when Carl
        // goes offline.
        park.RunUntil(() => IsTextVisible("carl邀请你一起玩，正在等你回答"));
        park.CloseClient(carl);
        park.RunUntil(() => IsTextVisible("carl的邀请取消了"));
        // Losing Carl must not disturb Anna's invitation, which is still waiting for an answer.
        Assert.IsType<ParkFacilityInviteeController>(ben.Window);

        bool IsTextVisible(string expectedText) => ben.World.FindAll<Text>().Any(text => text.Value == expectedText);
    }

    /// <param name="isOnCarousel">Whether the player has just left the carousel, instead of sitting on a bench.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Player_can_join_a_team_from_a_bench_or_right_after_a_carousel_ride(bool isOnCarousel)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0.2), park.Join("ben", delay: 0.2));
        if (isOnCarousel)
        {
            ben.WalkInto("ParkCarouselCollider");
            ben.AnswerQuestion("出发！");
        }
        else
        {
            ben.Do(() => ben.World.FindAll<ParkChairControl>()[0].OnClickChairTip());
        }
        // Sitting on the bench and riding the carousel both set IsCarried, so one condition serves
        // both cases.
        park.RunUntil(() => ben.Self!.IsCarried);
        park.Run(3);
        anna.Do(() => SceneParkController.CreateParkourGroup(Game.Types.Type.ParkourLocal));
        park.RunUntil(() => anna.Window is UIMatchModel);
        anna.Do(() => GameService.Instance.CommonTeamInvite(MatchGroupController.Instance.GroupTeams[0], ben.Uid));
        park.Run(2);
        // The invitation has had two seconds to arrive during the ride, so it must still be
        // offered once Ben gets off. On the bench he stays seated, and the window must open there.
        if (isOnCarousel) ben.Do(() => SceneParkController.SelfLeaveCarousel());
        park.RunUntil(() => ben.Window is CommonTeamInviteeController);
        park.Run(1);
        ben.Press("加入");
        park.RunUntil(() => ben.Window is UIMatchModel);
    }

    /// <summary>
    /// The first row shown starts out selected. Without a click the result is therefore 7, and in
    /// single selection a click on 9 replaces it. In multiple selection 1 is already chosen, so
    /// clicking 3 and 2 gives 1, 3, 2, while a further click on 1 removes it and leaves 3, 2.
    /// </summary>
    [Theory]
    [InlineData(false, new long[] { 5, 9, 7 }, new long[] { }, new long[] { 7 })]
    [InlineData(false, new long[] { 5, 9, 7 }, new long[] { 9 }, new long[] { 9 })]
    [InlineData(true, new long[] { 1, 2, 3 }, new long[] { 3, 2 }, new long[] { 1, 3, 2 })]
    [InlineData(true, new long[] { 1, 2, 3 }, new long[] { 3, 2, 1 }, new long[] { 3, 2 })]
    public void Friend_list_returns_players_in_the_order_in_which_they_were_selected(
        bool canSelectSeveral, long[] players, long[] clicks, long[] expected)
    {
        using var client = new TestClient();
        DataManager.Instance.SetCPInfo(new SCCoupleLogin { CpUid = 7 });
        List<long>? result = null;
        // Repeats the order on the screen, where the partner comes first. The sort is stable, so
        // 5, 9, 7 becomes 7, 5, 9 and a click on 9 goes to row 2. Lists without the partner keep
        // their order.
        var shown = players.OrderByDescending(uid => uid == 7).ToList();
        UIManager.Instance.OpenPopWindow(UIDef.UIFriendList, args: new UIFriendListController.UIFriendArg
        {
            IsMultipleSelect = canSelectSeveral,
            PlayerList = [.. players],
            SelectPlayersDelegate = chosen => result = chosen,
        });
        client.Run(1);
        var window = (UIFriendListController)UIManager.Instance.GetTopPopWindow()!;
        foreach (var uid in clicks)
        {
            var toggle = window.list.Rows[shown.IndexOf(uid)].Get<UIFriendItem>()!.toggle;
            // Flips the toggle as a click would, so clicking a row that is already selected
            // removes it.
            toggle.IsOn = !toggle.IsOn;
        }
        window.OnClickEnsure();
        Assert.Equal(expected, result);
    }

    /// <summary>
    /// Returns before the server has answered, so callers must wait for the invitee's window. Pass
    /// onResponse to act on the answer.
    /// </summary>
    private static void InviteToFerrisWheel(ParkPlayer inviter, ParkPlayer invitee, Action<SCFacilityStart>? onResponse = null) =>
        inviter.Do(() =>
        GameService.Instance.OnSendCSFacilityStart(
            FacilityType.TferrisWheel, FerrisWheel, Facility.Types.ModelType.Mtidle, invitee.Uid, 0, onResponse));

    /// <summary>
    /// The cast fails if another window or none is open, so check the window's type before calling
    /// this.
    /// </summary>
    private static ParkFacilityInviteeItemController[] GetInvitationRows(ParkPlayer player) =>
        player.Do(() => ((ParkFacilityInviteeController)player.Window!).Object.GetAllBelow<ParkFacilityInviteeItemController>().ToArray());
}
