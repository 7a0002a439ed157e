using DefProto;
using Stage = Gallery.Stage;

namespace Client.Tests;

public sealed partial class DogTests
{
    /// <summary>The park's own clock stops while the park is closed for a long time, but the dog must still get older.</summary>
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

    /// <summary>On its card, the dog always sits, even if it was running a moment ago.</summary>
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
}
