/*
 * Checks the park's two-seat boats and the sea battle by running several clients against one
 * server and comparing what each client shows. A test creates a TestPark, joins players, seats two
 * of them with BoardBoat, acts through a player's Do, and lets time pass with Run, Wait or
 * RunUntil before it asserts. Each client has its own World with its own Boat objects, so
 * FindBoat(anna) and FindBoat(ben) are two views of one boat, and their agreement is often the
 * thing under test. Boarding must come before steering or firing, and FireAtBoat needs a weapon
 * that PickUpWeapon has already collected.
 */
using DefProto;
using Opcode = DefProto.CSBoatOperate.Types.EOpCode;

namespace Client.Tests.Park;

public sealed class SeaBattleTests
{
    /// <summary>
    /// The helpers use this boat unless they are given another id, so a FindBoat call without an id
    /// means boat 8 even in a test whose player sits in a different boat.
    /// </summary>
    private const int BoatId = 8;
    private const int OtherBoatId = 5;
    /// <summary>
    /// The item numbers are compared with PickableProp.Id and are unrelated to boat ids, although 5
    /// also occurs as OtherBoatId.
    /// </summary>
    private const int CannonItem = 7;
    private const int FlamethrowerItem = 5;

    [Fact]
    public void Moving_boat_is_in_the_same_place_for_everyone()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        BoardBoat(park, anna, ben);
        // Read after boarding but before any engine runs, because the end of the test expects the
        // boat back at exactly this point.
        var mooring = FindBoat(anna).Transform.Position;
        Assert.Same(FindBoat(carl), carl.See(anna)!.OwnerBoat);

        // The boat must go straight ahead when both players run their engines.
        foreach (var player in new[] { anna, ben }) player.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, true));
        // The heading is read only after both commands have had time to act, so a small turn at
        // the start doesn't count against the straight course.
        park.Run(0.2);
        var heading = FindBoat(anna).Transform.Angles.Y;
        park.Run(3);
        var way = FindBoat(anna).Transform.Position - mooring;
        // The boat has sailed for 0.2 + 3 = 3.2 seconds, so this range accepts an average speed of
        // about 2.5 to 7.8 units per second.
        Assert.InRange(way.Length(), 8, 25);
        // The shortest signed turn is compared instead of the raw angles, because a turn from 359
        // to 1 degrees is only 2 degrees. Positive values are turns to the right.
        Assert.InRange(Angle.GetShortestTurn(heading, FindBoat(anna).Transform.Angles.Y), -1, 1);
        // The other clients must show the boat in this place a moment later.
        var place = FindBoat(anna).Transform.Position;
        // The boat sails on while the others catch up, so each witness is ticked off once their
        // boat has come near the place. Ben and Carl may pass it in different frames, and a check
        // of both at once could miss that.
        List<ParkPlayer> waiting = [ben, carl];
        park.RunUntil(() =>
        {
            waiting.RemoveAll(witness => Vector3.Distance(place, FindBoat(witness).Transform.Position) < 2);
            return waiting.Count == 0;
        });
        // The camera must move in every frame, so that the picture doesn't stutter.
        var view = anna.World.Visuals.MainCamera!.Object.Transform;
        for (var frame = 0; frame < 12; frame++)
        {
            var before = view.Position;
            park.Run();
            // The transform is fetched once but its position is read anew in each frame, so a
            // single frame without movement fails the test even if the average speed is right.
            Assert.True(Vector3.Distance(before, view.Position) > 0.01f);
        }

        // The boat must turn right when only its left engine is running.
        ben.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, false));
        park.Run(0.2);
        heading = FindBoat(anna).Transform.Angles.Y;
        park.Run(1);
        // One second on one engine must turn the boat by 30 to 50 degrees, and the positive sign
        // means to the right.
        Assert.InRange(Angle.GetShortestTurn(heading, FindBoat(anna).Transform.Angles.Y), 30, 50);

        ben.Do(() => GameService.Instance.TearDown());
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben离开了"));
        park.Run(0.5);
        // All three must be false: Anna has left the boat, she can move again, and Carl's client
        // no longer shows the boat under way.
        Assert.False(anna.Self!.IsInBoat || anna.Self.IsFrozen || FindBoat(carl).IsBoating);
        // This compares exactly, without a tolerance, so the boat must be put back at its mooring
        // and not merely sail close to it.
        Assert.Equal(mooring, FindBoat(carl).Transform.Position);
        // The next crew must find the boat at its mooring.
        BoardBoat(park, carl, anna);
        foreach (var witness in new[] { anna, carl })
            Assert.InRange(Vector3.Distance(mooring, FindBoat(witness).Transform.Position), 0, 0.1f);
    }

    [Fact]
    public void Player_in_a_boat_is_told_when_their_teammate_loses_the_connection()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.02));
        BoardBoat(park, anna, ben);
        // The interruption must outlast the wait for the message but end before the last check.
        // The waits add up to at least 12 + 15 = 27, which is more than 25, so Ben is connected
        // again when the test looks at both seats.
        ben.Connection!.Interrupt(25);
        park.Wait(12);
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben的网络断了，等TA回来……"));
        park.Run(15);
        Assert.True(anna.Self!.IsInBoat && ben.Self!.IsInBoat);

        // When the first player disconnects, the second one must still be able to sail home.
        anna.Connection!.Interrupt(25);
        park.Run(0.5);
        // Anna stays disconnected for 25, while only 0.5 + 8 = 8.5 pass until the check, so Ben's
        // client has to bring the boat home without any help from hers.
        ben.Do(() => GameService.Instance.BoatGotoBase(true));
        park.Wait(8);
        Assert.False(ben.Self.IsInBoat);
    }

    [Fact]
    public void Stopped_boat_is_in_the_same_place_for_everyone()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        BoardBoat(park, anna, ben);
        SteerForward(true);
        park.Run(3);
        // Interrupt the connection of the client that controls the boat, just before the boat stops.
        anna.Connection!.Interrupt(3);
        SteerForward(false);
        // The connection is back after 3, which leaves 5 for both clients to agree on where the
        // boat stopped.
        park.Run(8);
        Assert.InRange(Vector3.Distance(FindBoat(anna).Transform.Position, FindBoat(ben).Transform.Position), 0, 0.3f);

        // At the edge of the sea, the boat must stay still even if both players steer forward.
        anna.Do(() => (FindBoat(anna).Transform.Position, FindBoat(anna).Transform.Rotation) = (
            new Vector3(222, -14.6f, -72), Angle.YawToRotation(90)));
        SteerForward(true);
        park.Run(5);
        for (var frame = 0; frame < 30; frame++)
        {
            var before = FindBoat(ben).Transform.Position;
            park.Run();
            // Ben's view is compared from frame to frame, so this catches a boat that trembles
            // against the edge, which a comparison of the first and last positions could miss.
            Assert.InRange(Vector3.Distance(before, FindBoat(ben).Transform.Position), 0, 0.02f);
        }

        void SteerForward(bool isPressed)
        {
            foreach (var player in new[] { anna, ben }) player.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, isPressed));
        }
    }

    /// <summary>On a slow connection, a client may show another boat that has already left.</summary>
    [Fact]
    public void Boat_is_in_the_same_place_for_everyone_when_only_one_client_shows_an_obstacle()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        BoardBoat(park, anna, ben);
        // Only Ben's world gets the wall. His boat is put 7 units away, beyond a wall at 3 units,
        // so his client has to bring it back past an obstacle that Anna's client knows nothing
        // about.
        ben.Do(() =>
        {
            var place = FindBoat(ben).Transform.Position;
            var wall = new Engine.SceneObject("wall");
            wall.Transform.Position = place + new Vector3(3, 0, 0);
            wall.Add<BoxCollider>().Size = new Vector3(1, 10, 40);
            FindBoat(ben).Transform.Position = place + new Vector3(7, 0, 0);
        });
        park.Run(3);
        // The two views start 7 units apart, so a boat that stays stuck behind the wall fails
        // clearly.
        Assert.InRange(Vector3.Distance(FindBoat(anna).Transform.Position, FindBoat(ben).Transform.Position), 0, 0.5f);
    }

    [Fact]
    public void Boat_cannot_carry_away_a_player_on_the_pier()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        carl.Do(() => carl.Self!.ForceSetPosition(new Vector3(115.4f, -14.1f, -66.5f)));
        // Carl's position is read after a short pause, so any settling after the jump isn't
        // mistaken for a push by the boat.
        park.Run(0.5);
        var place = carl.Self!.Transform.Position;
        BoardBoat(park, anna, ben);
        for (var step = 0; step < 30; step++)
        {
            // Over 30 steps the boat goes from 5 units before Carl to 9.5 beyond him, while its
            // height rises from 2 below him to 0.9 above. At step 10 it is level with him along X
            // and 1 unit below him.
            var boatPlace = place + new Vector3(step * 0.5f - 5, step * 0.1f - 2, 0);
            // The positions are sent directly instead of moving the boat in Anna's world, so the
            // other clients are given places that steering might not reach.
            anna.Do(() => GameService.Instance.SyncBoatPosition(boatPlace, 0, 5));
            park.Run(0.1);
        }
        // The reported heights change by 2.9 units in total, yet Carl's client must keep the boat
        // at the height of the water.
        Assert.Equal(-14.6f, FindBoat(carl).Transform.Position.Y, 0.01f);
        Assert.InRange(Vector3.Distance(place, carl.Self.Transform.Position), 0, 0.1f);
    }

    [Fact]
    public void Boat_can_squeeze_past_moored_boats()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // This test needs boats 7 and 8 as the neighbours, so the crew can't use the default boat,
        // which is number 8.
        const int boat = 6;
        BoardBoat(park, anna, ben, boat);
        var (left, right) = (FindBoat(anna, 7).Transform, FindBoat(anna, 8).Transform);
        var between = (left.Position + right.Position) / 2;
        anna.Do(() =>
        {
            FindBoat(anna, boat).Transform.Position = between;
            // The boat starts at 30 degrees to its neighbour, so it can't simply slide out along
            // the gap but has to push its way past.
            FindBoat(anna, boat).Transform.Rotation = Angle.YawToRotation(left.Angles.Y - 30);
        });
        anna.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, true));
        ben.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, true));
        park.Run(4);
        Assert.True(Vector3.Distance(between, FindBoat(anna, boat).Transform.Position) > 5);
    }

    [Theory]
    [InlineData(1, 165, -148)]
    [InlineData(3, 165, -72)]
    [InlineData(8, 165, 4)]
    public void Boat_sails_home_without_going_through_other_boats(int id, float x, float z)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        BoardBoat(park, anna, ben, id);
        anna.Do(() => FindBoat(anna, id).Transform.Position = new Vector3(x, -14.6f, z));
        // The invited player asks for the trip, while the boat was placed by the client of the
        // player who invited them.
        ben.Do(() => GameService.Instance.BoatGotoBase(true));
        var deepest = 0f;
        // The handler runs after each frame, so it also catches a brief overlap in the middle of
        // the trip. Frames after Anna has left the boat count as 0, and so do negative values,
        // because the maximum starts at 0.
        park.FrameFinished += () => deepest = MathF.Max(deepest, anna.Self!.IsInBoat ? MeasureBowOverlap(anna, id) : 0);
        park.Wait(25);
        Assert.False(anna.Self!.IsInBoat || ben.Self!.IsInBoat);
        Assert.InRange(deepest, 0, 0.3f);
    }

    /// <summary>Returns how far the bow of a boat overlaps another boat, in units.</summary>
    private static float MeasureBowOverlap(ParkPlayer player, int boatId)
    {
        var own = FindBoat(player, boatId).Transform;
        // The bow is a single point 2.4 units ahead of the centre, the same half length that is
        // used for the other boats below.
        var bow = own.Position + own.Forward * 2.4f;
        // Max throws on an empty sequence, so the world must contain at least one boat besides
        // this one.
        return player.World.FindAll<Boat>().Where(boat => boat.ID != boatId).Max(other =>
        {
            var place = other.Transform.ToLocal(bow);
            // The other boat is treated as a rectangle with half width 1.15 and half length 2.4,
            // and height is ignored. The result is the distance to the nearest edge, negative
            // outside. A bow at X 0.9 and Z 2.0 gives min(0.25, 0.4) = 0.25, while X 3 and Z 0
            // gives -1.85.
            return MathF.Min(1.15f - MathF.Abs(place.X), 2.4f - MathF.Abs(place.Z));
        });
    }

    [Fact]
    public void Trip_home_begins_when_the_players_teammate_stops_steering()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        BoardBoat(park, anna, ben);
        anna.Do(() => FindBoat(anna).Transform.Position = new Vector3(165, -14.6f, -72));
        // The key is put straight into the held keys, so it stays down across several calls to Run
        // until it is removed. Ben is therefore still steering when Anna asks for the trip.
        ben.World.Input.Frame.HeldKeys.Add(Key.W);
        park.Run(1);
        anna.Do(() => GameService.Instance.BoatGotoBase(true));
        park.Run(0.5);
        ben.World.Input.Frame.HeldKeys.Remove(Key.W);
        park.Wait(25);
        Assert.False(anna.Self!.IsInBoat || ben.Self!.IsInBoat);
    }

    [Fact]
    public void Boat_stays_at_sea_when_the_player_cancels_the_trip_home()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        BoardBoat(park, anna, ben);
        InterruptTripHome(park, anna);
        anna.Press("quit");
        // The answer means "stay", so it must end the trip that steering has only interrupted.
        anna.AnswerQuestion("留下");
        for (var i = 0; i < 10; i++)
        {
            // The state is sampled ten times over 5 seconds, because a trip that was merely paused
            // could start again a little later.
            park.Run(0.5);
            Assert.False(
                anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.boatController!.CurrentInGotoBase));
        }
    }

    [Fact]
    public void Trip_home_continues_when_the_player_stops_steering()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        BoardBoat(park, anna, ben);
        InterruptTripHome(park, anna);
        // Nobody steers during this time, so the interrupted trip can start again before the next
        // press of the button.
        park.Run(4);
        anna.Press("quit");
        // While the boat is already on its way home, the button must not ask the question again.
        Assert.Null(anna.Window);
        // Frames are run one by one so that the loop ends in the very frame in which Anna leaves
        // the boat. The limit of 1800 frames makes a failed trip end in the assertion below
        // instead of running forever.
        for (var i = 0; i < 1800 && anna.Self!.IsInBoat; i++) park.Run();
        Assert.False(anna.Self!.IsInBoat);
        // The pointer is still where the button was pressed, so the same spot can be pressed again
        // ashore, where it belongs to a different screen.
        var quit = anna.World.Input.Frame.PointerPosition;
        anna.Hand.Press(quit);
        park.Run(1);
        // A press right after landing was probably meant for the boat, so it must open no message
        // box. One second later, the same press must work.
        Assert.Null(anna.World.FindFirst<UIMsgBox>());
        anna.Hand.Press(quit);
        park.RunUntil(() => anna.World.FindFirst<UIMsgBox>() is not null);
    }

    [Fact]
    public void Click_on_a_boat_offers_a_trip_only_to_players_ashore()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(115.4f, -14.1f, -66.5f)));
        ClickBoat(OtherBoatId);
        Assert.IsType<UIMatchGame>(anna.Window);
        anna.Hand.Press(Key.Escape);
        BoardBoat(park, anna, ben);
        ClickBoat(OtherBoatId);
        Assert.Null(anna.Window);

        void ClickBoat(int id)
        {
            // The aim is 1 unit above the boat's origin, so the click goes to its body rather than
            // to the waterline.
            var place = FindBoat(anna, id).Transform.Position + Vector3.UnitY;
            // Turn the camera so that the player's own head doesn't cover the boat.
            var way = Vector3.Transform(place - anna.Self!.Transform.Position, Angle.YawToRotation(20));
            anna.Do(() => CameraController.Instance!.LookForward(way, 20));
            // The camera needs time to finish its turn, because the screen position below is only
            // right for the view at the moment of the click.
            park.Run(1);
            var seen = anna.World.Visuals.MainCamera!.ToScreen(place);
            anna.Hand.Press(new System.Numerics.Vector2(seen.X, seen.Y));
            park.Run(0.5);
        }
    }

    [Fact]
    public void Player_cannot_invite_a_friend_to_an_occupied_boat()
    {
        using var park = new TestPark();
        var (anna, ben, carl, dora) = (park.Join("anna"), park.Join("ben"), park.Join("carl"), park.Join("dora"));
        // Two other players take the boat before Dora accepts Carl's invitation.
        InviteToBoat(carl, dora.Uid);
        park.RunUntil(() => dora.Window is ParkFacilityInviteeController);
        // Carl opens his booking window while the boat is still free. Anna and Ben then take it,
        // which leaves both his window and Dora's invitation out of date.
        ClickBoat(carl);
        BoardBoat(park, anna, ben);
        dora.Press("加入");
        park.Run(0.5);
        Assert.Contains("该设施已被其他玩家使用", GetMessages(dora));
        park.Run(3);
        // Carl's window is still open, so he can try to invite again, but this must not reach
        // Dora.
        carl.Press("邀请好友");
        park.Run(0.5);
        carl.Press("确定");
        park.Run(0.5);
        Assert.Null(dora.Window);
        // The booking window must close by itself, so that the player can choose another boat.
        park.RunUntil(() => carl.Window is null);
        // The old messages have to disappear first, because the last check expects exactly one
        // message and an earlier one would be counted too.
        park.RunUntil(() => !GetMessages(carl).Any());
        // A player who clicks an occupied boat must be told at once, before they choose whom to invite.
        ClickBoat(carl);
        Assert.Null(carl.Window);
        Assert.Equal(["该设施已被其他玩家使用"], GetMessages(carl));

        // This asks the boat controller directly instead of pressing on the screen, so it works
        // wherever the camera looks.
        void ClickBoat(ParkPlayer player) =>
            player.Do(() =>
                SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.boatController.QueryPlayDoubleBoat(FindBoat(player)));

        static IEnumerable<string> GetMessages(ParkPlayer player) => player.World.FindAll<HintText>().Select(hint => hint.m_Text!.Value);
    }

    [Fact]
    public void Players_who_invite_each_other_at_the_pier_share_a_boat()
    {
        using var park = new TestPark();
        var both = new[] { park.Join("anna", 0.2, 0.02), park.Join("ben", 0.2, 0.05) };
        Social.Partners.WaitUntilTalking(park, both[0], both[1]);
        foreach (var player in both)
            player.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.boatController.QueryPlayDoubleBoat(
                FindBoat(player)));
        park.Run(3);
        foreach (var player in both) player.Press("邀请好友");
        park.RunUntil(() => both.All(player => player.Window is UIFriendListController));
        foreach (var player in both) player.Do(((UIFriendListController)player.Window!).OnClickEnsure);
        // Both invitations must have arrived before either player answers, or this would be an
        // ordinary invitation instead of two that cross.
        park.RunUntil(() => both.All(player => player.Window is ParkFacilityInviteeController));
        // Only one player accepts. The other one's invitation is never answered and must close by
        // itself, which the last line checks.
        both[0].Press("加入");
        park.RunUntil(
            () => both.All(player => player.Do(() => ParkDataManager.Instance.GetPlayerFacility(player.Uid)) == FacilityType.Tboat));
        park.Run(1);
        Assert.All(both, player => Assert.Null(player.Window));
    }

    [Fact]
    public void Resident_helps_the_player_to_steer_while_other_residents_set_out_as_opponents()
    {
        using var park = new TestPark(residents: 6);
        var anna = park.Join("anna");
        // Anna is the only player who has joined, so whoever comes first among the others in her
        // world is a resident.
        BoardBoat(park, anna, anna.Do(() => GameManager.Instance.OtherPlayers.Keys.First()));
        // The resident runs the second engine so that the boat goes where the player steers.
        Steer(Opcode.Forward, true);
        park.Run(2);
        // The moored boat faces 120 degrees, and it keeps this heading only if the resident's
        // engine runs along with Anna's.
        Assert.InRange(Angle.GetShortestTurn(120, FindBoat(anna).Transform.Angles.Y), -1, 1);
        Steer(Opcode.Left, true);
        park.Run(1);
        Steer(Opcode.Left, false);
        park.Run(0.2);
        var heading = FindBoat(anna).Transform.Angles.Y;
        // A turn to the left is negative: from 120 to 80 degrees, for example, is -40.
        Assert.InRange(Angle.GetShortestTurn(120, heading), -50, -30);
        park.Run(1);
        Assert.InRange(Angle.GetShortestTurn(heading, FindBoat(anna).Transform.Angles.Y), -1, 1);
        Assert.True(FindBoat(anna).CurrentSpeed > 4);
        // The residents' boats must not sail through moored boats.
        var deepest = 0f;
        // Only boats of other crews that are under way are measured. DefaultIfEmpty supplies 0
        // until the first one sets out, because Max would throw on an empty sequence.
        park.FrameFinished += () => deepest = MathF.Max(
            deepest, anna.World.FindAll<Boat>().Where(boat => boat is { IsBoating: true, IsSelfBoat: false })
                .Select(boat => MeasureBowOverlap(anna, boat.ID)).DefaultIfEmpty().Max());
        park.Run(30);
        Assert.InRange(deepest, 0, 0.3f);
        // Anna's own boat is among the three, so exactly two boats of other residents must be at
        // sea.
        Assert.True(anna.Do(() => anna.World.FindAll<Boat>().Count(boat => boat.IsBoating)) == 3);
        Assert.NotEmpty(anna.Do(() => anna.World.FindAll<PickableProp>()));
        Assert.Equal(3, anna.Do(() => anna.World.FindAll<TargetShip>()).Count);

        anna.Do(() => GameService.Instance.OnSendCSFacilityExit(FacilityType.Tboat, BoatId));
        // Once Anna has left, no player is at sea, and the residents' boats must stop as well.
        park.RunUntil(() => !anna.Do(() => anna.World.FindAll<Boat>()).Exists(boat => boat.IsBoating));
        // After the battle, residents must be available again, unless they are already on another ride.
        Assert.DoesNotContain(
            FindPlayersAndResidents(park).OfType<Server.Resident>(),
            resident => resident.IsOccupied && park.Server.Get<Server.Facilities>().FindRide(resident.Scene!, resident) is null);

        void Steer(Opcode button, bool isPressed) => anna.Do(() => GameService.Instance.UploadBoatOperator(button, isPressed));
    }

    [Fact]
    public void Residents_do_not_take_boats_close_to_a_player_on_the_pier()
    {
        using var park = new TestPark(residents: 8);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(125, -14.1f, -64)));
        // Ben is also among the other players in Anna's world, so he has to be excluded to be sure
        // of inviting a resident.
        BoardBoat(park, anna, anna.Do(() => GameManager.Instance.OtherPlayers.Keys.First(uid => uid != ben.Uid)));
        park.Run(25);
        // This proves that residents did set out. Without it, the two checks below would also pass
        // if no resident had taken a boat at all.
        Assert.Contains(ben.Do(() => ben.World.FindAll<Boat>()), boat => boat.IsBoating && boat.ID != BoatId);
        // These two boats are moored close to Ben, so residents must not take them.
        Assert.False(FindBoat(ben, OtherBoatId).IsBoating);
        Assert.False(FindBoat(ben, 6).IsBoating);
    }

    [Fact]
    public void Residents_attack_a_waiting_boat_without_pushing_it_away()
    {
        const int Moored = 6;
        using var park = new TestPark(residents: 8);
        var anna = park.Join("anna");
        // The invitation is sent directly because the BoardBoat overload for residents offers only
        // the default boat.
        InviteToBoat(anna, anna.Do(() => GameManager.Instance.OtherPlayers.Keys.First()), Moored);
        park.RunUntil(() => anna.Self!.IsInBoat);
        anna.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, true));
        park.Run(2);
        anna.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, false));
        // The boat needs time to come to rest, or its own drift would later look like a push by
        // the attackers.
        park.Run(4);
        var place = FindBoat(anna, Moored).Transform.Position;
        // Residents don't attack at first, because players need time to learn to steer.
        park.Run(30);
        Assert.Equal(5, FindBoat(anna, Moored).boatData.Hp);
        park.Run(40);
        // At least one hit must have landed, but the boat must not have sunk, because its position
        // is compared next.
        Assert.InRange(FindBoat(anna, Moored).boatData.Hp, 1, 4);
        Assert.InRange(Vector3.Distance(place, FindBoat(anna, Moored).Transform.Position), 0, 6);
    }

    [Fact]
    public void Residents_boats_keep_away_from_the_players_boat_between_shots()
    {
        // The fixed seed is meant to give the residents the same choices in each run, since the
        // result depends on how they happen to sail.
        using var park = new TestPark(residents: 8, seed: 2);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        BoardBoat(park, anna, ben);
        // The boat is moved away from the pier, because residents don't attack a boat that lies
        // there.
        anna.Do(() => FindBoat(anna).Transform.Position = new Vector3(150, -14.6f, -70));
        var (checks, closeBoats) = (0, 0);
        for (; checks < 240 && FindBoat(anna).boatData.Hp > 0; checks++)
        {
            park.Wait(0.5);
            // Distances above 0 leave out the player's own boat. Two boats close by in the same
            // check add 2, so this counts boats and not moments.
            closeBoats += anna.World.FindAll<Boat>().Count(
                boat => boat.IsBoating && Vector3.Distance(boat.Transform.Position, FindBoat(anna).Transform.Position) is > 0 and < 9);
        }
        // After all 240 checks, which cover 120 seconds, at most 120 sightings are allowed. If the
        // boat sinks earlier, the limit shrinks with the number of checks.
        Assert.InRange(closeBoats, 0, checks / 2);
    }

    [Fact]
    public void Residents_do_not_attack_a_boat_at_the_pier()
    {
        using var park = new TestPark(residents: 8);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        BoardBoat(park, anna, ben);
        // This is about as long as the test with the waiting boat takes to see hits, 2 + 4 + 30 +
        // 40 = 76, so an attack would have had time to begin.
        park.Run(75);
        Assert.Equal(5, FindBoat(anna).boatData.Hp);
    }

    [Fact]
    public void Boat_that_has_just_set_out_is_not_hit_by_shots_at_the_boat_beside_it()
    {
        const int Behind = 1;
        using var park = new TestPark(residents: 8);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        BoardBoat(park, anna, FindAvailableResident());
        anna.Do(() => FindBoat(anna).Transform.Position = new Vector3(150, -14.6f, -70));
        // The residents leave a new crew alone at first. This wait lets that time pass for Anna's
        // boat, while the second boat sets out only afterwards.
        park.Run(42);
        InviteToBoat(ben, FindAvailableResident(), Behind);
        park.RunUntil(() => ben.Self!.IsInBoat);
        // Ben's boat is put about 2.8 units from Anna's, close enough for shots at her boat to
        // threaten his.
        ben.Do(() => FindBoat(ben, Behind).Transform.Position = FindBoat(ben).Transform.Position + new Vector3(2, 0, 2));
        for (var waited = 0; waited < 40 && FindBoat(anna).boatData.Hp == 5; waited++) park.Run(1);
        // A shot must really have hit Anna's boat, or the undamaged boat beside it would prove
        // nothing.
        Assert.InRange(FindBoat(anna).boatData.Hp, 0, 4);
        Assert.Equal(5, FindBoat(anna, Behind).boatData.Hp);

        // The server is asked who is free, because some residents are already in boats by the time
        // of the second invitation.
        long FindAvailableResident() => FindPlayersAndResidents(park).OfType<Server.Resident>().First(resident => !resident.IsOccupied).Uid;
    }

    [Fact]
    public void Returning_crew_does_not_overlap_a_player_who_waits_at_the_mooring()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        BoardBoat(park, anna, ben);
        // Carl stands on the very spot that Anna's client uses for boarding, so the returning crew
        // has to be placed around him.
        carl.Do(() => carl.Self!.ForceSetPosition(anna.Self!.TakeBoatPos));
        park.Run(1);
        anna.Do(() => GameService.Instance.BoatGotoBase(true));
        park.RunUntil(() => !anna.Self!.IsInBoat);
        ParkPlayer[] players = [anna, ben, carl];
        foreach (var (first, second) in new[] { (0, 1), (0, 2), (1, 2) })
            Assert.True(Vector3.Distance(players[first].Self!.Transform.Position, players[second].Self!.Transform.Position) > 0.8f);
    }

    [Fact]
    public void Boat_sinks_after_five_hits_and_its_crew_returns_to_the_pier()
    {
        using var park = new TestPark();
        var (anna, ben, carl, dora) = (park.Join("anna"), park.Join("ben"), park.Join("carl"), park.Join("dora"));
        BoardBoat(park, anna, ben);
        BoardBoat(park, carl, dora, OtherBoatId);
        var target = FindBoat(anna, OtherBoatId);
        for (var hits = 1; hits <= 5; hits++)
        {
            PickUpWeapon(park, anna);
            // Dora's client is asked about Anna's boat, so this checks that the weapon is also
            // visible to the opponents.
            Assert.Equal(BoatDef.Types.EWeapon.Cannon, Assert.Single(FindBoat(dora).Weapons, weapon => weapon.Object.IsActive).WeaponType);
            FireAtBoat(park, anna, OtherBoatId);
            // One balloon disappears with each hit, so after the second hit 5 - 2 = 3 must be left
            // in Dora's view.
            park.RunUntil(() => FindBoat(dora, OtherBoatId).HpObjs.Count(balloon => balloon.IsActive) == 5 - hits);
            park.Run(0.5);
        }
        Assert.True(FindBoat(ben, OtherBoatId).IsDeath);
        // The camera is turned away on purpose, so that the check of its direction on the pier
        // can't pass just because it was never moved.
        carl.Do(() => CameraController.Instance!.ForceSetCameraRot(System.Numerics.Quaternion.Identity));
        park.Run(3);
        Assert.False(carl.Self!.IsInBoat || dora.Self!.IsInBoat || FindBoat(ben, OtherBoatId).IsBoating);
        // Back on the pier, the camera must face the same way as the moored boats.
        Assert.Equal(target.Transform.Angles.Y, carl.World.Visuals.MainCamera!.Transform.Angles.Y, 1f);
        Assert.Contains("击沉", carl.Do(() => Assert.Single(carl.World.FindAll<UIMsgSecondaryConfirm>()).m_InfoTxt!.Value));
        Assert.Equal(
            1, anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.boatController.BoatRanks[0].KillNums));
        foreach (var player in new[] { anna, ben })
        {
            // The player's own row is recognised by its colour, and Single makes sure that exactly
            // one row is marked this way.
            var own = Assert.Single(player.World.FindAll<BoatRankItem>(), row => row.BgImg!.Color == row.SelfColor);
            Assert.Equal("1", own.KillCountText!.Value);
        }
    }

    [Fact]
    public void Shot_hits_the_boat_when_the_player_clicks_its_crew()
    {
        using var park = new TestPark();
        var (anna, ben, carl, dora) = (park.Join("anna"), park.Join("ben"), park.Join("carl"), park.Join("dora"));
        BoardBoat(park, anna, ben);
        BoardBoat(park, carl, dora, OtherBoatId);
        PickUpWeapon(park, anna);
        var place = new Vector3(170, -14.6f, -100);
        carl.Do(() => FindBoat(carl, OtherBoatId).Transform.Position = place + new Vector3(12, 0, 0));
        // Each boat is moved by the client of its own crew. They end up 12 units apart along X,
        // the direction in which the camera is then turned.
        anna.Do(() => FindBoat(anna).Transform.Position = place);
        anna.Do(() => CameraController.Instance!.SetCameraBoatingView(Vector3.UnitX));
        park.Run(2);
        anna.Hand.Press(Key.Space);
        // The point is 1.9 units above the boat's origin, where the crew sits, so the click must
        // count as a hit on the boat although it isn't aimed at the hull.
        var face = anna.World.Visuals.MainCamera!.ToScreen(FindBoat(anna, OtherBoatId).Transform.Position + new Vector3(0, 1.9f, 0));
        anna.Hand.Press(new System.Numerics.Vector2(face.X, face.Y));
        park.RunUntil(() => FindBoat(dora, OtherBoatId).HpObjs.Count(balloon => balloon.IsActive) == 4);
    }

    [Fact]
    public void Residents_whose_boat_was_sunk_set_out_again_in_an_undamaged_boat()
    {
        using var park = new TestPark(residents: 4);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        BoardBoat(park, anna, ben, OtherBoatId);
        // The players have taken boat 5, so this waits until residents set out in boat 8, which
        // becomes the target.
        park.RunUntil(() => FindBoat(anna).IsBoating);
        // It can take many shots to sink a boat, because the residents may repair it or have a shield.
        for (var shots = 0; shots < 15 && !FindBoat(ben).IsDeath; shots++)
        {
            PickUpWeapon(park, anna, boatId: OtherBoatId);
            FireAtBoat(park, anna, BoatId, ownBoatId: OtherBoatId);
            // Anna's client reports the hit itself, so the round counts as a hit on this boat
            // wherever the cannonball comes down.
            anna.Do(() => GameService.Instance.UploadBoatAttackResult([BoatId], [], FindBoat(anna).boatData.Pos));
            park.Run(0.5);
        }
        Assert.True(FindBoat(ben).IsDeath);
        park.Run(15);
        // The same boat must be in use again and no longer count as sunk, which is looked up in
        // the world of Ben, who didn't fire.
        Assert.True(FindBoat(ben) is { IsBoating: true, IsDeath: false });
    }

    [Fact]
    public void First_cannonball_still_hits_when_a_second_one_is_fired()
    {
        using var park = new TestPark();
        var (anna, ben, carl, dora) = (park.Join("anna"), park.Join("ben"), park.Join("carl"), park.Join("dora"));
        BoardBoat(park, anna, ben);
        BoardBoat(park, carl, dora, OtherBoatId);
        // Two cannons must be afloat before the first shot, or the search for the second could
        // take so long that the first ball has already landed.
        for (var waited = 0; waited < 90 && anna.World.FindAll<PickableProp>().Count(prop => prop.Id == CannonItem) < 2; waited++)
            park.Run(1);
        for (var shots = 0; shots < 2; shots++)
        {
            PickUpWeapon(park, anna);
            FireAtBoat(park, anna, OtherBoatId);
        }
        park.Run(2);
        Assert.Equal(3, FindBoat(dora, OtherBoatId).HpObjs.Count(balloon => balloon.IsActive));
    }

    [Fact]
    public void Flamethrower_hits_the_boat_ahead()
    {
        using var park = new TestPark();
        var (anna, ben, carl, dora) = (park.Join("anna"), park.Join("ben"), park.Join("carl"), park.Join("dora"));
        BoardBoat(park, anna, ben);
        BoardBoat(park, carl, dora, OtherBoatId);
        PickUpWeapon(park, anna, FlamethrowerItem, BoatDef.Types.EWeapon.Thrower);
        anna.Do(() =>
        {
            var (own, other) = (FindBoat(anna), FindBoat(anna, OtherBoatId));
            // The boat is placed 7 units behind the target, measured along its own heading, so the
            // target lies straight ahead without any turn.
            own.Transform.Position = other.Transform.Position - own.Transform.Forward * 7;
        });
        park.Run(0.5);
        anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!
            .boatController.RequestAttack(new Vector3(1280, 300, 0)));
        park.Run(2);
        Assert.Equal(4, FindBoat(dora, OtherBoatId).HpObjs.Count(balloon => balloon.IsActive));
    }

    /// <summary>Sails to a floating weapon and picks it up, or tries again if another boat is faster.</summary>
    private static void PickUpWeapon(
        TestPark park, ParkPlayer player, int itemType = CannonItem, BoatDef.Types.EWeapon weapon = BoatDef.Types.EWeapon.Cannon,
        int boatId = BoatId)
    {
        var boat = FindBoat(player, boatId);
        // The first round always runs, even if the boat already has this weapon, so that repeated
        // calls really visit an item. Up to four more rounds follow while the weapon is still
        // missing.
        for (var tries = 0; tries == 0 || (tries < 5 && boat.boatData.weapon != weapon); tries++)
        {
            for (var waited = 0; waited < 90 && FindItem() is null; waited++) park.Run(1);
            // The boat first stops 5 units away and then moves onto the item, so it arrives from
            // outside. The item is looked up again for each step.
            foreach (var distance in new[] { 5, 0 })
            {
                player.Do(() => boat.Transform.Position = FindItem()!.Transform.Position + new Vector3(distance, 0, 0));
                park.Run(0.3);
            }
            // The weapon appears only after a reply, so this waits for up to 10 times 0.1 seconds
            // and stops as soon as the boat has it.
            for (var waited = 0; waited < 10 && boat.boatData.weapon != weapon; waited++) park.Run(0.1);
        }
        Assert.Equal(weapon, boat.boatData.weapon);
        park.Run(0.2);

        PickableProp? FindItem() => player.Do(() => player.World.FindAll<PickableProp>().FirstOrDefault(prop => prop.Id == itemType));
    }

    /// <summary>Sails near another boat, and fires at it.</summary>
    private static void FireAtBoat(TestPark park, ParkPlayer player, int targetId, int ownBoatId = BoatId)
    {
        var (boat, target) = (FindBoat(player, ownBoatId), FindBoat(player, targetId));
        player.Do(() => boat.Transform.Position = target.Transform.Position + new Vector3(8, 0, 0));
        // The new position has to reach the server and the other clients before the shot is fired
        // from it.
        park.Run(0.2);
        player.Do(() => GameService.Instance.BoatAttack(target.Transform.Position, 0));
    }

    /// <summary>
    /// Residents are found through the scenes of the connected players. Someone who shares a scene
    /// with two players is returned twice, so the result is good for searching but not for
    /// counting.
    /// </summary>
    private static IEnumerable<Server.Player> FindPlayersAndResidents(TestPark park) =>
        park.Server.Players.SelectMany(player => player.Scene?.Players ?? []);

    /// <summary>
    /// The search runs inside Do, in the world of the given player, and throws if that world has no
    /// boat with this id.
    /// </summary>
    private static Boat FindBoat(ParkPlayer player, int id = BoatId) =>
        player.Do(() => player.World.FindAll<Boat>().First(boat => boat.ID == id));

    /// <summary>
    /// The first player sends the invitation and the second accepts it by a direct message, without
    /// using the window. The pause before the reply lets the invitation arrive, and the method
    /// returns only when both clients show their player aboard.
    /// </summary>
    private static void BoardBoat(TestPark park, ParkPlayer inviter, ParkPlayer invitee, int boatId = BoatId)
    {
        InviteToBoat(inviter, invitee.Uid, boatId);
        park.Run(0.3);
        invitee.Do(() => GameService.Instance.OnSendCSFacilityReply(FacilityType.Tboat, boatId, inviter.Uid, true));
        park.RunUntil(() => invitee.Self!.IsInBoat && inviter.Self!.IsInBoat);
        park.Run(0.2);
    }

    /// <summary>Sends the player's boat home from far out at sea, and interrupts the trip by steering.</summary>
    private static void InterruptTripHome(TestPark park, ParkPlayer player)
    {
        player.Do(() => FindBoat(player).Transform.Position = new Vector3(165, -14.6f, -72));
        player.Press("quit");
        player.AnswerQuestion("返航");
        // The trip must be under way before the key is pressed, or there would be nothing to
        // interrupt.
        park.Run(2);
        player.Hand.Press(Key.W, seconds: 0.3);
    }

    /// <summary>
    /// A resident accepts without a reply from the test, so it is enough to wait until the player
    /// sits in the boat.
    /// </summary>
    private static void BoardBoat(TestPark park, ParkPlayer inviter, long residentUid)
    {
        InviteToBoat(inviter, residentUid);
        park.RunUntil(() => inviter.Self!.IsInBoat);
    }

    /// <summary>
    /// This only sends the request. Nobody is aboard when it returns, so callers have to let time
    /// pass before they rely on the boat.
    /// </summary>
    private static void InviteToBoat(ParkPlayer inviter, long inviteeUid, int boatId = BoatId) =>
        inviter.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tboat, boatId, default, inviteeUid, 0));
}
