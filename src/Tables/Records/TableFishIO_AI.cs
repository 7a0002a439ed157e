/*
 * Describes one behaviour as plain data: the type of fish, then ranges, rates and intervals, and
 * last the KeepDuration arrays.
 */
namespace Tables;

/// <summary>The behaviour of a computer-controlled fish in the fish arena.</summary>
public sealed class TableFishIO_AI
{
    public const string FILE_PATH = "FishIO_AI";

    public int ID;
    [RowOf<TableFishIO_Fish>] public int FishType;
    public float EscapeDetectInterval;
    public float EscapeDetectRange;
    public float AttackProbability;
    public float AttackDetectRange;
    public float DefendAttackInterval;
    public float DefendAttackRate;
    public float FindTargetProbability;
    /// <summary>
    /// An array, unlike the single intervals above, and its type doesn't fix how many numbers it
    /// has.
    /// </summary>
    public float[]? FindTargetKeepDuration;
    public float[]? RandomKeepDuration;
    public float[]? AttackKeepDuration;
    public float[]? EscapeKeepDuration;
}
