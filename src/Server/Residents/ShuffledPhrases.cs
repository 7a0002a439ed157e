namespace Server;

/// <summary>Returns phrases in random order, and repeats none before all of them have been used.</summary>
internal sealed class ShuffledPhrases(Random random, string[] phrases)
{
    private string[]? order;
    private int next;

    public string GetNext()
    {
        if (order is null) random.Shuffle(order = [.. phrases]);
        return order[next++ % order.Length];
    }
}
