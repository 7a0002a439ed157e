using Client.Tests.Social;
using DefProto;
using GameState = Client.ParkourDataManager.ParkourGameState;

namespace Client.Tests.MiniGames;

public sealed class ParkourTests : IDisposable
{
    // With this random seed, players are faster than the opposing residents.
    private readonly TestPark park = new(residents: 3, seed: 5);

    public void Dispose() => park.Dispose();

    [Fact]
    public void A_player_runs_with_a_resident_wins_and_runs_again()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Parkour, anna);
        Run(new Sprinter(anna));
        park.RunUntil(() => anna.Window is UIParkourWin);
        anna.Press(((UIParkourWin)anna.Window!).OnClickEnsure);
        park.Run(1);
        // No gift is offered, because the player's teammate is a resident.
        Assert.Null(anna.Window);
        // The guide book also records races that were started from a lobby.
        Assert.Equal(
            ParkGuide.Types.FacilityRecordType.FrtPlayed,
            anna.Do(() => ParkDataManager.Instance.GetParkGuideFacilityState(Facility.Types.Type.Tparkour)));

        anna.Press(anna.Do(() => GameManager.Instance.mainUI!).OnClickParkourRestart);
        park.RunUntil(() => Data(anna).CurrentGameState == GameState.Running);
        park.RunUntil(() => anna.Window is null);
        Assert.InRange(anna.Self!.Transform.Position.Z, 2, 4);

        anna.Press(anna.Do(() => GameManager.Instance.mainUI!).OnClickQuitGame);
        anna.Answer("确定");
        Assert.False(park.FindLobby(anna) is null);
    }

    /// <summary>The player takes the same path as the server's residents.</summary>
    [Fact]
    public void Every_part_of_a_course_can_be_run_alone()
    {
        var anna = park.Join("anna");
        anna.Do(() => ParkourDataManager.Instance.OnMatchEnterPush(new SCMatchEnterPush
        {
            ZoneId = { 101, 102, 103, 104, 112, 105, 113, 107, 114, 109, 115, 110, 106, 116, 117, 118, 119, 111 },
            TeamChannel = { [0] = "" },
        }, isLogin: false));
        park.RunUntil(() => Race(anna) is not null);
        park.Run(0.5);
        var sprinter = new Sprinter(anna);
        Run(sprinter);
        Assert.Equal([anna.Uid], anna.Do(Race(anna)!.chunkController.GetAllEnterFinishedPlayer));
        Assert.InRange(sprinter.Falls, 0, 10);
    }

    [Fact]
    public void Whoever_stands_still_is_beaten_by_the_residents()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Parkour, anna);
        park.RunUntil(() => Data(anna).CurrentGameState == GameState.Running);
        // After a fall, the player gets up again.
        ThrowOff();
        park.Run(0.5);
        Assert.Contains(anna.Self!.Object.GetAllBelow<Animator>(), animator => animator.StateName() == "Die");
        park.Run(2);
        Assert.DoesNotContain(anna.Self.Object.GetAllBelow<Animator>(), animator => animator.StateName() == "Die");
        // After the player's third fall, their teammate, a resident, gives them a blessing.
        Assert.False(anna.Do(() => anna.Self.HasGoddessBuff));
        for (var i = 0; i < 2; i++)
        {
            ThrowOff();
            park.Run(2.5);
        }
        Assert.True(anna.Do(() => anna.Self.HasGoddessBuff));
        anna.Press(anna.Do(() => GameManager.Instance.mainUI!).OnClickParkourIntroduce);
        for (var i = 0; i < 300 && Data(anna).CurrentGameState == GameState.Running; i++) park.Run(1);
        Assert.Equal("对方队伍率先到达终点", Read(anna));
        Assert.Null(anna.World.FindFirst<UIParkourIntroduce>());
        Assert.NotEqual(anna.Do(() => Data(anna).WinTeamId), anna.Do(() => Data(anna).SelfTeamID));

        void ThrowOff() =>
            anna.Do(
                () =>
                    Race(anna)!.chunkController.OnPlayerDieByChunk(
                        anna.Self!, anna.World.FindAll<ChunkObject>()[0], Race(anna)!.chunkController.Chunk1[0], ""));
    }

    [Fact]
    public void A_resident_waits_for_the_mate_on_firm_ground()
    {
        // With this random seed, the first obstacle has platforms that appear and disappear.
        using var park = new TestPark(residents: 3, seed: 0);
        var anna = park.Join("anna");
        park.Play(SubGameType.Parkour, anna);
        park.RunUntil(() => Data(anna).CurrentGameState == GameState.Running);
        park.Run(45);
        Assert.InRange(Mate().Z, 12, 30);
        for (var i = 0; i < 40; i++)
        {
            park.Run(0.1);
            Assert.InRange(Mate().Y, -0.1f, 0.1f);
        }

        Vector3 Mate() =>
            anna.Do(() => GameManager.Instance.OtherPlayers.Values.Single(other => other.Transform.Position.X < -0.5f).Transform.Position);
    }

    [Fact]
    public void The_rivals_run_one_behind_the_other()
    {
        // With this random seed, both opponents are equally fast.
        using var park = new TestPark(residents: 3, seed: 3);
        var anna = park.Join("anna");
        park.Play(SubGameType.Parkour, anna);
        var sprinter = new Sprinter(anna);
        var (frames, inside) = (0, 0);
        while (sprinter.Steer())
        {
            park.Run();
            var rivals = anna.Do(() => GameManager.Instance.OtherPlayers.Values
                .Select(other => other.Transform.Position).Where(place => place.X > 0.5f).ToArray());
            frames++;
            if (rivals is [var one, var other] && Vector3.Distance(one, other) < 0.3f) inside++;
        }
        Assert.InRange(inside, 0, frames / 20);
    }

    [Fact]
    public void Friends_come_from_the_park_run_against_each_other_and_go_back()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var home = anna.Self!.Transform.Position;
        Gather(anna, ben);
        Assert.Equal((1, 2), (anna.Do(Race(anna)!.chunkController.SelfTrackId), ben.Do(Race(ben)!.chunkController.SelfTrackId)));
        Assert.InRange(anna.See(ben)!.Transform.Position.X, 3, 9);
        // An avatar that is loaded during the race must also have the team's colour.
        anna.Do(() => anna.Self!.SetAvatar(anna.Self.avatarID, force: true));
        Assert.NotNull(anna.Do(() => anna.Self!.avatarFootObj!.GetBelow<Particles>()));

        // A rope holds back players who start too early.
        anna.Do(() => anna.Self!.moveVector = new(0, 1));
        park.Run(3);
        Assert.InRange(anna.Self!.Transform.Position.Z, 6, 7.6f);
        park.RunUntil(() => anna.Self.Transform.Position.Z > 8);
        Run(new Sprinter(anna));
        park.RunUntil(() => anna.Window is UIParkourWin && Read(ben) is not null);
        Assert.Equal("对方队伍率先到达终点", Read(ben));
        ben.Answer("真可惜");

        anna.Press(((UIParkourWin)anna.Window!).OnClickEnsure);
        park.Run(1);
        anna.Press(anna.Do(() => GameManager.Instance.mainUI!.mainUIPhotograph).OnClickCamera);
        park.RunUntil(() => anna.Window is UIParkourPhotograph);
        foreach (var player in (ParkPlayer[])[anna, ben])
        {
            player.Do(() => UIManager.Instance.ClearPopUpWindows());
            player.Press(player.Do(() => GameManager.Instance.mainUI!).OnClickQuitGame);
            player.Answer("确定");
        }
        park.RunUntil(
            () =>
                anna.Do(() => SceneMan.Instance.GetCurrentSceneController() is SceneParkController)
                    && anna.Self is not null
                    && anna.See(ben) is not null);
        Assert.InRange(Vector3.Distance(home, anna.Self!.Transform.Position), 0, 1.5f);
        Assert.False(anna.Do(() => MatchGroupController.Instance.CurrentHasGroup));
    }

    [Fact]
    public void Whoever_drops_out_comes_back_to_their_checkpoint_and_whoever_gives_up_ends_it_for_the_mate()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Gather(anna, ben, areMates: true);
        Assert.Contains("你是|红色|不要触碰蓝色", VisibleContent.Of(anna.World));
        Assert.Contains("你是|蓝色|不要触碰红色", VisibleContent.Of(ben.World));
        Assert.Equal(2, Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 0.2f);
        var rest = FindLastRest(anna);
        anna.Do(() => anna.Self!.ForceSetPosition(rest.Transform.Position + new Vector3(0, 0.1f, 2)));
        park.Run(1);

        anna.Do(GameService.Clear);
        // Wait, because the connection is closed on another thread.
        park.RunUntil(() => ben.See(anna) is null);
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "anna的网络断了，等TA回来……"));
        var again = park.Join("anna");
        park.RunUntil(() => ben.See(again) is not null);
        Assert.InRange(again.Self!.Transform.Position.Z, rest.Transform.Position.Z, rest.Transform.Position.Z + 4);
        again.Do(() => again.Self.ForceSetPosition(new Vector3(0, -9, 50)));
        park.Run(2);
        Assert.Equal(rest.Transform.Position.Z + 3, again.Self.Transform.Position.Z, 0.5f);

        again.Press(again.Do(() => GameManager.Instance.mainUI!).OnClickQuitGame);
        again.Answer("确定");
        park.RunUntil(() => Read(ben) is not null);
        Assert.Equal("您的队友离开了比赛", Read(ben));
        ben.Answer("确定");
        park.RunUntil(() => ben.Do(() => SceneMan.Instance.GetCurrentSceneController() is SceneParkController));
    }

    /// <summary>The game stands still while the player drags its window.</summary>
    [Fact]
    public void The_rope_falls_for_all_at_once_though_a_window_stood_still()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Parkour, anna);
        park.Run(1);
        park.Clock.Advance(TimeSpan.FromSeconds(2));
        park.RunUntil(() => !anna.World.FindAll<StartChunk>()[0].StartCollider!.IsActive);
        Assert.InRange(anna.Do(TimeUtil.GetServerTimeStampToMilliseconds) - Data(anna).FennikBeginTimeStamp, 0, 100);
    }

    /// <summary>The server closes a course one minute after the race. By then, its residents may already be in another game.</summary>
    [Fact]
    public void Whoever_has_run_is_not_called_away_from_what_they_do_next()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Parkour, anna);
        var rival = park.Server.Find(anna.Uid)!.Scene!.Players.OfType<Server.Resident>().First();
        anna.Do(SubGameNavigation.ReturnToPark);
        park.RunUntil(() => rival.Scene?.Type != "parkour");
        park.Play(SubGameType.Gobang, anna);
        var next = park.Server.Find(anna.Uid)!.Scene!;
        park.Server.Invoke(() =>
        {
            park.Server.Get<Server.Scenes>().Leave(rival);
            park.Server.Get<Server.Scenes>().Enter(next, rival);
        });
        park.Wait(90);
        Assert.Equal(next, rival.Scene);
    }

    [Fact]
    public void Who_goes_on_where_the_mate_has_been_can_win_with_them()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.Pair(park, anna, ben);
        Gather(anna, ben, areMates: true);
        park.RunUntil(() => anna.Do(() => anna.World.FindAll<StartChunk>().All(chunk => !chunk.StartCollider!.IsActive)));
        var (first, second) = (new Sprinter(ben), new Sprinter(anna));
        _ = first.Steer() && second.Steer();
        anna.Do(() => anna.Self!.moveVector = default);
        ben.Do(() => ben.Self!.moveVector = default);
        var rest = FindLastRest(ben).Transform.Position;
        ben.Do(() => ben.Self!.ForceSetPosition(rest + new Vector3(0, 0.1f, 2)));
        // Wait as long as a fast runner would need to get there.
        park.Run(rest.Z / 8);

        foreach (var player in (ParkPlayer[])[anna, ben])
        {
            player.Press(player.Do(() => GameManager.Instance.mainUI!).OnClickTransmission);
            player.Answer("传送");
            Assert.Equal(rest.Z + 3, player.Self!.Transform.Position.Z, 0.5f);
        }
        Assert.Equal(2, Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 0.2f);
        Run(first, second);
        park.RunUntil(() => anna.Window is UIParkourWin);
        // The couple must receive the points that the result window shows.
        park.RunUntil(() => Partners.PointsOf(anna) == 10 && Partners.PointsOf(ben) == 10);
    }

    [Fact]
    public void Friends_are_asked_before_they_run_again()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Parkour, anna, ben);
        Assert.Equal(anna.Do(() => Data(anna).SelfTeamID), ben.Do(() => Data(ben).SelfTeamID));
        Run(new Sprinter(anna), new Sprinter(ben));
        park.RunUntil(() => anna.Window is UIParkourWin && ben.Window is UIParkourWin);
        // The winners must not be told to wait for other players.
        park.Run(1);
        Assert.DoesNotContain(ben.World.FindAll<HintText>(), hint => hint.m_Text!.Value.StartsWith('等'));
        foreach (var player in (ParkPlayer[])[anna, ben])
        {
            player.Press(((UIParkourWin)player.Window!).OnClickEnsure);
            park.RunUntil(() => player.Window is UIParkourEndGift);
        }
        var gifts = ((UIParkourEndGift)anna.Window!).m_GiftItemArray;
        anna.Press(gifts[1].m_Toggle);
        Assert.Equal([false, true], gifts.Select(gift => gift.ToggleIsOn()));
        // Ben is still choosing a gift, so he is asked about another race only afterwards.
        anna.Press("close");
        park.Run(0.5);
        anna.Press(anna.Do(() => GameManager.Instance.mainUI!).OnClickParkourRestart);
        park.Run(0.5);
        Assert.Null(Read(ben));
        ben.Press(((UIParkourEndGift)ben.Window!).OnClickSend);
        park.Run(0.5);
        Assert.Equal(500 - 5, ben.Do(() => (int)DataManager.Instance.goldCoin));
        Assert.Contains("提议再来一次默契对决", Read(ben));
        // In the meantime, the residents agree as well. This must not open a second question.
        park.Run(3);
        Assert.Single(ben.World.FindAll<UIMsgSecondaryConfirm>());
        ben.Answer("算了");
        park.RunUntil(() => anna.World.FindFirst<WaitingBoxCommon>() is null);
        // When Anna stops waiting for an answer, Ben's question disappears.
        anna.Press(anna.Do(() => GameManager.Instance.mainUI!).OnClickParkourRestart);
        park.RunUntil(() => Read(ben) is not null);
        anna.Press("close");
        park.RunUntil(() => Read(ben) is null);

        // The photo window must close when the next race starts.
        anna.Press(anna.Do(() => GameManager.Instance.mainUI!.mainUIPhotograph).OnClickCamera);
        park.RunUntil(() => anna.Window is UIParkourPhotograph);
        ben.Press(ben.Do(() => GameManager.Instance.mainUI!).OnClickParkourRestart);
        park.RunUntil(() => Read(anna) is not null);
        anna.Answer("再来一次");
        park.RunUntil(() => Data(anna).CurrentGameState == GameState.Running && Data(ben).CurrentGameState == GameState.Running);
        park.RunUntil(() => anna.Window is null && ben.Window is null);
        // The new course must also know the teammate's name, which appears on the photo.
        Assert.Equal(("ben", true), (Race(anna)!.chunkController.cpName, Race(anna)!.chunkController.hasEnterScene));
    }

    [Fact]
    public void Nobody_is_offered_another_round_that_lacks_players()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Parkour, anna, ben);
        Run(new Sprinter(anna), new Sprinter(ben));
        park.RunUntil(() => ben.Window is UIParkourWin);
        var again = ben.Do(() => GameManager.Instance.mainUI!.m_ParkourRestartObj);
        Assert.True(again.IsActive);
        anna.Do(App.ForceQuitSubGame);
        park.RunUntil(() => ben.See(anna) is null);
        park.Run(0.2);
        Assert.False(again.IsActive);
    }

    [Fact]
    public void Two_who_quit_at_once_read_nothing_of_each_other_in_the_lobby()
    {
        var (anna, ben) = (park.Join("anna", delay: 0.1, jitter: 0), park.Join("ben", delay: 0.4, jitter: 0));
        park.Play(SubGameType.Parkour, anna, ben);
        foreach (var player in (ParkPlayer[])[anna, ben]) player.Do(App.ForceQuitSubGame);
        park.FindLobby(ben);
        park.Run(3);
        Assert.Null(Read(ben));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_present_is_offered_as_long_as_the_mate_is_there(bool isOffered)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Parkour, anna, ben);
        Run(new Sprinter(anna), new Sprinter(ben));
        park.RunUntil(() => ben.Window is UIParkourWin);
        var result = (UIParkourWin)ben.Window!;
        if (isOffered)
        {
            ben.Press(result.OnClickEnsure);
            park.RunUntil(() => ben.Window is UIParkourEndGift);
        }
        anna.Do(App.ForceQuitSubGame);
        park.RunUntil(() => ben.See(anna) is null);
        if (!isOffered) ben.Press(result.OnClickEnsure);
        park.Run(1);
        Assert.Null(ben.World.FindFirst<UIParkourEndGift>());
    }

    /// <summary>
    /// A wall opens only for two players together. A player who doesn't get through in time needs a checkpoint behind the wall to continue
    /// from.
    /// </summary>
    [Fact]
    public void After_each_wall_mates_find_a_checkpoint()
    {
        var courses = Enumerable.Range(0, 100).Select(seed => Server.Course.CreateRandom(new Random(seed)).Parts.ToList());
        foreach (var parts in courses.Where(parts => parts.Contains(Server.CoursePart.Wall)))
            Assert.Contains(parts[parts.IndexOf(Server.CoursePart.Wall) + 1], Server.CoursePart.Checkpoints);
    }

    /// <summary>On a slow connection, Ben still sees Anna standing on her switch, although she has already left it.</summary>
    [Fact]
    public void A_wall_that_one_mate_sees_open_is_open_for_both()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.3));
        Gather(anna, ben, areMates: true);
        var walls = new[] { anna, ben }.Select(Build).ToArray();
        StepOn(anna, "PKO_OBJ_red");
        park.Run(0.5);
        anna.Do(() => anna.Self!.ForceSetPosition(walls[0].Transform.Position + new Vector3(0, 0.1f, 1)));
        park.Run(0.1);
        StepOn(ben, "PKO_OBJ_blue");
        park.Run(1.5);
        Assert.All(walls, wall => Assert.False(wall.m_WallObj!.IsActive));

        // Add a wall to the course, because not every course has one.
        static L1Chunk1 Build(ParkPlayer player) => player.Do(() =>
        {
            var part = ResourceManager.Instance.LoadSceneObject("Assets/Art_Demo/Environment/Parkour/Prefabs/Chunk/DoubleSwitch")!;
            part.Transform.Position = new Vector3(60, 0, 0);
            var chunk = part.Get<L1Chunk1>()!;
            chunk.UpdateChunkId(99, 1);
            return chunk;
        });

        static void StepOn(ParkPlayer player, string name) => player.Do(
            () => player.Self!.ForceSetPosition(
                player.World.FindAll<ChunkDoubleSwitch>()
                    .Single(one => one.chunk.ChunkId == 99 && one.Object.Name == name).Transform.Position
                    + new Vector3(0, 0.1f, 0)));
    }

    [Fact]
    public void A_stone_stays_for_the_mate_who_still_stands_before_it()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.2));
        Gather(anna, ben, areMates: true);
        var floors = new[] { anna, ben }.Select(Build).ToArray();
        // Put both players side by side on the first stone.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(58.5f, 0.1f, 6)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(59.5f, 0.1f, 6)));
        park.Run(1);
        Assert.All(floors, floor => Assert.True(floor.Enabled));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(60, 0.1f, 21)));
        park.Run(6);
        Assert.All(floors, floor => Assert.True(floor.Enabled));

        static Collider Build(ParkPlayer player) => player.Do(() =>
        {
            var part = ResourceManager.Instance.LoadSceneObject("Assets/Art_Demo/Environment/Parkour/Prefabs/Chunk/Stones")!;
            part.Transform.Position = new Vector3(60, 0, 0);
            part.Get<LChunkBase>()!.UpdateChunkId(99, 1);
            return player.World.FindAll<ChunkDevices_Or_ChgM_EnC>()
                .Single(stone => stone.chunk.ChunkId == 99 && stone.Id == 3).m_Collider[0];
        });
    }

    [Fact]
    public void A_blessing_lets_the_mate_go_on_from_the_statue_and_the_bell_rings_for_all()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Gather(anna, ben, areMates: true);
        var statue = ben.Do(
            () =>
                ben.World.FindAll<RebornController>().First(
                    reborn => reborn.needPay && reborn.chunkObject.chunk.TrackId == Race(ben)!.chunkController.SelfTrackId()));
        var place = statue.Transform.Position;
        Assert.Equal(3, FallAt(anna, place).Z, 0.5f);

        ben.Do(() => ben.Self!.ForceSetPosition(place + new Vector3(1.5f, 0.1f, 0)));
        ben.Do(() => GameManager.Instance.Tap(Global.TAG_PKORebornGift, statue.Object));
        park.RunUntil(() => ben.Window is UIParkourBlessing);
        ben.Press(((UIParkourBlessing)ben.Window!).OnClickOk);
        park.RunUntil(() => anna.Do(() => anna.Self!.HasGoddessBuff));
        park.RunUntil(() => ben.Do(() => DataManager.Instance.goldCoin) == 500 - 30);
        Assert.Equal(place.Z, FallAt(anna, place).Z, 1f);

        var bells = new[] { anna, ben }.Select(player => player.Do(() => player.World.FindAll<ChunkProp_Bell>().Single())).ToArray();
        anna.Do(bells[0].OnClick);
        park.Run(0.3);
        Assert.All(bells, bell => Assert.Equal("Ring", bell.animator.StateName()));
    }

    /// <summary>Returns the last checkpoint on the player's track that works without a blessing.</summary>
    private static RebornChunk FindLastRest(ParkPlayer player) => player.Do(() => player.World.FindAll<RebornChunk>()
        .Where(chunk => chunk.Object.Name == "Checkpoint" && chunk.TrackId == Race(player)!.chunkController.SelfTrackId())
        .MaxBy(chunk => chunk.Transform.Position.Z)!);

    /// <summary>Lets a player stand at a position for a moment, and then fall off the course.</summary>
    /// <returns>The position at which the player continues.</returns>
    private Vector3 FallAt(ParkPlayer player, Vector3 place)
    {
        player.Do(() => player.Self!.ForceSetPosition(place + new Vector3(1.5f, 0.1f, -0.5f)));
        park.Run(0.5);
        player.Do(() => player.Self!.ForceSetPosition(place + new Vector3(30, -9, 0)));
        park.Run(1);
        return player.Self!.Transform.Position;
    }

    private static SceneParkourController? Race(ParkPlayer player) =>
        player.Do(
            () => GameManager.Instance.selfPlayer is null ? null : SceneMan.Instance.GetCurrentSceneController<SceneParkourController>());

    /// <summary>Returns the text of the question or message that the player sees, or null if there is none.</summary>
    private static string? Read(ParkPlayer player) =>
        player.Do(() => player.World.FindAll<UIMsgSecondaryConfirm>().FirstOrDefault()?.m_InfoTxt!.Value);

    /// <summary>Lets two players start a race from the park, with residents in the other places.</summary>
    /// <param name="areMates">Whether the two players are in the same team.</param>
    private void Gather(ParkPlayer anna, ParkPlayer ben, bool areMates = false)
    {
        anna.Do(() => SceneParkController.CreateParkourGroup(Game.Types.Type.ParkourLocal));
        park.RunUntil(() => anna.Window is UIMatchModel);
        var teams = anna.Do(() => MatchGroupController.Instance.GroupTeams);
        var residents = anna.Do(() => GameManager.Instance.OtherPlayers.Keys.Where(uid => uid != ben.Uid).ToArray());
        anna.Do(() => GameService.Instance.CommonTeamInvite(teams[areMates ? 0 : 1], ben.Uid));
        park.RunUntil(() => ben.Window is CommonTeamInviteeController);
        ben.Press(ben.World.FindAll<CommonTeamInviteeItemController>()[0].OnClickJoin);
        anna.Do(() => GameService.Instance.CommonTeamInvite(teams[areMates ? 1 : 0], residents[0]));
        anna.Do(() => GameService.Instance.CommonTeamInvite(teams[1], residents[1]));
        park.RunUntil(() => anna.Do(() => teams.TrueForAll(team => CommonTeamController.Instance.GetTeamByTeamID(team)!.Count == 2)));
        anna.Press(((UIMatchModel)anna.Window!).OnClickStartGame);
        park.RunUntil(() => Race(anna) is not null && Race(ben) is not null && anna.See(ben) is not null && ben.See(anna) is not null);
    }

    private static ParkourDataManager Data(ParkPlayer player) => player.Do(() => ParkourDataManager.Instance);

    private void Run(params Sprinter[] sprinters)
    {
        // Any course can be finished within three minutes, even with some falls.
        for (var i = 0; i < 180 * 60; i++)
        {
            var isRunning = false;
            foreach (var sprinter in sprinters) isRunning |= sprinter.Steer();
            if (!isRunning) return;
            park.Run();
        }
        Assert.Fail(string.Join("\n", sprinters.Select(sprinter => sprinter.Place)));
    }
}
