/*
 * Checks playing with the dog: throwing a ball, stroking it, and what happens when a partner
 * leaves the game. Most tests switch the home to its interactive mode, wait for the dog's
 * greeting, and then drag or hold the pointer at screen points computed from objects in the scene.
 * Those points are worked out shortly before use, because the camera and the dog move. The last
 * test needs no park and calls the calculations for throws and foam directly.
 */
using DefProto;
using PetModel = DefProto.PetHouse.Types.PetModel;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests;

public sealed partial class DogTests
{
    [Fact]
    public void Player_can_throw_a_ball_after_the_dogs_greeting()
    {
        var (anna, ben) = (park.Join("anna", delay: 0.1, jitter: 0.05), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        anna.Do(() => GameService.Instance.PetHomeChangeMode(PetModel.PmInteractive, PetHouse.Types.CommandType.CtIdle));
        park.RunUntil(() => GetDogHome(anna)!.petDog!.IsInSpecialCamera);
        // The button is pressed while the greeting still has its special camera. Six seconds later
        // the camera must have settled at its normal distance.
        anna.Press(anna.World.FindFirst<UIDogInteractive>()!.OnClickTennis);
        park.RunUntil(() => anna.World.FindFirst<UIPlayBallOp>() is not null);
        park.Run(6);
        Assert.Equal(-3.2f, GetCameraDistance(), 0.01f);

        var ball = anna.World.FindFirst<UIPlayBallOp>()!.BallGo;
        var startPosition = GetBallPosition();
        // One drag is too short and the other goes sideways without any upward part. After both,
        // the ball must be back where it started.
        foreach (var weakThrow in new[] { new Vector2(0, 100), new Vector2(300, 0) })
        {
            anna.Hand.Drag(startPosition, startPosition + weakThrow);
            park.Run(0.2);
            Assert.InRange(Vector2.Distance(startPosition, GetBallPosition()), 0, 1);
        }
        anna.Hand.Drag(startPosition, startPosition + new Vector2(0, 300));
        // Dividing by 10000 drops the last four digits, so any action from the same group as the
        // ball action is accepted.
        park.RunUntil(() => GetDogHome(anna)!.ActionInfo!.Action / 10000 == PetDog.SpecialPlayBallIDHalf / 10000);

        anna.Do(StopPlayingWithDog);
        park.Run(2);
        anna.Do(() => GameService.Instance.PetHomeChangeMode(PetModel.PmInteractive, PetHouse.Types.CommandType.CtIdle));
        park.RunUntil(() => GetDogHome(anna)!.petDog!.IsInSpecialCamera);
        // The second round leaves the greeting by the back button instead of the ball, and the
        // camera must return to the same distance.
        anna.Press(anna.World.FindFirst<UIDogInteractive>()!.OnClickReback);
        park.Run(6);
        Assert.Equal(-3.2f, GetCameraDistance(), 0.01f);

        Vector2 GetBallPosition() => anna.Do(() => anna.World.Ui.ToSurface(ball.Transform.Position));

        float GetCameraDistance() => anna.Do(() => PetHomeCameraController.Instance!.tpCameraRotationObj.Transform.LocalPosition.Z);
    }

    /// <summary>The partner who started the game leaves while the other one holds the ball.</summary>
    [Fact]
    public void Player_can_go_on_playing_with_the_dog_when_their_partner_leaves()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        EnterDogHome(ben);
        anna.Do(() => GameService.Instance.PetHomeChangeMode(PetModel.PmInteractive, PetHouse.Types.CommandType.CtIdle));
        park.RunUntil(() => GetDogHome(ben)!.petDog!.IsInSpecialCamera);
        var view = ben.World.FindFirst<UIDogInteractive>()!;
        ben.Press(view.OnClickTennis);
        park.RunUntil(() => ben.World.FindFirst<UIPlayBallOp>() is not null);
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        // Ben must have lost sight of Anna, and one more second gives any effect of her departure
        // time to reach his view.
        park.RunUntil(() => ben.See(anna) is null);
        park.Run(1);
        Assert.True(view.Object.IsActiveInTree);
        var ball = ben.World.FindFirst<UIPlayBallOp>()!.BallGo;
        var startPosition = ben.Do(() => ben.World.Ui.ToSurface(ball.Transform.Position));
        // An open view alone is not enough, so the throw shows that the dog still reacts to Ben
        // after Anna has gone.
        ben.Hand.Drag(startPosition, startPosition + new Vector2(0, 300));
        park.RunUntil(() => GetDogHome(ben)!.ActionInfo!.Action / 10000 == PetDog.SpecialPlayBallIDHalf / 10000);
    }

    [Fact]
    public void Dog_can_be_stroked_on_its_ears()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        anna.Do(() => GameService.Instance.PetHomeChangeMode(PetModel.PmInteractive, PetHouse.Types.CommandType.CtIdle));
        park.RunUntil(() => GetDogHome(anna)!.CurrentMode == PetModel.PmInteractive);
        // The greeting must be over before the yaw is read, since a camera still in motion would
        // spoil the exact comparison below.
        park.Run(8);
        foreach (var name in new[] { "EarL", "EarR" })
        {
            // The point lies 0.12 along the ear's own Y axis, is turned into world space and then
            // into screen space. It is computed for each ear because the dog may have moved since
            // the last stroke.
            var tip = anna.Do(() => PetHomeCameraController.Instance!.mainCamera!.ToScreen(
                GetDogHome(anna)!.petDog!.Object.FindBelow(name)!.Transform.ToWorld(new Vector3(0, 0.12f, 0))));
            var (ear, view) = (new Vector2(tip.X, tip.Y), GetCameraYaw());
            anna.Hand.Drag(ear, ear + new Vector2(200, 0));
            park.Run(0.2);
            // The camera must not turn when the player strokes the dog's ear.
            Assert.Equal(view, GetCameraYaw());
        }

        float GetCameraYaw() => anna.Do(() => PetHomeCameraController.Instance!.tpCameraPosObj.Transform.LocalAngles.Y);
    }

    [Fact]
    public void Second_stroke_improves_the_dogs_mood_when_the_first_was_too_short()
    {
        var (anna, ben) = (park.Join("anna", delay: 0.2), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        anna.Do(() => GameService.Instance.PetHomeChangeMode(PetModel.PmInteractive, PetHouse.Types.CommandType.CtIdle));
        park.Run(8);
        var body = anna.Do(
            () => PetHomeCameraController.Instance!.mainCamera!.ToScreen(GetDogHome(anna)!.petDog!.ModelBodyObj!.Transform.Position));
        var mood = GetPetData(anna).PetDogData!.FeelValue;
        var hand = anna.World.Input.Frame;
        // The input is set frame by frame to control how long each stroke lasts. The first stroke
        // of 30 frames is too short, and the second of 110 must count without help from it.
        foreach (var frames in new[] { 30, 110 })
        {
            // The pause with the button up separates the strokes. Without it the release and the
            // next press would fall between two frames and look like one long stroke.
            park.Run(0.1);
            hand.IsLeftButtonDown = true;
            for (var i = 0; i < frames; i++)
            {
                // The pointer sweeps over 20 units and jumps back, so it keeps moving but stays on
                // the body.
                hand.PointerPosition = new Vector2(body.X + i % 20, body.Y);
                park.Run();
            }
            hand.IsLeftButtonDown = false;
        }
        park.RunUntil(() => GetPetData(anna).PetDogData!.FeelValue > mood);
    }

    [Fact]
    public void Ball_flies_in_the_direction_of_the_players_drag()
    {
        Assert.Null(UIPlayBallOp.GetLandingPoint(new Vector2(0, 150), 0.5f));
        Assert.Equal(Vector3.Zero, UIPlayBallOp.GetLandingPoint(new Vector2(300, 20), 0.5f));
        // This drag points about 60 degrees to the left, but the ball must land at 50 degrees, 2.2
        // units away.
        var wide = UIPlayBallOp.GetLandingPoint(new Vector2(-200, 115), 0)!.Value;
        Assert.Equal(-50, MathF.Atan2(wide.X, wide.Z) * Angle.ToDegrees, 1f);
        Assert.Equal(2.2f, wide.Length(), 0.01f);
        // With ten spots the count is progress / 10 rounded down, so 35 gives 3, but any progress
        // above zero shows at least one spot, so 1 and 9 both give 1.
        Assert.Equal([0, 1, 1, 3, 10], ((int[])[0, 1, 9, 35, 100]).Select(progress => UIDogBathroom.CountFoamSpots(progress, 10)));
    }
}
