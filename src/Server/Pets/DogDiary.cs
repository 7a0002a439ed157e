namespace Server;

/// <summary>What has counted today: nobody makes friends for life in an afternoon.</summary>
public sealed class DogDiary
{
    public long Day;

    /// <summary>When the dog came; none for those that came before this was kept.</summary>
    public ClockHands? Born;

    /// <summary>When somebody looked last; none for those that nobody has looked at since this is kept.</summary>
    public ClockHands? Seen;

    /// <summary>Mood that playing with each owner has brought, by uid.</summary>
    public Dictionary<long, double> Stroked = [];

    /// <summary>Until when the last bath lasts, by the clock of the park in milliseconds. The dog stays quite clean as long.</summary>
    public double CleanUntil;

    /// <summary>How often each action has brought the dog nearer.</summary>
    public Dictionary<int, int> Done = [];
}
