namespace Server;

/// <summary>Measures how much of the server's time all clients together use.</summary>
internal sealed class ServerLoad(TimeProvider time)
{
    /// <summary>Share of the server's time that all clients together may use.</summary>
    public const double MaxShare = 0.5;
    private static readonly TimeSpan MaxSpareTime = TimeSpan.FromMilliseconds(50);

    private TimeSpan spareTime = MaxSpareTime;
    private long last = time.GetTimestamp();

    /// <summary>Whether the clients have used more than their share, so that each one has to keep to its own quota.</summary>
    public bool IsTooHigh => spareTime < TimeSpan.Zero;

    public void Add(TimeSpan workTime)
    {
        var now = time.GetTimestamp();
        var left = spareTime + time.GetElapsedTime(last, now) * MaxShare - workTime;
        last = now;
        spareTime = left > MaxSpareTime ? MaxSpareTime : left < -MaxSpareTime ? -MaxSpareTime : left;
    }
}
