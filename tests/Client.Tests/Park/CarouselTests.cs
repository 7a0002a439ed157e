/*
 * Checks the carousel, and in some tests the mega drop and other rides: getting on and off,
 * sharing horses and voice channels, and what is blocked during a ride. A player gets on by
 * walking into the entrance and answering the question, or directly through PlayCarousel. The
 * state is kept per client, so the tests let time pass and then compare what several clients show.
 * Horses keep moving, so positions are compared within tolerances and taken without time passing
 * in between. ParkDataManager's Carousels maps horses to the riders' ids.
 */
using Client.Tests.Social;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.Park;

public sealed class CarouselTests
{
    [Fact]
    public void Riders_are_on_the_same_horse_on_every_players_screen()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // See returns null until the other player has appeared on that client, and later lines
        // rely on a result.
        park.RunUntil(() => anna.See(ben) is not null && ben.See(anna) is not null);

        anna.WalkInto("ParkCarouselCollider");
        anna.AnswerQuestion("出发！");
        // Ben gets on only after his client shows Anna riding, so this test doesn't cover two
        // players choosing a horse at once.
        park.RunUntil(() => anna.Self!.IsPlayRideAnim && ben.See(anna)!.IsPlayRideAnim);
        ben.WalkInto("ParkCarouselCollider");
        ben.AnswerQuestion("出发！");
        park.Run(5);
        // A player who joins later must also see both riders.
        var cleo = park.Join("cleo");
        park.Run(1);
        // Each rider's own client provides the reference position. The other clients may differ
        // from it by 0.3, while the riders must be more than 1 apart, so a mix-up of horses would
        // be noticed.
        var (annasPosition, bensPosition) = (GetRiderPosition(anna.Self!), GetRiderPosition(ben.Self!));
        Assert.True(Vector3.Distance(annasPosition, bensPosition) > 1);
        foreach (var other in new[] { ben.See(anna)!, cleo.See(anna)! })
            Assert.InRange(Vector3.Distance(annasPosition, GetRiderPosition(other)), 0, 0.3f);
        foreach (var other in new[] { anna.See(ben)!, cleo.See(ben)! })
            Assert.InRange(Vector3.Distance(bensPosition, GetRiderPosition(other)), 0, 0.3f);

        // Let the horses move a little. Riders must face the direction in which they are moving.
        park.Run(0.2);
        // The dot product of two unit vectors is the cosine of the angle between them: 0.8 allows
        // about 37 degrees. The upper limit is slightly above 1 because of rounding.
        foreach (var rider in new[] { anna.Self!, ben.See(anna)!, cleo.See(anna)! })
            Assert.InRange(Vector3.Dot(
                rider.avatarObject!.Transform.Forward, Vector3.Normalize(GetRiderPosition(anna.Self!) - annasPosition)), 0.8f, 1.01f);

        anna.Do(() => SceneParkController.SelfLeaveCarousel());
        park.Run(0.5);
        Assert.False(ben.See(anna)!.IsPlayRideAnim || anna.Self!.IsPlayRideAnim || anna.Self.IsFrozen);
        // Anna got on first and had horse 0. It must be free again on Ben's client, although he is
        // still riding.
        Assert.Equal(0, ben.Do(() => World.Current.FindFirst<ParkCarousel>()!.GetUnusedHorseId()));
        // When a rider leaves the park, their horse must become free.
        ben.Do(() => GameService.Instance.ExitScene());
        park.Run(0.5);
        Assert.Equal(0, cleo.Do(() => World.Current.FindFirst<ParkCarousel>()!.GetUnusedHorseId()));
        // With both riders gone, no entry may remain, not even for the one who left the park
        // without getting off.
        Assert.Empty(cleo.Do(() => ParkDataManager.Instance.Carousels[4001].PlayerId));
    }

    [Fact]
    public void Boxing_glove_hits_a_rider_on_their_moving_horse()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.WalkInto("ParkCarouselCollider");
        anna.AnswerQuestion("出发！");
        park.RunUntil(() => anna.Self!.IsPlayRideAnim);
        park.Run(3);
        ben.Do(() => PropsManager.Instance.UseProp(200003, 1, anna.Uid));
        // The glove is followed on one client at a time, first on the victim's and then on the
        // thrower's.
        foreach (var viewer in new[] { anna, ben })
        {
            var nearest = float.MaxValue;
            park.RunUntil(() => viewer.World.FindFirst<GloveProp>() is not null);
            // The loop watches the glove until it disappears and keeps its smallest distance to
            // the rider. The rider moves as well, so both positions are read anew in each round.
            while (viewer.World.FindFirst<GloveProp>() is { } glove)
            {
                var rider = viewer.Do(() => GameManager.Instance.GetPlayer(anna.Uid))!;
                // The position of a rider is at their feet, so the target is one unit higher.
                nearest = MathF.Min(nearest, Vector3.Distance(glove.Box.Transform.Position, GetRiderPosition(rider) + Vector3.UnitY));
                park.Run();
            }
            Assert.InRange(nearest, 0, 1);
            // The first glove is gone by the end of Anna's round. Ben throws another, or the wait
            // in his own round would never end.
            if (viewer == anna) ben.Do(() => PropsManager.Instance.UseProp(200003, 1, anna.Uid));
        }
    }

    [Fact]
    public void Escape_key_lets_the_player_get_off_the_carousel()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.WalkInto("ParkCarouselCollider");
        anna.AnswerQuestion("出发！");
        park.RunUntil(() => anna.Self!.IsPlayRideAnim);
        park.Run(1);
        anna.Hand.Press(Key.Escape);
        anna.AnswerQuestion("确定");
        park.RunUntil(() => !anna.Self!.IsPlayRideAnim);
    }

    /// <summary>The resident comes from the other side of the carousel, and must not stop inside it.</summary>
    [Fact]
    public void Resident_who_accompanies_a_rider_stands_beside_the_carousel()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        var carousel = anna.World.FindFirst<ParkCarousel>()!.Transform.Position;
        var resident = Partners.MeetResident(park, anna);
        // Anna walks to one side of the carousel and gives the resident time to come along.
        anna.Do(() => anna.Self!.GoToPosition(carousel - 13 * Vector3.UnitZ, null));
        park.Run(12);
        anna.Do(() =>
        {
            anna.Self!.ForceSetRotation(90);
            // Anna is now moved to the opposite side, so the carousel lies between her and the
            // resident.
            anna.Self.ForceSetPosition(carousel + 7.3f * Vector3.UnitZ);
        });
        anna.AnswerQuestion("出发！");
        park.Run(10);
        // Less than 6.7 units from the centre would be inside the carousel; more than 12 would no
        // longer be beside it.
        Assert.InRange(Vector3.Distance(resident.Transform.Position, carousel), 6.7f, 12);
    }

    [Fact]
    public void Rider_can_still_talk_with_a_friend_beside_the_carousel()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var carousel = anna.World.FindFirst<ParkCarousel>()!.Transform.Position;
        // Both must be in the same voice room first. The pattern rules out null, as two players
        // without a room would otherwise count as being together.
        park.RunUntil(() => GetVoiceRoomId(anna) is { } room && room == GetVoiceRoomId(ben));
        ben.Do(() => ben.Self!.ForceSetPosition(carousel + 7.6f * Vector3.UnitX));
        // At 6.5 units from the centre Anna is close enough to be asked to ride, while Ben at 7.6
        // stays outside.
        anna.Do(() => anna.Self!.ForceSetPosition(carousel + 6.5f * Vector3.UnitX));
        anna.AnswerQuestion("出发！");
        // The channel is checked once a second, because a short loss while the horse is far from
        // Ben would go unnoticed at the end.
        for (var second = 0; second < 30; second++)
        {
            park.Run(1);
            Assert.NotNull(GetVoiceRoomId(anna));
        }

        static string? GetVoiceRoomId(ParkPlayer player) => player.Do(() => VoiceRoomManager.Instance.CurrentVoiceMainRoomId);
    }

    /// <summary>All riders must share a voice channel, even if their horses are far apart.</summary>
    [Fact]
    public void Player_who_gets_on_later_joins_the_voice_channel_of_the_other_riders()
    {
        using var park = new TestPark();
        ParkPlayer[] friends = [park.Join("anna"), park.Join("ben"), park.Join("cleo"), park.Join("dora")];
        // The first two stand alone at X = -20 and X = 20. The other two share a place at Z = -30,
        // so they already have a voice channel when they get on.
        for (var i = 0; i < friends.Length; i++)
            friends[i].Do(() => friends[i].Self!.ForceSetPosition(i < 2 ? new Vector3(40 * i - 20, 0, 0) : new Vector3(0, 0, -30)));
        park.RunUntil(
            () => GetVoiceRoomId(friends[0]) is null && GetVoiceRoomId(friends[1]) is null && GetVoiceRoomId(friends[2]) is not null);
        // The first two get on from opposite sides and must find a common channel, although
        // neither had one before.
        GetOn(friends[0], Vector3.UnitX);
        GetOn(friends[1], -Vector3.UnitX);
        park.RunUntil(() => AreTogether(friends[..2]));
        // These two must give up their own channel for that of the riders.
        GetOn(friends[2], Vector3.UnitZ);
        GetOn(friends[3], Vector3.UnitZ);
        park.RunUntil(() => AreTogether(friends));

        static string? GetVoiceRoomId(ParkPlayer player) => player.Do(() => VoiceRoomManager.Instance.CurrentVoiceMainRoomId);

        // The first player's channel must exist, and the others are compared with it.
        static bool AreTogether(ParkPlayer[] players) =>
            GetVoiceRoomId(players[0]) is { } room && players.All(player => GetVoiceRoomId(player) == room);

        static void GetOn(ParkPlayer player, Vector3 side)
        {
            player.Do(() => player.Self!.ForceSetPosition(player.World.FindFirst<ParkCarousel>()!.Transform.Position + 6.5f * side));
            player.AnswerQuestion("出发！");
        }
    }

    /// <summary>
    /// With residents, friends must find adjacent horses on a carousel that is partly taken.
    /// Without them, a stranger gets on between the two friends and must not end up between them.
    /// </summary>
    [Theory]
    [InlineData(12, false)]
    [InlineData(0, true)]
    public void Friends_ride_side_by_side(int residents, bool isStrangerBetween)
    {
        using var park = new TestPark(residents);
        ParkPlayer[] players = [park.Join("anna"), park.Join("carl"), park.Join("ben")];
        // Anna and Ben become friends on the server. Carl, at index 1, remains the stranger.
        park.Server.Invoke(
            () => park.Server.Get<Server.Relationships>()
                .StrengthenRelationship(players[0].Uid, players[2].Uid, Server.Relationship.Invited));
        // Wait until residents have taken some of the horses.
        park.Wait(residents * 5);
        // Carl is left out unless he is to get on between the friends.
        foreach (var player in players.Where(player => isStrangerBetween || player != players[1]))
        {
            player.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.PlayCarousel(player.Self!));
            // Waiting here fixes the order in which the players choose their horses.
            park.RunUntil(() => player.Self!.IsCarried);
        }
        park.Run(1);
        var horses = players[0].Do(() => ParkDataManager.Instance.Carousels[4001].PlayerId);
        // Neighbours differ by 1, or by 9 where the circle closes: horses 0 and 9 are side by
        // side.
        Assert.True(Math.Abs(GetHorse(players[0]) - GetHorse(players[2])) is 1 or 9, $"{horses}");

        int GetHorse(ParkPlayer player) => horses.Single(horse => horse.Value == player.Uid).Key;
    }

    /// <summary>Both clients choose the same free seat, because the message about the other rider arrives too late.</summary>
    [Theory]
    [InlineData("ParkCarouselCollider", FacilityType.Tcarousel)]
    [InlineData("ParkMegaDropCollider", FacilityType.TturboDrop)]
    public void Players_who_get_on_at_the_same_moment_both_get_a_seat(string entrance, FacilityType ride)
    {
        using var park = new TestPark();
        ParkPlayer[] friends = [park.Join("anna", delay: 0.15), park.Join("ben", delay: 0.15)];
        // All players stand at the entrance before anyone answers, so that their answers come
        // close together.
        foreach (var friend in friends) friend.WalkInto(entrance);
        foreach (var friend in friends) friend.AnswerQuestion("出发！");
        park.Run(1);
        // Each client is asked about both riders, which makes four checks. A rider who was turned
        // away on only one screen would be found.
        foreach (var friend in friends)
            Assert.All(friends, rider => Assert.Equal(ride, friend.Do(() => ParkDataManager.Instance.GetPlayerFacility(rider.Uid))));
    }

    [Fact]
    public void Player_is_told_when_others_have_just_taken_the_last_horses()
    {
        using var park = new TestPark(residents: 10);
        var anna = park.Join("anna", delay: 0.2);
        // Anna gets the question while horses are still free, and it stays open while the others
        // take them.
        anna.WalkInto("ParkCarouselCollider");
        park.Run(1);
        var carousel = park.Server.Get<Server.Carousel>();
        var scene = park.Server.Get<Server.Scenes>().All.First(scene => scene.Type == "park");
        // ToList fixes the candidates now. Each StartRide below changes the result of IsUsedBy,
        // which a lazy query would evaluate in the middle of the loop.
        var others = scene.Players.Where(player => player.Uid != anna.Uid && !carousel.IsUsedBy(scene, player)).ToList();
        var request = new DefProto.CSFacilityStart { Type = FacilityType.Tcarousel, Id = 4001 };
        park.Server.Invoke(() =>
        {
            // TakeWhile asks CheckStart again before each rider, after the previous one has got
            // on. It stops at the first refusal, so the carousel is filled exactly.
            foreach (var other in others.TakeWhile(_ => carousel.CheckStart(scene, 1, request) is null))
                carousel.StartRide(scene, [other], request, "");
        });
        // News of the full carousel takes time to reach Anna, so her client still lets her try and
        // the server has to refuse.
        anna.Press("出发！");
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "当前旋转木马上的乘客已满"));
        // A refused player must be able to walk on.
        Assert.False(anna.Self!.IsFrozen);
    }

    [Fact]
    public void Rider_sees_their_own_emoji_above_their_head()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // PlayCarousel skips the walk and the question, which don't matter here.
        anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.PlayCarousel(anna.Self!));
        park.RunUntil(() => anna.Self!.IsCarried);
        anna.Press("表情");
        park.RunUntil(() => anna.Window is SendEmojiController);
        var feeling = anna.World.FindAll<SendEmojiItemController>()[2];
        anna.Press(feeling.OnClick);
        // The picture is remembered before confirming, for comparison with the one above her head.
        var picture = feeling.image.Sprite;
        anna.Press(((SendEmojiController)anna.Window!).OnConfirm);
        park.RunUntil(() => anna.World.FindFirst<PlayerTip>()!.imageEmoji.Object.IsActiveInTree);
        Assert.Same(picture, anna.World.FindFirst<PlayerTip>()!.imageEmoji.Sprite);
        // The emoji must also disappear again by itself.
        park.Run(12);
        Assert.False(anna.World.FindFirst<PlayerTip>()!.imageEmoji.Object.IsActiveInTree);
    }

    [Fact]
    public void Player_who_declines_a_ride_is_moved_away_from_it()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // Steps of 4 degrees give 90 places around each ride, so that obstacles on any side would
        // be noticed.
        for (var angle = 0; angle < 360; angle += 4)
        {
            // A vector of length 8 in the direction of the angle. It's added to the centre of the
            // ride, and the push must increase this distance to between 9 and 12.
            var offset = Vector3.Transform(Vector3.UnitZ, Angle.YawToRotation(angle)) * 8;
            anna.Do(() => DeclineRide(World.Current.FindFirst<ParkCarousel>()!, ride => ride.PushPlayerOut(anna.Self!)));
            anna.Do(() => DeclineRide(World.Current.FindFirst<ParkMegaDrop>()!, ride => ride.PushPlayerOut(anna.Self!)));

            void DeclineRide<T>(T ride, Action<T> pushOut) where T : Component
            {
                // Placing, pushing and measuring happen without time passing, so the push must
                // take effect at once. The height is checked too, because the player must stay on
                // the ground.
                anna.Self!.ForceSetPosition(ride.Transform.Position + offset);
                pushOut(ride);
                var position = anna.Self.Transform.Position;
                Assert.InRange(position.Y, -0.2, 0.2);
                Assert.InRange(Vector3.Distance(position, ride.Transform.Position), 9, 12);
            }
        }
    }

    /// <summary>The player first walks past the carousel, close to its edge.</summary>
    [Fact]
    public void Player_is_asked_to_ride_only_when_the_carousel_is_their_destination()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(-13, 0, 54)));
        park.Run(0.3);
        anna.Do(() => anna.Self!.GoToPosition(new Vector3(-8, 0, 34), null));
        park.Run(2.1);
        // This checks the test itself: unless she is really close to the carousel at this moment,
        // it would mean nothing that she isn't stopped.
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, new Vector3(-15, 0, 43)), 0, 7.1f);
        Assert.False(anna.Self.IsFrozen);
        // Now the guide leads her to the carousel on purpose, so the question must appear.
        anna.Do(() => UIParkGuide.OpenUIParkGuide(3));
        anna.Press("带我去");
        anna.AnswerQuestion("出发！");
        park.RunUntil(() => anna.Self.IsCarried);
    }

    [Fact]
    public void Rider_can_click_a_friend_on_another_horse()
    {
        using var park = new TestPark();
        var (ben, anna) = (park.Join("ben"), park.Join("anna"));
        foreach (var player in new[] { ben, anna })
        {
            player.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.PlayCarousel(player.Self!));
            park.RunUntil(() => player.Self!.IsCarried);
        }
        park.Run(2);
        // Both horses move, so Ben's head is projected to the screen immediately before the click.
        var seen = anna.World.Visuals.MainCamera!.ToScreen(anna.See(ben)!.GetAvatarHeadObj()!.Transform.Position);
        anna.Hand.Press(new Vector2(seen.X, seen.Y));
        park.Run(0.5);
        // If the panel doesn't exist, the value is null, which also fails the check.
        Assert.True(anna.World.FindFirst<UIPlayerInteractivePanel>()?.PanelGo.IsActive);
    }

    /// <summary>The paths lead past the carousel and past the wishing tree.</summary>
    [Theory]
    [InlineData(-13, 54, -8, 34)]
    [InlineData(-20, -40, 18, -46)]
    public void Player_who_follows_a_friend_is_not_stopped_by_rides_on_the_way(float fromX, float fromZ, float toX, float toZ)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var (from, to) = (new Vector3(fromX, 0, fromZ), new Vector3(toX, 0, toZ));
        foreach (var player in new[] { anna, ben }) player.Do(() => player.Self!.ForceSetPosition(from));
        park.Run(1);
        // Anna leads and Ben follows her from the same spot, so he passes the rides as closely as
        // she does.
        anna.Do(() => anna.Self!.LeadTo(to));
        ben.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
        // The longer path measures about 38.5 units. Covering it in 16 seconds takes about 2.4
        // units per second, so a stop on the way would show.
        park.Run(16);
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, to), 0, 1);
        // A follower keeps some distance, so Ben may be farther from the destination than Anna.
        Assert.InRange(Vector3.Distance(ben.Self!.Transform.Position, to), 0, 3);
    }

    [Theory]
    [InlineData("ParkCarouselCollider")]
    [InlineData("ParkMegaDropCollider")]
    public void Rider_cannot_go_to_a_mini_game_during_a_ride(string entrance)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.WalkInto(entrance);
        anna.AnswerQuestion("出发！");
        park.RunUntil(() => anna.Self!.IsCarried);
        park.Run(1);
        anna.Press("小游戏");
        // Hidden entries are skipped, because a player could not click them.
        anna.Press(anna.World.FindAll<SubGameSelectItem>().First(item => item.Object.IsActiveInTree).OnClick);
        park.Run(1);
        // If she had left the park, Self would be null and the check would fail as well.
        Assert.True(anna.Self?.IsCarried);
        Assert.Contains(anna.World.FindAll<Text>(), text => text.Value == "当前无法进行该操作");
    }

    /// <summary>
    /// Uses the avatar's position instead of the player's own Transform, so comparisons concern the
    /// figure that is seen on the horse. The avatar must already exist.
    /// </summary>
    private static Vector3 GetRiderPosition(Player rider) => rider.avatarObject!.Transform.Position;

    [Fact]
    public void Mouse_wheel_does_not_change_the_camera_distance_during_a_ride()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // The distance is measured before the ride, so the exact comparison below covers getting
        // on as well as the wheel.
        var before = anna.Do(GetCameraDistance);
        anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.PlayCarousel(anna.Self!));
        park.RunUntil(() => anna.Self!.IsCarried);
        anna.Do(() => GameManager.Instance.mainUI!.OnCameraMove(2));
        park.Run(0.1);
        Assert.Equal(before, anna.Do(GetCameraDistance));

        // The distance is the camera's local Z, which isn't affected by the movement of the parent
        // object that carries it around.
        static float GetCameraDistance() => CameraController.Instance!.tpCameraRotationObj.Transform.LocalPosition.Z;
    }
}
