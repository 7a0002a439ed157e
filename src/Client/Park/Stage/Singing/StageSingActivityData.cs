namespace Client;

/// <summary>What somebody has got for their song.</summary>
public sealed class StageSingActivityData
{
    public int CurrentVote { get; set; }

    public int CurrentFirework { get; set; }

    public int Bouquets { get; set; }

    /// <summary>Out of 100; none before the host has graded them.</summary>
    public int? Grade { get; set; }

    public bool HasAny => CurrentVote + CurrentFirework + Bouquets > 0 || Grade is not null;
}
