/*
 * Plays scenes in a simulated park through one or more clients and asserts what their screens
 * show: icons, names, emojis, camera, windows, map and the places of followers. A test creates its
 * own TestPark and disposes it at the end, so tests share no state. It lets players in, changes or
 * reads a client through Do or acts through Press and Hand, lets time pass with Run or RunUntil,
 * and then asserts. That order matters, because icons, names and windows mostly catch up while
 * time runs. Private helpers prepare scenes with two players and compare the rectangles of
 * controls in surface coordinates.
 */
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.Park;

public sealed class ScreenTests
{
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Slow_game_lowers_its_picture_quality_only_while_the_window_has_focus(bool hasFocus)
    {
        // Both cases run at the same low frame rate, so the focus is the one difference that can
        // explain a different result.
        using var park = new TestPark(frameRate: 15);
        var anna = park.Connect("anna");
        anna.World.Visuals.Quality = 3;
        // Focus is set before any time passes, so it holds for the whole run.
        anna.World.HasFocus = hasFocus;
        // The run must outlast the delay before quality drops.
        // Picture_quality_is_lowered_when_the_game_stays_slow expects no drop after 90 and a drop
        // after 105, so 110 is enough.
        park.Run(110);
        Assert.Equal(hasFocus ? 1 : 3, anna.World.Visuals.Quality);
    }

    [Fact]
    public void Icon_appears_above_a_usable_object_nearby_and_can_be_clicked()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var board = anna.World.Find("ParkNotice")!;
        var rides = anna.World.FindAll<IHasInteractiveTip>().SelectMany(ride => ride.Tips).ToList();
        // The numbers are the ranges within which the icon must show. They differ per object, so a
        // single shared range would fail here.
        foreach (var (thing, range) in ((SceneObject, float)[])
            [(FindObject(Global.TAG_PARKCHAIR), 6), (FindObject(Global.TAG_ParkCannon), 3), (board, 12)])
        {
            var icon = FindIcon(thing);
            // The chair with range 6 is tried at 6.1, 5.9 and 6.1. The last step proves that the
            // icon also disappears again when the player moves away.
            foreach (var (distance, isShown) in ((float, bool)[])[(range + 0.1f, false), (range - 0.1f, true), (range + 0.1f, false)])
            {
                // The offset runs along one axis, so its length is exactly the distance under
                // test.
                anna.Do(() => anna.Self!.ForceSetPosition(thing.Transform.Position - new Vector3(0, 0, distance)));
                // NeedShow is asked directly and no time runs in this loop, so this checks the
                // range rule and not the state of the icon's object.
                Assert.Equal(isShown, anna.Do(icon.NeedShow));
            }
        }

        var tip = FindIcon(board);
        anna.Do(() => anna.Self!.ForceSetPosition(board.Transform.Position - new Vector3(0, 0, 8)));
        // Whether the icon's object is active follows from running the park, unlike NeedShow
        // above, so time must pass before it is checked.
        park.Run(0.1);
        Assert.True(tip.Object.IsActive);
        anna.Press(tip.OnClickInteractive);
        park.Run(1);
        Assert.NotEmpty(Assert.IsType<UIParkNotice>(anna.Window).msg.Value);
        // The player still stands 8 away from the board, inside its range of 12, so distance
        // cannot be what hides the icon below.
        anna.Do(() => tip.Ban(true));
        park.Run();
        Assert.False(tip.Object.IsActive);

        // Takes the first tip of the given type. First throws if the park has none, which fails
        // the test early instead of checking nothing.
        SceneObject FindObject(string type) => rides.First(tip => tip.Type == type).Thing;

        InteractiveTip FindIcon(SceneObject thing) => anna.Do(() => MainUI.Instance!.GetInteractiveTip(thing))!;
    }

    [Theory]
    [InlineData(50, 20)]
    [InlineData(-20, 25)]
    public void Icon_above_a_usable_object_is_not_hidden_behind_the_buttons_at_the_screen_edge(float turn, float pitch)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var rod = anna.World.FindAll<IHasInteractiveTip>().SelectMany(ride => ride.Tips).First(tip => tip.Type == Global.TAG_Fishing).Thing;
        anna.Do(() =>
        {
            // Dropping the height puts the player on the ground, 8 units from the rod along X.
            // Looking along negative X from here means looking straight at the rod.
            anna.Self!.ForceSetPosition(rod.Transform.Position with { Y = 0 } + new Vector3(8, 0, 0));
            // The turn moves the view away from the rod, so its icon ends up toward a side of the
            // screen where buttons are. A turn of 0 would leave it in the middle and test nothing.
            CameraController.Instance!.LookForward(Vector3.Transform(-Vector3.UnitX, Angle.ToRotation(0, turn, 0)), pitch);
        });
        park.Run(0.1);
        anna.Do(() =>
        {
            var icon = MainUI.Instance!.GetInteractiveTip(rod)!.Object;
            // An icon that is switched off could not be hidden behind a button, so the check below
            // has meaning only if the icon is shown.
            Assert.True(icon.IsActive);
            // The default point is the origin of the icon's own rectangle, converted to surface
            // coordinates so that it can be compared with the buttons.
            var place = icon.Get<UIRect>()!.ToSurface(default);
            Assert.DoesNotContain(anna.World.FindAll<CornerPlace>(), thing => thing.Get<UIRect>()!.Contains(place));
        });
    }

    [Fact]
    public void Icons_above_usable_objects_do_not_overlap()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var (tree, swing) = (Find("WishingTree"), Find("ParkSwing3"));
        // Move the player back step by step, so that the nearer icon passes in front of the farther one.
        for (var distance = 0; distance < 6; distance++)
        {
            anna.Do(() =>
            {
                // This direction leads from the swing to the tree. The player stands on the same
                // line, 0 to 5 units before the swing, so both objects lie straight ahead and
                // their icons compete for the same place.
                var way = Vector3.Normalize(tree.Transform.Position - swing.Transform.Position);
                anna.Self!.ForceSetPosition(swing.Transform.Position - way * distance);
                CameraController.Instance!.LookForward(way, 15);
            });
            park.Run(0.5);
            var icons = anna.World.FindAll<InteractiveTip>().Select(icon => icon.Get<UIRect>()!.ToSurface(default)).ToList();
            // The distance is measured between the origins of two icons on the surface. A gap of
            // 99 fails and a gap of 100 passes.
            Assert.All(icons, icon => Assert.DoesNotContain(icons, other => other != icon && Vector2.Distance(icon, other) < 100));
        }

        SceneObject Find(string name) => anna.World.Find("world/env/RomanticPark/Facilities/" + name)!;
    }

    /// <summary>Lets two players join and stand side by side. The second one shows an emoji above their head.</summary>
    private static (ParkPlayer Anna, ParkPlayer Ben) JoinWithEmoji(TestPark park)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // See returns null until Ben has appeared in Anna's client, and the steps below
        // dereference its result.
        park.RunUntil(() => anna.See(ben) is not null);
        ben.Do(() => ben.Self!.ForceSetPosition(anna.Self!.Transform.Position + new Vector3(3, 0, 0)));
        // This switches on the panel of Ben's copy in Anna's client. No emoji is sent, so nothing
        // here depends on how long a sent emoji lasts.
        anna.Do(() => anna.See(ben)!.playerTip!.emojiPanel.IsActive = true);
        // Leaves time for Ben's new position to reach Anna's client before a test measures his
        // tag.
        park.Run(2);
        return (anna, ben);
    }

    [Fact]
    public void Name_and_emoji_are_hidden_when_they_overlap_the_player_card_or_the_screen_edge()
    {
        using var park = new TestPark();
        var (anna, ben) = JoinWithEmoji(park);
        // All moves and checks happen inside one Do without running the park, so no regular frame
        // can put the tag back above Ben's head in between.
        anna.Do(() =>
        {
            var tag = anna.See(ben)!.playerTip!.tag;
            var (plate, card) = (tag.plate.Get<UIRect>()!, MainUI.Instance!.Object.FindBelow("me")!.Get<CornerPlace>()!.Get<UIRect>()!);
            var camera = anna.World.Visuals.MainCamera!;
            var middle = anna.World.Surface.Size / 2;
            // The places are the centre of the player card, a free spot 300 to the right of the
            // middle, and a spot 10 from the left edge. The visible case lies between two hidden
            // ones, so it also proves that a hidden tag comes back.
            foreach (var (place, expectedAlpha) in new[]
            {
                (card.ToSurface(card.Corner + card.Actual / 2), 0), (middle + new Vector2(300, 0), 1), (middle with { X = 10 }, 0),
            })
            {
                MoveTagTo(place);
                // The name and the emoji must agree, so both alpha values are compared as one
                // pair.
                Assert.Equal((expectedAlpha, expectedAlpha), (tag.plate.Alpha, tag.feeling!.Alpha));
            }

            void MoveTagTo(Vector2 place)
            {
                // Works backward from the screen to the world: any point on the ray through a
                // surface position is drawn at that position, so a point 6 along it puts the tag
                // there.
                var way = camera.GetRayThrough(place);
                tag.MoveAboveHead(camera, way.Origin + way.Direction * 6, true);
                // Visibility is worked out here and not in MoveAboveHead alone, so the alpha
                // values may be read only after this call.
                tag.UpdateAllTags();
            }
        });
    }

    [Fact]
    public void Emoji_shrinks_when_it_would_cover_a_name_or_a_sign()
    {
        using var park = new TestPark();
        var (anna, ben) = JoinWithEmoji(park);
        anna.Do(() =>
        {
            // The tag with the emoji is Ben's, while the name it must not cover is Anna's own
            // plate.
            var (tag, own) = (anna.See(ben)!.playerTip!.tag, anna.Self!.playerTip!.tag.plate.Get<UIRect>()!);
            var sign = new SceneObject("sign").Add<TextInWorld>();
            sign.Text = "开门";
            var camera = anna.World.Visuals.MainCamera!;
            // This spot is away from the middle of the screen, where the local player's name is,
            // so the emoji has room for its full size.
            var free = anna.World.Surface.Size / 2 + new Vector2(400, -100);
            // The sign hangs 400 above the free spot. That is far enough not to matter at the free
            // spot itself, but close when the tag is raised by 300 in the last check.
            sign.Transform.Position = ToWorldPosition(free + new Vector2(0, 400));
            Assert.Equal(1, GetEmojiScaleAt(free));
            // The tag is placed 110 below the centre of Anna's name, because the emoji is drawn
            // above the point where its tag is put. This brings the emoji over the name.
            Assert.Equal(0.5f, GetEmojiScaleAt(own.ToSurface(own.Corner + own.Actual / 2) - new Vector2(0, 110)));
            // Returning to the free spot proves that a shrunken emoji grows back, and it gives the
            // check with the sign a fresh start at full size.
            Assert.Equal(1, GetEmojiScaleAt(free));
            Assert.Equal(0.5f, GetEmojiScaleAt(free + new Vector2(0, 300)));

            float GetEmojiScaleAt(Vector2 place)
            {
                tag.MoveAboveHead(camera, ToWorldPosition(place), true);
                // The scale is read after 60 updates, so that the result is the settled size and
                // not one on the way to it.
                for (var i = 0; i < 60; i++) tag.UpdateAllTags();
                return tag.feeling!.Transform.LocalScale.X;
            }

            Vector3 ToWorldPosition(Vector2 place) => camera.ToWorld(place, 6);
        });
    }

    [Theory]
    [InlineData(0, 0, 1)]
    [InlineData(100, 1, 0.5f)]
    [InlineData(300, 1, 1)]
    public void Emoji_is_hidden_when_another_one_would_cover_part_of_it(float offset, float expectedFarAlpha, float expectedNearScale)
    {
        // With an offset of 0 the emojis coincide and the far one disappears. At 100 the near one
        // shrinks to half, which leaves room for both. At 300 they do not touch, so both stay
        // visible at full size.
        using var park = new TestPark();
        var (anna, ben) = JoinWithEmoji(park);
        anna.Do(() =>
        {
            // Anna's own tag plays the far one and Ben's the near one. Their depths are set by
            // hand below, so it does not matter where the players stand.
            var (far, near) = (anna.Self!.playerTip!.tag, anna.See(ben)!.playerTip!.tag);
            // JoinWithEmoji shows Ben's emoji only, so Anna's must be switched on here to have two
            // that can collide.
            far.feeling!.Object.IsActive = true;
            var camera = anna.World.Visuals.MainCamera!;
            var free = anna.World.Surface.Size / 2 + new Vector2(400, -100);
            // Both tags are placed anew in each round and then updated, so size and visibility can
            // settle on each other. The near tag is 5 from the camera and the far one 8.
            for (var i = 0; i < 60; i++)
            {
                far.MoveAboveHead(camera, camera.ToWorld(free, 8), true);
                near.MoveAboveHead(camera, camera.ToWorld(free + new Vector2(offset, 0), 5), true);
                near.UpdateAllTags();
            }
            Assert.Equal((expectedFarAlpha, 1), (far.feeling.Alpha, near.feeling!.Alpha));
            Assert.Equal(expectedNearScale, near.feeling.Transform.LocalScale.X);
            var place = near.feeling.Get<UIRect>()!.ToSurface(default);
            // IsCovered must report the place that the near emoji takes up, and must not report a
            // point 200 above it. The two checks together exclude an answer that is the same
            // everywhere.
            Assert.True(anna.World.Visuals.IsCovered!(place, Vector2.One));
            Assert.False(anna.World.Visuals.IsCovered!(place + new Vector2(0, 200), Vector2.One));
        });
    }

    [Fact]
    public void Name_is_hidden_when_an_emoji_would_cover_part_of_it()
    {
        using var park = new TestPark();
        var (anna, ben) = JoinWithEmoji(park);
        anna.Do(() =>
        {
            var (far, near) = (anna.Self!.playerTip!.tag, anna.See(ben)!.playerTip!.tag);
            var camera = anna.World.Visuals.MainCamera!;
            var free = anna.World.Surface.Size / 2 + new Vector2(400, -100);
            // Both tags first go to the same surface point. What then separates the far name from
            // the near emoji comes from the layout of the tags, and that is what is measured next.
            far.MoveAboveHead(camera, camera.ToWorld(free, 8), true);
            near.MoveAboveHead(camera, camera.ToWorld(free, 5), true);
            var (name, bubble) = (far.plate.Get<UIRect>()!, near.feeling!.Get<UIRect>()!);
            // This is the way from the near emoji's origin to the centre of the far name. Adding
            // it to the near tag's place puts the emoji onto the name.
            var way = name.ToSurface(name.Corner + name.Actual / 2) - bubble.ToSurface(default);
            // The emoji covers the middle of the name, then stands 300 aside, then half a name's
            // width aside. The last case covers just a part of the name, and that must hide it
            // too.
            foreach (var (aside, expectedAlpha) in new[] { (0, 0), (300, 1), (name.Actual.X / 2, 0) })
            {
                // The near tag is placed 30 lower than the measured way says, so the emoji's
                // origin comes to lie a little below the middle of the name.
                near.MoveAboveHead(camera, camera.ToWorld(free + way + new Vector2(aside, -30), 5), true);
                far.MoveAboveHead(camera, camera.ToWorld(free, 8), true);
                far.UpdateAllTags();
                Assert.Equal(expectedAlpha, far.plate.Alpha);
            }
        });
    }

    [Theory]
    [InlineData("ParkNotice", 11.5f)]
    [InlineData("ParkNotice", 16)]
    [InlineData("RomanticCamera", 16)]
    public void Player_walks_up_to_a_board_they_click_and_reads_it(string name, float distance)
    {
        // The distances lie on both sides of the notice board's icon range of 12: from 11.5 its
        // icon would be in reach, from 16 it would not. A click must work in both cases.
        using var park = new TestPark();
        var anna = park.Join("anna");
        var board = anna.World.FindAll<BoxCollider>().First(board => board.Object.Name == name).Object;
        // Moves the player from the board toward the world's origin. A board at (0, 0, 20) with
        // distance 16 would put them at (0, 0, 4). The board must not stand at the origin itself,
        // because a zero vector has no direction.
        anna.Do(() => anna.Self!.ForceSetPosition(board.Transform.Position - distance * Vector3.Normalize(board.Transform.Position)));
        park.Run(0.1);
        anna.Do(() => GameManager.Instance.HandleClick(board.Tag, board));
        // Either window is accepted because the theory clicks different boards. RunUntil leaves
        // the length of the walk open.
        park.RunUntil(() => anna.Window is UIParkNotice or TrainPhotoViewController);
        park.Run(1);
        // The window must not open while the player keeps walking, so the speed has to be 0 once
        // it is shown.
        Assert.Equal(0, anna.Self!.playerData.speed);
    }

    [Theory]
    [InlineData(Global.TAG_BasketballMachine)]
    [InlineData(Global.TAG_ParkCannon)]
    [InlineData(Global.TAG_GobangSlot)]
    [InlineData(Global.TAG_PARKCHAIR)]
    public void Own_name_is_not_covered_by_the_icon_of_a_nearby_object(string tag)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var thing = anna.World.FindAll<IHasInteractiveTip>().SelectMany(ride => ride.Tips).First(tip => tip.Type == tag).Thing;
        // One unit away on the ground brings the icon and the player's own name close together on
        // the screen.
        anna.Do(() => anna.Self!.ForceSetPosition(thing.Transform.Position with { Y = 0 } + Vector3.UnitX));
        park.Run(0.5);
        anna.Do(() =>
        {
            var icon = MainUI.Instance!.GetInteractiveTip(thing)!.Object;
            var name = anna.World.FindAll<PlayerTip>().Single(tip => tip.nameText.Value == "anna").nameText.Object;
            // Both must be visible, or the comparison of their edges would prove nothing.
            Assert.True(icon.IsActive && name.IsActiveInTree);
            // The lower edge of the icon must be higher than the upper edge of the name, so the
            // two cannot overlap however wide they are.
            Assert.True(GetEdgeY(icon, 0) > GetEdgeY(name, 1));
        });

        // Gives the height of an edge on the surface: 0 for up means the lower edge, 1 the upper
        // edge and 0.5 would be the middle. A part without a UIRect counts as 0.
        static float GetEdgeY(SceneObject part, float up) =>
            part.Get<UIRect>() is { } rect ? rect.ToSurface(rect.Corner + rect.Actual * up).Y : 0;
    }

    [Fact]
    public void Name_is_above_the_players_head_from_the_first_frame()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(6, 0, -6)));
        park.Run(0.5);
        // Ben connects without a wait, so the loop below can watch the frames in which his name
        // first appears.
        park.Connect("ben");
        // Counts just the frames in which Ben's name is visible and stops after five of them. The
        // park also runs after a continue, because that step belongs to the loop header. Without
        // it the loop would never end.
        for (var seen = 0; seen < 5; park.Run())
        {
            var tip = anna.World.FindAll<PlayerTip>().Find(tip => tip.nameText.Value == "ben");
            if (tip is not { content.IsActiveInTree: true }) continue;
            seen++;
            anna.Do(() =>
            {
                var ben = GameManager.Instance.OtherPlayers.Values.Single(other => other.playerData.nick_name == "ben");
                // The expected place is computed from Ben's head in Anna's client, so it follows
                // him if he moves between frames.
                var place = anna.World.Visuals.MainCamera!.ToScreen(ben.GetAvatarHeadObj()!.Transform.Position);
                // Only the horizontal place is compared, with a tolerance of 5, because the name
                // is meant to be higher than the head.
                Assert.InRange(tip.Get<UIRect>()!.ToSurface(default).X, place.X - 5, place.X + 5);
            });
        }
    }

    [Fact]
    public void Own_name_stays_visible_when_another_players_name_would_overlap_it()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Anna's position is stored once, so all of Ben's places below are measured from the same
        // point.
        var (self, eye) = anna.Do(() => (anna.Self!.Transform.Position, anna.World.Visuals.MainCamera!.Transform));
        // The other player's name must be visible only while they stand beside the local player.
        foreach (var (behind, aside, isVisible) in new[] { (0.7f, 0, false), (1.3f, 0, false), (0.7f, 1.2f, true), (-0.7f, 0, false) })
        {
            // The camera looks down at an angle. Without its height the direction runs along the
            // ground, so a step of 0.7 really is 0.7 long.
            var ahead = Vector3.Normalize(eye.Forward with { Y = 0 });
            ben.Do(() => ben.Self!.ForceSetPosition(self + ahead * behind + eye.Right * aside));
            park.Run(1.5);
            Assert.Equal(isVisible, IsNameVisible("ben"));
            Assert.True(IsNameVisible("anna"));
        }

        // A name can be hidden by switching off its content or by an alpha of 0, so both are
        // checked. Single also fails if the player has no tip or more than one.
        bool IsNameVisible(string name) =>
            anna.World.FindAll<PlayerTip>().Single(tip => tip.nameText.Value == name) is { content.IsActive: true, tag.plate.Alpha: > 0 };
    }

    [Theory]
    [InlineData(-10, 7, 0, "anna")]
    [InlineData(-10, 7, 2, "anna ben")]
    [InlineData(8, 5, 0, "ben")]
    [InlineData(8, 5, 2, "anna ben")]
    public void Name_is_hidden_when_it_would_cover_another_players_face(float pitch, float distance, float offset, string visibleNames)
    {
        // With no offset the players stand in one line, and the camera's pitch decides whose name
        // would cover a face: Anna's name remains at -10 and Ben's at 8. An offset of 2 separates
        // them, so both names stay.
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var place = anna.Do(() =>
        {
            var eye = anna.World.Visuals.MainCamera!.Transform;
            var ahead = Vector3.Normalize(eye.Forward with { Y = 0 });
            // The camera is turned before the place is worked out, and the direction along the
            // ground was taken before that. The pitch therefore does not change how far away Ben
            // will stand.
            CameraController.Instance!.LookForward(ahead, pitch);
            return anna.Self!.Transform.Position + ahead * distance + eye.Right * offset;
        });
        ben.Do(() => ben.Self!.ForceSetPosition(place));
        park.Run(1.5);
        var tips = anna.World.FindAll<PlayerTip>().Where(tip => tip is { content.IsActive: true, tag.plate.Alpha: > 0 });
        // Intersect drops names other than these two, and sorting makes the text independent of
        // the order in which tips are found. The expected names must therefore be in alphabetical
        // order.
        Assert.Equal(visibleNames, string.Join(' ', tips.Select(tip => tip.nameText.Value).Intersect(["anna", "ben"]).Order()));
    }

    /// <summary>On the screen, a name can end up right above a machine or another player's head.</summary>
    [Fact]
    public void Name_is_hidden_when_it_would_seem_to_belong_to_something_else()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        var machine = anna.World.FindAll<BasketballMachine>()[0].Transform.Position;
        anna.Do(() =>
        {
            // Anna stands 9 units from the machine and looks straight at it, so an offset along
            // negative Z means behind the machine and an X offset means beside it.
            anna.Self!.ForceSetPosition(machine + new Vector3(0, 0, 9));
            CameraController.Instance!.LookForward(-Vector3.UnitZ, 10);
        });
        // First Ben is right behind the machine, so his name would seem to belong to it, while
        // Carl is clear at the side. Then Ben stands in front of Carl in one line, and neither
        // name may be shown.
        foreach (var (ofBen, ofCarl, visibleNames) in new[]
            {
                (new Vector3(0, 0, -4), new Vector3(2.5f, 0, -4), "carl"),
                (new Vector3(2.5f, 0, 3), new Vector3(2.5f, 0, -1), ""),
            })
        {
            ben.Do(() => ben.Self!.ForceSetPosition(machine + ofBen));
            carl.Do(() => carl.Self!.ForceSetPosition(machine + ofCarl));
            park.Run(1.5);
            var tips = anna.World.FindAll<PlayerTip>().Where(tip => tip is { content.IsActive: true, tag.plate.Alpha: > 0 });
            // An empty expected text means that no name is visible, since joining an empty
            // sequence gives an empty string.
            Assert.Equal(visibleNames, string.Join(' ', tips.Select(tip => tip.nameText.Value).Intersect(["ben", "carl"]).Order()));
        }
    }

    [Fact]
    public void Name_is_hidden_when_its_player_is_right_in_front_of_the_camera()
    {
        using var park = new TestPark();
        var far = park.Join("cleo");
        far.Do(() => far.Self!.ForceSetPosition(new Vector3(0, 0, -45)));
        park.Run(1);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Distances are counted from the camera. At 9 Ben is farther away than Anna, at 4 he is
        // nearer, so his tip must come later among the children. At 2.5 he is so near that his tip
        // is switched off.
        foreach (var (distance, isSeen) in new[] { (9f, true), (4f, true), (2.5f, false) })
        {
            var place = anna.Do(() =>
            {
                var eye = anna.World.Visuals.MainCamera!.Transform;
                // The step of 0.6 to the right keeps Ben out of the line between the camera and
                // Anna, so his name is not hidden for overlapping hers.
                return eye.Position + Vector3.Normalize(eye.Forward with { Y = 0 }) * distance + eye.Right * 0.6f;
            });
            ben.Do(() => ben.Self!.ForceSetPosition(place with { Y = 0 }));
            park.Run(1);
            Assert.Equal(isSeen, FindTip("ben").content.IsActive);
            // The name of the player who is nearer to the camera must be drawn on top.
            if (isSeen) Assert.Equal(distance < 5, FindTip("ben").Object.ChildIndex > FindTip("anna").Object.ChildIndex);
        }

        PlayerTip FindTip(string name) => anna.World.FindAll<PlayerTip>().Single(tip => tip.nameText.Value == name);
    }

    [Fact]
    public void Player_can_travel_to_the_woods_and_back()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // The map button belongs to the park scene, so it also serves in the loop as a sign that
        // the main screen fits the current scene.
        Assert.True(GetMainScreen().mapBtn.IsActive);
        // The order matters: the player starts in the park, so the woods come first and the second
        // round is the way back.
        foreach (var (scene, go) in ((SceneType, Action<TransferSceneController>)[])
            [(SceneType.MainScene, places => places.OnClickMain()), (SceneType.ParkScene, places => places.OnClickPark())])
        {
            anna.Press(GetMainScreen().OnClickHome);
            park.Run(1);
            anna.Do(() => go(Assert.IsType<TransferSceneController>(anna.Window)));
            // Self can be null while a scene is being changed, so it is checked before the scene
            // type is read.
            park.RunUntil(() => anna.Self is not null && anna.Do(() => SceneMan.Instance.GetCurrentSceneType()) == scene);
            park.Run(0.5);
            Assert.Equal(scene == SceneType.ParkScene, GetMainScreen().mapBtn.IsActive);
        }
        // This is about 7.1 units from the origin, well outside the limit of 2 checked below.
        // Choosing the park while already in it must therefore really move the player back.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(5, 0, 5)));
        anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UITransferScene));
        park.Run(1);
        anna.Press(((TransferSceneController)anna.Window!).OnClickPark);
        Assert.InRange((anna.Self!.Transform.Position with { Y = 0 }).Length(), 0, 2);

        // The main screen is looked up anew for every use, since the instance from before a change
        // of scene may no longer be the current one.
        MainUI GetMainScreen() => anna.Do(() => MainUI.Instance!);
    }

    [Fact]
    public void Dice_show_the_same_result_to_every_player()
    {
        const int dice = 31;
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null);
        anna.Do(() => GameService.Instance.SendEmoji(dice));
        // The value 0 means that no emoji is shown, so this waits until the dice have reached
        // Ben's client.
        park.RunUntil(() => ben.See(anna)!.playerData.emoji is not 0);
        Assert.Equal(dice, ben.See(anna)!.playerData.emoji);
        // The dice themselves are shown first. After this wait they must have been replaced by a
        // face.
        park.Run(4);
        var face = ben.See(anna)!.playerData.emoji;
        // The face has to be one of those listed for the dice, so dice that are still rolling, or
        // none at all, fail here. Which face it is stays open, because it depends on chance.
        Assert.Contains(face, ben.Do(() => TableManager.Instance.GetEmojiByID(dice)!.EmojiIDs!));
        // Comparing Anna's own value with the one Ben sees catches clients that pick a face
        // separately.
        Assert.Equal(face, anna.Self!.playerData.emoji);
    }

    [Fact]
    public void Camera_stays_at_its_upper_limit_when_the_player_keeps_dragging()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var size = anna.World.Surface.Size;
        // The drag starts in the right part of the screen, where dragging turns the camera, and
        // covers 90 percent of the height. Doing it twice keeps pushing after the limit has been
        // reached.
        for (var i = 0; i < 2; i++) anna.Hand.Drag(new Vector2(0.7f, 0.05f) * size, new Vector2(0.7f, 0.95f) * size);
        // An angle of 315 degrees is the same as -45. Going beyond the limit or wrapping round
        // would give a different number.
        Assert.Equal(315, anna.Do(() => CameraController.Instance!.tpCameraPosObj.Transform.Angles.X), 0.1f);
    }

    [Fact]
    public void Player_cannot_walk_while_a_window_is_open()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UITransferScene));
        park.Run(1);
        var start = anna.Self!.Transform.Position;
        // The key stays in the set of held keys for the rest of the test. The same held key must
        // have no effect while the window is open and must move the player once it is closed.
        anna.Do(() => anna.World.Input.Frame.HeldKeys.Add(Key.W));
        park.Run(1);
        // The positions must be exactly equal, so even a small step counts as a failure.
        Assert.Equal(start, anna.Self!.Transform.Position);
        anna.Do(() => anna.Window!.Close());
        park.Run(2);
        Assert.True(Vector3.Distance(start, anna.Self!.Transform.Position) > 1);
    }

    [Fact]
    public void Escape_declines_a_ride()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.WalkInto("ParkCarouselCollider");
        // The player is frozen while the question about the ride is open, so this is the sign that
        // it has appeared.
        park.RunUntil(() => anna.Self!.IsFrozen);
        park.Run(0.5);
        anna.Do(() => anna.World.Input.Frame.HeldKeys.Add(Key.Escape));
        park.Run(1);
        Assert.Null(anna.World.FindFirst<UIMsgSecondaryConfirm>());
        // Closing the question is not enough. A player who declines must also be able to move
        // again.
        Assert.False(anna.Self!.IsFrozen);
    }

    [Fact]
    public void Escape_closes_a_window_that_opens_in_the_same_frame()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UITransferScene));
        // The test runs no time between opening the window and pressing the key, so Escape arrives
        // before the window had a frame of its own.
        anna.Hand.Press(Key.Escape);
        park.Run(0.5);
        Assert.Null(anna.Do(() => UIRoot.Front));
    }

    /// <summary>Enter closes a message only if it has a single button.</summary>
    [Theory]
    [InlineData("好的", Key.Escape, 0)]
    [InlineData("好的", Key.Enter, 0)]
    [InlineData("离开|留下", Key.Escape, 1)]
    [InlineData("离开|留下", Key.Enter, null)]
    public void Enter_and_Escape_press_the_expected_button_of_a_message(string buttons, Key key, int? expected)
    {
        // The expected value is the index of the button, with captions separated by a bar. With
        // two buttons Escape gives 1, the second one, and Enter gives null because it presses
        // none.
        using var park = new TestPark();
        var anna = park.Join("anna");
        // This stays null unless the callback runs, which is how a key that presses nothing is
        // told apart from button 0.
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
    public void Players_who_enter_the_park_one_by_one_stand_side_by_side()
    {
        using var park = new TestPark();
        var friends = new[] { "anna", "ben", "carl", "dora" }.Select(name => park.Join(name)).ToList();
        // Sorting by X makes the check independent of who got which place.
        var places = friends.Select(friend => friend.Self!.Transform.Position).OrderBy(place => place.X).ToList();
        // Pairs each place with its right neighbour, so four players give three gaps of about 1. A
        // gap near 0 would mean that two players stand in the same spot.
        Assert.All(places.Zip(places.Skip(1)), pair => Assert.InRange(pair.Second.X - pair.First.X, 0.9f, 1.1f));
    }

    [Fact]
    public void Player_who_stands_still_cannot_be_pushed_far_away()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Run(5);
        var start = anna.Self!.Transform.Position;
        // Ben presses against Anna 60 times, and his target moves along with her. Without a limit
        // she would drift farther with each round.
        for (var i = 0; i < 60; i++)
        {
            // Report a position beside Anna, wherever she is.
            ben.Do(() => GameService.Instance.SyncSelfPlayer(anna.Self!.Transform.Position + new Vector3(0.2f, 0, 0), 0, 0, 0, 0));
            park.Run(0.5);
        }
        // The lower limit proves that Anna does give way a little, so the test cannot pass just
        // because no push took place. The upper limit is the actual rule.
        Assert.InRange(Vector3.Distance(start, anna.Self!.Transform.Position), 0.3f, 4);
    }

    [Fact]
    public void Two_followers_of_the_same_friend_do_not_overlap()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        // Ben and Carl start in exactly the same place, which makes it as likely as possible that
        // they choose the same spot beside Anna.
        foreach (var (player, x) in new[] { (anna, 0f), (ben, 6), (carl, 6) })
            player.Do(() => player.Self!.ForceSetPosition(new Vector3(x, 0, 5)));
        park.Run(0.5);
        foreach (var player in new[] { ben, carl }) player.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
        park.Run(6);
        Vector3 GetPosition(ParkPlayer player) => player.Self!.Transform.Position;
        // Each of the two stands 0.75 to 1 from Anna, so a gap of at least 1.2 between them means
        // that they are on clearly different sides of her.
        Assert.InRange(Vector3.Distance(GetPosition(ben), GetPosition(carl)), 1.2f, 1.9f);
        foreach (var player in new[] { ben, carl }) Assert.InRange(Vector3.Distance(GetPosition(player), GetPosition(anna)), 0.75f, 1);
    }

    /// <summary>There is room for only two followers beside the player, so the third one must stand somewhere else.</summary>
    [Fact]
    public void Three_followers_do_not_block_the_camera_of_their_friend()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var friends = new[] { park.Join("ben"), park.Join("carl"), park.Join("dora") };
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, -6)));
        foreach (var friend in friends)
        {
            // The three start in one spot, 3 units from Anna along Z, so they reach her from the
            // same direction.
            friend.Do(() => friend.Self!.ForceSetPosition(new Vector3(0, 0, -9)));
            friend.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
        }
        // Anna walks a little after the others began to follow, so they have to find places around
        // a friend who has moved.
        anna.Hand.Press(Key.W, 1);
        park.Run(8);
        // Only the sideways distance counts: 0.5 or more keeps a follower out of the strip in line
        // with Anna, where the camera looks. The upper limit checks that they still came along.
        foreach (var friend in friends)
            Assert.InRange(MathF.Abs(friend.Self!.Transform.Position.X - anna.Self!.Transform.Position.X), 0.5f, 3);
    }

    [Fact]
    public void Followers_do_not_keep_blocking_a_walking_friends_view()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, -20)));
        park.Run(1);
        foreach (var player in new[] { ben, carl }) player.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
        park.Run(3);
        var (hidden, total) = (0, 0);
        // The handler is added after both followers have had time to arrive, so the counts cover
        // the walk and not the approach.
        park.FrameFinished += () =>
        {
            var camera = anna.World.Visuals.MainCamera!.Object.Transform.Position;
            var way = anna.Self!.Transform.Position - camera;
            foreach (var friend in new[] { ben, carl })
            {
                var at = anna.See(friend)!.Transform.Position - camera;
                // These are the dot and cross products on the ground of the lines from the camera
                // to Anna and to the friend. The first tells whether the friend is ahead of the
                // camera, the second how far they are off Anna's line.
                var (along, across) = (way.X * at.X + way.Z * at.Z, MathF.Abs(way.X * at.Z - way.Z * at.X));
                total++;
                // Dividing by the length of the line to Anna turns the cross product into a
                // distance. With Anna at (0, 6) and a friend at (0.3, 4) it is 1.8 / 6 = 0.3,
                // below 0.4, so the friend counts as blocking the view.
                if (along > 0 && across / MathF.Sqrt(way.X * way.X + way.Z * way.Z) < 0.4f) hidden++;
            }
        };
        anna.Do(() => anna.Self!.moveVector = Vector2.UnitY);
        park.Run(6);
        // The total grows by two per frame, one for each friend. Blocking for a moment is allowed,
        // but not in more than a third of these samples.
        Assert.InRange(hidden, 0, total / 3);
    }

    [Fact]
    public void Players_who_follow_each_other_stop_after_a_while()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(12, 0, -20)));
        park.Run(1);
        // Anna and Ben follow each other in a circle and Carl follows along, so nobody has a fixed
        // target that would end the movement by itself.
        foreach (var (player, friend) in new[] { (anna, ben), (ben, anna), (carl, ben) })
            player.Do(() => GameManager.Instance.FollowPlayer(friend.Uid));
        park.Run(15);
        var places = GetPositions();
        park.Run(2);
        // Arrays are compared element by element and exactly, so even one player who still drifts
        // a little fails the test.
        Assert.Equal(places, GetPositions());

        Vector3[] GetPositions() => [.. new[] { anna, ben, carl }.Select(player => player.Self!.Transform.Position)];
    }

    [Fact]
    public void Player_list_is_updated_when_players_join_and_leave()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Press("找人");
        park.Run(0.5);
        // The list is taken from the window once and read again later, so the open window must
        // update it without being opened anew.
        var found = Assert.IsType<FindPlayerController>(anna.Window).list;
        // Anna is alone, so an empty list also shows that players are not listed in their own
        // window.
        Assert.Empty(found.Rows);
        var ben = park.Join("ben");
        park.RunUntil(() => found.Rows.Count == 1);
        park.CloseClient(ben);
        park.RunUntil(() => found.Rows.Count == 0);
    }

    /// <summary>Otherwise, guests could cover all windows with invitations that they withdraw at once.</summary>
    [Fact]
    public void Only_the_newest_messages_are_shown_at_once()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() =>
        {
            // Six messages are shown one right after the other, with no time for the older ones to
            // end by themselves. The newest four, numbered 2 to 5, must remain.
            for (var i = 0; i < 6; i++) Util.ShowFlyText($"消息{i}");
        });
        park.Run(0.5);
        Assert.Equal(["消息2", "消息3", "消息4", "消息5"], anna.World.FindAll<HintText>().Select(hint => hint.m_Text!.Value).Order());
    }

    [Fact]
    public void Owner_sees_which_players_are_not_nearby()
    {
        using var park = new TestPark();
        var (anna, ben, carla, dora) = (park.JoinAsOwner("anna"), park.Join("ben"), park.Join("carla"), park.Join("dora"));
        park.Join("emma");
        // Carla becomes the host, Dora goes far away in the same scene and Ben leaves for another
        // scene. Emma changes nothing, so the row without a mark can be checked too.
        anna.Do(() => DataManager.Instance.SetHostUID(carla.Uid));
        dora.Do(() => dora.Self!.ForceSetPosition(new Vector3(0, 0, 20)));
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        // Ben must be gone from Anna's client before the window opens, because the list is meant
        // to show him as not nearby.
        park.RunUntil(() => anna.Do(() => GameManager.Instance.GetPlayer(ben.Uid)) is null);
        anna.Press("找人");
        park.RunUntil(() => anna.World.FindAll<FindPlayerItemController>().Count() == 4);
        var names = anna.World.FindAll<FindPlayerItemController>().Select(row => row.nameText.Value);
        // Ordinal sorting compares character codes, so the plain Latin name comes before those
        // that start with a full-width bracket. Among these, the mark for being away sorts before
        // the one for the host.
        Assert.Equal(["emma", "（不在附近）ben", "（不在附近）dora", "（主持人）carla"], names.Order(StringComparer.Ordinal));
    }

    [Fact]
    public void Player_can_search_for_a_name_and_follow_that_player()
    {
        using var park = new TestPark();
        var (anna, ben, carla) = (park.Join("anna"), park.Join("ben"), park.Join("carla"));
        anna.Press("找人");
        park.Run(0.5);
        var window = Assert.IsType<FindPlayerController>(anna.Window);
        // The text is part of Carla's name in capital letters, so the search must accept a part
        // and ignore case.
        anna.Hand.ReplaceText(window.input, "CAR");
        var row = window.list.Rows.Select(row => row.Get<FindPlayerItemController>()!).Single(row => row.nameText.Value == "carla");
        anna.Press(row.OnClickFollow);
        park.Run(0.5);
        // Starting to follow must close the window, because an open window would be in the way of
        // the walk.
        Assert.IsNotType<FindPlayerController>(anna.Window);
    }

    [Fact]
    public void Player_gets_up_from_a_bench_to_follow_someone()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => anna.World.FindFirst<ParkChairControl>()!.OnClickChairTip());
        // Following may start only once the player really sits, or the test would not cover
        // getting up.
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.IsSeated));
        anna.Do(() => GameManager.Instance.FollowPlayer(ben.Uid));
        // Anna can come this close only by leaving the bench. There is no fixed time, so the way
        // may take as long as it needs.
        park.RunUntil(() => Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position) < 3);
    }

    [Fact]
    public void Portrait_in_the_player_list_opens_the_card_of_a_distant_player()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // At 60 units Ben is too far away for a prop, but he must still be in the list and have a
        // card.
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(-60, 0, 0)));
        anna.Press("找人");
        park.Run(1);
        anna.Press("face", anna.Window);
        park.RunUntil(() => anna.Window is UIPlayerInfo { nickName.Value: "ben" });
        anna.Press("🔨 道具", anna.Window);
        park.Run(0.5);
        // The button must not open the props window here. It closes the card, and a short message
        // with the words for too far explains why.
        Assert.Null(anna.Window);
        Assert.Contains(anna.World.FindAll<HintText>(), hint => hint.m_Text!.Value.Contains("太远"));
    }

    [Fact]
    public void Follower_stops_when_the_player_blocks_them()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
        // The block comes after Ben began to follow, so it has to end a walk that is already going
        // on.
        anna.Do(() => GameService.Instance.BanPlayer(ben.Uid, true, "test"));
        park.Run(1);
        anna.Hand.Press(Key.W, 2);
        // A follower would end within about 1 of Anna, so a distance of 5 or more after her walk
        // proves that Ben stayed behind.
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 5, 100);
    }

    [Fact]
    public void Follower_stops_close_to_their_friend()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(6, 0, 5)));
        park.Run(0.5);
        ben.Do(() => GameManager.Instance.HandleClick(Global.TAG_PLAYER, ben.See(anna)!.Object));
        // The second click hits the lawn behind the button, but must not send the player there.
        ben.Hand.PressTwice(ben.World.FindFirst<UIPlayerInteractivePanel>()!.OnClickFollow);
        park.Run(4);
        Assert.InRange(Vector3.Distance(ben.Self!.Transform.Position, anna.Self!.Transform.Position), 0.75f, 1);
    }

    [Fact]
    public void Follower_stops_beside_their_friend_and_not_behind()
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
        // The product with Anna's forward direction tells how far Ben is ahead of her or behind.
        // Within 0.25 of zero, and at least 0.75 away in all, he must be mostly to her side: with
        // a length of 0.8 he is about 0.76 sideways.
        Assert.InRange(Vector3.Dot(anna.Self.Transform.Forward, way), -0.25f, 0.25f);
        Assert.InRange(way.Length(), 0.75f, 1);
    }

    [Fact]
    public void Follower_sees_their_friend_beside_them_after_arriving_from_the_side()
    {
        using var park = new TestPark();
        var (anna, ben) = FollowFromTheSide(park);
        park.Run(8);
        var way = Vector3.Normalize(anna.Self!.Transform.Position - ben.Self!.Transform.Position);
        // Both vectors have length 1, so the product is the cosine of the angle between them. The
        // limits allow about 66 to 114 degrees, which means that Anna is to the left or right of
        // Ben's view.
        Assert.InRange(Vector3.Dot(ben.World.Visuals.MainCamera!.Transform.Forward, way), -0.4f, 0.4f);
    }

    [Fact]
    public void Player_walks_in_a_straight_line_after_following_a_friend()
    {
        using var park = new TestPark();
        var (_, ben) = FollowFromTheSide(park);
        // Ben's speed can still be 0 before he sets off. Without this wait the next line could end
        // at once, before he has walked at all.
        park.Run(0.5);
        park.RunUntil(() => ben.Self!.playerData.speed == 0);
        // The first short press lets Ben turn into his walking direction. That direction is then
        // stored, and the longer press must not change it.
        ben.Hand.Press(Key.W, 0.3);
        var way = ben.Self!.Transform.Forward;
        ben.Hand.Press(Key.W, 1);
        Assert.InRange(Vector3.Dot(ben.Self.Transform.Forward, way), 0.99f, 1.01f);
    }

    [Fact]
    public void Camera_keeps_its_direction_when_the_player_turns_it_while_following_a_friend()
    {
        using var park = new TestPark();
        var (anna, ben) = FollowFromTheSide(park);
        park.Run(0.5);
        // The drag happens while Ben is still on his way, so the camera has to choose between the
        // player's hand and the walk.
        ben.Hand.Drag(new Vector2(1600, 500), new Vector2(1400, 500));
        var view = ben.World.Visuals.MainCamera!.Transform.Forward;
        park.Run(6);
        // Turning the camera must not cancel the walk, so this checks that Ben still reaches Anna.
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 0, 2);
        Assert.InRange(Vector3.Dot(ben.World.Visuals.MainCamera!.Transform.Forward, view), 0.99f, 1.01f);
    }

    [Fact]
    public void Camera_returns_to_its_usual_distance_when_the_guide_book_leads_the_player_to_a_ride()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.Run(0.5);
        anna.Hand.Drag(new Vector2(1600, 500), new Vector2(1600, 800));
        // Confirms that the drag really brought the camera closer, so that the usual distance at
        // the end is a change and not the starting state.
        Assert.InRange(Distance(), 0, 4);
        anna.Do(() => UIParkGuide.OpenUIParkGuide(1));
        anna.Press("带我去");
        park.Run(6);
        // The camera must be back at its usual distance although the player did nothing to move it
        // there.
        Assert.InRange(Distance(), 6, 7);

        float Distance() => Vector3.Distance(anna.World.Visuals.MainCamera!.Transform.Position, anna.Self!.Transform.Position);
    }

    [Fact]
    public void Camera_turns_forward_again_during_a_guided_walk()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => UIParkGuide.OpenUIParkGuide(1));
        anna.Press("带我去");
        park.Run(3);
        // Turning the camera aside during the walk is what the rest of the test builds on: the
        // view must first stay there and later return.
        anna.Hand.Drag(new Vector2(1600, 500), new Vector2(1900, 500));
        var view = GetViewDirection();
        park.Run(2);
        // For a while the player's own choice counts, so after 2 the view must be nearly
        // unchanged.
        Assert.InRange(Vector3.Dot(GetViewDirection(), view), 0.99f, 1.01f);
        park.Run(2.5);
        // The walk must still be going on. Otherwise the turn checked below could come from its
        // end and not from the walk itself.
        Assert.True(anna.Self!.IsLed);
        // A product below 0.9 means a turn of more than about 26 degrees since the view was
        // stored.
        Assert.InRange(Vector3.Dot(GetViewDirection(), view), -1, 0.9f);

        Vector3 GetViewDirection() => anna.World.Visuals.MainCamera!.Transform.Forward;
    }

    [Fact]
    public void Buttons_around_a_clicked_player_do_not_cover_the_local_player()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() =>
        {
            anna.Self!.ForceSetPosition(new Vector3(5, 0, 5));
            CameraController.Instance!.LookForward(Vector3.UnitZ, 15);
        });
        // Ben stands once on each side of Anna. The offset also serves as the expected value
        // below, so it must stay 2 or -2.
        foreach (var aside in new[] { -2, 2 })
        {
            ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(5 + aside, 0, 6)));
            park.Run(1);
            anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_PLAYER, anna.See(ben)!.Object));
            // The panel needs a frame after the click to put its buttons in place before they are
            // measured.
            park.Run();
            anna.Do(() =>
            {
                var menu = anna.World.FindFirst<UIPlayerInteractivePanel>()!;
                var self = World.Current.Visuals.MainCamera!.ToScreen(anna.Self!.Transform.Position + Vector3.UnitY).X;
                // Twice the sign gives 2 or -2, the same numbers as the offset. A button at 500
                // with Anna at 640 gives -2, which is right when Ben stands at -2. Every button
                // must be on Ben's side, so none can cover Anna.
                Assert.All(menu.PanelGo.GetAllBelow<Button>(), button => Assert.Equal(aside, 2 * Math.Sign(GetScreenX(button) - self)));
            });
        }

        static float GetScreenX(Button button) => button.Get<UIRect>() is { } rect ? rect.ToSurface(rect.Corner + rect.Actual / 2).X : 0;
    }

    [Fact]
    public void Camera_does_not_jump_when_the_player_turns_it_while_watching_a_punishment()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => CameraController.Instance!.LookForward(Vector3.UnitX, 10));
        anna.Do(() => CameraController.Instance!.WatchPrison());
        park.Run(0.5);
        var view = anna.World.Visuals.MainCamera!.Transform.Forward;
        // The drag is short, just 40 wide, so a large change of view can come only from a jump.
        anna.Hand.Drag(new Vector2(1600, 500), new Vector2(1640, 500));
        // The product must lie between two limits: below 0.999 shows that the drag had an effect,
        // and 0.95 or more keeps the turn under about 18 degrees.
        Assert.InRange(Vector3.Dot(anna.World.Visuals.MainCamera!.Transform.Forward, view), 0.95f, 0.999f);
    }

    /// <summary>A follower who comes too close to the player must step back.</summary>
    [Fact]
    public void Standing_player_is_not_pushed_away_by_a_follower()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben", 0.2));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 6)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, 7)));
        park.Run(1);
        ben.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
        // Anna walks away from Ben toward negative Z, so he comes up behind her and may get too
        // close when she stops.
        anna.Do(() => anna.Self!.GoToPosition(new Vector3(0, 0, -6), null));
        park.RunUntil(() => !anna.Self!.IsFollowing());
        // The place is stored as soon as Anna has arrived, so everything Ben does afterward counts
        // against her staying there.
        var place = anna.Self!.Transform.Position;
        park.Run(6);
        Assert.Equal(place, anna.Self.Transform.Position);
    }

    [Fact]
    public void Buttons_around_a_clicked_friend_close_when_the_local_player_sits_down()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var swing = ben.World.Find("world/env/RomanticPark/Facilities/ParkSwing1")!.Get<ParkChairControl>()!;
        anna.Do(() => anna.Self!.ForceSetPosition(swing.m_LeaveTrans!.Transform.Position));
        ben.Do(() => ben.Self!.ForceSetPosition(swing.m_LeaveTrans!.Transform.Position + Vector3.UnitX));
        park.Run(1);
        ben.Do(() => GameManager.Instance.HandleClick(Global.TAG_PLAYER, ben.See(anna)!.Object));
        Assert.True(ben.World.FindFirst<UIPlayerInteractivePanel>()!.PanelGo.IsActive);
        // Sitting down starts through the swing's own icon while the buttons around Anna are still
        // open.
        ben.Do(() => GameManager.Instance.mainUI!.GetInteractiveTip(swing.m_CenterObj)!.OnClickInteractive());
        // Ben is carried once the swing has him, and from then on the buttons must be gone.
        park.RunUntil(() => ben.Self!.IsCarried);
        Assert.False(ben.World.FindFirst<UIPlayerInteractivePanel>()!.PanelGo.IsActive);
    }

    [Fact]
    public void Escape_closes_the_buttons_around_a_clicked_player_before_it_offers_to_quit()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Run(1);
        ben.Do(() => GameManager.Instance.HandleClick(Global.TAG_PLAYER, ben.See(anna)!.Object));
        // The panel is kept so that the same object can be checked after Escape, when it is merely
        // inactive.
        var buttons = ben.World.FindFirst<UIPlayerInteractivePanel>()!.PanelGo;
        Assert.True(buttons.IsActive);
        ben.Hand.Press(Key.Escape);
        park.Run(1);
        Assert.False(buttons.IsActive);
        // The first Escape is used up by closing the buttons. Nothing may open from it, and the
        // second press is the one that brings a window to the front.
        Assert.Null(ben.Do(() => UIRoot.Front));
        ben.Hand.Press(Key.Escape);
        park.Run(1);
        Assert.NotNull(ben.Do(() => UIRoot.Front));
    }

    [Fact]
    public void Player_can_walk_after_changing_the_scene_with_a_message_open()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // The message is left unanswered on purpose. Open windows stop the player from walking, so
        // one that outlived the change of scene would block the walk below.
        anna.Do(() => UIManager.Instance.ShowMsgBox("…", "离开|留下"));
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.StageScene, 0, null));
        // Self can be null during the change, and the scene type must match as well, so that the
        // walk starts in the new scene.
        park.RunUntil(() => anna.Self is not null && anna.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.StageScene);
        park.Run(1);
        var start = anna.Self!.Transform.Position;
        anna.Hand.Press(Key.S, 1);
        Assert.True(Vector3.Distance(start, anna.Self.Transform.Position) > 1);
    }

    [Fact]
    public void Escape_leaves_a_basketball_game_but_not_the_program()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var machine = anna.World.FindAll<BasketballMachine>().First();
        anna.Do(() => anna.Self!.ForceSetPosition(machine.palyingPosObj.Transform.Position));
        park.Run(0.2);
        anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_BasketballMachine, machine.palyingPosObj));
        anna.AnswerQuestion("我要玩");
        // Both conditions are needed: the game must have started, and the player must be in the
        // facility.
        park.RunUntil(() => anna.Do(() => GameManager.Instance.HasTask && anna.Self!.IsInFacility()));
        park.Run(1);
        anna.Do(() => GameManager.Instance.mainUI!.canvasInput.gameInputs!.JumpInput(true));
        // The jump key must not make the player jump while they are playing at the machine.
        Assert.False(anna.Self!.jumpFlag);
        anna.Hand.Press(Key.Escape);
        park.Run(0.5);
        anna.AnswerQuestion("离开");
        park.RunUntil(() => !anna.Self.IsFrozen);
        // Leaving the game must not leave a message box behind, such as the question about
        // quitting.
        Assert.Empty(anna.World.FindAll<UIMsgBox>());
    }

    [Fact]
    public void Escape_makes_a_player_get_up_from_a_swing_before_it_offers_to_quit()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() =>
            anna.World.FindAll<ParkChairControl>().First(chair => chair.m_ChairType == ParkChairControl.ChairType.Swing).OnClickChairTip());
        park.RunUntil(() => anna.Do(anna.Self!.IsInFacility));
        anna.Hand.Press(Key.Escape);
        park.RunUntil(() => !anna.Do(anna.Self!.IsInFacility));
        park.Run(1);
        // The first Escape is spent on getting up. A window at this point would mean that the same
        // press also offered to quit.
        Assert.Null(anna.Window);
        anna.Hand.Press(Key.Escape);
        park.Run(1);
        Assert.NotNull(anna.Do(() => UIRoot.Front));
    }

    [Fact]
    public void Escape_closes_a_small_window()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_ParkCannon, anna.World.FindAll<ParkCannon>().First().Object));
        // No time runs between the click and this check, so the window has to open at once.
        Assert.IsType<UICannonWait>(anna.Window);
        park.Run(0.5);
        anna.Hand.Press(Key.Escape);
        park.RunUntil(() => anna.Window is null);
    }

    [Fact]
    public void Map_shows_the_players_position_and_direction()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickMap);
        park.Run(1);
        var map = Assert.IsType<UIParkMap>(anna.Window);
        // The expected place below is given in units of the map, so the map gets a fixed size that
        // does not depend on the screen.
        map.map.Size = new Vector2(1134, 1450);
        anna.Do(() =>
        {
            anna.Self!.ForceSetPosition(new Vector3(100, 0, 200));
            anna.Self!.ForceSetRotation(90);
        });
        park.Run();
        Assert.InRange(Vector2.Distance(new Vector2(182.37f, 240.21f), map.selfPos.Offset), 0, 0.5f);
        // The player turned to 90 and the marker must show 270, which is -90: the angle on the map
        // counts in the opposite direction.
        Assert.Equal(270, map.selfPos.Transform.LocalAngles.Z, 1f);
    }

    [Theory]
    [InlineData(10, 12, typeof(UIParkNotice))]
    [InlineData(0, -35, typeof(UIParkGuide))]
    [InlineData(80, 70, typeof(UIParkMap))]
    public void Place_on_the_map_can_be_clicked_when_the_players_own_marker_covers_it(float x, float z, Type expectedWindow)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // The places of the map are described by the guide list, which arrives after joining.
        // Opening the map earlier could leave them without a page to open.
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickMap);
        park.Run(1);
        var map = Assert.IsType<UIParkMap>(anna.Window);
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(x, 0, z)));
        park.Run();
        // Click the player's own marker, which covers this place on the map.
        anna.Hand.Press(map.selfPos.ToSurface(map.selfPos.Corner + map.selfPos.Actual / 2));
        park.Run(1);
        Assert.IsType(expectedWindow, anna.Window);
    }

    [Theory]
    [InlineData("湖边钓鱼")]
    [InlineData("跳跳乐挑战")]
    [InlineData("投篮机")]
    public void Place_on_the_map_can_be_clicked_near_its_edges(string name)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // The points are parts of the place's size, counted from its lower left corner. Neither is
        // in the middle, so a clickable area that is too small or shifted would miss them.
        foreach (var part in new[] { new Vector2(0.1f, 0.1f), new Vector2(0.25f, 0.8f) })
        {
            anna.Press("地图");
            park.Run(1);
            var place = anna.Do(() => ButtonSearch.Find(anna.World, name)!.Get<UIRect>()!);
            anna.Hand.Press(place.ToSurface(place.Corner + place.Actual * part));
            park.Run(1);
            Assert.Equal(name, Assert.IsType<UIParkGuide>(anna.Window).m_TitileTxt.Value);
            // Closing the guide book brings back the main screen, where the next round looks for
            // the map button.
            anna.Press("close");
        }
    }

    [Fact]
    public void Every_place_on_the_map_opens_its_page_in_the_guide_book()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Press("地图");
        park.Run(0.5);
        // Keeps texts that start with a Chinese character and so drops numbers and symbols. The
        // notice board is left out because it opens a window of its own and not a page of the
        // guide book.
        var places = anna.ReadTexts(((UIParkMap)anna.Window!).map)
            .Where(text => text[0] is >= '\u4e00' and < '\ua000' && text != "公告栏").ToList();
        // The count protects the loop below: if the search found too few texts, the loop would
        // pass without checking all places.
        Assert.Equal(13, places.Count);
        foreach (var place in places)
        {
            anna.Press(place);
            park.Run(0.3);
            // The game house offers several games, and the map opens the page about one of them.
            Assert.Equal(place == "游戏屋" ? "默契对决" : place, Assert.IsType<UIParkGuide>(anna.Window).m_TitileTxt.Value);
            anna.Press("close");
            // Opening a page leaves the map, so the map must be opened again before the next place
            // can be pressed.
            anna.Press("地图");
            park.Run(0.3);
        }
    }

    [Fact]
    public void Buttons_on_the_main_screen_and_around_a_clicked_player_open_their_windows()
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
            AssertOpens(button, window);
        // The panel around Ben has a button with the same caption as one on the main screen, so
        // the search is limited to the panel.
        foreach (var (button, window) in new[] { ("送礼", typeof(SendGiftController)), ("道具", typeof(ChoosePropsController)) })
        {
            anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_PLAYER, anna.See(ben)!.Object));
            park.Run(0.2);
            // The window must name Ben, which shows that the clicked player was passed on as the
            // target.
            Assert.Contains("ben", AssertOpens(button, window, anna.World.FindFirst<UIPlayerInteractivePanel>()));
        }

        List<string> AssertOpens(string button, Type window, Component? inside = null)
        {
            anna.Press(button, inside);
            park.Run(0.3);
            Assert.IsType(window, anna.Window);
            // The texts are read before the window closes, because callers check them afterward.
            var words = anna.ReadTexts(anna.Window);
            anna.Press("close");
            park.Run(0.3);
            return words;
        }
    }

    [Fact]
    public void Props_window_closes_when_the_targeted_player_walks_away_or_leaves()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null);
        // Walking away comes first, because Ben can be put back from there for the next round.
        // After leaving the scene he could not.
        foreach (var leave in (Action[])[() => ben.Self!.ForceSetPosition(new Vector3(0, 0, -17)), () => GameService.Instance.ExitScene()])
        {
            ben.Do(() => ben.Self!.ForceSetPosition(Vector3.Zero));
            park.Run(1);
            anna.Do(() => ChoosePropsController.Open(ben.Uid));
            park.Run(2);
            var window = Assert.IsType<ChoosePropsController>(anna.Window);
            // The window must have Ben as its target before he goes, or its closing would say
            // nothing about him.
            Assert.Equal("ben", window.textTargetName!.Value);
            ben.Do(leave);
            park.Run(2.5);
            Assert.Null(anna.Window);
        }
    }

    [Fact]
    public void Purchase_is_confirmed_only_with_enough_coins_and_a_valid_recipient()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null);
        // The pair holds whether the purchase was confirmed and for whom. 1000 coins are enough
        // and 3 are not. No answer at all means that the window refused the recipient, as with 0
        // or an unknown number.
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
                // The window is handed over in a callback, and the lines after this call use it in
                // the same step. It must therefore be created before ShowSubPopWindow returns.
                UIManager.Instance.ShowSubPopWindow(
                    UIDef.UIGoodsBuyConfirm, shown => window = (GoodsBuyConfirmController)shown, new GoodsBuyConfirmController.ArgsObject
                    {
                        goodsID = 300005,
                        needTarget = receiver is not null,
                        callback = (confirmed, target) => answer = (confirmed, target),
                    });
                // Without a receiver no target is chosen, and the callback then reports 0 as the
                // recipient.
                if (receiver is { } uid) window!.OnSelectTarget(uid);
                window!.OnClickConfirm();
            });
            park.Run(1);
            // A refused purchase can leave its window open, so everything is closed before the
            // next case starts.
            anna.Do(() => UIManager.Instance.ClearPopUpWindows());
            return answer;
        }
    }

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(720, 1280)]
    public void Camera_turns_only_when_the_player_drags_in_the_right_half_of_the_window(int width, int height)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // The cases cover a wide and a tall window, so the halves have to follow from the real
        // size and not from a fixed number.
        anna.Do(() => anna.World.Surface.Resize(width, height));
        park.Run(1);
        // The transform is kept and read again after each drag, so its direction shows the
        // camera's current state.
        var (size, view) = (anna.World.Surface.Size, anna.World.Visuals.MainCamera!.Transform);
        foreach (var (side, turns) in new[] { (0.3f, false), (0.7f, true) })
        {
            var before = view.Forward;
            // The drag covers a tenth of the width. From 0.3 to 0.4 it stays in the left half, and
            // from 0.7 to 0.8 in the right half.
            anna.Hand.Drag(size * new Vector2(side, 0.4f), size * new Vector2(side + 0.1f, 0.4f));
            park.Run(0.2);
            Assert.Equal(turns, Vector3.Dot(before, view.Forward) < 0.9f);
        }
    }

    [Fact]
    public void Camera_turns_when_dragged_and_zooms_with_the_mouse_wheel()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.Run(1);
        var (size, view) = (anna.World.Surface.Size, anna.World.Visuals.MainCamera!.Transform);
        foreach (var way in new[] { Vector2.UnitX, -Vector2.UnitX, Vector2.UnitY, -Vector2.UnitY })
        {
            var before = view.Angles;
            anna.Hand.Drag(size * new Vector2(0.7f, 0.5f), size * (new Vector2(0.7f, 0.5f) + way * 0.05f));
            park.Run(0.2);
            // The arguments for the second value are swapped, because dragging up makes the angle
            // around X smaller. Both numbers then have the same sign as the drag, and a turn
            // across 0 degrees counts the short way.
            var turn = new Vector2(Angle.GetShortestTurn(before.Y, view.Angles.Y), Angle.GetShortestTurn(view.Angles.X, before.X));
            // Normalizing ignores how far the camera turns and compares just the direction. A
            // value above 0.9 allows about 26 degrees of deviation.
            Assert.True(Vector2.Dot(Vector2.Normalize(turn), way) > 0.9f, $"Dragged {way}, it turns {turn}.");
        }
        foreach (var turns in new[] { 1, -1 })
        {
            var before = GetCameraDistance();
            anna.World.Input.Frame.Wheel = turns;
            park.Run();
            // The wheel value stays in the input until it is changed, so it is reset after one
            // frame to make this a single turn of the wheel.
            anna.World.Input.Frame.Wheel = 0;
            park.Run(1);
            // A positive turn must bring the camera closer, which makes the old distance the
            // larger one. Rounding to one decimal turns tiny movements into 0: a change of 0.02
            // gives the sign 0 and fails.
            Assert.Equal(turns, Math.Sign(MathF.Round(before - GetCameraDistance(), 1)));
        }

        float GetCameraDistance() => Vector3.Distance(view.Position, anna.Self!.Transform.Position);
    }

    [Fact]
    public void Picture_quality_is_lowered_when_the_game_stays_slow()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.World.Visuals.Quality = 3;
        RunAtLowFrameRate(90);
        // A slow phase of 90 seconds is still tolerated. The next 15 seconds continue the same
        // phase, so the quality drops after at most 105 in total.
        Assert.Equal(3, anna.World.Visuals.Quality);
        RunAtLowFrameRate(15);
        Assert.Equal(1, anna.World.Visuals.Quality);

        // Moves the clock by 0.1 seconds per frame, which is 10 frames per second, so 90 seconds
        // take 900 rounds. The frames are run by hand because the pace of the park itself is not
        // to be used here.
        void RunAtLowFrameRate(int seconds)
        {
            for (var i = 0; i < seconds * 10; i++)
            {
                // The time must advance first, so that the server's timers and the client's frame
                // both see the new time.
                park.Clock.Advance(TimeSpan.FromSeconds(0.1));
                park.Server.RunDueTimers();
                anna.World.RunFrame();
            }
        }
    }

    [Fact]
    public void Stars_fly_across_the_screen_before_a_reward_appears()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var hasArrived = false;
        anna.Do(() => MainUI.Instance!.PlayFlyEffect(new Vector2(500, 300), () => hasArrived = true));
        park.Run(0.8);
        // The two checks enclose the arrival: the callback must run after 0.8 but no later than
        // 0.95.
        Assert.False(hasArrived);
        park.Run(0.15);
        Assert.True(hasArrived);
        var stars = anna.World.FindAll<UIProgressEffectItem>();
        Assert.InRange(stars.Count, 5, 7);
        Assert.All(stars, star => Assert.Equal(new Vector2(500, 300), star.Get<UIRect>()!.Offset));
        // The stars outlive the callback for a while, but must have been removed after this wait,
        // or they would pile up with each reward.
        park.Run(1.2);
        Assert.Empty(anna.World.FindAll<UIProgressEffectItem>());
    }

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(1024, 768)]
    public void Messages_at_the_top_of_the_screen_do_not_cover_any_controls(int width, int height)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => anna.World.Surface.Resize(width, height));
        // The voice banner is also a control at the edge of the screen, so it has to exist before
        // overlaps are searched.
        park.RunUntil(() => anna.World.FindFirst<VoiceBannerController>() is not null);
        anna.Do(() =>
        {
            // Two different kinds of messages are shown together, since both need room at the top
            // of the screen.
            ToastTextQueue.ToastText("anna 送给 ben 一束很大很大的满天星", 5, ToastTextQueue.TYPE.GIFT);
            Util.ShowFlyText("点一下麦克风就能说话", 5);
        });
        park.Run(1);
        // Makes sure that there are controls to compare. With an empty list the next check would
        // pass without testing anything.
        Assert.True(FindControlsAtScreenEdge(anna).Count > 4);
        Assert.Empty(FindOverlappingControls(anna));

        // A duel adds a panel with skills to the screen, so the overlaps are checked a second time
        // with less free space.
        anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        park.RunUntil(() => ben.Window is DuelInviteeController);
        ben.Press("接受挑战");
        anna.Press("知道了");
        park.Run(0.5);
        Assert.True(anna.World.FindFirst<UIDuelPanel>()!.SkillPanelGo.IsActive);
        Assert.Empty(FindOverlappingControls(anna));
    }

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(600, 1000)]
    public void Message_appears_above_an_open_window_without_covering_any_controls(int width, int height)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() =>
        {
            // The size is set before the window opens, so the window is laid out for the tested
            // shape.
            anna.World.Surface.Resize(width, height);
            MainUI.Instance!.OnClickManual();
        });
        park.Run(1);
        anna.Do(() => Util.ShowFlyText("小满 成为了你的好友", 2));
        park.Run(0.5);
        Assert.Empty(FindOverlappingControls(anna));
        // The lower edge of the message must be at or above the upper edge of the window, which
        // rules out an overlap at any width.
        Assert.True(GetLowerLeftCorner(anna.World.FindFirst<HintText>()!.Get<UIRect>()!).Y >= GetUpperRightCorner(
            anna.Window!.Get<UIRect>()!).Y);
    }

    /// <summary>
    /// Takes parts that are held at a corner or edge. Those that are not running or have no height
    /// are left out, because they take up no space on the screen.
    /// </summary>
    private static List<UIRect> FindControlsAtScreenEdge(ParkPlayer player) =>
        [.. player.World.FindAll<CornerPlace>()
            .Where(place => place.IsRunning).Select(place => place.Get<UIRect>()!).Where(rect => rect.Height > 0)];

    /// <summary>
    /// Two rectangles overlap if the larger of their lower left corners is still below and left of
    /// the smaller of their upper right corners. Spans 0 to 100 and 90 to 200 give 90 &lt; 100 and
    /// overlap, while 100 to 200 merely touches. The result names the parts, so a failed check
    /// shows which ones collide.
    /// </summary>
    private static IEnumerable<string> FindOverlappingControls(ParkPlayer player) =>
        from one in FindControlsAtScreenEdge(player)
        from other in FindControlsAtScreenEdge(player)
        where one != other && Vector2.Max(GetLowerLeftCorner(one), GetLowerLeftCorner(other)) is var low
            && Vector2.Min(GetUpperRightCorner(one), GetUpperRightCorner(other)) is var high
            && low.X < high.X && low.Y < high.Y
        select $"{one.Object.Path} and {other.Object.Path}";

    private static Vector2 GetLowerLeftCorner(UIRect rect) => rect.ToSurface(rect.Corner);

    /// <summary>
    /// A rectangle's corner plus its actual size is the opposite corner. Converting it to the
    /// surface makes parts with different parents comparable.
    /// </summary>
    private static Vector2 GetUpperRightCorner(UIRect rect) => rect.ToSurface(rect.Corner + rect.Actual);

    /// <summary>Lets two players join. The second one walks up to the first from the side.</summary>
    private static (ParkPlayer Friend, ParkPlayer Follower) FollowFromTheSide(TestPark park)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 5)));
        // Ben starts 8 units away along X with the same Z as Anna, so his whole way leads
        // sideways.
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(8, 0, 5)));
        park.Run(0.5);
        // The method returns while Ben is still walking, so callers decide how much of the walk
        // they wait for.
        ben.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
        return (anna, ben);
    }
}
