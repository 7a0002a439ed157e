using OperationEnd = DefProto.MatchThree.Types.OperationEnd;

namespace Server;

/// <summary>A match-three move that is currently shown on the players' screens.</summary>
/// <param name="cascade">Everything that the move triggers.</param>
internal sealed class RunningMove(long id, MatchThreeCascade cascade)
{
    public long Id => id;

    public MatchThreeCascade Cascade => cascade;

    /// <summary>Number of groups of pieces that have damaged the other team so far.</summary>
    public int Combo { get; set; }

    /// <summary>Number of the last group that a client has reported as removed, or -1 if no group has been reported.</summary>
    public int LastReportedGroup { get; set; } = -1;

    /// <summary>The board that each client has reported at the end of the move, by the player's uid.</summary>
    public Dictionary<long, OperationEnd> ReportedBoards { get; } = [];

    public float Damage { get; set; }

    /// <summary>Whether the move doesn't count, because it has earned the player an extra one.</summary>
    public bool IsFree { get; set; }
}
