namespace Client.Tests.Session;

public sealed class SceneTests
{
    [Fact]
    public void Players_see_each_other_arrive_walk_and_leave()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null && ben.See(anna) is not null);
        // A new player must not appear inside another one.
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 0.9f, 2);

        anna.Do(() => anna.Self!.GoToPosition(new Vector3(3, 0, 4), null));
        park.Run(3);
        var place = anna.Self!.Transform.Position;
        Assert.InRange(Vector3.Distance(place, new Vector3(3, place.Y, 4)), 0, 0.7f);
        Assert.InRange(Vector3.Distance(place, ben.See(anna)!.Transform.Position), 0, 0.15f);
        Assert.InRange(anna.Self!.Transform.Angles.Y, 20, 60);
        Assert.Equal(anna.Self.Transform.Angles.Y, ben.See(anna)!.Transform.Angles.Y, 2f);

        anna.Do(() => GameService.Instance.ExitScene());
        park.Run(0.5);
        Assert.Null(ben.See(anna));
    }

    [Fact]
    public void Returning_player_stays_on_the_pier_when_someone_has_taken_their_place()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var edge = new System.Numerics.Vector3(120.2f, -14.12f, -69.4f);
        anna.Do(() => anna.Self!.ForceSetPosition(edge));
        park.Run(1);
        park.CloseClient(anna);
        ben.Do(() => ben.Self!.ForceSetPosition(edge));
        park.Run(1);
        anna = park.Join("anna");
        park.Run(2);
        Assert.InRange(anna.Self!.Transform.Position.Y, -14.2f, -13);
        Assert.InRange(Vector3.Distance(anna.Self.Transform.Position, ben.Self!.Transform.Position), 0.5f, 2);
    }

    [Fact]
    public void Loading_screen_stays_until_the_player_is_in_the_new_scene()
    {
        using var park = new TestPark();
        var anna = park.Join("anna", 0.3);
        var empty = 0;
        park.FrameFinished += () =>
            empty += anna.Do(() => anna.Self is null && UIRoot.Instance.m_ChangeSceneLoading!.Children.Count == 0) ? 1 : 0;
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.PetHomeScene, 0, null));
        park.RunUntil(() => anna.Do(() => anna.Self is not null && SceneMan.Instance.GetCurrentSceneType() == SceneType.PetHomeScene));
        Assert.Equal(0, empty);
    }

    [Theory]
    [InlineData(12, 60, "behind the ferris wheel")]
    [InlineData(-40, -12, "between the chess boards")]
    [InlineData(24, -30, "beyond a bench")]
    public void Player_finds_the_way_to_a_distant_place(float x, float z, string destination)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var hasArrived = false;
        anna.Do(() => anna.Self!.GoToPosition(new System.Numerics.Vector3(x, 0, z), () => hasArrived = true));
        for (var i = 0; i < 40 && !hasArrived; i++) park.Run(1);
        Assert.True(hasArrived, $"She stands at {anna.Self!.Transform.Position} instead of {destination}.");
    }

    [Fact]
    public void Player_reaches_the_new_destination_when_it_lies_in_the_opposite_direction()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var hasArrived = false;
        anna.Do(() => anna.Self!.GoToPosition(new System.Numerics.Vector3(0, 0, 25), null));
        park.RunUntil(() => anna.Self!.Transform.Position.Z > 4.5f);
        anna.Do(() => anna.Self!.GoToPosition(new System.Numerics.Vector3(0, 0, -25), () => hasArrived = true));
        for (var i = 0; i < 12 && !hasArrived; i++) park.Run(1);
        Assert.True(hasArrived, $"She stands at {anna.Self!.Transform.Position}.");
    }

    [Fact]
    public void Player_walks_around_a_bench_in_the_woods()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.Run(1);
        park.RunUntil(() => anna.Self is not null && anna.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.MainScene);
        var hasArrived = false;
        anna.Do(() => anna.Self!.GoToPosition(new System.Numerics.Vector3(13.9f, 0, 3.7f), () => hasArrived = true));
        for (var i = 0; i < 10 && !hasArrived; i++) park.Run(1);
        Assert.True(hasArrived, $"She stands at {anna.Self!.Transform.Position}.");
    }

    [Theory]
    [InlineData(60)]
    [InlineData(144)]
    public void Player_finds_the_way_down_from_the_top_of_the_jumping_course(double frameRate)
    {
        using var park = new TestPark(frameRate: frameRate);
        var anna = park.Join("anna");
        var hasArrived = false;
        anna.Do(() => anna.Self!.ForceSetPosition(new System.Numerics.Vector3(62.2f, 6.3f, 11.2f)));
        park.Run(0.5);
        Assert.InRange(anna.Self!.Transform.Position.Y, 6, 6.5f);
        anna.Do(() => anna.Self!.GoToPosition(new System.Numerics.Vector3(24, 0, -30), () => hasArrived = true));
        for (var i = 0; i < 40 && !hasArrived; i++) park.Run(1);
        Assert.True(hasArrived, $"She stands at {anna.Self!.Transform.Position}.");
    }

    [Fact]
    public void Walking_looks_smooth_over_a_slow_and_uneven_connection()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", 0.15, 0.06), park.Join("ben", 0.15, 0.06));
        park.RunUntil(() => ben.See(anna) is not null);
        ben.Do(() => ((OtherPlayer)ben.See(anna)!).SetLimitOptimizeState(true));
        anna.Do(() => anna.Self!.moveVector = new System.Numerics.Vector2(0, 1));
        park.Run(1);

        var steps = new List<float>();
        for (var frame = 0; frame < 90; frame++)
        {
            var before = ben.See(anna)!.Transform.Position;
            park.Run();
            steps.Add(Vector3.Distance(before, ben.See(anna)!.Transform.Position) * 60);
        }
        // The friend must see the player walk smoothly, at about 4 units per second.
        Assert.InRange(steps.Average(), 3.5f, 4.5f);
        Assert.InRange(steps.Max(), 4, 8);
        Assert.All(steps.Chunk(10), moment => Assert.InRange(moment.Average(), 2, 7));
        Assert.Equal("Run", ben.Do(() => ben.See(anna)!.Object.GetBelow<Animator>()!.GetStateName()));
    }

    [Fact]
    public void Player_does_not_pass_through_a_railing_on_a_friends_screen()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(-2, 0, 76)));
        anna.Hand.Press(Key.W, 4);
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, ben.See(anna)!.Transform.Position), 0, 0.5f);
    }

    [Fact]
    public void Friend_sees_the_player_on_the_correct_side_of_a_wall()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => ((OtherPlayer)ben.See(anna)!).SetLimitOptimizeState(true));
        // These positions are on opposite sides of a wall of the basketball machine.
        foreach (var x in new[] { 35.3f, 34 })
        {
            anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(x, 0.5f, 24)));
            park.Run(2);
        }
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, ben.See(anna)!.Transform.Position), 0, 0.5f);
    }

    [Fact]
    public void Overlapping_players_move_apart_but_stay_in_place_when_a_friend_runs_past()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", 0.1), park.Join("ben", 0.1));
        foreach (var player in new[] { anna, ben }) player.Do(() => player.Self!.ForceSetPosition(new Vector3(0, 0, 8)));
        park.Run(2);
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 0.5f, 2);

        var place = ben.Self.Transform.Position;
        anna.Do(() => anna.Self.ForceSetPosition(place - new Vector3(0, 0, 3)));
        park.Run(1);
        anna.Hand.Press(Key.W, 1.5);
        Assert.True(anna.Self.Transform.Position.Z > place.Z + 1);
        Assert.Equal(place, ben.Self.Transform.Position);
    }

    [Fact]
    public void Player_stops_walking_when_the_target_is_unreachable()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var block = anna.World.Find("world/env/RomanticPark/Facilities/JumpCourse/Block")!.Transform.Position + Vector3.UnitY / 2;
        anna.Do(() => anna.Self!.ForceSetPosition(block with { X = 50, Y = 0 }));
        ben.Do(() => ben.Self!.ForceSetPosition(block));
        park.Run(1);
        anna.Do(() => anna.Self!.GoToPosition(block, null));
        park.Run(10);
        Assert.False(anna.Self!.IsFollowing());

        // Start on land, and walk towards a place in the lake.
        anna.Do(() => anna.Self.ForceSetPosition(new Vector3(-20, 0, 10)));
        anna.Do(() => anna.Self.GoToPosition(new Vector3(-46.6f, 0, 22.6f), null));
        park.Run(25);
        Assert.False(anna.Self.IsFollowing());
        anna.Do(() => anna.Self.ForceSetPosition(block with { X = 50, Y = 0 }));

        // The friend on the high block may come down again, so the player must keep following them.
        anna.Do(() => anna.Self.FollowPlayer(anna.See(ben)));
        park.Run(10);
        var below = anna.Self.Transform.Position;
        park.Run(1);
        Assert.Equal(below, anna.Self.Transform.Position);
        ben.Do(() => ben.Self!.ForceSetPosition(block with { X = 48, Y = 0 }));
        park.Run(4);
        Assert.InRange(Vector3.Distance(anna.Self.Transform.Position, ben.Self!.Transform.Position), 0, 1.5f);
    }

    [Fact]
    public void Jump_while_running_is_visible_to_a_friend()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", 0.1, 0.1), park.Join("ben", 0.1, 0.1));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 4)));
        park.Run(1);
        var highest = 0f;
        park.FrameFinished += () => highest = Math.Max(highest, ben.See(anna)!.Transform.Position.Y);
        anna.World.Input.Frame.HeldKeys.Add(Key.W);
        park.Run(0.5);
        anna.Hand.Press(Key.Space);
        park.Run(2);
        Assert.InRange(highest, 1, 1.5f);
        Assert.InRange(ben.See(anna)!.Transform.Position.Y, 0, 0.1f);
    }

    [Fact]
    public void Friend_sees_the_player_on_top_of_a_block_after_a_jump()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(61.3f, 5.5f, 13.8f)));
        park.Run(1);
        ben.Do(() => ((OtherPlayer)ben.See(anna)!).SetLimitOptimizeState(true));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(62, 6.2f, 11.5f)));
        park.Run(2);
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, ben.See(anna)!.Transform.Position), 0, 0.1f);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.02)]
    [InlineData(0.2)]
    [InlineData(0.5)]
    public void Player_arrives_in_the_scene_that_they_chose_last(double secondsUntilChange)
    {
        using var park = new TestPark(residents: 8);
        var anna = park.Join("anna", delay: 0.05);
        var arrivals = new List<string>();
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, () => arrivals.Add("first")));
        if (secondsUntilChange > 0) park.Run(secondsUntilChange);
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.StageScene, 0, () => arrivals.Add("second")));
        park.Run(3);
        Assert.Equal(SceneType.StageScene, anna.Do(() => SceneMan.Instance.GetCurrentSceneType()));
        Assert.Equal("StageScene", anna.World.Scenes.LoadedScene);
        var expectedUids = park.Server.Find(anna.Uid)!.Scene!.Players.Select(player => player.Uid).Except([anna.Uid]).Order();
        Assert.Equal(expectedUids, anna.Do(() => GameManager.Instance.OtherPlayers.Keys.Order().ToList()));
        Assert.Equal(["first", "second"], arrivals);
        Assert.False(anna.Do(() => GameManager.Instance.IsChangingScene));
    }

    [Fact]
    public void Performer_who_slips_off_the_stage_is_asked_only_once_whether_to_leave()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.StageScene, 0, null));
        park.Run(1);
        anna.Do(() => GameService.Instance.EnterStage());
        park.Run(0.5);
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(9.2f, 0, 31)));
        park.RunUntil(() => FindQuestion() is not null);
        anna.Do(() => FindQuestion()!.OnBtnClick(1));
        park.Run(2);
        Assert.Null(FindQuestion());
        Assert.InRange(anna.Self!.Transform.Position.Y, 1.1f, 1.3f);

        UIMsgBox? FindQuestion() => anna.World.FindFirst<UIMsgBox>();
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void Player_on_the_way_to_a_lobby_is_not_called_back_by_a_contest(int frames)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.Run(1);
        anna.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
        park.Run(frames / 60.0);
        anna.Do(() => DataManager.Instance.SetActivityState(ActivityState.Start));
        park.RunUntil(() => anna.World.FindFirst<UIFormTeam>() is not null);
        park.Run(2);
        Assert.NotNull(anna.World.FindFirst<UIFormTeam>());
        Assert.Equal("Scene_Start", anna.World.Scenes.LoadedScene);
    }

    [Fact]
    public void Player_starts_at_the_centre_of_a_new_scene_and_returns_to_their_last_place()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        foreach (var (scene, lastPosition) in new[]
        {
            (SceneType.ParkScene, new Vector3(112, -14, -62)),
            (SceneType.MainScene, new Vector3(41, 0, 20)),
            (SceneType.StageScene, new Vector3(0, 0, -35))
        })
        {
            if (anna.Do(() => SceneMan.Instance.GetCurrentSceneType()) != scene)
            {
                anna.Do(() => GameManager.Instance.SwitchScene(scene, 0, null));
                park.Run(1);
            }
            Assert.InRange(anna.Self!.Transform.Position.Length(), 0, 3);
            anna.Do(() => anna.Self!.ForceSetPosition(lastPosition));
            park.Run(0.5);
        }
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.Run(1);
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, new Vector3(41, 0, 20)), 0, 3);
    }

    [Fact]
    public void Returning_player_stands_where_they_were_before()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var place = new Vector3(24, 0, -28);
        anna.Do(() => anna.Self!.ForceSetPosition(place));
        park.Run(1);
        park.Play(SubGameType.Gobang, anna);
        anna.Do(SubGameNavigation.ReturnToPark);
        park.RunUntil(() => anna.Self is not null);
        Assert.InRange(Vector3.Distance(place, anna.Self!.Transform.Position), 0, 0.5f);

        park.CloseClient(anna);
        anna = park.Join("anna");
        Assert.InRange(Vector3.Distance(place, anna.Self!.Transform.Position), 0, 0.5f);

        // A player who leaves while seated must start at the centre of the park next time.
        anna.Do(() => anna.World.FindFirst<ParkChairControl>()!.OnClickChairTip());
        park.Run(0.5);
        Assert.True(anna.Self!.IsCarried);
        park.CloseClient(anna);
        Assert.InRange(park.Join("anna").Self!.Transform.Position.Length(), 0, 0.5f);
    }

    [Fact]
    public void Returning_player_appears_beside_a_friend_who_has_taken_their_place()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var place = anna.Self!.Transform.Position;
        park.Play(SubGameType.Gobang, anna);
        ben.Do(() => ben.Self!.ForceSetPosition(place + Vector3.UnitX));
        park.Run(0.5);
        // Turn Ben to the side. The returning player must not block his camera.
        ben.Do(() => ben.Self!.GoToPosition(place, null));
        park.Run(1);
        anna.Do(SubGameNavigation.ReturnToPark);
        park.RunUntil(() => anna.Self is not null);
        park.Run(1);
        var way = anna.Self!.Transform.Position - ben.Self!.Transform.Position;
        Assert.InRange(way.Length(), 0.5f, 1.5f);
        Assert.InRange(Vector3.Dot(way, ben.World.Visuals.MainCamera!.Transform.Forward), -0.5f, 0.5f);
    }

    [Fact]
    public void Player_who_quit_at_the_closed_stage_returns_to_the_woods()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.StageScene, 0, null));
        park.Run(1);
        park.CloseClient(anna);
        anna = park.Join("anna");
        Assert.Equal(SceneType.MainScene, anna.Do(() => SceneMan.Instance.GetCurrentSceneType()));
    }

    [Fact]
    public void New_player_chooses_an_avatar_and_a_name_that_everyone_sees()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Connect("anna"), park.Join("ben"));
        park.RunUntil(() => anna.Window is ChooseAvatarController);
        var choice = (ChooseAvatarController)anna.Window!;
        anna.Press(
            choice.list.Rows.Select(row => row.Get<ChooseAvatarItemController>()!).First(item => item.GetAvatarID() == 300003).OnClick);
        anna.Do(() => choice._name.Value = " 安娜 ");
        anna.Press(choice.OnEndEdit);
        var isBoy = !anna.Self!.playerData.isMale;
        anna.Press(choice.OnClickSex);
        anna.Press(choice.OnConfirm);
        park.Run(1);
        foreach (var seen in new[] { anna.Self, ben.See(anna)! })
            Assert.Equal((300003, "安娜", isBoy), (seen.avatarID, seen.playerData.nick_name, seen.playerData.isMale));
        Assert.IsType<NewUserNoticeController>(anna.Window);
    }

    [Fact]
    public void Player_can_leave_and_enter_the_park_several_times()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        for (var round = 0; round < 5; round++)
        {
            anna.Do(() => App.QuitToGameEntry());
            park.Run();
            Assert.Null(anna.Self);
            // The client must stay connected while it loads the world again.
            Assert.True(anna.Do(() => GameService.Instance.IsLogin));
            park.RunUntil(() => anna.Self is not null);
        }
    }
}
