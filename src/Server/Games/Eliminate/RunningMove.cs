using OperationEnd = DefProto.MatchThree.Types.OperationEnd;

namespace Server;

/// <summary>A move that is being played on everybody's board.</summary>
internal sealed class RunningMove(long id)
{
    public long Id => id;

    /// <summary>How many times pieces have gone.</summary>
    public int Combo { get; set; }

    /// <summary>The boards at the end, by player.</summary>
    public Dictionary<long, OperationEnd> Ends { get; } = [];

    public float Damage { get; set; }

    /// <summary>It has earned one more move.</summary>
    public bool IsFree { get; set; }
}
