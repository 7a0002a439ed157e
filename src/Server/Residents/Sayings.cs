namespace Server;

/// <summary>What can be said, in any order, and nothing again before all the rest has been said.</summary>
internal sealed class Sayings(IEnumerable<string> all)
{
    private readonly string[] all = [.. all];
    private int next;

    public string Next(Random random)
    {
        if (next == 0) random.Shuffle(all);
        var saying = all[next];
        next = (next + 1) % all.Length;
        return saying;
    }
}
