using DefProto;

namespace Server;

/// <summary>Dogs get hungry, dirty and lonely, by the calendar; and whatever anybody does with one cheers it up.</summary>
public sealed partial class DogHomes
{
    private const double MillisecondsPerHour = 3_600_000;

    /// <summary>Who is as hungry as that saves strength: it takes days until nothing is left.</summary>
    private const double Weak = 50;

    private const double Thrift = 0.15;

    /// <summary>What time has done to the dog since somebody looked last.</summary>
    private void Grow(DogHome home)
    {
        if (home.Dog is not { } dog) return;
        var (info, diary, now) = (home.Info, home.Diary, Server.Clock.Milliseconds);
        var seen = DateTimeOffset.FromUnixTimeMilliseconds(info.LastUpdate);
        var hours = Server.Clock.Since(diary.Seen ?? new ClockHands { Park = seen, Machine = Server.Clock.Date }).TotalHours;
        var fresh = Math.Max(diary.CleanUntil - info.LastUpdate, 0) / MillisecondsPerHour;
        var left = info.FoodBowl - config.FoodDecayRate * hours;
        info.FoodBowl = Math.Max(left, 0);
        dog.FoodValue = Starve(dog.FoodValue, Math.Max(-left, 0));
        dog.CleanValue = Math.Max(dog.CleanValue - config.CleanDecayRate * Math.Max(hours - fresh, 0), 0);
        dog.FeelValue = Math.Max(dog.FeelValue - config.FeelDecayRate * hours, 0);
        info.StateConfig.FoodPerHour = left <= 0 && dog.FoodValue <= Weak ? config.FoodDecayRate * Thrift : config.FoodDecayRate;
        info.StateConfig.CleanPerHour = now < diary.CleanUntil ? 0 : config.CleanDecayRate;
        (info.LastUpdate, diary.Seen) = (now, Server.Clock.Hands);
        dog.BornTimestamp = now - AgeOf(home, dog);
        if (diary.Day == Server.Clock.Today) return;
        diary.Day = Server.Clock.Today;
        diary.Stroked.Clear();
        diary.Done.Clear();
        info.WalkiesAddedFeel.Clear();
    }

    private static double Starve(double food, double need)
    {
        var quickly = Math.Min(need, Math.Max(food - Weak, 0));
        return Math.Max(food - quickly - (need - quickly) * Thrift, 0);
    }

    /// <summary>In milliseconds.</summary>
    private long AgeOf(DogHome home, Pet dog)
    {
        var known = DateTimeOffset.FromUnixTimeMilliseconds(dog.BornTimestamp);
        return (long)Server.Clock.Since(home.Diary.Born ??= new ClockHands { Park = known, Machine = known }).TotalMilliseconds;
    }

    /// <summary>What it brings when somebody plays with the dog, in whatever way: as much as they may still add today.</summary>
    private double JoyWith(DogHome home, long uid) =>
        Math.Min(config.TouchAddFeel * config.FeelAddRate, config.PlayerAddFeelDailyMax - home.Diary.Stroked.GetValueOrDefault(uid));

    /// <summary>Somebody has played with the dog. Only what it lacked counts: a happy dog can be stroked all day.</summary>
    private void Play(DogHome home, long uid)
    {
        Grow(home);
        var mood = home.Dog!.FeelValue;
        Cheer(home, JoyWith(home, uid));
        home.Diary.Stroked[uid] = home.Diary.Stroked.GetValueOrDefault(uid) + home.Dog.FeelValue - mood;
    }

    private static void Cheer(DogHome home, double feel) => home.Dog!.FeelValue = Math.Min(home.Dog.FeelValue + feel, Most);
}
