namespace Client;

/// <summary>What a singer has received for their song in a contest.</summary>
public sealed class StageSingActivityData
{
    public int CurrentVote { get; set; }

    public int CurrentFirework { get; set; }

    public int Bouquets { get; set; }

    /// <summary>The grade from 0 to 100, or null if the contest host hasn't given one yet.</summary>
    public int? Grade { get; set; }

    public bool HasAny => CurrentVote + CurrentFirework + Bouquets > 0 || Grade is not null;
}
