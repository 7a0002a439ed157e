namespace Server;

/// <summary>What can be said, in an order of its own, and nothing again before all the rest has been said.</summary>
internal sealed class ShuffledPhrases(Random random, string[] all)
{
    private string[]? order;
    private int next;

    public string Next()
    {
        if (order is null) random.Shuffle(order = [.. all]);
        return order[next++ % order.Length];
    }
}
