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
    private const long FirstResident = 800_001;
    private const int Sleep = 10;

    private readonly TestPark park = new(residents: 1);

    public void Dispose() => park.Dispose();

    /// <summary>A player whose partner is a resident adopts a dog, feeds it, plays with it and washes it.</summary>
    [Fact]
    public void A_dog_is_fed_stroked_and_washed()
    {
        var anna = park.Join("anna");
        AdoptWithResident(anna);
        var hungry = Pets(anna).PetDogData!.FoodValue;
        anna.Do(() => Home(anna)!.DogFoodBowl!.OnClickAddFood());
        park.RunUntil(() => Pets(anna).PetHouseInfo!.FoodBowl >= 99);
        Assert.Equal([false, true], Home(anna)!.DogFoodBowl!.m_FoodObj.Select(food => food.IsActive));
        park.Run(3);
        park.RunUntil(() => Pets(anna).PetDogData!.FoodValue > hungry + 20);
        // The food that the dog has eaten must be gone from the bowl.
        var left = int.Parse(anna.World.FindFirst<PetFoodTip>()!.m_ProgressTxt.Value.TrimEnd('%'));
        Assert.InRange(left + Pets(anna).PetDogData!.FoodValue - hungry, 98, 101);
        var (dog, bars) = (Pets(anna).PetDogData!, anna.World.FindFirst<UIDogMainState>()!.m_CPDogInfoArray);
        Assert.Equal(
            new[] { dog.FoodValue, dog.CleanValue, dog.FeelValue }.Select(value => $"{(int)value}%"),
            bars.Select(bar => bar.m_ProgressTxt.Value));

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
        // The hint that explains how to turn the camera must be gone, too.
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
        // Short strokes are enough to spread the shampoo, and to rinse the places that the water reaches.
        for (var i = 0; i < 10; i++) anna.Hand.Drag(body, body + new Vector2(30));
        park.RunUntil(() => Pets(anna).PetHouseBathe!.Progress > 0);
        for (var i = 0; i < 9; i++) Wash(PetHouse.Types.BatheOp.BoShampoo);
        Assert.Equal(100, Pets(anna).PetHouseBathe!.Progress);
        anna.Do(view.OnClickShower);
        park.Run(0.2);
        anna.Hand.Drag(body, body + new Vector2(30));
        park.RunUntil(() => Pets(anna).PetHouseBathe!.Part.Count > 0);
        // Aim at the foam on the dog's head, which sticks out above it.
        var (top, place) = anna.Do(
            () => Home(anna)!.petDog!.m_CPDogShampoo!.FoamTrans
                .Select((spot, i) => (i, PetHomeCameraController.Instance!.mainCamera!.ToScreen(spot.Transform.Position)))
                .MaxBy(spot => spot.Item2.Y));
        var foam = new Vector2(place.X, place.Y) + new Vector2(10, 40);
        anna.Hand.Drag(foam, foam + new Vector2(30, 0));
        park.RunUntil(() => Pets(anna).PetHouseBathe!.Part.Contains(top));
        Wash(PetHouse.Types.BatheOp.BoShower, [.. Enumerable.Range(0, Home(anna)!.petDog!.m_CPDogShampoo!.GetFoamTransCount()), 3, 3]);
        // A dog that was rinsed everywhere is clean, even if the player leaves before it sparkles. It stays clean for a while.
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
        // The first touch only closes the hint that explains how to turn the camera.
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

    private void GiveDog(ParkPlayer one, ParkPlayer other) => Partners.GiveDog(park, one, other);

    private void Keep(long uid, Couple couple) => park.Server.Invoke(() => park.Server.Accounts.Save(uid, "couple", couple));

    /// <summary>
    /// Takes a player to the dog's home. If they have no dog yet, closes the welcome window, so that they can choose one.
    /// </summary>
    private void GoHome(ParkPlayer player, long scene = 0)
    {
        player.Do(() => GameManager.Instance.SwitchScene(SceneType.PetHomeScene, scene, null));
        park.RunUntil(() => Home(player)?.mainUI is not null && player.Self is not null);
        park.Run(0.2);
        if (player.Window is UIDogWelcome welcome) player.Do(welcome.OnClickOK);
        park.Run(0.2);
    }
}
