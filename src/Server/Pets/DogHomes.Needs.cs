using DefProto;

namespace Server;

/// <summary>Updates a dog's hunger, cleanliness and mood. They get worse even while the park is closed.</summary>
public sealed partial class DogHomes
{
    private const double MillisecondsPerHour = 3_600_000;

    /// <summary>Below this food value, a dog's hunger grows much more slowly.</summary>
    private const double HungryThreshold = 50;

    private const double SlowHungerFactor = 0.15;

    /// <summary>Updates how hungry, dirty and unhappy the dog has become since the last update.</summary>
    private void UpdateNeeds(DogHome home)
    {
        if (home.Dog is not { } dog) return;
        var (info, diary, now) = (home.Info, home.Diary, Server.Clock.Milliseconds);
        var seen = DateTimeOffset.FromUnixTimeMilliseconds(info.LastUpdate);
        var hours = Server.Clock.GetTimeSince(diary.Seen ?? new ClockReadings { Park = seen, Machine = Server.Clock.Date }).TotalHours;
        var fresh = Math.Max(diary.CleanUntil - info.LastUpdate, 0) / MillisecondsPerHour;
        var left = info.FoodBowl - config.FoodDecayRate * hours;
        info.FoodBowl = Math.Max(left, 0);
        dog.FoodValue = ReduceFood(dog.FoodValue, Math.Max(-left, 0));
        dog.CleanValue = Math.Max(dog.CleanValue - config.CleanDecayRate * Math.Max(hours - fresh, 0), 0);
        dog.FeelValue = Math.Max(dog.FeelValue - config.FeelDecayRate * hours, 0);
        info.StateConfig.FoodPerHour = left <= 0 && dog.FoodValue <= HungryThreshold
            ? config.FoodDecayRate * SlowHungerFactor : config.FoodDecayRate;
        info.StateConfig.CleanPerHour = now < diary.CleanUntil ? 0 : config.CleanDecayRate;
        (info.LastUpdate, diary.Seen) = (now, Server.Clock.CurrentReadings);
        dog.BornTimestamp = now - GetAge(home, dog);
        if (diary.Day == Server.Clock.Today) return;
        diary.Day = Server.Clock.Today;
        diary.Stroked.Clear();
        diary.Done.Clear();
        info.WalkiesAddedFeel.Clear();
    }

    private static double ReduceFood(double food, double consumption)
    {
        var quickly = Math.Min(consumption, Math.Max(food - HungryThreshold, 0));
        return Math.Max(food - quickly - (consumption - quickly) * SlowHungerFactor, 0);
    }

    /// <summary>Returns a dog's age in milliseconds.</summary>
    private long GetAge(DogHome home, Pet dog)
    {
        var known = DateTimeOffset.FromUnixTimeMilliseconds(dog.BornTimestamp);
        return (long)Server.Clock.GetTimeSince(home.Diary.Born ??= new ClockReadings { Park = known, Machine = known }).TotalMilliseconds;
    }

    /// <summary>Returns how much a dog's mood improves when an owner plays with it, within that owner's daily limit.</summary>
    private double GetMoodGain(DogHome home, long ownerUid) =>
        Math.Min(config.TouchAddFeel * config.FeelAddRate, config.PlayerAddFeelDailyMax - home.Diary.Stroked.GetValueOrDefault(ownerUid));

    /// <summary>Improves a dog's mood after an owner has played with it. Only actual improvements count towards the daily limit.</summary>
    private void ImproveMoodByPlaying(DogHome home, long ownerUid)
    {
        UpdateNeeds(home);
        var mood = home.Dog!.FeelValue;
        ImproveMood(home, GetMoodGain(home, ownerUid));
        home.Diary.Stroked[ownerUid] = home.Diary.Stroked.GetValueOrDefault(ownerUid) + home.Dog.FeelValue - mood;
    }

    private static void ImproveMood(DogHome home, double points) => home.Dog!.FeelValue = Math.Min(home.Dog.FeelValue + points, MaxValue);
}
