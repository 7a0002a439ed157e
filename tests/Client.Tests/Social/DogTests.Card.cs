/*
 * Covers what the dog's card shows: its age, its picture and the rule for its name. The first two
 * tests play through a park with a couple and a dog, while the tables of names and ages call the
 * game's functions directly with just a Stage in place.
 */
using DefProto;
using Stage = Gallery.Stage;

namespace Client.Tests;

public sealed partial class DogTests
{
    /// <summary>The dog must get older even while the park is closed.</summary>
    [Fact]
    public void Dogs_age_follows_the_calendar()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        Assert.Equal("0天", GetAge());
        // Each offset replaces the previous one, so 40 and 65 days give one and two months of 30
        // days. A clock set back by 500 days must show zero days, not a negative age.
        foreach (var (days, age) in new[] { (40, "1月"), (-500, "0天"), (65, "2月") })
        {
            park.Clock.Offset = TimeSpan.FromDays(days);
            anna.Do(() => GetDogHome(anna)!.DogFoodBowl!.OnClickAddFood());
            park.Run(1);
            Assert.Equal(age, GetAge());
        }

        string GetAge() => anna.Do(() => PetDataManager.Instance.GetSelfPetAge());
    }

    [Fact]
    public void Dog_sits_in_the_picture_on_its_card()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        // The dog at home is made to run, so the sitting pose found later must belong to the
        // separate dog in the picture.
        anna.Do(() => GetDogHome(anna)!.petDog!.PlayRunAnim(true, true));
        park.Run(0.1);
        anna.Press(anna.World.FindFirst<UIDogMainState>()!.OnClickInfo);
        park.Run(1);
        // The picture's dog stands above height 100, away from the one at home. Single also fails
        // if there is no such dog or more than one.
        var picture = anna.World.FindAll<Animator>().Single(dog => dog.Transform.Position.Y > 100);
        Assert.Equal("SitIdle", picture.GetStateName());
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
    public void Dogs_name_must_have_one_to_six_Chinese_characters(string name, bool isValid)
    {
        using var stage = new Stage();
        Assert.Equal(isValid, UIConfirmDog.JudgeInputName(name));
    }

    /// <summary>
    /// Months have 30 days, but day 30 is still shown in days. 400 days are 360 + 30 + 10, so one
    /// year and one month, and the leftover days are dropped.
    /// </summary>
    [Theory]
    [InlineData(30, "30天")]
    [InlineData(31, "1月")]
    [InlineData(359, "11月")]
    [InlineData(360, "1年")]
    [InlineData(400, "1年1月")]
    [InlineData(-1, "")]
    public void Dogs_age_is_shown_in_days_months_or_years(int days, string expectedText)
    {
        using var stage = new Stage();
        Assert.Equal(expectedText, PetDataManager.Instance.GetPetAge(TimeUtil.GetServerTimeStampToMilliseconds() - days * 86_400_000L));
    }
}
