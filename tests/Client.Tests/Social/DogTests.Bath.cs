using DefProto;
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelType = DefProto.PetHouse.Types.SubModelType;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests;

public sealed partial class DogTests
{
    /// <summary>One partner fills the bowl of the hungry dog, while the other one leads the dog to the bath.</summary>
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

    /// <summary>Two activities with the dog are started at almost the same time, by one partner or by both.</summary>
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
}
