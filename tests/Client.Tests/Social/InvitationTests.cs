using DefProto;
using Server;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.Social;

public sealed class InvitationTests
{
    private const int FerrisWheel = 2001;

    [Fact]
    public void Whoever_accepts_an_invitation_rides_along()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Invite(anna, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        ben.Press(Rows(ben).Single().OnClickJoin);
        park.Run(1);
        Assert.All(
            [anna, ben],
            player => Assert.Equal(FacilityType.TferrisWheel, player.Do(() => ParkDataManager.Instance.GetPlayerFacility(player.Uid))));
        Assert.IsNotType<ParkFacilityInviteeController>(ben.Window);
    }

    [Fact]
    public void A_call_into_a_lobby_does_not_wait_until_another_invitation_is_answered()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        anna.Do(() => SubGameNavigation.GoTo(SubGameType.Gobang));
        park.FindLobby(anna);
        Invite(cleo, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        anna.Do(() => GameService.Instance.InviteHouseGuest(ben.Uid, _ => { }));
        ben.Answer("立即前往");
        park.FindLobby(ben);
    }

    /// <summary>The invitation closed together with the previous scene, so the player must be asked again.</summary>
    [Fact]
    public void Who_is_led_elsewhere_while_they_think_about_a_call_is_asked_again_there()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => SubGameNavigation.GoTo(SubGameType.Gobang));
        ben.Do(() => SubGameNavigation.GoTo(SubGameType.BombCat));
        foreach (var player in (ParkPlayer[])[anna, ben]) park.FindLobby(player);
        park.Run(1);
        anna.Do(() => GameService.Instance.InviteHouseGuest(ben.Uid, _ => { }));
        park.RunUntil(() => ben.World.FindAll<UIMsgSecondaryConfirm>().Any());
        ben.Do(SubGameNavigation.ReturnToPark);
        park.RunUntil(() => ben.Self is not null);
        ben.Answer("立即前往");
        park.RunUntil(() => ben.Do(() => HostAppInfo.Instance.HouseId) == anna.Do(() => HostAppInfo.Instance.HouseId));
    }

    [Fact]
    public void An_invitation_that_is_withdrawn_leaves_the_list()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        Invite(anna, ben);
        Invite(cleo, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController && Rows(ben).Length == 2);
        anna.Do(() => GameService.Instance.OnSendCSFacilityCancel(FacilityType.TferrisWheel, FerrisWheel));
        park.Run(1);
        Assert.Equal("cleo 邀请你参与 摩天轮", Rows(ben).Single().textMsg.Value);
        cleo.Do(() => GameService.Instance.OnSendCSFacilityCancel(FacilityType.TferrisWheel, FerrisWheel));
        park.Run(1);
        Assert.IsNotType<ParkFacilityInviteeController>(ben.Window);
    }

    [Fact]
    public void Who_joins_as_the_invitation_is_withdrawn_reads_it_once()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.2, jitter: 0));
        ben.Road!.IsSteady = true;
        Invite(anna, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        park.Run(1);
        anna.Do(() => GameService.Instance.OnSendCSFacilityCancel(FacilityType.TferrisWheel, FerrisWheel));
        park.Run(0.1);
        ben.Press("加入");
        park.Run(1);
        Assert.Single(ben.World.FindAll<HintText>(), hint => hint.m_Text!.Value.StartsWith("对方", StringComparison.Ordinal));
    }

    /// <summary>
    /// The connection stalls, so the player learns at the same moment that the invitation was withdrawn and that the inviter has stopped
    /// waiting.
    /// </summary>
    [Fact]
    public void Who_joined_before_it_was_withdrawn_reads_it_once_as_well()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0), park.Join("ben", delay: 0.2, jitter: 0));
        ben.Road!.IsSteady = true;
        Invite(anna, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        park.Run(1);
        ben.Press("加入");
        ben.Road.Cut(0.6);
        anna.Do(() => GameService.Instance.OnSendCSFacilityCancel(FacilityType.TferrisWheel, FerrisWheel));
        park.Run(1);
        Assert.Single(ben.World.FindAll<HintText>(), hint => hint.m_Text!.Value.StartsWith("对方", StringComparison.Ordinal));
    }

    /// <summary>The connection stalls, so the friend receives the withdrawal and the new invitation at the same moment.</summary>
    [Fact]
    public void Who_withdraws_an_invitation_and_asks_again_is_not_refused_for_it()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Invite(anna, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        park.Run(1);
        ben.Road!.Cut(1);
        anna.Do(() => GameService.Instance.OnSendCSFacilityCancel(FacilityType.TferrisWheel, FerrisWheel));
        Invite(anna, ben);
        park.Run(3);
        ben.Press(Rows(ben).Single().OnClickJoin);
        park.RunUntil(() => anna.Self!.IsCarried && ben.Self!.IsCarried);
    }

    [Fact]
    public void An_invitation_waits_until_the_player_has_closed_what_they_read()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Press(ben.Do(() => MainUI.Instance!).OnClickSocialize);
        park.Run(1);
        Invite(anna, ben);
        park.Run(2);
        Assert.IsType<UISocialize>(ben.Window);
        ben.Hand.Press(Key.Escape);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);

        // The inviter is told in the end that the invitee is offline.
        ben.Do(() => GameService.Instance.TearDown());
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "对方已离线"));
    }

    [Fact]
    public void Who_looks_round_as_a_friend_asks_has_not_refused()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Invite(anna, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        park.Run(0.5);
        var edge = ben.World.Surface.Size * new Vector2(0.9f, 0.6f);
        ben.Hand.Drag(edge, edge - new Vector2(100, 0));
        park.Run(1);
        ben.Press("加入");
        park.RunUntil(() => anna.Self!.IsCarried && ben.Self!.IsCarried);
    }

    [Fact]
    public void Who_is_called_to_the_woods_in_a_lobby_is_asked_back_in_the_park()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        anna.Do(() => SubGameNavigation.GoTo(SubGameType.Gobang));
        park.Run(0.02);
        // On a slow connection, the client can still get updates about players in the park when Anna is already on her way to the lobby.
        anna.Do(() => GameManager.Instance.GetPlayer(ben.Uid));
        park.FindLobby(anna);
        park.Run(2);
        ben.Do(() => GameService.Instance.CSUserSceneInvite(ben.Uid, anna.Uid, new DefProto.Scene { SceneType = "main" }, ""));
        park.Run(2);
        Assert.Empty(anna.World.FindAll<UIMsgSecondaryConfirm>());
        anna.Do(SubGameNavigation.ReturnToPark);
        anna.Answer("立即前往");
        park.RunUntil(() => anna.See(ben) is not null);
    }

    /// <summary>When many players are in the woods, there are several copies of the scene.</summary>
    [Fact]
    public void Who_is_called_elsewhere_comes_to_the_friend_who_called()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        var woods = 0L;
        GoToWoods(carl);
        park.Server.Invoke(() => woods = park.Server.Get<Server.Scenes>().Open("main", isPublic: true).Uid);
        GoToWoods(ben);
        ben.Do(() => GameService.Instance.CSUserSceneInvite(ben.Uid, anna.Uid, new DefProto.Scene { SceneType = "main" }, ""));
        anna.Answer("立即前往");
        park.RunUntil(() => anna.See(ben) is not null);

        void GoToWoods(ParkPlayer player)
        {
            player.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, woods, null));
            park.Run(1);
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_resident_waits_until_the_player_does_nothing_else(bool isLed)
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        park.Server.Invoke(() =>
        {
            var scene = park.Server.Find(anna.Uid)!.Scene!;
            park.Server.Get<Facilities>().Start(
                scene.Players.OfType<Resident>().Single(), scene,
                new CSFacilityStart { Type = FacilityType.TferrisWheel, Id = FerrisWheel, InviteUid = anna.Uid });
        });
        if (isLed)
        {
            anna.Do(() => anna.Self!.BeLedTo(anna.Self.Transform.Position + new Vector3(0, 0, 30)));
            park.RunUntil(() => !anna.Self!.IsLed);
        }
        else anna.Hand.Press(Key.Left, seconds: 5);
        park.Run(2);
        Assert.Null(anna.World.FindFirst<ResidentInvitation>());
        park.RunUntil(() => anna.World.FindFirst<ResidentInvitation>() is not null);
    }

    [Fact]
    public void A_resident_who_gives_up_takes_back_no_friends_invitation()
    {
        using var park = new TestPark(residents: 1);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Server.Invoke(() =>
        {
            var scene = park.Server.Find(anna.Uid)!.Scene!;
            var resident = scene.Players.OfType<Resident>().Single();
            var request = new CSFacilityStart { Type = FacilityType.TferrisWheel, Id = FerrisWheel, InviteUid = anna.Uid };
            park.Server.Get<Facilities>().Start(resident, scene, request);
            park.Server.Clock.After(TimeSpan.FromSeconds(3), () =>
                park.Server.Get<Facilities>().WithdrawInvitation(resident, scene, new CSFacilityCancel { Type = request.Type }));
        });
        Invite(ben, anna);
        park.RunUntil(() => anna.Window is ParkFacilityInviteeController && Rows(anna).Length == 1);
        for (var i = 0; i < 10; i++)
        {
            park.Run(0.5);
            Assert.DoesNotContain(anna.World.FindAll<HintText>(), hint => hint.m_Text!.Value == "对方取消了邀请");
        }
        Assert.Single(Rows(anna));
    }

    [Fact]
    public void Who_thinks_about_a_ride_for_too_long_reads_that_nobody_took_it_back()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Invite(ben, anna);
        park.RunUntil(() => anna.Window is ParkFacilityInviteeController);
        park.Wait(55);
        park.RunUntil(() => anna.Window is null);
        Assert.Contains(anna.World.FindAll<HintText>(), hint => hint.m_Text!.Value == "邀请超时取消");
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Two_who_ask_each_other_do_not_wait_for_each_other(bool isDuel)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 2)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, -2)));
        park.Run(1);
        Ask(anna, ben);
        Ask(ben, anna);
        park.Run(2);
        if (isDuel) ben.Do(((DuelInviteeController)ben.Window!).Agree);
        else ben.Press(Rows(ben).Single().OnClickJoin);
        park.Run(2);
        foreach (var player in (ParkPlayer[])[anna, ben])
        {
            Assert.Null(player.Window);
            Assert.True(isDuel
                ? player.Self!.IsInDuel
                : player.Do(() => ParkDataManager.Instance.GetPlayerFacility(player.Uid)) == FacilityType.TferrisWheel);
            Assert.DoesNotContain(player.World.FindAll<Text>(), text => text.Value.StartsWith("对方", StringComparison.Ordinal));
        }

        void Ask(ParkPlayer one, ParkPlayer other) => one.Do(() =>
        {
            if (isDuel) DuelDataManager.Instance.InvitePlayerDuel(other.Uid);
            else Invite(one, other, _ => WaittingInviteBox.ShowBox(null));
        });
    }

    /// <summary>The waiting window would cover the ride, and a duel would begin behind the team's window.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_goes_along_with_somebody_waits_for_nobody_else(bool isTeam)
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        park.RunUntil(() => anna.Window is WaittingBoxWithCountdown && ben.Window is DuelInviteeController);
        if (isTeam)
        {
            carl.Do(() => SceneParkController.CreateParkourGroup(Game.Types.Type.ParkourLocal));
            park.RunUntil(() => carl.Window is UIMatchModel);
            carl.Do(() => GameService.Instance.CommonTeamInvite(MatchGroupController.Instance.GroupTeams[0], anna.Uid));
        }
        else Invite(carl, anna);
        anna.Press("加入");
        park.Run(2);
        Assert.Equal(isTeam, anna.Window is UIMatchModel);
        Assert.Empty(anna.World.FindAll<WaittingBoxWithCountdown>());
        Assert.Null(ben.Window);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Whose_friend_agrees_reads_no_call_into_a_team_any_more(bool isDuel)
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        if (isDuel) anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        else Invite(anna, ben);
        park.RunUntil(() => ben.Window is not null);
        carl.Do(() => SceneParkController.CreateParkourGroup(Game.Types.Type.ParkourLocal));
        park.RunUntil(() => carl.Window is UIMatchModel);
        carl.Do(() => GameService.Instance.CommonTeamInvite(MatchGroupController.Instance.GroupTeams[0], anna.Uid));
        park.RunUntil(() => anna.Window is CommonTeamInviteeController);
        ben.Press(isDuel ? "接受挑战" : "加入");
        park.Run(3);
        Assert.Null(anna.Window);
        Assert.True(anna.Self!.IsInDuel || anna.Do(anna.Self.IsInFacility));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_reads_an_invitation_is_told_that_another_friend_has_given_up(bool isDuel)
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        Invite(anna, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        if (isDuel) carl.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        else
        {
            carl.Do(() => SceneParkController.CreateParkourGroup(Game.Types.Type.ParkourLocal));
            park.RunUntil(() => carl.Window is UIMatchModel);
            carl.Do(() => GameService.Instance.CommonTeamInvite(MatchGroupController.Instance.GroupTeams[0], ben.Uid));
        }
        park.RunUntil(() => Reads("carl邀请你一起玩，正在等你回答"));
        park.Leave(carl);
        park.RunUntil(() => Reads("carl的邀请取消了"));
        Assert.IsType<ParkFacilityInviteeController>(ben.Window);

        bool Reads(string words) => ben.World.FindAll<Text>().Any(text => text.Value == words);
    }

    /// <summary>When a player gets off the carousel, the message that their horse is free arrives a moment later.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_sits_on_a_bench_or_gets_off_a_horse_can_answer_a_call_into_a_team(bool rides)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0.2), park.Join("ben", delay: 0.2));
        if (rides)
        {
            ben.WalkInto("ParkCarouselCollider");
            ben.Answer("出发！");
        }
        else
        {
            ben.Do(() => ben.World.FindAll<ParkChairControl>()[0].OnClickChairTip());
        }
        park.RunUntil(() => ben.Self!.IsCarried);
        park.Run(3);
        anna.Do(() => SceneParkController.CreateParkourGroup(Game.Types.Type.ParkourLocal));
        park.RunUntil(() => anna.Window is UIMatchModel);
        anna.Do(() => GameService.Instance.CommonTeamInvite(MatchGroupController.Instance.GroupTeams[0], ben.Uid));
        park.Run(2);
        if (rides) ben.Do(() => SceneParkController.SelfLeaveCarousel());
        park.RunUntil(() => ben.Window is CommonTeamInviteeController);
        park.Run(1);
        ben.Press("加入");
        park.RunUntil(() => ben.Window is UIMatchModel);
    }

    [Theory]
    [InlineData(false, new long[] { 5, 9, 7 }, new long[] { }, new long[] { 7 })]
    [InlineData(false, new long[] { 5, 9, 7 }, new long[] { 9 }, new long[] { 9 })]
    [InlineData(true, new long[] { 1, 2, 3 }, new long[] { 3, 2 }, new long[] { 1, 3, 2 })]
    [InlineData(true, new long[] { 1, 2, 3 }, new long[] { 3, 2, 1 }, new long[] { 3, 2 })]
    public void The_chosen_are_told_in_the_order_of_their_choice(bool many, long[] players, long[] clicks, long[] expected)
    {
        using var client = new TestClient();
        DataManager.Instance.SetCPInfo(new SCCoupleLogin { CpUid = 7 });
        List<long>? result = null;
        var shown = players.OrderByDescending(uid => uid == 7).ToList();
        UIManager.Instance.OpenPopWindow(UIDef.UIFriendList, args: new UIFriendListController.UIFriendArg
        {
            IsMultipleSelect = many,
            PlayerList = [.. players],
            SelectPlayersDelegate = chosen => result = chosen,
        });
        client.Run(1);
        var window = (UIFriendListController)UIManager.Instance.GetTopPopWindow()!;
        foreach (var uid in clicks)
        {
            var toggle = window.list.Rows[shown.IndexOf(uid)].Get<UIFriendItem>()!.toggle;
            toggle.IsOn = !toggle.IsOn;
        }
        window.OnClickEnsure();
        Assert.Equal(expected, result);
    }

    private static void Invite(ParkPlayer inviter, ParkPlayer invitee, Action<SCFacilityStart>? asked = null) => inviter.Do(() =>
        GameService.Instance.OnSendCSFacilityStart(
            FacilityType.TferrisWheel, FerrisWheel, Facility.Types.ModelType.Mtidle, invitee.Uid, 0, asked));

    private static ParkFacilityInviteeItemController[] Rows(ParkPlayer player) =>
        player.Do(() => ((ParkFacilityInviteeController)player.Window!).Object.GetAllBelow<ParkFacilityInviteeItemController>().ToArray());
}
