namespace Server;

/// <summary>What can be said, in an order of its own, and nothing again before all the rest has been said.</summary>
internal sealed class Sayings
{
    private readonly string[] all;
    private int next;

    public Sayings(Random random, string[] all)
    {
        this.all = [.. all];
        random.Shuffle(this.all);
    }

    public string Next() => all[next++ % all.Length];
}
