namespace Client;

/// <summary>A boat's kills and time at sea, for the ranking of the sea battle.</summary>
public sealed class BoatRankItemData
{
    public Boat? boat { get; set; }

    public int KillNums { get; set; }

    /// <summary>Milliseconds since the boat set out.</summary>
    public long LivesTime { get; set; }
}
