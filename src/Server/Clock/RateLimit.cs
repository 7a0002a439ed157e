namespace Server;

/// <summary>
/// How often each may do something: so often at once, as after a stutter all arrives together, and one more for each pause. To log in
/// anew helps nobody: only who hasn't done it for a while is forgotten.
/// </summary>
/// <param name="pause">What each time takes in the long run.</param>
internal sealed class RateLimit<T>(ServerClock clock, TimeSpan pause, int atOnce) where T : notnull
{
    private const int Few = 100;

    /// <summary>When all that somebody has done would have been in time.</summary>
    private readonly Dictionary<T, DateTimeOffset> caughtUp = [];
    private int most = Few;

    public bool Allows(T who) => CaughtUp(who) - clock.Now <= pause * (atOnce - 1);

    /// <summary>Whether once more is in time. What isn't doesn't count.</summary>
    public bool TryTake(T who)
    {
        if (!Allows(who)) return false;
        AddUse(who);
        return true;
    }

    /// <summary>Counts what has happened anyway.</summary>
    /// <param name="times">As how many it counts.</param>
    public void AddUse(T who, int times = 1)
    {
        caughtUp[who] = CaughtUp(who) + pause * times;
        if (caughtUp.Count < most) return;
        foreach (var past in caughtUp.Where(entry => entry.Value <= clock.Now).Select(entry => entry.Key).ToList()) caughtUp.Remove(past);
        most = Math.Max(Few, caughtUp.Count * 2);
    }

    private DateTimeOffset CaughtUp(T who) => caughtUp.TryGetValue(who, out var known) && known > clock.Now ? known : clock.Now;
}
