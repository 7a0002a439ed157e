namespace Server;

/// <summary>A season of the ranked mode, with the results of all pairs.</summary>
public sealed class RankedSeason
{
    public int Id;

    /// <summary>Number of days for which the residents' matches have already been simulated.</summary>
    public int Days;

    public List<RankedPair> Pairs = [];

    /// <summary>All pairs that have points, best first.</summary>
    public IEnumerable<RankedPair> Ranking =>
        Pairs.Where(pair => pair.Score > 0).OrderByDescending(pair => pair.Score).ThenByDescending(pair => pair.Wins);

    /// <summary>Returns a pair's place in the ranking, starting at 1, or 0 if the pair has no points.</summary>
    public int GetRank(RankedPair pair) =>
        Ranking.TakeWhile(other => other != pair).Count() is var before && pair.Score > 0 ? before + 1 : 0;
}
