namespace Server;

/// <summary>Limits how often something may be done. Uses are counted separately for each key, such as a player's uid.</summary>
/// <param name="pause">Minimum average time between two uses.</param>
/// <param name="atOnce">Number of uses that are allowed without a pause, for example when delayed messages arrive together.</param>
internal sealed class RateLimit<T>(ServerClock clock, TimeSpan pause, int atOnce) where T : notnull
{
    private const int MinCleanUpSize = 100;

    /// <summary>For each key, the time from which earlier uses no longer count.</summary>
    private readonly Dictionary<T, DateTimeOffset> recoveryTimes = [];
    private int cleanUpSize = MinCleanUpSize;

    public bool IsUseAllowed(T key) => GetRecoveryTime(key) - clock.Now <= pause * (atOnce - 1);

    /// <summary>Counts another use if it's allowed now. Returns whether it was allowed.</summary>
    public bool TryUse(T key)
    {
        if (!IsUseAllowed(key)) return false;
        AddUse(key);
        return true;
    }

    /// <summary>Counts uses even if they exceed the limit.</summary>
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
