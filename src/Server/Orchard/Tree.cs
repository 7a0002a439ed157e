namespace Server;

/// <summary>An apple tree on the square in the woods.</summary>
internal sealed class Tree(int id, int appleCount)
{
    public int Id => id;

    public int AppleCount { get; set; } = appleCount;

    /// <summary>When the next apple will be ripe, in Unix milliseconds, or 0 if the tree is full.</summary>
    public long NextAppleTime { get; set; }
}
