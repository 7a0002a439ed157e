namespace Server;

/// <summary>
/// Limits how many bytes guests can make the server send to other players. A guest who exceeds the limit has to wait before the server
/// handles their next message.
/// </summary>
internal sealed class TrafficQuota(ServerClock clock)
{
    private const int BytesPerSecond = 500_000;
    private const int MaxBytesAtOnce = 4_000_000;

    /// <summary>Bytes for a single player count this many times, because that player's connection may be slow.</summary>
    private const int SinglePlayerFactor = 8;
    private static readonly TimeSpan TimePerByte = TimeSpan.FromSeconds(1) / BytesPerSecond;

    private readonly RateLimit<string> limit = new(clock, TimePerByte, MaxBytesAtOnce);

    /// <summary>
    /// The players who have to wait until a certain time, even if they log in again. Each one has a key in <see cref="limit"/>.
    /// </summary>
    private readonly Dictionary<long, (string Key, DateTimeOffset End)> pauses = [];

    /// <summary>Returns when the server can handle the player's next message.</summary>
    public DateTimeOffset GetPauseEnd(Player player) => pauses.GetValueOrDefault(player.Uid).End;

    /// <summary>Counts the bytes that a guest's request sends to other players.</summary>
    /// <param name="totalBytes">Number of bytes for all other players together.</param>
    /// <param name="largestMessage">Size of the largest of these messages, in bytes.</param>
    public void CountBytes(Player player, int totalBytes, int largestMessage)
    {
        if (player.SharedLimitKey is not { } key) return;
        var bytes = Math.Max(totalBytes, largestMessage * SinglePlayerFactor);
        limit.AddUse(key, bytes);
        if (limit.IsUseAllowed(key)) return;
        foreach (var (uid, pause) in pauses)
            if (pause.End <= clock.Now) pauses.Remove(uid);
        // Divide the quota among the players who exceed it. Otherwise, others with the same address would have to wait, too.
        var sharers = pauses.Values.Count(pause => pause.Key == key) + 1;
        // Add to a pause that hasn't ended. Otherwise, a second login could replace it with a shorter one.
        var begin = GetPauseEnd(player) is var previousEnd && previousEnd > clock.Now ? previousEnd : clock.Now;
        pauses[player.Uid] = (key, begin + TimePerByte * bytes * sharers);
    }
}
