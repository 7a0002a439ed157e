namespace Client.Tests.Park;

public sealed class RailwayTests
{
    [Fact]
    public void Everybody_sees_a_train_go_round_with_its_rider()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null && ben.See(anna) is not null);

        anna.WalkInto("RomanticCarriage");
        anna.Answer("单人出发");
        park.RunUntil(() => anna.Self!.IsCarried && ben.See(anna)!.IsCarried);
        park.Run(20);
        var place = anna.Self!.Transform.Position;
        Assert.InRange((place with { Y = 0 }).Length(), 70, 74);
        Assert.InRange(Vector3.Distance(place, ben.See(anna)!.Transform.Position), 0, 0.6f);
        Assert.Equal(anna.Self.Object.Parent!.Name, ben.See(anna)!.Object.Parent!.Name);
        Assert.Equal(FacilityType.TtrainStation, ben.Do(() => ParkDataManager.Instance.GetPlayerFacility(anna.Uid)));
        // It has left the platform.
        foreach (var player in new[] { anna, ben })
            Assert.False(player.World.Find("world/env/RomanticPark/Carriage")!.Children.Single(train => train.Name == "Train").IsActive);

        park.Wait(50);
        foreach (var seen in new[] { anna.Self!, ben.See(anna)! })
        {
            Assert.False(seen.IsCarried);
            Assert.InRange(Vector3.Distance(new Vector3(-50, 2.65f, -40), seen.Transform.Position), 0, 0.5f);
        }
        Assert.InRange(Angle.Difference(anna.Self!.Transform.Angles.Y, ben.See(anna)!.Transform.Angles.Y), -2, 2);
        Assert.False(anna.Self!.IsFrozen);
        Assert.Equal(FacilityType.Tidle, ben.Do(() => ParkDataManager.Instance.GetPlayerFacility(anna.Uid)));

        // The pictures of the ride hang at the board; whoever did not ride has none.
        Patience.Until(() => anna.Do(() => Directory.GetFiles(TrainController.trainPhotoDir, "*.png").Length) == 4);
        foreach (var (player, count) in new[] { (anna, 4), (ben, 0) })
        {
            player.Do(() =>
            {
                var board = World.Current.FindTagged(Global.TAG_CarriagePhoto).Single();
                player.Self!.ForceSetPosition(board.Transform.Position + new Vector3(2, 0, 2));
                GameManager.Instance.Tap(Global.TAG_CarriagePhoto, board);
            });
            park.RunUntil(() => player.Window is TrainPhotoViewController);
            park.Run(0.5);
            Assert.Equal(count, player.Do(() => ((TrainPhotoViewController)player.Window!).images.Count(image => image.Object.IsActive)));
        }
    }

    [Fact]
    public void Two_who_ask_each_other_along_and_both_say_yes_ride_and_talk_together()
    {
        using var park = new TestPark();
        var both = new[] { park.Join("anna", 0.2, 0.02), park.Join("ben", 0.2, 0.05) };
        Social.Partners.Talk(park, both[0], both[1]);
        foreach (var player in both) player.WalkInto("RomanticCarriage");
        foreach (var player in both) player.Answer("邀请好友");
        park.RunUntil(() => both.All(player => player.Window is UIFriendListController));
        foreach (var player in both) player.Do(((UIFriendListController)player.Window!).OnClickEnsure);
        park.RunUntil(() => both.All(player => player.Window is ParkFacilityInviteeController));
        foreach (var player in both)
            player.Do(player.Window!.Object.GetBelow<ParkFacilityInviteeItemController>()!.OnClickJoin);
        park.Run(5);
        foreach (var player in both)
        {
            Assert.Single(player.World.FindAll<Carriage>());
            Assert.Single(player.World.FindAll<VoiceBannerController>());
        }
    }

    /// <summary>The question stands in the way only as long as it is open, and nobody sinks into the planks.</summary>
    [Fact]
    public void Who_declines_the_train_stands_on_its_platform()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var platform = new Vector3(-50, 2.65f, -40);
        anna.Do(() => anna.Self!.ForceSetPosition(platform));
        park.Run(0.5);
        var height = anna.Self!.Transform.Position.Y;
        for (var i = 0; i < 3; i++)
        {
            anna.Do(
                () =>
                    anna.Self.GoToPosition(
                        anna.World.FindAll<Collider>().First(zone => zone.Object.Name == "RomanticCarriage").Transform.Position, null));
            park.RunUntil(() => anna.Self.IsFrozen);
            anna.Hand.Press(Key.Escape);
            park.Run(1);
            Assert.InRange(anna.Self.Transform.Position.Y, height - 0.1f, height + 0.1f);
        }
    }

    [Fact]
    public void Nobody_walks_through_the_rails_of_its_stairs()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var stairs = anna.World.Find("world/env")!.FindBelow("Stairs")!.Transform;
        foreach (var key in new[] { Key.W, Key.A, Key.S, Key.D })
        {
            anna.Do(() => anna.Self!.ForceSetPosition(stairs.ToWorld(new Vector3(0, 1.5f, 3.4f))));
            park.Run(0.3);
            anna.Hand.Press(key, 1);
            Assert.InRange(stairs.ToLocal(anna.Self!.Transform.Position).X, -2, 2);
        }
    }

    [Fact]
    public void Two_who_talk_ride_together_and_one_gives_the_other_a_carriage_full_of_flowers()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        // Who stands together talks.
        cleo.Do(() => cleo.Self!.ForceSetPosition(new Vector3(-20, 0, -20)));
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId()) is [var partner] && partner == ben.Uid);

        Ride(park, anna, ben);
        foreach (var witness in new[] { anna, ben, cleo })
            Assert.Equal(("sit2", "sit1"), (SeatOf(anna, witness), SeatOf(ben, witness)));

        // Both have the same thought, and one of them pays.
        var coins = Count();
        foreach (var rider in (ParkPlayer[])[ben, anna]) rider.Do(() => GameManager.Instance.mainUI!.carriageGiftButton.Click.Invoke());
        park.RunUntil(() => ben.Window is SendCarriageGiftController && anna.Window is SendCarriageGiftController);
        foreach (var rider in (ParkPlayer[])[ben, anna]) rider.Press(((SendCarriageGiftController)rider.Window!).OnClickGive);
        // While one carriage is gone and the other one not there yet, a picture shows the riders all the same.
        var carriage = anna.Do(() => anna.Self!.Object.GetAbove<Carriage>()!);
        park.RunUntil(() => !carriage.carriageObj.IsActive);
        var isInPicture = false;
        anna.Do(() =>
        {
            carriage.takePicCallBack = _ => isInPicture = anna.Self!.Object.IsActiveInTree;
            carriage.TakePicture(0);
        });
        Assert.Equal((true, false), (isInPicture, anna.Self!.Object.IsActiveInTree));
        park.Run(5);
        Assert.Equal(coins - 99, Count());
        foreach (var witness in new[] { anna, ben, cleo })
            Assert.Equal(("carSit2", "carSit1"), (SeatOf(anna, witness), SeatOf(ben, witness)));
        Assert.False(anna.Do(() => GameManager.Instance.mainUI!.carriageGiftButton.Object.IsActive));

        // The others stay on the train when one of them is gone.
        ben.Do(() => GameService.Instance.ExitScene());
        park.Wait(55);
        Assert.Null(cleo.See(ben));
        Assert.False(anna.Self!.IsCarried || anna.Self.IsFrozen || cleo.See(anna)!.IsCarried);

        long Count() =>
            new[] { anna, ben }.Sum(rider => (long)rider.Do(() => DataManager.Instance.goldCoin + DataManager.Instance.giftCoin));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_is_alone_on_the_train_or_elsewhere_is_offered_no_gift(bool isElsewhere)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId()) is [var partner] && partner == ben.Uid);
        Ride(park, anna, ben);
        var button = anna.Do(() => GameManager.Instance.mainUI!.carriageGiftButton);
        anna.Press(button);
        park.RunUntil(() => anna.Window is SendCarriageGiftController);
        if (isElsewhere) anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        else ben.Do(() => GameService.Instance.ExitScene());
        park.RunUntil(() => anna.Window is null);
        Assert.False(button.Object.IsActive);
    }

    [Fact]
    public void Whose_friend_is_gone_before_the_train_leaves_has_nobody_to_talk_with_or_give_to()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", 0.3), park.Join("ben"));
        Social.Partners.Talk(park, anna, ben);
        Invite(park, anna, ben);
        park.Run(0.7);
        park.Leave(ben);
        park.Run(10);
        Assert.True(anna.Self!.IsCarried);
        Assert.False(anna.Do(() => GameManager.Instance.mainUI!.carriageGiftButton.Object.IsActive));
        Assert.Single(anna.World.FindAll<VoiceBannerItemController>());
    }

    [Fact]
    public void Two_who_get_off_are_offered_no_carriage_any_more_and_reach_their_pictures_from_there()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId()) is [var partner] && partner == ben.Uid);
        Ride(park, anna, ben);
        anna.Press(anna.Do(() => GameManager.Instance.mainUI!.carriageGiftButton));
        park.RunUntil(() => anna.Window is SendCarriageGiftController);
        park.Wait(65);
        foreach (var player in new[] { anna, ben })
        {
            Assert.Empty(player.World.FindAll<SendCarriageGiftController>());
            player.Do(() =>
                GameManager.Instance.Tap(Global.TAG_CarriagePhoto, World.Current.FindTagged(Global.TAG_CarriagePhoto).Single()));
            park.RunUntil(() => player.World.FindAll<TrainPhotoViewController>().Any());
        }
    }

    /// <summary>Their train is not shown to whoever comes then; nor do they stand where the guest was invited.</summary>
    [Fact]
    public void Who_comes_during_a_ride_sees_the_riders_at_the_station()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Run(3);
        Ride(park, anna, ben);
        var cleo = park.Join("cleo");
        park.Run(1);
        foreach (var rider in new[] { anna, ben })
            Assert.InRange(Vector3.Distance(new Vector3(-50, 2.65f, -40), cleo.See(rider)!.Transform.Position), 0, 10);
    }

    /// <summary>Its roof makes way for whoever stands below.</summary>
    [Fact]
    public void The_platform_stays_under_the_feet_of_who_waits_there()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var station = anna.World.FindAll<Model>().First(model => model.Object.Name == "Station").Transform;
        anna.Do(() => anna.Self!.ForceSetPosition(Vector3.Transform(new Vector3(0, 2.7f, -2), station.Matrix)));
        foreach (var side in new[] { station.Forward, station.Right, -station.Forward, -station.Right })
        {
            anna.Do(() => CameraController.Instance!.LookForward(side, 12));
            park.Run(0.1);
            Assert.False(anna.World.Visuals.Main!.Sight!.Value.GoesThrough(station.Object, anna.Self!.Transform.Position));
        }
    }

    /// <summary>One invites the other, and the train is under way.</summary>
    private static void Ride(TestPark park, ParkPlayer host, ParkPlayer guest)
    {
        Invite(park, host, guest);
        park.Run(10);
    }

    private static void Invite(TestPark park, ParkPlayer host, ParkPlayer guest)
    {
        host.WalkInto("RomanticCarriage");
        host.Answer("邀请好友");
        park.RunUntil(() => host.Window is UIFriendListController);
        host.Press(((UIFriendListController)host.Window!).OnClickEnsure);
        park.RunUntil(() => guest.Window is ParkFacilityInviteeController);
        guest.Press(((ParkFacilityInviteeController)guest.Window!).Object.GetBelow<ParkFacilityInviteeItemController>()!.OnClickJoin);
    }

    private static string? SeatOf(ParkPlayer rider, ParkPlayer witness) => witness.See(rider)?.Transform.Parent?.Object.Name;
}
