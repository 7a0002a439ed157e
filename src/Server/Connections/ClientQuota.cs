namespace Server;

/// <summary>
/// Limits how many messages a client may send, and how much working time of the server it may use. A client that uses too much must wait.
/// </summary>
internal sealed class ClientQuota(TimeProvider time)
{
    private const double MessagesPerSecond = 200;

    /// <summary>
    /// Maximum number of messages at once. A client that was offline for 45 seconds may send one per frame, at 60 frames a second.
    /// </summary>
    private const double MaxMessages = 45 * 60;

    /// <summary>Share of the server's time that all guests together may use.</summary>
    private const double TotalShare = 0.5;
    private const double MinShare = 0.005;
    private static readonly TimeSpan MaxAvailableTime = TimeSpan.FromMilliseconds(50);

    /// <summary>The most working time that is counted for one request. If it took longer, something else has held up the server.</summary>
    public static readonly TimeSpan MaxWorkTime = TimeSpan.FromMilliseconds(5);

    /// <summary>Requests that usually take less time than this are quick, and don't wait for slow ones.</summary>
    public static readonly TimeSpan QuickWorkTime = TimeSpan.FromMilliseconds(0.3);

    /// <summary>Working time that is counted for each megabyte that a request receives or sends.</summary>
    private static readonly TimeSpan TimePerMegabyte = TimeSpan.FromMilliseconds(20);

    private double messages = MaxMessages;
    private TimeSpan availableTime = MaxAvailableTime;
    private long last = time.GetTimestamp();

    /// <summary>Whether the client has used too much time, and must wait before its next message is handled.</summary>
    public bool IsUsedUp => availableTime < TimeSpan.Zero;

    /// <summary>Counts a message from the client. Returns whether the client is still within its limit.</summary>
    public bool TryCountMessage() => --messages >= 0;

    /// <summary>Gives the client more messages and working time for the time since the last call.</summary>
    /// <param name="otherClientCount">Number of other clients, with whom this one shares the server's time.</param>
    public void Refill(int otherClientCount)
    {
        var now = time.GetTimestamp();
        var passed = time.GetElapsedTime(last, now);
        last = now;
        messages = Math.Min(MaxMessages, messages + passed.TotalSeconds * MessagesPerSecond);
        var refilled = availableTime + passed * (otherClientCount == 0 ? 1 : Math.Max(TotalShare / otherClientCount, MinShare));
        availableTime = refilled < MaxAvailableTime ? refilled : MaxAvailableTime;
    }

    /// <summary>Subtracts a request's working time from the client's quota, and extra time for its size.</summary>
    public void SubtractWorkTime(TimeSpan workTime, long bytes) =>
        availableTime -= workTime + TimePerMegabyte * (bytes / (double)(1 << 20));
}
