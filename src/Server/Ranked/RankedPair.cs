namespace Server;

/// <summary>Two who play ranked games together, and how they stand in a season.</summary>
public sealed class RankedPair
{
    public long[] Uids = [];
    public string[] Names = [];
    public int[] Avatars = [];
    public int Score;
    public int Wins;
    public int Losses;

    /// <summary>The highest grade whose reward they have.</summary>
    public int Rewarded;

    public List<RankedRecord> Records = [];

    public bool Is(long one, long other) => Uids.Contains(one) && Uids.Contains(other) && one != other;
}
