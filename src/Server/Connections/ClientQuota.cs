namespace Server;

/// <summary>
/// What a client may ask of the park: so many messages, and its share of the park's time. Whoever uses more than their share
/// waits for a moment, so that the others don't.
/// </summary>
internal sealed class ClientQuota(TimeProvider time)
{
    private const double Rate = 200;

    /// <summary>What a client has said in 45 s without a network, in each of its pictures, arrives at once.</summary>
    private const double Most = 45 * 60;

    /// <summary>How much of the time all clients together may take, and the least that each of very many has.</summary>
    private const double Shared = 0.5;
    private const double LeastShare = 0.005;
    private static readonly TimeSpan MostTime = TimeSpan.FromMilliseconds(50);

    /// <summary>No request takes longer by itself.</summary>
    public static readonly TimeSpan LongestWork = TimeSpan.FromMilliseconds(5);

    /// <summary>And none of those that are always quick.</summary>
    public static readonly TimeSpan QuickWork = TimeSpan.FromMilliseconds(0.3);

    /// <summary>What it takes to write, send and forget what a request brings about.</summary>
    private static readonly TimeSpan TimeOfMegabyte = TimeSpan.FromMilliseconds(20);

    private double messages = Most;
    private TimeSpan inHand = MostTime;
    private long last = time.GetTimestamp();

    /// <summary>The client has to wait before it is heard again.</summary>
    public bool IsUsedUp => inHand < TimeSpan.Zero;

    /// <returns>False when there are far too many.</returns>
    public bool Take() => --messages >= 0;

    /// <param name="others">How many clients there are besides this one.</param>
    public void Refill(int others)
    {
        var now = time.GetTimestamp();
        var passed = time.GetElapsedTime(last, now);
        last = now;
        messages = Math.Min(Most, messages + passed.TotalSeconds * Rate);
        var refilled = inHand + passed * (others == 0 ? 1 : Math.Max(Shared / others, LeastShare));
        inHand = refilled < MostTime ? refilled : MostTime;
    }

    /// <summary>Counts what a message has cost.</summary>
    public void Spend(TimeSpan work, long bytes) => inHand -= work + TimeOfMegabyte * (bytes / (double)(1 << 20));
}
