namespace Server;

/// <summary>Saved details about a dog, such as its age and what counts towards today's limits.</summary>
public sealed class DogDiary
{
    public long Day;

    /// <summary>When the dog was adopted. Null for dogs that were saved before this field existed.</summary>
    public ClockReadings? Born;

    /// <summary>When the dog's needs were last updated. Null for dogs that were saved before this field existed.</summary>
    public ClockReadings? Seen;

    /// <summary>How much each owner has raised the dog's mood today by playing with it, by uid.</summary>
    public Dictionary<long, double> Stroked = [];

    /// <summary>Until when the dog stays completely clean after its last bath, in milliseconds on the park's clock.</summary>
    public double CleanUntil;

    /// <summary>How often each action has strengthened the friendship with the dog today, by action id.</summary>
    public Dictionary<int, int> Done = [];
}
