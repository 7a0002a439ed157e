using DefProto;
using PetModel = DefProto.PetHouse.Types.PetModel;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests;

public sealed partial class DogTests
{
    /// <summary>
    /// The dog greets the player for five seconds. If the player starts something else meanwhile, the camera must follow that.
    /// </summary>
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

    /// <summary>Anna has started to play with the dog, and leaves while Ben is holding the ball.</summary>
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
            // If the drag missed the dog's ear, it would turn the camera.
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
}
