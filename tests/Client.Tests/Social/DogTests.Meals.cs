using DefProto;
using Stage = Gallery.Stage;

namespace Client.Tests;

public sealed partial class DogTests
{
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
        // The dog's model faces backwards, so use the opposite direction.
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

    /// <summary>A dog first eats what is in its bowl. Its values only change after each full hour.</summary>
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
}
