namespace Client;

/// <summary>Calculates the dog's age, and how it gets hungry and dirty between two updates from the server.</summary>
public sealed partial class PetDataManager
{
    private const int m_DaySecond = 86_400_000;
    private const int HourSeconds = 3600;
    private const int MonthDays = 30;
    private const int YearDays = 360;
    private const double Most = 100;

    public string GetSelfPetAge() => GetPetAge(PetDogData!.BornTimestamp);

    public string GetPetAge(long bornTime)
    {
        var age = TimeUtil.GetServerTimeStampToMilliseconds() - bornTime;
        if (age < 1) return "";
        var days = age / m_DaySecond;
        if (days <= MonthDays) return $"{days}天";
        if (days < YearDays) return $"{days / MonthDays}月";
        var months = days / MonthDays % 12;
        return months == 0 ? $"{days / YearDays}年" : $"{days / YearDays}年{months}月";
    }

    /// <summary>Lowers the dog's food, cleanliness and mood once an hour. Returns true if an hour has just passed.</summary>
    public bool IsOneHour()
    {
        if (LastUpdateTime == 0) return false;
        var now = TimeUtil.GetServerTimeStampToMilliseconds();
        var seconds = (now - LastUpdateTime) / 1000;
        if (seconds < HourSeconds) return false;
        if (PetDogData is { } dog && PetHouseInfo is { } house && StateConfig is { } rates)
        {
            var hours = seconds / HourSeconds;
            // The dog eats from its bowl first. It only gets hungry when the bowl is empty.
            var left = house.FoodBowl - rates.FoodPerHour * hours;
            dog.FoodValue = Math.Clamp(dog.FoodValue + Math.Min(left, 0), 0, Most);
            dog.CleanValue = Math.Max(dog.CleanValue - rates.CleanPerHour * hours, 0);
            dog.FeelValue = Math.Max(dog.FeelValue - rates.FeelPerHour * hours, 0);
        }
        LastUpdateTime = now;
        return true;
    }
}
