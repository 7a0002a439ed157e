namespace Server;

/// <summary>Saved details about a dog, such as its age and how much it has been played with today.</summary>
public sealed class DogDiary
{
    public long Day;

    /// <summary>When the dog was adopted, or null in saves from earlier versions.</summary>
    public ClockReadings? Born;

    /// <summary>When the dog's needs were last updated, or null in saves from earlier versions.</summary>
    public ClockReadings? Seen;

    /// <summary>How much each owner has improved the dog's mood today by playing with it. The keys are the owners' uids.</summary>
    public Dictionary<long, double> Stroked = [];

    /// <summary>When a bathed dog starts to get dirty again, in Unix milliseconds.</summary>
    public double CleanUntil;

    /// <summary>How often each action has strengthened the friendship with the dog today, by action id.</summary>
    public Dictionary<int, int> Done = [];
}
