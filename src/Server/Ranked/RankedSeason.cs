namespace Server;

/// <summary>All pairs of a season.</summary>
public sealed class RankedSeason
{
    public int Id;

    /// <summary>On so many of its days the residents have played.</summary>
    public int Days;

    public List<RankedPair> Pairs = [];

    /// <summary>The best first; pairs without a point aren't on the list.</summary>
    public IEnumerable<RankedPair> Ranking =>
        Pairs.Where(pair => pair.Score > 0).OrderByDescending(pair => pair.Score).ThenByDescending(pair => pair.Wins);

    /// <summary>1 for the best; 0 for a pair that isn't on the list.</summary>
    public int RankOf(RankedPair pair) =>
        Ranking.TakeWhile(other => other != pair).Count() is var before && pair.Score > 0 ? before + 1 : 0;
}
