/*
 * Plays the park's train ride from start to finish with several simulated clients that share one
 * TestPark. A test joins its players, gets them onto the train through its windows or by a direct
 * service call, lets park time pass, and then compares what different clients show. Rides for two
 * go through InviteToTrainRide, which returns as soon as the invitee has accepted, or through
 * StartTrainRide, which adds ten seconds so that the train is moving. Both need an invitee who has
 * already met the inviter, so the tests first wait for voice contact or let some time pass.
 */
namespace Client.Tests.Park;

public sealed class RailwayTests
{
    [Fact]
    public void Players_see_the_train_go_round_the_park_with_its_rider()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Wait for both directions, because each client learns about the other separately and the
        // lines below dereference See without a null check.
        park.RunUntil(() => anna.See(ben) is not null && ben.See(anna) is not null);

        anna.WalkInto("RomanticCarriage");
        anna.AnswerQuestion("单人出发");
        park.RunUntil(() => anna.Self!.IsCarried && ben.See(anna)!.IsCarried);
        park.Run(20);
        var place = anna.Self!.Transform.Position;
        // Without the height, the length is the distance from the world's origin on the ground.
        // The track lies 70 to 74 away, while the platform at (-50, -40) is only about 64 away, so
        // a rider left at the station fails here.
        Assert.InRange((place with { Y = 0 }).Length(), 70, 74);
        Assert.InRange(Vector3.Distance(place, ben.See(anna)!.Transform.Position), 0, 0.6f);
        // The two clients have separate worlds, so the seats can only be matched by name and not
        // by reference.
        Assert.Equal(anna.Self.Object.Parent!.Name, ben.See(anna)!.Object.Parent!.Name);
        Assert.Equal(FacilityType.TtrainStation, ben.Do(() => ParkDataManager.Instance.GetPlayerFacility(anna.Uid)));
        // During the ride, neither player must see a second train at the platform.
        foreach (var player in new[] { anna, ben })
            Assert.False(player.World.Find("world/env/RomanticPark/Carriage")!.Children.Single(train => train.Name == "Train").IsActive);

        // Together with the 20 seconds above, this is 70 seconds after boarding, when the ride
        // must be over.
        park.Wait(50);
        foreach (var seen in new[] { anna.Self!, ben.See(anna)! })
        {
            Assert.False(seen.IsCarried);
            Assert.InRange(Vector3.Distance(new Vector3(-50, 2.65f, -40), seen.Transform.Position), 0, 0.5f);
        }
        Assert.InRange(Angle.GetShortestTurn(anna.Self!.Transform.Angles.Y, ben.See(anna)!.Transform.Angles.Y), -2, 2);
        Assert.False(anna.Self!.IsFrozen);
        Assert.Equal(FacilityType.Tidle, ben.Do(() => ParkDataManager.Instance.GetPlayerFacility(anna.Uid)));

        // The photos are files, so they are counted on disk before a window is opened. The folder
        // is read inside Do, in the context of anna's client.
        Patience.WaitUntil(() => anna.Do(() => Directory.GetFiles(TrainController.trainPhotoDir, "*.png").Length) == 4);
        // The rider has four photos, and the player who stayed behind must get the same window
        // without any.
        foreach (var (player, count) in new[] { (anna, 4), (ben, 0) })
        {
            player.Do(() =>
            {
                var board = World.Current.FindTagged(Global.TAG_CarriagePhoto).Single();
                player.Self!.ForceSetPosition(board.Transform.Position + new Vector3(2, 0, 2));
                GameManager.Instance.HandleClick(Global.TAG_CarriagePhoto, board);
            });
            park.RunUntil(() => player.Window is TrainPhotoViewController);
            park.Run(0.5);
            // Active images are counted instead of the list's length, so that unused picture slots
            // don't count as photos.
            Assert.Equal(count, player.Do(() => ((TrainPhotoViewController)player.Window!).images.Count(image => image.Object.IsActive)));
        }
    }

    /// <summary>
    /// The two invitations cross: both friend lists are open before either player confirms, and
    /// both invitations have arrived before either player joins. The two acceptances must still
    /// lead to one shared ride.
    /// </summary>
    [Fact]
    public void Players_who_accept_each_others_invitations_share_a_train_and_a_voice_room()
    {
        using var park = new TestPark();
        var both = new[] { park.Join("anna", 0.2, 0.02), park.Join("ben", 0.2, 0.05) };
        Social.Partners.WaitUntilTalking(park, both[0], both[1]);
        foreach (var player in both) player.WalkInto("RomanticCarriage");
        foreach (var player in both) player.AnswerQuestion("邀请好友");
        park.RunUntil(() => both.All(player => player.Window is UIFriendListController));
        foreach (var player in both) player.Do(((UIFriendListController)player.Window!).OnClickEnsure);
        park.RunUntil(() => both.All(player => player.Window is ParkFacilityInviteeController));
        foreach (var player in both)
            player.Do(player.Window!.Object.GetBelow<ParkFacilityInviteeItemController>()!.OnClickJoin);
        park.Run(5);
        foreach (var player in both)
        {
            // Single fails for none as well as for two, so it catches both a lost train and a
            // duplicate one.
            Assert.Single(player.World.FindAll<Carriage>());
            Assert.Single(player.World.FindAll<VoiceBannerController>());
        }
    }

    /// <summary>
    /// The ride is declined three times, and the height is compared with the first value instead of
    /// the previous one, so small shifts add up. A rise of 0.05 each time would pass twice and fail
    /// at the third, at 0.15.
    /// </summary>
    [Fact]
    public void Player_stays_on_the_platform_after_declining_a_train_ride()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var platform = new Vector3(-50, 2.65f, -40);
        anna.Do(() => anna.Self!.ForceSetPosition(platform));
        park.Run(0.5);
        // The height is measured after the player has had half a second to settle, since it may
        // differ from the 2.65 they were placed at.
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

    /// <summary>
    /// Each of the four movement keys is tried for a second, so the test needn't know which of them
    /// leads towards a railing.
    /// </summary>
    [Fact]
    public void Player_cannot_walk_through_the_railings_of_the_station_stairs()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var stairs = anna.World.Find("world/env")!.FindBelow("Stairs")!.Transform;
        foreach (var key in new[] { Key.W, Key.A, Key.S, Key.D })
        {
            // Start again from the middle of the stairs for each key, so that one walk doesn't
            // affect the next. Local coordinates keep the numbers valid however the stairs are
            // turned.
            anna.Do(() => anna.Self!.ForceSetPosition(stairs.ToWorld(new Vector3(0, 1.5f, 3.4f))));
            park.Run(0.3);
            anna.Hand.Press(key, 1);
            Assert.InRange(stairs.ToLocal(anna.Self!.Transform.Position).X, -2, 2);
        }
    }

    /// <summary>
    /// The steps build on each other: a normal ride, two simultaneous gifts, a photo during the
    /// replacement, the new seats, and finally a rider who leaves. Cleo never boards, and shows
    /// what a bystander sees.
    /// </summary>
    [Fact]
    public void Both_riders_move_to_a_new_carriage_when_it_is_given_as_a_gift()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        // Move the third player away, because players who stand close together share a voice channel.
        cleo.Do(() => cleo.Self!.ForceSetPosition(new Vector3(-20, 0, -20)));
        // The list pattern matches exactly one entry, so this keeps waiting while cleo is still
        // listed beside ben.
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId()) is [var partner] && partner == ben.Uid);

        StartTrainRide(park, anna, ben);
        foreach (var witness in new[] { anna, ben, cleo })
            Assert.Equal(("sit2", "sit1"), (GetSeatName(anna, witness), GetSeatName(ben, witness)));

        // Only one rider must pay when both give the same gift at the same moment.
        var coins = CountCoins();
        foreach (var rider in (ParkPlayer[])[ben, anna]) rider.Do(() => GameManager.Instance.mainUI!.carriageGiftButton.Click.Invoke());
        // Both windows must be open before either rider confirms, or the gifts wouldn't compete.
        park.RunUntil(() => ben.Window is SendCarriageGiftController && anna.Window is SendCarriageGiftController);
        foreach (var rider in (ParkPlayer[])[ben, anna]) rider.Press(((SendCarriageGiftController)rider.Window!).OnClickGive);
        // A photo taken while the carriage is being replaced must still show the riders.
        var carriage = anna.Do(() => anna.Self!.Object.GetAbove<Carriage>()!);
        park.RunUntil(() => !carriage.carriageObj.IsActive);
        var isInPicture = false;
        anna.Do(() =>
        {
            // The callback notes whether the rider is active at the moment of the picture. It has
            // to run before Do returns, or the value stays false.
            carriage.takePicCallBack = _ => isInPicture = anna.Self!.Object.IsActiveInTree;
            carriage.TakePicture(0);
        });
        // The riders are shown for the picture and must be hidden again right after it, while the
        // replacement is still going on.
        Assert.Equal((true, false), (isInPicture, anna.Self!.Object.IsActiveInTree));
        park.Run(5);
        // One gift costs 99, so two payments would lower the sum by 198.
        Assert.Equal(coins - 99, CountCoins());
        // Each rider keeps their side: sit2 becomes carSit2, and sit1 becomes carSit1.
        foreach (var witness in new[] { anna, ben, cleo })
            Assert.Equal(("carSit2", "carSit1"), (GetSeatName(anna, witness), GetSeatName(ben, witness)));
        Assert.False(anna.Do(() => GameManager.Instance.mainUI!.carriageGiftButton.Object.IsActive));

        // The ride must continue for one rider when the other leaves the park.
        ben.Do(() => GameService.Instance.ExitScene());
        park.Wait(55);
        Assert.Null(cleo.See(ben));
        Assert.False(anna.Self!.IsCarried || anna.Self.IsFrozen || cleo.See(anna)!.IsCarried);

        // Adds both kinds of coins of both riders, so the result doesn't depend on who pays or
        // with which kind.
        long CountCoins() =>
            new[] { anna, ben }.Sum(rider => (long)rider.Do(() => DataManager.Instance.goldCoin + DataManager.Instance.giftCoin));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Gift_window_closes_when_one_of_the_riders_leaves_the_train(bool isGiverLeaving)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId()) is [var partner] && partner == ben.Uid);
        StartTrainRide(park, anna, ben);
        // Keep the button from before the departure, so that the last check needs no new lookup
        // through mainUI after a change of scene.
        var button = anna.Do(() => GameManager.Instance.mainUI!.carriageGiftButton);
        anna.Press(button);
        park.RunUntil(() => anna.Window is SendCarriageGiftController);
        if (isGiverLeaving) anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        else ben.Do(() => GameService.Instance.ExitScene());
        park.RunUntil(() => anna.Window is null);
        Assert.False(button.Object.IsActive);
    }

    [Fact]
    public void Rider_travels_alone_when_their_friend_leaves_before_departure()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", 0.3), park.Join("ben"));
        Social.Partners.WaitUntilTalking(park, anna, ben);
        InviteToTrainRide(park, anna, ben);
        // The friend has accepted by now, but the train is still at the station.
        park.Run(0.7);
        park.CloseClient(ben);
        park.Run(10);
        Assert.True(anna.Self!.IsCarried);
        Assert.False(anna.Do(() => GameManager.Instance.mainUI!.carriageGiftButton.Object.IsActive));
        Assert.Single(anna.World.FindAll<VoiceBannerItemController>());
    }

    [Fact]
    public void Gift_window_closes_after_the_ride_and_riders_can_open_their_photos()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId()) is [var partner] && partner == ben.Uid);
        StartTrainRide(park, anna, ben);
        anna.Press(anna.Do(() => GameManager.Instance.mainUI!.carriageGiftButton));
        park.RunUntil(() => anna.Window is SendCarriageGiftController);
        // With the ten seconds in StartTrainRide this makes 75, which is longer than the ride, and
        // the gift window is left open all that time.
        park.Wait(65);
        foreach (var player in new[] { anna, ben })
        {
            Assert.Empty(player.World.FindAll<SendCarriageGiftController>());
            player.Do(() =>
                GameManager.Instance.HandleClick(Global.TAG_CarriagePhoto, World.Current.FindTagged(Global.TAG_CarriagePhoto).Single()));
            park.RunUntil(() => player.World.FindAll<TrainPhotoViewController>().Any());
        }
    }

    /// <summary>New players can't see a train that has already left.</summary>
    [Fact]
    public void New_player_sees_the_riders_at_the_station_during_a_train_ride()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Run(3);
        StartTrainRide(park, anna, ben);
        var cleo = park.Join("cleo");
        park.Run(1);
        foreach (var rider in new[] { anna, ben })
            Assert.InRange(Vector3.Distance(new Vector3(-50, 2.65f, -40), cleo.See(rider)!.Transform.Position), 0, 10);
    }

    /// <summary>Only the station's roof may be hidden when it blocks the camera's view.</summary>
    [Fact]
    public void Platform_stays_visible_when_a_player_waits_for_the_train()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var station = anna.World.FindAll<Model>().First(model => model.Object.Name == "Station").Transform;
        anna.Do(() => anna.Self!.ForceSetPosition(Vector3.Transform(new Vector3(0, 2.7f, -2), station.Matrix)));
        // The camera looks along four directions at right angles, so the station gets the chance
        // to block the view from every side.
        foreach (var side in new[] { station.Forward, station.Right, -station.Forward, -station.Right })
        {
            anna.Do(() => CameraController.Instance!.LookForward(side, 12));
            park.Run(0.1);
            Assert.False(anna.World.Visuals.MainCamera!.Obstacles!.Value.LetsClickThrough(station.Object, anna.Self!.Transform.Position));
        }
    }

    [Fact]
    public void Player_who_gets_off_before_the_train_leaves_stays_where_they_are()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => ben.See(anna) is not null);
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.TtrainStation, 0, default, 0, 0));
        park.Run(1);
        // The exit follows the start by one second, before departure. Five more seconds then give
        // a wrongly started ride time to show on ben's client.
        anna.Do(() => GameService.Instance.OnSendCSFacilityExit(FacilityType.TtrainStation, 0));
        park.Run(5);
        Assert.False(ben.See(anna)!.IsCarried);
    }

    [Fact]
    public void Rider_can_no_longer_give_a_carriage_when_it_would_not_appear_before_the_end_of_the_ride()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId()).Contains(ben.Uid));
        InviteToTrainRide(park, anna, ben);
        park.RunUntil(() => anna.Do(() => GameManager.Instance.mainUI!.carriageGiftButton.Object.IsActive));
        park.Wait(50);
        anna.Do(() => GameManager.Instance.mainUI!.carriageGiftButton.Click.Invoke());
        // Wait for the window to open first, because the next wait would otherwise succeed at
        // once.
        park.RunUntil(() => anna.Window is SendCarriageGiftController);
        park.RunUntil(() => anna.Window is not SendCarriageGiftController);
        // She is still riding, so it was the remaining time that closed the window and not the end
        // of the ride.
        Assert.True(anna.Self!.IsCarried);
        Assert.False(anna.Do(() => GameManager.Instance.mainUI!.carriageGiftButton.Object.IsActive));
    }

    /// <summary>Makes one player invite the other to a train ride, and waits until the train is moving.</summary>
    private static void StartTrainRide(TestPark park, ParkPlayer inviter, ParkPlayer invitee)
    {
        InviteToTrainRide(park, inviter, invitee);
        park.Run(10);
    }

    /// <summary>
    /// Confirms the friend list as it opens, without choosing a name, so the invitee must already
    /// be on offer there. It doesn't wait for the boarding.
    /// </summary>
    private static void InviteToTrainRide(TestPark park, ParkPlayer inviter, ParkPlayer invitee)
    {
        inviter.WalkInto("RomanticCarriage");
        inviter.AnswerQuestion("邀请好友");
        park.RunUntil(() => inviter.Window is UIFriendListController);
        inviter.Press(((UIFriendListController)inviter.Window!).OnClickEnsure);
        park.RunUntil(() => invitee.Window is ParkFacilityInviteeController);
        invitee.Press(((ParkFacilityInviteeController)invitee.Window!).Object.GetBelow<ParkFacilityInviteeItemController>()!.OnClickJoin);
    }

    /// <summary>
    /// A seat is the rider's parent in the viewer's world. The result is null if the viewer can't
    /// see the rider or the rider has no parent.
    /// </summary>
    private static string? GetSeatName(ParkPlayer rider, ParkPlayer viewer) => viewer.See(rider)?.Transform.Parent?.Object.Name;
}
