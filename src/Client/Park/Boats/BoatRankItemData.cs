namespace Client;

/// <summary>How far a boat has come in the battle.</summary>
public sealed class BoatRankItemData
{
    public Boat? boat { get; set; }

    public int KillNums { get; set; }

    /// <summary>How long the boat has been afloat, in milliseconds.</summary>
    public long LivesTime { get; set; }
}
