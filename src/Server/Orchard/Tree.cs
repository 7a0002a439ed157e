namespace Server;

/// <summary>An apple tree on the square in the woods.</summary>
internal sealed class Tree(int id, int apples)
{
    public int Id => id;

    public int Apples { get; set; } = apples;

    /// <summary>When the next apple is ripe, in milliseconds; 0 while the tree is full.</summary>
    public long NextTime { get; set; }
}
