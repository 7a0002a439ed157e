/*
 * Drives simulated clients that share one park and checks seats, rides, followers, clicks and the
 * camera. Each test creates its own TestPark, joins named players, performs an action inside a
 * player's Do, and then advances time with Run, Wait or RunUntil before it asserts. That order
 * matters, because most effects must first travel to the other clients or play out as movement.
 * Self is the player in their own client and See is the same person in somebody else's, so
 * comparing the two checks synchronisation. Calls on singletons such as GameManager.Instance go
 * through Do so that they concern that player's client.
 */
using System.Numerics;
using Client.Tests.Social;
using Facility = DefProto.Facility.Types.Type;

namespace Client.Tests.Park;

/// <summary>
/// IsCarried is the common sign that a player is on a seat or aboard a ride. While it holds, the
/// player's transform hangs below the seat or cabin, which is why several tests read
/// Transform.Parent to learn where someone sits.
/// </summary>
public sealed class RideTests
{
    /// <summary>
    /// The bench has two places, sit1 and sit2, filled in that order. The test fills both, lets a
    /// third player fail, frees sit1 and expects the third player to get exactly that place.
    /// Afterwards it checks that travelling elsewhere in the park also ends the sitting.
    /// </summary>
    [Fact]
    public void Third_player_can_sit_on_a_bench_only_after_someone_gets_up()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        // Select is lazy, so nobody sits down until the assertion on the names enumerates it. Anna
        // then clicks first and gets sit1, and Ben follows and gets sit2. Enumerating seats a
        // second time would click the bench again, and the checks that follow depend on this
        // enumeration having happened.
        var seats = new[] { anna, ben }.Select(
            player =>
                { player.Do(() => FindBench(player).OnClickChairTip()); park.Run(
                    0.3); return player.Self!.Transform.Parent!.Object.Name; });
        Assert.Equal(["sit1", "sit2"], seats);
        // Carl only watches, so his client must have learned both the seat and the sitting pose
        // from the server.
        Assert.Equal("sit2", carl.See(ben)!.Transform.Parent!.Object.Name);
        Assert.Equal("SitDown", carl.See(ben)!.avatarObject!.Get<Animator>()!.GetStateName());
        carl.Do(() => FindBench(carl).OnClickChairTip());
        park.Run(0.3);
        Assert.False(carl.Self!.IsCarried);

        // MoveInput stands for the player pressing a movement control, which makes a seated player
        // get up. Ben's client is checked as well as Anna's, since a seat freed only locally would
        // still look taken to others.
        anna.Do(() => ParkDataManager.Instance.MoveInput());
        park.Run(0.3);
        Assert.False(anna.Self!.IsCarried);
        Assert.False(ben.See(anna)!.IsCarried);
        carl.Do(() => FindBench(carl).OnClickChairTip());
        park.Run(0.3);
        Assert.Equal("sit1", ben.See(carl)!.Transform.Parent!.Object.Name);

        // Carl is still on sit1 when he picks a destination. He must be released from the bench
        // first, or he would stay attached to it; the destination lies within 2 units of the
        // scene's origin.
        carl.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UITransferScene));
        carl.Press("星屿游苑");
        park.Run(0.5);
        Assert.False(carl.Self!.IsCarried);
        Assert.InRange(carl.Self.Transform.Position.Length(), 0, 2);
    }

    /// <summary>A park closes after it has been empty for a minute.</summary>
    [Fact]
    public void Seats_are_free_after_the_empty_park_has_reopened()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Ben leaves the park while seated and without getting up, so nothing but the closing of
        // the park can be relied on to clear his place.
        ben.Do(() => FindBench(ben).OnClickChairTip());
        park.Run(0.5);
        Assert.True(anna.See(ben)!.IsCarried);
        // The park is empty only once the second player has gone. The wait of 70 then exceeds the
        // minute after which an empty park closes, so the return leads into a reopened one.
        TravelTo(SceneType.MainScene);
        park.Wait(70);
        TravelTo(SceneType.ParkScene);
        park.Run(1);
        Assert.False(anna.See(ben)!.IsCarried);
        // Both clients are asked about Ben's uid, because a leftover seat could survive in either
        // client's facility data even when his figure is standing.
        foreach (var player in new[] { anna, ben }) Assert.False(player.Do(() => ParkDataManager.Instance.IsInFacility(ben.Uid)));

        // Moves the players one after the other. Checking the scene type alone is not enough: Self
        // can still be null while a scene loads, and the code after the call uses the players at
        // once.
        void TravelTo(SceneType scene)
        {
            foreach (var player in new[] { anna, ben })
            {
                player.Do(() => GameManager.Instance.SwitchScene(scene, 0, null));
                park.RunUntil(() => player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == scene && player.Self is not null);
            }
        }
    }

    /// <summary>
    /// Covers two ways to leave a seat by clicking: on the ground, which makes the player stand up
    /// and walk, and on another chair, which makes them change seats without a separate command to
    /// get up.
    /// </summary>
    [Fact]
    public void Seated_player_gets_up_and_walks_to_the_place_they_click()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        SitDown(FindBench(anna));
        // The seat's height is dropped so that the target lies on the ground. A seat at (3, 0.5,
        // 4), for example, gives the target (5, 0, 6).
        var lawn = anna.Self!.Transform.Position with { Y = 0 } + new Vector3(2, 0, 2);
        var camera = anna.World.Visuals.MainCamera!;
        var seen = camera.ToScreen(lawn);
        anna.Hand.Press(new Vector2(seen.X, seen.Y));
        park.RunUntil(() => !anna.Self.IsCarried && Vector3.Distance(lawn, anna.Self.Transform.Position) < 0.7f);

        SitDown(FindBench(anna));
        // Any chair with a building id above 7001 will do, as it can't be the bench that FindBench
        // returns.
        var other = anna.World.FindAll<ParkChairControl>().First(chair => chair.m_BuildingId > 7001);
        SitDown(other);
        // IsCarried alone would also be true if Anna had stayed on the bench, so the chair above
        // her place in the tree is compared by identity.
        Assert.Same(other, anna.Self.Transform.Parent!.Object.GetAbove<ParkChairControl>());

        // Sends the click through HandleClick with the chair tag, as for a click on the model,
        // whereas other tests call OnClickChairTip directly. The assertion inside also guards the
        // caller, which needs a seated player for its next step.
        void SitDown(ParkChairControl chair)
        {
            anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_PARKCHAIR, chair.Object));
            park.Run(1);
            Assert.True(anna.Self!.IsCarried);
        }
    }

    [Fact]
    public void Player_walks_to_a_lamp_they_click()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.Run(1);
        // This is the foot of the lamp. The click is aimed 1.5 units higher, at the post, but the
        // distance is measured to the foot, since that is where the player can walk. One unit of
        // tolerance leaves room for the lamp itself.
        var lamp = new Vector3(-6.3f, 0, 10.91f);
        var seen = anna.World.Visuals.MainCamera!.ToScreen(lamp + new Vector3(0, 1.5f, 0));
        anna.Hand.Press(new Vector2(seen.X, seen.Y));
        park.Run(5);
        Assert.InRange(Vector3.Distance(lamp, anna.Self!.Transform.Position), 0, 1);
    }

    [Fact]
    public void Resident_who_talks_to_a_player_follows_them_to_a_bench()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        var resident = Partners.MeetResident(park, anna);
        // Anna walks to the place beside the bench before she sits down, so the resident has a
        // path to follow. IsFollowing turning false marks the end of her walk; clicking the bench
        // earlier would interrupt it.
        anna.Do(() => anna.Self!.GoToPosition(FindBench(anna).m_LeaveTrans!.Transform.Position, null));
        park.RunUntil(() => !anna.Self!.IsFollowing());
        anna.Do(() => FindBench(anna).OnClickChairTip());
        park.Run(15);
        Assert.True(anna.Self!.IsCarried);
        // The lower bound catches a resident who stands inside the seated player, the upper bound
        // one who stayed behind.
        Assert.InRange(Vector3.Distance(resident.Transform.Position, anna.Self.Transform.Position), 1, 5);
    }

    [Fact]
    public void Two_followers_stand_side_by_side_while_their_friend_is_on_a_swing()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        anna.Do(() => anna.World.FindAll<ParkChairControl>().First(chair => chair.m_BuildingId == 7031).OnClickChairTip());
        park.Run(1);
        // Both start to follow only when Anna is already on the swing, so they must find their
        // places beside a friend who is attached to a moving seat.
        foreach (var player in new[] { ben, carl }) player.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
        park.Run(15);
        Assert.InRange(Vector3.Distance(ben.Self!.Transform.Position, carl.Self!.Transform.Position), 1, 2);
        // After 15 seconds both followers should have arrived. Ben's place and view are recorded
        // once here, so the loop measures drift from this moment and not merely from one sample to
        // the next.
        var (place, view) = (ben.Self.Transform.Position, ben.World.Visuals.MainCamera!.Transform.Angles.Y);
        // Eight samples half a second apart cover 4 seconds of swinging. A follower who copied the
        // swing's motion would leave the 0.1 unit range, and a camera that did so would turn by
        // more than 5 degrees.
        for (var i = 0; i < 8; i++)
        {
            park.Run(0.5);
            Assert.InRange(Vector3.Distance(place, ben.Self.Transform.Position), 0, 0.1f);
            Assert.InRange(MathF.Abs(Angle.GetShortestTurn(view, ben.World.Visuals.MainCamera.Transform.Angles.Y)), 0, 5);
        }
    }

    [Fact]
    public void Follower_waits_at_the_station_when_their_friend_takes_the_train()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.WalkInto("RomanticCarriage");
        anna.AnswerQuestion("单人出发");
        // Ben must not follow before Anna is aboard, or the test would cover an ordinary walk to
        // the station instead of following someone who is already on the train.
        park.RunUntil(() => anna.Self!.IsCarried);
        ben.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
        park.Run(30);
        // The comparison uses the position in Anna's player data as Ben's client holds it, not the
        // transform of her figure.
        Assert.InRange(Vector3.Distance(ben.Do(() => ben.See(anna)!.playerData.position), ben.Self!.Transform.Position), 0, 4);
    }

    /// <summary>
    /// The last three numbers are the place where the follower should wait. For the Ferris wheel
    /// this is (7.5, 0, 37), the same point at which riders are set down in the test of a full
    /// turn.
    /// </summary>
    [Theory]
    [InlineData(Facility.TferrisWheel, 2001, 7.5f, 0, 37)]
    [InlineData(Facility.TtrainStation, 0, -50, 2.65f, -40)]
    public void Follower_waits_at_the_exit_while_their_friend_is_on_a_ride(
        Facility ride, int id, float x, float y, float z)
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        // Anna starts the ride and invites Ben, while Carl later follows Ben. The follower's
        // friend is therefore the invited rider and not the one who sent the request.
        anna.Do(() =>
            GameService.Instance.OnSendCSFacilityStart(ride, id, DefProto.Facility.Types.ModelType.Mtidle, ben.Uid, 0, _ => { }, null));
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        ben.Press("加入");
        // Carl's own client has to know that Ben is aboard, because FollowPlayer is called there.
        // Waiting for Ben's client instead could start the walk too early.
        park.RunUntil(() => carl.See(ben)!.IsCarried);
        carl.Do(() => GameManager.Instance.FollowPlayer(ben.Uid));
        park.Run(30);
        Assert.InRange(Vector3.Distance(new Vector3(x, y, z), carl.Self!.Transform.Position), 0, 4);
    }

    [Fact]
    public void Camera_shows_the_riders_face_as_soon_as_they_board_the_Ferris_wheel()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // Gives the camera a known direction before boarding, so that the result doesn't depend on
        // how it happened to stand after joining.
        anna.Do(() => CameraController.Instance!.LookForward(Vector3.UnitZ, 10));
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(Facility.TferrisWheel, 2001, default, 0, 0));
        park.RunUntil(() => anna.Self!.IsCarried);
        park.Run(0.1);
        // The dot product of two unit vectors is -1 when rider and camera look straight at each
        // other. The limit of -0.9 allows about 26 degrees of deviation. Only 0.1 seconds have
        // passed, so a slow turn towards the face would fail.
        Assert.InRange(Vector3.Dot(anna.Self!.Transform.Forward, anna.World.Visuals.MainCamera!.Transform.Forward), -1, -0.9f);
    }

    /// <summary>
    /// Takes two players through a complete invitation: the request names the friend, the friend's
    /// client shows the invitation, and accepting it starts the ride. It returns when the first
    /// player is carried and doesn't wait for the friend, so callers who need both aboard must let
    /// more time pass.
    /// </summary>
    private static void BoardFerrisWheel(TestPark park, ParkPlayer player, ParkPlayer friend)
    {
        player.Do(() => GameService.Instance.OnSendCSFacilityStart(Facility.TferrisWheel, 2001, default, friend.Uid, 0));
        park.RunUntil(() => friend.Window is ParkFacilityInviteeController);
        friend.Press("加入");
        park.RunUntil(() => player.Self!.IsCarried);
    }

    [Fact]
    public void Riders_stand_side_by_side_after_leaving_the_Ferris_wheel()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        BoardFerrisWheel(park, anna, ben);
        park.Run(70);
        Assert.False(anna.Self!.IsCarried);
        // The unit vector from Anna to Ben is compared with each camera's view. Values from -0.7
        // to 0.7 mean an angle of roughly 45 to 135 degrees, so neither player stands in front of
        // the other. The 70 seconds before this must outlast the ride, which the check of
        // IsCarried confirms.
        var way = Vector3.Normalize(ben.Self!.Transform.Position - anna.Self.Transform.Position);
        Assert.All([anna, ben],
            player => Assert.InRange(Vector3.Dot(way, player.World.Visuals.MainCamera!.Transform.Forward), -0.7f, 0.7f));
    }

    [Fact]
    public void Buttons_around_a_clicked_friend_stay_visible_on_the_Ferris_wheel()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        BoardFerrisWheel(park, anna, ben);
        park.Run(5);
        // The click comes 5 seconds into the ride and the panel is checked 12 seconds later, so it
        // has to stay open while both the friend and the camera move.
        anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_PLAYER, anna.See(ben)!.Object));
        park.Run(12);
        Assert.True(anna.World.FindFirst<UIPlayerInteractivePanel>()!.PanelGo.IsActive);
    }

    [Fact]
    public void Cannon_window_opens_when_the_player_clicks_the_muzzle()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() =>
        {
            // Standing 6 units from the cannon on the negative Z side and looking along positive Z
            // brings the muzzle into view.
            anna.Self!.ForceSetPosition(World.Current.FindFirst<ParkCannon>()!.Transform.Position + new Vector3(0, 0, -6));
            CameraController.Instance!.LookForward(Vector3.UnitZ, 10);
        });
        park.Run(0.5);
        // The screen position is computed after the half second above, because the camera needs
        // time to reach its new place. A point taken earlier would miss the muzzle.
        var muzzle = anna.Do(() =>
            World.Current.Visuals.MainCamera!.ToScreen(World.Current.FindFirst<ParkCannon>()!.PlayerHookTrans.Transform.Position));
        anna.Hand.Press(new Vector2(muzzle.X, muzzle.Y));
        // No time is run between the press and this check, so the window has to be open by the
        // time Press returns.
        Assert.IsType<UICannonWait>(anna.Window);
    }

    [Fact]
    public void Player_on_a_bench_can_use_the_cannon_by_clicking_it()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_PARKCHAIR, FindBench(anna).Object));
        park.RunUntil(() => anna.Self!.IsCarried);
        anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_ParkCannon, anna.World.FindFirst<ParkCannon>()!.Object));
        // The click on the cannon has to get Anna off the bench and over to it before the window
        // can open. How long this takes depends on the distance, hence the open-ended wait.
        park.RunUntil(() => anna.Window is UICannonWait);
        anna.Press(((UICannonWait)anna.Window!).OnClickPlay);
        park.RunUntil(() => anna.ReadTexts().Contains("正在装填，请稍候……"));
        // A height above 20 can't be reached by walking or jumping, so it shows that the shot was
        // really fired.
        park.RunUntil(() => anna.Self!.Transform.Position.Y > 20);
    }

    [Fact]
    public void Two_followers_do_not_overlap_when_their_friend_stands_at_the_cannon()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        // Each round places Anna on another side of the cannon. With angle 0, for instance, the
        // wanted point is the cannon's position plus (0, 0, 1), and GetNearestPosition turns it
        // into a place where she can stand.
        foreach (var angle in new[] { 0, 90, 270 })
        {
            anna.Do(() =>
            {
                var cannon = World.Current.FindFirst<ParkCannon>()!.Transform.Position;
                anna.Self!.GetNearestPosition(cannon + Vector3.Transform(Vector3.UnitZ, Angle.YawToRotation(angle)), out var place);
                anna.Self.ForceSetPosition(place);
                // Turn the player sideways to the cannon, so that only one follower has room beside them.
                anna.Self.ForceSetRotation(Angle.GetYaw(cannon - place) - 90);
            });
            foreach (var player in new[] { ben, carl })
            {
                // Both followers go back to the same distant point in each round. Otherwise they
                // would begin the next round beside Anna, still spread out from the previous one,
                // and an overlap could go unnoticed.
                player.Do(() => player.Self!.ForceSetPosition(new Vector3(40, 0, -26)));
                player.Do(() => GameManager.Instance.FollowPlayer(anna.Uid));
            }
            park.Run(9);
            // Less than 0.6 units would mean that the two figures overlap, and more than 2 that
            // one of them didn't come along.
            Assert.InRange(Vector3.Distance(ben.Self!.Transform.Position, carl.Self!.Transform.Position), 0.6f, 2);
        }
    }

    /// <summary>The trees to the left and right of the tent's entrance leave the camera little room.</summary>
    [Theory]
    [InlineData(-1.3f, 90)]
    [InlineData(-1.3f, -90)]
    [InlineData(1, 135)]
    [InlineData(-4, 60)]
    public void Camera_is_outside_the_tent_when_the_player_returns_from_a_game(float z, float angle)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(57.2f, 0, z)));
        anna.Do(() => anna.Self!.ForceSetRotation(angle));
        park.Run(1);
        anna.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
        park.WaitForLobby(anna);
        anna.Do(SubGameNavigation.ReturnToPark);
        // Self is null until the park has been loaded again, and the camera can only be judged
        // once it has a player to follow. The extra half second lets it settle.
        park.RunUntil(() => anna.Self is not null);
        park.Run(0.5);
        // The player stands at X = 57.2, so the camera has to be between 1.2 and 12.2 units away
        // on the side of lower X. This must hold for each starting angle, including those that
        // point the view at a tree.
        Assert.InRange(anna.World.Visuals.MainCamera!.Transform.Position.X, 45, 56);
    }

    [Fact]
    public void Player_walks_to_the_clicked_place_when_the_camera_is_inside_an_object()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() =>
        {
            anna.Self!.ForceSetPosition(new Vector3(6, 0, 37.7f));
            CameraController.Instance!.LookForward(-Vector3.UnitZ, 10);
        });
        park.Run(0.5);
        var lawn = new Vector3(4, 0, 36);
        // The target is about 2.6 units from (6, 0, 37.7). With the tolerance of 0.7 the player
        // still has to walk at least 1.9 units, so standing still can't pass.
        AssertClickLeadsTo(park, anna, lawn, 2);
    }

    [Fact]
    public void Player_walks_to_a_place_they_click_between_the_posts_of_a_swing()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() =>
        {
            anna.Self!.ForceSetPosition(new Vector3(-29, 0, 7.5f));
            CameraController.Instance!.LookForward(-Vector3.UnitZ, 10);
        });
        park.Run(0.5);
        // The straight way from (-29, 0, 7.5) to this place is about 7.6 units long, which is why
        // the player gets 4 seconds here rather than 2.
        var behind = new Vector3(-30, 0, 0);
        AssertClickLeadsTo(park, anna, behind, 4);
        // A click caught by the swing would seat the player, so this rules out that the swing took
        // the click.
        Assert.False(anna.Self!.IsCarried);
    }

    /// <summary>Walls that block the camera's view are faded out, and must let clicks through.</summary>
    [Fact]
    public void Player_walks_to_the_clicked_place_when_a_faded_wall_covers_it()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var lawn = new Vector3(1, 0, 3);
        anna.Do(() =>
        {
            anna.Self!.ForceSetPosition(default);
            CameraController.Instance!.LookForward(Vector3.UnitZ, 10);
        });
        park.Run(0.5);
        var camera = anna.World.Visuals.MainCamera!;
        anna.Do(() =>
        {
            var wall = new SceneObject("Wall");
            // The wall stands 2.2 units in front of the camera and is 8 units wide and high, so it
            // covers the lawn on the screen. It needs the collider to be able to stop clicks and
            // the model to be something visible that can fade.
            wall.Transform.Position = camera.Transform.Position + new Vector3(0, 0, 2.2f);
            wall.Transform.LocalScale = new Vector3(8, 8, 0.4f);
            wall.Add<BoxCollider>();
            wall.Add<Model>().Mesh = Solids.Box();
        });
        // The client needs a moment to notice the new wall and react to it before the click is
        // made.
        park.Run(0.1);
        AssertClickLeadsTo(park, anna, lawn, 2);
    }

    [Fact]
    public void Player_walks_to_the_clicked_place_when_their_own_character_covers_it()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() =>
        {
            anna.Self!.ForceSetPosition(default);
            CameraController.Instance!.LookForward(Vector3.UnitZ, 10);
        });
        park.Run(0.5);
        // The player is at the origin and the camera looks along positive Z from behind, so a
        // place straight ahead lies behind the player's own figure on the screen.
        var lawn = new Vector3(0, 0, 2);
        AssertClickLeadsTo(park, anna, lawn, 2);
    }

    /// <summary>
    /// Each case names a facility and the part of it to click. The last one clicks a part that is
    /// itself called Gobang4, inside Gobang1, so seats at a game table are covered too.
    /// </summary>
    [Theory]
    [InlineData("ParkBench1", "Back")]
    [InlineData("ParkSwing1", "Seat")]
    [InlineData("PopUpBucket1", "Seat2")]
    [InlineData("Gobang1", "Gobang4")]
    public void Player_sits_down_when_they_click_a_seat(string facilityName, string partName)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var seat = anna.World.Find("world/env/RomanticPark/Facilities/" + facilityName)!.Find(partName)!.Transform;
        // Stand to one side, so that the player's own character doesn't cover the seat.
        anna.Do(() =>
        {
            anna.Self!.ForceSetPosition(seat.Position with { Y = 0 } + new Vector3(-1, 0, -3));
            CameraController.Instance!.LookForward(Vector3.UnitZ, 25);
        });
        park.Run(1);
        var seen = anna.World.Visuals.MainCamera!.ToScreen(seat.Position + new Vector3(0, 0.1f, 0));
        anna.Hand.Press(new Vector2(seen.X, seen.Y));
        // Any seat of the facility counts, because only IsCarried is checked. The wait itself is
        // the assertion: it relies on RunUntil to report a player who doesn't sit down in time.
        park.RunUntil(() => anna.Self!.IsCarried);
    }

    [Theory]
    [InlineData("ParkBench1")]
    [InlineData("ParkSwing1")]
    public void Camera_shows_two_seated_players_side_by_side(string seatName)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben })
            player.Do(() =>
            {
                var seat = player.World.Find("world/env/RomanticPark/Facilities/" + seatName)!;
                // Both cameras start along the same axis of the seat, so any difference between
                // the two final views comes from sitting down and not from the starting direction.
                CameraController.Instance!.LookForward(seat.Transform.Right, 15);
                seat.Get<ParkChairControl>()!.OnClickChairTip();
            });
        park.Run(4);
        foreach (var (player, friend) in new[] { (anna, ben), (ben, anna) })
        {
            // The distance is horizontal and in pixels. Below 60 one player would cover the other,
            // and above 400 they would be too far apart to count as shown together. Both clients
            // are checked, as each camera serves a different rider.
            Assert.InRange(MathF.Abs(GetScreenX(player, player.Self!) - GetScreenX(player, player.See(friend)!)), 60, 400);
            // The camera must show the players' faces, not the back of the seat.
            Assert.InRange(Vector3.Dot(player.World.Visuals.MainCamera!.Transform.Forward, player.Self!.Transform.Forward), -1, -0.7f);
        }

        static float GetScreenX(ParkPlayer player, Player target) => player.World.Visuals.MainCamera!.ToScreen(target.Transform.Position).X;
    }

    [Fact]
    public void Player_in_a_deck_chair_can_be_clicked_from_head_to_foot()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // The chair comes from Ben's world because Ben clicks it. Its position and axis are then
        // reused to place Anna, which works because both clients load the same park.
        var chair = ben.World.FindAll<ParkChairControl>().First(chair => chair.m_ChairType == ParkChairControl.ChairType.DeckChair);
        ben.Do(chair.OnClickChairTip);
        anna.Do(() =>
        {
            anna.Self!.ForceSetPosition(chair.Transform.Position + chair.Transform.Right * 2);
            CameraController.Instance!.LookForward(-chair.Transform.Right, 25);
        });
        park.Run(1);
        // Someone lying in a deck chair is stretched out, so a click area shaped for a standing
        // figure would miss one end. The hair and a leg test both ends.
        foreach (var part in new[] { "hair", "legL" })
        {
            var seen = anna.World.Visuals.MainCamera!.ToScreen(anna.See(ben)!.Object.FindBelow(part)!.Transform.Position);
            anna.Hand.Press(new Vector2(seen.X, seen.Y));
            park.Run(0.5);
            Assert.Same(anna.See(ben), anna.Do(() => GameManager.Instance.optPlayer));
            // Ends the selection before the next part is clicked, so the second click is made
            // under the same conditions as the first.
            anna.Do(() => GameManager.Instance.CloseOperation());
        }
    }

    /// <summary>After a ride, the client must send the player's position even if it hasn't changed.</summary>
    [Fact]
    public void Friend_sees_the_player_in_the_right_place_after_a_round_trip()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Run(1);
        var self = anna.Self!;
        // With synchronisation paused, Anna's client doesn't send its position, so the change made
        // on the server below isn't overwritten straight away.
        anna.Do(() => self.PauseSyncWithService());
        park.Server.Invoke(() =>
        {
            var guest = park.Server.Find(anna.Uid)!;
            // Only X is set, so Y and Z keep the protobuf default of 0. Anna's own client doesn't
            // move, which creates the situation under test: her position is unchanged for her but
            // wrong for everyone else.
            guest.Transform = new DefProto.PlayerTransform { Position = new DefProto.Vector3 { X = 5 } };
            guest.Scene!.MarkMoved(guest);
        });
        // Without this wait Ben might never have seen the wrong place, and the final comparison
        // would pass without proving anything. A limit of 4 suffices, as X is on its way to 5.
        park.RunUntil(() => ben.See(anna)!.Transform.Position.X > 4);
        anna.Do(() => self.ContinueSyncWithService());
        park.Run(3);
        Assert.InRange(Vector3.Distance(self.Transform.Position, ben.See(anna)!.Transform.Position), 0, 0.1f);
    }

    [Fact]
    public void Swing_keeps_moving_when_another_player_sits_down()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => FindSwing(anna).OnClickChairTip());
        // Anna gets up in the middle of the motion, and Ben sits down half a second later while
        // the swing is still running down. Her departure must not stop it under him.
        park.Run(4.3);
        anna.Do(() => ParkDataManager.Instance.MoveInput());
        park.Run(0.5);
        ben.Do(() => FindSwing(ben).OnClickChairTip());
        park.Run(8);
        // Eight seconds are enough for a swing to come to rest, as the last check shows, so an
        // animation that still plays now is being kept up by Ben. Both clients must agree.
        Assert.True(ben.Self!.IsCarried && FindAnimator(ben).IsPlaying && FindAnimator(anna).IsPlaying);
        ben.Do(() => ParkDataManager.Instance.MoveInput());
        park.Run(8);
        Assert.False(FindAnimator(anna).IsPlaying);

        static ParkChairControl FindSwing(ParkPlayer player) =>
            player.World.FindAll<ParkChairControl>().First(chair => chair.m_ChairType == ParkChairControl.ChairType.Swing);

        static ParkSwingAnimator FindAnimator(ParkPlayer player) => FindSwing(player).Object.GetBelow<ParkSwingAnimator>()!;
    }

    [Fact]
    public void Player_moves_smoothly_when_sitting_down_and_getting_up()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // Anna starts at the place where people get up from the bench. The walk there would
        // otherwise be part of the measured movement.
        anna.Do(() => anna.Self!.ForceSetPosition(FindBench(anna).m_LeaveTrans!.Transform.Position));
        park.Run(0.2);
        AssertMovesSmoothly(() => FindBench(anna).OnClickChairTip());
        Assert.True(anna.Self!.IsCarried);
        AssertMovesSmoothly(() => ParkDataManager.Instance.MoveInput());
        Assert.False(anna.Self.IsCarried);

        // Samples the figure 20 times at intervals of 0.05 seconds, one second in all, and keeps
        // the longest step. At least 0.05 units proves that the figure moved, and at most 0.4 that
        // it didn't jump to its goal. The last check makes sure that figure and player have come
        // together again by the end.
        void AssertMovesSmoothly(Action action)
        {
            var last = GetVisiblePosition();
            var longest = 0f;
            anna.Do(action);
            for (var i = 0; i < 20; i++)
            {
                park.Run(0.05);
                longest = MathF.Max(longest, Vector3.Distance(last, GetVisiblePosition()));
                last = GetVisiblePosition();
            }
            Assert.InRange(longest, 0.05f, 0.4f);
            Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, last), 0, 0.001f);
        }

        // Reads the visible figure and not the player's own transform, since the two may differ
        // while a movement is being smoothed.
        Vector3 GetVisiblePosition() => anna.Self!.avatarObject!.Transform.Position;
    }

    [Theory]
    [InlineData("ParkCarouselCollider")]
    [InlineData("ParkMegaDropCollider")]
    [InlineData("FerrisShweelCollider")]
    public void Player_who_jumps_into_the_entrance_of_a_ride_lands_and_sees_only_one_question(string entrance)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.WalkInto(entrance);
        park.Run(1);
        var ground = anna.Self!.Transform.Position;
        // Takes Anna 20 units out of the entrance so that the next WalkInto counts as entering it
        // again. The first question may still be open then, which is how a second one could
        // appear.
        anna.Do(() => anna.Self.ForceSetPosition(ground + 20 * Vector3.UnitX));
        park.Run(0.1);
        anna.WalkInto(entrance);
        park.Run(0.1);
        // Lifts Anna by one unit while the question holds her still, as if she had been in
        // mid-jump on entering. She must still come down to the ground although she is frozen.
        anna.Do(() => anna.Self.ForceSetPosition(ground + Vector3.UnitY));
        park.Run(1);
        Assert.True(anna.Self.IsFrozen);
        Assert.Equal(ground.Y, anna.Self.Transform.Position.Y, 0.05f);
        Assert.Single(anna.World.FindAll<UIPopWindow>());
    }

    [Fact]
    public void Player_does_not_jump_when_a_question_closes()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.Run(1);
        anna.Do(() => anna.Self!.jumpFlag = true);
        // The first jump is followed up and down, so that the second request is made right after a
        // landing. Without the wait for the rise, the wait for the fall would end at once, because
        // Anna starts on the ground.
        park.RunUntil(() => anna.Self!.Transform.Position.Y > 0.5f);
        park.RunUntil(() => anna.Self!.Transform.Position.Y < 0.05f);
        park.Run();
        anna.Do(() => anna.Self!.jumpFlag = true);
        // The same object must be passed to BeginTask and EndTask, and the park serves here. A
        // jump requested just before the task must not be made up for when the task ends, so Anna
        // has to be on the ground 0.3 seconds later.
        anna.Do(() => GameManager.Instance.BeginTask(park));
        park.Run(1);
        anna.Do(() => GameManager.Instance.EndTask(park));
        park.Run(0.3);
        Assert.InRange(anna.Self!.Transform.Position.Y, -0.1f, 0.1f);
    }

    [Fact]
    public void Ferris_wheel_shows_its_riders_to_everyone_and_lets_them_off_after_one_turn()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben })
        {
            // Gold and gift coins are added up, so the price of 20 is found no matter which of the
            // two the ride takes.
            var coins = player.Do(() => DataManager.Instance.goldCoin + DataManager.Instance.giftCoin);
            player.Do(() => player.Self!.ForceSetPosition(new Vector3(12, 0, 39)));
            park.Run(0.1);
            // Anna and Ben walk from Z = 39 to Z = 42 and cross the entrance on the way. Being
            // frozen shows that the question has opened and its buttons can be searched.
            player.Do(() => player.Self!.GoToPosition(new Vector3(12, 0, 42), null));
            park.RunUntil(() => player.Self!.IsFrozen);
            player.Press(player.World.FindAll<UIMsgSecondaryBtnItem>().First(button => button.m_BtnTxt.Value == "单人出发").OnBtnClick);
            park.Run(0.5);
            Assert.Equal(coins - 20, player.Do(() => DataManager.Instance.goldCoin + DataManager.Instance.giftCoin));
        }
        Assert.True(ben.See(anna)!.IsCarried && anna.See(ben)!.IsCarried);
        // Carl joins when the ride is already under way. His client missed the start and has to
        // place Anna from what it is told on joining.
        var late = park.Join("carl");
        park.Wait(30);
        Assert.InRange(anna.Self!.Transform.Position.Y, 15, 30);
        foreach (var witness in new[] { ben, late })
            Assert.InRange(Vector3.Distance(anna.Self.Transform.Position, witness.See(anna)!.Transform.Position), 0, 0.3f);
        // The rear of the Ferris wheel is hidden only for riders, because it would block their camera.
        foreach (var player in new[] { anna, late })
            Assert.All(player.World.FindFirst<FerrisWheelControl>()!.RearSide, part => Assert.Equal(player == late, part.IsActive));

        // Ben's connection is cut in mid-ride. He must vanish for Anna, while her own ride has to
        // go on and end normally.
        ben.Do(() => GameService.Instance.TearDown());
        park.Run(1);
        Assert.Null(anna.See(ben));
        park.Wait(30);
        Assert.False(anna.Self.IsCarried || anna.Self.IsFrozen || late.See(anna)!.IsCarried);
        // Riders are set down at a fixed point, so the tolerance is much smaller than in the
        // follower tests.
        Assert.InRange(Vector3.Distance(anna.Self.Transform.Position, new Vector3(7.5f, 0, 37)), 0, 0.2f);
    }

    [Theory]
    [InlineData("FerrisShweelCollider", "单人出发")]
    [InlineData("FerrisShweelCollider", "邀请好友")]
    [InlineData("RomanticCarriage", "单人出发")]
    [InlineData("RomanticCarriage", "邀请好友")]
    [InlineData("ParkCarouselCollider", "出发！")]
    public void Ride_costs_the_price_that_the_button_shows(string entrance, string choice)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Ben has to be Anna's conversation partner before the cases with an invitation can find
        // him in the friend list.
        Partners.WaitUntilTalking(park, anna, ben);
        var coins = CountCoins();
        anna.WalkInto(entrance);
        park.RunUntil(() => anna.World.FindFirst<UIMsgSecondaryConfirm>() is not null);
        var button = anna.World.FindAll<UIMsgSecondaryBtnItem>().Single(button => button.m_BtnTxt.Value == choice);
        // The price is read before the press, as the button may be gone once its window closes.
        var price = button.m_ExpenditureTxt!.Value;
        anna.Press(button.OnBtnClick);
        if (choice == "邀请好友")
        {
            park.RunUntil(() => anna.Window is UIFriendListController);
            // Confirms the list without picking anyone, so the test relies on the friend being
            // selected already.
            anna.Press(((UIFriendListController)anna.Window!).OnClickEnsure);
            park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
            ben.Press(ben.Window!.Object.GetBelow<ParkFacilityInviteeItemController>()!.OnClickJoin);
        }
        park.RunUntil(() => anna.Self!.IsCarried);
        park.Run(1);
        // Turns the drop in coins into the form used on the button: a fall from 100 to 80 gives
        // X20. The case of the letter is ignored.
        Assert.Equal(price, $"X{coins - CountCoins()}", ignoreCase: true);

        ulong CountCoins() => anna.Do(() => DataManager.Instance.goldCoin + DataManager.Instance.giftCoin);
    }

    /// <summary>The ride fills up while the invited friend is still deciding.</summary>
    [Theory]
    [InlineData("FerrisShweelCollider", Facility.TferrisWheel, 2001)]
    [InlineData("RomanticCarriage", Facility.TtrainStation, 0)]
    public void Player_is_told_when_a_ride_is_full(string entrance, Facility kind, int id)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.WaitUntilTalking(park, anna, ben);
        anna.WalkInto(entrance);
        anna.AnswerQuestion("邀请好友");
        park.RunUntil(() => anna.Window is UIFriendListController);
        anna.Press(((UIFriendListController)anna.Window!).OnClickEnsure);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        var (ride, scene) = (
            park.Server.Get<Server.Facilities>().All.Single(ride => ride.Kind == kind), park.Server.Find(anna.Uid)!.Scene!);
        var request = new DefProto.CSFacilityStart { Type = kind, Id = id };
        park.Server.Invoke(() =>
        {
            while (ride.CheckStart(scene, 1, request) is null) ride.StartRide(scene, [], request, "");
        });
        // Ben accepts an invitation that was valid when it was sent. Anna must be told that the
        // ride has been taken, and later, when she tries alone, gets a different message saying
        // that it is full.
        ben.Press("加入");
        park.RunUntil(() => anna.ReadTexts().Contains("该设施已被其他玩家使用"));
        anna.Do(() => anna.Self!.FixedMove());
        park.Run(0.5);
        anna.WalkInto(entrance);
        anna.AnswerQuestion("单人出发");
        park.RunUntil(() => anna.ReadTexts().Contains("当前设施位置已满"));
    }

    [Fact]
    public void Resident_rides_the_Ferris_wheel_with_a_player_and_is_available_afterwards()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        // Anna is the only player here, so the single other entry must be the resident.
        var residentUid = anna.Do(() => GameManager.Instance.OtherPlayers.Keys.Single());
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(Facility.TferrisWheel, 2001, default, residentUid, 0));
        park.RunUntil(() => anna.Self!.IsCarried);
        var rider = anna.Do(() => GameManager.Instance.GetPlayer(residentUid)!);
        // Each rider hangs below a seat of their own, so the seats differ but their common parent,
        // the cabin, must be the same object.
        Assert.Same(anna.Self!.Transform.Parent!.Parent, rider.Transform.Parent!.Parent);
        park.Wait(55);
        park.RunUntil(() => !anna.Self.IsCarried);
        // Checks 60 single steps right after the ride, because two riders set down on one spot
        // could drift apart and look fine a second later.
        for (var i = 0; i < 60; i++)
        {
            park.Run();
            Assert.True(Vector3.Distance(anna.Self.Transform.Position, rider.Transform.Position) > 0.6f);
        }
        // The server keeps its own record of whether the resident is occupied. If it stayed set,
        // the resident would look free in the client but remain unavailable.
        Assert.False(anna.Self.IsCarried || rider.IsCarried || park.Server.Get<Server.Residents>().Find(residentUid)!.IsOccupied);
    }

    [Theory]
    [InlineData("FerrisShweelCollider", "单人出发")]
    [InlineData("RomanticCarriage", "单人出发")]
    [InlineData("ParkCarouselCollider", "出发！")]
    [InlineData("ParkMegaDropCollider", "出发！")]
    public void Camera_keeps_the_rider_in_view_and_turns_with_them(string entrance, string choice)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.WalkInto(entrance);
        anna.AnswerQuestion(choice);
        park.RunUntil(() => anna.Self!.IsCarried);
        park.Run(5);
        var (camera, figure, matchingTurns) = (anna.World.Visuals.MainCamera!, anna.Self!.avatarObject!.Transform, 0);
        // Takes 16 samples over 8 seconds. A turn of 9 degrees by the rider and 8 by the camera
        // differs by 1 and counts as matching; 9 and 5 differ by 4 and don't. Being in view, by
        // contrast, is required in each sample.
        for (var i = 0; i < 16; i++)
        {
            var (rider, view) = (figure.Angles.Y, camera.Transform.Angles.Y);
            park.Run(0.5);
            var turn = Angle.GetShortestTurn(rider, figure.Angles.Y);
            if (MathF.Abs(turn - Angle.GetShortestTurn(view, camera.Transform.Angles.Y)) < 2) matchingTurns++;
            var seen = anna.Do(() => camera.ToScreen(figure.Position + Vector3.UnitY));
            // Dividing by the surface size makes the limits independent of the resolution: the
            // rider has to stay in the middle 40 percent of the width and the middle 60 percent of
            // the height.
            Assert.InRange(seen.X / anna.World.Surface.Width, 0.3f, 0.7f);
            Assert.InRange(seen.Y / anna.World.Surface.Height, 0.2f, 0.8f);
            Assert.InRange(seen.Z, 1, 10);
        }
        // Not all 16 turns have to match, because the camera also turns by itself on some rides.
        Assert.InRange(matchingTurns, 10, 16);
    }

    /// <summary>
    /// Follows one ride through five states, each a pair of chat and stamp: shown and absent
    /// before, both gone aboard, chat back after Ben writes, gone again 14 seconds later, and both
    /// present after the ride.
    /// </summary>
    [Fact]
    public void Chat_is_hidden_during_a_ride_except_when_a_friend_writes()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Run(1);
        Assert.Equal((true, false), GetVisibility());
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(Facility.TferrisWheel, 2001, default, ben.Uid, 0));
        park.Run(0.3);
        // Ben answers through the service and not through the invitation window, so the test
        // doesn't depend on that window.
        ben.Do(() => GameService.Instance.OnSendCSFacilityReply(Facility.TferrisWheel, 2001, anna.Uid, true));
        park.RunUntil(() => anna.Self!.IsCarried);
        park.Run(5);
        foreach (var (rider, friend) in new[] { (anna, ben), (ben, anna) })
            Assert.InRange(Vector3.Distance(rider.Self!.Transform.Position, rider.See(friend)!.Transform.Position), 0.5f, 2);
        Assert.Equal((false, false), GetVisibility());
        ben.Do(() => GameService.Instance.SendCSSceneChat("好高啊", DefProto.CSSceneChat.Types.Type.Scene));
        park.Run(1);
        Assert.Equal((true, false), GetVisibility());
        park.Run(13);
        Assert.Equal((false, false), GetVisibility());
        park.Wait(40);
        park.RunUntil(() => !anna.Self!.IsCarried);
        park.Run(2);
        Assert.Equal((true, true), GetVisibility());

        (bool Chat, bool Stamp) GetVisibility() =>
            (anna.World.FindFirst<MainWorldChatMin>()!.messageArea.IsActive, anna.World.FindFirst<UIParkGuideConcludeTip>() is not null);
    }

    [Fact]
    public void Ride_continues_without_a_voice_room_when_the_other_rider_disconnects()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(Facility.TferrisWheel, 2001, default, ben.Uid, 0));
        park.Run(0.3);
        ben.Do(() => GameService.Instance.OnSendCSFacilityReply(Facility.TferrisWheel, 2001, anna.Uid, true));
        // The voice banner must exist before Ben disconnects. Its absence at the end would
        // otherwise prove nothing.
        park.RunUntil(() => anna.World.FindFirst<VoiceBannerController>() is not null);
        ben.Do(() => GameService.Instance.TearDown());
        park.RunUntil(() => anna.See(ben) is null);
        park.Run(0.5);
        Assert.Single(anna.World.FindAll<HintText>(), hint => hint.m_Text!.Value == "ben离开了");
        Assert.True(anna.Self!.IsCarried);
        Assert.Null(anna.World.FindFirst<VoiceBannerController>());
    }

    [Theory]
    [InlineData("RomanticCarriage")]
    [InlineData("FerrisShweelCollider")]
    [InlineData("DoubleParkourEntrance")]
    public void Invitation_to_a_ride_reaches_a_friend_who_stands_in_the_same_entrance(string zone)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // The list pattern matches only if exactly one uid is present, and that one must be Ben's.
        // The invitation below goes to the current partner, so it can't be sent earlier.
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId()) is [var partner] && partner == ben.Uid);
        foreach (var player in new[] { anna, ben }) player.WalkInto(zone);
        // Ben must already be held by the entrance's own question when the invitation arrives,
        // since this is the conflict the test is about.
        park.RunUntil(() => ben.Self!.IsFrozen);
        // An entrance may open a choice of games or a plain question. The choice needs one more
        // window before a friend can be invited, and both ways lead to the same friend list.
        if (anna.Window is UIInteractionSelect games)
        {
            anna.Press(games.OnClickMatchGame);
            park.RunUntil(() => anna.Window is UIMatchGame);
            anna.Press("邀请好友");
        }
        else
        {
            anna.AnswerQuestion("邀请好友");
        }
        park.RunUntil(() => anna.Window is UIFriendListController);
        anna.Press(((UIFriendListController)anna.Window!).OnClickEnsure);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        ben.Press("加入");
        park.RunUntil(() => anna.Window is not WaittingInviteBox && ben.Window is not ParkFacilityInviteeController);
    }

    [Fact]
    public void Player_shot_from_the_cannon_lands_in_the_same_place_for_everyone()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Closes the windows left from joining, so that the window checks below concern only the
        // cannon.
        anna.Do(() => UIManager.Instance.ClearPopUpWindows());
        park.Run(0.5);
        anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_ParkCannon, anna.World.FindAll<ParkCannon>().First().Object));
        anna.Press(Assert.IsType<UICannonWait>(anna.Window).OnClickPlay);
        park.RunUntil(() => anna.Self!.IsFrozen);
        Assert.DoesNotContain(anna.World.FindAll<InteractiveTip>(), mark => mark.Object.IsActiveInTree);
        // Anna's own client has to see her at this height first, and then Ben's. Starting the loop
        // before Ben sees her up there would include frames in which she is rightly still at the
        // cannon.
        park.RunUntil(() => anna.Self!.Transform.Position.Y > 22);
        Assert.Null(anna.Window);
        park.RunUntil(() => ben.See(anna)!.Transform.Position.Y > 22);
        // Other players must not see the flying player back at the cannon.
        for (var frame = 0; frame < 360; frame++)
        {
            park.Run();
            Assert.InRange(ben.See(anna)!.Transform.Position.X, 14, 43);
        }
        Assert.False(anna.Do(() => anna.Self!.IsFrozen || anna.Self.IsInFacility()));
        // The landing place varies by up to 4 units, but both clients must agree on it to within
        // 0.3, so the exact place can't be chosen by each client alone.
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, new Vector3(18, 0, -33)), 0, 4);
        Assert.InRange(Vector3.Distance(anna.Self.Transform.Position, ben.See(anna)!.Transform.Position), 0, 0.3f);
    }

    [Fact]
    public void First_player_at_the_end_of_the_jumping_course_wins_the_goblet()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", keepWelcomeWindows: true), park.Join("ben", keepWelcomeWindows: true));
        // The server must reject a player who tries to take the goblet from far away.
        ben.Do(() => GameService.Instance.OnSendCSFacilityChallengeReward(5001));
        park.Run(0.3);
        Assert.True(IsGobletVisible(anna));
        foreach (var player in new[] { anna, ben }) player.WalkInto("ParkChallengeCollider");
        park.Run(1);
        Assert.False(IsGobletVisible(anna) || IsGobletVisible(ben));
        // The query is lazy and asks each client for its record when Assert.Single enumerates it.
        // Both players reached the goblet together, yet only one may have the course recorded as
        // played.
        var winners = new[] { anna, ben }.Where(player =>
            player.Do(() => ParkDataManager.Instance.GetParkGuideFacilityState(Facility.Tmaze))
                == DefProto.ParkGuide.Types.FacilityRecordType.FrtPlayed);
        Assert.Single(winners);
        Assert.Single(ben.World.FindAll<Player>(), player => player.playerData.props.Any(prop => prop.PropsId == 200004));
        // Wait until the goblet has reappeared and the second player has won it.
        park.Wait(25);
        Assert.All([anna, ben], player => Assert.Contains(player.Self!.playerData.props, prop => prop.PropsId == 200004));
        Assert.True(IsGobletVisible(anna));

        static bool IsGobletVisible(ParkPlayer player) => player.World.Find("world/env/RomanticPark/Facilities/Reward")!.IsActive;
    }

    [Fact]
    public void Player_can_climb_the_jumping_course()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(54.5f, 0, 34.2f)));
        park.Run(0.5);
        // The blocks are taken in the order of the scene tree, which has to be the order of the
        // climb, because each one is reached from the one before.
        var blocks = anna.World.Find("world/env/RomanticPark/Facilities/JumpCourse")!.Children
            .Where(part => part.Name == "Block").Select(part => part.Transform.Position);
        foreach (var block in blocks)
        {
            anna.Do(() => anna.Self!.GoToPosition(block, null));
            // Stops when Anna is on top of the block: no more than 0.1 below its height and within
            // 0.7 units. The limit of 120 steps keeps a failed jump from looping forever; the
            // height check after the loop then reports it.
            for (var i = 0; i < 120
                && !(anna.Self!.Transform.Position.Y > block.Y - 0.1f && Vector3.Distance(anna.Self.Transform.Position, block) < 0.7f); i++)
            {
                // Jumping is requested only near the block. At a distance of 3 units Anna keeps
                // running, and at 2 she jumps. The flag is set anew in each step, so it is also
                // cleared when she is too far away.
                anna.Do(() => anna.Self!.jumpFlag = Vector3.Distance(anna.Self.Transform.Position, block) < 2.2f);
                park.Run();
            }
            Assert.InRange(anna.Self!.Transform.Position.Y, block.Y - 0.1f, block.Y + 1.3f);
            // Without clearing the flag Anna would keep jumping on the block. The half second lets
            // her land before she heads for the next one.
            anna.Do(() => anna.Self!.jumpFlag = false);
            park.Run(0.5);
        }
        park.RunUntil(() =>
            anna.Do(() => ParkDataManager.Instance.GetParkGuideFacilityState(Facility.Tmaze))
                == DefProto.ParkGuide.Types.FacilityRecordType.FrtPlayed);
    }

    [Fact]
    public void Player_can_walk_through_the_gate_of_the_jumping_course()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var gate = anna.World.Find("world/env/RomanticPark/Facilities/JumpCourse/Sign")!.Transform;
        // Anna starts 2 units in front of the gate and is sent 2 units beyond it, so the straight
        // way leads through its middle. If something blocked the passage, she wouldn't come within
        // 0.5 units of it.
        anna.Do(() => anna.Self!.ForceSetPosition(gate.Position - gate.Forward * 2));
        park.Run(0.5);
        anna.Do(() => anna.Self!.GoToPosition(gate.Position + gate.Forward * 2, null));
        park.RunUntil(() => Vector3.Distance(anna.Self!.Transform.Position, gate.Position) < 0.5f);
    }

    /// <summary>
    /// The result belongs to the given player's world, so each client needs its own call. First
    /// throws if the scene has no such bench, which makes a changed building id show up at once.
    /// </summary>
    private static ParkChairControl FindBench(ParkPlayer player) =>
        player.World.FindAll<ParkChairControl>().First(chair => chair.m_BuildingId == 7001);

    /// <summary>Clicks a position in the scene, and checks that the player walks there.</summary>
    /// <param name="seconds">How long the player may take, in seconds.</param>
    private static void AssertClickLeadsTo(TestPark park, ParkPlayer player, Vector3 position, double seconds)
    {
        // The point is projected with the camera as it stands now. Callers that have just moved
        // the player or the view must let it settle first, or the click lands elsewhere.
        var seen = player.World.Visuals.MainCamera!.ToScreen(position);
        player.Hand.Press(new Vector2(seen.X, seen.Y));
        // Runs for the full time and doesn't stop on arrival, so a player who reaches the place
        // but walks on fails as well.
        park.Run(seconds);
        Assert.InRange(Vector3.Distance(position, player.Self!.Transform.Position), 0, 0.7f);
    }
}
