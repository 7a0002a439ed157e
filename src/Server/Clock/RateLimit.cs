namespace Server;

/// <summary>Limits how often each player, or each address, may do something.</summary>
/// <param name="pause">Minimum average time between two uses.</param>
/// <param name="atOnce">Number of uses that are allowed without a pause. Messages can arrive together after a delay.</param>
internal sealed class RateLimit<T>(ServerClock clock, TimeSpan pause, int atOnce) where T : notnull
{
    private const int MinCleanUpSize = 100;

    /// <summary>For each player or address, the time from which earlier uses no longer count.</summary>
    private readonly Dictionary<T, DateTimeOffset> recoveryTimes = [];
    private int cleanUpSize = MinCleanUpSize;

    public bool Allows(T key) => GetRecoveryTime(key) - clock.Now <= pause * (atOnce - 1);

    /// <summary>Returns whether another use is allowed now, and counts it if so. Refused uses don't count.</summary>
    public bool TryUse(T key)
    {
        if (!Allows(key)) return false;
        AddUse(key);
        return true;
    }

    /// <summary>Counts a use without checking whether it is allowed.</summary>
    /// <param name="times">Number of uses to count.</param>
    public void AddUse(T key, int times = 1)
    {
        recoveryTimes[key] = GetRecoveryTime(key) + pause * times;
        if (recoveryTimes.Count < cleanUpSize) return;
        foreach (var past in recoveryTimes.Where(entry => entry.Value <= clock.Now).Select(entry => entry.Key).ToList())
            recoveryTimes.Remove(past);
        cleanUpSize = Math.Max(MinCleanUpSize, recoveryTimes.Count * 2);
    }

    private DateTimeOffset GetRecoveryTime(T key) => recoveryTimes.TryGetValue(key, out var known) && known > clock.Now ? known : clock.Now;
}
