namespace Server;

/// <summary>Returns phrases in random order. All of them are used before one is repeated.</summary>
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
