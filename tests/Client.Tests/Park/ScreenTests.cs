using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.Park;

public sealed class ScreenTests
{
    /// <summary>A window without focus runs slowly on purpose, so the game must not lower the picture quality because of that.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_slow_game_gets_a_cheaper_picture_but_not_while_the_player_looks_elsewhere(bool isLookedAt)
    {
        using var park = new TestPark(frameRate: 15);
        var anna = park.Connect("anna");
        anna.World.Visuals.Quality = 3;
        anna.World.HasFocus = isLookedAt;
        park.Run(110);
        Assert.Equal(isLookedAt ? 1 : 3, anna.World.Visuals.Quality);
    }

    [Fact]
    public void Things_are_marked_from_nearby_and_used_by_a_click()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var board = anna.World.Find("ParkNotice")!;
        var rides = anna.World.FindAll<IHasInteractiveTip>().SelectMany(ride => ride.Tips).ToList();
        foreach (var (thing, range) in ((SceneObject, float)[])
            [(First(Global.TAG_PARKCHAIR), 6), (First(Global.TAG_ParkCannon), 3), (board, 12)])
        {
            var mark = Mark(thing);
            foreach (var (distance, isShown) in ((float, bool)[])[(range + 0.1f, false), (range - 0.1f, true), (range + 0.1f, false)])
            {
                anna.Do(() => anna.Self!.ForceSetPosition(thing.Transform.Position - new Vector3(0, 0, distance)));
                Assert.Equal(isShown, anna.Do(mark.NeedShow));
            }
        }

        var tip = Mark(board);
        anna.Do(() => anna.Self!.ForceSetPosition(board.Transform.Position - new Vector3(0, 0, 8)));
        park.Run(0.1);
        Assert.True(tip.Object.IsActive);
        anna.Press(tip.OnClickInteractive);
        park.Run(1);
        Assert.NotEmpty(Assert.IsType<UIParkNotice>(anna.Window).msg.Value);
        anna.Do(() => tip.Ban(true));
        park.Run();
        Assert.False(tip.Object.IsActive);

        SceneObject First(string type) => rides.First(tip => tip.Type == type).Thing;

        InteractiveTip Mark(SceneObject thing) => anna.Do(() => MainUI.Instance!.GetInteractiveTip(thing))!;
    }

    [Theory]
    [InlineData(50, 20)]
    [InlineData(-20, 25)]
    public void Marks_are_not_hidden_behind_the_couple_s_bag_or_the_buttons(float turn, float pitch)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var rod = anna.World.FindAll<IHasInteractiveTip>().SelectMany(ride => ride.Tips).First(tip => tip.Type == Global.TAG_Fishing).Thing;
        anna.Do(() =>
        {
            anna.Self!.ForceSetPosition(rod.Transform.Position with { Y = 0 } + new Vector3(8, 0, 0));
            CameraController.Instance!.LookForward(Vector3.Transform(-Vector3.UnitX, Angle.ToRotation(0, turn, 0)), pitch);
        });
        park.Run(0.1);
        anna.Do(() =>
        {
            var mark = MainUI.Instance!.GetInteractiveTip(rod)!.Object;
            Assert.True(mark.IsActive);
            var place = mark.Get<UIRect>()!.ToSurface(default);
            Assert.DoesNotContain(anna.World.FindAll<CornerPlace>(), thing => thing.Get<UIRect>()!.Contains(place));
        });
    }

    /// <summary>After getting up from this swing, the player sees its icon in front of the wishing tree's icon.</summary>
    [Fact]
    public void Marks_stand_beside_each_other()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var (tree, swing) = (Find("WishingTree"), Find("ParkSwing3"));
        // Move the player back step by step, so that the nearer icon passes in front of the farther one.
        for (var distance = 0; distance < 6; distance++)
        {
            anna.Do(() =>
            {
                var way = Vector3.Normalize(tree.Transform.Position - swing.Transform.Position);
                anna.Self!.ForceSetPosition(swing.Transform.Position - way * distance);
                CameraController.Instance!.LookForward(way, 15);
            });
            park.Run(0.5);
            var marks = anna.World.FindAll<InteractiveTip>().Select(mark => mark.Get<UIRect>()!.ToSurface(default)).ToList();
            Assert.All(marks, mark => Assert.DoesNotContain(marks, other => other != mark && Vector2.Distance(mark, other) < 100));
        }

        SceneObject Find(string name) => anna.World.Find("world/env/RomanticPark/Facilities/" + name)!;
    }

    /// <summary>Lets two players join and stand side by side. The second one shows an emoji above their head.</summary>
    private static (ParkPlayer Anna, ParkPlayer Ben) JoinWithFeeling(TestPark park)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null);
        ben.Do(() => ben.Self!.ForceSetPosition(anna.Self!.Transform.Position + new Vector3(3, 0, 0)));
        anna.Do(() => anna.See(ben)!.playerTip!.emojiPanel.IsActive = true);
        park.Run(2);
        return (anna, ben);
    }

    [Fact]
    public void No_name_or_feeling_lies_under_the_card_in_the_corner_or_is_cut_by_the_edge()
    {
        using var park = new TestPark();
        var (anna, ben) = JoinWithFeeling(park);
        anna.Do(() =>
        {
            var tag = anna.See(ben)!.playerTip!.tag;
            var (plate, card) = (tag.plate.Get<UIRect>()!, MainUI.Instance!.Object.FindBelow("me")!.Get<CornerPlace>()!.Get<UIRect>()!);
            var camera = anna.World.Visuals.Main!;
            var middle = anna.World.Surface.Size / 2;
            foreach (var (place, shown) in new[]
            {
                (card.ToSurface(card.Corner + card.Actual / 2), 0), (middle + new Vector2(300, 0), 1), (middle with { X = 10 }, 0),
            })
            {
                Put(place);
                Assert.Equal((shown, shown), (tag.plate.Alpha, tag.feeling!.Alpha));
            }

            void Put(Vector2 place)
            {
                var way = camera.RayThrough(place);
                tag.Follow(camera, way.Origin + way.Direction * 6, true);
                tag.ShowAll();
            }
        });
    }

    [Fact]
    public void A_feeling_stands_small_where_it_would_cover_a_name_or_a_sign()
    {
        using var park = new TestPark();
        var (anna, ben) = JoinWithFeeling(park);
        anna.Do(() =>
        {
            var (tag, own) = (anna.See(ben)!.playerTip!.tag, anna.Self!.playerTip!.tag.plate.Get<UIRect>()!);
            var sign = new SceneObject("sign").Add<TextInWorld>();
            sign.Text = "开门";
            var camera = anna.World.Visuals.Main!;
            var free = anna.World.Surface.Size / 2 + new Vector2(400, -100);
            sign.Transform.Position = Find(free + new Vector2(0, 400));
            Assert.Equal(1, SizeAt(free));
            Assert.Equal(0.5f, SizeAt(own.ToSurface(own.Corner + own.Actual / 2) - new Vector2(0, 110)));
            Assert.Equal(1, SizeAt(free));
            Assert.Equal(0.5f, SizeAt(free + new Vector2(0, 300)));

            float SizeAt(Vector2 place)
            {
                tag.Follow(camera, Find(place), true);
                for (var i = 0; i < 60; i++) tag.ShowAll();
                return tag.feeling!.Transform.LocalScale.X;
            }

            Vector3 Find(Vector2 place) => camera.ToWorld(place, 6);
        });
    }

    [Theory]
    [InlineData(0, 0, 1)]
    [InlineData(100, 1, 0.5f)]
    [InlineData(300, 1, 1)]
    public void No_half_feeling_looks_out_from_behind_another_and_signs_make_way(float aside, float farther, float size)
    {
        using var park = new TestPark();
        var (anna, ben) = JoinWithFeeling(park);
        anna.Do(() =>
        {
            var (far, near) = (anna.Self!.playerTip!.tag, anna.See(ben)!.playerTip!.tag);
            far.feeling!.Object.IsActive = true;
            var camera = anna.World.Visuals.Main!;
            var free = anna.World.Surface.Size / 2 + new Vector2(400, -100);
            for (var i = 0; i < 60; i++)
            {
                far.Follow(camera, camera.ToWorld(free, 8), true);
                near.Follow(camera, camera.ToWorld(free + new Vector2(aside, 0), 5), true);
                near.ShowAll();
            }
            Assert.Equal((farther, 1), (far.feeling.Alpha, near.feeling!.Alpha));
            Assert.Equal(size, near.feeling.Transform.LocalScale.X);
            var place = near.feeling.Get<UIRect>()!.ToSurface(default);
            Assert.True(anna.World.Visuals.IsCovered!(place, Vector2.One));
            Assert.False(anna.World.Visuals.IsCovered!(place + new Vector2(0, 200), Vector2.One));
        });
    }

    [Fact]
    public void No_half_name_is_read_beside_a_feeling()
    {
        using var park = new TestPark();
        var (anna, ben) = JoinWithFeeling(park);
        anna.Do(() =>
        {
            var (far, near) = (anna.Self!.playerTip!.tag, anna.See(ben)!.playerTip!.tag);
            var camera = anna.World.Visuals.Main!;
            var free = anna.World.Surface.Size / 2 + new Vector2(400, -100);
            far.Follow(camera, camera.ToWorld(free, 8), true);
            near.Follow(camera, camera.ToWorld(free, 5), true);
            var (name, bubble) = (far.plate.Get<UIRect>()!, near.feeling!.Get<UIRect>()!);
            var way = name.ToSurface(name.Corner + name.Actual / 2) - bubble.ToSurface(default);
            foreach (var (aside, shown) in new[] { (0, 0), (300, 1), (name.Actual.X / 2, 0) })
            {
                near.Follow(camera, camera.ToWorld(free + way + new Vector2(aside, -30), 5), true);
                far.Follow(camera, camera.ToWorld(free, 8), true);
                far.ShowAll();
                Assert.Equal(shown, far.plate.Alpha);
            }
        });
    }

    [Theory]
    [InlineData("ParkNotice", 11.5f)]
    [InlineData("ParkNotice", 16)]
    [InlineData("RomanticCamera", 16)]
    public void Whoever_clicks_a_board_from_afar_walks_up_and_reads_it(string name, float distance)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var board = anna.World.FindAll<BoxCollider>().First(board => board.Object.Name == name).Object;
        anna.Do(() => anna.Self!.ForceSetPosition(board.Transform.Position - distance * Vector3.Normalize(board.Transform.Position)));
        park.Run(0.1);
        anna.Do(() => GameManager.Instance.Tap(board.Tag, board));
        park.RunUntil(() => anna.Window is UIParkNotice or TrainPhotoViewController);
        park.Run(1);
        Assert.Equal(0, anna.Self!.playerData.speed);
    }

    [Theory]
    [InlineData(Global.TAG_BasketballMachine)]
    [InlineData(Global.TAG_ParkCannon)]
    [InlineData(Global.TAG_GobangSlot)]
    [InlineData(Global.TAG_PARKCHAIR)]
    public void Whoever_stands_at_a_thing_still_reads_their_own_name(string kind)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var thing = anna.World.FindAll<IHasInteractiveTip>().SelectMany(ride => ride.Tips).First(tip => tip.Type == kind).Thing;
        anna.Do(() => anna.Self!.ForceSetPosition(thing.Transform.Position with { Y = 0 } + Vector3.UnitX));
        park.Run(0.5);
        anna.Do(() =>
        {
            var mark = MainUI.Instance!.GetInteractiveTip(thing)!.Object;
            var name = anna.World.FindAll<PlayerTip>().Single(tip => tip.nameText.Value == "anna").nameText.Object;
            Assert.True(mark.IsActive && name.IsActiveInTree);
            Assert.True(Edge(mark, 0) > Edge(name, 1));
        });

        static float Edge(SceneObject part, float up) =>
            part.Get<UIRect>() is { } rect ? rect.ToSurface(rect.Corner + rect.Actual * up).Y : 0;
    }

    [Fact]
    public void A_name_is_over_its_head_from_the_first_picture_on()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(6, 0, -6)));
        park.Run(0.5);
        park.Connect("ben");
        for (var seen = 0; seen < 5; park.Run())
        {
            var tip = anna.World.FindAll<PlayerTip>().Find(tip => tip.nameText.Value == "ben");
            if (tip is not { content.IsActiveInTree: true }) continue;
            seen++;
            anna.Do(() =>
            {
                var ben = GameManager.Instance.OtherPlayers.Values.Single(other => other.playerData.nick_name == "ben");
                var place = anna.World.Visuals.Main!.ToScreen(ben.GetAvatarHeadObj()!.Transform.Position);
                Assert.InRange(tip.Get<UIRect>()!.ToSurface(default).X, place.X - 5, place.X + 5);
            });
        }
    }

    [Fact]
    public void Of_two_names_in_one_place_that_of_whom_one_sees_is_read()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var (self, eye) = anna.Do(() => (anna.Self!.Transform.Position, anna.World.Visuals.Main!.Transform));
        // The other player's name is visible only if they stand beside the player, not behind them or in front of them.
        foreach (var (behind, aside, isRead) in new[] { (0.7f, 0, false), (1.3f, 0, false), (0.7f, 1.2f, true), (-0.7f, 0, false) })
        {
            var ahead = Vector3.Normalize(eye.Forward with { Y = 0 });
            ben.Do(() => ben.Self!.ForceSetPosition(self + ahead * behind + eye.Right * aside));
            park.Run(1.5);
            Assert.Equal(isRead, IsRead("ben"));
            Assert.True(IsRead("anna"));
        }

        bool IsRead(string name) =>
            anna.World.FindAll<PlayerTip>().Single(tip => tip.nameText.Value == name) is { content.IsActive: true, tag.plate.Alpha: > 0 };
    }

    [Theory]
    [InlineData(-10, 7, 0, "anna")]
    [InlineData(-10, 7, 2, "anna ben")]
    [InlineData(8, 5, 0, "ben")]
    [InlineData(8, 5, 2, "anna ben")]
    public void No_name_lies_over_a_face_before_or_behind_it(float pitch, float distance, float aside, string read)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var place = anna.Do(() =>
        {
            var eye = anna.World.Visuals.Main!.Transform;
            var ahead = Vector3.Normalize(eye.Forward with { Y = 0 });
            CameraController.Instance!.LookForward(ahead, pitch);
            return anna.Self!.Transform.Position + ahead * distance + eye.Right * aside;
        });
        ben.Do(() => ben.Self!.ForceSetPosition(place));
        park.Run(1.5);
        var tips = anna.World.FindAll<PlayerTip>().Where(tip => tip is { content.IsActive: true, tag.plate.Alpha: > 0 });
        Assert.Equal(read, string.Join(' ', tips.Select(tip => tip.nameText.Value).Intersect(["anna", "ben"]).Order()));
    }

    /// <summary>
    /// The name of a player behind a machine would look like the machine's name. Above someone's hat, it would look like that person's
    /// name.
    /// </summary>
    [Fact]
    public void Whoever_is_hidden_by_a_thing_or_seen_over_a_hat_has_no_name_there()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        var machine = anna.World.FindAll<BasketballMachine>()[0].Transform.Position;
        anna.Do(() =>
        {
            anna.Self!.ForceSetPosition(machine + new Vector3(0, 0, 9));
            CameraController.Instance!.LookForward(-Vector3.UnitZ, 10);
        });
        foreach (var (ofBen, ofCarl, read) in new[]
            {
                (new Vector3(0, 0, -4), new Vector3(2.5f, 0, -4), "carl"),
                (new Vector3(2.5f, 0, 3), new Vector3(2.5f, 0, -1), ""),
            })
        {
            ben.Do(() => ben.Self!.ForceSetPosition(machine + ofBen));
            carl.Do(() => carl.Self!.ForceSetPosition(machine + ofCarl));
            park.Run(1.5);
            var tips = anna.World.FindAll<PlayerTip>().Where(tip => tip is { content.IsActive: true, tag.plate.Alpha: > 0 });
            Assert.Equal(read, string.Join(' ', tips.Select(tip => tip.nameText.Value).Intersect(["ben", "carl"]).Order()));
        }
    }

    [Fact]
    public void Who_stands_right_before_the_camera_is_not_seen_and_has_no_name_there()
    {
        using var park = new TestPark();
        var far = park.Join("cleo");
        far.Do(() => far.Self!.ForceSetPosition(new Vector3(0, 0, -45)));
        park.Run(1);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var (distance, isSeen) in new[] { (9f, true), (4f, true), (2.5f, false) })
        {
            var place = anna.Do(() =>
            {
                var eye = anna.World.Visuals.Main!.Transform;
                return eye.Position + Vector3.Normalize(eye.Forward with { Y = 0 }) * distance + eye.Right * 0.6f;
            });
            ben.Do(() => ben.Self!.ForceSetPosition(place with { Y = 0 }));
            park.Run(1);
            Assert.Equal(isSeen, Tip("ben").content.IsActive);
            // The name of the player who is nearer to the camera is drawn on top.
            if (isSeen) Assert.Equal(distance < 5, Tip("ben").Object.ChildIndex > Tip("anna").Object.ChildIndex);
        }

        PlayerTip Tip(string name) => anna.World.FindAll<PlayerTip>().Single(tip => tip.nameText.Value == name);
    }

    [Fact]
    public void The_way_to_the_woods_and_back_leads_through_the_window_of_places()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        Assert.True(Screen().mapBtn.IsActive);
        foreach (var (scene, go) in ((SceneType, Action<TransferSceneController>)[])
            [(SceneType.MainScene, places => places.OnClickMain()), (SceneType.ParkScene, places => places.OnClickPark())])
        {
            anna.Press(Screen().OnClickHome);
            park.Run(1);
            anna.Do(() => go(Assert.IsType<TransferSceneController>(anna.Window)));
            park.RunUntil(() => anna.Self is not null && anna.Do(() => SceneMan.Instance.GetCurrentSceneType()) == scene);
            park.Run(0.5);
            Assert.Equal(scene == SceneType.ParkScene, Screen().mapBtn.IsActive);
        }
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(5, 0, 5)));
        anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UITransferScene));
        park.Run(1);
        anna.Press(((TransferSceneController)anna.Window!).OnClickPark);
        Assert.InRange((anna.Self!.Transform.Position with { Y = 0 }).Length(), 0, 2);

        MainUI Screen() => anna.Do(() => MainUI.Instance!);
    }

    [Fact]
    public void Dice_come_to_rest_on_one_face_for_everybody()
    {
        const int dice = 31;
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null);
        anna.Do(() => GameService.Instance.SendEmoji(dice));
        park.RunUntil(() => ben.See(anna)!.playerData.emoji is not 0);
        Assert.Equal(dice, ben.See(anna)!.playerData.emoji);
        park.Run(4);
        var face = ben.See(anna)!.playerData.emoji;
        Assert.Contains(face, ben.Do(() => TableManager.Instance.GetEmojiByID(dice)!.EmojiIDs!));
        Assert.Equal(face, anna.Self!.playerData.emoji);
    }

    [Fact]
    public void Who_drags_the_view_on_and_on_still_looks_all_the_way_up()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var size = anna.World.Surface.Size;
        for (var i = 0; i < 2; i++) anna.Hand.Drag(new Vector2(0.7f, 0.05f) * size, new Vector2(0.7f, 0.95f) * size);
        Assert.Equal(315, anna.Do(() => CameraController.Instance!.tpCameraPosObj.Transform.Angles.X), 0.1f);
    }

    [Fact]
    public void Keys_move_nobody_while_a_window_stands_before_the_world()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UITransferScene));
        park.Run(1);
        var start = anna.Self!.Transform.Position;
        anna.Do(() => anna.World.Input.Frame.Keys.Add(Key.W));
        park.Run(1);
        Assert.Equal(start, anna.Self!.Transform.Position);
        anna.Do(() => anna.Window!.Close());
        park.Run(2);
        Assert.True(Vector3.Distance(start, anna.Self!.Transform.Position) > 1);
    }

    [Fact]
    public void Escape_says_no_to_a_ride()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.WalkInto("ParkCarouselCollider");
        park.RunUntil(() => anna.Self!.IsFrozen);
        park.Run(0.5);
        anna.Do(() => anna.World.Input.Frame.Keys.Add(Key.Escape));
        park.Run(1);
        Assert.Null(anna.World.FindFirst<UIMsgSecondaryConfirm>());
        Assert.False(anna.Self!.IsFrozen);
    }

    /// <summary>In a long frame, a click that opens a window and a press of the Escape key can arrive together.</summary>
    [Fact]
    public void Escape_in_the_frame_in_which_a_window_opens_closes_it()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UITransferScene));
        anna.Hand.Press(Key.Escape);
        park.Run(0.5);
        Assert.Null(anna.Do(() => UIRoot.Front));
    }

    /// <summary>Enter and Escape both close a message with a single button. Enter doesn't answer a question with several buttons.</summary>
    [Theory]
    [InlineData("好的", Key.Escape, 0)]
    [InlineData("好的", Key.Enter, 0)]
    [InlineData("离开|留下", Key.Escape, 1)]
    [InlineData("离开|留下", Key.Enter, null)]
    public void Keys_answer_a_message(string buttons, Key key, int? expected)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        object? pressed = null;
        anna.Do(() => UIManager.Instance.ShowMsgBox("…", buttons, button => pressed = button));
        park.Run(0.5);
        anna.Hand.Press(key);
        park.Run(0.5);
        Assert.Equal(expected, pressed);
        // The Enter key that closes a message must not open the chat as well.
        Assert.Null(anna.World.FindFirst<MainWorldChat>());
    }

    [Fact]
    public void Friends_who_arrive_one_after_the_other_stand_in_nobodys_view()
    {
        using var park = new TestPark();
        var friends = new[] { "anna", "ben", "carl", "dora" }.Select(name => park.Join(name)).ToList();
        var places = friends.Select(friend => friend.Self!.Transform.Position).OrderBy(place => place.X).ToList();
        Assert.All(places.Zip(places.Skip(1)), pair => Assert.InRange(pair.Second.X - pair.First.X, 0.9f, 1.1f));
    }

    [Fact]
    public void Two_who_follow_the_same_friend_stand_beside_each_other()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        foreach (var (player, x) in new[] { (anna, 0f), (ben, 6), (carl, 6) })
            player.Do(() => player.Self!.ForceSetPosition(new Vector3(x, 0, 5)));
        park.Run(0.5);
        foreach (var player in new[] { ben, carl }) player.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
        park.Run(6);
        Vector3 Place(ParkPlayer player) => player.Self!.Transform.Position;
        Assert.InRange(Vector3.Distance(Place(ben), Place(carl)), 1.2f, 1.9f);
        foreach (var player in new[] { ben, carl }) Assert.InRange(Vector3.Distance(Place(player), Place(anna)), 0.75f, 1);
    }

    /// <summary>Only two followers have room beside their friend, so the third one must stand somewhere else.</summary>
    [Fact]
    public void Of_three_who_follow_the_same_friend_none_stands_before_her_camera()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var friends = new[] { park.Join("ben"), park.Join("carl"), park.Join("dora") };
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, -6)));
        foreach (var friend in friends)
        {
            friend.Do(() => friend.Self!.ForceSetPosition(new Vector3(0, 0, -9)));
            friend.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
        }
        anna.Hand.Press(Key.W, 1);
        park.Run(8);
        foreach (var friend in friends)
            Assert.InRange(MathF.Abs(friend.Self!.Transform.Position.X - anna.Self!.Transform.Position.X), 0.5f, 3);
    }

    [Fact]
    public void Who_walks_along_with_a_friend_is_seldom_between_them_and_their_camera()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, -20)));
        park.Run(1);
        foreach (var player in new[] { ben, carl }) player.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
        park.Run(3);
        var (hidden, all) = (0, 0);
        park.Lived += () =>
        {
            var camera = anna.World.Visuals.Main!.Object.Transform.Position;
            var way = anna.Self!.Transform.Position - camera;
            foreach (var friend in new[] { ben, carl })
            {
                var at = anna.See(friend)!.Transform.Position - camera;
                var (along, across) = (way.X * at.X + way.Z * at.Z, MathF.Abs(way.X * at.Z - way.Z * at.X));
                all++;
                if (along > 0 && across / MathF.Sqrt(way.X * way.X + way.Z * way.Z) < 0.4f) hidden++;
            }
        };
        anna.Do(() => anna.Self!.moveVector = Vector2.UnitY);
        park.Run(6);
        Assert.InRange(hidden, 0, all / 3);
    }

    [Fact]
    public void Friends_who_follow_each_other_come_to_rest()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(12, 0, -20)));
        park.Run(1);
        foreach (var (player, friend) in new[] { (anna, ben), (ben, anna), (carl, ben) })
            player.Do(() => GameManager.Instance.FollowPlayer(friend.Uid));
        park.Run(15);
        var places = Places();
        park.Run(2);
        Assert.Equal(places, Places());

        Vector3[] Places() => [.. new[] { anna, ben, carl }.Select(player => player.Self!.Transform.Position)];
    }

    [Fact]
    public void Who_looks_for_a_friend_sees_them_come_and_go()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Press("找人");
        park.Run(0.5);
        var found = Assert.IsType<FindPlayerController>(anna.Window).list;
        Assert.Empty(found.Rows);
        var ben = park.Join("ben");
        park.RunUntil(() => found.Rows.Count == 1);
        park.Leave(ben);
        park.RunUntil(() => found.Rows.Count == 0);
    }

    [Fact]
    public void Who_writes_a_name_goes_to_the_one_they_then_click()
    {
        using var park = new TestPark();
        var (anna, ben, carla) = (park.Join("anna"), park.Join("ben"), park.Join("carla"));
        anna.Press("找人");
        park.Run(0.5);
        var window = Assert.IsType<FindPlayerController>(anna.Window);
        anna.Hand.Write(window.input, "CAR");
        var row = window.list.Rows.Select(row => row.Get<FindPlayerItemController>()!).Single(row => row.nameText.Value == "carla");
        anna.Press(row.OnClickFollow);
        park.Run(0.5);
        Assert.IsNotType<FindPlayerController>(anna.Window);
    }

    [Fact]
    public void Player_gets_up_from_a_bench_to_follow_someone()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => anna.World.FindFirst<ParkChairControl>()!.OnClickChairTip());
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.IsSeated));
        anna.Do(() => GameManager.Instance.FollowPlayer(ben.Uid));
        park.RunUntil(() => Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position) < 3);
    }

    [Fact]
    public void Face_in_the_list_of_players_opens_the_card_of_a_player_far_away()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(-60, 0, 0)));
        anna.Press("找人");
        park.Run(1);
        anna.Press("face", anna.Window);
        park.RunUntil(() => anna.Window is UIPlayerInfo { nickName.Value: "ben" });
        anna.Press("🔨 道具", anna.Window);
        park.Run(0.5);
        Assert.Null(anna.Window);
        Assert.Contains(anna.World.FindAll<HintText>(), hint => hint.m_Text!.Value.Contains("太远"));
    }

    [Fact]
    public void Nobody_is_followed_any_longer_by_whom_they_have_blocked()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
        anna.Do(() => GameService.Instance.BanPlayer(ben.Uid, true, "test"));
        park.Run(1);
        anna.Hand.Press(Key.W, 2);
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 5, 100);
    }

    [Fact]
    public void Who_follows_a_friend_stops_before_them()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(6, 0, 5)));
        park.Run(0.5);
        ben.Do(() => GameManager.Instance.Tap(Global.TAG_PLAYER, ben.See(anna)!.Object));
        // The button disappears, so the second click of a double click hits the lawn. It must not send the player there.
        ben.Hand.PressTwice(ben.World.FindFirst<UIPlayerInteractivePanel>()!.OnClickFollow);
        park.Run(4);
        Assert.InRange(Vector3.Distance(ben.Self!.Transform.Position, anna.Self!.Transform.Position), 0.75f, 1);
    }

    /// <summary>A follower who stood behind their friend's back would block the friend's camera.</summary>
    [Fact]
    public void Who_follows_a_friend_stands_at_their_side()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, -6)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, -8)));
        park.Run(0.5);
        ben.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
        anna.Hand.Press(Key.W, 1);
        park.Run(4);
        var way = ben.Self!.Transform.Position - anna.Self!.Transform.Position;
        Assert.InRange(Vector3.Dot(anna.Self.Transform.Forward, way), -0.25f, 0.25f);
        Assert.InRange(way.Length(), 0.75f, 1);
    }

    [Fact]
    public void Who_comes_to_a_friend_from_the_side_sees_them_beside_themselves()
    {
        using var park = new TestPark();
        var (anna, ben) = SetOutFromTheSide(park);
        park.Run(8);
        var way = Vector3.Normalize(anna.Self!.Transform.Position - ben.Self!.Transform.Position);
        Assert.InRange(Vector3.Dot(ben.World.Visuals.Main!.Transform.Forward, way), -0.4f, 0.4f);
    }

    [Fact]
    public void Who_has_come_to_a_friend_and_walks_on_by_themselves_goes_straight()
    {
        using var park = new TestPark();
        var (_, ben) = SetOutFromTheSide(park);
        park.Run(0.5);
        park.RunUntil(() => ben.Self!.playerData.speed == 0);
        ben.Hand.Press(Key.W, 0.3);
        var way = ben.Self!.Transform.Forward;
        ben.Hand.Press(Key.W, 1);
        Assert.InRange(Vector3.Dot(ben.Self.Transform.Forward, way), 0.99f, 1.01f);
    }

    [Fact]
    public void Who_looks_round_on_the_way_to_a_friend_goes_on_looking_there()
    {
        using var park = new TestPark();
        var (anna, ben) = SetOutFromTheSide(park);
        park.Run(0.5);
        ben.Hand.Drag(new Vector2(1600, 500), new Vector2(1400, 500));
        var view = ben.World.Visuals.Main!.Transform.Forward;
        park.Run(6);
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 0, 2);
        Assert.InRange(Vector3.Dot(ben.World.Visuals.Main!.Transform.Forward, view), 0.99f, 1.01f);
    }

    [Fact]
    public void Who_has_looked_up_sees_themselves_again_on_the_way()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.Run(0.5);
        anna.Hand.Drag(new Vector2(1600, 500), new Vector2(1600, 800));
        Assert.InRange(Distance(), 0, 4);
        anna.Do(() => UIParkGuide.OpenUIParkGuide(1));
        anna.Press("带我去");
        park.Run(6);
        Assert.InRange(Distance(), 6, 7);

        float Distance() => Vector3.Distance(anna.World.Visuals.Main!.Transform.Position, anna.Self!.Transform.Position);
    }

    [Fact]
    public void Who_looks_round_on_a_way_that_they_are_led_sees_it_for_a_moment()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => UIParkGuide.OpenUIParkGuide(1));
        anna.Press("带我去");
        park.Run(3);
        anna.Hand.Drag(new Vector2(1600, 500), new Vector2(1900, 500));
        var view = View();
        park.Run(2);
        Assert.InRange(Vector3.Dot(View(), view), 0.99f, 1.01f);
        park.Run(2.5);
        Assert.True(anna.Self!.IsLed);
        Assert.InRange(Vector3.Dot(View(), view), -1, 0.9f);

        Vector3 View() => anna.World.Visuals.Main!.Transform.Forward;
    }

    [Fact]
    public void The_menu_of_a_person_opens_where_they_stand()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() =>
        {
            anna.Self!.ForceSetPosition(new Vector3(5, 0, 5));
            CameraController.Instance!.LookForward(Vector3.UnitZ, 15);
        });
        foreach (var aside in new[] { -2, 2 })
        {
            ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(5 + aside, 0, 6)));
            park.Run(1);
            anna.Do(() => GameManager.Instance.Tap(Global.TAG_PLAYER, anna.See(ben)!.Object));
            park.Run();
            anna.Do(() =>
            {
                var menu = anna.World.FindFirst<UIPlayerInteractivePanel>()!;
                var self = World.Current.Visuals.Main!.ToScreen(anna.Self!.Transform.Position + Vector3.UnitY).X;
                Assert.All(menu.PanelGo.GetAllBelow<Button>(), button => Assert.Equal(aside, 2 * Math.Sign(Place(button) - self)));
            });
        }

        static float Place(Button button) => button.Get<UIRect>() is { } rect ? rect.ToSurface(rect.Corner + rect.Actual / 2).X : 0;
    }

    [Fact]
    public void Whoever_watches_a_punishment_looks_round_from_where_they_look()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => CameraController.Instance!.LookForward(Vector3.UnitX, 10));
        anna.Do(() => CameraController.Instance!.WatchPrison());
        park.Run(0.5);
        var view = anna.World.Visuals.Main!.Transform.Forward;
        anna.Hand.Drag(new Vector2(1600, 500), new Vector2(1640, 500));
        Assert.InRange(Vector3.Dot(anna.World.Visuals.Main!.Transform.Forward, view), 0.95f, 0.999f);
    }

    /// <summary>
    /// The follower comes too close at first. They have to step back themselves, and not push the player who has stopped.
    /// </summary>
    [Fact]
    public void Who_stops_stays_there_though_a_friend_runs_after_them()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben", 0.2));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 6)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, 7)));
        park.Run(1);
        ben.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
        anna.Do(() => anna.Self!.GoToPosition(new Vector3(0, 0, -6), null));
        park.RunUntil(() => !anna.Self!.IsFollowing());
        var place = anna.Self!.Transform.Position;
        park.Run(6);
        Assert.Equal(place, anna.Self.Transform.Position);
    }

    [Fact]
    public void What_can_be_done_with_a_player_does_not_hang_before_who_sits_down_then()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var swing = ben.World.Find("world/env/RomanticPark/Facilities/ParkSwing1")!.Get<ParkChairControl>()!;
        anna.Do(() => anna.Self!.ForceSetPosition(swing.m_LeaveTrans!.Transform.Position));
        ben.Do(() => ben.Self!.ForceSetPosition(swing.m_LeaveTrans!.Transform.Position + Vector3.UnitX));
        park.Run(1);
        ben.Do(() => GameManager.Instance.Tap(Global.TAG_PLAYER, ben.See(anna)!.Object));
        Assert.True(ben.World.FindFirst<UIPlayerInteractivePanel>()!.PanelGo.IsActive);
        ben.Do(() => GameManager.Instance.mainUI!.GetInteractiveTip(swing.m_CenterObj)!.OnClickInteractive());
        park.RunUntil(() => ben.Self!.IsCarried);
        Assert.False(ben.World.FindFirst<UIPlayerInteractivePanel>()!.PanelGo.IsActive);
    }

    [Fact]
    public void Escape_closes_the_ring_round_a_player_before_it_asks_whether_to_leave()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Run(1);
        ben.Do(() => GameManager.Instance.Tap(Global.TAG_PLAYER, ben.See(anna)!.Object));
        var ring = ben.World.FindFirst<UIPlayerInteractivePanel>()!.PanelGo;
        Assert.True(ring.IsActive);
        ben.Hand.Press(Key.Escape);
        park.Run(1);
        Assert.False(ring.IsActive);
        Assert.Null(ben.Do(() => UIRoot.Front));
        ben.Hand.Press(Key.Escape);
        park.Run(1);
        Assert.NotNull(ben.Do(() => UIRoot.Front));
    }

    [Fact]
    public void Who_travels_with_a_message_open_walks_by_the_keys_there()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => UIManager.Instance.ShowMsgBox("…", "离开|留下"));
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.StageScene, 0, null));
        park.RunUntil(() => anna.Self is not null && anna.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.StageScene);
        park.Run(1);
        var start = anna.Self!.Transform.Position;
        anna.Hand.Press(Key.S, 1);
        Assert.True(Vector3.Distance(start, anna.Self.Transform.Position) > 1);
    }

    /// <summary>While a game has its own exit button on the screen, Escape leaves only the game, not the whole program.</summary>
    [Fact]
    public void Escape_leaves_the_game_that_is_played_and_nobody_jumps_there()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var machine = anna.World.FindAll<BasketballMachine>().First();
        anna.Do(() => anna.Self!.ForceSetPosition(machine.palyingPosObj.Transform.Position));
        park.Run(0.2);
        anna.Do(() => GameManager.Instance.Tap(Global.TAG_BasketballMachine, machine.palyingPosObj));
        anna.Answer("我要玩");
        park.RunUntil(() => anna.Do(() => GameManager.Instance.IsHeld && anna.Self!.IsInFacility()));
        park.Run(1);
        anna.Do(() => GameManager.Instance.mainUI!.canvasInput.gameInputs!.JumpInput(true));
        Assert.False(anna.Self!.jumpFlag);
        anna.Hand.Press(Key.Escape);
        park.Run(0.5);
        anna.Answer("离开");
        park.RunUntil(() => !anna.Self.IsFrozen);
        Assert.Empty(anna.World.FindAll<UIMsgBox>());
    }

    [Fact]
    public void Escape_gets_up_from_a_swing_before_it_asks_whether_to_leave()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() =>
            anna.World.FindAll<ParkChairControl>().First(chair => chair.m_ChairType == ParkChairControl.ChairType.Swing).OnClickChairTip());
        park.RunUntil(() => anna.Do(anna.Self!.IsInFacility));
        anna.Hand.Press(Key.Escape);
        park.RunUntil(() => !anna.Do(anna.Self!.IsInFacility));
        park.Run(1);
        Assert.Null(anna.Window);
        anna.Hand.Press(Key.Escape);
        park.Run(1);
        Assert.NotNull(anna.Do(() => UIRoot.Front));
    }

    /// <summary>The close button of a small window isn't in the same place as that of a large one.</summary>
    [Fact]
    public void Escape_closes_a_notice_that_has_a_cross()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => GameManager.Instance.Tap(Global.TAG_ParkCannon, anna.World.FindAll<ParkCannon>().First().Object));
        Assert.IsType<UICannonWait>(anna.Window);
        park.Run(0.5);
        anna.Hand.Press(Key.Escape);
        park.RunUntil(() => anna.Window is null);
    }

    [Fact]
    public void The_map_shows_where_the_player_stands_and_looks()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickMap);
        park.Run(1);
        var map = Assert.IsType<UIParkMap>(anna.Window);
        map.map.Size = new Vector2(1134, 1450);
        anna.Do(() =>
        {
            anna.Self!.ForceSetPosition(new Vector3(100, 0, 200));
            anna.Self!.ForceSetRotation(90);
        });
        park.Run();
        Assert.InRange(Vector2.Distance(new Vector2(182.37f, 240.21f), map.selfPos.Offset), 0, 0.5f);
        Assert.Equal(270, map.selfPos.Transform.LocalAngles.Z, 1f);
    }

    [Theory]
    [InlineData(10, 12, typeof(UIParkNotice))]
    [InlineData(0, -35, typeof(UIParkGuide))]
    [InlineData(80, 70, typeof(UIParkMap))]
    public void A_click_on_the_map_shows_what_is_there(float x, float z, Type shown)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickMap);
        park.Run(1);
        var map = Assert.IsType<UIParkMap>(anna.Window);
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(x, 0, z)));
        park.Run();
        // The player stands at the place to test, so click the player's own marker on the map.
        anna.Hand.Press(map.selfPos.ToSurface(map.selfPos.Corner + map.selfPos.Actual / 2));
        park.Run(1);
        Assert.IsType(shown, anna.Window);
    }

    [Theory]
    [InlineData("湖边钓鱼")]
    [InlineData("跳跳乐挑战")]
    [InlineData("投篮机")]
    public void A_place_on_the_map_is_clicked_wherever_one_sees_it(string name)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        foreach (var part in new[] { new Vector2(0.1f, 0.1f), new Vector2(0.25f, 0.8f) })
        {
            anna.Press("地图");
            park.Run(1);
            var place = anna.Do(() => ButtonSearch.Find(anna.World, name)!.Get<UIRect>()!);
            anna.Hand.Press(place.ToSurface(place.Corner + place.Actual * part));
            park.Run(1);
            Assert.Equal(name, Assert.IsType<UIParkGuide>(anna.Window).m_TitileTxt.Value);
            anna.Press("close");
        }
    }

    [Fact]
    public void Every_place_on_the_map_opens_its_own_page()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Press("地图");
        park.Run(0.5);
        var places = anna.Read(((UIParkMap)anna.Window!).map)
            .Where(text => text[0] is >= '\u4e00' and < '\ua000' && text != "公告栏").ToList();
        Assert.Equal(13, places.Count);
        foreach (var place in places)
        {
            anna.Press(place);
            park.Run(0.3);
            // The game house offers several games, and the map opens the page about one of them.
            Assert.Equal(place == "游戏屋" ? "默契对决" : place, Assert.IsType<UIParkGuide>(anna.Window).m_TitileTxt.Value);
            anna.Press("close");
            anna.Press("地图");
            park.Run(0.3);
        }
    }

    /// <summary>A window that was opened for another player shows that player's name.</summary>
    [Fact]
    public void Every_button_opens_what_it_says()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null);
        foreach (var (button, window) in new[]
        {
            ("地图", typeof(UIParkMap)), ("图鉴", typeof(UIParkGuide)), ("好友", typeof(UISocialize)), ("找人", typeof(FindPlayerController)),
            ("表情", typeof(SendEmojiController)), ("道具", typeof(ChoosePropsController)), ("形象", typeof(ChooseAvatarController)),
            ("小游戏", typeof(UISubGameSelect)), ("传送", typeof(TransferSceneController)),
        })
            Opens(button, window);
        foreach (var (button, window) in new[] { ("送礼", typeof(SendGiftController)), ("道具", typeof(ChoosePropsController)) })
        {
            anna.Do(() => GameManager.Instance.Tap(Global.TAG_PLAYER, anna.See(ben)!.Object));
            park.Run(0.2);
            Assert.Contains("ben", Opens(button, window, anna.World.FindFirst<UIPlayerInteractivePanel>()));
        }

        List<string> Opens(string button, Type window, Component? inside = null)
        {
            anna.Press(button, inside);
            park.Run(0.3);
            Assert.IsType(window, anna.Window);
            var words = anna.Read(anna.Window);
            anna.Press("close");
            park.Run(0.3);
            return words;
        }
    }

    [Fact]
    public void Somebody_who_goes_away_is_no_longer_aimed_at()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null);
        foreach (var leave in (Action[])[() => ben.Self!.ForceSetPosition(new Vector3(0, 0, -17)), () => GameService.Instance.ExitScene()])
        {
            ben.Do(() => ben.Self!.ForceSetPosition(Vector3.Zero));
            park.Run(1);
            anna.Do(() => ChoosePropsController.Open(ben.Uid));
            park.Run(2);
            var window = Assert.IsType<ChoosePropsController>(anna.Window);
            Assert.Equal("ben", window.textTargetName!.Value);
            ben.Do(leave);
            park.Run(2.5);
            Assert.Null(anna.Window);
        }
    }

    [Fact]
    public void A_purchase_is_confirmed_only_with_enough_coins_and_a_receiver()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null);
        Assert.Equal((true, 0L), Buy(1000, null));
        Assert.Equal((false, 0L), Buy(3, null));
        Assert.Null(Buy(1000, 0));
        Assert.Null(Buy(1000, 12345));
        Assert.Equal((true, ben.Uid), Buy(1000, ben.Uid));

        (bool, long)? Buy(ulong coins, long? receiver)
        {
            (bool, long)? answer = null;
            anna.Do(() =>
            {
                DataManager.Instance.UpdateMoney(coins, 0);
                GoodsBuyConfirmController? window = null;
                UIManager.Instance.ShowSubPopWindow(
                    UIDef.UIGoodsBuyConfirm, shown => window = (GoodsBuyConfirmController)shown, new GoodsBuyConfirmController.ArgsObject
                    {
                        goodsID = 300005,
                        needTarget = receiver is not null,
                        callback = (confirmed, target) => answer = (confirmed, target),
                    });
                if (receiver is { } uid) window!.OnSelectTarget(uid);
                window!.OnClickConfirm();
            });
            park.Run(1);
            anna.Do(() => UIManager.Instance.ClearPopUpWindows());
            return answer;
        }
    }

    /// <summary>
    /// The game tells players to turn the camera by dragging in the right half. This rule must hold in windows of any shape.
    /// </summary>
    [Theory]
    [InlineData(1280, 720)]
    [InlineData(720, 1280)]
    public void A_drag_in_the_right_half_looks_around(int width, int height)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => anna.World.Surface.Resize(width, height));
        park.Run(1);
        var (size, view) = (anna.World.Surface.Size, anna.World.Visuals.Main!.Transform);
        foreach (var (side, turns) in new[] { (0.3f, false), (0.7f, true) })
        {
            var before = view.Forward;
            anna.Hand.Drag(size * new Vector2(side, 0.4f), size * new Vector2(side + 0.1f, 0.4f));
            park.Run(0.2);
            Assert.Equal(turns, Vector3.Dot(before, view.Forward) < 0.9f);
        }
    }

    [Fact]
    public void The_view_goes_with_the_hand_and_nearer_by_the_wheel()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.Run(1);
        var (size, view) = (anna.World.Surface.Size, anna.World.Visuals.Main!.Transform);
        foreach (var way in new[] { Vector2.UnitX, -Vector2.UnitX, Vector2.UnitY, -Vector2.UnitY })
        {
            var before = view.Angles;
            anna.Hand.Drag(size * new Vector2(0.7f, 0.5f), size * (new Vector2(0.7f, 0.5f) + way * 0.05f));
            park.Run(0.2);
            var turn = new Vector2(Angle.Difference(before.Y, view.Angles.Y), Angle.Difference(view.Angles.X, before.X));
            Assert.True(Vector2.Dot(Vector2.Normalize(turn), way) > 0.9f, $"Dragged {way}, it turns {turn}.");
        }
        foreach (var turns in new[] { 1, -1 })
        {
            var before = Distance();
            anna.World.Input.Frame.Wheel = turns;
            park.Run();
            anna.World.Input.Frame.Wheel = 0;
            park.Run(1);
            Assert.Equal(turns, Math.Sign(MathF.Round(before - Distance(), 1)));
        }

        float Distance() => Vector3.Distance(view.Position, anna.Self!.Transform.Position);
    }

    [Fact]
    public void A_game_that_stays_slow_makes_its_picture_cheaper()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.World.Visuals.Quality = 3;
        Live(90);
        Assert.Equal(3, anna.World.Visuals.Quality);
        Live(15);
        Assert.Equal(1, anna.World.Visuals.Quality);

        void Live(int seconds)
        {
            for (var i = 0; i < seconds * 10; i++)
            {
                park.Clock.Advance(TimeSpan.FromSeconds(0.1));
                park.Server.RunDueTimers();
                anna.World.RunFrame();
            }
        }
    }

    [Fact]
    public void Stars_arrive_before_what_they_announce()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var hasArrived = false;
        anna.Do(() => MainUI.Instance!.PlayFlyEffect(new Vector2(500, 300), () => hasArrived = true));
        park.Run(0.8);
        Assert.False(hasArrived);
        park.Run(0.15);
        Assert.True(hasArrived);
        var stars = anna.World.FindAll<UIProgressEffectItem>();
        Assert.InRange(stars.Count, 5, 7);
        Assert.All(stars, star => Assert.Equal(new Vector2(500, 300), star.Get<UIRect>()!.Offset));
        park.Run(1.2);
        Assert.Empty(anna.World.FindAll<UIProgressEffectItem>());
    }

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(1024, 768)]
    public void What_is_told_at_the_upper_edge_covers_nothing_there(int width, int height)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => anna.World.Surface.Resize(width, height));
        park.RunUntil(() => anna.World.FindFirst<VoiceBannerController>() is not null);
        anna.Do(() =>
        {
            ToastTextQueue.ToastText("anna 送给 ben 一束很大很大的满天星", 5, ToastTextQueue.TYPE.GIFT);
            Util.ShowFlyText("点一下麦克风就能说话", 5);
        });
        park.Run(1);
        Assert.True(Places(anna).Count > 4);
        Assert.Empty(Covered(anna));

        anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        park.RunUntil(() => ben.Window is DuelInviteeController);
        ben.Press("接受挑战");
        anna.Press("知道了");
        park.Run(0.5);
        Assert.True(anna.World.FindFirst<UIDuelPanel>()!.SkillPanelGo.IsActive);
        Assert.Empty(Covered(anna));
    }

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(600, 1000)]
    public void News_over_a_window_covers_neither_the_buttons_behind_it_nor_its_title(int width, int height)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() =>
        {
            anna.World.Surface.Resize(width, height);
            MainUI.Instance!.OnClickManual();
        });
        park.Run(1);
        anna.Do(() => Util.ShowFlyText("小满 成为了你的好友", 2));
        park.Run(0.5);
        Assert.Empty(Covered(anna));
        Assert.True(Low(anna.World.FindFirst<HintText>()!.Get<UIRect>()!).Y >= High(anna.Window!.Get<UIRect>()!).Y);
    }

    private static List<UIRect> Places(ParkPlayer player) =>
        [.. player.World.FindAll<CornerPlace>()
            .Where(place => place.IsRunning).Select(place => place.Get<UIRect>()!).Where(rect => rect.Height > 0)];

    private static IEnumerable<string> Covered(ParkPlayer player) =>
        from one in Places(player)
        from other in Places(player)
        where one != other && Vector2.Max(Low(one), Low(other)) is var low && Vector2.Min(High(one), High(other)) is var high
            && low.X < high.X && low.Y < high.Y
        select $"{one.Object.Path} and {other.Object.Path}";

    private static Vector2 Low(UIRect rect) => rect.ToSurface(rect.Corner);

    private static Vector2 High(UIRect rect) => rect.ToSurface(rect.Corner + rect.Actual);

    /// <summary>Lets two players join. The second one starts to follow the first, and approaches them from the side.</summary>
    private static (ParkPlayer Friend, ParkPlayer Follower) SetOutFromTheSide(TestPark park)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 5)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(8, 0, 5)));
        park.Run(0.5);
        ben.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
        return (anna, ben);
    }
}
