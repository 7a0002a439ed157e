/*
 * Checks how the dog eats and how its needs change over time. Three tests run a park and trigger
 * meals by a pushed action or by adding food to the bowl. The last one loads pet data into the
 * manager, moves a Stage clock forward and lets IsOneHour report whether the values changed.
 */
using DefProto;
using Stage = Gallery.Stage;

namespace Client.Tests;

public sealed partial class DogTests
{
    [Fact]
    public void Dog_turns_to_its_bowl_to_eat()
    {
        var anna = park.Join("anna");
        AdoptDogWithResident(anna);
        var (dog, bowl) = (GetDogHome(anna)!.petDog!, GetDogHome(anna)!.GetFoodBowlPosition());
        anna.Do(() =>
        {
            // The current action is broken off first so that it cannot go on moving the dog. The
            // dog then starts half a unit beside the bowl with no rotation, so it has to turn to
            // face its food.
            dog.ForceBreakCurrentAction();
            (dog.Transform.Position, dog.Transform.Rotation) = (bowl - Vector3.UnitX / 2, System.Numerics.Quaternion.Identity);
            GetDogHome(anna)!.OnPetHomeActionPush(new SCPetHouseActionPush { Action = PetDog.FoodActionID });
        });
        // A dot product of 0.95 allows about 18 degrees of error, and the upper bound leaves room
        // for rounding just above 1.
        park.Run(0.8);
        // The dog's model faces backwards, so use the opposite direction.
        Assert.InRange(Vector3.Dot(-dog.Transform.Forward, Vector3.Normalize(bowl - dog.Transform.Position)), 0.95f, 1.01f);
    }

    [Fact]
    public void Eating_dog_is_in_the_same_place_for_a_partner_who_arrives_later()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        anna.Do(() => GetDogHome(anna)!.DogFoodBowl!.OnClickAddFood());
        park.Run(3);
        // Ben arrives when the meal is already under way, so his game has to place the dog by an
        // action whose start he missed.
        EnterDogHome(ben);
        Assert.InRange(
            Vector3.Distance(GetDogHome(anna)!.petDog!.Transform.Position, GetDogHome(ben)!.petDog!.Transform.Position), 0, 0.1f);
    }

    [Fact]
    public void Dog_keeps_eating_while_its_bowl_is_refilled()
    {
        var anna = park.Join("anna");
        AdoptDogWithResident(anna);
        var foodBefore = GetPetData(anna).PetDogData!.FoodValue;
        for (var i = 0; i < 4; i++)
        {
            anna.Do(() => GetDogHome(anna)!.DogFoodBowl!.OnClickAddFood());
            park.Run(3);
        }
        Assert.InRange(GetPetData(anna).PetDogData!.FoodValue, foodBefore + 20, 100);
    }

    /// <summary>The dog doesn't get hungry until its bowl is empty.</summary>
    [Theory]
    [InlineData(3599, 50, 20, false)]
    [InlineData(7300, 50, 18, true)]
    [InlineData(3 * 3600, 48, 17, true)]
    public void Dog_gets_hungrier_and_dirtier_only_after_each_full_hour(int seconds, double food, double clean, bool hasChanged)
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
        // The bowl holds 10 and the dog eats 4 an hour. After two full hours the bowl has covered
        // 8, so food stays at 50 and clean drops to 18. After three hours 12 were needed, the
        // missing 2 come off the dog, and 48 and 17 remain.
        stage.Clock.Advance(TimeSpan.FromSeconds(seconds));
        Assert.Equal(hasChanged, pets.IsOneHour());
        Assert.Equal((food, clean), (pets.PetDogData!.FoodValue, pets.PetDogData.CleanValue));
        // Asking again at the same moment must report nothing, so an hour that has passed is
        // counted once.
        Assert.False(pets.IsOneHour());
    }
}
