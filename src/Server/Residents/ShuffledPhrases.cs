namespace Server;

/// <summary>Returns phrases in random order, and repeats them only after all have been used.</summary>
internal sealed class ShuffledPhrases(Random random, string[] phrases)
{
    private string[]? order;
    private int next;

    public string GetNextPhrase()
    {
        if (order is null) random.Shuffle(order = [.. phrases]);
        return order[next++ % order.Length];
    }
}
