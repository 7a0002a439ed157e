/*
 * Tests the guide book and the walking that it starts: the stamps and prizes that players earn,
 * the pages that newcomers see first, and how one or several players are led to a ride. Most tests
 * join players, wait until ParkGuideInfoList has arrived, and take a page's AutoPos as the
 * destination, either through the book's window or directly with LeadTo or GoToPosition. They then
 * let time pass and check positions, the camera, or IsFrozen, which shows that a player has been
 * asked whether to ride. GetStamp reads a ride's stamp on the client, and ReportStampToServer
 * raises the event for a new one.
 */
using DefProto;
using Stamp = DefProto.ParkGuide.Types.FacilityRecordType;

namespace Client.Tests.Park;

public sealed class GuideTests
{
    [Fact]
    public void Player_earns_stamps_and_can_claim_each_prize_once()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // The list of pages may still be empty right after joining.
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.TferrisWheel, 2001, default, 0, 0));
        park.RunUntil(() => GetStamp(anna, FacilityType.TferrisWheel) == Stamp.FrtPlayed);
        // Wait until the ride is over, because new stamps aren't shown during a ride.
        park.Wait(60);
        park.RunUntil(() => anna.World.FindFirst<UIParkGuideConcludeTip>() is not null);
        park.Run(1.1);
        anna.Do(() =>
        {
            var tip = anna.World.FindAll<UIParkGuideConcludeTip>().Single();
            Assert.True(tip.m_GoldenStampObj.IsActive && tip.m_SliverStampObj.IsActive);
        });
        // The server must reject a golden stamp for the carousel, because the player hasn't ridden on it.
        ReportStampToServer(anna, FacilityType.Tcarousel, Stamp.FrtPlayed);
        // Unlike the golden stamp, the silver one for having found a ride is accepted on the
        // client's word, here for two rides.
        foreach (var kind in new[] { FacilityType.Tcarousel, FacilityType.Tfishing }) ReportStampToServer(anna, kind, Stamp.FrtOpen);
        park.Run(0.3);
        // New stamps are shown one at a time.
        Assert.Single(anna.World.FindAll<UIParkGuideConcludeTip>());
        // One tip is for the Ferris wheel and two are for the rides just found. The rejected
        // golden stamp adds none. Tips that wait for their turn are inactive, so they have to be
        // asked for.
        Assert.Equal(3, anna.World.FindAll<UIParkGuideConcludeTip>(inactiveToo: true).Count);
        Assert.Equal(Stamp.FrtOpen, GetStamp(anna, FacilityType.Tcarousel));
        // With the wheel, the carousel and the fishing pier found, the first prize is due.
        Assert.True(anna.Do(() => ParkDataManager.Instance.ParkGuideCanGetReward));

        anna.Do(() => UIManager.Instance.ClearPopUpWindows());
        park.Run(0.3);
        anna.Do(
            () => UIParkGuide.OpenUIParkGuide(
                ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.Type == ParkGuideType.PgtTask).GuideId));
        park.Run(0.3);
        var book = Assert.IsType<UIParkGuide>(anna.Window);
        // Remembers the page about prizes, because the loop below turns to other pages.
        var prizePage = book.CurrentSelectGuideId;
        // The wheel was ridden and has both stamps, the carousel was only found and has the silver
        // one, and the third ride has neither.
        foreach (var (title, isFound, isRidden) in new[] { ("摩天轮", true, true), ("旋转木马", true, false), ("跳楼机", false, false) })
        {
            anna.Do(() => book.ChangeSelectItem(ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.Title == title).GuideId));
            Assert.Equal((isFound, isRidden), (book.m_SilverStampObj.IsActive, book.m_GoldenStampObj.IsActive));
        }
        anna.Do(() => book.ChangeSelectItem(prizePage));
        anna.Press(book.OnClickPresentBox);
        park.Run(0.3);
        // Single requires that exactly one reward can be claimed at this point.
        anna.Press(anna.World.FindAll<UIGuideResultItem>().Single(item => item.m_GetRewardObj.IsActive).OnClickGetReward);
        park.Run(0.3);
        // The player picks one of two prizes. A click only selects it, and the window behind it
        // has to confirm the choice.
        anna.Do(() =>
        {
            var prizes = anna.World.FindAll<GuidePrizesItemController>();
            Assert.Equal(2, prizes.Count);
            prizes[1].OnClick();
            prizes[1].mainController.OnConfirm();
        });
        park.Run(0.5);
        // Claiming a prize must add the golden stamp to the page about prizes.
        Assert.True(book.m_GoldenStampObj.IsActive);
        // Only the second look was chosen, so the first must not have been handed out along with
        // it.
        Assert.Equal([false, true], new[] { 300006, 300007 }.Select(look => anna.Do(() => DataManager.Instance.IsAvatarAvailable(look))));
        // These claims go straight to the service, past the window that would no longer offer
        // them. Neither the look that was passed over nor another one may be handed out.
        anna.Do(() => GameService.Instance.ParkGuideFacilityTaskClaim(1, 300006));
        anna.Do(() => GameService.Instance.ParkGuideFacilityTaskClaim(2, 300005));
        park.Run(0.5);
        Assert.Equal([false, false], new[] { 300005, 300006 }.Select(look => anna.Do(() => DataManager.Instance.IsAvatarAvailable(look))));
        Assert.False(anna.Do(() => ParkDataManager.Instance.ParkGuideCanGetReward));
    }

    [Fact]
    public void Player_earns_a_stamp_when_sitting_down_at_a_pop_up_bucket()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // Taking a seat sends Ready and not Start, and this alone must earn the golden stamp.
        anna.Do(
            () =>
                GameService.Instance.OnSendCSFacilityReady(
                    FacilityType.TpopUpBucket, anna.World.FindAll<PopUpBucketItem>()[0].m_BuildingId));
        park.RunUntil(() => GetStamp(anna, FacilityType.TpopUpBucket) == Stamp.FrtPlayed);
        anna.Do(() =>
        {
            var page = ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == FacilityType.TpopUpBucket);
            UIParkGuide.OpenUIParkGuide(page.GuideId);
        });
        park.RunUntil(() => anna.Window is UIParkGuide);
        park.Run(0.3);
        // Exactly one page in the list is marked as completed, and it must be the one that the
        // book was opened at.
        var stamped = Assert.Single(anna.World.FindAll<UIParkGuideItem>(), page => page.m_CompletedObj.IsActive);
        Assert.True(stamped.m_SelectObj.IsActive);
    }

    [Fact]
    public void Every_location_in_the_guide_book_can_be_reached_on_foot()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        anna.Do(() =>
        {
            var (ground, way) = (anna.World.Navigation, new List<Vector3>());
            // A page is lost if there is no ground within 1 unit of its location, if no path leads
            // there from the player, or if the path ends half a unit or more short of it. The
            // order of the conditions matters, since near and way are filled by the calls before
            // they are read. Pages without a location are skipped.
            var lost = ParkDataManager.Instance.ParkGuideInfoList.Where(page => page.AutoPos is { } place
                && !(ground.FindNearest(new(place.X, place.Y, place.Z), 1, out var near)
                    && ground.FindPath(anna.Self!.Transform.Position, near, way) && Vector3.Distance(way[^1], near) < 0.5f));
            // Comparing titles instead of counting makes a failure name the pages.
            Assert.Empty(lost.Select(page => page.Title));
        });
    }

    [Fact]
    public void Guide_book_leads_to_treasure_boxes_only_while_they_can_be_reached_in_time()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // Create a page about treasure boxes, and one without a destination.
        var pages = new[] { new ParkGuideClause { FacilityType = FacilityType.Tairdrop, AutoPos = new() }, new ParkGuideClause() };
        // Until a plane has dropped a box, even the page about boxes has no destination, and its
        // blank location must not be taken for one.
        Assert.All(pages, page => Assert.Null(FindPlace(page)));

        park.Server.Get<Server.Airdrop>().SendPlane(park.Server.Players.First().Scene!);
        park.RunUntil(() => FindPlace(pages[0]) is not null);
        // The guide book leads players to a spot beside the falling box, so that it doesn't land on them.
        var place = FindPlace(pages[0])!.Value;
        var falls = anna.Do(() => ParkDataManager.Instance.AirBoxs.Values.Select(box => (Vector3)box.DropFallPos).ToList());
        // The height is dropped from the point of the fall, as only the distance along the ground
        // counts.
        Assert.InRange(falls.Min(fall => Vector3.Distance(fall with { Y = 0 }, place)), 1, 2);
        // The guide book must stop leading players to the treasure box before the box disappears.
        for (var i = 0; i < 150 && FindPlace(pages[0]) is not null; i++) park.Wait(1);
        // Boxes that are still in the scene prove that the book stopped in good time, and not
        // because there was nothing left.
        Assert.NotEmpty(anna.World.FindAll<JewelBox>());

        // Asks the client's ParkDataManager, so the answer reflects what anna has been told about
        // boxes.
        Vector3? FindPlace(ParkGuideClause page) => anna.Do(() => ParkDataManager.Instance.FindPageDestination(page));
    }

    [Fact]
    public void Guide_book_tells_the_player_when_the_treasure_box_is_already_gone()
    {
        // At this start time, the book's first page is the one about treasure boxes, which
        // LeadsToBox relies on.
        using var park = new TestPark(startTime: new DateTimeOffset(2026, 8, 1, 8, 0, 0, TimeSpan.Zero));
        var anna = park.Join("anna");
        park.Server.Get<Server.Airdrop>().SendPlane(park.Server.Players.First().Scene!);
        park.RunUntil(LeadsToBox);
        anna.Do(UIParkGuide.OpenUIParkGuide);
        // The book stays open while its destination vanishes, so the button is pressed for a box
        // that was there when the page was opened. The limit of 300 seconds keeps the loop from
        // running on if the box stays.
        for (var i = 0; i < 300 && LeadsToBox(); i++) park.Wait(1);
        anna.Press(Assert.IsType<UIParkGuide>(anna.Window).OnClickFindPath);
        // Instead of walking off, the player must get a hint that mentions the treasure box.
        Assert.Contains(anna.World.FindAll<HintText>(), hint => hint.m_Text!.Value.Contains("宝箱"));

        // Looks at the first page alone, and is false as long as no pages have arrived.
        bool LeadsToBox() => anna.Do(() =>
            ParkDataManager.Instance.ParkGuideInfoList is [var first, ..]
                && ParkDataManager.Instance.FindPageDestination(first) is not null);
    }

    [Fact]
    public void Guide_book_list_starts_at_the_top_when_its_first_page_has_no_location_yet()
    {
        // On this date, the first page of the guide book is about treasure boxes.
        using var park = new TestPark(startTime: new DateTimeOffset(2026, 8, 1, 8, 0, 0, TimeSpan.Zero));
        var anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        anna.Do(UIParkGuide.OpenUIParkGuide);
        park.Run(0.5);
        var book = Assert.IsType<UIParkGuide>(anna.Window);
        // The first row is pressed as the list stands after opening, and this must select page
        // 101.
        anna.Press(anna.Do(() => book.m_LoopList.Rows[0].Get<UIParkGuideItem>()!));
        Assert.Equal(101, book.CurrentSelectGuideId);

        // The button that leads to a treasure box appears only after a plane has dropped one.
        Assert.False(book.m_FindPathObj.IsActive);
        park.Server.Get<Server.Airdrop>().SendPlane(park.Server.Players.First().Scene!);
        park.RunUntil(() => book.m_FindPathObj.IsActive);
    }

    /// <summary>
    /// Pairs each ride with the tag by which the icons of its clickable things are picked out.
    /// </summary>
    [Theory]
    [InlineData(FacilityType.TmanCannon, Global.TAG_ParkCannon)]
    [InlineData(FacilityType.TpopUpBucket, Global.TAG_PopUpBucket)]
    [InlineData(FacilityType.TbasketballMachine, Global.TAG_BasketballMachine)]
    [InlineData(FacilityType.Tboat, Global.TAG_Boat)]
    [InlineData(FacilityType.Tfishing, Global.TAG_Fishing)]
    [InlineData(FacilityType.Tchessboard, Global.TAG_GobangSlot)]
    public void Player_sees_the_icon_of_a_clickable_ride_when_led_there(FacilityType ride, string tag)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        anna.Do(() =>
        {
            Vector3 place = ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == ride).AutoPos;
            // Collects the icons of all things with the ride's tag, because the player may end up
            // nearest to any one of them.
            var icons = anna.World.Find(
                "world/env/RomanticPark/Facilities")!.GetAllBelow<IHasInteractiveTip>().SelectMany(thing => thing.Tips)
                .Where(tip => tip.Type == tag).Select(tip => GameManager.Instance.mainUI!.GetInteractiveTip(tip.Thing)!).ToList();
            // Players may stop on any side of the destination if friends are already there.
            for (var side = 0f; side < MathF.Tau; side += MathF.Tau / 8)
            {
                // Tries points on a circle of 1.3 units around the destination, 45 degrees apart.
                // At each, at least one icon must want to be shown.
                anna.Self!.Transform.Position = place + new Vector3(MathF.Cos(side), 0, MathF.Sin(side)) * 1.3f;
                Assert.Contains(icons, icon => icon.NeedShow());
            }
        });
    }

    [Fact]
    public void Players_who_walk_to_the_wishing_tree_join_the_same_voice_channel()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        Vector3 place = anna.Do(
            () => ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == FacilityType.TwishTree).AutoPos);
        // Ben starts 25 units away, too far to share a voice channel with someone at the tree.
        ben.Do(() => ben.Self!.ForceSetPosition(place + new Vector3(0, 0, 25)));
        anna.Do(() => anna.Self!.ForceSetPosition(place));
        park.Run(3);
        anna.Do(() => anna.Self!.GoToTarget(
            SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.WishingTreeCanReachCollider!, null));
        park.RunUntil(() => anna.Window is UIWishingTree);
        // Without this check, the wait at the end could succeed although the walk had changed
        // nothing.
        Assert.DoesNotContain(ben.Uid, anna.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId()));
        ben.Do(() => ben.Self!.GoToPosition(place, null));
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId().Contains(ben.Uid)));
    }

    [Fact]
    public void Silver_stamp_stays_when_the_golden_stamp_is_added()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // Only the golden stamp is announced here, and the tip must show the silver one beneath it
        // all the same.
        anna.Do(
            () => UIParkGuideConcludeTip.OnOpenParkGuideTip(new UIParkGuideConcludeTip.UIParkGuideTipData { IsGoldenStamp = true }, 3000));
        park.RunUntil(() => anna.World.FindFirst<UIParkGuideConcludeTip>() is not null);
        park.Run(1.1);
        var tip = anna.World.FindAll<UIParkGuideConcludeTip>().Single();
        Assert.True(tip.m_GoldenStampObj.IsActive && tip.m_SliverStampObj.IsActive);
        // The stamp must be hidden while a window is open, because it would cover the window.
        anna.Do(UIParkGuide.OpenUIParkGuide);
        park.Run(0.1);
        Assert.False(tip.page.IsActive);
    }

    [Fact]
    public void New_player_starts_walking_on_their_first_click()
    {
        using var park = new TestPark();
        // The welcome pages are kept so that the test can go through them itself.
        var anna = park.Join("anna", keepWelcomeWindows: true);
        foreach (var step in new[] { "就是我啦", "下一页", "我知道了" }) anna.Press(step);
        park.RunUntil(() => anna.World.FindFirst<UIGuideRotate>() is not null);
        park.Run(0.5);
        // A click on the ground, in screen coordinates.
        anna.Hand.Press(new System.Numerics.Vector2(760, 940));
        park.Run(1);
        // The length of the position is the distance from the origin, so the player must have gone
        // more than 1 unit away from it.
        Assert.True(anna.Self!.Transform.Position.Length() > 1);
        Assert.Null(anna.World.FindFirst<UIGuideRotate>());
    }

    [Fact]
    public void Double_click_does_not_skip_a_welcome_page()
    {
        using var park = new TestPark();
        var anna = park.Join("anna", keepWelcomeWindows: true);
        anna.Press("就是我啦");
        park.RunUntil(() => anna.Window is NewUserNoticeController);
        var notice = (NewUserNoticeController)anna.Window!;
        // The window has two pages. If both clicks counted, the second would close it, and the
        // player would miss a page.
        anna.Hand.PressTwice(notice.OnClickBtn);
        park.Run(0.5);
        // The window is still open, so the double click has turned one page. The next one must
        // leave the last page and bring up the hint about turning the camera.
        Assert.Same(notice, anna.Window);
        anna.Hand.PressTwice(notice.OnClickBtn);
        park.Run(0.5);
        Assert.NotNull(anna.World.FindFirst<UIGuideRotate>());
    }

    [Fact]
    public void Welcome_pages_can_be_turned_with_the_keyboard()
    {
        using var park = new TestPark();
        var anna = park.Join("anna", keepWelcomeWindows: true);
        anna.Press("就是我啦");
        park.RunUntil(() => anna.Window is NewUserNoticeController);
        park.Run(0.5);
        // Each key turns one page. The window must still be there before the second key, which
        // shows that the first hasn't closed it.
        foreach (var key in (Key[])[Key.Enter, Key.Escape])
        {
            Assert.IsType<NewUserNoticeController>(anna.Window);
            anna.Hand.Press(key);
            park.Run(0.5);
        }
        Assert.NotNull(anna.World.FindFirst<UIGuideRotate>());
    }

    /// <summary>Friends may already be at the exact destination, so the player stops beside it.</summary>
    /// <param name="offsetAngle">The direction from the exact destination to the player, in degrees.</param>
    [Theory]
    [InlineData(FacilityType.TtrainStation, 50, 20)]
    [InlineData(FacilityType.TferrisWheel, 180, 12)]
    [InlineData(FacilityType.Tcarousel, 90, 30)]
    [InlineData(FacilityType.Tcarousel, 180, 60)]
    [InlineData(FacilityType.Tcarousel, 180, 12)]
    [InlineData(FacilityType.TturboDrop, 180, 12)]
    [InlineData(FacilityType.Tparkour, 270, 30)]
    [InlineData(FacilityType.Tpuzzle, 270, 60)]
    public void Player_is_asked_whether_to_ride_when_led_to_an_entrance(FacilityType ride, float offsetAngle, double frameRate)
    {
        using var park = new TestPark(frameRate: frameRate);
        var anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        anna.Do(() =>
        {
            Vector3 place = ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == ride).AutoPos;
            var (sin, cos) = MathF.SinCos(float.DegreesToRadians(offsetAngle));
            // The sine goes to X and the cosine to Z, so 0 degrees is the +Z side and 90 the +X
            // side. At 270, the player is sent to a spot 0.6 units from the destination towards
            // -X.
            anna.Self!.GoToPosition(place + new Vector3(sin, 0, cos) * 0.6f, null);
        });
        // Looks once a second for up to 30 seconds, as the walks differ in length. If nothing has
        // appeared by then, the assertion below fails.
        for (var i = 0; i < 30 && !IsAsked(); i++) park.Run(1);
        Assert.True(IsAsked());
        park.Run(5);
        anna.Do(() =>
        {
            // The entrance is taken to be the trigger zone nearest to the player, measured along
            // the ground.
            var entrance = anna.World.FindAll<Collider>().Where(zone => zone.IsTrigger)
                .Select(zone => (zone.Transform.Position - anna.Self!.Transform.Position) with { Y = 0 }).MinBy(way => way.Length());
            // The camera must look at the entrance to within 10 degrees either way.
            Assert.InRange(Angle.GetShortestTurn(Angle.GetYaw(entrance), anna.World.Visuals.MainCamera!.Transform.Angles.Y), -10, 10);
        });

        // Any window in front counts as the question, since nothing else is opened in this test.
        bool IsAsked() => anna.Do(() => UIRoot.Front is not null);
    }

    /// <summary>The player must walk all the way into the entrance instead of stopping beside the other player.</summary>
    [Theory]
    [InlineData(FacilityType.TtrainStation)]
    [InlineData(FacilityType.TferrisWheel)]
    [InlineData(FacilityType.Tcarousel)]
    [InlineData(FacilityType.TturboDrop)]
    [InlineData(FacilityType.Tpuzzle)]
    public void Player_is_asked_whether_to_ride_when_someone_stands_in_the_entrance(FacilityType ride)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        Vector3 place = anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == ride).AutoPos);
        // Puts ben back in the entrance after every frame, in anna's view alone, so that he can't
        // give way to her.
        park.FrameFinished += () => anna.See(ben)!.Transform.Position = place;
        anna.Do(() => anna.Self!.LeadTo(place));
        // Being frozen is the sign that anna has reached the entrance and is being asked.
        for (var i = 0; i < 30 && !anna.Self!.IsFrozen; i++) park.Run(1);
        Assert.True(anna.Self!.IsFrozen);
    }

    [Theory]
    [InlineData(12)]
    [InlineData(20)]
    [InlineData(60)]
    public void Player_stops_at_the_same_distance_at_any_frame_rate(double frameRate)
    {
        using var park = new TestPark(frameRate: frameRate);
        var anna = park.Join("anna");
        // Goes through 2, 2.13, 2.26 and so on up to 2.91 units, so that the last step before the
        // destination comes out differently each time. At 12 frames per second a step is five
        // times as long as at 60, which is where overshooting would show.
        for (var distance = 2f; distance < 3; distance += 0.13f)
        {
            // The flag belongs to this round, so an arrival in an earlier round can't end the
            // wait.
            var (place, hasArrived) = (new Vector3(0, 0, distance), false);
            anna.Do(() => anna.Self!.ForceSetPosition(default));
            park.Run(0.3);
            anna.Do(() => anna.Self!.GoToPosition(place, () => hasArrived = true));
            park.RunUntil(() => hasArrived);
            // The player must stop a little short of the destination, and equally so at all three
            // frame rates.
            Assert.InRange(Vector3.Distance(place, anna.Self!.Transform.Position), 0.1f, 0.25f);
        }
    }

    /// <summary>The test simulates the crowd by holding the player in place.</summary>
    [Fact]
    public void Walk_ends_after_a_few_seconds_when_the_destination_is_too_crowded_to_reach()
    {
        using var park = new TestPark();
        var (anna, hasEnded) = (park.Join("anna"), false);
        anna.Do(() => anna.Self!.LeadTo(new Vector3(0, 0, 4), () => hasEnded = true));
        park.FrameFinished += () => anna.Self!.Transform.Position = Vector3.Zero;
        // A brief hold-up must not end the walk. It has to go on for at least the first second,
        // and end within 5 seconds in all.
        park.Run(1);
        Assert.False(hasEnded);
        park.Run(4);
        Assert.True(hasEnded);
    }

    [Fact]
    public void Camera_faces_the_ride_when_the_player_has_been_led_there()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        // Start near the Ferris wheel, because the player would otherwise arrive already facing the carousel.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(10, 0, 35)));
        anna.Do(
            () =>
                UIParkGuide.OpenUIParkGuide(
                    ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == FacilityType.Tcarousel).GuideId));
        park.Run(0.3);
        anna.Press(Assert.IsType<UIParkGuide>(anna.Window).OnClickFindPath);
        park.Run(3);
        // While the player walks, the camera looks in the walking direction.
        anna.Do(() => Assert.InRange(Vector3.Dot(anna.Self!.Transform.Forward, anna.World.Visuals.MainCamera!.Transform.Forward), 0.9f, 1));
        // Together with the pauses before, this gives the walk about 20 seconds.
        park.Run(17);
        var way = anna.Do(
            () => (anna.World.FindAll<ParkCarousel>().Single().Transform.Position - anna.Self!.Transform.Position) with { Y = 0 });
        Assert.InRange(way.Length(), 5, 11);
        // The dot product of two directions is the cosine of the angle between them, and 0.9 is
        // about 26 degrees.
        Assert.InRange(Vector3.Dot(Vector3.Normalize(way), anna.Do(() => anna.World.Visuals.MainCamera!.Transform.Forward)), 0.9f, 1);
    }

    [Fact]
    public void Friends_led_to_the_same_place_do_not_hide_each_other()
    {
        using var park = new TestPark();
        var friends = new[] { park.Join("anna", 0.1), park.Join("ben", 0.1), park.Join("carl", 0.1) };
        park.RunUntil(() => friends.All(friend => friend.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0)));
        foreach (var kind in new[]
        {
            FacilityType.Tfishing, FacilityType.Tchessboard, FacilityType.TmanCannon, FacilityType.TbasketballMachine
        })
        {
            // The friends start 14 units apart, so that they reach the ride from different sides.
            foreach (var (friend, x) in friends.Zip([0f, -14, 14]))
            {
                friend.Do(() => friend.Self!.ForceSetPosition(new Vector3(x, 0, 6)));
                friend.Do(() => UIParkGuide.OpenUIParkGuide(
                    ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == kind).GuideId));
                park.Run(0.3);
                friend.Press(Assert.IsType<UIParkGuide>(friend.Window).OnClickFindPath);
            }
            park.Wait(30);
            // The message names the ride and the place where a friend is still being led.
            Assert.All(friends, friend => Assert.False(friend.Self!.IsLed, $"{kind} {friend.Self.Transform.Position}"));
            // Each friend has their own camera, so every pair is checked from both ends.
            foreach (var viewer in friends)
            {
                var ahead = viewer.Do(() => viewer.World.Visuals.MainCamera!.Transform.Forward) with { Y = 0 };
                foreach (var other in friends.Where(other => other != viewer))
                {
                    var way = other.Self!.Transform.Position - viewer.Self!.Transform.Position;
                    Assert.InRange(way.Length(), 0.5f, 3);
                    // Values near 1 mean that the other friend stands straight ahead, and values
                    // near -1 that they are right behind. A limit of 0.85 keeps them at least 31
                    // degrees off that line.
                    Assert.InRange(Vector3.Dot(Vector3.Normalize(way), Vector3.Normalize(ahead)), -0.85f, 0.85f);
                }
            }
        }
    }

    /// <param name="walkTogether">Whether the friends walk at the same time instead of one after the other.</param>
    /// <param name="sightAngle">How far the friends turn to the side on arrival, in degrees.</param>
    [Theory]
    [InlineData(false, 0)]
    [InlineData(true, 0)]
    [InlineData(true, 80)]
    [InlineData(true, -120)]
    public void Friends_led_to_the_same_place_stop_side_by_side(bool walkTogether, float sightAngle)
    {
        using var park = new TestPark();
        // The friends' delays differ, so each learns of the others' movements at a different time.
        var friends = new[] { park.Join("anna", 0.05), park.Join("ben", 0.3), park.Join("carl", 0.2) };
        var sight = Vector3.Transform(Vector3.UnitZ, Angle.YawToRotation(sightAngle));
        // Points along the row in which the friends should stand. If they look towards +Z, this is
        // +X.
        var right = Vector3.Cross(Vector3.UnitY, sight);
        foreach (var player in friends)
        {
            player.Do(() => player.Self!.LeadTo(new Vector3(0, 0, 12), null, sight));
            // One after the other, each newcomer finds the earlier friends already standing.
            // Otherwise they must sort out their places on the way.
            if (!walkTogether) park.RunUntil(() => !player.Self!.IsFollowing());
        }
        park.Run(15);
        // Sorting the places along the row makes the order of arrival irrelevant. Offsets of -1, 0
        // and 1.1 give gaps of 1 and 1.1, and both are within the limits.
        var offsets = friends.Select(friend => Vector3.Dot(friend.Self!.Transform.Position, right)).Order().ToList();
        Assert.All(offsets.Zip(offsets.Skip(1)), pair => Assert.InRange(pair.Second - pair.First, 0.6f, 2));
    }

    /// <summary>The path leads between trees, and up the stairs to the train station.</summary>
    [Theory]
    [InlineData(2)]
    [InlineData(3)]
    public void Friends_led_along_the_same_path_walk_side_by_side(int count)
    {
        using var park = new TestPark(frameRate: 12);
        // All three join in either case, but with a count of 2, carl isn't led and isn't measured.
        var friends = new[] { park.Join("anna", 0.05), park.Join("ben", 0.12), park.Join("carl", 0.1) }[..count];
        park.RunUntil(() => friends[0].Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        Vector3 station = friends[0].Do(
            () => ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == FacilityType.TtrainStation).AutoPos);
        foreach (var (friend, place) in friends.Zip([0f, 1, 2]))
        {
            // The offset has a length of 1, so the friends start in a line, one unit behind each
            // other, and first have to move apart.
            friend.Do(() => friend.Self!.ForceSetPosition(new Vector3(0.6f, 0, -0.8f) * place));
            friend.Do(() => friend.Self!.LeadTo(station));
        }
        // The first two seconds aren't counted, as the friends need them to get out of that line.
        park.Run(2);
        var (frames, framesTooClose) = (0, 0);
        // Counts for 400 frames at most, about 33 seconds at 12 frames per second, and stops as
        // soon as one friend is asked at the station, since they crowd together there.
        for (; frames < 400 && !friends.Any(friend => friend.Self!.IsFrozen); frames++)
        {
            park.Run();
            var places = friends.Select(friend => friend.Self!.Transform.Position).ToList();
            if (places.Any(one => places.Any(other => other != one && Vector3.Distance(one, other) < 0.55f))) framesTooClose++;
        }
        // Friends may briefly come too close to each other where the path turns.
        Assert.InRange(framesTooClose, 0, frames / 10);
        // The others must get there as well, and not be kept out by the first.
        park.RunUntil(() => friends.All(friend => friend.Self!.IsFrozen));
    }

    [Fact]
    public void Every_friend_led_to_the_Ferris_wheel_is_asked_whether_to_ride()
    {
        using var park = new TestPark();
        foreach (var friend in new[] { park.Join("anna"), park.Join("ben"), park.Join("carl") })
        {
            friend.Do(() => UIParkGuide.OpenUIParkGuide(1));
            friend.Press("带我去");
            // The earlier friends stay frozen at the entrance while the next one is led there, so
            // each finds it more crowded than the one before.
            park.RunUntil(() => friend.Self!.IsFrozen);
        }
    }

    /// <summary>Both friends stop in the same spot, and must not step back into the entrance.</summary>
    [Fact]
    public void Friends_at_the_Ferris_wheel_are_not_asked_again_when_they_make_room_for_each_other()
    {
        using var park = new TestPark();
        var friends = new[] { park.Join("anna"), park.Join("ben") };
        foreach (var friend in friends)
        {
            // A common starting point sends both along the same way.
            friend.Do(() => friend.Self!.ForceSetPosition(new Vector3(30, 0, 44)));
            friend.Do(() => UIParkGuide.OpenUIParkGuide(1));
            friend.Press("带我去");
        }
        park.RunUntil(() => friends.All(friend => friend.Self!.IsFrozen));
        park.Run(1);
        // This answer closes the question and lets both friends move again, so they can make room
        // for each other.
        foreach (var friend in friends) friend.Press("邀请好友");
        // Anyone who stepped back into the entrance in these three seconds would be asked again,
        // and so be frozen.
        park.Run(3);
        Assert.All(friends, friend => Assert.False(friend.Self!.IsFrozen));
    }

    /// <summary>On the carousel, the player must first confirm that they want to get off.</summary>
    [Theory]
    [InlineData(FacilityType.Tcarousel, 4001)]
    [InlineData(FacilityType.Tchessboard, 13001)]
    public void Seated_player_gets_up_when_the_guide_book_leads_them_elsewhere(FacilityType seat, int id)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(seat, id, default, 0, 0));
        park.RunUntil(() => anna.Self!.IsCarried);
        park.Run(1);
        // A player at a board has a view of it open, which is left before the book is opened.
        // Where there is no such view, nothing is pressed.
        if (anna.Self!.GobangOpView is { } view) anna.Press(view.Back);
        park.Run(0.5);
        var page = FindPage();
        anna.Do(() => UIParkGuide.OpenUIParkGuide(page.GuideId));
        park.Run(0.5);
        anna.Press(Assert.IsType<UIParkGuide>(anna.Window).OnClickFindPath);
        if (seat == FacilityType.Tcarousel) anna.AnswerQuestion("确定");
        park.Wait(40);
        // Standing near the fishing pier shows that the player has left the seat and has also
        // finished the walk.
        Assert.InRange(Vector3.Distance(page.AutoPos, anna.Self!.Transform.Position), 0, 2);

        // Fishing is neither of the two seats under test, so the book has to lead the player away.
        ParkGuideClause FindPage() => anna.Do(
            () => ParkDataManager.Instance.ParkGuideInfoList.Single(clause => clause.FacilityType == FacilityType.Tfishing));
    }

    /// <summary>
    /// Reads the stamp that the client knows of, which may lag behind the server's. Callers
    /// therefore wait before or while they ask.
    /// </summary>
    private static Stamp GetStamp(ParkPlayer player, FacilityType ride) =>
        player.Do(() => ParkDataManager.Instance.GetParkGuideFacilityState(ride));

    /// <summary>
    /// Raises the client's own event instead of calling the server, so the report takes the same
    /// way as one from the game.
    /// </summary>
    private static void ReportStampToServer(ParkPlayer player, FacilityType ride, Stamp stamp) =>
        player.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.ParkGuideFacilityState, ride, stamp));
}
