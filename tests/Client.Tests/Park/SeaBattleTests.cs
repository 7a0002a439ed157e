using DefProto;
using Opcode = DefProto.CSBoatOperate.Types.EOpCode;

namespace Client.Tests.Park;

public sealed class SeaBattleTests
{
    private const int BoatId = 8;
    private const int OtherBoatId = 5;
    private const int CannonCrate = 7;
    private const int ThrowerCrate = 5;

    [Fact]
    public void Two_steer_a_boat_together_and_everybody_sees_it_where_it_is()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        Board(park, anna, ben);
        var mooring = Boat(anna).Transform.Position;
        Assert.Same(Boat(carl), carl.See(anna)!.OwnerBoat);

        // With both engines on, the boat goes straight ahead.
        foreach (var player in new[] { anna, ben }) player.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, true));
        park.Run(0.2);
        var heading = Boat(anna).Transform.Angles.Y;
        park.Run(3);
        var way = Boat(anna).Transform.Position - mooring;
        Assert.InRange(way.Length(), 8, 25);
        Assert.InRange(Angle.Difference(heading, Boat(anna).Transform.Angles.Y), -1, 1);
        // A moment later, the other clients must show the boat in this place too.
        var place = Boat(anna).Transform.Position;
        List<ParkPlayer> waiting = [ben, carl];
        park.RunUntil(() =>
        {
            waiting.RemoveAll(witness => Vector3.Distance(place, Boat(witness).Transform.Position) < 2);
            return waiting.Count == 0;
        });
        // The camera must move in every frame. Otherwise, the picture stutters.
        var view = anna.World.Visuals.Main!.Object.Transform;
        for (var frame = 0; frame < 12; frame++)
        {
            var before = view.Position;
            park.Run();
            Assert.True(Vector3.Distance(before, view.Position) > 0.01f);
        }

        // Turn off Ben's engine. Anna's is the left one, so the boat turns right.
        ben.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, false));
        park.Run(0.2);
        heading = Boat(anna).Transform.Angles.Y;
        park.Run(1);
        Assert.InRange(Angle.Difference(heading, Boat(anna).Transform.Angles.Y), 30, 50);

        ben.Do(() => GameService.Instance.TearDown());
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben离开了"));
        park.Run(0.5);
        Assert.False(anna.Self!.IsInBoat || anna.Self.IsFrozen || Boat(carl).IsBoating);
        Assert.Equal(mooring, Boat(carl).Transform.Position);
        // The next crew must find the boat at its mooring.
        Board(park, carl, anna);
        foreach (var witness in new[] { anna, carl })
            Assert.InRange(Vector3.Distance(mooring, Boat(witness).Transform.Position), 0, 0.1f);
    }

    [Fact]
    public void Whose_mate_loses_the_line_reads_why_nobody_steers()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.02));
        Board(park, anna, ben);
        ben.Road!.Cut(25);
        park.Wait(12);
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben的网络断了，等TA回来……"));
        park.Run(15);
        Assert.True(anna.Self!.IsInBoat && ben.Self!.IsInBoat);

        // Disconnect the player whose client moves the boat. The other player must still be able to sail home.
        anna.Road!.Cut(25);
        park.Run(0.5);
        ben.Do(() => GameService.Instance.BoatGotoBase(true));
        park.Wait(8);
        Assert.False(ben.Self.IsInBoat);
    }

    [Fact]
    public void A_boat_that_stands_still_stands_in_the_same_place_for_everybody()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Board(park, anna, ben);
        Press(true);
        park.Run(3);
        // The boat comes to a stop while the client that moves it is disconnected.
        anna.Road!.Cut(3);
        Press(false);
        park.Run(8);
        Assert.InRange(Vector3.Distance(Boat(anna).Transform.Position, Boat(ben).Transform.Position), 0, 0.3f);

        // Both players keep steering forward at the edge of the sea, where the boat can't go on.
        anna.Do(() => (Boat(anna).Transform.Position, Boat(anna).Transform.Rotation) = (new Vector3(222, -14.6f, -72), Angle.Yaw(90)));
        Press(true);
        park.Run(5);
        for (var frame = 0; frame < 30; frame++)
        {
            var before = Boat(ben).Transform.Position;
            park.Run();
            Assert.InRange(Vector3.Distance(before, Boat(ben).Transform.Position), 0, 0.02f);
        }

        void Press(bool isPressed)
        {
            foreach (var player in new[] { anna, ben }) player.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, isPressed));
        }
    }

    /// <summary>
    /// On one client, the boat meets an obstacle that is no longer there on the others, such as another boat that has sailed on.
    /// </summary>
    [Fact]
    public void A_boat_does_not_stay_behind_what_it_has_passed()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Board(park, anna, ben);
        ben.Do(() =>
        {
            var place = Boat(ben).Transform.Position;
            var wall = new Engine.SceneObject("wall");
            wall.Transform.Position = place + new Vector3(3, 0, 0);
            wall.Add<BoxCollider>().Size = new Vector3(1, 10, 40);
            Boat(ben).Transform.Position = place + new Vector3(7, 0, 0);
        });
        park.Run(3);
        Assert.InRange(Vector3.Distance(Boat(anna).Transform.Position, Boat(ben).Transform.Position), 0, 0.5f);
    }

    [Fact]
    public void Who_scrapes_along_moored_boats_gets_past_them()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        const int boat = 6;
        Board(park, anna, ben, boat);
        var (left, right) = (Boat(anna, 7).Transform, Boat(anna, 8).Transform);
        var between = (left.Position + right.Position) / 2;
        anna.Do(() =>
        {
            Boat(anna, boat).Transform.Position = between;
            Boat(anna, boat).Transform.Rotation = Angle.Yaw(left.Angles.Y - 30);
        });
        anna.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, true));
        ben.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, true));
        park.Run(4);
        Assert.True(Vector3.Distance(between, Boat(anna, boat).Transform.Position) > 5);
    }

    [Theory]
    [InlineData(1, 165, -148)]
    [InlineData(3, 165, -72)]
    [InlineData(8, 165, 4)]
    public void Who_wants_to_go_home_gets_there_past_the_pier_and_other_boats(int id, float x, float z)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Board(park, anna, ben, id);
        anna.Do(() => Boat(anna, id).Transform.Position = new Vector3(x, -14.6f, z));
        ben.Do(() => GameService.Instance.BoatGotoBase(true));
        var deepest = 0f;
        park.Lived += () => deepest = MathF.Max(deepest, anna.Self!.IsInBoat ? MeasureBowIn(anna, id) : 0);
        park.Wait(25);
        Assert.False(anna.Self!.IsInBoat || ben.Self!.IsInBoat);
        Assert.InRange(deepest, 0, 0.3f);
    }

    /// <summary>Returns how deep the bow of a boat is inside another boat, in units.</summary>
    private static float MeasureBowIn(ParkPlayer player, int id)
    {
        var own = Boat(player, id).Transform;
        var bow = own.Position + own.Forward * 2.4f;
        return player.World.FindAll<Boat>().Where(boat => boat.ID != id).Max(other =>
        {
            var place = other.Transform.ToLocal(bow);
            return MathF.Min(1.15f - MathF.Abs(place.X), 2.4f - MathF.Abs(place.Z));
        });
    }

    [Fact]
    public void Who_still_steered_and_lets_go_sails_home_with_the_mate()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Board(park, anna, ben);
        anna.Do(() => Boat(anna).Transform.Position = new Vector3(165, -14.6f, -72));
        ben.World.Input.Frame.Keys.Add(Key.W);
        park.Run(1);
        anna.Do(() => GameService.Instance.BoatGotoBase(true));
        park.Run(0.5);
        ben.World.Input.Frame.Keys.Remove(Key.W);
        park.Wait(25);
        Assert.False(anna.Self!.IsInBoat || ben.Self!.IsInBoat);
    }

    [Fact]
    public void Boat_stays_at_sea_when_the_player_thinks_better_of_going_home()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Board(park, anna, ben);
        GoHomeAndTouchAKey(park, anna);
        anna.Press("quit");
        anna.Answer("留下");
        for (var i = 0; i < 10; i++)
        {
            park.Run(0.5);
            Assert.False(
                anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.boatController!.CurrentInGotoBase));
        }
    }

    [Fact]
    public void Who_touches_a_key_on_the_way_home_gets_there_and_is_not_led_out_of_the_park_by_a_late_click()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Board(park, anna, ben);
        GoHomeAndTouchAKey(park, anna);
        park.Run(4);
        anna.Press("quit");
        Assert.Null(anna.Window);
        for (var i = 0; i < 1800 && anna.Self!.IsInBoat; i++) park.Run();
        Assert.False(anna.Self!.IsInBoat);
        var quit = anna.World.Input.Frame.Pointer;
        anna.Hand.Press(quit);
        park.Run(1);
        Assert.Null(anna.World.FindFirst<UIMsgBox>());
        anna.Hand.Press(quit);
        park.RunUntil(() => anna.World.FindFirst<UIMsgBox>() is not null);
    }

    [Fact]
    public void A_click_on_a_boat_asks_who_comes_along_but_not_at_sea()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(115.4f, -14.1f, -66.5f)));
        Click(OtherBoatId);
        Assert.IsType<UIMatchGame>(anna.Window);
        anna.Hand.Press(Key.Escape);
        Board(park, anna, ben);
        Click(OtherBoatId);
        Assert.Null(anna.Window);

        void Click(int id)
        {
            var place = Boat(anna, id).Transform.Position + Vector3.UnitY;
            // Turn the camera so that the player's own head doesn't cover the boat.
            var way = Vector3.Transform(place - anna.Self!.Transform.Position, Angle.Yaw(20));
            anna.Do(() => CameraController.Instance!.LookForward(way, 20));
            park.Run(1);
            var seen = anna.World.Visuals.Main!.ToScreen(place);
            anna.Hand.Press(new System.Numerics.Vector2(seen.X, seen.Y));
            park.Run(0.5);
        }
    }

    [Fact]
    public void Nobody_is_asked_into_a_boat_that_others_have_taken()
    {
        using var park = new TestPark();
        var (anna, ben, carl, dora) = (park.Join("anna"), park.Join("ben"), park.Join("carl"), park.Join("dora"));
        // Dora is invited before another crew takes the boat, and accepts afterwards.
        Invite(carl, dora.Uid);
        park.RunUntil(() => dora.Window is ParkFacilityInviteeController);
        Click(carl);
        Board(park, anna, ben);
        dora.Press("加入");
        park.Run(0.5);
        Assert.Contains("该设施已被其他玩家使用", Hints(dora));
        park.Run(3);
        carl.Press("邀请好友");
        park.Run(0.5);
        carl.Press("确定");
        park.Run(0.5);
        Assert.Null(dora.Window);
        // The booking window closes by itself, so that the player can choose another boat.
        park.RunUntil(() => carl.Window is null);
        park.RunUntil(() => !Hints(carl).Any());
        // A player who clicks an occupied boat is told so at once, not only after choosing whom to invite.
        Click(carl);
        Assert.Null(carl.Window);
        Assert.Equal(["该设施已被其他玩家使用"], Hints(carl));

        void Click(ParkPlayer player) =>
            player.Do(() =>
                SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.boatController.QueryPlayDoubleBoat(Boat(player)));

        static IEnumerable<string> Hints(ParkPlayer player) => player.World.FindAll<HintText>().Select(hint => hint.m_Text!.Value);
    }

    [Fact]
    public void Two_who_ask_each_other_at_the_pier_sail_together()
    {
        using var park = new TestPark();
        var both = new[] { park.Join("anna", 0.2, 0.02), park.Join("ben", 0.2, 0.05) };
        Social.Partners.Talk(park, both[0], both[1]);
        foreach (var player in both)
            player.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.boatController.QueryPlayDoubleBoat(
                Boat(player)));
        park.Run(3);
        foreach (var player in both) player.Press("邀请好友");
        park.RunUntil(() => both.All(player => player.Window is UIFriendListController));
        foreach (var player in both) player.Do(((UIFriendListController)player.Window!).OnClickEnsure);
        park.RunUntil(() => both.All(player => player.Window is ParkFacilityInviteeController));
        both[0].Press("加入");
        park.RunUntil(
            () => both.All(player => player.Do(() => ParkDataManager.Instance.GetPlayerFacility(player.Uid)) == FacilityType.Tboat));
        park.Run(1);
        Assert.All(both, player => Assert.Null(player.Window));
    }

    [Fact]
    public void A_resident_comes_along_and_others_put_to_sea_against_the_player()
    {
        using var park = new TestPark(residents: 6);
        var anna = park.Join("anna");
        Board(park, anna, anna.Do(() => GameManager.Instance.OtherPlayers.Keys.First()));
        // The resident runs the other engine to match the player's steering: straight on, to the left, and straight on again.
        Press(Opcode.Forward, true);
        park.Run(2);
        Assert.InRange(Angle.Difference(120, Boat(anna).Transform.Angles.Y), -1, 1);
        Press(Opcode.Left, true);
        park.Run(1);
        Press(Opcode.Left, false);
        park.Run(0.2);
        var heading = Boat(anna).Transform.Angles.Y;
        Assert.InRange(Angle.Difference(120, heading), -50, -30);
        park.Run(1);
        Assert.InRange(Angle.Difference(heading, Boat(anna).Transform.Angles.Y), -1, 1);
        Assert.True(Boat(anna).CurrentSpeed > 4);
        // The residents' boats must not sail through moored boats.
        var deepest = 0f;
        park.Lived += () => deepest = MathF.Max(
            deepest, anna.World.FindAll<Boat>().Where(boat => boat is { IsBoating: true, IsSelfBoat: false })
                .Select(boat => MeasureBowIn(anna, boat.ID)).DefaultIfEmpty().Max());
        park.Run(30);
        Assert.InRange(deepest, 0, 0.3f);
        Assert.True(anna.Do(() => anna.World.FindAll<Boat>().Count(boat => boat.IsBoating)) == 3);
        Assert.NotEmpty(anna.Do(() => anna.World.FindAll<PickableProp>()));
        Assert.Equal(3, anna.Do(() => anna.World.FindAll<TargetShip>()).Count);

        anna.Do(() => GameService.Instance.OnSendCSFacilityExit(FacilityType.Tboat, BoatId));
        park.RunUntil(() => !anna.Do(() => anna.World.FindAll<Boat>()).Exists(boat => boat.IsBoating));
        // Residents who are still busy after the sea battle must be on another ride.
        Assert.DoesNotContain(
            Residents(park).OfType<Server.Resident>(),
            resident => resident.IsOccupied && park.Server.Get<Server.Facilities>().FindRide(resident.Scene!, resident) is null);

        void Press(Opcode button, bool isPressed) => anna.Do(() => GameService.Instance.UploadBoatOperator(button, isPressed));
    }

    [Fact]
    public void Residents_leave_the_boat_that_a_friend_is_just_choosing()
    {
        using var park = new TestPark(residents: 8);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(125, -14.1f, -64)));
        Board(park, anna, anna.Do(() => GameManager.Instance.OtherPlayers.Keys.First(uid => uid != ben.Uid)));
        park.Run(25);
        Assert.Contains(ben.Do(() => ben.World.FindAll<Boat>()), boat => boat.IsBoating && boat.ID != BoatId);
        // Both boats are close to the player on the pier.
        Assert.False(Boat(ben, OtherBoatId).IsBoating);
        Assert.False(Boat(ben, 6).IsBoating);
    }

    [Fact]
    public void Who_waits_at_sea_is_shot_at_but_not_pushed_about()
    {
        const int Moored = 6;
        using var park = new TestPark(residents: 8);
        var anna = park.Join("anna");
        Invite(anna, anna.Do(() => GameManager.Instance.OtherPlayers.Keys.First()), Moored);
        park.RunUntil(() => anna.Self!.IsInBoat);
        anna.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, true));
        park.Run(2);
        anna.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, false));
        park.Run(4);
        var place = Boat(anna, Moored).Transform.Position;
        // Residents don't attack players who have just set out, so that they can learn to steer.
        park.Run(30);
        Assert.Equal(5, Boat(anna, Moored).boatData.Hp);
        park.Run(40);
        Assert.InRange(Boat(anna, Moored).boatData.Hp, 1, 4);
        Assert.InRange(Vector3.Distance(place, Boat(anna, Moored).Transform.Position), 0, 6);
    }

    /// <summary>The camera is behind the player's boat, so another boat that stayed there would fill the picture.</summary>
    [Fact]
    public void Residents_who_have_just_fired_keep_away_until_the_next_shot()
    {
        using var park = new TestPark(residents: 8, seed: 2);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Board(park, anna, ben);
        anna.Do(() => Boat(anna).Transform.Position = new Vector3(150, -14.6f, -70));
        var (all, near) = (0, 0);
        for (; all < 240 && Boat(anna).boatData.Hp > 0; all++)
        {
            park.Wait(0.5);
            near += anna.World.FindAll<Boat>().Count(
                boat => boat.IsBoating && Vector3.Distance(boat.Transform.Position, Boat(anna).Transform.Position) is > 0 and < 9);
        }
        Assert.InRange(near, 0, all / 2);
    }

    [Fact]
    public void Nobody_is_hunted_at_the_pier()
    {
        using var park = new TestPark(residents: 8);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Board(park, anna, ben);
        park.Run(75);
        Assert.Equal(5, Boat(anna).boatData.Hp);
    }

    [Fact]
    public void Who_has_just_set_out_beside_others_is_spared_the_shots_at_them()
    {
        const int Behind = 1;
        using var park = new TestPark(residents: 8);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Board(park, anna, FindMate());
        anna.Do(() => Boat(anna).Transform.Position = new Vector3(150, -14.6f, -70));
        park.Run(42);
        Invite(ben, FindMate(), Behind);
        park.RunUntil(() => ben.Self!.IsInBoat);
        ben.Do(() => Boat(ben, Behind).Transform.Position = Boat(ben).Transform.Position + new Vector3(2, 0, 2));
        for (var waited = 0; waited < 40 && Boat(anna).boatData.Hp == 5; waited++) park.Run(1);
        Assert.InRange(Boat(anna).boatData.Hp, 0, 4);
        Assert.Equal(5, Boat(anna, Behind).boatData.Hp);

        long FindMate() => Residents(park).OfType<Server.Resident>().First(resident => !resident.IsOccupied).Uid;
    }

    [Fact]
    public void Who_comes_home_stands_beside_whoever_waits_there()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        Board(park, anna, ben);
        carl.Do(() => carl.Self!.ForceSetPosition(anna.Self!.TakeBoatPos));
        park.Run(1);
        anna.Do(() => GameService.Instance.BoatGotoBase(true));
        park.RunUntil(() => !anna.Self!.IsInBoat);
        ParkPlayer[] all = [anna, ben, carl];
        foreach (var (one, other) in new[] { (0, 1), (0, 2), (1, 2) })
            Assert.True(Vector3.Distance(all[one].Self!.Transform.Position, all[other].Self!.Transform.Position) > 0.8f);
    }

    [Fact]
    public void Shots_burst_balloons_until_the_boat_sinks_and_its_crew_stands_on_the_pier_again()
    {
        using var park = new TestPark();
        var (anna, ben, carl, dora) = (park.Join("anna"), park.Join("ben"), park.Join("carl"), park.Join("dora"));
        Board(park, anna, ben);
        Board(park, carl, dora, OtherBoatId);
        var target = Boat(anna, OtherBoatId);
        for (var hits = 1; hits <= 5; hits++)
        {
            Arm(park, anna);
            Assert.Equal(BoatDef.Types.EWeapon.Cannon, Assert.Single(Boat(dora).Weapons, weapon => weapon.Object.IsActive).WeaponType);
            anna.Do(() => GameService.Instance.BoatAttack(target.Transform.Position, 0));
            // Wait for the hit, because the cannonball flies for a second or two.
            park.RunUntil(() => Boat(dora, OtherBoatId).HpObjs.Count(balloon => balloon.IsActive) == 5 - hits);
            park.Run(0.5);
        }
        Assert.True(Boat(ben, OtherBoatId).IsDeath);
        carl.Do(() => CameraController.Instance!.ForceSetCameraRot(System.Numerics.Quaternion.Identity));
        park.Run(3);
        Assert.False(carl.Self!.IsInBoat || dora.Self!.IsInBoat || Boat(ben, OtherBoatId).IsBoating);
        // The crew must look towards the boats, whichever way their own boat was heading. Otherwise, they would block each other's view.
        Assert.Equal(target.Transform.Angles.Y, carl.World.Visuals.Main!.Transform.Angles.Y, 1f);
        Assert.Contains("击沉", carl.Do(() => Assert.Single(carl.World.FindAll<UIMsgSecondaryConfirm>()).m_InfoTxt!.Value));
        Assert.Equal(
            1, anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.boatController.BoatRanks[0].KillNums));
        foreach (var player in new[] { anna, ben })
        {
            var own = Assert.Single(player.World.FindAll<BoatRankItem>(), row => row.BgImg!.Color == row.SelfColor);
            Assert.Equal("1", own.KillCountText!.Value);
        }
    }

    /// <summary>The water behind the crew is out of range, so a shot that went there would miss.</summary>
    [Fact]
    public void A_click_on_the_crew_of_a_boat_hits_it()
    {
        using var park = new TestPark();
        var (anna, ben, carl, dora) = (park.Join("anna"), park.Join("ben"), park.Join("carl"), park.Join("dora"));
        Board(park, anna, ben);
        Board(park, carl, dora, OtherBoatId);
        Arm(park, anna);
        var place = new Vector3(170, -14.6f, -100);
        carl.Do(() => Boat(carl, OtherBoatId).Transform.Position = place + new Vector3(12, 0, 0));
        anna.Do(() => Boat(anna).Transform.Position = place);
        anna.Do(() => CameraController.Instance!.SetCameraBoatingView(Vector3.UnitX));
        park.Run(2);
        anna.Hand.Press(Key.Space);
        var face = anna.World.Visuals.Main!.ToScreen(Boat(anna, OtherBoatId).Transform.Position + new Vector3(0, 1.9f, 0));
        anna.Hand.Press(new System.Numerics.Vector2(face.X, face.Y));
        park.RunUntil(() => Boat(dora, OtherBoatId).HpObjs.Count(balloon => balloon.IsActive) == 4);
    }

    [Fact]
    public void Residents_who_were_sunk_do_not_lie_under_water_when_they_set_out_again()
    {
        using var park = new TestPark(residents: 4);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Board(park, anna, ben, OtherBoatId);
        park.RunUntil(() => Boat(anna).IsBoating);
        // It may take many shots to sink the residents, because they can have a shield or repair their boat.
        for (var shots = 0; shots < 15 && !Boat(ben).IsDeath; shots++)
        {
            Arm(park, anna, boatId: OtherBoatId);
            anna.Do(() =>
            {
                var place = Boat(anna).boatData.Pos;
                GameService.Instance.BoatAttack(place, 0);
                GameService.Instance.UploadBoatAttackResult([BoatId], [], place);
            });
            park.Run(0.5);
        }
        Assert.True(Boat(ben).IsDeath);
        park.Run(15);
        Assert.True(Boat(ben) is { IsBoating: true, IsDeath: false });
    }

    [Fact]
    public void A_shot_in_the_air_counts_though_the_boat_fires_again()
    {
        using var park = new TestPark();
        var (anna, ben, carl, dora) = (park.Join("anna"), park.Join("ben"), park.Join("carl"), park.Join("dora"));
        Board(park, anna, ben);
        Board(park, carl, dora, OtherBoatId);
        for (var waited = 0; waited < 90 && anna.World.FindAll<PickableProp>().Count(prop => prop.Id == CannonCrate) < 2; waited++)
            park.Run(1);
        for (var shots = 0; shots < 2; shots++)
        {
            Arm(park, anna);
            anna.Do(() => GameService.Instance.BoatAttack(Boat(anna, OtherBoatId).Transform.Position, 0));
        }
        park.Run(2);
        Assert.Equal(3, Boat(dora, OtherBoatId).HpObjs.Count(balloon => balloon.IsActive));
    }

    [Fact]
    public void Flames_burn_the_boat_ahead()
    {
        using var park = new TestPark();
        var (anna, ben, carl, dora) = (park.Join("anna"), park.Join("ben"), park.Join("carl"), park.Join("dora"));
        Board(park, anna, ben);
        Board(park, carl, dora, OtherBoatId);
        Arm(park, anna, ThrowerCrate, BoatDef.Types.EWeapon.Thrower);
        anna.Do(() =>
        {
            var (own, other) = (Boat(anna), Boat(anna, OtherBoatId));
            own.Transform.Position = other.Transform.Position - own.Transform.Forward * 7;
        });
        park.Run(0.5);
        anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!
            .boatController.RequestAttack(new Vector3(1280, 300, 0)));
        park.Run(2);
        Assert.Equal(4, Boat(dora, OtherBoatId).HpObjs.Count(balloon => balloon.IsActive));
    }

    /// <summary>Sails to a floating weapon and picks it up. Tries again if someone else takes it first.</summary>
    private static void Arm(
        TestPark park, ParkPlayer leader, int crate = CannonCrate, BoatDef.Types.EWeapon weapon = BoatDef.Types.EWeapon.Cannon,
        int boatId = BoatId)
    {
        var boat = Boat(leader, boatId);
        for (var tries = 0; tries == 0 || (tries < 5 && boat.boatData.weapon != weapon); tries++)
        {
            for (var waited = 0; waited < 90 && Find() is null; waited++) park.Run(1);
            foreach (var distance in new[] { 5, 0 })
            {
                leader.Do(() => boat.Transform.Position = Find()!.Transform.Position + new Vector3(distance, 0, 0));
                park.Run(0.3);
            }
            for (var waited = 0; waited < 10 && boat.boatData.weapon != weapon; waited++) park.Run(0.1);
        }
        Assert.Equal(weapon, boat.boatData.weapon);
        park.Run(0.2);

        PickableProp? Find() => leader.Do(() => leader.World.FindAll<PickableProp>().FirstOrDefault(prop => prop.Id == crate));
    }

    private static IEnumerable<Server.Player> Residents(TestPark park) =>
        park.Server.Players.SelectMany(player => player.Scene?.Players ?? []);

    private static Boat Boat(ParkPlayer player, int id = BoatId) =>
        player.Do(() => player.World.FindAll<Boat>().First(boat => boat.ID == id));

    private static void Board(TestPark park, ParkPlayer leader, ParkPlayer partner, int boat = BoatId)
    {
        Invite(leader, partner.Uid, boat);
        park.Run(0.3);
        partner.Do(() => GameService.Instance.OnSendCSFacilityReply(FacilityType.Tboat, boat, leader.Uid, true));
        park.RunUntil(() => partner.Self!.IsInBoat && leader.Self!.IsInBoat);
        park.Run(0.2);
    }

    /// <summary>Sends the player's boat home from far out at sea, and interrupts the trip by pressing a key.</summary>
    private static void GoHomeAndTouchAKey(TestPark park, ParkPlayer player)
    {
        player.Do(() => Boat(player).Transform.Position = new Vector3(165, -14.6f, -72));
        player.Press("quit");
        player.Answer("返航");
        park.Run(2);
        player.Hand.Press(Key.W, seconds: 0.3);
    }

    private static void Board(TestPark park, ParkPlayer leader, long resident)
    {
        Invite(leader, resident);
        park.RunUntil(() => leader.Self!.IsInBoat);
    }

    private static void Invite(ParkPlayer leader, long partner, int boat = BoatId) =>
        leader.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tboat, boat, default, partner, 0));
}
