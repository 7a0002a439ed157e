/*
 * Checks what a bath does to the rest of the dog's state: its speech bubble, a running action, the
 * foam a late visitor sees, and the ways a bath can be ended or refused. The tests join players to
 * the park, prepare a dog with the helpers of this partial class, and send the bath request from
 * inside a player's Do call. The request takes effect while the park runs, so each test runs it
 * before reading the result. Where two players take part, one acts and the result is often read
 * from the other.
 */
using DefProto;
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelType = DefProto.PetHouse.Types.SubModelType;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests;

public sealed partial class DogTests
{
    [Fact]
    public void Speech_bubble_of_a_hungry_dog_is_hidden_during_its_bath()
    {
        var anna = park.Join("anna", jitter: 0);
        AdoptDogWithResident(anna);
        park.Run(1);
        var bubble = anna.World.FindFirst<PetTip>()!.m_StateObj;
        // Without this check the test would also pass for a bubble that had not been shown at all.
        Assert.True(bubble.IsActive);
        anna.Do(() =>
        {
            GetDogHome(anna)!.DogFoodBowl!.OnClickAddFood();
            GameService.Instance.CSPetHouseSubModel(SubModelType.SmtBathe, PetHouse.Types.SubModelOp.SmoEnter);
        });
        park.RunUntil(() => GetPetData(anna).m_SubModelType == SubModelType.SmtBathe);
        park.Run(0.2);
        Assert.False(bubble.IsActive);
    }

    [Theory]
    [InlineData(PetDog.FoodActionID)]
    [InlineData(SleepAction)]
    public void Dog_stops_eating_or_sleeping_when_its_bath_begins(int action)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        // The push goes straight into Anna's home object, which starts exactly the action under
        // test instead of waiting for the game to choose one.
        anna.Do(() => GetDogHome(anna)!.OnPetHomeActionPush(new SCPetHouseActionPush { Action = action }));
        park.Run(3);
        anna.Do(() => GameService.Instance.CSPetHouseSubModel(SubModelType.SmtBathe, PetHouse.Types.SubModelOp.SmoEnter));
        park.RunUntil(() => GetPetData(anna).m_SubModelType == SubModelType.SmtBathe);
        park.Run(0.5);
        // A sound that outlived its action would still be among the playing sources half a second
        // after the bath began.
        Assert.DoesNotContain(anna.World.Sounds.PlayingSources, sound => sound.Clip!.Name.Contains("Dog_", StringComparison.Ordinal));
        Assert.Equal(0, GetDogHome(anna)!.petDog!.GetEyeBlendValue());
    }

    [Fact]
    public void Player_who_arrives_during_a_dogs_bath_sees_the_remaining_foam()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        anna.Do(() => GameService.Instance.CSPetHouseSubModel(SubModelType.SmtBathe, PetHouse.Types.SubModelOp.SmoEnter));
        Wash(PetHouse.Types.BatheOp.BoSwitchShampoo);
        for (var i = 0; i < 9; i++) Wash(PetHouse.Types.BatheOp.BoShampoo);
        EnterDogHome(ben);
        Assert.Equal(10, CountFoam());
        // Ben is away while the foam is rinsed, so on his second visit the count must come from
        // the state he receives on arrival. Three of the ten spots are showered, which leaves
        // seven.
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        park.RunUntil(() => ben.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.ParkScene);
        Wash(PetHouse.Types.BatheOp.BoSwitchShower);
        Wash(PetHouse.Types.BatheOp.BoShower, [1, 2, 3]);
        EnterDogHome(ben);
        Assert.Equal(7, CountFoam());

        // A spot counts as foamy when something is attached below it.
        int CountFoam() => ben.Do(() => GetDogHome(ben)!.petDog!.m_CPDogShampoo!.FoamTrans.Count(spot => spot.Children.Count > 0));

        // The short run after each operation lets it be handled before the next one is sent.
        void Wash(PetHouse.Types.BatheOp operation, int[]? spots = null)
        {
            anna.Do(() => GameService.Instance.CSPetHouseBathe(operation, spots));
            park.Run(0.1);
        }
    }

    [Fact]
    public void Player_must_confirm_before_ending_a_bath_that_their_partner_started()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        EnterDogHome(ben);
        anna.Do(() => GameService.Instance.CSPetHouseSubModel(SubModelType.SmtBathe, PetHouse.Types.SubModelOp.SmoEnter));
        park.RunUntil(() => GetPetData(ben).m_SubModelType == SubModelType.SmtBathe);
        // The order matters: the first answer keeps the bath going, so the question can be asked
        // again, and the second ends it. Ben answers but Anna's data is read, which shows that the
        // outcome reaches the partner.
        foreach (var (answer, next) in new[] { ("再等等", SubModelType.SmtBathe), ("返回", SubModelType.SmtNone) })
        {
            ben.Press(ben.World.FindFirst<UIDogBathroom>()!.OnClickBack);
            ben.AnswerQuestion(answer);
            park.Run(0.5);
            Assert.Equal(next, GetPetData(anna).m_SubModelType);
        }
    }

    [Fact]
    public void Dog_is_not_led_to_the_bath_when_the_player_has_just_begun_to_play_with_it()
    {
        // Anna's delay leaves her tap on the dog unanswered when she presses the shower button, so
        // the two requests overlap.
        var (anna, ben) = (park.Join("anna", delay: 0.2), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        var dog = anna.Do(
            () => PetHomeCameraController.Instance!.mainCamera!.ToScreen(GetDogHome(anna)!.petDog!.ModelBodyObj!.Transform.Position));
        anna.Hand.Press(new Vector2(dog.X, dog.Y));
        anna.Press(anna.World.FindFirst<UIDogMainState>()!.OnClickShower);
        park.Run(1);
        Assert.Equal((PetModel.PmInteractive, SubModelType.SmtNone), (GetDogHome(anna)!.CurrentMode, GetPetData(anna).m_SubModelType));
        Assert.True(anna.World.FindFirst<UIDogInteractive>()!.Object.IsActiveInTree);
    }
}
