namespace Client.Tests.Session;

public sealed class SceneTests
{
    [Fact]
    public void Players_see_each_other_come_walk_and_leave()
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
    public void Whoever_comes_back_to_the_pier_stays_on_it_though_somebody_has_their_place()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var edge = new System.Numerics.Vector3(120.2f, -14.12f, -69.4f);
        anna.Do(() => anna.Self!.ForceSetPosition(edge));
        park.Run(1);
        park.Leave(anna);
        ben.Do(() => ben.Self!.ForceSetPosition(edge));
        park.Run(1);
        anna = park.Join("anna");
        park.Run(2);
        Assert.InRange(anna.Self!.Transform.Position.Y, -14.2f, -13);
        Assert.InRange(Vector3.Distance(anna.Self.Transform.Position, ben.Self!.Transform.Position), 0.5f, 2);
    }

    [Fact]
    public void A_scene_shows_itself_with_the_player_in_it()
    {
        using var park = new TestPark();
        var anna = park.Join("anna", 0.3);
        var empty = 0;
        park.Lived += () => empty += anna.Do(() => anna.Self is null && UIRoot.Instance.m_ChangeSceneLoading!.Children.Count == 0) ? 1 : 0;
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.PetHomeScene, 0, null));
        park.RunUntil(() => anna.Do(() => anna.Self is not null && SceneMan.Instance.GetCurrentSceneType() == SceneType.PetHomeScene));
        Assert.Equal(0, empty);
    }

    [Theory]
    [InlineData(12, 60, "behind the ferris wheel")]
    [InlineData(-40, -12, "between the chess boards")]
    [InlineData(24, -30, "beyond a bench")]
    public void A_tap_far_away_finds_the_way_there(float x, float z, string where)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var hasArrived = false;
        anna.Do(() => anna.Self!.GoToPosition(new System.Numerics.Vector3(x, 0, z), () => hasArrived = true));
        for (var i = 0; i < 40 && !hasArrived; i++) park.Run(1);
        Assert.True(hasArrived, $"She stands at {anna.Self!.Transform.Position} instead of {where}.");
    }

    [Fact]
    public void Who_is_sent_back_on_the_way_does_not_stop_where_they_were_before()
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
    public void Who_taps_behind_a_bench_in_the_woods_walks_around_it()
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
    public void Who_has_won_the_goblet_is_led_down_from_its_block(double frameRate)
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
        // The player walks 4 units per second. Their friend must see them neither jump nor stop.
        Assert.InRange(steps.Average(), 3.5f, 4.5f);
        Assert.InRange(steps.Max(), 4, 8);
        Assert.All(steps.Chunk(10), moment => Assert.InRange(moment.Average(), 2, 7));
        Assert.Equal("Run", ben.Do(() => ben.See(anna)!.Object.GetBelow<Animator>()!.StateName()));
    }

    [Fact]
    public void Who_runs_against_a_rail_is_seen_before_it()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(-2, 0, 76)));
        anna.Hand.Press(Key.W, 4);
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, ben.See(anna)!.Transform.Position), 0, 0.5f);
    }

    [Fact]
    public void Who_has_come_around_something_is_seen_behind_it()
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
    public void Who_comes_to_stand_in_a_friend_goes_aside_and_nobody_does_for_who_runs_past()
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
    public void Nobody_runs_for_ever_against_what_they_are_sent_to()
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

        // This place is in the lake, where players can't walk.
        anna.Do(() => anna.Self.ForceSetPosition(new Vector3(-20, 0, 10)));
        anna.Do(() => anna.Self.GoToPosition(new Vector3(-46.6f, 0, 22.6f), null));
        park.Run(25);
        Assert.False(anna.Self.IsFollowing());
        anna.Do(() => anna.Self.ForceSetPosition(block with { X = 50, Y = 0 }));

        // A friend on a high block may come down again, so the player must keep following them.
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
    public void A_jump_on_the_way_is_seen_as_one()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", 0.1, 0.1), park.Join("ben", 0.1, 0.1));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 4)));
        park.Run(1);
        var highest = 0f;
        park.Lived += () => highest = Math.Max(highest, ben.See(anna)!.Transform.Position.Y);
        anna.World.Input.Frame.Keys.Add(Key.W);
        park.Run(0.5);
        anna.Hand.Press(Key.Space);
        park.Run(2);
        Assert.InRange(highest, 1, 1.5f);
        Assert.InRange(ben.See(anna)!.Transform.Position.Y, 0, 0.1f);
    }

    /// <summary>Moving the player directly looks to others like a jump whose updates arrive late.</summary>
    [Fact]
    public void Who_has_jumped_onto_the_next_block_does_not_hang_at_its_side()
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
    public void Who_changes_their_mind_on_the_way_stands_among_those_who_are_there(double after)
    {
        using var park = new TestPark(residents: 8);
        var anna = park.Join("anna", delay: 0.05);
        var arrivals = new List<string>();
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, () => arrivals.Add("first")));
        if (after > 0) park.Run(after);
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.StageScene, 0, () => arrivals.Add("second")));
        park.Run(3);
        Assert.Equal(SceneType.StageScene, anna.Do(() => SceneMan.Instance.GetCurrentSceneType()));
        Assert.Equal("StageScene", anna.World.Scenes.Active);
        var there = park.Server.Find(anna.Uid)!.Scene!.Players.Select(player => player.Uid).Except([anna.Uid]).Order();
        Assert.Equal(there, anna.Do(() => GameManager.Instance.OtherPlayers.Keys.Order().ToList()));
        Assert.Equal(["first", "second"], arrivals);
        Assert.False(anna.Do(() => GameManager.Instance.IsTravelling));
    }

    [Fact]
    public void Whoever_stays_on_the_stage_is_asked_once_though_they_have_slipped_off_its_edge()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.StageScene, 0, null));
        park.Run(1);
        anna.Do(() => GameService.Instance.EnterStage());
        park.Run(0.5);
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(9.2f, 0, 31)));
        park.RunUntil(() => Question() is not null);
        anna.Do(() => Question()!.OnBtnClick(1));
        park.Run(2);
        Assert.Null(Question());
        Assert.InRange(anna.Self!.Transform.Position.Y, 1.1f, 1.3f);

        UIMsgBox? Question() => anna.World.FindFirst<UIMsgBox>();
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void A_contest_that_begins_calls_nobody_back_who_goes_to_a_lobby(int frames)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.Run(1);
        anna.Do(() => SubGameNavigation.GoTo(SubGameType.Gobang));
        park.Run(frames / 60.0);
        anna.Do(() => DataManager.Instance.SetActivityState(ActivityState.Start));
        park.RunUntil(() => anna.World.FindFirst<UIFormTeam>() is not null);
        park.Run(2);
        Assert.NotNull(anna.World.FindFirst<UIFormTeam>());
        Assert.Equal("Scene_Start", anna.World.Scenes.Active);
    }

    [Fact]
    public void Every_kind_of_scene_has_its_own_beginning_and_is_found_again_as_it_was_left()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        foreach (var (scene, far) in new[]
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
            anna.Do(() => anna.Self!.ForceSetPosition(far));
            park.Run(0.5);
        }
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.Run(1);
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, new Vector3(41, 0, 20)), 0, 3);
    }

    [Fact]
    public void Who_comes_back_stands_where_they_stood()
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

        park.Leave(anna);
        anna = park.Join("anna");
        Assert.InRange(Vector3.Distance(place, anna.Self!.Transform.Position), 0, 0.5f);

        // A player who leaves during a ride returns to the centre, because there may be no ground where the ride was.
        anna.Do(() => anna.World.FindFirst<ParkChairControl>()!.OnClickChairTip());
        park.Run(0.5);
        Assert.True(anna.Self!.IsCarried);
        park.Leave(anna);
        Assert.InRange(park.Join("anna").Self!.Transform.Position.Length(), 0, 0.5f);
    }

    [Fact]
    public void Who_comes_back_to_where_a_friend_stands_by_now_stands_abreast_of_them()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var place = anna.Self!.Transform.Position;
        park.Play(SubGameType.Gobang, anna);
        ben.Do(() => ben.Self!.ForceSetPosition(place + Vector3.UnitX));
        park.Run(0.5);
        // Ben turns to the side, but his camera doesn't. Anna must not block his camera when she returns.
        ben.Do(() => ben.Self!.GoToPosition(place, null));
        park.Run(1);
        anna.Do(SubGameNavigation.ReturnToPark);
        park.RunUntil(() => anna.Self is not null);
        park.Run(1);
        var way = anna.Self!.Transform.Position - ben.Self!.Transform.Position;
        Assert.InRange(way.Length(), 0.5f, 1.5f);
        Assert.InRange(Vector3.Dot(way, ben.World.Visuals.Main!.Transform.Forward), -0.5f, 0.5f);
    }

    [Fact]
    public void Whoever_was_at_the_stage_when_they_left_begins_in_the_woods_once_it_has_closed()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.StageScene, 0, null));
        park.Run(1);
        park.Leave(anna);
        anna = park.Join("anna");
        Assert.Equal(SceneType.MainScene, anna.Do(() => SceneMan.Instance.GetCurrentSceneType()));
    }

    [Fact]
    public void A_new_player_chooses_who_to_be_and_everybody_sees_it()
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
    public void The_world_can_be_left_and_entered_again_and_again()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        for (var round = 0; round < 5; round++)
        {
            anna.Do(() => App.QuitToGameEntry());
            park.Run();
            Assert.Null(anna.Self);
            // The client stays connected. It only loads the world again, beginning with the start scene.
            Assert.True(anna.Do(() => GameService.Instance.IsLogin));
            park.RunUntil(() => anna.Self is not null);
        }
    }
}
