namespace Server;

/// <summary>One of the two pairs in a match.</summary>
/// <param name="House">Their lobby; none for residents whose game nobody watches.</param>
public sealed record RankedSide(long Uid, RankedPair Pair, Lobby? House)
{
    public float Progress { get; private set; }

    /// <summary>When they have come so far.</summary>
    public DateTimeOffset Since { get; private set; }

    /// <summary>Their round is over, and the others have not come as far yet.</summary>
    public bool IsWaiting { get; set; }

    /// <summary>How far they are, in whole percents, as players read it.</summary>
    public float Share => MathF.Floor(Progress * 100) / 100;

    public void Advance(float progress, DateTimeOffset now) => (Progress, Since) = (progress, now);

    /// <summary>They have come further than the others, or as far and earlier.</summary>
    public bool IsAhead(RankedSide other) => (Progress, other.Since).CompareTo((other.Progress, Since)) > 0;
}
