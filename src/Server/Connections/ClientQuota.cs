namespace Server;

/// <summary>
/// Limits how many messages a client may send, and how much of the server's time they may take. While the server has enough time for all
/// clients, players can take as much as they need, for example to sing for many listeners.
/// </summary>
internal sealed class ClientQuota(TimeProvider time, ServerLoad load)
{
    private const double MessagesPerSecond = 200;

    /// <summary>Maximum number of messages that may arrive at once, for example after a client was offline for 45 seconds.</summary>
    private const double MaxMessages = 45 * 60;

    private const double MinShare = 0.005;
    private static readonly TimeSpan MaxAvailableTime = TimeSpan.FromMilliseconds(50);

    /// <summary>
    /// Maximum working time that is counted for one request. If it takes longer, other programs have probably slowed down the server.
    /// </summary>
    public static readonly TimeSpan MaxWorkTime = TimeSpan.FromMilliseconds(5);

    /// <summary>Requests that usually take less time than this count as quick, and don't wait for slow ones.</summary>
    public static readonly TimeSpan QuickWorkTime = TimeSpan.FromMilliseconds(0.3);

    /// <summary>Extra time that is counted for each megabyte that a request receives or sends.</summary>
    private static readonly TimeSpan TimePerMegabyte = TimeSpan.FromMilliseconds(20);

    /// <summary>How much a slow request adds to a route's slowness. A quick one subtracts 1.</summary>
    private const int SlownessPerRequest = 3;
    private const int SlownessLimit = 9;

    /// <summary>
    /// How slow the client's latest requests to each route were. A route that is quick for most players can be slow for some of them.
    /// </summary>
    private readonly Dictionary<RouteHandler, int> slowness = [];
    private double messages = MaxMessages;
    private TimeSpan availableTime = MaxAvailableTime;
    private long last = time.GetTimestamp();

    /// <summary>Whether the client has used too much time, and must wait before its next message is handled.</summary>
    public bool IsUsedUp => availableTime < TimeSpan.Zero;

    /// <summary>Counts a message from the client. Returns whether the client is still within its limit.</summary>
    public bool TryCountMessage() => --messages >= 0;

    /// <summary>Restores part of the client's quota, depending on the time since the last call.</summary>
    /// <param name="otherClientCount">Number of other clients that share the server's time.</param>
    public void Refill(int otherClientCount)
    {
        var now = time.GetTimestamp();
        var passed = time.GetElapsedTime(last, now);
        last = now;
        messages = Math.Min(MaxMessages, messages + passed.TotalSeconds * MessagesPerSecond);
        var refilled = availableTime + passed * (otherClientCount == 0 ? 1 : Math.Max(ServerLoad.MaxShare / otherClientCount, MinShare));
        availableTime = refilled < MaxAvailableTime ? refilled : MaxAvailableTime;
    }

    /// <summary>Returns whether the client's requests to a route can be handled together with other quick ones.</summary>
    public bool IsQuick(RouteHandler route) => route.IsQuick && slowness.GetValueOrDefault(route) < SlownessLimit;

    public void RecordWorkTime(RouteHandler route, TimeSpan workTime)
    {
        var isSlow = workTime > QuickWorkTime;
        if (!isSlow && !slowness.ContainsKey(route)) return;
        var updated = Math.Min(slowness.GetValueOrDefault(route) + (isSlow ? SlownessPerRequest : -1), 2 * SlownessLimit);
        if (updated > 0) slowness[route] = updated;
        else slowness.Remove(route);
    }

    /// <summary>Subtracts a request's working time from the client's quota, plus extra time for large messages.</summary>
    public void SubtractWorkTime(TimeSpan workTime, long bytes, bool isPlayer)
    {
        var used = workTime + TimePerMegabyte * (bytes / (double)(1 << 20));
        load.Add(used);
        availableTime -= used;
        if (isPlayer && IsUsedUp && !load.IsTooHigh) availableTime = TimeSpan.Zero;
    }
}
