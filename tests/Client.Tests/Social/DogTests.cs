using DefProto;
using Couple = DefProto.Player.Types.Couple;
using PetModel = DefProto.PetHouse.Types.PetModel;
using Stage = Gallery.Stage;
using SubModelType = DefProto.PetHouse.Types.SubModelType;
using TouchOp = DefProto.PetHouse.Types.TouchOp;
using TouchPart = DefProto.PetHouse.Types.TouchPart;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests;

public sealed partial class DogTests : IDisposable
{
    private const long FirstResident = 900_001;
    private const int Sleep = 10;

    private readonly TestPark park = new(residents: 1);

    public void Dispose() => park.Dispose();

    /// <summary>Two players choose a dog, agree on its name, and one takes it for a walk, which the other sees.</summary>
    [Fact]
    public void A_couple_adopts_a_dog_and_walks_it()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Marry(anna, ben);
        GoHome(anna);
        GoHome(ben);
        Choose(anna);
        park.RunUntil(() => anna.Window is UIConfirmDog && ben.Window is UIConfirmDog);
        // Who closes the window has said no; the next proposal asks both anew.
        anna.Hand.Press(Key.Escape);
        park.RunUntil(() => ben.Window is null);
        Choose(anna);
        park.RunUntil(() => anna.Window is UIConfirmDog && ben.Window is UIConfirmDog);
        foreach (var one in (ParkPlayer[])[anna, ben]) one.Do(((UIConfirmDog)one.Window!).OnClickConfirm);
        park.Run(0.2);
        Name(anna, "团子");
        Name(ben, "包子");
        park.Run(0.3);
        Assert.False(Pets(anna).HasPet);
        Name(anna, "包子");
        Name(ben, "包子");
        park.RunUntil(() => Home(anna)?.petDog is not null && Home(ben)?.petDog is not null);
        Assert.Equal("包子", Pets(ben).DogName);

        // Nobody else gets in, whatever they know.
        var carl = park.Join("carl");
        GoHome(carl, anna.Do(() => SceneMan.Instance.GetServiceSceneID(SceneType.PetHomeScene)));
        Assert.Null(carl.See(anna));

        anna.Do(() => GameService.Instance.CSPetHouseWalkies());
        park.RunUntil(() => SceneOf(anna) == SceneType.ParkScene && anna.Self?.m_ParkPetDogBase is not null);
        Assert.True(anna.Self!.Transform.Position.Length() < 5);
        ben.Answer("是");
        park.RunUntil(() => SceneOf(ben) == SceneType.ParkScene && ben.See(anna)?.m_ParkPetDogBase is not null);
        Assert.Null(ben.Self!.m_ParkPetDogBase);

        // Who loses their line on the way is not seen to run on without end, and neither is their dog.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 4)));
        anna.World.Input.Frame.Keys.Add(Key.W);
        park.Run(1.5);
        anna.Road!.Cut(4);
        park.Run(0.2);
        anna.World.Input.Frame.Keys.Remove(Key.W);
        park.Run(3);
        Assert.InRange(Distance(ben.See(anna)!, anna.Self), 0, 4);
        Assert.InRange(Distance(ben.See(anna)!.m_ParkPetDogBase!, anna.Self.m_ParkPetDogBase!), 0, 4);
        park.Run(2);

        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(14, 0, -6)));
        park.RunUntil(() => Distance(ben.See(anna)!.m_ParkPetDogBase!, ben.See(anna)!) < 2);
        // Between the dog and its owner lies a fence, and nobody gives it orders from there.
        anna.Do(() => GameManager.Instance.Tap(anna.Self.m_ParkPetDogBase!.Object.Tag, anna.Self.m_ParkPetDogBase.Object));
        Assert.True(anna.World.FindAll<UIPetSkill>()[0].m_Root.IsActive);
        anna.WalkInto("ParkCarouselCollider");
        anna.Answer("出发！");
        park.Run(15);
        Assert.False(anna.World.FindAll<UIPetSkill>()[0].m_Root.IsActive);
        Assert.InRange(Distance(ben.See(anna)!.m_ParkPetDogBase!, anna.Self.m_ParkPetDogBase!), 0, 0.5f);
        GoHome(ben);
        Assert.True(ben.Do(() => Pets(ben).PartnerWalksDog));
        GoHome(anna);
        park.RunUntil(() => Pets(anna).m_SubModelType == SubModelType.SmtNone);

        // Whoever is left alone with the dog reads why.
        park.RunUntil(() => anna.See(ben) is not null);
        ben.Do(() => GameService.Instance.TearDown());
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben离开了"));
    }

    [Fact]
    public void A_dog_that_rests_some_steps_away_comes_when_it_is_called()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        anna.Do(() => GameService.Instance.CSPetHouseWalkies());
        park.RunUntil(() => SceneOf(anna) == SceneType.ParkScene && anna.Self?.m_ParkPetDogBase is not null);
        var dog = (SelfPetDog)anna.Self!.m_ParkPetDogBase!;
        park.RunUntil(() => dog.State == SelfPetDog.PetAnimationState.Idel);
        anna.Do(() => anna.Self.ForceSetPosition(dog.Transform.Position + new Vector3(0, 0, 3)));
        park.Run(3);
        Assert.InRange(Distance(dog, anna.Self), 2, 4);
        Tell(PetHouse.Types.CommandType.CtCall);
        park.Run(0.5);
        Tell(PetHouse.Types.CommandType.CtSitDown);
        park.Run(2);
        Assert.InRange(Distance(dog, anna.Self), 2, 4);
        park.Run(1);
        Tell(PetHouse.Types.CommandType.CtCall);
        park.Run(3);
        Assert.InRange(Distance(dog, anna.Self), 0, 1.5f);

        void Tell(PetHouse.Types.CommandType command) =>
            anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.ParkDogAnimationPlay, command));
    }

    /// <summary>A friend who stands by is greeted every half minute.</summary>
    [Fact]
    public void A_dog_greets_nobody_in_the_middle_of_a_trick()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        anna.Do(() => GameService.Instance.CSPetHouseWalkies());
        park.RunUntil(() => SceneOf(anna) == SceneType.ParkScene && anna.Self?.m_ParkPetDogBase is not null);
        var dog = anna.Self!.m_ParkPetDogBase!;
        anna.Do(() => anna.Self.ForceSetPosition(new Vector3(0, 0, 4)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(1.5f, 0, 4)));
        park.Run(5);
        for (var trick = 0; trick < 15; trick++)
        {
            anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.ParkDogAnimationPlay, PetHouse.Types.CommandType.CtUpend));
            park.Run(0.1);
            for (var frame = 0; frame < 95; frame++)
            {
                park.Run();
                Assert.Equal("Upend", dog.Object.GetBelow<Animator>()!.StateName());
            }
            park.Run(1.5);
        }
    }

    /// <summary>They would lie over the ranking of the boats.</summary>
    [Fact]
    public void Nobody_takes_the_dogs_commands_out_to_sea()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.ParkDogOrderPanelUpdate, true));
        var commands = ben.World.FindAll<UIPetSkill>()[0].m_Root;
        Assert.True(commands.IsActive);
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tboat, 8, default, ben.Uid, 0));
        park.Run(0.3);
        ben.Do(() => GameService.Instance.OnSendCSFacilityReply(FacilityType.Tboat, 8, anna.Uid, true));
        park.RunUntil(() => ben.Self!.IsInBoat);
        Assert.False(commands.IsActive);
    }

    [Fact]
    public void A_dog_that_stands_beside_its_bowl_turns_to_it_to_eat()
    {
        var anna = park.Join("anna");
        AdoptWithResident(anna);
        var (dog, bowl) = (Home(anna)!.petDog!, Home(anna)!.GetFoodBowlPosition());
        anna.Do(() =>
        {
            dog.ForceBreakCurrentAction();
            (dog.Transform.Position, dog.Transform.Rotation) = (bowl - Vector3.UnitX / 2, System.Numerics.Quaternion.Identity);
            Home(anna)!.OnPetHomeActionPush(new SCPetHouseActionPush { Action = PetDog.FoodActionID });
        });
        park.Run(0.8);
        // The model looks backward.
        Assert.InRange(Vector3.Dot(-dog.Transform.Forward, Vector3.Normalize(bowl - dog.Transform.Position)), 0.95f, 1.01f);
    }

    [Fact]
    public void Who_comes_home_finds_the_dog_at_its_bowl_as_their_partner_does()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        anna.Do(() => Home(anna)!.DogFoodBowl!.OnClickAddFood());
        park.Run(3);
        GoHome(ben);
        Assert.InRange(Vector3.Distance(Home(anna)!.petDog!.Transform.Position, Home(ben)!.petDog!.Transform.Position), 0, 0.1f);
    }

    [Fact]
    public void A_dog_eats_on_while_its_bowl_is_filled_again()
    {
        var anna = park.Join("anna");
        AdoptWithResident(anna);
        var hungry = Pets(anna).PetDogData!.FoodValue;
        for (var i = 0; i < 4; i++)
        {
            anna.Do(() => Home(anna)!.DogFoodBowl!.OnClickAddFood());
            park.Run(3);
        }
        Assert.InRange(Pets(anna).PetDogData!.FoodValue, hungry + 20, 100);
    }

    /// <summary>Alone with a partner who lives in the park, a player adopts a dog, feeds it, plays with it and washes it.</summary>
    [Fact]
    public void A_dog_is_fed_stroked_and_washed()
    {
        var anna = park.Join("anna");
        AdoptWithResident(anna);
        var hungry = Pets(anna).PetDogData!.FoodValue;
        anna.Do(() => Home(anna)!.DogFoodBowl!.OnClickAddFood());
        park.RunUntil(() => Pets(anna).PetHouseInfo!.FoodBowl >= 99);
        park.Run(3);
        park.RunUntil(() => Pets(anna).PetDogData!.FoodValue > hungry + 20);

        anna.Do(() => GameService.Instance.PetHomeChangeMode(PetModel.PmInteractive, PetHouse.Types.CommandType.CtIdle));
        park.RunUntil(() => Home(anna)!.CurrentMode == PetModel.PmInteractive);
        var mood = Pets(anna).PetDogData!.FeelValue;
        anna.Do(() => GameService.Instance.PetHomeTouch(TouchOp.ToBegin, TouchPart.TpHead));
        park.RunUntil(() => Pets(anna).m_SubModelType == SubModelType.SmtTouch);
        anna.Do(() => GameService.Instance.PetHomeTouch(TouchOp.ToFinish, TouchPart.TpHead));
        park.RunUntil(() => Pets(anna).m_SubModelType == SubModelType.SmtNone);
        Assert.True(Pets(anna).PetDogData!.FeelValue > mood);
        Assert.Equal(PetDog.TouchHeadID, Home(anna)!.ActionInfo!.Action);
        anna.Do(DogCareBack);
        park.RunUntil(() => Home(anna)!.CurrentMode == PetModel.PmNormal);
        // The hint on looking around has gone, too.
        Assert.Null(anna.World.FindFirst<UIGuideRotate>());

        anna.Do(() => GameService.Instance.CSPetHouseSubModel(SubModelType.SmtBathe, PetHouse.Types.SubModelOp.SmoEnter));
        park.RunUntil(() => Pets(anna).m_SubModelType == SubModelType.SmtBathe);
        var view = anna.Do(() => anna.World.FindFirst<UIDogBathroom>()!);
        anna.Do(view.OnClickShampoo);
        park.Run(0.2);
        var seen = anna.Do(
            () => PetHomeCameraController.Instance!.mainCamera!.ToScreen(Home(anna)!.petDog!.ModelBodyObj!.Transform.Position));
        var body = new Vector2(seen.X, seen.Y);
        anna.Press("close");
        park.RunUntil(() => anna.Window is null);
        // Short strokes lather, and rinse what the jet has met.
        for (var i = 0; i < 10; i++) anna.Hand.Drag(body, body + new Vector2(30));
        park.RunUntil(() => Pets(anna).PetHouseBathe!.Progress > 0);
        for (var i = 0; i < 9; i++) Wash(PetHouse.Types.BatheOp.BoShampoo);
        Assert.Equal(100, Pets(anna).PetHouseBathe!.Progress);
        anna.Do(view.OnClickShower);
        park.Run(0.2);
        anna.Hand.Drag(body, body + new Vector2(30));
        park.RunUntil(() => Pets(anna).PetHouseBathe!.Part.Count > 0);
        // The foam on its head, which sticks out above it.
        var (top, place) = anna.Do(
            () => Home(anna)!.petDog!.m_CPDogShampoo!.FoamTrans
                .Select((spot, i) => (i, PetHomeCameraController.Instance!.mainCamera!.ToScreen(spot.Transform.Position)))
                .MaxBy(spot => spot.Item2.Y));
        var foam = new Vector2(place.X, place.Y) + new Vector2(10, 40);
        anna.Hand.Drag(foam, foam + new Vector2(30, 0));
        park.RunUntil(() => Pets(anna).PetHouseBathe!.Part.Contains(top));
        Wash(PetHouse.Types.BatheOp.BoShower, [.. Enumerable.Range(0, Home(anna)!.petDog!.m_CPDogShampoo!.GetFoamTransCount()), 3, 3]);
        // Rinsed all over it is clean, also for who doesn't wait until it sparkles, and stays it for a while.
        anna.Do(view.OnClickBack);
        park.RunUntil(() => Pets(anna).m_SubModelType == SubModelType.SmtNone);
        park.Wait(60);
        Assert.Equal(100, Pets(anna).PetDogData!.CleanValue);

        void Wash(PetHouse.Types.BatheOp operation, int[]? spots = null)
        {
            park.Run(0.1);
            anna.Do(() => GameService.Instance.CSPetHouseBathe(operation, spots));
            park.Run(0.1);
        }
    }

    /// <summary>Two friends at work at once: one fills the bowl of the hungry dog, the other one leads it to the bath.</summary>
    [Fact]
    public void Nobody_reads_in_the_bathroom_that_the_dog_is_hungry()
    {
        var anna = park.Join("anna", jitter: 0);
        AdoptWithResident(anna);
        park.Run(1);
        var bubble = anna.World.FindFirst<PetTip>()!.m_StateObj;
        Assert.True(bubble.IsActive);
        anna.Do(() =>
        {
            Home(anna)!.DogFoodBowl!.OnClickAddFood();
            GameService.Instance.CSPetHouseSubModel(SubModelType.SmtBathe, PetHouse.Types.SubModelOp.SmoEnter);
        });
        park.RunUntil(() => Pets(anna).m_SubModelType == SubModelType.SmtBathe);
        park.Run(0.2);
        Assert.False(bubble.IsActive);
    }

    /// <summary>The dog's welcome takes five seconds, in which its owner may go on to something else: the view follows them.</summary>
    [Fact]
    public void The_ball_is_gripped_again_after_a_poor_throw_and_nobody_looks_elsewhere_meanwhile()
    {
        var (anna, ben) = (park.Join("anna", delay: 0.1, jitter: 0.05), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        anna.Do(() => GameService.Instance.PetHomeChangeMode(PetModel.PmInteractive, PetHouse.Types.CommandType.CtIdle));
        park.RunUntil(() => Home(anna)!.petDog!.IsInSpecialCamera);
        anna.Press(anna.World.FindFirst<UIDogInteractive>()!.OnClickTennis);
        park.RunUntil(() => anna.World.FindFirst<UIPlayBallOp>() is not null);
        park.Run(6);
        Assert.Equal(-3.2f, View(), 0.01f);

        var ball = anna.World.FindFirst<UIPlayBallOp>()!.BallGo;
        var home = PlaceOf();
        foreach (var poor in new[] { new Vector2(0, 100), new Vector2(300, 0) })
        {
            anna.Hand.Drag(home, home + poor);
            park.Run(0.2);
            Assert.InRange(Vector2.Distance(home, PlaceOf()), 0, 1);
        }
        anna.Hand.Drag(home, home + new Vector2(0, 300));
        park.RunUntil(() => Home(anna)!.ActionInfo!.Action / 10000 == PetDog.SpecialPlayBallIDHalf / 10000);

        anna.Do(DogCareBack);
        park.Run(2);
        anna.Do(() => GameService.Instance.PetHomeChangeMode(PetModel.PmInteractive, PetHouse.Types.CommandType.CtIdle));
        park.RunUntil(() => Home(anna)!.petDog!.IsInSpecialCamera);
        anna.Press(anna.World.FindFirst<UIDogInteractive>()!.OnClickReback);
        park.Run(6);
        Assert.Equal(-3.2f, View(), 0.01f);

        Vector2 PlaceOf() => anna.Do(() => anna.World.Ui.ToSurface(ball.Transform.Position));

        float View() => anna.Do(() => PetHomeCameraController.Instance!.tpCameraRotationObj.Transform.LocalPosition.Z);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_looks_around_while_the_dog_greets_them_goes_on_looking_that_way(bool looksAround)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        var usual = Yaw();
        anna.Do(() => GameService.Instance.PetHomeChangeMode(PetModel.PmInteractive, PetHouse.Types.CommandType.CtIdle));
        park.RunUntil(() => Home(anna)!.petDog!.IsInSpecialCamera);
        park.Run(0.5);
        // The first touch closes the hint on how to do that.
        anna.Hand.Press(new Vector2(2200, 400));
        if (looksAround) anna.Hand.Drag(new Vector2(2200, 400), new Vector2(2360, 400));
        park.Run(0.5);
        var chosen = Yaw();
        Assert.Equal(looksAround, MathF.Abs(Angle.Difference(usual, chosen)) > 20);
        park.RunUntil(() => !Home(anna)!.petDog!.IsInSpecialCamera);
        park.Run(0.5);
        Assert.Equal(chosen, Yaw(), 1f);

        float Yaw() => anna.Do(() => PetHomeCameraController.Instance!.tpCameraPosObj.Transform.Angles.Y);
    }

    /// <summary>Anna has led both to the dog, and goes while ben holds the ball.</summary>
    [Fact]
    public void Who_stays_with_the_dog_plays_on_when_their_partner_goes()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        GoHome(ben);
        anna.Do(() => GameService.Instance.PetHomeChangeMode(PetModel.PmInteractive, PetHouse.Types.CommandType.CtIdle));
        park.RunUntil(() => Home(ben)!.petDog!.IsInSpecialCamera);
        var view = ben.World.FindFirst<UIDogInteractive>()!;
        ben.Press(view.OnClickTennis);
        park.RunUntil(() => ben.World.FindFirst<UIPlayBallOp>() is not null);
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        park.RunUntil(() => ben.See(anna) is null);
        park.Run(1);
        Assert.True(view.Object.IsActiveInTree);
        var ball = ben.World.FindFirst<UIPlayBallOp>()!.BallGo;
        var home = ben.Do(() => ben.World.Ui.ToSurface(ball.Transform.Position));
        ben.Hand.Drag(home, home + new Vector2(0, 300));
        park.RunUntil(() => Home(ben)!.ActionInfo!.Action / 10000 == PetDog.SpecialPlayBallIDHalf / 10000);
    }

    [Fact]
    public void A_dog_is_stroked_at_its_ears_too()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        anna.Do(() => GameService.Instance.PetHomeChangeMode(PetModel.PmInteractive, PetHouse.Types.CommandType.CtIdle));
        park.RunUntil(() => Home(anna)!.CurrentMode == PetModel.PmInteractive);
        park.Run(8);
        foreach (var name in new[] { "EarL", "EarR" })
        {
            var tip = anna.Do(() => PetHomeCameraController.Instance!.mainCamera!.ToScreen(
                Home(anna)!.petDog!.Object.FindBelow(name)!.Transform.ToWorld(new Vector3(0, 0.12f, 0))));
            var (ear, view) = (new Vector2(tip.X, tip.Y), View());
            anna.Hand.Drag(ear, ear + new Vector2(200, 0));
            park.Run(0.2);
            // Beside the dog, that looks around.
            Assert.Equal(view, View());
        }

        float View() => anna.Do(() => PetHomeCameraController.Instance!.tpCameraPosObj.Transform.LocalAngles.Y);
    }

    [Fact]
    public void A_dog_feels_the_stroke_that_quickly_follows_a_short_one()
    {
        var (anna, ben) = (park.Join("anna", delay: 0.2), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        anna.Do(() => GameService.Instance.PetHomeChangeMode(PetModel.PmInteractive, PetHouse.Types.CommandType.CtIdle));
        park.Run(8);
        var body = anna.Do(
            () => PetHomeCameraController.Instance!.mainCamera!.ToScreen(Home(anna)!.petDog!.ModelBodyObj!.Transform.Position));
        var mood = Pets(anna).PetDogData!.FeelValue;
        var hand = anna.World.Input.Frame;
        foreach (var frames in new[] { 30, 110 })
        {
            park.Run(0.1);
            hand.LeftButton = true;
            for (var i = 0; i < frames; i++)
            {
                hand.Pointer = new Vector2(body.X + i % 20, body.Y);
                park.Run();
            }
            hand.LeftButton = false;
        }
        park.RunUntil(() => Pets(anna).PetDogData!.FeelValue > mood);
    }

    [Theory]
    [InlineData(PetDog.FoodActionID)]
    [InlineData(Sleep)]
    public void A_dog_neither_eats_nor_sleeps_on_in_its_bath(int action)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        anna.Do(() => Home(anna)!.OnPetHomeActionPush(new SCPetHouseActionPush { Action = action }));
        park.Run(3);
        anna.Do(() => GameService.Instance.CSPetHouseSubModel(SubModelType.SmtBathe, PetHouse.Types.SubModelOp.SmoEnter));
        park.RunUntil(() => Pets(anna).m_SubModelType == SubModelType.SmtBathe);
        park.Run(0.5);
        Assert.DoesNotContain(anna.World.Sounds.Playing, sound => sound.Clip!.Name.Contains("Dog_", StringComparison.Ordinal));
        Assert.Equal(0, Home(anna)!.petDog!.GetEyeBlendValue());
    }

    [Fact]
    public void Who_comes_home_during_a_bath_sees_the_foam_that_is_left()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        anna.Do(() => GameService.Instance.CSPetHouseSubModel(SubModelType.SmtBathe, PetHouse.Types.SubModelOp.SmoEnter));
        Wash(PetHouse.Types.BatheOp.BoSwitchShampoo);
        for (var i = 0; i < 9; i++) Wash(PetHouse.Types.BatheOp.BoShampoo);
        GoHome(ben);
        Assert.Equal(10, Foam());
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        park.RunUntil(() => ben.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.ParkScene);
        Wash(PetHouse.Types.BatheOp.BoSwitchShower);
        Wash(PetHouse.Types.BatheOp.BoShower, [1, 2, 3]);
        GoHome(ben);
        Assert.Equal(7, Foam());

        int Foam() => ben.Do(() => Home(ben)!.petDog!.m_CPDogShampoo!.FoamTrans.Count(spot => spot.Children.Count > 0));

        void Wash(PetHouse.Types.BatheOp operation, int[]? spots = null)
        {
            anna.Do(() => GameService.Instance.CSPetHouseBathe(operation, spots));
            park.Run(0.1);
        }
    }

    [Fact]
    public void Who_watches_their_partner_bathe_the_dog_ends_it_only_when_they_mean_it()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        GoHome(ben);
        anna.Do(() => GameService.Instance.CSPetHouseSubModel(SubModelType.SmtBathe, PetHouse.Types.SubModelOp.SmoEnter));
        park.RunUntil(() => Pets(ben).m_SubModelType == SubModelType.SmtBathe);
        foreach (var (answer, next) in new[] { ("再等等", SubModelType.SmtBathe), ("返回", SubModelType.SmtNone) })
        {
            ben.Press(ben.World.FindFirst<UIDogBathroom>()!.OnClickBack);
            ben.Answer(answer);
            park.Run(0.5);
            Assert.Equal(next, Pets(anna).m_SubModelType);
        }
    }

    [Fact]
    public void Nobody_takes_a_dog_out_of_the_lesson_that_their_partner_gives()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        GoHome(ben);
        // Both wanted something at once.
        var screen = ben.World.FindFirst<UIDogMainState>()!;
        ben.Press(screen.OnClickPlay);
        anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.PetDogTraingingSet, PetHouse.Types.CommandType.CtCall));
        park.RunUntil(() => Home(ben)!.CurrentMode == PetModel.PmTraining);
        ben.Answer("是");
        ben.Do(screen.OnClickShower);
        park.Run(1);
        Assert.Equal((PetModel.PmTraining, SubModelType.SmtNone), (Home(anna)!.CurrentMode, Pets(anna).m_SubModelType));
        Assert.Equal(SceneType.PetHomeScene, SceneOf(ben));
    }

    /// <summary>Both wanted something at once, or one of them two things.</summary>
    [Fact]
    public void A_dog_that_is_being_played_with_is_not_led_to_its_bath()
    {
        var (anna, ben) = (park.Join("anna", delay: 0.2), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        var dog = anna.Do(
            () => PetHomeCameraController.Instance!.mainCamera!.ToScreen(Home(anna)!.petDog!.ModelBodyObj!.Transform.Position));
        anna.Hand.Press(new Vector2(dog.X, dog.Y));
        anna.Press(anna.World.FindFirst<UIDogMainState>()!.OnClickShower);
        park.Run(1);
        Assert.Equal((PetModel.PmInteractive, SubModelType.SmtNone), (Home(anna)!.CurrentMode, Pets(anna).m_SubModelType));
        Assert.True(anna.World.FindFirst<UIDogInteractive>()!.Object.IsActiveInTree);
    }

    /// <summary>The park's own clock stands still while it is closed for long; birthdays don't wait.</summary>
    [Fact]
    public void A_dog_grows_older_by_the_calendar()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        Assert.Equal("0天", Age());
        foreach (var (days, age) in new[] { (40, "1月"), (-500, "0天"), (65, "2月") })
        {
            park.Clock.Set = TimeSpan.FromDays(days);
            anna.Do(() => Home(anna)!.DogFoodBowl!.OnClickAddFood());
            park.Run(1);
            Assert.Equal(age, Age());
        }

        string Age() => anna.Do(() => PetDataManager.Instance.GetSelfPetAge());
    }

    /// <summary>Without a microphone a phrase is written, tried by a click and kept.</summary>
    [Fact]
    public void A_dog_learns_to_come()
    {
        var anna = park.Join("anna");
        AdoptWithResident(anna);
        anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.PetDogTraingingSet, PetHouse.Types.CommandType.CtCall));
        park.RunUntil(() => Home(anna)!.CurrentMode == PetModel.PmTraining);
        var view = anna.Do(() => anna.World.FindFirst<UIDogInstruct>()!);
        anna.Do(() =>
        {
            view.written.Value = "包子快过来";
            view.OnClickWritten();
            view.OnClickSaveInstruct();
        });
        anna.Answer("是");
        park.RunUntil(
            () =>
                Home(anna)!.CurrentMode == PetModel.PmNormal && Pets(anna).HasInputPetCommand(anna.Uid, PetHouse.Types.CommandType.CtCall));
        anna.Do(() => Home(anna)!.Hear("包子快过来呀"));
        park.RunUntil(() => Home(anna)!.ActionInfo?.Action is 20004 or PetDog.ConfuseID);
    }

    /// <summary>On its card a dog sits, also when it has just run.</summary>
    [Fact]
    public void A_dog_sits_well_for_its_picture()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        anna.Do(() => Home(anna)!.petDog!.PlayRunAnim(true, true));
        park.Run(0.1);
        anna.Press(anna.World.FindFirst<UIDogMainState>()!.OnClickInfo);
        park.Run(1);
        var picture = anna.World.FindAll<Animator>().Single(dog => dog.Transform.Position.Y > 100);
        Assert.Equal("SitIdle", picture.StateName());
        Assert.Equal(34, picture.Object.FindBelow("LegFL")!.Transform.LocalAngles.X, 1f);
    }

    /// <summary>Some who live in the park have dogs. A tap on one shows its card.</summary>
    [Fact]
    public void A_tap_on_another_dog_shows_its_card()
    {
        using var busy = new TestPark(residents: 5);
        var anna = busy.Join("anna");
        var owner = anna.Do(() => GameManager.Instance.GetPlayer(FirstResident + 4))!;
        var dog = owner.m_ParkPetDogBase!;
        busy.Run(5);
        Assert.True(Distance(dog, owner) < 3);
        anna.Do(() => GameManager.Instance.Tap(dog.Object.Tag, dog.Object));
        busy.RunUntil(() => anna.Window is UIParkDogInfo);
        Assert.Equal(4, ((UIParkDogInfo)anna.Window!).m_GraspTxtArray.Count(text => text.Value == "已掌握"));
    }

    [Fact]
    public void A_dog_whose_owner_gets_on_a_ride_waits()
    {
        using var busy = new TestPark(residents: 5);
        var anna = busy.Join("anna");
        var dog = anna.Do(() => GameManager.Instance.GetPlayer(FirstResident + 4))!.m_ParkPetDogBase!;
        var place = dog.Transform.Position;
        busy.RunUntil(() => Vector3.Distance(place, dog.Transform.Position) > 1);
        var owner = busy.Server.Get<Server.Residents>().Find(FirstResident + 4)!;
        busy.Server.Do(() => busy.Server.Get<Server.Facilities>().Start(
            owner, owner.Scene!, new DefProto.CSFacilityStart { Type = FacilityType.Tcarousel, Id = 4001 }));
        place = dog.Transform.Position;
        busy.Run(10);
        Assert.InRange(Vector3.Distance(place, dog.Transform.Position), 0, 2);
    }

    [Theory]
    [InlineData("", false)]
    [InlineData("  ", false)]
    [InlineData("一二三四五六", true)]
    [InlineData("一二三四五六七", false)]
    [InlineData("豆豆2", false)]
    [InlineData("豆 豆", false)]
    [InlineData("龻", true)]
    [InlineData("\u9FBC", false)]
    public void A_dogs_name_is_chinese(string name, bool isGood)
    {
        using var stage = new Stage();
        Assert.Equal(isGood, UIConfirmDog.JudgeInputName(name));
    }

    /// <summary>The bowl pays first, and whole hours only.</summary>
    [Theory]
    [InlineData(3599, 50, 20, false)]
    [InlineData(7300, 50, 18, true)]
    [InlineData(3 * 3600, 48, 17, true)]
    public void Time_makes_a_dog_hungry(int seconds, double food, double clean, bool hasChanged)
    {
        using var stage = new Stage();
        var pets = PetDataManager.Instance;
        pets.OnPetHomeInfoPush(new SCPetHouseInfoPush
        {
            Pet = new Pet { Name = "包子", FoodValue = 50, CleanValue = 20, FeelValue = 1 },
            FoodBowl = 10,
            LastUpdate = TimeUtil.GetServerTimeStampToMilliseconds(),
            StateConfig = new PetHouse.Types.StateConfig { FoodPerHour = 4, CleanPerHour = 1, FeelPerHour = 3 },
        });
        stage.Clock.Advance(TimeSpan.FromSeconds(seconds));
        Assert.Equal(hasChanged, pets.IsOneHour());
        Assert.Equal((food, clean), (pets.PetDogData!.FoodValue, pets.PetDogData.CleanValue));
        Assert.False(pets.IsOneHour());
    }

    [Theory]
    [InlineData(30, "30天")]
    [InlineData(31, "1月")]
    [InlineData(359, "11月")]
    [InlineData(360, "1年")]
    [InlineData(400, "1年1月")]
    [InlineData(-1, "")]
    public void A_dogs_age_is_told_roughly(int days, string told)
    {
        using var stage = new Stage();
        Assert.Equal(told, PetDataManager.Instance.GetPetAge(TimeUtil.GetServerTimeStampToMilliseconds() - days * 86_400_000L));
    }

    [Fact]
    public void A_flick_throws_the_ball_ahead()
    {
        Assert.Null(UIPlayBallOp.Aim(new Vector2(0, 150), 0.5f));
        Assert.Equal(Vector3.Zero, UIPlayBallOp.Aim(new Vector2(300, 20), 0.5f));
        var wide = UIPlayBallOp.Aim(new Vector2(-200, 115), 0)!.Value;
        Assert.Equal(-50, MathF.Atan2(wide.X, wide.Z) * Angle.ToDegrees, 1f);
        Assert.Equal(2.2f, wide.Length(), 0.01f);
        Assert.Equal([0, 1, 1, 3, 10], ((int[])[0, 1, 9, 35, 100]).Select(progress => UIDogBathroom.CountFoam(progress, 10)));
    }

    private static PetDataManager Pets(ParkPlayer player) => player.Do(() => PetDataManager.Instance);

    private static ScenePetHomeController? Home(ParkPlayer player) =>
        player.Do(() => SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>());

    private static SceneType SceneOf(ParkPlayer player) => player.Do(() => SceneMan.Instance.GetCurrentSceneType());

    private static float Distance(Component one, Component other) => Vector3.Distance(one.Transform.Position, other.Transform.Position);

    private static void DogCareBack() => GameService.Instance.PetHomeChangeMode(PetModel.PmNormal, PetHouse.Types.CommandType.CtIdle);

    private static void Choose(ParkPlayer player) => player.Do(() =>
    {
        var pets = PetDataManager.Instance;
        Assert.Equal(3, pets.CandidateDogModelDatas.Select(dog => dog.PetId).Distinct().Count());
        pets.SelectCandidateDog(1);
    });

    private static void Name(ParkPlayer player, string name) => player.Do(() =>
    {
        var window = (UIConfirmDog)UIManager.Instance.GetTopPopWindow()!;
        window.m_UIConfirmDogItemArray[0].m_InputField.Value = name;
        window.OnClickEnsure();
    });

    private void AdoptWithResident(ParkPlayer anna)
    {
        Keep(anna.Uid, new Couple { Uid = FirstResident, NickName = "小满", Avatar = 300001, Account = "resident" });
        anna.Do(() => DataManager.Instance.SetCPInfo(new SCCoupleLogin { CpUid = FirstResident, CpName = "小满", CpAccount = "resident" }));
        GoHome(anna);
        Choose(anna);
        park.RunUntil(() => anna.Window is UIConfirmDog);
        anna.Do(((UIConfirmDog)anna.Window!).OnClickConfirm);
        park.Run(2);
        Name(anna, "包子");
        park.RunUntil(() => Home(anna)?.petDog is not null);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_falls_silent_at_home_is_not_heard_in_the_park(bool fallsSilent)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        anna.Do(() => VoiceRoomManager.Instance.MainMicOn(true));
        GoHome(anna);
        park.RunUntil(() => anna.Do(() => VoiceRoomManager.Instance.MainRoomType) == VoiceRoomManager.VoiceRoomType.PetHomeRoom);
        if (fallsSilent) anna.Press(anna.World.FindFirst<UIVoiceBannerController>()!.OnClickMicBtn);
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        park.RunUntil(() => SceneOf(anna) == SceneType.ParkScene && anna.Self is not null);
        Assert.NotEqual(fallsSilent, anna.Do(() => VoiceRoomManager.Instance.IsMainMicOn));
    }

    private void Marry(ParkPlayer one, ParkPlayer other)
    {
        foreach (var (self, partner) in ((ParkPlayer, ParkPlayer)[])[(one, other), (other, one)])
        {
            var name = partner.Do(() => DataManager.Instance.nickName);
            Keep(self.Uid, new Couple { Uid = partner.Uid, NickName = name, Account = name });
            self.Do(() => DataManager.Instance.SetCPInfo(new SCCoupleLogin { CpUid = partner.Uid, CpName = name, CpAccount = name }));
        }
    }

    /// <summary>Makes two a couple that has a dog.</summary>
    private void GiveDog(ParkPlayer one, ParkPlayer other)
    {
        park.Server.Do(() =>
            park.Server.Accounts.Save(Math.Min(one.Uid, other.Uid), $"dog with {Math.Max(one.Uid, other.Uid)}", new SCPetHouseInfoPush
            {
                Pet = new Pet
                {
                    Aspect = new PetAspect { Id = 7, PetId = 1 }, Name = "包子", FoodValue = 50, CleanValue = 50, FeelValue = 50,
                    BornTimestamp = park.Server.Clock.Milliseconds,
                },
            }));
        Marry(one, other);
    }

    private void Keep(long uid, Couple couple) => park.Server.Do(() => park.Server.Accounts.Save(uid, "couple", couple));

    /// <summary>Comes home; who finds no dog there goes on to choose one.</summary>
    private void GoHome(ParkPlayer player, long scene = 0)
    {
        player.Do(() => GameManager.Instance.SwitchScene(SceneType.PetHomeScene, scene, null));
        park.RunUntil(() => Home(player)?.mainUI is not null && player.Self is not null);
        park.Run(0.2);
        if (player.Window is UIDogWelcome welcome) player.Do(welcome.OnClickOK);
        park.Run(0.2);
    }
}
