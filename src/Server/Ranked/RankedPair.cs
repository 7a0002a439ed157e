namespace Server;

/// <summary>Two players who play ranked games together, with their results in one season.</summary>
public sealed class RankedPair
{
    public long[] Uids = [];
    public string[] Names = [];
    public int[] Avatars = [];
    public int Score;
    public int Wins;
    public int Losses;

    /// <summary>The highest grade for which the pair has received the reward.</summary>
    public int Rewarded;

    public List<RankedRecord> Records = [];

    public bool ConsistsOf(long firstUid, long secondUid) => Uids.Contains(firstUid) && Uids.Contains(secondUid) && firstUid != secondUid;
}
