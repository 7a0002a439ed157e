namespace Server;

/// <summary>A match-three move that is being shown on the players' screens.</summary>
/// <param name="cascade">The simulated result of the move.</param>
internal sealed class RunningMove(long id, MatchThreeCascade cascade)
{
    public long Id => id;

    public MatchThreeCascade Cascade => cascade;

    /// <summary>Number of matched groups of pieces in this move so far. Each group damages the other team.</summary>
    public int Combo { get; set; }

    /// <summary>Sequence number of the last matched group that a client has reported, or -1 if there is none.</summary>
    public int LastReportedGroup { get; set; } = -1;

    /// <summary>The boards that clients reported at the end of the move, by player uid. Invalid ones are null.</summary>
    public Dictionary<long, MatchThreeBoard?> ReportedBoards { get; } = [];

    public float Damage { get; set; }

    /// <summary>Whether the move has earned the player an extra move.</summary>
    public bool IsFree { get; set; }
}
