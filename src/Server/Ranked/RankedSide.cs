namespace Server;

/// <summary>One of the two pairs in a match.</summary>
/// <param name="House">Their lobby; none for residents whose game nobody watches.</param>
public sealed record RankedSide(long Uid, RankedPair Pair, House? House)
{
    public float Progress { get; set; }

    /// <summary>How far they are, in whole percents, as players read it.</summary>
    public float Share => MathF.Floor(Progress * 100) / 100;
}
