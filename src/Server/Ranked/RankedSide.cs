namespace Server;

/// <summary>One of the two pairs in a ranked match.</summary>
/// <param name="Lobby">The pair's lobby, or null for residents whose round is only simulated.</param>
public sealed record RankedSide(long Uid, RankedPair Pair, Lobby? Lobby)
{
    public float Progress { get; private set; }

    /// <summary>When the pair reached its current progress.</summary>
    public DateTimeOffset ProgressTime { get; private set; }

    /// <summary>Whether the pair's round is over, but its opponents can still overtake it.</summary>
    public bool IsWaiting { get; set; }

    /// <summary>The progress that players see, from 0 to 1, rounded down to a whole percent.</summary>
    public float DisplayedProgress => MathF.Floor(Progress * 100) / 100;

    public void SetProgress(float progress, DateTimeOffset now) => (Progress, ProgressTime) = (progress, now);

    /// <summary>Returns whether this pair has made more progress than another one, or the same progress sooner.</summary>
    public bool IsAheadOf(RankedSide other) => (Progress, other.ProgressTime).CompareTo((other.Progress, ProgressTime)) > 0;
}
