/*
 * Checks a couple's dog from adoption to feeding, stroking, washing and greeting, and holds the
 * helpers that bring players into that situation. A test first creates a couple with a dog, then
 * enters the dog's home, and from there sends requests through GameService or acts with the
 * player's hand. Results come back later, so a request is followed by RunUntil on the client's own
 * data before the next step builds on it. The managers are reached through a player's Do, which
 * selects the client whose state is read or changed.
 */
using Client.Tests.Social;
using DefProto;
using Couple = DefProto.Player.Types.Couple;
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelType = DefProto.PetHouse.Types.SubModelType;
using TouchOp = DefProto.PetHouse.Types.TouchOp;
using TouchPart = DefProto.PetHouse.Types.TouchPart;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests;

public sealed partial class DogTests : IDisposable
{
    /// <summary>
    /// Identifies the partner both in the couple saved on the server and in the login message given
    /// to the client. The two must agree, or the sides would disagree about who shares the dog.
    /// </summary>
    private const long FirstResidentUid = 800_001;
    private const int SleepAction = 10;

    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so no dog or couple carries
    /// over from one case to the next, and Dispose ends the park after each of them.
    /// </summary>
    private readonly TestPark park = new(residents: 1);

    public void Dispose() => park.Dispose();

    /// <summary>Only couples can have a dog, so the player's partner in this test is a resident.</summary>
    [Fact]
    public void Player_can_feed_stroke_and_wash_their_dog()
    {
        var anna = park.Join("anna");
        AdoptDogWithResident(anna);
        var foodBefore = GetPetData(anna).PetDogData!.FoodValue;
        anna.Do(() => GetDogHome(anna)!.DogFoodBowl!.OnClickAddFood());
        // The bowl must be nearly full before the dog eats, because the sum below treats the
        // starting amount as about 100.
        park.RunUntil(() => GetPetData(anna).PetHouseInfo!.FoodBowl >= 99);
        Assert.Equal([false, true], GetDogHome(anna)!.DogFoodBowl!.m_FoodObj.Select(food => food.IsActive));
        park.Run(3);
        park.RunUntil(() => GetPetData(anna).PetDogData!.FoodValue > foodBefore + 20);
        // Food that the dog has eaten must be missing from the bowl.
        var left = int.Parse(anna.World.FindFirst<PetFoodTip>()!.m_ProgressTxt.Value.TrimEnd('%'));
        // If food rises from 40 to 65, a full bowl must show about 75%: 75 + 65 - 40 = 100. The
        // range leaves room for the label, which holds whole percentages.
        Assert.InRange(left + GetPetData(anna).PetDogData!.FoodValue - foodBefore, 98, 101);
        var (dog, bars) = (GetPetData(anna).PetDogData!, anna.World.FindFirst<UIDogMainState>()!.m_CPDogInfoArray);
        // The cast drops the fraction, so 64.9 must appear as "64%". The bars are compared in the
        // order food, cleanliness, mood.
        Assert.Equal(
            new[] { dog.FoodValue, dog.CleanValue, dog.FeelValue }.Select(value => $"{(int)value}%"),
            bars.Select(bar => bar.m_ProgressTxt.Value));

        anna.Do(() => GameService.Instance.PetHomeChangeMode(PetModel.PmInteractive, PetHouse.Types.CommandType.CtIdle));
        park.RunUntil(() => GetDogHome(anna)!.CurrentMode == PetModel.PmInteractive);
        var mood = GetPetData(anna).PetDogData!.FeelValue;
        anna.Do(() => GameService.Instance.PetHomeTouch(TouchOp.ToBegin, TouchPart.TpHead));
        // Waits until the touch has begun, so that the request to finish it does not arrive while
        // no touch is under way.
        park.RunUntil(() => GetPetData(anna).m_SubModelType == SubModelType.SmtTouch);
        anna.Do(() => GameService.Instance.PetHomeTouch(TouchOp.ToFinish, TouchPart.TpHead));
        park.RunUntil(() => GetPetData(anna).m_SubModelType == SubModelType.SmtNone);
        Assert.True(GetPetData(anna).PetDogData!.FeelValue > mood);
        Assert.Equal(PetDog.TouchHeadID, GetDogHome(anna)!.ActionInfo!.Action);
        anna.Do(StopPlayingWithDog);
        park.RunUntil(() => GetDogHome(anna)!.CurrentMode == PetModel.PmNormal);
        // The hint about turning the camera must disappear when the player stops playing with the dog.
        Assert.Null(anna.World.FindFirst<UIGuideRotate>());

        anna.Do(() => GameService.Instance.CSPetHouseSubModel(SubModelType.SmtBathe, PetHouse.Types.SubModelOp.SmoEnter));
        park.RunUntil(() => GetPetData(anna).m_SubModelType == SubModelType.SmtBathe);
        var view = anna.Do(() => anna.World.FindFirst<UIDogBathroom>()!);
        anna.Do(view.OnClickShampoo);
        park.Run(0.2);
        // The hand works in screen coordinates, so the dog's position is projected through the
        // camera of the dog's home, after the bathing view has had time to settle.
        var seen = anna.Do(
            () => PetHomeCameraController.Instance!.mainCamera!.ToScreen(GetDogHome(anna)!.petDog!.ModelBodyObj!.Transform.Position));
        var body = new Vector2(seen.X, seen.Y);
        // An open window would catch the strokes meant for the dog, so it has to be gone before
        // the hand moves.
        anna.Press("close");
        park.RunUntil(() => anna.Window is null);
        // Even short strokes must spread the shampoo.
        for (var i = 0; i < 10; i++) anna.Hand.Drag(body, body + new Vector2(30));
        park.RunUntil(() => GetPetData(anna).PetHouseBathe!.Progress > 0);
        // Nine direct requests top up whatever the strokes achieved. Progress must then be exactly
        // 100, so it may not run past the end.
        for (var i = 0; i < 9; i++) Wash(PetHouse.Types.BatheOp.BoShampoo);
        Assert.Equal(100, GetPetData(anna).PetHouseBathe!.Progress);
        anna.Do(view.OnClickShower);
        park.Run(0.2);
        anna.Hand.Drag(body, body + new Vector2(30));
        park.RunUntil(() => GetPetData(anna).PetHouseBathe!.Part.Count > 0);
        // Aim above the dog's head, because the foam there sticks out.
        var (top, place) = anna.Do(
            () => GetDogHome(anna)!.petDog!.m_CPDogShampoo!.FoamTrans
                .Select((spot, i) => (i, PetHomeCameraController.Instance!.mainCamera!.ToScreen(spot.Transform.Position)))
                .MaxBy(spot => spot.Item2.Y));
        var foam = new Vector2(place.X, place.Y) + new Vector2(10, 40);
        anna.Hand.Drag(foam, foam + new Vector2(30, 0));
        park.RunUntil(() => GetPetData(anna).PetHouseBathe!.Part.Contains(top));
        // Sends the index of each foam spot and then 3 twice more. With five spots the list is 0,
        // 1, 2, 3, 4, 3, 3, so repeated and already rinsed spots must do no harm.
        Wash(PetHouse.Types.BatheOp.BoShower,
            [.. Enumerable.Range(0, GetDogHome(anna)!.petDog!.m_CPDogShampoo!.GetFoamTransCount()), 3, 3]);
        // After the foam is rinsed off, the dog must be clean even if the player leaves.
        anna.Do(view.OnClickBack);
        park.RunUntil(() => GetPetData(anna).m_SubModelType == SubModelType.SmtNone);
        park.Wait(60);
        Assert.Equal(100, GetPetData(anna).PetDogData!.CleanValue);

        void Wash(PetHouse.Types.BatheOp operation, int[]? spots = null)
        {
            // The pauses keep successive requests apart and give the answer time to arrive before
            // the caller reads the progress.
            park.Run(0.1);
            anna.Do(() => GameService.Instance.CSPetHouseBathe(operation, spots));
            park.Run(0.1);
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Camera_does_not_turn_back_after_the_dogs_greeting(bool looksAround)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        var startYaw = GetCameraYaw();
        anna.Do(() => GameService.Instance.PetHomeChangeMode(PetModel.PmInteractive, PetHouse.Types.CommandType.CtIdle));
        park.RunUntil(() => GetDogHome(anna)!.petDog!.IsInSpecialCamera);
        park.Run(0.5);
        // The first touch only closes the hint that explains how to turn the camera.
        anna.Hand.Press(new Vector2(2200, 400));
        if (looksAround) anna.Hand.Drag(new Vector2(2200, 400), new Vector2(2360, 400));
        park.Run(0.5);
        var chosenYaw = GetCameraYaw();
        // Covers both cases: after a drag the camera must have turned by more than 20 degrees, and
        // without one it must not have. Taking the shortest turn makes 350 to 15 count as 25
        // degrees instead of 335.
        Assert.Equal(looksAround, MathF.Abs(Angle.GetShortestTurn(startYaw, chosenYaw)) > 20);
        park.RunUntil(() => !GetDogHome(anna)!.petDog!.IsInSpecialCamera);
        park.Run(0.5);
        Assert.Equal(chosenYaw, GetCameraYaw(), 1f);

        float GetCameraYaw() => anna.Do(() => PetHomeCameraController.Instance!.tpCameraPosObj.Transform.Angles.Y);
    }

    private static PetDataManager GetPetData(ParkPlayer player) => player.Do(() => PetDataManager.Instance);

    /// <summary>
    /// Gives null while the player is in another scene or still loading, so callers that use the
    /// result directly must have entered the dog's home first.
    /// </summary>
    private static ScenePetHomeController? GetDogHome(ParkPlayer player) =>
        player.Do(() => SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>());

    private static SceneType GetSceneType(ParkPlayer player) => player.Do(() => SceneMan.Instance.GetCurrentSceneType());

    private static float GetDistance(Component first, Component second) =>
        Vector3.Distance(first.Transform.Position, second.Transform.Position);

    private static void StopPlayingWithDog() =>
        GameService.Instance.PetHomeChangeMode(PetModel.PmNormal, PetHouse.Types.CommandType.CtIdle);

    private static void ProposeDog(ParkPlayer player) => player.Do(() =>
    {
        var pets = PetDataManager.Instance;
        // Counting distinct ids makes the test fail if the same dog is offered twice among the
        // three candidates.
        Assert.Equal(3, pets.CandidateDogModelDatas.Select(dog => dog.PetId).Distinct().Count());
        pets.SelectCandidateDog(1);
    });

    private static void EnterDogName(ParkPlayer player, string name) => player.Do(() =>
    {
        // The cast fails if another window is on top, so the confirmation window must already be
        // open and ready for a name.
        var window = (UIConfirmDog)UIManager.Instance.GetTopPopWindow()!;
        window.m_UIConfirmDogItemArray[0].m_InputField.Value = name;
        window.OnClickEnsure();
    });

    private void AdoptDogWithResident(ParkPlayer player)
    {
        // The server and the client each need to know the couple before the player enters the
        // home, because a dog cannot be proposed without a partner.
        SaveCouple(player.Uid, new Couple { Uid = FirstResidentUid, NickName = "小满", Avatar = 300001, Account = "resident" });
        player.Do(() => DataManager.Instance.SetCPInfo(
            new SCCoupleLogin { CpUid = FirstResidentUid, CpName = "小满", CpAccount = "resident" }));
        EnterDogHome(player);
        ProposeDog(player);
        park.RunUntil(() => player.Window is UIConfirmDog);
        player.Do(((UIConfirmDog)player.Window!).OnClickConfirm);
        park.Run(2);
        EnterDogName(player, "包子");
        park.RunUntil(() => GetDogHome(player)?.petDog is not null);
    }

    private void MakeCoupleWithDog(ParkPlayer first, ParkPlayer second) => Partners.MakeCoupleWithDog(park, first, second);

    private void SaveCouple(long playerUid, Couple couple) =>
        park.Server.Invoke(() => park.Server.Accounts.Save(playerUid, "couple", couple));

    /// <summary>Takes a player to the dog's home, and closes the welcome window if it appears.</summary>
    private void EnterDogHome(ParkPlayer player, long sceneUid = 0)
    {
        player.Do(() => GameManager.Instance.SwitchScene(SceneType.PetHomeScene, sceneUid, null));
        park.RunUntil(() => GetDogHome(player)?.mainUI is not null && player.Self is not null);
        park.Run(0.2);
        // The window may open slightly after the scene is ready, hence the short run before this
        // check. Left open, it would cover the controls that the tests use next.
        if (player.Window is UIDogWelcome welcome) player.Do(welcome.OnClickOK);
        park.Run(0.2);
    }
}
