namespace Server;

/// <summary>How many messages a client may send: a steady rate, and some in hand for busy moments.</summary>
internal sealed class Allowance(ServerClock clock)
{
    private const double Rate = 200;
    private const double Most = 1000;

    private double inHand = Most;
    private DateTimeOffset last = clock.Now;

    public bool Take()
    {
        var now = clock.Now;
        inHand = Math.Min(Most, inHand + (now - last).TotalSeconds * Rate);
        last = now;
        return --inHand >= 0;
    }
}
