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
}
