using OperationEnd = DefProto.MatchThree.Types.OperationEnd;

namespace Server;

/// <summary>A move that is being played on everybody's board.</summary>
/// <param name="cascade">What it does.</param>
internal sealed class RunningMove(long id, MatchThreeCascade cascade)
{
    public long Id => id;

    public MatchThreeCascade Cascade => cascade;

    /// <summary>How many times pieces have gone, as far as the players have seen it.</summary>
    public int Combo { get; set; }

    /// <summary>The number of the last group that a player has told of.</summary>
    public int LastTold { get; set; } = -1;

    /// <summary>The boards at the end, by player.</summary>
    public Dictionary<long, OperationEnd> Ends { get; } = [];

    public float Damage { get; set; }

    /// <summary>It has earned one more move.</summary>
    public bool IsFree { get; set; }
}
