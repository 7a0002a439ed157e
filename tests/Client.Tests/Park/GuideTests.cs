using DefProto;
using Stamp = DefProto.ParkGuide.Types.FacilityRecordType;

namespace Client.Tests.Park;

public sealed class GuideTests
{
    [Fact]
    public void Who_rides_collects_stamps_and_chooses_a_look_once()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.TferrisWheel, 2001, default, 0, 0));
        park.RunUntil(() => StampOf(anna, FacilityType.TferrisWheel) == Stamp.FrtPlayed);
        // After the ride there is time for it.
        park.Wait(60);
        park.RunUntil(() => anna.World.FindFirst<UIParkGuideConcludeTip>() is not null);
        park.Run(1.1);
        anna.Do(() =>
        {
            var tip = anna.World.FindAll<UIParkGuideConcludeTip>().Single();
            Assert.True(tip.m_GoldenStampObj.IsActive && tip.m_SliverStampObj.IsActive);
        });
        // Nobody is believed to have ridden what the park has not seen them on.
        Tell(anna, FacilityType.Tcarousel, Stamp.FrtPlayed);
        foreach (var kind in new[] { FacilityType.Tcarousel, FacilityType.Tfishing }) Tell(anna, kind, Stamp.FrtOpen);
        park.Run(0.3);
        // Stamps are shown one after the other.
        Assert.Single(anna.World.FindAll<UIParkGuideConcludeTip>());
        Assert.Equal(3, anna.World.FindAll<UIParkGuideConcludeTip>(inactiveToo: true).Count);
        Assert.Equal(Stamp.FrtOpen, StampOf(anna, FacilityType.Tcarousel));
        Assert.True(anna.Do(() => ParkDataManager.Instance.ParkGuideCanGetReward));

        anna.Do(() => UIManager.Instance.ClearPopUpWindows());
        park.Run(0.3);
        anna.Do(
            () => UIParkGuide.OpenUIParkGuide(
                ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.Type == ParkGuideType.PgtTask).GuideId));
        park.Run(0.3);
        var book = Assert.IsType<UIParkGuide>(anna.Window);
        var prizePage = book.CurrentSelectGuideId;
        foreach (var (title, isFound, isRidden) in new[] { ("摩天轮", true, true), ("旋转木马", true, false), ("跳楼机", false, false) })
        {
            anna.Do(() => book.ChangeSelectItem(ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.Title == title).GuideId));
            Assert.Equal((isFound, isRidden), (book.m_SilverStampObj.IsActive, book.m_GoldenStampObj.IsActive));
        }
        anna.Do(() => book.ChangeSelectItem(prizePage));
        anna.Press(book.OnClickPresentBox);
        park.Run(0.3);
        anna.Press(anna.World.FindAll<UIGuideResultItem>().Single(item => item.m_GetRewardObj.IsActive).OnClickGetReward);
        park.Run(0.3);
        anna.Do(() =>
        {
            var prizes = anna.World.FindAll<GuidePrizesItemController>();
            Assert.Equal(2, prizes.Count);
            prizes[1].OnClick();
            prizes[1].mainController.OnConfirm();
        });
        park.Run(0.5);
        // The page about the prizes is stamped at once.
        Assert.True(book.m_GoldenStampObj.IsActive);
        Assert.Equal([false, true], new[] { 300006, 300007 }.Select(look => anna.Do(() => DataManager.Instance.IsAvatarAvailable(look))));
        anna.Do(() => GameService.Instance.ParkGuideFacilityTaskClaim(1, 300006));
        anna.Do(() => GameService.Instance.ParkGuideFacilityTaskClaim(2, 300005));
        park.Run(0.5);
        Assert.Equal([false, false], new[] { 300005, 300006 }.Select(look => anna.Do(() => DataManager.Instance.IsAvatarAvailable(look))));
        Assert.False(anna.Do(() => ParkDataManager.Instance.ParkGuideCanGetReward));
    }

    [Fact]
    public void Who_sits_down_at_a_bucket_has_its_stamp()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(
            () =>
                GameService.Instance.OnSendCSFacilityReady(
                    FacilityType.TpopUpBucket, anna.World.FindAll<PopUpBucketItem>()[0].m_BuildingId));
        park.RunUntil(() => StampOf(anna, FacilityType.TpopUpBucket) == Stamp.FrtPlayed);
        anna.Do(() =>
        {
            var page = ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == FacilityType.TpopUpBucket);
            UIParkGuide.OpenUIParkGuide(page.GuideId);
        });
        park.RunUntil(() => anna.Window is UIParkGuide);
        park.Run(0.3);
        var stamped = Assert.Single(anna.World.FindAll<UIParkGuideItem>(), page => page.m_CompletedObj.IsActive);
        Assert.True(stamped.m_SelectObj.IsActive);
    }

    [Fact]
    public void The_book_leads_to_every_ride()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        anna.Do(() =>
        {
            var (ground, way) = (anna.World.Navigation, new List<Vector3>());
            var lost = ParkDataManager.Instance.ParkGuideInfoList.Where(page => page.AutoPos is { } place
                && !(ground.FindNearest(new(place.X, place.Y, place.Z), 1, out var near)
                    && ground.FindPath(anna.Self!.Transform.Position, near, way) && Vector3.Distance(way[^1], near) < 0.5f));
            Assert.Empty(lost.Select(page => page.Title));
        });
    }

    [Fact]
    public void The_book_leads_nowhere_while_nothing_is_there()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // No plane has come yet, and the page about the prizes is no place.
        var pages = new[] { new ParkGuideClause { FacilityType = FacilityType.Tairdrop, AutoPos = new() }, new ParkGuideClause() };
        Assert.All(pages, page => Assert.Null(FindPlace(page)));

        park.Server.Get<Server.Airdrop>().Send(park.Server.Players.First().Scene!);
        park.RunUntil(() => FindPlace(pages[0]) is not null);
        // It falls before whoever waits there, not on them.
        var place = FindPlace(pages[0])!.Value;
        var falls = anna.Do(() => ParkDataManager.Instance.AirBoxs.Values.Select(box => (Vector3)box.DropFallPos).ToList());
        Assert.InRange(falls.Min(fall => Vector3.Distance(fall with { Y = 0 }, place)), 1, 2);
        // A box that will be gone on arrival is no place, either.
        for (var i = 0; i < 150 && FindPlace(pages[0]) is not null; i++) park.Wait(1);
        Assert.NotEmpty(anna.World.FindAll<JewelBox>());

        Vector3? FindPlace(ParkGuideClause page) => anna.Do(() => ParkDataManager.Instance.FindPlace(page));
    }

    [Fact]
    public void Whoever_reads_on_until_the_box_is_gone_is_told()
    {
        using var park = new TestPark(opens: new DateTimeOffset(2026, 8, 1, 8, 0, 0, TimeSpan.Zero));
        var anna = park.Join("anna");
        park.Server.Get<Server.Airdrop>().Send(park.Server.Players.First().Scene!);
        park.RunUntil(LeadsToBox);
        anna.Do(UIParkGuide.OpenUIParkGuide);
        for (var i = 0; i < 300 && LeadsToBox(); i++) park.Wait(1);
        anna.Press(Assert.IsType<UIParkGuide>(anna.Window).OnClickFindPath);
        Assert.Contains(anna.World.FindAll<HintText>(), hint => hint.m_Text!.Value.Contains("宝箱"));

        bool LeadsToBox() => anna.Do(() =>
            ParkDataManager.Instance.ParkGuideInfoList is [var first, ..] && ParkDataManager.Instance.FindPlace(first) is not null);
    }

    [Fact]
    public void The_book_opens_at_its_top_though_the_first_page_leads_nowhere_yet()
    {
        // By then boxes fall, which have the first page.
        using var park = new TestPark(opens: new DateTimeOffset(2026, 8, 1, 8, 0, 0, TimeSpan.Zero));
        var anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        anna.Do(UIParkGuide.OpenUIParkGuide);
        park.Run(0.5);
        var book = Assert.IsType<UIParkGuide>(anna.Window);
        anna.Press(anna.Do(() => book.m_LoopList.Rows[0].Get<UIParkGuideItem>()!));
        Assert.Equal(101, book.CurrentSelectGuideId);

        // Whoever waits for the plane there is led to its box.
        Assert.False(book.m_FindPathObj.IsActive);
        park.Server.Get<Server.Airdrop>().Send(park.Server.Players.First().Scene!);
        park.RunUntil(() => book.m_FindPathObj.IsActive);
    }

    [Theory]
    [InlineData(FacilityType.TmanCannon, Global.TAG_ParkCannon)]
    [InlineData(FacilityType.TpopUpBucket, Global.TAG_PopUpBucket)]
    [InlineData(FacilityType.TbasketballMachine, Global.TAG_BasketballMachine)]
    [InlineData(FacilityType.Tboat, Global.TAG_Boat)]
    [InlineData(FacilityType.Tfishing, Global.TAG_Fishing)]
    [InlineData(FacilityType.Tchessboard, Global.TAG_GobangSlot)]
    public void Whoever_is_led_to_what_one_taps_sees_its_mark(FacilityType ride, string kind)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        anna.Do(() =>
        {
            Vector3 place = ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == ride).AutoPos;
            var marks = anna.World.Find(
                "world/env/RomanticPark/Facilities")!.GetAllBelow<IHasInteractiveTip>().SelectMany(thing => thing.Tips)
                .Where(tip => tip.Type == kind).Select(tip => GameManager.Instance.mainUI!.GetInteractiveTip(tip.Thing)!).ToList();
            // Nobody is led to the very point, so that friends have room there.
            for (var side = 0f; side < MathF.Tau; side += MathF.Tau / 8)
            {
                anna.Self!.Transform.Position = place + new Vector3(MathF.Cos(side), 0, MathF.Sin(side)) * 1.3f;
                Assert.Contains(marks, mark => mark.NeedShow());
            }
        });
    }

    /// <summary>Only who talks with their partner can wish with them.</summary>
    [Fact]
    public void Whoever_is_led_to_the_tree_is_called_over_by_the_partner_in_front_of_it()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        Vector3 place = anna.Do(
            () => ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == FacilityType.TwishTree).AutoPos);
        ben.Do(() => ben.Self!.ForceSetPosition(place + new Vector3(0, 0, 25)));
        anna.Do(() => anna.Self!.ForceSetPosition(place));
        park.Run(3);
        anna.Do(() => anna.Self!.GoToTarget(
            SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.WishingTreeCanReachCollider!, null));
        park.RunUntil(() => anna.Window is UIWishingTree);
        Assert.DoesNotContain(ben.Uid, anna.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId()));
        ben.Do(() => ben.Self!.GoToPosition(place, null));
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId().Contains(ben.Uid)));
    }

    [Fact]
    public void The_golden_stamp_takes_no_silver_one_away()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(
            () => UIParkGuideConcludeTip.OnOpenParkGuideTip(new UIParkGuideConcludeTip.UIParkGuideTipData { IsGoldenStamp = true }, 3000));
        park.RunUntil(() => anna.World.FindFirst<UIParkGuideConcludeTip>() is not null);
        park.Run(1.1);
        var tip = anna.World.FindAll<UIParkGuideConcludeTip>().Single();
        Assert.True(tip.m_GoldenStampObj.IsActive && tip.m_SliverStampObj.IsActive);
        // A window that opens meanwhile is seen whole.
        anna.Do(UIParkGuide.OpenUIParkGuide);
        park.Run(0.1);
        Assert.False(tip.page.IsActive);
    }

    [Fact]
    public void The_first_click_of_a_new_player_takes_them_there()
    {
        using var park = new TestPark();
        var anna = park.Join("anna", staysNew: true);
        foreach (var step in new[] { "就是我啦", "下一页", "我知道了" }) anna.Press(step);
        park.RunUntil(() => anna.World.FindFirst<UIGuideRotate>() is not null);
        park.Run(0.5);
        anna.Hand.Press(new System.Numerics.Vector2(760, 940));
        park.Run(1);
        Assert.True(anna.Self!.Transform.Position.Length() > 1);
        Assert.Null(anna.World.FindFirst<UIGuideRotate>());
    }

    [Fact]
    public void Whoever_clicks_twice_reads_both_pages_and_how_to_look_around()
    {
        using var park = new TestPark();
        var anna = park.Join("anna", staysNew: true);
        anna.Press("就是我啦");
        park.RunUntil(() => anna.Window is NewUserNoticeController);
        var notice = (NewUserNoticeController)anna.Window!;
        anna.Hand.PressTwice(notice.OnClickBtn);
        park.Run(0.5);
        Assert.Same(notice, anna.Window);
        anna.Hand.PressTwice(notice.OnClickBtn);
        park.Run(0.5);
        Assert.NotNull(anna.World.FindFirst<UIGuideRotate>());
    }

    [Fact]
    public void Who_is_greeted_goes_on_by_the_keys_as_well()
    {
        using var park = new TestPark();
        var anna = park.Join("anna", staysNew: true);
        anna.Press("就是我啦");
        park.RunUntil(() => anna.Window is NewUserNoticeController);
        park.Run(0.5);
        foreach (var key in (Key[])[Key.Enter, Key.Escape])
        {
            Assert.IsType<NewUserNoticeController>(anna.Window);
            anna.Hand.Press(key);
            park.Run(0.5);
        }
        Assert.NotNull(anna.World.FindFirst<UIGuideRotate>());
    }

    /// <summary>Nobody has to look for the entrance, also who is led a step beside the point, as friends are.</summary>
    [Theory]
    [InlineData(FacilityType.TtrainStation, 50, 20)]
    [InlineData(FacilityType.TferrisWheel, 180, 12)]
    [InlineData(FacilityType.Tcarousel, 90, 30)]
    [InlineData(FacilityType.Tcarousel, 180, 60)]
    [InlineData(FacilityType.Tcarousel, 180, 12)]
    [InlineData(FacilityType.TturboDrop, 180, 12)]
    [InlineData(FacilityType.Tparkour, 270, 30)]
    [InlineData(FacilityType.Tpuzzle, 270, 60)]
    public void Whoever_is_led_to_what_one_walks_into_is_asked(FacilityType ride, float side, double frameRate)
    {
        using var park = new TestPark(frameRate: frameRate);
        var anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        anna.Do(() =>
        {
            Vector3 place = ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == ride).AutoPos;
            var (sin, cos) = MathF.SinCos(float.DegreesToRadians(side));
            anna.Self!.GoToPosition(place + new Vector3(sin, 0, cos) * 0.6f, null);
        });
        for (var i = 0; i < 30 && !IsAsked(); i++) park.Run(1);
        Assert.True(IsAsked());
        park.Run(5);
        anna.Do(() =>
        {
            var entrance = anna.World.FindAll<Collider>().Where(zone => zone.IsTrigger)
                .Select(zone => (zone.Transform.Position - anna.Self!.Transform.Position) with { Y = 0 }).MinBy(way => way.Length());
            Assert.InRange(Angle.Difference(Angle.YawOf(entrance), anna.World.Visuals.Main!.Transform.Angles.Y), -10, 10);
        });

        bool IsAsked() => anna.Do(() => UIRoot.Front is not null);
    }

    /// <summary>Nobody is led past the entrance to where there is more room.</summary>
    [Theory]
    [InlineData(FacilityType.TtrainStation)]
    [InlineData(FacilityType.TferrisWheel)]
    [InlineData(FacilityType.Tcarousel)]
    [InlineData(FacilityType.TturboDrop)]
    [InlineData(FacilityType.Tpuzzle)]
    public void Whoever_is_led_to_an_entrance_is_asked_though_somebody_stands_in_it(FacilityType ride)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        Vector3 place = anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == ride).AutoPos);
        park.Lived += () => anna.See(ben)!.Transform.Position = place;
        anna.Do(() => anna.Self!.BeLedTo(place));
        for (var i = 0; i < 30 && !anna.Self!.IsFrozen; i++) park.Run(1);
        Assert.True(anna.Self!.IsFrozen);
    }

    [Theory]
    [InlineData(12)]
    [InlineData(20)]
    [InlineData(60)]
    public void Who_walks_somewhere_comes_as_near_on_any_screen(double frameRate)
    {
        using var park = new TestPark(frameRate: frameRate);
        var anna = park.Join("anna");
        for (var far = 2f; far < 3; far += 0.13f)
        {
            var (place, isThere) = (new Vector3(0, 0, far), false);
            anna.Do(() => anna.Self!.ForceSetPosition(default));
            park.Run(0.3);
            anna.Do(() => anna.Self!.GoToPosition(place, () => isThere = true));
            park.RunUntil(() => isThere);
            Assert.InRange(Vector3.Distance(place, anna.Self!.Transform.Position), 0.1f, 0.25f);
        }
    }

    /// <summary>Friends may be in each other's way until the walk is given up.</summary>
    [Fact]
    public void Who_is_led_to_a_crowded_place_looks_around_there_too()
    {
        using var park = new TestPark();
        var (anna, looks) = (park.Join("anna"), false);
        anna.Do(() => anna.Self!.BeLedTo(new Vector3(0, 0, 4), () => looks = true));
        park.Lived += () => anna.Self!.Transform.Position = Vector3.Zero;
        park.Run(1);
        Assert.False(looks);
        park.Run(4);
        Assert.True(looks);
    }

    [Fact]
    public void Who_is_led_to_a_ride_looks_at_it()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        // From the wheel one comes along beside the carousel.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(10, 0, 35)));
        anna.Do(
            () =>
                UIParkGuide.OpenUIParkGuide(
                    ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == FacilityType.Tcarousel).GuideId));
        park.Run(0.3);
        anna.Press(Assert.IsType<UIParkGuide>(anna.Window).OnClickFindPath);
        park.Run(3);
        // On the way one sees where it leads, not oneself.
        anna.Do(() => Assert.InRange(Vector3.Dot(anna.Self!.Transform.Forward, anna.World.Visuals.Main!.Transform.Forward), 0.9f, 1));
        park.Run(17);
        var way = anna.Do(
            () => (anna.World.FindAll<ParkCarousel>().Single().Transform.Position - anna.Self!.Transform.Position) with { Y = 0 });
        Assert.InRange(way.Length(), 5, 11);
        Assert.InRange(Vector3.Dot(Vector3.Normalize(way), anna.Do(() => anna.World.Visuals.Main!.Transform.Forward)), 0.9f, 1);
    }

    /// <summary>However each of them has come, nobody stands in another, nor hides them from anybody's camera.</summary>
    [Fact]
    public void Friends_who_are_led_to_the_same_place_see_each_other_there()
    {
        using var park = new TestPark();
        var friends = new[] { park.Join("anna", 0.1), park.Join("ben", 0.1), park.Join("carl", 0.1) };
        park.RunUntil(() => friends.All(friend => friend.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0)));
        foreach (var kind in new[]
        {
            FacilityType.Tfishing, FacilityType.Tchessboard, FacilityType.TmanCannon, FacilityType.TbasketballMachine
        })
        {
            foreach (var (friend, x) in friends.Zip([0f, -14, 14]))
            {
                friend.Do(() => friend.Self!.ForceSetPosition(new Vector3(x, 0, 6)));
                friend.Do(() => UIParkGuide.OpenUIParkGuide(
                    ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == kind).GuideId));
                park.Run(0.3);
                friend.Press(Assert.IsType<UIParkGuide>(friend.Window).OnClickFindPath);
            }
            park.Wait(30);
            Assert.All(friends, friend => Assert.False(friend.Self!.IsLed, $"{kind} {friend.Self.Transform.Position}"));
            foreach (var one in friends)
            {
                var ahead = one.Do(() => one.World.Visuals.Main!.Transform.Forward) with { Y = 0 };
                foreach (var other in friends.Where(other => other != one))
                {
                    var way = other.Self!.Transform.Position - one.Self!.Transform.Position;
                    Assert.InRange(way.Length(), 0.5f, 3);
                    Assert.InRange(Vector3.Dot(Vector3.Normalize(way), Vector3.Normalize(ahead)), -0.85f, 0.85f);
                }
            }
        }
    }

    /// <param name="turn">How many degrees beside their way lies what they have come to see.</param>
    [Theory]
    [InlineData(false, 0)]
    [InlineData(true, 0)]
    [InlineData(true, 80)]
    [InlineData(true, -120)]
    public void Friends_who_are_led_to_one_place_stop_side_by_side(bool together, float turn)
    {
        using var park = new TestPark();
        var friends = new[] { park.Join("anna", 0.05), park.Join("ben", 0.3), park.Join("carl", 0.2) };
        var sight = Vector3.Transform(Vector3.UnitZ, Angle.Yaw(turn));
        var right = Vector3.Cross(Vector3.UnitY, sight);
        foreach (var player in friends)
        {
            player.Do(() => player.Self!.BeLedTo(new Vector3(0, 0, 12), null, sight));
            if (!together) park.RunUntil(() => !player.Self!.IsFollowing());
        }
        park.Run(15);
        // Abreast: nobody has another one's back before their eyes.
        var aside = friends.Select(friend => Vector3.Dot(friend.Self!.Transform.Position, right)).Order().ToList();
        Assert.All(aside.Zip(aside.Skip(1)), pair => Assert.InRange(pair.Second - pair.First, 0.6f, 2));
    }

    /// <summary>Through the wood and up the stairs, also on slow screens.</summary>
    [Theory]
    [InlineData(2)]
    [InlineData(3)]
    public void Friends_who_are_led_the_same_way_go_side_by_side(int count)
    {
        using var park = new TestPark(frameRate: 12);
        var friends = new[] { park.Join("anna", 0.05), park.Join("ben", 0.12), park.Join("carl", 0.1) }[..count];
        park.RunUntil(() => friends[0].Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        Vector3 station = friends[0].Do(
            () => ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == FacilityType.TtrainStation).AutoPos);
        foreach (var (friend, place) in friends.Zip([0f, 1, 2]))
        {
            friend.Do(() => friend.Self!.ForceSetPosition(new Vector3(0.6f, 0, -0.8f) * place));
            friend.Do(() => friend.Self!.BeLedTo(station));
        }
        park.Run(2);
        var (moments, close) = (0, 0);
        for (; moments < 400 && !friends.Any(friend => friend.Self!.IsFrozen); moments++)
        {
            park.Run();
            var places = friends.Select(friend => friend.Self!.Transform.Position).ToList();
            if (places.Any(one => places.Any(other => other != one && Vector3.Distance(one, other) < 0.55f))) close++;
        }
        // They may touch where the way turns.
        Assert.InRange(close, 0, moments / 10);
        park.RunUntil(() => friends.All(friend => friend.Self!.IsFrozen));
    }

    /// <summary>The wheel's entrance is narrow, and nobody gets up the step behind it.</summary>
    [Fact]
    public void Everybody_who_is_led_to_the_wheel_is_asked()
    {
        using var park = new TestPark();
        foreach (var friend in new[] { park.Join("anna"), park.Join("ben"), park.Join("carl") })
        {
            friend.Do(() => UIParkGuide.OpenUIParkGuide(1));
            friend.Press("带我去");
            park.RunUntil(() => friend.Self!.IsFrozen);
        }
    }

    /// <summary>
    /// Round the corner of its platform, where both come to stand in one spot: making room for each other, neither gets into the entrance.
    /// </summary>
    [Fact]
    public void Friends_who_go_from_the_drop_to_the_wheel_choose_who_rides_along_without_being_asked_again()
    {
        using var park = new TestPark();
        var friends = new[] { park.Join("anna"), park.Join("ben") };
        foreach (var friend in friends)
        {
            friend.Do(() => friend.Self!.ForceSetPosition(new Vector3(30, 0, 44)));
            friend.Do(() => UIParkGuide.OpenUIParkGuide(1));
            friend.Press("带我去");
        }
        park.RunUntil(() => friends.All(friend => friend.Self!.IsFrozen));
        park.Run(1);
        foreach (var friend in friends) friend.Press("邀请好友");
        park.Run(3);
        Assert.All(friends, friend => Assert.False(friend.Self!.IsFrozen));
    }

    /// <summary>From the carousel after being asked, from a chessboard at once.</summary>
    [Theory]
    [InlineData(FacilityType.Tcarousel, 4001)]
    [InlineData(FacilityType.Tchessboard, 13001)]
    public void Who_gets_up_to_be_led_somewhere_comes_there(FacilityType seat, int id)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(seat, id, default, 0, 0));
        park.RunUntil(() => anna.Self!.IsCarried);
        park.Run(1);
        if (anna.Self!.GobangOpView is { } view) anna.Press(view.Back);
        park.Run(0.5);
        var page = FindPage();
        anna.Do(() => UIParkGuide.OpenUIParkGuide(page.GuideId));
        park.Run(0.5);
        anna.Press(Assert.IsType<UIParkGuide>(anna.Window).OnClickFindPath);
        if (seat == FacilityType.Tcarousel) anna.Answer("确定");
        park.Wait(40);
        Assert.InRange(Vector3.Distance(page.AutoPos, anna.Self!.Transform.Position), 0, 2);

        ParkGuideClause FindPage() => anna.Do(
            () => ParkDataManager.Instance.ParkGuideInfoList.Single(clause => clause.FacilityType == FacilityType.Tfishing));
    }

    private static Stamp StampOf(ParkPlayer player, FacilityType kind) =>
        player.Do(() => ParkDataManager.Instance.GetParkGuideFacilityState(kind));

    private static void Tell(ParkPlayer player, FacilityType kind, Stamp stamp) =>
        player.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.ParkGuideFacilityState, kind, stamp));
}
